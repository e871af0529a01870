#include "update/dz_util.h"

#include "core/game_log.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/host_paths.h"
#include "update/version_manager.h"

namespace Draxen::Update
{

using DZ::Utils::GameLog;
using Utility::PrefsUtil;
using Utility::PUtil;

std::string DzUtil::GetDzPrefix(std::string_view resType)
{
    return Format("res_{0}_", resType);
}

std::string DzUtil::GetDzRootPath(std::string_view resType)
{
    return VersionManager::Instance().IsBuiltinResType(resType) ? HostPaths::dataPath() + "/assets" : PUtil::persistentDataPath();
}

Routine DzUtil::ShowForceRepair()
{
    GameLog::DevError("ShowForceRepair");
    StartRepairClient(false);
    PUtil::QuitGame();
    co_return;
}

void DzUtil::StartRepairClient(bool full)
{
    PrefsUtil::SetIntImmediately("LUA_DATA_MODE", 0);
    PrefsUtil::SetBoolImmediately(full ? "REPAIR_CLIENT_FULL" : "REPAIR_CLIENT_FAST", true);
    PrefsUtil::Save();
}

void DzUtil::DeleteStartMarker()
{
    PUtil::DeleteFile(PUtil::persistentDataPath() + "/code_loader.started");
}

}

#include "update/dz_util.h"

#include "audio/runtime_manager.h"
#include "core/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/host_paths.h"
#include "host/device/system_info.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"

#include <filesystem>

namespace Draxen::Update
{

namespace fs = std::filesystem;
using DZ::Utils::GameLog;
using DZ::Utils::Utils;
using InitScene::MessageBoxProxy;
using Utility::FileUtil;
using Utility::PrefsUtil;
using Utility::PUtil;

namespace
{

/// Names of the pack files that lie directly in the writable folder.
std::vector<std::string> PackFiles(std::string_view prefix)
{
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(PUtil::persistentDataPath())) {
        const std::string name = entry.path().filename().string();
        if (entry.is_regular_file() && name.starts_with(prefix) && name.ends_with(".dz")) names.push_back(name);
    }
    return names;
}

}

std::string DzUtil::GetDzPrefix(std::string_view resType)
{
    return Format("res_{0}_", resType);
}

std::string DzUtil::GetDzRootPath(std::string_view resType)
{
    return VersionManager::Instance().IsBuiltinResType(resType) ? HostPaths::dataPath() + "/assets" : PUtil::persistentDataPath();
}

void DzUtil::CheckStreamingAssetsV1()
{
    IsStreamingAssetsV1 = PUtil::CheckFileExists(PUtil::streamingAssetsPath() + "/" + UpdateConfig::FILE_INDEX_FILE_NAME);
    GameLog::Debug("CheckStreamingAssetsV1 {0}", IsStreamingAssetsV1 ? "v1" : "v2");
}

bool DzUtil::CheckNetwork()
{
    return SystemInfo::current().reachability == Reachability::MobileData;
}

Routine DzUtil::RequestConfirmNetwork()
{
    const auto answer = MessageBoxProxy::Instance().Ask({.content = Language::NEW_RES_VER_CARRIER,
                                                         .left = Language::BTN_CANCEL,
                                                         .right = Language::BTN_CONTINUE,
                                                         .hideWifi = false,
                                                         .enableRepair = true});
    co_await answer;
    if (answer->isLeftButtonClicked) DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
}

Routine DzUtil::CheckDiskFreeSpace(int64_t totalDownloadSize)
{
    if (Plugin::DiskUtils::GetPersistentDiskFreeSpace(true) > totalDownloadSize / PUtil::MEGA_BYTES) co_return;
    const std::string text = Format(Language::INSUFFICIENT_DISK_SPACE, PUtil::FormatByteSize(totalDownloadSize));
    const auto answer = MessageBoxProxy::Instance().Ask({.content = text, .right = Language::BTN_OK, .enableRepair = true});
    co_await answer;
    if (!answer->isRightButtonClicked) co_return;
    PUtil::QuitGame();
    DzManager::Instance().currentRoutineState = UpdateRoutineState::Break;
}

Routine DzUtil::ShowWaitMessage(std::string message)
{
    GameLog::Warn("{0}", message);
    co_return;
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

Routine DzUtil::ClearLocalDzFiles(bool fullClear, bool needUnload)
{
    const std::string sandbox = PUtil::persistentDataPath() + "/";
    if (needUnload) {
        KwolFileUtil::ClearFileSystem();
        Audio::RuntimeManager::DestroyRuntimeMgr();
    }
    Plugin::DiskUtils::ClearCacheFolder();

    if (fullClear)
        Utils::DeletePathEx(sandbox + "patch_res");
    else
        co_await BackupPatchRes();
    Utils::DeletePathEx(sandbox + "bin_patch");
    PUtil::CreateDirectory(sandbox + "bin_patch");
    if (!fullClear) co_return;

    for (const char* name : {"temp", "patch", "res", "local_dz_list.json"}) Utils::DeletePathEx(sandbox + name);
    for (const std::string& name : PackFiles("")) Utils::DeletePathEx(sandbox + name);
}

Routine DzUtil::BackupPatchRes()
{
    GameLog::Debug("BackupPatchRes start ");
    needRemoveOldPatch = true;
    const std::string sandbox = PUtil::persistentDataPath() + "/", from = sandbox + "patch_res", to = sandbox + "patch_res_old";
    for (const std::string& name : PackFiles(GetDzPrefix("update"))) {
        FileUtil::CreateDirectory(to);
        FileUtil::MoveFile(sandbox + name, to + "/" + name, true);
        GameLog::Debug("BackupPatchRes dz {0} -> {1}", sandbox + name, to + "/" + name);
    }
    if (!fs::is_directory(from)) co_return;

    std::vector<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        if (entry.is_regular_file()) files.push_back(entry.path().string());
    }
    GameLog::Debug("BackupPatchRes patch_res {0}", files.size());
    const size_t interval = std::max<size_t>(1, files.size() / 100);
    size_t moved = 0;
    backupPercentage = 0;
    for (size_t i = 0; i < files.size(); ++i) {
        const std::string target = to + files[i].substr(from.size());
        try {
            FileUtil::CreateParentDirectory(target);
            FileUtil::MoveFile(files[i], target, true);
            ++moved;
        } catch (const std::exception& error) {
            GameLog::DevError("BackupPatchRes error, {0} {1}", target, error.what());
        }
        if (moved % interval != 0) continue;
        backupPercentage = static_cast<int>((i + 1) * 100 / files.size());
        co_await NextFrame{};
    }
    backupPercentage = 100;
    Utils::DeletePathEx(from);
    GameLog::Debug("BackupPatchRes finish {0}", moved);
}

void DzUtil::DeleteStartMarker()
{
    PUtil::DeleteFile(PUtil::persistentDataPath() + "/code_loader.started");
}

}

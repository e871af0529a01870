#include "update/dz_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/native_interface.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/log.h"
#include "resources/dz_file_io.h"
#include "resources/load_utils.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"
#include "update/init_ui_view.h"

namespace Draxen::Update
{

using DZ::Utils::GameLog;

static constexpr int64_t SIZE_PER_DZ = 104857600;
static constexpr char UPDATE_RES_DZ[] = "update";

void DzManager::RegisterUI(InitScene::InitUIView* view)
{
    initUI = view;
}

void DzManager::UnRegisterUI()
{
    initUI = nullptr;
}

void DzManager::InitDZ(bool force)
{
    GameLog::Debug("InitDZ IsDzReady {0} force {1}", IsDzReady, force);
    if (force) UnloadAllDzs();
    if (IsDzReady) return;

    // The package mounted last wins.
    const VersionManager& versions = VersionManager::Instance();
    for (const std::string& resType : versions.GetBuiltinResTypes()) AddFileSystem(resType);
    for (const auto& [resType, version] : versions.ResVersions) {
        if (!versions.IsBuiltinResType(resType)) AddFileSystem(resType);
    }
    AddFileSystemUpdate();

    DZ::Utils::Utils::SetFileIO(Make<Load::DZFileIO>());
    Load::LoadUtils::InitBundleRootPath();
    KwolFileUtil::SetAssetBundleRootPath(Load::LoadUtils::DzBundleRootPath);
    IsDzReady = true;
}

void DzManager::UpdateFileIndexWhenUpdateConfigRecv()
{
    // TODO(update/patches): move the file index between its file and the database, as the configuration wants it
}

void DzManager::UnloadAllDzs()
{
    KwolFileUtil::ClearFileSystem();
    addedDz.clear();
    UpdateDzError = IsDzReady = false;
    UpdateDzId = -1;
    Log::Write(LogType::Message, "UnloadAllDzs");
}

int DzManager::AddFileSystem(const std::string& resType)
{
    if (const auto added = addedDz.find(resType); added != addedDz.end()) {
        GameLog::Error("DzManager.AddFileSystem error, dz type is already added {0} id {1}", resType, added->second);
        return added->second;
    }
    const bool isBuiltin = VersionManager::Instance().IsBuiltinResType(resType);
    const std::string base = DzUtil::GetDzRootPath(resType) + "/" + DzUtil::GetDzPrefix(resType);
    const bool exists = isBuiltin ? Utility::NativeInterface::IsStreamingAssetsExists(DzUtil::GetDzPrefix(resType) + "0.dz")
                                  : Utility::PUtil::CheckFileExists(base + "0.dz");
    if (!exists) return VFSConst::FS_PKG_V1;

    int id = VFSConst::FS_PKG_V1;
    if (KwolFileUtil::CheckFileSystemVersion(base) == VFSConst::FS_PKG_V2) {
        id = KwolFileUtil::AddFileSystemV2(base, isBuiltin ? PackageMode::READ_ONLY : PackageMode::READ_WRITE);
    } else {
        KwolFileUtil::AddFileSystem(base);
    }
    return addedDz[resType] = id;
}

int DzManager::AddFileSystemUpdate()
{
    KwolFileUtil::SetSizePerPackage(SIZE_PER_DZ);
    const std::string base = DzUtil::GetDzRootPath(UPDATE_RES_DZ) + "/" + DzUtil::GetDzPrefix(UPDATE_RES_DZ);
    const int id = KwolFileUtil::AddFileSystemV2(base, PackageMode::READ_WRITE);
    UpdateDzId = std::max(id, -1);
    UpdateDzError = id < 0;
    if (UpdateDzError) GameLog::Error("AddFileSystemUpdate error, need repair client {0}", id);
    return addedDz[UPDATE_RES_DZ] = id;
}

DzManager::HotfixState DzManager::TryUseHotfix(std::string_view assetBundleName, const std::string& patchBundlePath)
{
    // TODO(update/packs): adopt the bundle's downloaded copy into the update package or as the loose file
    return HotfixState::None;
}

void DzManager::ClearHotfix()
{
    GameLog::Debug("DzHotfixManager.ClearHotfix");
    AppFacade::instance().CallLuaFunc("hotfixUtils.clearAllHotfixRes");
}

}

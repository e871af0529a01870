#include "app/app_facade.h"
#include "core/device/native_interface.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "resources/bundles/dz_file_io.h"
#include "resources/bundles/load_utils.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <algorithm>

namespace Draxen::Update
{

using Utility::FileUtil;
using Utility::PUtil;

/// The installed types that didn't come with the application, in the order of mounting.
static std::vector<std::string> SandboxResTypes()
{
    const VersionManager& versions = VersionManager::Instance();
    std::vector<std::string> resTypes;
    for (const auto& [resType, version] : versions.ResVersions) {
        if (!versions.IsBuiltinResType(resType)) resTypes.push_back(resType);
    }
    std::ranges::sort(resTypes);
    return resTypes;
}

void DzManager::InitDZ(bool force)
{
    GameLog::Debug("InitDZ IsDzReady {0} force {1}", IsDzReady, force);
    if (force) UnloadAllDzs();
    if (IsDzReady) return;

    LoadBuiltinFileSystem();
    InitExtResPackDZ("");
    AddFileSystemUpdate();

    DZ::Utils::Utils::SetFileIO(Make<Load::DZFileIO>());
    Load::LoadUtils::InitBundleRootPath();
    KwolFileUtil::SetAssetBundleRootPath(Load::LoadUtils::DzBundleRootPath);
    IsDzReady = true;
}

void DzManager::LoadBuiltinFileSystem()
{
    for (const std::string& resType : VersionManager::Instance().GetBuiltinResTypes()) AddFileSystem(resType);
}

void DzManager::InitExtResPackDZ(std::string_view targetResType)
{
    for (const std::string& resType : SandboxResTypes()) {
        if (targetResType.empty() || resType == targetResType) AddFileSystem(resType);
    }
}

void DzManager::LoadRWFileSystem()
{
    for (const std::string& resType : SandboxResTypes()) {
        if (DzUtil::CheckResTypeDzVersion(resType) != VFSConst::FS_PKG_V1) AddFileSystem(resType);
    }
    AddFileSystemUpdate();
}

void DzManager::AddDz(const std::string& resType)
{
    if (!IsDzReady) {
        GameLog::Error("InitDZ first please");
        return;
    }
    InitExtResPackDZ(resType);
    if (!DzUtil::AssertUpdateDzId()) return;
    const int code = KwolFileUtil::PromotePriorityV2(UpdateDzId);
    GameLog::Debug("AddDz promote priority {0} code {1}", UpdateDzId, code);
}

int DzManager::AddFileSystem(const std::string& resType)
{
    if (const auto added = addedDz.find(resType); added != addedDz.end()) {
        GameLog::Error("DzManager.AddFileSystem error, dz type is already added {0} id {1}", resType, added->second);
        return added->second;
    }
    const bool isBuiltin = VersionManager::Instance().IsBuiltinResType(resType);
    const std::string base = DzUtil::GetDzBasePath(resType);
    const bool exists = isBuiltin ? Utility::NativeInterface::IsStreamingAssetsExists(DzUtil::GetDzPrefix(resType) + "0.dz")
                                  : FileUtil::GetFileSize(base + "0.dz") > 0;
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
    if (const auto added = addedDz.find(ResType::UPDATE_RES_DZ); added != addedDz.end()) {
        GameLog::Error("DzManager.InitUpdateDz error, dz type is already added {0} id {1}", added->first, added->second);
        return added->second;
    }
    const int id = KwolFileUtil::AddFileSystemV2(DzUtil::GetDzBasePath(ResType::UPDATE_RES_DZ), PackageMode::READ_WRITE);
    UpdateDzId = std::max(id, -1);
    UpdateDzError = id < 0;
    if (UpdateDzError) GameLog::Error("AddFileSystemUpdate error, need repair client {0}", id);
    return addedDz[ResType::UPDATE_RES_DZ] = id;
}

bool DzManager::RemoveFileSystem(int id)
{
    GameLog::Debug("RemoveFileSystem start {0}", id);
    if (id < 0) return false;
    const int code = KwolFileUtil::RemoveFileSystemV2(id);
    GameLog::Debug("RemoveFileSystem end {0} code {1}", id, code);
    if (code != VFSConst::E_OK) return false;
    std::erase_if(addedDz, [id](const auto& added) { return added.second == id; });
    if (id == UpdateDzId) UpdateDzId = -1;
    return true;
}

void DzManager::UnloadAllDzs()
{
    KwolFileUtil::ClearFileSystem();
    addedDz.clear();
    UpdateDzError = IsDzReady = false;
    UpdateDzId = -1;
    host::Log::Write(LogType::Message, "UnloadAllDzs");
}

std::optional<PackFiles> DzManager::LoadLocalDzList()
{
    try {
        auto list = ParseRecord<LocalDzList>(ReadWholeFile(UpdateConfig::SandboxPath(LOCAL_DZ_DZ_LIST_FILE_NAME)).value_or(""));
        if (list) return std::move(list->items);
    } catch (const std::exception& error) {
        GameLog::DevError("DzManager.LoadLocalDzList Error {0}", error.what());
    }
    return std::nullopt;
}

bool DzManager::SaveLocalDzList(PackFiles items, bool reset)
{
    LocalDzList list{items};
    for (const DownloadResFileItem& old : reset ? PackFiles() : LoadLocalDzList().value_or(PackFiles())) {
        if (std::ranges::none_of(items, [&](const auto& item) { return item.SameItem(old); })) list.items.push_back(old);
    }
    try {
        ReplaceFileDurably(UpdateConfig::SandboxPath(LOCAL_DZ_DZ_LIST_FILE_NAME), JsonFields::Write(list).Write());
        return true;
    } catch (const std::exception& error) {
        GameLog::DevError("DzManager.SaveLocalDzList Error {0}", error.what());
        return false;
    }
}

bool DzManager::RemoveLocalDzListItem(std::string_view resType)
{
    if (resType.empty()) return true;
    PackFiles items = LoadLocalDzList().value_or(PackFiles());
    return std::erase_if(items, [&](const auto& item) { return item.resType == resType; }) == 0 || SaveLocalDzList(items, true);
}

bool DzManager::CheckLocalDzSize()
{
    const std::optional<PackFiles> items = LoadLocalDzList();
    if (!items) return true;

    std::vector<std::string> skipped = VersionManager::Instance().GetBuiltinResTypes();
    for (const std::string& resType : SandboxResTypes()) {
        if (DzUtil::CheckResTypeDzVersion(resType) != VFSConst::FS_PKG_V2) continue;
        GameLog::Debug("CheckLocalDzSize skip v2 dz {0}", resType);
        skipped.push_back(resType);
    }
    for (const DownloadResFileItem& item : *items) {
        if (item.fileType != FileType::DZ_FILE || std::ranges::count(skipped, item.resType) > 0) continue;
        const std::string name = DzUtil::FormatLocalResPackFileName(item.resType, item.index, item.fileType);
        const bool isPackage = DzUtil::CheckResTypeDzVersion(item.resType) != 0;  // else its begin is damaged
        if (isPackage && FileUtil::GetFileSize(UpdateConfig::SandboxPath(name)) > 0) continue;
        GameLog::DevError("CheckLocalDzSize error, target dz not exists {0}", name);
        return false;
    }
    return true;
}

Routine DzManager::CopyBuiltinFilesFromAppToSandbox()
{
    for (const std::string& resType : VersionManager::Instance().GetBuiltinResTypes()) {
        co_await CopyBuiltinFilesFromAppToSandbox(resType);
        if (IsBroken()) co_return;
    }
}

Routine DzManager::CopyBuiltinFilesFromAppToSandbox(std::string resType)
{
    static constexpr std::string_view Names[] = {"file_index", "file_list"};
    ClearResPackFileRes(resType);  // loose files of a downloaded pack would go before the application's, and its list ends here
    for (const std::string_view name : Names) {
        const std::string source = Format("{0}/index/{1}_{2}.txt", PUtil::streamingAssetsPath(), resType, name);
        const std::string target = DzUtil::GetResTypeIndexPath(resType, name);
        try {
            FileUtil::CreateParentDirectory(target);
            const std::optional<std::string> bytes = ReadWholeFile(source);
            const std::string placeholder(name == Names[0] ? sizeof(int32_t) : 0, '\0');
            ReplaceFileDurably(target, bytes ? *bytes : placeholder);
            if (!bytes) co_return;
        } catch (const std::exception& error) {
            LogFailure("CopyBuiltinFilesFromAppToSandbox error", error);
            Fail(DzErrorCode::SpaceNotEnough);
        }
        co_await NextFrame{};
    }
}

/// Older copies in other packages go only once the new one is in. The source stays.
bool DzManager::TakeIntoUpdatePackage(const std::string& path, const std::string& source)
{
    if (KwolFileUtil::AddFile(UpdateDzId, path, CompressType::NONE, source) != VFSConst::E_OK) return false;
    for (const auto& [resType, id] : addedDz) {
        const bool isOtherWritable = id >= 0 && id != UpdateDzId && !VersionManager::Instance().IsBuiltinResType(resType);
        if (isOtherWritable && KwolFileUtil::ExistV2(id, path)) KwolFileUtil::RemoveFile(id, path);
    }
    return true;
}

DzManager::HotfixState DzManager::TryUseHotfix(std::string_view assetBundleName, const std::string& patchBundlePath)
{
    const std::string newFile = patchBundlePath + HOTFIX_EXT;
    if (!PUtil::CheckFileExists(newFile)) return HotfixState::None;

    const std::string path = Format("bundles/{0}", assetBundleName);
    const auto md5 = AppFacade::instance().InvokeLua<std::string>("hotfixUtils.getHotfixResMd5", assetBundleName);
    const bool intoPackage = UpdateConfig::Instance().EnableDzPatchWriteBack() && DzUtil::AssertUpdateDzId();
    try {
        if (intoPackage) {
            if (!TakeIntoUpdatePackage(path, newFile)) return HotfixState::None;
            if (KwolFileUtil::Flush(VFSConst::FS_ALL_PKG) != VFSConst::E_OK) return HotfixState::None;
            PUtil::DeleteFile(patchBundlePath);
            PUtil::DeleteFile(newFile);
            GameLog::Debug("DzHotfixManager.TryUseHotfix dz {0} {1} {2}", assetBundleName, md5, VFSConst::E_OK);
        } else {
            FileUtil::MoveFile(newFile, patchBundlePath, true);
            GameLog::Debug("DzHotfixManager.TryUseHotfix file {0} {1}", assetBundleName, md5);
        }
    } catch (const std::exception& error) {
        LogFailure("DzHotfixManager.TryUseHotfix error", error);
        return HotfixState::None;
    }
    UpdateFileIndex(path, md5, true);
    FlushFileIndex();
    AppFacade::instance().CallLuaFunc("hotfixUtils.clearHotfixDownloadRecord", assetBundleName);
    return intoPackage ? HotfixState::Dz : HotfixState::Patch;
}

void DzManager::ClearHotfix()
{
    GameLog::Debug("DzHotfixManager.ClearHotfix");
    AppFacade::instance().CallLuaFunc("hotfixUtils.clearAllHotfixRes");
}

}

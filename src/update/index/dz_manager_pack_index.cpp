#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using Utility::PUtil;

namespace
{

std::string PackIndexFile()
{
    return UpdateConfig::SandboxPath(UpdateConfig::RES_PACK_FILE_INDEX_FILE_NAME);
}

}

Routine DzManager::LoadResTypeFileIndex(std::string resType)
{
    currentRoutineState = UpdateRoutineState::Continue;
    resTypeFileIndex->Clear();
    const std::string path = DzUtil::GetResTypeIndexPath(resType, "file_index");
    if (!PUtil::CheckFileExists(path)) {
        if (!VersionManager::Instance().IsBuiltinResType(resType)) Fail(DzErrorCode::LocalFileIndexNotFound);
        co_return;
    }
    co_await resTypeFileIndex->Read(path, Md5Index::EmptySums::Keep);
    if (resTypeFileIndex->readError.empty()) co_return;
    GameLog::DevError("FileIndex Load Error, {0}", resTypeFileIndex->readError);
    Fail(DzErrorCode::LocalFileIndexNotFound);
}

Routine DzManager::LoadLocalResPackFileIndex(bool silent)
{
    if (resPackFileIndex->isLoaded) co_return;
    if (!PUtil::CheckFileExists(PackIndexFile())) {
        co_await FailLocalIndex(silent, "LoadLocalResPackFileIndex index file not exists");
        co_return;
    }
    co_await resPackFileIndex->Read(PackIndexFile(), Md5Index::EmptySums::Keep);
    if (!resPackFileIndex->readError.empty()) {
        GameLog::Error("FileIndex Load Error, {0}", resPackFileIndex->readError);
        co_await FailLocalIndex(silent, "LoadLocalResPackFileIndex index file read error");
        co_return;
    }
    resPackFileIndex->isDirty = false;
    resPackFileIndex->isLoaded = true;
    GameLog::Debug("LoadLocalResPackFileIndex {0} files ", resPackFileIndex->entries.Count());
}

bool DzManager::FlushResPackFileIndex()
{
    try {
        if (resPackFileIndex->isDirty) resPackFileIndex->Write(PackIndexFile(), Md5Index::EmptySums::Skip);
    } catch (const std::exception& error) {
        GameLog::Error("ResPackFileIndex Write Error, {0}", error.what());
    }
    return !resPackFileIndex->isDirty;
}

Routine DzManager::TryInitResPackFileIndex()
{
    if (resPackFileIndex->isLoaded || PUtil::CheckFileExists(PackIndexFile())) co_return;
    resPackFileIndex->Clear();
    resPackFileIndex->isDirty = resPackFileIndex->isLoaded = true;
    co_await AddToResPackFileIndex(VersionManager::Instance().GetBuiltinResTypes(), "TryInitResPackFileIndex");
}

Routine DzManager::AddToResPackFileIndex(ResTypes resTypes, std::string purpose)
{
    int count = 0;
    for (const std::string& resType : resTypes) {
        co_await LoadResTypeFileIndex(resType);
        for (const auto& [path, md5] : resTypeFileIndex->entries) resPackFileIndex->Set(path, md5);
        count += resTypeFileIndex->entries.Count();
    }
    FlushResPackFileIndex();
    GameLog::Debug("{0} finish, add {1} files ", purpose, count);
}

Routine DzManager::TryReGenerateResPackFileIndex()
{
    if (resPackFileIndex->isLoaded || PUtil::CheckFileExists(PackIndexFile())) co_return;
    try {
        ReplaceFileDurably(PackIndexFile(),
                           ReadWholeFile(PUtil::streamingAssetsPath() + "/" + UpdateConfig::FILE_INDEX_FILE_NAME).value());
    } catch (const std::exception&) {
        currentRoutineState = UpdateRoutineState::Break;
        co_return GameLog::Error("TryReGenerateResPackFileIndex error, copy StreamingAssets/file_index.txt error");
    }

    const VersionManager& versions = VersionManager::Instance();
    ResTypes oldPacks;
    for (const auto& [resType, version] : versions.ResVersions) {
        if (!versions.IsBuiltinResType(resType) && DzUtil::CheckResTypeDzVersion(resType) == VFSConst::FS_PKG_V1)
            oldPacks.push_back(resType);
    }
    if (oldPacks.empty()) co_return GameLog::Debug("TryReGenerateResPackFileIndex, no valid res type");
    co_await LoadLocalResPackFileIndex(false);
    if (IsBroken()) co_return;
    co_await AddToResPackFileIndex(oldPacks, "TryReGenerateResPackFileIndex");
    currentRoutineState = UpdateRoutineState::Continue;  // a damaged index only costs its type's entries
}

Routine DzManager::UpdateResTypeFileIndex(std::string resType, bool silent)
{
    co_await LoadLocalFileIndex(silent, true);
    if (!IsBroken()) co_await LoadLocalResPackFileIndex(silent);
    if (!IsBroken()) co_await LoadResTypeFileIndex(resType);
    if (IsBroken()) co_return;

    const bool isOldPack = DzUtil::CheckResTypeDzVersion(resType) == VFSConst::FS_PKG_V1;
    const int total = resTypeFileIndex->entries.Count();
    int count = 0;
    bool isMarked = false;
    Md5ByPath inApplication, inOtherPacks;  // with other content
    for (const auto& [path, md5] : resTypeFileIndex->entries) {
        if (isOldPack) resPackFileIndex->Set(path, md5);
        const std::optional<SharedText> known = GetFileMd5ByFilePath(path);
        if (known && (*known == md5 || DzUtil::IsPatchFileExists(path.ToString()))) continue;
        if (known && !known->empty()) {
            isMarked |= RespackUninstallCache.Add(ResType::UPDATE_RES_DZ);  // an update decides
            (resPackFileIndex->entries.Get(path) == *known ? inApplication : inOtherPacks).Set(path, *known);
        }
        UpdateFileIndex(path, md5, false);
        ++count;
    }
    const bool isPackIndexStored = FlushResPackFileIndex();
    GameLog::Debug("UpdateResTypeFileIndex resPackFileIndex {0} total {1} valid {2}", resType, total, count);
    co_await FlushToUpdateFileIndexToDBFrameByFrame();
    const bool isStored = FlushFileIndex() && isPackIndexStored;
    GameLog::Debug("UpdateResTypeFileIndex fileIndex {0} total {1} valid {2}", resType, total, count);
    isStored ? PostInstallResPack(resType) : Fail(DzErrorCode::SpaceNotEnough);
    if (IsBroken() || inApplication.IsEmpty()) co_return UpdateMultiFileIndex(inApplication);  // as they were

    // The application's are newer. Only now, since a download is known by its length.
    const int id = AddFileSystem(resType);
    for (const auto& [path, md5] : inApplication) {
        KwolFileUtil::RemoveFile(id, path.ToString());
        DzUtil::RemoveInstalledFile(path.ToString());
    }
    const bool areGone = KwolFileUtil::Flush(VFSConst::FS_ALL_PKG) == VFSConst::E_OK;
    RemoveFileSystem(id);
    if (areGone) UpdateMultiFileIndex(inApplication);
    if (areGone && FlushFileIndex() && isMarked && inOtherPacks.IsEmpty())
        Guarded("UpdateResTypeFileIndex error", [&] { RespackUninstallCache.Remove(ResType::UPDATE_RES_DZ); });
}

Routine DzManager::ClearResPackFileIndex(std::string resType)
{
    co_await LoadResTypeFileIndex(resType);
    if (IsBroken()) co_return;
    KeepFilesOfPack(resType, resTypeFileIndex->entries);

    const int total = resTypeFileIndex->entries.Count();
    int count = 0;
    for (const auto& [path, md5] : resTypeFileIndex->entries) {
        if (resPackFileIndex->entries.Get(path) == md5) resPackFileIndex->Set(path, "");
        if (GetFileMd5ByFilePath(path) != md5 || DzUtil::IsPatchFileExists(path.ToString())) continue;
        UpdateFileIndex(path, "", false);
        ++count;
    }
    FlushResPackFileIndex();
    GameLog::Debug("ClearResPackFileIndex resPackFileIndex {0} total {1} valid {2}", resType, total, count);
    FlushFileIndex();
    GameLog::Debug("ClearResPackFileIndex fileIndex {0} total {1} valid {2}", resType, total, count);
}

/// Drops the files that the type's version-2 package doesn't hold with that sum. Leaves the package unmounted.
void DzManager::KeepFilesOfPack(const std::string& resType, Md5ByPath& sums)
{
    if (DzUtil::CheckResTypeDzVersion(resType) != VFSConst::FS_PKG_V2) return;
    const auto mounted = addedDz.find(resType);
    const int id = mounted != addedDz.end() ? mounted->second : AddFileSystem(resType);
    if (id < 0) return;

    const int before = sums.Count();
    DzUtil::DropFilesMissingFromPack(id, resType, sums);
    GameLog::Debug("ClearResPackFileIndex_FilterFileIndex {0} count {1} -> {2}", resType, before, sums.Count());
    RemoveFileSystem(id);
}

void DzManager::ClearResPackFileRes(std::string_view resType) const
{
    for (const std::string& path : DzUtil::ReadFileList(resType)) {
        const std::string entry = ASSETS_EXTRA_DIR + path;
        if (GetFileMd5ByFilePath(entry).value_or("").empty() || DzUtil::IsPatchFileExists(entry))
            DzUtil::RemoveInstalledFile(path);
    }
}

}

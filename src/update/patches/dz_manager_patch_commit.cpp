/*
 * Commits arrived patch files to the disk and the file index, clears out files that are no longer
 * listed, and runs the file operations that come with a version. OnDownloadTaskFinish gathers
 * downloads into batches and hands them to CommitTasks; OnQuit commits what is still waiting.
 * Deleting unused files takes two steps that share filesToDelete: the count fills it, the removal
 * works it off. Throughout, contents are written out before the index or a version that vouches
 * for them.
 */
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using DZ::Utils::Utils;
using Utility::PrefsKey;
using Utility::PrefsUtil;

namespace
{

/// Puts the application's own copy of the file where the next update looks for old patches.
void DuplicateBuiltinFile(const std::string& path)
{
    // Stays empty if the path fits neither kind or the loose file can't be read, and then nothing
    // is written. Empty content from a package counts as not found.
    std::optional<std::string> bytes;
    if (DzUtil::IsDzRes(path)) {
        bytes = KwolFileUtil::ReadAllBytesV2(VFSConst::FS_ALL_PKG, path);
        if (bytes == "") return;
    } else if (const std::string relative = Replace(path, DzManager::ASSETS_EXTRA_DIR, ""); DzUtil::IsPathBelowFolder(relative)) {
        bytes = ReadWholeFile(Utility::PUtil::streamingAssetsPath() + "/" + relative);
    }
    if (!bytes) return;
    // The target keeps the full path, including the folder that was cut off for reading.
    const std::string target = UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::LOCAL_PATCH_RES_OLD_DIR, path));
    Utility::FileUtil::CreateParentDirectory(target);
    ReplaceFileDurably(target, *bytes);
}

/// It stays as it has arrived, so its content has to reach the disk.
bool StaysLoose(const ResIndex& file)
{
    // Writing back needs both the setting and an open update package. Even then, files that don't
    // belong into a package stay loose.
    const bool writesBack = UpdateConfig::Instance().EnableDzPatchWriteBack() && DzManager::Instance().UpdateDzId != -1;
    return !writesBack || !DzUtil::IsDzRes(file.absRelPath);
}

}

void DzManager::OnDownloadTaskFinish(bool nextPatch, Held<DownloadTask> finishedTask)
{
    if (!currentReq) return;
    // A call without a task skips the limits and commits whatever has gathered.
    if (finishedTask) {
        // The sync starts as soon as the file is there, and CommitTasks collects its outcome
        // later. The path is captured by value, so the job doesn't depend on the task object.
        if (auto* file = dynamic_cast<ResIndex*>(&*finishedTask); file && !nextPatch && StaysLoose(*file))
            file->sync.emplace([path = file->filePath] { SyncToDisk(path); });
        const auto* whole = dynamic_cast<const FullPatchDataTask*>(&*finishedTask);
        // An archive counts with all files in it, so one with 40 files adds 40.
        download.uncommittedFiles += whole ? static_cast<int>(whole->files.size()) : 1;
        download.uncommittedSize += finishedTask->size;
        // Reaching either limit is enough to commit the batch.
        if (download.uncommittedFiles < MinFlushFileCount && download.uncommittedSize < MinFlushFileSize) return;
    }
    download.uncommittedSize = download.uncommittedFiles = 0;
    const DownloadTasks tasks = currentReq->GetSuccessTasks();
    GameLog::Debug("OnDownloadTaskFinish successTasks {0}", tasks.size());
    if (tasks.empty()) return;
    // Files for the next patch are left as downloaded. After a failed commit the tasks are still
    // finished and cleared below; the error is kept aside in commitError.
    if (const DzErrorCode code = nextPatch ? DzErrorCode::Ok : CommitTasks(tasks); code != DzErrorCode::Ok)
        download.commitError = code;
    for (const Held<DownloadTask>& task : tasks) currentReq->ProcessFinishTask(task);
    currentReq->ClearSuccessTasks();
}

void DzManager::OnQuit()
{
    if (!currentReq || currentReq->isNextPatch) return;
    DownloadTasks files = currentReq->GetSuccessTasks();
    // Archives and binaries are left out on quitting; what remains are single files that can be
    // committed as they are.
    std::erase_if(files, [](const Held<DownloadTask>& task) {
        const auto* file = dynamic_cast<const ResIndex*>(&*task);
        return !file || ResType::IsBinary(file->resType);
    });
    if (!files.empty()) CommitTasks(files);
}

/// All is on the disk before a download is deleted or recorded, so that a power cut at any point only costs a second one.
DzErrorCode DzManager::CommitTasks(const DownloadTasks& tasks)
{
    DzErrorCode lastError = DzErrorCode::Ok;
    std::vector<const ResIndex*> arrived;
    std::vector<std::string> spent;
    bool isSynced = true;
    // Tells whether the source may go. A file taken into the package makes its own download spent.
    // One that stays loose is served from where it lies. If the package doesn't take it, the
    // answer is false, which keeps the archive it came from.
    const auto take = [&](const ResIndex& file) {
        arrived.push_back(&file);
        const bool staysLoose = StaysLoose(file);
        if (!staysLoose && TakeIntoUpdatePackage(file.absRelPath, file.filePath)) {
            spent.push_back(file.filePath);
            return true;
        }
        isSynced &= file.sync.has_value();  // it syncs by itself only if it came alone, to stay loose
        if (!staysLoose) DzUtil::RemovePatchFile(file.absRelPath, true);  // the loose file serves
        return staysLoose;
    };

    for (const Held<DownloadTask>& task : tasks) {
        try {
            if (const auto* file = dynamic_cast<const ResIndex*>(&*task)) take(*file);
            const auto* whole = dynamic_cast<const FullPatchDataTask*>(&*task);
            if (!whole) continue;
            bool isSpent = true;
            for (const Held<ResIndex>& file : whole->files) {
                whole->ExtractFile(*file);
                // take runs for every file even after a false. If the second of three is refused,
                // the third is still stored, but the archive is kept.
                isSpent &= take(*file);
            }
            if (isSpent) spent.push_back(whole->filePath);
        } catch (const std::exception& error) {
            LogFailure("OnDownloadTaskFinish error", error);
            // A system error counts as a full disk, anything else as damaged content. Either way
            // the loop goes on with the next task.
            const bool isFullDisk = dynamic_cast<const std::system_error*>(&error);
            lastError = isFullDisk ? DzErrorCode::SpaceNotEnough : DzErrorCode::ErrorMD5;
        }
    }

    try {
        // Waits for the syncs begun on arrival. A failure returns before anything is deleted or
        // recorded.
        for (const ResIndex* file : arrived) {
            if (file->sync) file->sync->result();
        }
    } catch (const std::exception& error) {
        LogFailure("OnDownloadTaskFinish error", error);
        return DzErrorCode::SpaceNotEnough;
    }
    // One sync of the whole disk covers all loose files that have none of their own, such as those
    // from an archive.
    if (!isSynced && !SyncDiskOf(Utility::PUtil::persistentDataPath())) return DzErrorCode::SpaceNotEnough;
    if (KwolFileUtil::Flush(VFSConst::FS_ALL_PKG) != VFSConst::E_OK) return DzErrorCode::SpaceNotEnough;
    for (const std::string& path : spent) Guarded("OnDownloadTaskFinish error", [&] { Utils::DeletePathEx(path); });
    for (const ResIndex* file : arrived) UpdateFileIndex(file->absRelPath, file->md5, false);
    // A failed write of the index outranks an error of a single task.
    return FlushFileIndex() ? lastError : DzErrorCode::SpaceNotEnough;
}

bool DzManager::FlushPatchedFiles()
{
    // The package goes first, and if that fails the index isn't written, so the saved index
    // doesn't name files the package may have lost.
    return KwolFileUtil::Flush(VFSConst::FS_ALL_PKG) == VFSConst::E_OK && FlushFileIndex();
}

void DzManager::MarkUpToDate(std::string_view resType)
{
    // The version is raised only after both writes. Otherwise a restart could take files for
    // installed that never reached the disk.
    if (FlushPatchedFiles())
        UpdateResTypeVersionToLatest(resType);
    else
        Fail(DzErrorCode::SpaceNotEnough);
}

int DzManager::GenerateUnusedFileCount()
{
    const Md5ByPath sums = GetAllFileIndex();
    // With an empty list of wanted files, every installed file would look unused.
    if (sums.IsEmpty() || combineResIndex->entries.IsEmpty()) return 0;
    filesToDelete.clear();
    for (const auto& [path, md5] : sums) {
        // With a, b and c installed, c without a sum and only a wanted, just b is marked.
        if (!md5.empty() && !combineResIndex->entries.Contains(path)) filesToDelete.push_back(path.ToString());
    }
    GameLog::Debug("found files to delete, fileIndex {0} combineResIndex {1} filesToDelete {2}", sums.Count(),
                   combineResIndex->entries.Count(), filesToDelete.size());
    return static_cast<int>(filesToDelete.size());
}

Routine DzManager::RemoveUnusedFiles()
{
    if (filesToDelete.empty() || GetFileIndexCount() == 0) co_return;
    co_await NextFrame{};
    for (const std::string& path : filesToDelete) {
        DzUtil::RemovePatchFile(path, false);
        DzUtil::RemoveInstalledFile(path);
    }
    // The index entries go after the files, and then package and index are written out together.
    RemoveFromFileIndex(filesToDelete);
    FlushPatchedFiles();
}

Routine DzManager::DoResOp()
{
    CurrentActionType = ActionType::ResOp;
    FlowState = ResFlowState::ResOp;
    currentDownloadSize = totalDownloadSize = 0;

    const VersionManager& versions = VersionManager::Instance();
    const Version applied = Version::OrInvalid(PrefsUtil::GetString(PrefsKey::RES_OP_VERSION, Version::INVALID_VERSION));
    const bool areDue = resOpsWaitFor.empty() || resOpsWaitFor == TextOf(versions.GetRemoteVersionItem());
    OrderedMap<int32_t, std::vector<std::string>> pathsByOp;
    for (const ResOpItem& item : resOpItems) {
        // With 1.2.0 applied, an operation of 1.1.0 is skipped, while those of 1.2.0 and 1.3.0
        // run. Those of the applied version may thus run twice.
        if (!areDue || applied.Compare(Version::OrInvalid(item.version)) > 0) continue;
        pathsByOp[item.op].push_back(item.absRelPath);
        ++totalDownloadSize;
    }
    GameLog::Debug("DoResOp start {0} {1}", totalDownloadSize, applied.ToString());
    for (const auto& [op, paths] : pathsByOp) {
        if (op == ResOpItem::Delete) co_await ProcessResOpDelete(paths);
        if (op == ResOpItem::Duplicate) co_await ProcessResOpDuplicate(paths);
    }

    const std::string version = versions.GetResVersion(ResType::BASE_RES).value_or(Version()).ToString();
    // Noted after the operations, so an interrupted run repeats them.
    PrefsUtil::SetStringImmediately(PrefsKey::RES_OP_VERSION, version);
    PrefsUtil::Save();
    FlowState = ResFlowState::None;
    CurrentActionType = ActionType::None;
    // Operations of another kind are counted above but have no step here, so the progress is set
    // to full.
    currentDownloadSize = totalDownloadSize;
    GameLog::Debug("DoResOp finish {0}", version);
}

Routine DzManager::ProcessResOpDelete(std::vector<std::string> paths)
{
    GameLog::Debug("ProcessResOpDelete {0}", paths.size());
    UnloadAllDzs();
    LoadRWFileSystem();
    for (const std::string& path : paths) {
        GameLog::Debug("ProcessResOpDelete remove {0}", path);
        DzUtil::RemovePatchFile(path, false);
        ++currentDownloadSize;
        co_await NextFrame{};
    }
    KwolFileUtil::Flush(VFSConst::FS_ALL_PKG);
}

Routine DzManager::ProcessResOpDuplicate(std::vector<std::string> paths)
{
    GameLog::Debug("ProcessResOpDuplicate {0}", paths.size());
    // The copy reads across all open packages. With others still open it could pick up a patched
    // file instead of the application's own.
    UnloadAllDzs();
    LoadBuiltinFileSystem();
    for (const std::string& path : paths) {
        GameLog::Debug("ProcessResOpDuplicate duplicate {0}", path);
        try {
            DuplicateBuiltinFile(path);
        } catch (const std::exception& error) {
            // A file that can't be copied is logged and passed over; it still counts in the
            // progress.
            GameLog::Error("ProcessResOpDuplicate error, {0} {1}", path, error.what());
        }
        ++currentDownloadSize;
        co_await NextFrame{};
    }
}

}

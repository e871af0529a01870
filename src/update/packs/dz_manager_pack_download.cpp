/*
 * Finds out which resource pack files a type needs, downloads the missing ones, checks their MD5
 * and deploys them. A file's state is read from where it lies: a fresh download is at
 * DownloadedPath, and one that passed the check is moved to CheckedPath, from where it is
 * deployed. Each step lists the files anew, so the steps have to run in the order download, check,
 * deploy, and an interrupted install picks up from what is on disk. Errors are left in the
 * manager's routine state and last error, which the caller tests between steps.
 */
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "update/config/update_config.h"
#include "update/download/md5_checker_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/packs/pack_worker.h"

#include <filesystem>

namespace Draxen::Update
{

namespace fs = std::filesystem;
using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PUtil;

namespace
{

// The existence test comes first, so the size is asked only of a file that is there.
bool HasLength(const std::string& path, int64_t size)
{
    return PUtil::CheckFileExists(path) && FileUtil::GetFileSize(path) == size;
}

/// Only one copy is judged: the checked one where it exists.
bool IsAtHand(const DownloadResFileItem& file, bool mayBeUnchecked)
{
    std::string path = file.CheckedPath();
    // Without mayBeUnchecked a finished download still counts as missing, which is how the check
    // step finds the files it has to verify.
    if (mayBeUnchecked && !PUtil::CheckFileExists(path)) path = file.DownloadedPath();
    if (!PUtil::CheckFileExists(path)) return false;
    const int64_t length = FileUtil::GetFileSize(path);
    if (length != file.size)
        GameLog::Debug("GetDownloadDzFiles size check failure, try re-download. {0} local {1} != target {2}", path, length,
                       file.size);
    return length == file.size;
}

/// Moves a good download on and deletes a bad one.
DzErrorCode SortDownload(const DownloadResFileItem& file, const Request::MD5CheckerRequest& check)
{
    try {
        if (check.IsEqual) {
            // The move is what marks a file as checked: later steps look only at where it lies and
            // don't compute the MD5 again.
            fs::rename(file.DownloadedPath(), file.CheckedPath());  // the deploy waits for the disk, on its own thread
            return DzErrorCode::Ok;
        }
        // A bad file has to go, since the next download step would take it for finished if its
        // length happened to be right.
        Utils::DeletePathEx(file.DownloadedPath());
    } catch (const std::exception& error) {
        if (check.IsEqual) {
            GameLog::Error("TryCheckResPackFilesAsync move file error");
            return DzErrorCode::MoveFileError;
        }
        GameLog::Error("TryCheckResPackFilesAsync delete bad file error {0} md5 {1} {2}", check.FilePath, check.FileMD5,
                       error.what());
    }
    // Reached for a bad file whether or not it could be deleted, so the caller learns of the
    // mismatch in both cases.
    return DzErrorCode::ErrorMD5;
}

}

/// Those of the version that the client is on, and of the types that only the latest version has.
PackFiles DzManager::GetListedResPackFiles(std::string_view resType) const
{
    PackFiles files;
    if (!CurrentResPackVersionItem) return files;
    // An empty type selects the files of all types.
    const auto isWanted = [&](const ResItem& file) { return resType.empty() || file.res_type == resType; };
    for (const ResItem& file : CurrentResPackVersionItem->res_pack_files) {
        if (isWanted(file)) files.push_back(DownloadResFileItem::Of(file, CurrentResPackVersionItem->version));
    }
    if (!LatestResPackVersionItem) return files;
    const ResTypes seen = GetResPackVersionResTypes(*CurrentResPackVersionItem);
    for (const ResItem& file : LatestResPackVersionItem->res_pack_files) {
        // A type found in both versions is taken from the current one alone, so the files of one
        // type don't mix two versions. Types listed in ResTypeMapping are left out as well.
        if (isWanted(file) && std::ranges::count(seen, file.res_type) == 0 && !ResTypeMapping.contains(file.res_type))
            files.push_back(DownloadResFileItem::Of(file, LatestResPackVersionItem->version));
    }
    return files;
}

// excludeFinish drops the files at hand, and excludeDownload then lets an unchecked download count
// as at hand. So true, true gives what is left to download and true, false what is left to check.
// Without excludeFinish the other flag has no effect.
PackFiles DzManager::GetAllDownloadResPackFiles(std::string_view resType, bool excludeFinish, bool excludeDownload) const
{
    PackFiles files = GetListedResPackFiles(resType);
    if (excludeFinish) std::erase_if(files, [&](const auto& file) { return IsAtHand(file, excludeDownload); });
    return files;
}

PackFiles DzManager::GetDownloadFinishResPackFiles(std::string_view resType) const
{
    PackFiles files = GetListedResPackFiles(resType);
    // Either copy will do here, while IsAtHand looks at the download only where no checked copy
    // exists.
    std::erase_if(files, [](const auto& file) {
        return !HasLength(file.CheckedPath(), file.size) && !HasLength(file.DownloadedPath(), file.size);
    });
    return files;
}

PackFiles DzManager::GetDeployResPackFiles(std::string_view resType) const
{
    PackFiles files = GetListedResPackFiles(resType);
    // Existence is enough, because SortDownload puts a file there only after its MD5 has matched.
    std::erase_if(files, [](const auto& file) { return !PUtil::CheckFileExists(file.CheckedPath()); });
    return files;
}

// An installed type counts as 0 and is not looked up further, so callers can add the result to a
// total for types in either state.
int64_t DzManager::GetMissingPackSize(std::string_view resType) const
{
    return IsResPackExists(resType) ? 0 : GetSizeProp(UpdatePropEnum::ResPackRemainDownloadTotalSize, resType);
}

// Moves deployed packages back to where downloads land. The download step then finds those of the
// right length and doesn't fetch them again, and the check step verifies their MD5 before they are
// deployed once more.
void DzManager::TryRestoreResPackFilesAsync(std::string_view resType)
{
    const PackFiles files = GetListedResPackFiles(resType);
    if (files.empty()) return;
    for (const DownloadResFileItem& file : files) {
        const std::string from = file.DeployedPath(), to = file.DownloadedPath();
        if (file.fileType != FileType::DZ_FILE || !PUtil::CheckFileExists(from)) continue;
        GameLog::Debug("TryRestoreResPackFilesAsync from {0} to {1}", from, to);
        RemoveLocalDzListItem(file.resType);  // the next start would take a listed part that is missing for damage
        try {
            FileUtil::CreateParentDirectory(to);
            FileUtil::MoveFile(from, to, true);
        } catch (const std::exception& error) {
            GameLog::Error("TryRestoreResPackFilesAsync error from {0} to {1} {2}", from, to, error.what());
            // A failed move ends only this loop. The files not moved count as missing and are
            // downloaded, whereas a failed cleanup below breaks the routine.
            break;
        }
    }
    try {
        const std::string unpacked = UpdateConfig::SandboxPath(LOCAL_RES_DIR);
        if (fs::is_directory(unpacked)) DzUtil::CleanupUnzipCache(unpacked);
    } catch (const std::exception& error) {
        GameLog::Error("TryRestoreResPackFilesAsync delete tmp file error {0}", error.what());
        currentRoutineState = UpdateRoutineState::Break;
    }
}

Routine DzManager::TryDownloadResPackFilesAsync(std::string resType, bool silent, bool downloadConfirm)
{
    ClearLastError();
    const PackFiles files = GetAllDownloadResPackFiles(resType, true, true);
    FlowState = files.empty() ? ResFlowState::None : ResFlowState::Downloading;
    if (files.empty()) co_return;
    // Has to be set before ConfirmResPack, which takes the size for the disk check and the
    // question from it.
    totalDownloadSize = GetTotalSize(files);
    BeginDownload(DownloadType::ResPack);
    if (!silent) co_await ConfirmResPack(resType, downloadConfirm);

    DownloadTasks tasks;
    for (const DownloadResFileItem& file : files) {
        DownloadTask& task = *tasks.emplace_back(Make<DownloadTask>());
        task.fileUrl = DzUtil::GetPatchUrl(file.RemoteName());
        task.filePath = file.DownloadedPath();
        task.size = file.size;
        task.isRenew = false;
        task.speedType = GetDownloadSpeed(file.resType);
        // The whole download takes the highest speed type among its files.
        download.speedType = std::max(download.speedType, task.speedType);
        FileUtil::CreateParentDirectory(task.filePath);
    }
    currentDownloadSize = GetTotalSize(GetDownloadFinishResPackFiles(resType));
    co_await DownloadFiles(std::move(tasks), false, false, silent);
    // Drops the settings of this download, such as the speed type and the allowed network, so that
    // the next one doesn't inherit them.
    download = {};
    FlowState = ResFlowState::None;
}

Routine DzManager::ConfirmResPack(std::string resType, bool downloadConfirm)
{
    // Too little space shows as a broken routine, so the state is tested before the player is
    // asked anything.
    co_await DzUtil::CheckDiskFreeSpace(totalDownloadSize);
    if (IsBroken()) co_return SetLastError(DzErrorCode::SpaceNotEnough);

    int64_t size = totalDownloadSize;
    std::string text = PUtil::FormatByteSize(size);
    if (UpdateConfig::Instance().CombineUpateConfirm() && resType == ResType::BASE_RES) {
        const int64_t patch = GetPatchResIndexTotalSize();
        const int64_t base1 = GetSizeProp(UpdatePropEnum::ResPackRemainDownloadTotalSize, ResType::BASE_1);
        const int64_t ext0 = GetSizeProp(UpdatePropEnum::ResPackRemainDownloadTotalSize, ResType::EXT_0);
        // The text puts both base parts together, while the size covers everything. With 100 left
        // of the base, 40 of BASE_1, a patch of 10 and 20 of EXT_0, the text gets 140, 10 and 20,
        // and the size becomes 170.
        text = DzUtil::FormatCombineUpdateSize(base1 + size, patch, ext0, 0);
        size += base1 + patch + ext0;
        GameLog::Debug("TryDownloadResPackFilesAsync patchSize:{0}, base1Size:{1}, ext0Size:{2}", patch, base1, ext0);
    }
    if (downloadConfirm) co_await DzUtil::RequestConfirmDownload(size, 0, text);
    if (IsBroken())
        SetLastError(DzErrorCode::DisableDownload);
    else if (download.allowedNetwork == DownloadNetwork::EnableWifi && DzUtil::CheckNetwork())
        co_await AskForCarrier();
}

Routine DzManager::TryCheckResPackFilesAsync(std::string resType)
{
    ClearLastError();
    FlowState = ResFlowState::Checking;
    md5Checker->Reset();
    FileUtil::CreateDirectory(UpdateConfig::SandboxPath(PATCH_DIR));
    // Takes the files without a checked copy of the right length, including those whose download
    // is absent.
    const PackFiles files = GetAllDownloadResPackFiles(resType, true, false);
    if (!files.empty()) {
        totalDownloadSize = GetTotalSize(files);
        currentDownloadSize = 0;
        GameLog::Debug("TryCheckResPackFilesAsync {0}", totalDownloadSize);
    }
    for (const DownloadResFileItem& file : files) {
        co_await md5Checker->StartCheck(file.DownloadedPath(), file.md5);
        // A bad file doesn't stop the loop, so the good ones after it are still moved on and
        // needn't be downloaded again.
        if (const DzErrorCode code = SortDownload(file, *md5Checker); code != DzErrorCode::Ok) Fail(code);
        // The size has to be read before the reset in the next line makes the checker ready for
        // another file.
        currentDownloadSize += md5Checker->FileSize;
        md5Checker->Reset();
    }
    FlowState = ResFlowState::None;
}

Routine DzManager::DeployResPackFiles(std::string resType)
{
    if (!CurrentResPackVersionItem) {
        currentRoutineState = UpdateRoutineState::Break;
        co_return;
    }
    // Kept in the member because PostInstallResPack later records these files and takes the
    // installed version from them. If it is empty, nothing is deployed.
    deployedFiles = GetDeployResPackFiles(resType);
    if (deployedFiles.empty()) co_return;
    FlowState = ResFlowState::Deploying;
    co_await Deploy([](std::string error) { GameLog::DevError("DeployResPackThread Error {0}", error); });
    FlowState = ResFlowState::None;
}

Routine DzManager::Deploy(Callback<void(std::string)> logError)
{
    deployThreadTotalDeploySize = GetTotalSize(deployedFiles);
    deployThreadCurrentDeploySize = 0;
    // Gives the launcher a frame with the new total and a progress of 0 before the worker starts.
    co_await NextFrame{};
    co_await Follow(PackWorker::Deploy(deployedFiles), logError);
}

Routine DzManager::Follow(Held<PackWorker> worker, Callback<void(std::string)> logError)
{
    for (bool isDone = false; !isDone;) {
        // Done is read before the progress. The other way round, the worker could finish between
        // the two reads and the last progress would be lost.
        isDone = worker->isDone();
        deployThreadCurrentDeploySize = worker->progress();
        if (!isDone) co_await NextFrame{};
    }
    // Read only once the worker is done, when it no longer changes the failure.
    const std::optional<PackWorker::Failure>& failure = worker->failure();
    if (!failure) co_return;
    Fail(failure->code);
    logError(failure->text);
}

}

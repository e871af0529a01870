/*
 * Installs resource packs from an archive that already lies in the public download folder, instead
 * of fetching each pack. ProcessPreDownloadResPack passes one shared plan through its steps:
 * decide whether to run, fetch the manifest, list the work, check the archive, unpack it, check
 * the unpacked files and deploy them. The steps report through currentRoutineState, and any value
 * but Continue ends the run. Progress between runs is kept on disk alone: a file at its checked
 * path has passed its check, and one at its downloaded path has only been unpacked.
 */
#include "app/app_facade.h"
#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "platform/device/user_permission_manager.h"
#include "platform/hub_sdk_manager.h"
#include "resources/requests/async_request.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/download/md5_checker_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/packs/pack_worker.h"

#include <filesystem>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PUtil;
using Step = InitScene::UpdaterModel::UPDATE_STATE;

/// What one run has to do. Files that an earlier run has unpacked or checked skip those steps.
struct PreDownloadPlan : Shared {
    std::string folder;
    ResPreDownloadManifest manifest;
    // Each later list is part of the one before it in the order process, check, unzip: a file that
    // must be unpacked must also be checked, and its type must be deployed.
    DzManager::ResTypes processResTypes, unzipResTypes, checkResTypes;

    std::string ArchivePath() const { return folder + "/" + manifest.file_name; }
    // Goes through the manifest rather than the types, so files keep the manifest's order and a
    // type listed twice doesn't double them. An empty list of types gives no files.
    PackFiles FilesOf(const DzManager::ResTypes& resTypes) const
    {
        PackFiles files;
        for (const ResItem& file : manifest.res_pack_files) {
            if (std::ranges::count(resTypes, file.res_type) > 0) files.push_back(DownloadResFileItem::Of(file, manifest.version));
        }
        return files;
    }
};

namespace
{

constexpr float PermissionTimeout = 120;  // seconds
constexpr char AllTypes[] = "ALL";

// The values count up from 10, so DeployStarts is 15. They are handed to the hub SDK, and an entry
// put in the middle would shift all that follow.
enum PreDownloadStatus { ManifestStarts = 10, TypeInstalled, ArchiveCheckStarts, UnzipStarts, PackCheckStarts, DeployStarts };

void Record(std::string_view resType, PreDownloadStatus status)
{
    AppFacade::hubSdkManager->GenInstallResPack(resType, status);
}

// Looks at the folder's own entries, not into subfolders. A folder that can't be listed counts as
// empty, which makes SkipProcess skip the run.
bool HoldsFiles(const std::string& folder)
{
    try {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            if (entry.is_regular_file()) return true;
        }
    } catch (const std::exception& error) {
        GameLog::Error("ProcessPreDownloadResPack finish, get files {0}", error.what());
    }
    return false;
}

bool ReadManifest(const std::string& path, ResPreDownloadManifest& manifest)
{
    try {
        const std::string text = FileUtil::ReadText(path).value_or("");
        const auto parsed = ParseRecord<ResPreDownloadManifest>(text);
        // The text is parsed a second time to see whether the list of files is null in the JSON
        // itself. The archive's name is tested because ArchivePath appends it to the folder.
        if (!parsed || Json::Parse(text)["res_pack_files"].IsNull() || !DzUtil::IsPathBelowFolder(parsed->file_name)) {
            GameLog::Error("DownloadPreDownloadManifest error, json parse error {0}", text);
            return false;
        }
        parsed->CheckNames();
        // Assigned only after the checks, so a refused manifest leaves the plan as it was.
        manifest = *parsed;
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("DownloadPreDownloadManifest error {0}", error.what());
        return false;
    }
}

// The count comes first and a comma follows each name: two types a and b give "2 a,b,".
std::string Listed(const DzManager::ResTypes& resTypes)
{
    return Format("{0} {1}{2}", resTypes.size(), Join(resTypes, ","), resTypes.empty() ? "" : ",");
}

/// Moves a good file on and deletes a bad one, which the next run then unpacks again. Returns whether it has moved.
bool SortUnpackedFile(const DownloadResFileItem& file, bool isGood, const std::string& md5)
{
    const std::string from = file.DownloadedPath(), to = file.CheckedPath();
    try {
        // The move is what records the good result: ParseManifest takes the file's presence at the
        // checked path as proof and doesn't check it again.
        isGood ? MoveFileDurably(from, to) : Utils::DeletePathEx(from);
        return isGood;
    } catch (const std::exception& error) {
        if (isGood)
            GameLog::Error("CheckPreDownloadResPackFiles move file error {0} to {1} {2}", from, to, error.what());
        else
            GameLog::Error("CheckPreDownloadResPackFiles delete bad file error {0} md5 {1} {2}", from, md5, error.what());
        return false;
    }
}

}

Routine DzManager::ProcessPreDownloadResPack()
{
    const auto plan = Make<PreDownloadPlan>();
    plan->folder = Format("{0}/gameresource/{1}", Plugin::DiskUtils::GetAndroidPublicDownloadDir(), HostPaths::applicationId());
    GameLog::Debug("ProcessPreDownloadResPack start {0}", plan->folder);
    // Has to be set before the loop, which goes on only while a step leaves it at Continue.
    currentRoutineState = UpdateRoutineState::Continue;
    for (const auto step : {&DzManager::SkipProcess, &DzManager::DownloadPreDownloadManifest, &DzManager::ParseManifest,
                            &DzManager::CheckPreDownloadFiles, &DzManager::UnzipPreDownloadFiles,
                            &DzManager::CheckPreDownloadResPackFiles, &DzManager::DeployPreDownloadResPack}) {
        co_await (this->*step)(plan);
        // Reset after each step, also after one that ends the run, so no step's progress state
        // outlives it.
        FlowState = ResFlowState::None;
        if (currentRoutineState != UpdateRoutineState::Continue) co_return;
    }
    GameLog::Debug("ProcessPreDownloadResPack finish success ");
}

// The answer itself is ignored. This only ends the wait in SkipProcess, which then asks for the
// permission's state again, as it also does after a timeout.
void DzManager::OnGetStoragePermission(bool)
{
    if (permissionRequest) permissionRequest->done = true;
}

Routine DzManager::SkipProcess(Held<PreDownloadPlan> plan)
{
    const auto skip = [this](std::string_view reason) {
        GameLog::Debug("ProcessPreDownloadResPack finish, {0}", reason);
        currentRoutineState = UpdateRoutineState::Skip;
    };
    if (!UpdateConfig::Instance().EnableResPreDownload()) co_return skip("disable res pre download");
    if (IsResPackExists(ResType::EXT_0) && IsResPackExists(ResType::EXT_1)) co_return skip("all res pack is installed");

    constexpr auto Storage = Manager::UserPermissionManager::PermissionKey::HuaWeiPreDownload;
    if (!AppFacade::userPermissionManager->HasPermission(Storage)) {
        // Created before the permission is requested, so an answer that arrives during that call
        // already finds a request to complete.
        permissionRequest = Make<Load::SimpleRequestEnumeratorWithTimeout>(PermissionTimeout);
        AppFacade::userPermissionManager->RequestPermission(Storage, true, true);
        co_await permissionRequest;
        if (!AppFacade::userPermissionManager->HasPermission(Storage)) co_return skip("storage permission denied");
    }
    if (!PUtil::CheckDirectoryExists(plan->folder)) co_return skip("target dir not exists " + plan->folder);
    if (!HoldsFiles(plan->folder)) skip("no valid pre download files");
}

Routine DzManager::DownloadPreDownloadManifest(Held<PreDownloadPlan> plan)
{
    ShowStage(InitScene::UpdaterStage::ProcessPreDownloadRes);
    co_await NextFrame{};
    Record(AllTypes, ManifestStarts);
    const std::string path = UpdateConfig::SandboxPath(UpdateConfig::RES_PRE_DOWNLOAD_MANIFEST_FILE_NAME);
    bool isRead = false;
    co_await DownloadFile(DownloadType::List, DzUtil::FormatResPreDownloadManifestUrl(), path, "", 0, false,
                          std::string(Language::RES_PRE_DOWNLOAD_MANIFEST_ERROR), [&](UpdateRoutineState state) {
                              // The assignment both answers DownloadFile and keeps the result for
                              // the test below. A finished download whose manifest can't be used
                              // therefore counts as a failure.
                              return isRead = state == UpdateRoutineState::Continue && ReadManifest(path, plan->manifest);
                          });
    if (isRead) co_return;
    GameLog::Error(
        "DownloadPreDownloadManifest Error, fail or resPreDownloadManifest is null or "
        "resPreDownloadManifest.res_pack_files is null ");
    currentRoutineState = UpdateRoutineState::Break;
}

// Sorts the types by what the disk already holds. If one of a type's two files is checked and the
// other only unpacked, the type needs checking but no unpacking. If a file is at neither path, the
// whole type is unpacked again.
Routine DzManager::ParseManifest(Held<PreDownloadPlan> plan)
{
    for (const std::string& resType : GetResPackVersionResTypes(plan->manifest)) {
        if (IsResPackExists(resType)) continue;
        bool needsCheck = false, needsUnzip = false;
        for (const DownloadResFileItem& file : plan->FilesOf({resType})) {
            if (PUtil::CheckFileExists(file.CheckedPath())) continue;
            needsCheck = true;
            needsUnzip |= !PUtil::CheckFileExists(file.DownloadedPath());
        }
        plan->processResTypes.push_back(resType);
        if (needsCheck) plan->checkResTypes.push_back(resType);
        if (needsUnzip) plan->unzipResTypes.push_back(resType);
    }
    GameLog::Debug("UnzipPreDownloadFiles,  processResTypes {0} unzipResTypes {1} checkResTypes {2}",
                   Listed(plan->processResTypes), Listed(plan->unzipResTypes), Listed(plan->checkResTypes));

    // Asks for one and a half times the size of the files to unpack. For 200 MB that is 300 MB,
    // and the free space must be greater: exactly 300 still brings up the message.
    const auto needed = static_cast<int64_t>(static_cast<float>(GetTotalSize(plan->FilesOf(plan->unzipResTypes))) * 1.5f);
    if (needed / PUtil::MEGA_BYTES < Plugin::DiskUtils::GetPersistentDiskFreeSpace(true)) co_return;
    const auto answer = InitScene::MessageBoxProxy::Instance().Ask({.content = Language::INSUFFICIENT_DISK_SPACE_FOR_PRE_DOWNLOAD,
                                                                    .rightBtnLabel = Language::BTN_OK,
                                                                    .enableRepairBtn = true});
    co_await answer;
    // Only the right button stops the run. With another answer it goes on in spite of the low
    // space.
    if (answer->isRightButtonClicked) currentRoutineState = UpdateRoutineState::Break;
}

// Waits two frames so that the new step can be shown before its work begins.
Routine DzManager::BeginPreDownloadStep(Step state)
{
    ShowStep(state);
    co_await NextFrame{};
    co_await NextFrame{};
}

Routine DzManager::CheckPreDownloadFiles(Held<PreDownloadPlan> plan)
{
    // Reported before the early return, so the hub gets this status even when there is nothing to
    // unpack. The two steps that follow do the same.
    Record(AllTypes, ArchiveCheckStarts);
    if (plan->unzipResTypes.empty()) co_return;
    co_await BeginPreDownloadStep(Step::PRE_DOWNLOAD_RES_CHECK_DOWNLOAD_FILE);

    const auto refuse = [this](const std::string& reason) {
        GameLog::Error("CheckPreDownloadFiles, {0}", reason);
        currentRoutineState = UpdateRoutineState::Break;
    };
    const ResPreDownloadManifest& manifest = plan->manifest;
    const std::string path = plan->ArchivePath();
    if (!PUtil::CheckFileExists(path)) co_return refuse("file not exists " + path);
    // The size is compared first because it costs almost nothing, while the MD5 has to read the
    // whole archive.
    if (const int64_t size = FileUtil::GetFileSize(path); size != manifest.size)
        co_return refuse(Format("file size mismatch, file size {0} != {1}", size, manifest.size));

    FlowState = ResFlowState::Checking;
    totalDownloadSize = manifest.size;
    currentDownloadSize = 0;
    co_await md5Checker->StartCheck(path, manifest.md5);
    if (!md5Checker->IsEqual) refuse(Format("file md5 mismatch, file md5 {0} != {1}", md5Checker->FileMD5, manifest.md5));
}

Routine DzManager::UnzipPreDownloadFiles(Held<PreDownloadPlan> plan)
{
    Record(AllTypes, UnzipStarts);
    if (plan->unzipResTypes.empty()) co_return;
    co_await BeginPreDownloadStep(Step::PRE_DOWNLOAD_RES_UNZIP_DOWNLOAD_FILE);

    deployThreadTotalDeploySize = GetTotalSize(plan->FilesOf(plan->unzipResTypes));
    deployThreadCurrentDeploySize = 0;
    GameLog::Debug("UnzipPreDownloadFiles {0}", deployThreadTotalDeploySize);
    std::vector<std::string> patterns;
    // Entries are chosen by the type's name between underscores: type x gives "*_x_*". Types that
    // are already unpacked add no pattern.
    for (const std::string& resType : plan->unzipResTypes) patterns.push_back(Format("*_{0}_*", resType));
    GameLog::Debug("PreDownloadFileUnzipThread, extractCriteria (name = '{0}')", Join(patterns, "') OR(name = '"));

    FlowState = ResFlowState::ResPreDownloadUnzip;
    co_await Follow(PackWorker::Unzip(plan->ArchivePath(), UpdateConfig::SandboxPath(DOWNLOAD_DIR), patterns),
                    [](std::string error) { GameLog::Error("UnzipPreDownloadFiles Error {0}", error); });
}

Routine DzManager::CheckPreDownloadResPackFiles(Held<PreDownloadPlan> plan)
{
    Record(AllTypes, PackCheckStarts);
    if (plan->checkResTypes.empty()) co_return;
    FileUtil::CreateDirectory(UpdateConfig::SandboxPath(PATCH_DIR));
    co_await BeginPreDownloadStep(Step::PRE_DOWNLOAD_RES_CHECK_RES_PACK_FILE);

    const PackFiles files = plan->FilesOf(plan->checkResTypes);
    FlowState = ResFlowState::Checking;
    totalDownloadSize = GetTotalSize(files);
    currentDownloadSize = 0;
    for (const DownloadResFileItem& file : files) {
        // No check is started for a file that is missing or has the wrong size. The reset keeps
        // the previous file's result from being taken for this one's.
        md5Checker->Reset();
        const std::string path = file.DownloadedPath();
        if (!PUtil::CheckFileExists(file.CheckedPath())) {
            if (!PUtil::CheckFileExists(path))
                GameLog::Error("CheckPreDownloadResPackFiles Error, temp file not exists {0}", path);
            else if (FileUtil::GetFileSize(path) == file.size)
                co_await md5Checker->StartCheck(path, file.md5);
            // The first bad file ends the run. Since it is deleted, the next run finds it at
            // neither path and puts its type back on the unzip list.
            if (!SortUnpackedFile(file, md5Checker->IsEqual, md5Checker->FileMD5)) {
                currentRoutineState = UpdateRoutineState::Break;
                co_return;
            }
        }
        // Files checked by an earlier run count too, because the total includes them.
        currentDownloadSize += file.size;
    }
}

Routine DzManager::DeployPreDownloadResPack(Held<PreDownloadPlan> plan)
{
    Record(AllTypes, DeployStarts);
    co_await BeginPreDownloadStep(Step::PRE_DOWNLOAD_RES_DEPLOY_RES_PACK);

    FlowState = ResFlowState::ResPreDownloadDeploy;
    preDownloadResPackProcessIndex = 0;
    preDownloadResPackCount = static_cast<int>(plan->processResTypes.size());
    // Each type gets an equal share of the progress, 0.25 for four types. The test avoids a
    // division by zero when there is nothing to deploy.
    if (preDownloadResPackCount > 0) preDownloadResPackPartProgress = 1 / static_cast<float>(preDownloadResPackCount);
    for (const std::string& resType : plan->processResTypes) {
        const PackFiles files = plan->FilesOf({resType});
        // All files of the type must be present before the first is deployed, so a missing one
        // can't leave the type half placed.
        for (const DownloadResFileItem& file : files) {
            if (PUtil::CheckFileExists(file.CheckedPath())) continue;
            GameLog::Error("DeployPreDownloadResPackFiles Error, file not exists {0}", file.CheckedPath());
            currentRoutineState = UpdateRoutineState::Break;
            co_return;
        }
        // Deploy is given no list of files, so this has to be set before the call.
        deployedFiles = files;
        co_await Deploy([](std::string error) { GameLog::Error("DeployPreDownloadResPackThread Error {0}", error); });
        // A type is reported as installed only after its file index is updated too. If a later
        // type fails, those finished before it stay deployed.
        if (!IsBroken()) co_await UpdateResTypeFileIndex(resType, false);
        if (IsBroken()) co_return;
        Record(resType, TypeInstalled);
        ++preDownloadResPackProcessIndex;
    }
}

}

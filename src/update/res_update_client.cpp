/*
 * Gets the writable folder ready before anything is downloaded. `UpdatePreCheck` chooses between a
 * full repair, a fast one and an ordinary start, which compares the folder with the application
 * and may itself lead to a reset or a fast repair. The reset and both repairs share one course:
 * delete, copy the application's files, copy its managed data, and record its version last. The
 * wish for a repair is a stored preference that is cleared only after that record is saved, so an
 * interrupted repair begins again at the next start.
 */
#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/database/sqlite_controller.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_ui_view.h"
#include "update/launcher/message_box_proxy.h"
#include "update/packs/repair_check.h"
#include "update/res_update.h"

#include <filesystem>

namespace Draxen::GameState
{

using namespace InitScene;
using namespace Update;
using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;
using Step = UpdaterModel::UPDATE_STATE;

namespace
{

/// What both repairs delete, and what only the full one does.
constexpr const char* Records[] = {UpdateConfig::VERSION_FILE_NAME,
                                   UpdateConfig::UPDATE_FILE_NAME,
                                   UpdateConfig::SERVER_LIST_FILE_NAME,
                                   UpdateConfig::FILE_INDEX_FILE_NAME,
                                   UpdateConfig::RES_PACK_FILE_INDEX_FILE_NAME,
                                   UpdateConfig::Patch_List_File_Name,
                                   UpdateConfig::Res_List_File_Name,
                                   UpdateConfig::PATCH_RES_INDEX_FILE_NAME,
                                   UpdateConfig::PACKAGE_RES_INDEX_FILE_NAME,
                                   UpdateConfig::PACKAGE_RES_INDEX_VERSION_FILE_NAME,
                                   UpdateConfig::BINARY_RES_INDEX_FILE_NAME};
// The fast repair leaves these alone, as it keeps the downloaded packs.
constexpr const char* PackRecords[] = {UpdateConfig::RES_TYPE_VERSION_CACHE_FILE_NAME, DzManager::LOCAL_DZ_DZ_LIST_FILE_NAME};
// Removed before the records, and only after `BeginRepair` has made its backup.
constexpr const char* Folders[] = {DzManager::LOCAL_RES_DIR, DzManager::LOCAL_PATCH_RES_DIR, DzManager::PATCH_DIR,
                                   DzManager::DOWNLOAD_DIR};

void ForgetRecords()
{
    // The cache, the database table and the manager's memory have to go along with the files.
    // Otherwise they would still describe what has been deleted.
    Plugin::DiskUtils::ClearCacheFolder();
    SqliteController::DropFileIndexTable();
    DzManager::Instance().ForgetLocalRecords();
}

void DeleteInFullRepair(std::string_view kind, std::string_view name)
{
    const std::string path = UpdateConfig::SandboxPath(name);
    GameLog::Debug("ProcessRepairClientFull delete {0} {1}", kind, path);
    Utils::DeletePathEx(path);
}

void DeleteTopFiles(std::string_view extension)
{
    // Looks at the top level only, not into folders.
    for (const auto& entry : std::filesystem::directory_iterator(PUtil::persistentDataPath())) {
        const std::string name = entry.path().filename().string();
        // The dot belongs to the comparison: "json" matches a.json but not ajson. A folder called
        // a.json is left to `DeleteMisplacedFolders`.
        if (entry.is_regular_file() && name.ends_with(Format(".{0}", extension)))
            DeleteInFullRepair(Format("{0} file", extension), name);
    }
}

/// No step could read or replace a file whose place a folder has taken.
void DeleteMisplacedFolders()
{
    constexpr std::string_view endings[] = {".txt", ".json", ".dat", ".dz", ".db"};
    // Collected first and deleted afterwards, because it is unspecified whether a running
    // directory iterator notices changes.
    std::vector<std::string> paths;
    for (const auto& entry : std::filesystem::directory_iterator(PUtil::persistentDataPath())) {
        // The extension includes its dot. A folder named version.json is deleted, one without an
        // ending stays.
        const bool isOfFile = std::ranges::count(endings, entry.path().extension().string()) > 0;
        if (entry.is_directory() && isOfFile) paths.push_back(entry.path().string());
    }
    for (const std::string& path : paths) Utils::DeletePathEx(path);
}

void SavePreference(std::string_view key, int value)
{
    // Stored at once, since a repair flag has to outlast an application that is closed in the
    // middle.
    PrefsUtil::SetIntImmediately(key, value);
    PrefsUtil::Save();
}

void ResetDataMode()
{
    SavePreference(PrefsKey::LUA_DATA_MODE, 0);
}

void ReloadLocalVersion()
{
    // What was read earlier may come from files that have been deleted or replaced since.
    VersionManager::Instance().Reset();
    VersionManager::Instance().LoadLocalVersion();
}

bool IsOfOlderMajorVersion()
{
    const VersionManager& versions = VersionManager::Instance();
    // With either version unknown the answer is no. `ProcessInitClient` deals with a missing local
    // version separately.
    return versions.LocalVersion && versions.AppVersion &&
           versions.LocalVersion->GetVersionState(*versions.AppVersion) == Version::VersionState::DLCUpdate;
}

/// The small application of a version and the one that brings its packs along may take each other's place.
bool HasOtherBuiltinPacks()
{
    const VersionManager& versions = VersionManager::Instance();
    // Without a list nothing counts as downloaded.
    const PackFiles downloaded = DzManager::LoadLocalDzList().value_or(PackFiles());
    for (const auto& [resType, version] : versions.ResVersions) {
        const bool isDownloaded = std::ranges::count(downloaded, resType, &DownloadResFileItem::resType) > 0;
        const std::string index = DzUtil::GetResTypeIndexPath(resType, "file_index");
        // A type that wasn't downloaded counts as the application's own if it has an index here;
        // the base resources count without one.
        const bool isOwn = !isDownloaded && (resType == ResType::BASE_RES || PUtil::CheckFileExists(index));  // not as a patch
        // True in two cases. A type that the application now brings along was downloaded before,
        // or a type that it no longer brings was its own and the version check of its pack gives
        // 0.
        if (versions.IsBuiltinResType(resType) ? isDownloaded : isOwn && DzUtil::CheckResTypeDzVersion(resType) == 0) return true;
    }
    return false;
}

bool IsOfAnotherBuild()
{
    const VersionManager& versions = VersionManager::Instance();
    // One difference is enough, so a new build number under the same version counts as another
    // build. The look at the packs reads files and comes last, when all else is equal.
    return TextOf(versions.LocalVersion) != TextOf(versions.AppVersion) || versions.LocalBranchName != versions.AppBranchName ||
           versions.LocalBuildNumber != versions.AppBuildNumber || HasOtherBuiltinPacks();
}

/// Every start leaves one, if only an empty one. The indexes go on naming the files that went with it.
bool HasLostUpdatePackage()
{
    // Only the first part is looked for.
    return !PUtil::CheckFileExists(DzUtil::GetDzBasePath(ResType::UPDATE_RES_DZ) + "0.dz");
}

bool CheckRepairClientFullFlag()
{
    // Nothing in this check has read the local version before, so the comparison needs this first.
    ReloadLocalVersion();
    if (!IsOfOlderMajorVersion()) return false;
    // By now both versions are known to exist, as the comparison above needs them.
    const VersionManager& versions = VersionManager::Instance();
    GameLog::Debug("CheckRepairClientFullFlag full repair DLCUpdate local version {0} app version {1}",
                   TextOf(versions.LocalVersion), TextOf(versions.AppVersion));
    return true;
}

}

Routine ResUpdate::UpdatePreCheck()
{
    // Comes first, since the later steps of the update need the server.
    co_await CheckNetworkReachability();
    Report(UpdateStep::PRE_CHECK_CHECK_NETWORK);

    // The full repair goes before the fast one when both are wanted. An older major version calls
    // for it without any preference.
    if (CheckRepairClientFullFlag() || PrefsUtil::GetBool(PrefsKey::REPAIR_CLIENT_FULL, false)) {
        co_await ProcessRepairClientFull(false);
        co_return Report(UpdateStep::PRE_CHECK_REPAIR_FULL);
    }
    if (PrefsUtil::GetBool(PrefsKey::REPAIR_CLIENT_FAST, false)) {
        co_await ProcessRepairClientFast(false);
        co_return Report(UpdateStep::PRE_CHECK_REPAIR_FAST);
    }
    co_await ProcessInitClient();
    // `ProcessInitClient` sets this flag when it finds another build, so the repair follows within
    // the same start.
    if (GoesOn() && DzUtil::IsOverwriteInstall()) {
        DzUtil::SetOverwriteInstallFlag(false);  // the repair notes itself
        co_await ProcessRepairClientFast(true);
    }
    Report(UpdateStep::PRE_CHECK_INIT_CLIENT);
}

Routine ResUpdate::CheckNetworkReachability()
{
    // Asks the system anew with each call, so the loop notices when the connection returns.
    const auto isOffline = [] { return SystemInfo::current().reachability == Reachability::None; };
    if (!isOffline()) co_return;
    do {
        const auto answer = MessageBoxProxy::Instance().AskToGoOn(Language::NETWORK_EXCEPTION_TITLE,
                                                                  Language::NETWORK_UNREACHABLE, Language::BTN_RETRY);
        co_await answer;
        // The left button quits. Any other answer waits a while and then checks again, and the
        // question returns as long as there is no connection.
        if (answer->isLeftButtonClicked) {
            PUtil::QuitGame();
            break;
        }
        co_await MessageBoxProxy::Instance().ShowLoading(std::string(Language::NETWORK_RETRY_WAIT), 5);
    } while (isOffline());
    co_await NextFrame{};
}

Routine ResUpdate::ProcessInitClient()
{
    GameLog::Debug("ProcessInitClient");
    ReloadLocalVersion();
    // Without a version or an index there is nothing to build on, and the data of an older major
    // version isn't carried over. All three cases start from an empty folder.
    if (!VersionManager::Instance().LocalVersion || !DzManager::CheckFileIndexExist() || IsOfOlderMajorVersion()) {
        DzUtil::ClearAndroidPatchInfo();
        co_await ResetSandbox(true);
        co_return;
    }

    // The downloaded packs can still be used here, so nothing is reset; the flag hands the rest to
    // the fast repair.
    if (IsOfAnotherBuild()) {
        DzUtil::ClearAndroidPatchInfo();
        co_await CopyManagedData();
        // Leaving before the flag is set loses nothing: the new version isn't recorded yet, so the
        // next start finds the same difference.
        if (!GoesOn()) co_return;
        DzUtil::SetOverwriteInstallFlag(true);
        GameLog::Debug("Set Overwrite Install true");
    }
    if (DzManager::CheckLocalDzSize()) {
        // Not with the flag set, as `UpdatePreCheck` then runs the fast repair anyway and it would
        // happen twice.
        if (!DzUtil::IsOverwriteInstall() && HasLostUpdatePackage()) co_await ProcessRepairClientFast(false);
        co_return;
    }

    const auto answer =
        MessageBoxProxy::Instance().AskToGoOn(Language::LOCAL_DZ_CHECK_TITLE, Language::LOCAL_DZ_CHECK_FAILURE, Language::BTN_OK);
    co_await answer;
    // The packs don't have the sizes they should. The left button restarts and keeps everything
    // for another check; the other one resets the folder, but without the full clearing.
    if (answer->isLeftButtonClicked) {
        PUtil::RebootGame(1000);
        co_return Break();
    }
    co_await ResetSandbox(false);
}

Routine ResUpdate::ResetSandbox(bool fullClear)
{
    DzManager& packs = DzManager::Instance();
    ResetDataMode();
    packs.ShowStep(Step::BACKUP_PATCH_RES);
    // The manager has to forget its records before their files go.
    packs.ForgetLocalRecords();
    co_await FileUtil::ClearAllLocalData(fullClear, false);

    packs.ShowStep(Step::None);
    co_await CopyFilesFromAppToSandbox();
    // Covers every failure of the copying, including one of the pack manager.
    if (!GoesOn()) {
        co_await RebootAfterLostConnection("sandbox version file not exists");
        co_return;
    }
    co_await CopyManagedData();
    if (!GoesOn()) co_return;
    // The reset has removed the packs these versions belonged to. Afterwards only the built-in
    // types are entered again.
    VersionManager::Instance().ResVersions.Clear();
    // The result isn't needed: a failed save has already set the break.
    RecordApplication();
}

Routine ResUpdate::CopyFilesFromAppToSandbox()
{
    if (DzUtil::IsStreamingAssetsV1) {
        co_await CopyOldLayoutFiles();
        co_return;
    }
    DzManager& packs = DzManager::Instance();
    co_await packs.CopyBuiltinFilesFromAppToSandbox();
    // Each index is built from what the step before has put into place, so the first failure ends
    // the chain.
    if (PacksGoOn()) co_await packs.InitLocalFileIndex(false);
    if (PacksGoOn()) co_await packs.TryInitResPackFileIndex();
    // Both indexes are stored only when nothing has failed. The order of the condition keeps an
    // earlier error from being reported as a lack of space.
    if (PacksGoOn() && !(packs.FlushFileIndex() && packs.FlushResPackFileIndex())) FailToWrite();
}

Routine ResUpdate::CopyOldLayoutFiles()
{
    for (const char* name : {UpdateConfig::SERVER_LIST_FILE_NAME, UpdateConfig::FILE_INDEX_FILE_NAME}) {
        // The callback only notes a failure; the loop looks at the state once the copy is through.
        co_await FileUtil::CopyBuiltinFile(Format("{0}/{1}", Utils::streamingAssetsUrl(), name), UpdateConfig::SandboxPath(name),
                                           [this](bool isCopied) {
                                               if (!isCopied) FailToWrite();
                                           });
        if (!GoesOn()) break;
    }
    // At this point all files come from the application, so the index of the packs starts as a
    // copy of the general one.
    if (const auto index = ReadWholeFile(UpdateConfig::SandboxPath(UpdateConfig::FILE_INDEX_FILE_NAME)))
        ReplaceFileDurably(UpdateConfig::SandboxPath(UpdateConfig::RES_PACK_FILE_INDEX_FILE_NAME), *index);
    // Rows made from an earlier index would no longer fit the new files.
    SqliteController::DropFileIndexTable();
}

Routine ResUpdate::CopyManagedData()
{
    if (DzUtil::CopyIL2CPPManaged()) co_return;
    co_await DzUtil::QuitWithoutManagedData();
    // Quitting doesn't end this coroutine, so its callers need the break to stop.
    Break();
}

/// Makes the writable folder that of this build. Returns whether it is stored.
bool ResUpdate::RecordApplication()
{
    VersionManager& versions = VersionManager::Instance();
    // Built-in types get the version of the application's base packs, which needn't be that of the
    // application. Other types keep what they have.
    for (const std::string& resType : versions.GetBuiltinResTypes())
        versions.UpdateResVersion(resType, versions.GetAppBaseResPackVersion());
    // With version, branch and build number taken over, `IsOfAnotherBuild` finds no difference in
    // them at the next start.
    versions.UpdateVersion(versions.AppVersion);
    versions.UpdateBranchName(versions.AppBranchName);
    versions.UpdateBuildNumber(versions.AppBuildNumber);
    if (!versions.SaveVersion()) FailToWrite();
    return GoesOn();
}

void ResUpdate::FailToWrite()
{
    // Whatever write has failed, the player is told of too little space. The manager keeps the
    // error, and the break below stops this state without waiting for it to be taken over.
    DzManager::Instance().Fail(DzErrorCode::SpaceNotEnough);
    Break();
}

Routine ResUpdate::BeginRepair(bool overInstall)
{
    ResetDataMode();
    updaterModel->ChangeStage(overInstall ? UpdaterStage::OverwriteInstall : UpdaterStage::ProcessRepairClient);
    // Gives the new stage a frame to appear before the long work begins.
    co_await NextFrame{};
    // Before any copying, which could not write to a path that is a folder.
    DeleteMisplacedFolders();
    DzUtil::ClearBinaryPatch();  // a repair copies the application's own data there, which fits no patched file
    DzManager::Instance().ShowStep(Step::BACKUP_PATCH_RES);
    // Has to precede all deleting, since the full repair removes the patch folders.
    co_await DzUtil::BackupPatchRes();
    initUI->ShowDownLoadPanel(false);
}

/// Keeps the downloaded packs, and builds indexes and versions again from what a check of them finds.
Routine ResUpdate::ProcessRepairClientFast(bool overInstall)
{
    GameLog::Debug("ProcessRepairClientFast");
    SavePreference(PrefsKey::REPAIR_CLIENT_FAST, true);  // until it is through
    co_await BeginRepair(overInstall);
    // The packs stay on the disk, but all that is known about them is dropped and found out again
    // below.
    ForgetRecords();
    for (const char* name : Records) Utils::DeletePathEx(UpdateConfig::SandboxPath(name));
    co_await NextFrame{};
    co_await CopyFilesFromAppToSandbox();
    if (GoesOn()) co_await CopyManagedData();
    if (!GoesOn()) co_return;

    DzManager& packs = DzManager::Instance();
    // The version file was among the records deleted above, so the values in memory are out of
    // date.
    ReloadLocalVersion();
    // Filled by the callback during the wait. It lives in the coroutine's frame, so the reference
    // stays valid.
    RepairCheckResult intact;
    packs.ShowStep(Step::REPAIR_CLIENT_CHECK);
    co_await packs.ProcessRepairCheck([&](const RepairCheckResult& result) { intact = result; });
    co_await packs.LoadLocalFileIndex(false, true);
    if (!PacksGoOn()) co_return GameLog::Error("ProcessRepairClientFast error, load local file index error");
    co_await packs.LoadLocalResPackFileIndex(false);
    if (!PacksGoOn()) co_return GameLog::Error("ProcessRepairClientFast error, load local res pack file index error");

    // The indexes just loaded come from the application and don't know the downloaded files. Those
    // that passed the check are added here.
    packs.UpdateMultiFileIndex(intact.fileIndex);
    for (const auto& [path, md5] : intact.resTypeFileIndex) packs.resPackFileIndex->Set(path, md5);
    // Stored before the versions, so no version is recorded for files that the indexes lack.
    if (!packs.FlushFileIndex() || !packs.FlushResPackFileIndex()) co_return FailToWrite();

    VersionManager& versions = VersionManager::Instance();
    versions.ResVersions.Clear();
    // A pack that passed is entered with `MIN_VERSION` instead of the version the check found.
    // `RecordApplication` comes afterwards and gives the built-in types their proper one.
    for (const auto& [resType, version] : intact.resTypeVersions)
        versions.UpdateResVersion(resType, Version::Create(Version::MIN_VERSION));
    // If saving fails the preference stays, and the next start repeats the whole repair.
    if (RecordApplication()) SavePreference(PrefsKey::REPAIR_CLIENT_FAST, false);
}

/// Leaves the writable folder as after a first start.
Routine ResUpdate::ProcessRepairClientFull(bool overInstall)
{
    GameLog::Debug("ProcessRepairClientFull");
    co_await BeginRepair(overInstall);
    for (const char* name : Folders) DeleteInFullRepair("folder", name);
    ForgetRecords();
    for (const char* name : Records) DeleteInFullRepair("file", name);
    for (const char* name : PackRecords) DeleteInFullRepair("file", name);
    co_await NextFrame{};
    // Catches what lies at the top of the folder without being named in the lists above.
    for (const char* extension : {"json", "txt", "dz"}) DeleteTopFiles(extension);
    DzUtil::ForgetResCategory();

    co_await CopyFilesFromAppToSandbox();
    if (GoesOn()) co_await CopyManagedData();
    if (!GoesOn()) co_return;
    // The versions read before the deletion would otherwise be saved again.
    ReloadLocalVersion();
    // Cleared last, as in the fast repair, so a failure or an early end leads to another full one.
    if (RecordApplication()) SavePreference(PrefsKey::REPAIR_CLIENT_FULL, false);
}

}

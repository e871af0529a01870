/*
 * Fetches the next version ahead of time and later reuses files that are already on the device, so
 * that less has to be downloaded. ProcessNextPatch draws on files fetched ahead, ProcessOldPatch
 * on those a repair has put aside. Both walk `downloadTasks`, move verified files into place and
 * let StrikeTakenFiles remove them from the list once they are safely on the disk. `search` holds
 * the findings of one such walk and is reset before and after it. Two marker files record which
 * version was fetched ahead and whether that was completed.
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
#include "update/download/md5_checker_request.h"
#include "update/download/web_file_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <filesystem>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;

namespace
{

// Written before the download begins, while the end marker follows only on completion. A start
// marker alone therefore means a partial download.
constexpr char NEXT_PATCH_VERSION_START_FILE_NAME[] = "next_patch_version_start.txt";
constexpr char NEXT_PATCH_VERSION_END_FILE_NAME[] = "next_patch_version_end.txt";
// Only the existence of this file counts; it is written empty.
constexpr char REPAIR_MARK[] = "of_repair.txt";

std::string PreFetchedPath(std::string_view path)
{
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::PATCH_DIR, path));
}

std::string OldPatchPath(std::string_view path)
{
    return UpdateConfig::SandboxPath(Format("{0}/{1}", DzManager::LOCAL_PATCH_RES_OLD_DIR, path));
}

// Ignores case and surrounding blanks. A marker that cannot be read names no version.
bool MarkerNames(const char* marker, const Version& version)
{
    const std::optional<std::string> text = FileUtil::ReadText(PreFetchedPath(marker));
    return text && NoCase::Equal(Trim(*text), version.ToString());
}

// An invalid version is treated like none, so callers have a single case to test.
std::optional<Version> AnnouncedVersion()
{
    const std::optional<Version>& next = VersionManager::Instance().RemoteNextVersion;
    return next && next->IsValid() ? next : std::nullopt;
}

bool BelongsIntoPackage(const ResIndex& file)
{
    return UpdateConfig::Instance().EnableDzPatchWriteBack() && DzUtil::IsDzRes(file.absRelPath);
}

/// Adds a file to what is done. The player sees each hundredth, so a frame is due then.
bool FillsHundredth(int64_t& done, int64_t size, int64_t total)
{
    // Integer division makes the steps. With a total of 1000, going from 95 to 105 moves from 9 to
    // 10 and returns true; going on to 108 stays at 10 and returns false. The total must not be
    // zero, which both callers rule out beforehand.
    const int64_t before = done * 100 / total;
    done += size;
    return done * 100 / total > before;
}

/// Deletes the files whose names contain `part`, except those of packs, which wait for their install.
void DeleteDownloads(const std::string& folder, std::string_view part)
{
    std::set<std::string> packs;
    for (const DownloadResFileItem& file : DzManager::Instance().GetAllDownloadResPackFiles("", false, false))
        packs.insert(file.RemoteName());
    // Collected first and deleted afterwards, because it is unspecified whether a directory
    // iterator notices changes made while it runs.
    std::vector<std::string> paths;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        // Without the temporary extension, a half-finished pack file matches its final name and is
        // spared as well.
        const std::string name = Replace(entry.path().filename().string(), Request::WebFileRequest::TEMP_EXT, "");
        // An empty `part` is found in every name, so it selects the whole folder apart from the
        // packs.
        if (name.find(part) != name.npos && !packs.contains(name)) paths.push_back(entry.path().string());
    }
    for (const std::string& path : paths) Utils::DeletePathEx(path);
}

/// The id of the update package that a repair has put aside, or -1.
int AddOldFileSystemUpdate()
{
    const std::string base = OldPatchPath(DzUtil::GetDzPrefix(ResType::UPDATE_RES_DZ)), firstPart = base + "0.dz";
    // -1 stands for a missing first part as well as for a failed mount. The package is opened
    // read-only since it serves only as a source.
    const int id = PUtil::CheckFileExists(firstPart) ? KwolFileUtil::AddFileSystemV2(base, PackageMode::READ_ONLY) : -1;
    if (id == -1)
        GameLog::Error("AddOldFileSystemUpdate {0} dzId {1}", firstPart, id);
    else
        GameLog::Debug("AddOldFileSystemUpdate {0} dzId {1}", firstPart, id);
    return id;
}

void RemoveOldFileSystemUpdate(int oldUpdateDzId)
{
    const int code = KwolFileUtil::RemoveFileSystemV2(oldUpdateDzId);
    GameLog::Debug("RemoveOldFileSystemUpdate {0} code {1}", oldUpdateDzId, code);
    // While the package is still mounted its files must stay. After a successful removal only the
    // .dz files go; loose files and the repair mark remain.
    if (code != VFSConst::E_OK) return;
    for (const auto& entry : std::filesystem::directory_iterator(OldPatchPath(""))) {
        if (entry.path().extension() != ".dz") continue;
        GameLog::Debug("RemoveOldFileSystemUpdate, remove {0}", entry.path().string());
        Utils::DeletePathEx(entry.path().string());
    }
}

}

bool DzManager::IsNextPatchDownload()
{
    const std::optional<Version> next = AnnouncedVersion();
    return next && MarkerNames(NEXT_PATCH_VERSION_END_FILE_NAME, *next);
}

// Looks only for the start marker, whatever version it names and however far the download got.
bool DzManager::HasNextPatch()
{
    return PUtil::CheckFileExists(PreFetchedPath(NEXT_PATCH_VERSION_START_FILE_NAME));
}

// Writes the version announced at the moment of the call, and nothing if there is none. A failed
// write is logged and does not stop the download.
void DzManager::SaveNextPatchVersion(bool start)
{
    const std::optional<Version> next = AnnouncedVersion();
    if (!next) return;
    const std::string path = PreFetchedPath(start ? NEXT_PATCH_VERSION_START_FILE_NAME : NEXT_PATCH_VERSION_END_FILE_NAME);
    try {
        FileUtil::CreateParentDirectory(path);
        ReplaceFileDurably(path, next->ToString());
    } catch (const std::exception& error) {
        GameLog::Error("SaveNextPatchVersion error {0}", error.what());
    }
}

// Deletes what was fetched ahead unless it may still be of use. A start marker of 1.5 protects the
// files while 1.5 is the remote or the next version; with 1.6 and 1.7 there they go. If one of the
// two is unknown, they stay. Without a start marker no version is compared.
void DzManager::ClearNextPatch()
{
    const VersionManager& versions = VersionManager::Instance();
    if (HasNextPatch()) {
        for (const std::optional<Version>& wanted : {versions.GetRemoteVersionItem(), versions.RemoteNextVersion}) {
            if (!wanted || MarkerNames(NEXT_PATCH_VERSION_START_FILE_NAME, *wanted)) return;
        }
    }
    try {
        if (PUtil::CheckDirectoryExists(PreFetchedPath(""))) DeleteDownloads(PreFetchedPath(""), "");
        PrefsUtil::DeleteKey(PrefsKey::PRE_DOWNLOAD_PROGRESS);
        PrefsUtil::Save();
        GameLog::Debug("ClearNextPatch");
    } catch (const std::exception& error) {
        GameLog::Error("ClearNextPatch error {0}", error.what());
    }
}

/// Deletes what interrupted updates have left: nothing would resume it any more.
void DzManager::ClearDownloads()
{
    const std::optional<Version> next = AnnouncedVersion();
    if (next && MarkerNames(NEXT_PATCH_VERSION_START_FILE_NAME, *next)) return;  // its downloads lie in the same places
    Guarded("ClearDownloads error ", [] {
        DeleteDownloads(UpdateConfig::SandboxPath(DOWNLOAD_DIR), "");
        // This folder also holds other data of the game, so only names with the patch prefix of
        // this platform are selected.
        DeleteDownloads(PUtil::persistentDataPath(), Format("patch_{0}_", PUtil::GetPlatformName()));
    });
}

Routine DzManager::StartRefreshNextPatchList()
{
    co_await RunGuarded(RefreshResIndex(true, "", true));
    ReportInstall(IsBroken() ? "true" : "false", StartInstallResult::RefreshNextPatchListError);  // whether it has failed
}

// The order matters: list, start marker, tasks, download, end marker. A failure on the way leaves
// the end marker unwritten, so the download does not pass for complete.
Routine DzManager::StartDownloadNextPatch()
{
    BeginInstall();
    co_await RunGuarded(RefreshResIndex(true, "", true));
    if (!GoesOn("", StartInstallResult::RefreshNextPatchListError)) co_return;

    ReportInstall("", StartInstallResult::StartDownloadNextPatch);
    // Has to precede the first download, since ClearDownloads spares unfinished files only when
    // this marker names the announced version.
    SaveNextPatchVersion(true);
    if (UpdateConfig::Instance().EnableLowRedundancyFullDownload()) GenerateMixedCombineDownloadTasks(true);
    co_await RunGuarded(DoResPatch(true, "", true));
    if (!GoesOn("", StartInstallResult::NextPatchDownloadError)) co_return;
    // The announcement can change during the download. If 1.5 was fetched and 1.6 is announced
    // meanwhile, the marker would wrongly declare 1.6 complete.
    if (TextOf(AnnouncedVersion()) == targetVersion) SaveNextPatchVersion(false);  // else another one is to be fetched now
    ReportInstall("", StartInstallResult::FinishDownloadNextPatch);
}

Routine DzManager::ProcessNextPatch()
{
    GameLog::Debug("ProcessNextPatch");
    currentRoutineState = UpdateRoutineState::Continue;
    totalDownloadSize = GetPatchDownloadSize("");
    if (totalDownloadSize < 1) co_return;
    FlowState = ResFlowState::ProcessNextPatch;
    currentDownloadSize = 0;
    search = {};

    for (auto& [resType, tasks] : downloadTasks) {
        for (const Held<ResIndex>& file : tasks) {
            co_await TakePreFetchedFile(file);
            // Counts a file as done whether or not it could be taken, since the progress shown is
            // that of the search.
            if (FillsHundredth(currentDownloadSize, file->size, totalDownloadSize)) co_await NextFrame{};
        }
        // Runs after the loop over this group because it erases from the same list. The key exists
        // already, so the map itself does not change.
        co_await StrikeTakenFiles(resType);
    }
    // Deleted only now, since files of several groups may come out of one data file. Damaged ones
    // go too.
    for (const auto& [path, isIntact] : search.isDataFileIntact) Utils::DeletePathEx(path);
    search = {};
    totalDownloadSize = SizeOfAllTasks();
    ClearNextPatch();
    FlowState = ResFlowState::None;
}

/// It was fetched by itself, or within a whole data file.
Routine DzManager::TakePreFetchedFile(Held<ResIndex> file)
{
    const std::string source = PreFetchedPath(file->absRelPath);
    // A loose copy decides the matter: if its checksum is wrong, the data file is not tried and
    // the file stays pending.
    if (PUtil::CheckFileExists(source)) {
        co_await md5Checker->StartCheck(source, file->md5);
        if (md5Checker->IsEqual) TakeLooseFile(*file, source);
        co_return;
    }

    const std::string dataFile = UpdateConfig::SandboxPath(DataFileName(false, *file));
    const PatchDataInfo* data = GetPatchDataInfo(false, file->version, file->index);
    if (!data || !UpdateConfig::Instance().EnableLowRedundancyFullDownload() || !PUtil::CheckFileExists(dataFile)) co_return;
    // The checksum of a data file is computed once per walk. Forty files from the same one cost a
    // single check, and a damaged one is not read again.
    if (!search.isDataFileIntact.contains(dataFile)) {
        co_await md5Checker->StartCheck(dataFile, data->file_md5);
        search.isDataFileIntact[dataFile] = md5Checker->IsEqual;
    }
    if (!search.isDataFileIntact[dataFile]) co_return;
    // Extracted to where a loose copy would lie, so both kinds take the same way from here. If
    // extraction throws, the file is not noted as taken and will be downloaded.
    FileUtil::CreateParentDirectory(source);
    Guarded("ProcessNextPatch error", [&] {
        file->ExtractFrom(dataFile, source);
        TakeLooseFile(*file, source);
    });
}

/// A file of the application only goes to its download place and stays pending: the download finds it there and deploys it.
void DzManager::TakeLooseFile(const ResIndex& file, const std::string& source)
{
    // Clears the download place even if the file goes into the package, so no older copy is left
    // there.
    Utils::DeletePathEx(file.filePath);
    if (!BelongsIntoPackage(file))
        FileUtil::MoveFile(source, file.filePath, true);
    else if (!DzUtil::AssertUpdateDzId() || !TakeIntoUpdatePackage(file.absRelPath, source))
        return;
    // Stores the address of the entry in `downloadTasks`, which StrikeTakenFiles compares. The
    // caller must therefore pass the listed object itself, not a copy.
    if (!ResType::IsBinary(file.resType)) search.takenFiles.insert(&file);
}

/// They are recorded only once they are on the disk, loose or in the packages.
Routine DzManager::StrikeTakenFiles(std::string resType)
{
    // Emptying the set here gives the next group a fresh start and leaves no addresses of entries
    // erased below.
    const std::set<const ResIndex*> taken = std::exchange(search.takenFiles, {});
    // Syncing can take long, so it runs in the background while this routine waits.
    const BackgroundJob<bool> sync([folder = PUtil::persistentDataPath()] { return SyncDiskOf(folder); });
    co_await sync;
    // If either step fails, the whole group stays on the list and goes through the download again,
    // rather than being recorded without being stored.
    if (!sync.result() || KwolFileUtil::Flush(VFSConst::FS_ALL_PKG) != VFSConst::E_OK) co_return;
    std::erase_if(downloadTasks[resType], [&](const Held<ResIndex>& file) {
        if (!taken.contains(&*file)) return false;
        UpdateFileIndex(file->absRelPath, file->md5, false);
        return true;
    });
    FlushFileIndex();
}

void DzManager::MarkOldPatch()
{
    // The folder has to exist before the mark can be written into it.
    FileUtil::CreateDirectory(OldPatchPath(""));
    ReplaceFile(OldPatchPath(REPAIR_MARK), "");
}

bool DzManager::IsOldPatchOfRepair()
{
    return PUtil::CheckFileExists(OldPatchPath(REPAIR_MARK));
}

// Unlike IsOldPatchOfRepair, this is also true for a folder without the mark.
bool DzManager::HasOldPatch()
{
    return PUtil::CheckDirectoryExists(UpdateConfig::SandboxPath(LOCAL_PATCH_RES_OLD_DIR));
}

void DzManager::RemoveOldPatch()
{
    Utils::DeletePathEx(UpdateConfig::SandboxPath(LOCAL_PATCH_RES_OLD_DIR));
}

Routine DzManager::ProcessOldPatch()
{
    GameLog::Debug("ProcessOldPatch start");
    currentRoutineState = UpdateRoutineState::Continue;
    // Kept in a local variable first, so that returning for lack of work leaves the shared total
    // as it was.
    const int64_t size = GetValidPatchDownloadSize();
    if (size < 1) co_return;
    FlowState = ResFlowState::ProcessOldPatch;
    totalDownloadSize = size;
    currentDownloadSize = 0;
    search = {};

    const int oldId = AddOldFileSystemUpdate();
    // Without a mounted package the index is empty, and TakeOldFile then looks for each file in
    // loose form only.
    const NoCaseMap<std::string> oldIndex = oldId == -1 ? NoCaseMap<std::string>() : DzUtil::ReadDzIndex(oldId);
    for (auto& [resType, tasks] : downloadTasks) {
        for (const Held<ResIndex>& file : tasks) {
            TakeOldFile(*file, oldId, oldIndex);
            if (FillsHundredth(currentDownloadSize, file->size, totalDownloadSize)) co_await NextFrame{};
        }
        co_await StrikeTakenFiles(resType);
    }
    search = {};
    // Only after the last group, because files are read from this package throughout the loop.
    if (oldId != -1) RemoveOldFileSystemUpdate(oldId);
    totalDownloadSize = SizeOfAllTasks();
    currentDownloadSize = 0;
    FlowState = ResFlowState::None;
}

void DzManager::TakeOldFile(const ResIndex& file, int oldUpdateDzId, const NoCaseMap<std::string>& oldIndex)
{
    const std::string& path = file.absRelPath;
    // The index is keyed by the MD5 of the lower-case path, and its value is compared with the
    // checksum wanted for the content. A match on the path alone is not enough.
    const auto packed = DzUtil::IsDzRes(path) ? oldIndex.find(Utils::GetMD5(NoCase::Lower(path))) : oldIndex.end();
    if (packed == oldIndex.end() || packed->second != file.md5 ||
        KwolFileUtil::CheckFileV2(oldUpdateDzId, path) != VFSConst::E_OK) {
        // Reached if the package lacks the file, holds another content or fails its own check.
        // This check is synchronous, so it holds up the current frame.
        md5Checker->StartCheckSync(OldPatchPath(path), file.md5);
        if (md5Checker->IsEqual) TakeLooseFile(file, OldPatchPath(path));
        return;
    }

    Utils::DeletePathEx(file.filePath);
    if (BelongsIntoPackage(file)) {
        if (!DzUtil::AssertUpdateDzId()) return;
        if (KwolFileUtil::CopyFile(oldUpdateDzId, UpdateDzId, path, path, CompressType::NONE) != VFSConst::E_OK) return;
    } else {
        const std::string bytes = KwolFileUtil::ReadAllBytesV2(oldUpdateDzId, path).value_or("");
        // Empty content is treated as a failed read, so the file stays pending.
        if (bytes.empty()) return;
        ReplaceFileDurably(file.filePath, bytes);
    }
    // Reached only after the copy or the write has succeeded; the early returns above leave the
    // file to the download.
    search.takenFiles.insert(&file);
}

}

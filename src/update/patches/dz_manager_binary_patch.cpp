/*
 * Brings patches of the application's own binaries into force and keeps the file index in step
 * with them. For a patch, DownloadBinaryPatch fetches the files, has them inflated if they are
 * compressed, and then swaps the whole folder. For the files the application came with, the list
 * of the version is downloaded and its sums are written into the index. Most routines report
 * failure through the shared state of DzManager, so the code asks IsBroken after a step before it
 * builds on it.
 */
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "host/device/whole_folder.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <filesystem>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PUtil;
namespace fs = std::filesystem;

namespace
{

constexpr std::string_view BinaryFolder = "binary_files/", CompressedEnding = ".cbin";

/// Throws for an entry that would land outside the folder.
std::string NameInPatchFolder(const ResIndex& file)
{
    // "binary_files/lib/a.so.cbin" becomes "lib/a.so", the place of the file inside the patch
    // folder.
    const std::string name = Replace(Replace(file.absRelPath, CompressedEnding, ""), BinaryFolder, "");
    // A compressed file must carry the ending. The inflated copy gets the name without it, so a
    // file that lacked it would have the same relative name before and after inflating.
    const bool isInflatedElsewhere = file.resType != ResType::COMPRESS_BIN_PATCH || file.absRelPath.ends_with(CompressedEnding);
    if (!file.absRelPath.starts_with(BinaryFolder) || !isInflatedElsewhere || !DzUtil::IsPathBelowFolder(name))
        throw std::runtime_error(file.absRelPath + " is no file of the application");
    return name;
}

std::string InflatedPath(const ResIndex& file)
{
    return DzUtil::GetLoosePatchPath(std::string(BinaryFolder) + NameInPatchFolder(file));
}

bool MoveIntoPlace(const std::string& source, const std::string& destination)
{
    // A missing source and a failed move both come back as false, so the caller can give up the
    // whole set instead of handling exceptions.
    if (!PUtil::CheckFileExists(source)) {
        GameLog::Error("DeployBinaryPatch Error srcFile not exists {0}", source);
        return false;
    }
    try {
        FileUtil::CreateParentDirectory(destination);
        GameLog::Debug("DeployBinaryPatch, deploy {0} to {1}", source, destination);
        MoveFileDurably(source, destination);
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("DeployBinaryPatch Error {0} {1} {2}", source, destination, error.what());
        return false;
    }
}

/// Completes the next set by the files that don't change, and has it replace the current one.
bool PutInForce(const std::string& next, const std::string& current)
{
    try {
        // On the first patch there is no current folder yet, and both the copy and the exchange
        // need one.
        fs::create_directories(current);
        // Files that are already in the next set win. With a and b in force and a new b in the
        // next set, only a is copied over.
        fs::copy(current, next, fs::copy_options::recursive | fs::copy_options::skip_existing);
        // After a successful exchange `next` holds the old set, which DeployBinaryPatch then
        // deletes. Otherwise the old folder has to go first, as a rename can't replace a folder
        // that still has files in it.
        if (!ExchangeFolders(next, current)) {
            DzUtil::DeleteBinaryPatch();  // a kill right after this leaves the application without a patch, which is fetched
                                          // again
            fs::rename(next, current);
        }
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("DeployBinaryPatch Error {0} {1} {2}", next, current, error.what());
        return false;
    }
}

}

Routine DzManager::LoadBinaryResIndex(bool silent, std::string target)
{
    GameLog::Debug("LoadBinaryResIndex Start {0}", target);
    if (target.empty()) {
        co_await FailLocalIndex(silent, "LoadBinaryResIndex target version is null");
        co_return;
    }
    // The entries and the old file go before anything can fail, so a failed load doesn't leave the
    // list of another version behind.
    binaryResIndex->Clear();
    const std::string path = UpdateConfig::SandboxPath(UpdateConfig::BINARY_RES_INDEX_FILE_NAME);
    Utils::DeletePathEx(path);
    const VersionItem* item = GetPatchVersionItem(false, target);
    if (!item || !item->binary) {
        co_await FailLocalIndex(silent, "LoadBinaryResIndex app version not found " + target);
        co_return;
    }

    const std::string url = DzUtil::FormatBinaryResIndexFileUrl(target, item->timestamp);
    GameLog::Debug("LoadBinaryResIndex Download File {0}", url);
    co_await DownloadListFile(url, path, item->binary->md5, item->binary->size, silent, [] { return true; });
    if (IsBroken()) co_return;

    GameLog::Debug("LoadBinaryResIndex Load File {0}", path);
    // C++ allows no co_await inside a catch block, so the failure is noted here and reported after
    // it.
    bool isDamaged = false;
    try {
        binaryResIndex->ReadV1(ReadWholeFile(path).value_or(""));
    } catch (const std::exception& error) {
        GameLog::DevError("LoadBinaryResIndex {0}", error.what());
        isDamaged = true;
    }
    GameLog::Debug("LoadBinaryResIndex Finish {0}", isDamaged);
    if (isDamaged) co_await FailLocalIndex(silent, "LoadBinaryResIndex binary res index read error");
}

/// Records the application's files as those of the version.
Routine DzManager::IndexBinaryFiles(std::string version)
{
    // The local index has to be loaded first, because the sums below are written into it.
    co_await LoadLocalFileIndex(false, true);
    if (!IsBroken()) co_await LoadBinaryResIndex(false, version);
    if (IsBroken()) co_return;
    for (const auto& [path, entry] : binaryResIndex->entries) {
        const ListedFile file = ListedFile::Of(entry);
        // The list may name files of other types; those are not recorded here.
        if (file.resType != BinaryResType()) continue;
        GameLog::Debug("TryUpgradeBinaryFileIndex, update {0} {1}", path, file.md5);
        UpdateFileIndex(path, file.md5, false);
    }
    if (!FlushFileIndex()) Fail(DzErrorCode::SpaceNotEnough);
}

Routine DzManager::InitBinaryFileIndex()
{
    if (DzUtil::IsAndroidPatchInfoValid() && !DzUtil::IsBinaryPatchCleared()) co_return;
    // Comes before the clearing, so that a failed download of the list returns while the patch
    // folder is still untouched.
    co_await IndexBinaryFiles(TextOf(VersionManager::Instance().AppVersion));
    if (IsBroken()) co_return;
    DzUtil::ClearBinaryPatch();  // files that the engine doesn't use must not mix with the application's own
    if (!DzUtil::CopyIL2CPPManaged()) {
        co_await DzUtil::QuitWithoutManagedData();
        currentRoutineState = UpdateRoutineState::Break;
        co_return;
    }
    // These two marks are written after everything else has worked; an earlier exit leaves them as
    // they were.
    DzUtil::UpdateAndroidPatchInfo(false);
    DzUtil::WriteAndroidBinaryFormatVersion(DzUtil::BinaryFormatV2);
}

Routine DzManager::TryUpgradeAndroidBinaryFormat()
{
    if (const std::string format = DzUtil::ReadAndroidBinaryFormatVersion(); format == DzUtil::BinaryFormatV2)
        co_return GameLog::Debug("TryUpgradeBinaryFileIndex skip, android binary format version is {0}", format);
    const std::string version = VersionManager::Instance().GetLocalBinaryVersion();
    GameLog::Debug("TryUpgradeBinaryFileIndex, upgrade android binary format to 2 based on {0}", version);
    co_await IndexBinaryFiles(version);
    // Written after success alone, so a failed upgrade is tried again the next time this runs.
    if (!IsBroken()) DzUtil::WriteAndroidBinaryFormatVersion(DzUtil::BinaryFormatV2);
}

Routine DzManager::DownloadBinaryPatch(bool nextPatch, bool silent)
{
    const ResIndexes items = downloadTasks.Get(BinaryResType());
    if (items.empty()) co_return;
    co_await DownloadFiles({items.begin(), items.end()}, nextPatch, false, silent);
    if (IsBroken()) co_return;
    // The files for the next patch are just fetched. They are neither inflated nor put in force
    // here.
    if (nextPatch) co_return GameLog::Debug("DownloadBinaryPatch for nextPatch");

    if (EnableCompressBinary) co_await ExtractBinaryPatch(items);
    if (IsBroken()) co_return;
    if (!DeployBinaryPatch(items)) co_return Fail(DzErrorCode::MoveFileError);
    IsAndroidBinaryUpdated = true;
    DzUtil::UpdateAndroidPatchInfo(false);
}

Routine DzManager::ExtractBinaryPatch(ResIndexes items)
{
    for (const Held<ResIndex>& item : items) {
        try {
            const std::string target = InflatedPath(*item);
            GameLog::Debug("ExtractBinaryPatch, decompress {0} to {1}", item->filePath, target);
            Compression::FromZlibFile(item->filePath, target);
        } catch (const std::exception& error) {
            GameLog::Error("ExtractBinaryPatch error {0}", error.what());
            // The remaining files are skipped, and the caller sees the broken state and doesn't
            // deploy. The downloads themselves are still there.
            Fail(DzErrorCode::UnzipError);
            break;
        }
        co_await NextFrame{};
    }
    co_await NextFrame{};
}

/// The engine may start again after a kill at any moment, and must never find old files among new ones.
bool DzManager::DeployBinaryPatch(const ResIndexes& items)
{
    // The next set is built beside the current one, under the same parent, because folders can be
    // renamed or exchanged only within one file system.
    const std::string current = UpdateConfig::SandboxPath(LOCAL_BIN_PATCH_DIR), next = current + "_next";
    const auto removeNext = [&] { Guarded("DeployBinaryPatch Error", [&] { Utils::DeletePath(next); }); };
    const auto prepare = [&](const Held<ResIndex>& item) {
        return MoveIntoPlace(EnableCompressBinary ? InflatedPath(*item) : item->filePath, next + "/" + NameInPatchFolder(*item));
    };
    removeNext();  // a kill may have left one
    // Stops at the first file that can't be moved, and then the current folder isn't touched at
    // all.
    const bool isDeployed = std::ranges::all_of(items, prepare) && PutInForce(next, current);
    if (!isDeployed) GameLog::Error("DeployBinaryPatch Error rollback {0}", next);
    // Deletes the old set after an exchange, or the half-built one after a failure.
    removeNext();
    if (!isDeployed) return false;

    // Reached only with the new set in force, so a rolled-back deployment records nothing here.
    for (const Held<ResIndex>& item : items) {
        GameLog::Debug("DeployBinaryPatch, UpdateFileIndex {0} {1}", item->absRelPath, item->md5);
        UpdateFileIndex(item->absRelPath, item->md5, false);
    }
    FlushFileIndex();
    // Without compression the download itself was moved into the folder, so nothing is left to
    // delete. With it, the inflated copy was moved and the download remains.
    if (!EnableCompressBinary) return true;
    for (const Held<ResIndex>& item : items) {
        GameLog::Debug("DeployBinaryPatch, delete {0}", item->filePath);
        try {
            Utils::DeletePathEx(item->filePath);
        } catch (const std::exception& error) {
            // A download that can't be deleted costs space but doesn't undo the deployment.
            GameLog::DevError("DeployBinaryPatch dev error, {0}", error.what());
        }
    }
    return true;
}

}

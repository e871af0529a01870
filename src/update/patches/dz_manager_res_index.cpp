/*
 * Finds out which files the client lacks for a version and hands them to the task generation.
 * RefreshResIndex drives the steps in order: patch list, local indexes, package index, patch
 * index, then combining and comparing. The steps pass data through members such as targetVersion,
 * remotePatchBaseVersionItem and the index tables, so each relies on the ones before it. Failures
 * are signalled through currentRoutineState, which the driver checks with IsBroken between the
 * loading steps.
 */
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"

#include <algorithm>
#include <utility>

namespace Draxen::Update
{

using DZ::Utils::Utils;
using Utility::FileUtil;
using Utility::PUtil;

namespace
{

std::string RemoteVersionText(bool nextPatch)
{
    const VersionManager& versions = VersionManager::Instance();
    return TextOf(nextPatch ? versions.RemoteNextVersion : versions.GetRemoteVersionItem());
}

/// The next version's indexes lie beside those of the current one.
std::string IndexPath(bool nextPatch, std::string_view name)
{
    return UpdateConfig::SandboxPath(Format("{0}{1}", nextPatch ? "next_" : "", name));
}

/// As all but version-1 packages are. Where the packs' index has one of their paths, that is the application's copy, which theirs
/// would hide.
bool IsLeftOutOfPackIndex(std::string_view resType)
{
    return !VersionManager::Instance().IsBuiltinResType(resType) && DzUtil::CheckResTypeDzVersion(resType) != VFSConst::FS_PKG_V1;
}

}

// An empty resType stands for the installed types together with the binary one. The patch list
// comes first because it sets targetVersion, by which the later steps look up their version.
Routine DzManager::RefreshResIndex(bool nextPatch, std::string resType, bool silent)
{
    currentRoutineState = UpdateRoutineState::Continue;
    ClearLastError();
    co_await TryRefreshPatchListAsync(nextPatch, false, false);
    if (!IsBroken()) co_await LoadLocalFileIndex(silent, true);
    // DiffResIndex consults the pack index for the current version alone, so a pre-fetch does
    // without it.
    if (!IsBroken() && !nextPatch) co_await LoadLocalResPackFileIndex(silent);
    if (!IsBroken()) co_await LoadPackageResIndex(nextPatch, silent);
    if (!IsBroken()) co_await LoadPatchResIndex(nextPatch, silent);
    if (!IsBroken()) {
        CombineResIndex(resType);
        // Cleared before the switch is read, so that a value from an earlier refresh doesn't
        // outlast the switch being turned off.
        dataPatchFilterEnable = false;
        if (UpdateConfig::Instance().EnableDataPatchFilter()) FilterDataPatch(resType);
        co_await DiffResIndex(nextPatch);
    }

    if (IsBroken())
        GameLog::Error("RefreshResIndex error, abort");
    else if (nextPatch)
        GameLog::Debug("RefreshResIndex for nextPatch");
    else if (GetPatchDownloadSize(resType) < 1)
        MarkUpToDate(resType);
}

// Reuses the list in memory unless `force` is set or the list lacks the target version. Sets
// targetVersion in either case.
Routine DzManager::TryRefreshPatchListAsync(bool nextPatch, bool silent, bool force)
{
    currentRoutineState = UpdateRoutineState::Continue;
    targetVersion = RemoteVersionText(nextPatch);
    std::optional<PatchListInfo>& list = nextPatch ? NextPatchListInfo : CurrentPatchListInfo;
    const bool isOutdated = !GetPatchVersionItem(nextPatch, targetVersion);  // another was announced since
    if (list && !force && !isOutdated) co_return;

    const std::string kept = UpdateConfig::Instance().SandboxPatchListFile;
    const std::string download = UpdateConfig::SandboxPath(Format("{0}/{1}", DOWNLOAD_DIR, UpdateConfig::Patch_List_File_Name));
    // The kept file is gone from here until a new list has been parsed and moved into its place.
    // The list in memory is untouched by a download that fails, since it is changed in the
    // callback alone.
    Utils::DeletePathEx(kept);
    FileUtil::CreateParentDirectory(download);
    co_await DownloadListFile(DzUtil::FormatPatchListFileUrl(), download, "", 0, silent, [&list, download, kept] {
        auto previous = std::exchange(list, std::nullopt);  // an exception leaves no list; an empty answer keeps the old one
        auto parsed = ParseRecord<PatchListInfo>(ReadWholeFile(download).value_or(""));
        const bool isParsed = parsed.has_value();
        if (isParsed) MoveFileDurably(download, kept);
        list = std::move(isParsed ? parsed : previous);
        return isParsed;
    });
}

/// `accept` may reject the file, by false or by an exception; that counts as a failed attempt.
Routine DzManager::DownloadListFile(std::string url, std::string filePath, std::string md5, int32_t size, bool silent,
                                    Callback<bool()> accept)
{
    // The callback stores the state for the caller's IsBroken test. An exception inside Guarded
    // leaves isAccepted false, which is how a throwing `accept` comes to count as a rejection.
    return DownloadFile(DownloadType::List, url, filePath, md5, size, silent, std::string(Language::PATCH_LIST_DOWNLOAD_ERROR),
                        [this, accept, filePath](UpdateRoutineState state) {
                            currentRoutineState = state;
                            bool isAccepted = false;
                            // The sync comes before `accept`, because `accept` may record the file
                            // as complete: LoadPackageResIndex writes its version file there,
                            // which must not vouch for an index that hasn't reached the disk.
                            if (!IsBroken()) Guarded("DownloadFile Error", [&] { SyncToDisk(filePath), isAccepted = accept(); });
                            return isAccepted;
                        });
}

// The main category has its own list; others are searched for by name. An unknown category yields
// the shared empty vector, so the returned reference is valid in that case too.
const std::vector<VersionItem>& DzManager::GetPatchVersionList(const PatchListInfo& list)
{
    static const std::vector<VersionItem> none;
    const std::string& category = DzUtil::GetResCategory();
    if (category == ResCategory::Main) return list.version_list;
    if (list.category_versions.empty())
        GameLog::Error("DzPatchManager.GetPatchVersionList error, category_versions is null or empty");
    const auto found = std::ranges::find(list.category_versions, category, &CategoryVersionItem::category);
    return found == list.category_versions.end() ? none : found->version_list;
}

// The pointer leads into the stored list and dangles once TryRefreshPatchListAsync replaces it.
// Null means that there is no list or that it lacks this exact version text.
const VersionItem* DzManager::GetPatchVersionItem(bool nextPatch, std::string_view version) const
{
    const std::optional<PatchListInfo>& list = nextPatch ? NextPatchListInfo : CurrentPatchListInfo;
    if (!list) return nullptr;
    const std::vector<VersionItem>& items = GetPatchVersionList(*list);
    const auto found = std::ranges::find(items, version, &VersionItem::version);
    return found == items.end() ? nullptr : &*found;
}

// The timestamp becomes part of data file names and URLs; an unlisted version gives 0.
int32_t DzManager::GetPatchVersionTimestamp(bool nextPatch, std::string_view version) const
{
    const VersionItem* item = GetPatchVersionItem(nextPatch, version);
    return item ? item->timestamp : 0;
}

// A silent call records `code` and returns. Otherwise the player is asked: the left button quits,
// the right one records DisableDownload in place of `code`, and the state becomes Break so that
// the refresh doesn't go on.
Routine DzManager::FailRemoteIndex(bool silent, DzErrorCode code)
{
    if (silent) {
        Fail(code);
        co_return;
    }
    const auto answer = InitScene::MessageBoxProxy::Instance().AskToGoOn(Language::TITLE_ERROR, Language::UPDATE_LOST_CONNECTION,
                                                                         Language::BTN_RETRY);
    co_await answer;
    if (answer->isLeftButtonClicked) PUtil::QuitGame();
    if (answer->isRightButtonClicked) SetLastError(DzErrorCode::DisableDownload);
    currentRoutineState = UpdateRoutineState::Break;
}

// Follows the target version's base_version to another item of the same list. The result is a
// copy, so it survives a replaced list, and it is reset first, so a failure leaves it empty for
// LoadPatchResIndex to notice.
Routine DzManager::GetRemotePatchBaseVersion(bool nextPatch, bool silent)
{
    remotePatchBaseVersionItem.reset();
    const VersionItem* remote = GetPatchVersionItem(nextPatch, targetVersion);
    if (const VersionItem* base = remote ? GetPatchVersionItem(nextPatch, remote->base_version) : nullptr) {
        remotePatchBaseVersionItem = *base;
        co_return;
    }
    GameLog::DevError("GetRemotePatchBaseVersion {0} is null", remote ? "remotePatchBaseVersionItem" : "remoteVersionItem");
    co_await FailRemoteIndex(silent, DzErrorCode::InvalidRemoteVersion);
}

// Looks in three places, cheapest first: the table in memory, the index file on disk if its
// version file names the base version, then the server.
Routine DzManager::LoadPackageResIndex(bool nextPatch, bool silent)
{
    co_await GetRemotePatchBaseVersion(nextPatch, silent);
    if (IsBroken()) co_return;
    // A copy, because the member may be reset while this routine is suspended.
    const VersionItem base = *remotePatchBaseVersionItem;
    if (packageResIndex->version == base.version) co_return;

    const std::string indexFile = IndexPath(nextPatch, UpdateConfig::PACKAGE_RES_INDEX_FILE_NAME);
    const std::string versionFile = IndexPath(nextPatch, UpdateConfig::PACKAGE_RES_INDEX_VERSION_FILE_NAME);
    if (!PUtil::CheckFileExists(indexFile) || FileUtil::ReadText(versionFile) != base.version) {
        // Removed before the download and written again once the index is accepted. With 1.2 on
        // record and 1.3 wanted, an interruption thus leaves no version file, rather than one that
        // says 1.2 beside newer bytes.
        PUtil::DeleteFile(versionFile);
        co_await DownloadListFile(DzUtil::FormatResIndexFileUrl(base.version, base.timestamp, false), indexFile, base.md5,
                                  base.size, silent, [versionFile, version = base.version] {
                                      ReplaceFileDurably(versionFile, version);
                                      return true;
                                  });
        if (IsBroken()) co_return;
    }

    // Clearing also empties the version, so the old listing can't pass for a loaded one while the
    // new one is read over several frames. The new table gets its version after a good read, so a
    // failed one is loaded again next time.
    packageResIndex->Clear();
    const auto read = Make<ResIndexTable>();  // whole, also when the indexes are released meanwhile
    co_await read->ReadOverFrames(indexFile);
    packageResIndex = read;
    if (packageResIndex->readError.empty()) {
        packageResIndex->version = base.version;
        co_return;
    }
    GameLog::Error("ResIndex package load error, {0}", packageResIndex->readError);
    if (silent)
        Fail(DzErrorCode::PackageResIndexError);
    else
        co_await FailLocalIndex(false, "LoadPackageResIndex package res index file read error");
}

// `item` points into the patch list and isn't read after the download has been awaited; what is
// needed later is held in locals.
Routine DzManager::LoadPatchResIndex(bool nextPatch, bool silent)
{
    const std::string version = targetVersion;
    const VersionItem* item = GetPatchVersionItem(nextPatch, version);
    if (!item || !remotePatchBaseVersionItem) {
        co_await FailRemoteIndex(silent, DzErrorCode::InvalidRemoteVersion);
        co_return;
    }
    if (patchResIndex->version == version) co_return;
    patchResIndex->Clear();
    // The target is the base version itself, so the package index describes it fully and the patch
    // table stays empty.
    if (NoCase::Equal(version, remotePatchBaseVersionItem->version)) co_return;

    // The newer format needs the switch as well as a sum and a size from the server; an item
    // without md5_v3 falls back to the first format.
    const bool v3 = UpdateConfig::Instance().EnablePatchResIndexV3() && !item->md5_v3.empty() && item->size_v3 >= 0;
    const std::string indexFile = IndexPath(nextPatch, UpdateConfig::PATCH_RES_INDEX_FILE_NAME);
    co_await DownloadListFile(DzUtil::FormatResIndexFileUrl(version, item->timestamp, v3), indexFile,
                              v3 ? item->md5_v3 : item->md5, v3 ? item->size_v3 : item->size, silent, [] { return true; });
    if (IsBroken()) co_return;

    try {
        std::string bytes = ReadWholeFile(indexFile).value_or("");
        if (v3) {
            // Cleared on its own first, so a ReadV3 that throws doesn't leave the operations of an
            // earlier version. resOpsWaitFor names the version if they belong to a pre-fetch and
            // is empty for the current one.
            resOpItems.clear();
            resOpItems = patchResIndex->ReadV3(bytes);
            resOpsWaitFor = nextPatch ? version : "";
        } else {
            patchResIndex->ReadV1(std::move(bytes));
        }
        // Set after the reading, so a table that was cut short by an exception isn't taken for
        // this version's listing.
        patchResIndex->version = version;
        co_return;
    } catch (const std::exception& error) {
        GameLog::Error("ProcessPatchResIndex{0} error, {1}", v3 ? "V3" : "V1", error.what());
    }
    // Stands outside the handler because C++ doesn't allow co_await in a catch block.
    co_await FailRemoteIndex(silent, DzErrorCode::PackageResIndexError);
}

void DzManager::CombineResIndex(const std::string& resType)
{
    ResTypes selected{resType};
    if (resType.empty()) {
        selected = VersionManager::Instance().GetInstalledResType();
        selected.push_back(BinaryResType());
    }
    GameLog::Debug("CombineResIndex {0}", selected.size());

    combineResIndex->Clear();
    // The order matters: a patch entry replaces the package entry of the same path. If the package
    // lists a file under a selected type and the patch under one that isn't, the second pass
    // removes it.
    for (const auto& table : {packageResIndex, patchResIndex}) {
        for (const auto& [path, entry] : table->entries) {
            if (std::ranges::count(selected, ListedFile::Of(entry).resType) == 0)
                combineResIndex->entries.Remove(path);  // a patch has moved it to another type
            else if (!IsInResBlackList(path))
                combineResIndex->entries.Set(path, entry);
        }
    }
}

// Compares the wanted sums with the local index. A path without a local sum, or with another one,
// is to be downloaded, unless the installed pack already holds the wanted content; then the
// patched copy is deleted and the pack's file is used again.
Routine DzManager::DiffResIndex(bool nextPatch)
{
    ResIndexes changed;
    bool usesPackFiles = false;
    for (const auto& [path, entry] : combineResIndex->entries) {
        const ListedFile file = ListedFile::Of(entry);
        if (IsFilteredOut(file.resType)) continue;
        const std::optional<SharedText> local = GetFileMd5ByFilePath(path);
        if (local == file.md5) continue;
        // Left null for the next patch, so that a pre-fetch doesn't delete files the current
        // version still uses.
        const SharedText* inPack = local && !nextPatch ? resPackFileIndex->entries.Find(path) : nullptr;
        if (!inPack || *inPack != file.md5 || IsLeftOutOfPackIndex(file.resType)) {
            changed.push_back(Make<ResIndex>(file));
            continue;
        }
        GameLog::Debug("DiffResIndex, use res pack file, {0} [respack] {1} [patch] {2}", path, file.md5, *local);
        DzUtil::RemovePatchFile(path.ToString(), false);
        if (VersionManager::Instance().IsBuiltinResType(file.resType))  // another pack's would go before the application's
            DzUtil::RemoveInstalledFile(path.ToString());
        UpdateFileIndex(path, file.md5, false);
        usesPackFiles = true;
    }
    if (usesPackFiles) {
        GameLog::Debug("DiffResIndex Flush file index");
        FlushPatchedFiles();
    }

    // Sorting by data file index and then offset puts ranges in ascending order: (2,0), (1,500),
    // (1,0) become (1,0), (1,500), (2,0). The version isn't part of the key.
    std::ranges::stable_sort(changed, {},
                             [](const Held<ResIndex>& entry) { return std::tie(entry->index, entry->offset, entry->resType); });
    co_await GenerateDownloadTask(nextPatch, std::move(changed));
    // Regrouping reads the downloadTasks that the line above has filled, so it has to follow it.
    if (!IsBroken() && UpdateConfig::Instance().EnableLowRedundancyFullDownload()) GenerateMixedCombineDownloadTasks(nextPatch);
}

// Counts the patch's entries of built-in types, whether or not the client already has them.
int64_t DzManager::GetPatchResIndexTotalSize() const
{
    int64_t size = 0;
    for (const auto& [path, entry] : patchResIndex->entries) {
        const ListedFile file = ListedFile::Of(entry);
        if (VersionManager::Instance().IsBuiltinResType(file.resType)) size += file.size;
    }
    return size;
}

}

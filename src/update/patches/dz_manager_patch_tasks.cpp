/*
 * Turns the files that differ from the server's listing into download tasks and works out sizes
 * and rewards for the update prompt. GenerateDownloadTask fills downloadTasks by resource type;
 * GenerateMixedCombineDownloadTasks then regroups the non-binary ones by data file and fetches a
 * data file whole when enough of it is needed, so it has to run second. The size queries read
 * those containers and the totals the two leave behind. Lookups of versions and data files go to
 * the current or the next patch list, as nextPatch tells.
 */
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <algorithm>
#include <set>

namespace Draxen::Update
{

using Utility::PUtil;

static constexpr size_t TASK_BATCH_COUNT = 100000;  // entries in one frame

// The sum is 64-bit because listed sizes are 32-bit and could overflow when added up.
template <class Tasks>
static int64_t SizeOf(const Tasks& tasks)
{
    int64_t size = 0;
    for (const auto& task : tasks) size += task->size;
    return size;
}

// Matches the index field, not the position in patch_datas. The pointer leads into the patch list,
// so it must not outlive a refresh that replaces the list. Null means that the version or the
// index isn't listed.
const PatchDataInfo* DzManager::GetPatchDataInfo(bool nextPatch, std::string_view version, int32_t index) const
{
    const VersionItem* item = GetPatchVersionItem(nextPatch, version);
    if (!item) return nullptr;
    const auto found = std::ranges::find(item->patch_datas, index, &PatchDataInfo::index);
    return found == item->patch_datas.end() ? nullptr : &*found;
}

std::string DzManager::DataFileName(bool nextPatch, const ResIndex& entry) const
{
    return DzUtil::FormatPatchDataFileName(entry.version, entry.index, GetPatchVersionTimestamp(nextPatch, entry.version));
}

// Takes the items by value, since it is suspended between frames. An entry is written at once if
// empty, counted as finished if a pre-fetch has brought it, or else queued under its resource
// type.
Routine DzManager::GenerateDownloadTask(bool nextPatch, ResIndexes items)
{
    downloadTasks.Clear();
    mixedCombineTasks.clear();
    totalDownloadSize = nextPatchDownloadFinishedSize = 0;
    std::set<std::string> countedDataFiles;

    // The bytes that an earlier pre-fetch has brought for the entry; none when it is still to be fetched.
    const auto preFetchedSize = [&](const ResIndex& entry) -> std::optional<int64_t> {
        if (PUtil::CheckFileExists(entry.filePath)) return entry.size;
        const PatchDataInfo* data = GetPatchDataInfo(true, entry.version, entry.index);
        if (!data || !UpdateConfig::Instance().EnableLowRedundancyFullDownload()) return std::nullopt;
        if (!PUtil::CheckFileExists(UpdateConfig::SandboxPath(DataFileName(true, entry)))) return std::nullopt;
        // Several entries can share a data file, so its size counts once: three entries in a
        // 500-byte file give 500, 0 and 0. A zero still means present, unlike nullopt, so the
        // second and third aren't queued either.
        return countedDataFiles.insert(data->file_md5).second ? data->file_size : 0;
    };
    try {
        for (size_t i = 0; i < items.size(); ++i) {
            ResIndex& entry = *items[i];
            entry.filePath =
                UpdateConfig::SandboxPath(Format("{0}/{1}", nextPatch ? PATCH_DIR : LOCAL_PATCH_RES_DIR, entry.absRelPath));
            Utility::FileUtil::CreateParentDirectory(entry.filePath);
            // An empty file needs no request: it is created here. For the current patch its sum
            // also goes into the file index; a pre-fetched one isn't recorded there.
            if (entry.size == 0) {
                ReplaceFile(entry.filePath, "");
                if (!nextPatch) UpdateFileIndex(entry.absRelPath, entry.md5, false);
                continue;
            }
            // Finished bytes are added to both totals, so the difference between them is what
            // remains to be fetched.
            if (const auto present = nextPatch ? preFetchedSize(entry) : std::nullopt) {
                totalDownloadSize += *present;
                nextPatchDownloadFinishedSize += *present;
                continue;
            }
            entry.fileUrl = DzUtil::GetPatchUrl(DataFileName(nextPatch, entry));
            entry.isRenew = false;
            downloadTasks[entry.resType].push_back(items[i]);
            totalDownloadSize += entry.size;
            if (i % TASK_BATCH_COUNT == 0) co_await NextFrame{};
        }
    } catch (const std::exception& error) {
        LogFailure("GenerateDownloadTask error", error);
        Fail(DzErrorCode::UnknownDownloadError);
    }
    // Stands after the catch, so index updates made before a failure are flushed too.
    FlushToUpdatedFileIndexToDB();
    GameLog::Debug("GenerateDownloadTask {0} valid {1} size {2} finished {3}", items.size(), downloadTasks.Count(),
                   totalDownloadSize, nextPatchDownloadFinishedSize);
}

// Binary tasks stay out of the regrouping and are counted in binaryTaskSize. The total is worked
// out anew at the end, because a whole data file can cost more than the entries wanted from it.
void DzManager::GenerateMixedCombineDownloadTasks(bool nextPatch)
{
    OrderedMap<std::string, ResIndexes> byDataFile;
    binaryTaskSize = 0;
    for (const auto& [resType, tasks] : downloadTasks) {
        if (ResType::IsBinary(resType)) {
            binaryTaskSize += SizeOf(tasks);
            continue;
        }
        for (const Held<ResIndex>& task : tasks) byDataFile[task->fileUrl].push_back(task);
    }
    mixedCombineTasks.clear();
    for (const auto& [url, files] : byDataFile) AddTasksOfDataFile(nextPatch, files);
    totalDownloadSize = nextPatchDownloadFinishedSize + GetPatchDownloadSize("");
}

// Compares the wanted bytes with the size of the data file. With 800 of 1000 bytes wanted and a
// threshold of 0.75, 0.8 passes and one task fetches the whole file; with 700 the entries are
// added one by one. An unlisted file gets a size of -1, which skips the division and the
// whole-file branch, so `data` isn't null where its sum is read.
void DzManager::AddTasksOfDataFile(bool nextPatch, const ResIndexes& files)
{
    const ResIndex& first = *files.front();
    const PatchDataInfo* data = GetPatchDataInfo(nextPatch, first.version, first.index);
    if (!data)
        GameLog::Warn("[FullDownloadPatch] patch data info not found, version: {0}, index: {1}", first.version, first.index);
    const int64_t fullSize = data ? data->file_size : -1, validSize = SizeOf(files);
    const bool isWhole = fullSize > 0 && static_cast<float>(validSize) / static_cast<float>(fullSize) >=
                                             UpdateConfig::Instance().GetFullDataValidRatio();
    const char* byRanges = fullSize > 0 ? "Normal Download" : "Invalid PatchDataInfo, Use Normal Download";
    GameLog::Debug("[FullDownloadPatch] {0}, version: {1}, index: {2}, size: {3}, validSize: {4}",
                   isWhole ? "Gen FullPatchTask" : byRanges, first.version, first.index, fullSize, validSize);
    if (!isWhole) {
        mixedCombineTasks.insert(mixedCombineTasks.end(), files.begin(), files.end());
        return;
    }
    const auto task = Make<FullPatchDataTask>();
    task->files = files;
    task->fileUrl = first.fileUrl;
    // GenerateDownloadTask looks for this same path to recognise a pre-fetched data file, so both
    // must build it alike.
    task->filePath = UpdateConfig::SandboxPath(DataFileName(nextPatch, first));
    task->offset = 0;
    task->size = fullSize;
    task->md5 = data->file_md5;
    task->isRenew = false;  // what an interrupted download has left is resumed
    mixedCombineTasks.push_back(task);
}

// With whole-file downloads enabled, the figure for all types counts full data files at full size
// and adds the binary tasks, which mixedCombineTasks leaves out. A query for one type sums that
// type's own entries, since a data file isn't tied to one type.
int64_t DzManager::GetPatchDownloadSize(std::string_view resType) const
{
    if (downloadTasks.IsEmpty()) return 0;
    if (resType.empty() && UpdateConfig::Instance().EnableLowRedundancyFullDownload())
        return SizeOf(mixedCombineTasks) + binaryTaskSize;
    int64_t size = 0;
    for (const auto& [group, tasks] : downloadTasks) {
        if (resType.empty() || group == resType) size += SizeOf(tasks);
    }
    return size;
}

DownloadTasks DzManager::ResourceTasks() const
{
    DownloadTasks all;
    for (const auto& [resType, tasks] : downloadTasks) {
        if (!ResType::IsBinary(resType)) all.insert(all.end(), tasks.begin(), tasks.end());
    }
    return all;
}

// Counts the wanted files themselves, even where GetPatchDownloadSize counts a whole data file;
// binary tasks are left out.
int64_t DzManager::GetValidPatchDownloadSize() const
{
    return SizeOf(ResourceTasks());
}

int64_t DzManager::SizeOfAllTasks() const
{
    int64_t size = 0;
    for (const auto& [resType, tasks] : downloadTasks) size += SizeOf(tasks);
    return size;
}

// Adds up the rewards of versions above the newest one owned or already rewarded, up to and
// including the remote one. With 3 rewarded, 5 remote and 10 per version, versions 4 and 5 give
// 20. The 64-bit sum is clamped before it is narrowed.
int32_t DzManager::GetPatchReward() const
{
    const VersionManager& versions = VersionManager::Instance();
    const std::optional<Version> remote = versions.GetRemoteVersionItem();
    if (!CurrentPatchListInfo || !remote) return 0;
    Version rewarded =
        Version::OrInvalid(Utility::PrefsUtil::GetString(Utility::PrefsKey::PATCH_REWARD_VERSION, Version::INVALID_VERSION));
    for (const auto& owned : {versions.RemotePackageVersion, versions.GetResVersion(ResType::BASE_RES)}) {
        if (owned && owned->Compare(rewarded) > 0) rewarded = *owned;
    }
    int64_t reward = 0;
    for (const VersionItem& item : GetPatchVersionList(*CurrentPatchListInfo)) {
        const Version version = Version::OrInvalid(item.version);
        if (version.Compare(rewarded) > 0 && version.Compare(*remote) <= 0) reward += item.reward;
    }
    return static_cast<int32_t>(std::clamp<int64_t>(reward, INT32_MIN, INT32_MAX));
}

// totalSize receives the patch plus the missing packs. The packs count as zero once
// HasConfirmResPatch is set or when the combined prompt is off, and then the text is the patch
// size alone.
std::string DzManager::GetPatchUpdateConfirmContent(int64_t& totalSize) const
{
    const bool isCombined = UpdateConfig::Instance().CombineUpateConfirm() && !HasConfirmResPatch;
    const int64_t baseSize = isCombined ? GetMissingPackSize(ResType::BASE_1) : 0;
    const int64_t ext0Size = isCombined ? GetMissingPackSize(ResType::EXT_0) : 0;
    totalSize = baseSize + ext0Size + totalDownloadSize;
    const std::string text = PUtil::FormatByteSize(totalDownloadSize);
    if (baseSize > 0 || ext0Size > 0) {
        GameLog::Debug("DownloadPatch totalDownloadSize:{0}, base1Size:{1}, ext0Size:{2}", text, PUtil::FormatByteSize(baseSize),
                       PUtil::FormatByteSize(ext0Size));
        return DzUtil::FormatCombineUpdateSize(baseSize, totalDownloadSize, ext0Size, 0);
    }
    GameLog::Debug("DownloadPatch totalDownloadSize:{0}", text);
    return text;
}

}

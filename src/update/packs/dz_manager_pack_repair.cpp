/*
 * Repairs and defragments the packages that are loaded and brings the file indexes into line with
 * what is left. The heavy work runs in background jobs, one package at a time, while FollowAction
 * turns their progress into the manager's sizes, counted in index entries instead of bytes.
 * DoDzRepair gathers lost packages and damaged files, and PostProcessDzRepair uninstalls the
 * former and strikes the latter from the indexes, so that an update fetches them again.
 * ProcessRepairCheck is separate and checks the installed packs in the local list.
 */
#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "update/background_job.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/packs/package_action.h"
#include "update/packs/repair_check.h"

namespace Draxen::Update
{

using Utility::PrefsKey;
using Utility::PrefsUtil;

namespace
{

using PackageIds = std::vector<std::pair<std::string, int>>;  // with their types

int64_t CountEntries(const PackageIds& packages)
{
    int64_t count = 0;
    for (const auto& [resType, id] : packages) count += KwolFileUtil::GetIndexCount(id);
    return count;
}

void AskForFastRepair(bool isWanted)
{
    // Written and saved at once, because the request has to outlast a process that ends in the
    // middle of a repair.
    PrefsUtil::SetBoolImmediately(PrefsKey::REPAIR_CLIENT_FAST, isWanted);
    PrefsUtil::Save();
}

}

Routine DzManager::FollowAction(int id, Callback<bool()> isDone)
{
    // Counted before the waiting starts and used to the end, so the share added matches what
    // CountEntries put into the total.
    const int entries = KwolFileUtil::GetIndexCount(id);
    do {
        co_await NextFrame{};
        // With 100 entries finished, a package of 50 and a fraction of 0.5, this shows 125. The
        // full 50 are added after the loop, so rounding doesn't carry over to the next package.
        currentDownloadSize = finishedDownloadSize + Mathx::ToInt(static_cast<float>(entries) * PackageAction::fraction());
    } while (!isDone());
    finishedDownloadSize += entries;
}

Routine DzManager::DefragmentAsync()
{
    // A copy, so the list and its total stay the same while the loop waits over many frames.
    // Packages with a negative id are dropped, as Defragment does too.
    PackageIds packages(addedDz.begin(), addedDz.end());
    std::erase_if(packages, [](const auto& package) { return package.second < 0; });
    CurrentActionType = ActionType::Defragment;
    FlowState = ResFlowState::Defragment;
    totalDownloadSize = CountEntries(packages);
    currentDownloadSize = finishedDownloadSize = 0;
    GameLog::Debug("DefragmentAsync start {0}", totalDownloadSize);

    for (const auto& [resType, id] : packages) {
        // Set before the job starts, so that the fraction read by FollowAction belongs to this
        // package.
        PackageAction::Watch(id, static_cast<int>(CurrentActionType));
        // The job takes copies of its values for its own thread. It lives in this loop until
        // FollowAction returns, which is why the callback may hold a reference to it.
        const BackgroundJob<void> job([resType, id] { PackageAction::Defragment(resType, id, "DzManager.DefragmentThread"); });
        co_await FollowAction(id, [&job] { return job.isDone(); });
    }
    FlowState = ResFlowState::None;
    CurrentActionType = ActionType::None;
    currentDownloadSize = totalDownloadSize;
}

// Does the same work on the calling thread, without progress, and returns when it is finished.
void DzManager::Defragment() const
{
    for (const auto& [resType, id] : addedDz) {
        if (id >= 0) PackageAction::Defragment(resType, id, "DzManager.Defragment");
    }
}

/// Until the indexes have forgotten the files that the packages lose here, only a fast repair would find them missing. So one is
/// requested for that time, in case the process ends.
Routine DzManager::DoDzRepair(ResTypes resTypes)
{
    // Remembers a request made before this repair, so that a good end restores it instead of
    // clearing it.
    const bool wasRequested = PrefsUtil::GetBool(PrefsKey::REPAIR_CLIENT_FAST, false);
    AskForFastRepair(true);

    PackageIds packages;
    for (const std::string& resType : resTypes) {
        // Types that aren't loaded are passed over without an error.
        if (const auto added = addedDz.find(resType); added != addedDz.end() && added->second >= 0) packages.push_back(*added);
    }
    CurrentActionType = ActionType::Repair;
    FlowState = ResFlowState::DzRepair;
    totalDownloadSize = CountEntries(packages);
    currentDownloadSize = finishedDownloadSize = 0;
    GameLog::Debug("DoDzRepair start {0}", totalDownloadSize);

    ResTypes lostTypes;
    std::set<std::string> errorIds;
    for (const auto& [resType, id] : packages) {
        PackageAction::Watch(id, static_cast<int>(CurrentActionType));
        const BackgroundJob<PackageAction::RepairResult> job([resType, id] { return PackageAction::Repair(resType, id); });
        co_await FollowAction(id, [&job] { return job.isDone(); });
        const auto& [code, ids] = job.result();
        GameLog::Debug("DzRepairThread finish {0} code {1} errorIds {2}", resType, code, ids.size());
        // With a broken index, single files can't be told apart, so the whole type is given up.
        // Other codes add the damaged files found, and an intact package adds none.
        if (code == VFSConst::E_PKG_REPAIR_INDEX_ERROR)
            lostTypes.push_back(resType);
        else
            errorIds.insert(ids.begin(), ids.end());  // also those that a repair has found before it broke off
    }
    // Taken out so that it isn't uninstalled like an ordinary pack. Its loss ends in the forced
    // repair at the bottom.
    const bool isUpdateLost = std::erase(lostTypes, ResType::UPDATE_RES_DZ) > 0;
    co_await PostProcessDzRepair(lostTypes, errorIds);

    const bool isIntact = lostTypes.empty() && errorIds.empty();
    // The order matters: the indexes are written only if nothing broke, and the request is
    // withdrawn only after both are written. If one write fails, the request stays and the next
    // start repairs again.
    const auto isRecorded = [&] { return !IsBroken() && FlushFileIndex() && FlushResPackFileIndex(); };
    if (!isUpdateLost && (isIntact || isRecorded())) AskForFastRepair(wasRequested);
    PrefsUtil::SetStringImmediately(PrefsKey::BROKEN_RES_PACK, "");
    FlowState = ResFlowState::None;
    CurrentActionType = ActionType::None;
    currentDownloadSize = totalDownloadSize;
    if (!isUpdateLost) co_return;
    co_await DzUtil::ShowForceRepair();
    currentRoutineState = UpdateRoutineState::Break;
}

Routine DzManager::PostProcessDzRepair(ResTypes lostTypes, std::set<std::string> errorIds)
{
    GameLog::Debug("PostProcessDzRepair start errorIds {0}", errorIds.size());
    resTypeToUninstall = lostTypes;
    for (const std::string& resType : lostTypes) {
        GameLog::Error("PostProcessDzRepair uninstall res pack {0} errorIds {1}", resType, errorIds.size());
        ForceResUpdate = ForceRemoveUnusedFiles = true;
    }
    AppFacade::hubSdkManager->GenInstallResPack(Join(lostTypes, "|"), KrHubSdk::ConstProp::LogStatus::RepairUninstallResPack);
    // The uninstall comes before the indexes are loaded below, so that they are read in the state
    // it leaves.
    co_await ProcessResPackUninstall(true);
    if (errorIds.empty()) {
        GameLog::Debug("PostProcessDzRepair finish errorIds {0}", errorIds.size());
        co_return;
    }

    co_await LoadLocalFileIndex(false, true);
    co_await LoadLocalResPackFileIndex(false);
    std::vector<std::string> invalidFiles;
    std::set<std::string> unmatched = errorIds;
    for (const auto& index : {fileIndex, resPackFileIndex}) {
        for (const auto& [path, md5] : index->entries) {
            // An error id is the MD5 of the lower-case path, so the paths have to be hashed to
            // find the files. Erasing a match keeps a path that is in both indexes from being
            // listed twice. Of 3 ids, 2 may match; the third belongs to no listed file and is only
            // counted.
            if (unmatched.erase(DZ::Utils::Utils::GetMD5(NoCase::Lower(path))) > 0) invalidFiles.push_back(path.ToString());
        }
    }
    if (!invalidFiles.empty()) {
        AppFacade::hubSdkManager->GenInstallResPack(Format("{0}|{1}", errorIds.size(), invalidFiles.size()),
                                                    KrHubSdk::ConstProp::LogStatus::RepairRemoveFiles);
        GameLog::Debug("PostProcessDzRepair remove invalid files {0}", invalidFiles.size());
        RemoveFromFileIndex(invalidFiles);
        for (const std::string& path : invalidFiles) resPackFileIndex->entries.Remove(path);
        // Only an index that was loaded is marked as changed.
        resPackFileIndex->isDirty = resPackFileIndex->isLoaded;
        RespackUninstallCache.Add(ResType::UPDATE_RES_DZ);  // so that an update has to follow, also at a later start
        ForceResUpdate = ForceRemoveUnusedFiles = true;
    }
    GameLog::Debug("PostProcessDzRepair finish errorIds {0} invalidFiles {1}", errorIds.size(), invalidFiles.size());
}

Routine DzManager::ProcessRepairCheck(Callback<void(const RepairCheckResult&)> callback)
{
    GameLog::Debug("ProcessRepairCheck start");
    FlowState = ResFlowState::RepairCheck;
    if (const std::optional<PackFiles> installed = LoadLocalDzList()) {
        const auto check = Make<RepairCheck>(*installed, md5Checker);
        co_await check->Run();
        currentRoutineState = UpdateRoutineState::Continue;  // an unreadable index only costs its type
        callback(check->result);
        co_await NextFrame{};
    } else {
        GameLog::Debug("ProcessRepairCheck finish, local dz list is empty");
        currentRoutineState = UpdateRoutineState::Continue;
        // Without a local list there is nothing to check, but the callback still gets an empty
        // result, so the caller hears back either way.
        callback({});
    }
    FlowState = ResFlowState::None;
}

}

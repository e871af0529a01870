/*
 * Carries out the download of a patch or pack and settles with the player how to go on when it
 * fails. DoResPatch leads to DownloadPatch, which asks for consent, fetches the binary patch and
 * then hands the remaining files to DownloadFiles. That loop alternates between DownloadRound,
 * which issues requests, and OfferRetry, which decides on another round. The steps share
 * `download` for pending files, allowed network and last result. A refusal or failure travels
 * through the routine state rather than a return value, so IsBroken has to be tested after an
 * awaited step that can end the update.
 */
#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/time.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/system_info.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_ui_view.h"
#include "update/launcher/message_box_proxy.h"

#include <unordered_set>

namespace Draxen::Update
{

using InitScene::MessageBoxProxy;
using UpdateStep = KrHubSdk::ConstProp::UpdateStep;
using Utility::PUtil;

namespace
{

// Bounds the requests that do not count as retries, such as restarts and network changes, which
// could otherwise keep one round going without end.
constexpr int MaxRequestsPerRound = 100;

void ReportRefusal(int status)  // for analytics
{
    if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->UpdateClientLog(status, 0);
}

/// Returns what the player is told.
LanguageText LogDownloadFailure(DownloadType type, DownloadResult result)
{
    // A wrong size and a wrong checksum are one case here. For a patch, only a failure that is
    // neither of them gets the separate patch text.
    const bool isDamaged = result == DownloadResult::ErrorSize || result == DownloadResult::ErrorMD5;
    if (type == DownloadType::ResPack) {
        GameLog::Error("Downdload Res Pack Error {0}", isDamaged ? "Size" : NameOf(result));
    } else if (isDamaged) {
        GameLog::Error("Downdload Patch Error Size {0}", NameOf(result));
    } else {
        GameLog::DevError("Downdload Dz Patch Error ");
        return Language::PATCH_DOWNLOAD_ERROR;
    }
    return Language::DZ_DOWNLOAD_ERROR;
}

/// Returns whether it is stored.
bool RecordBinaryVersion()
{
    const VersionManager& versions = VersionManager::Instance();
    const std::optional<Version> remote = versions.GetRemoteAppVersionItem();
    const std::string local = versions.GetLocalBinaryVersion();
    // Having nothing to store counts as stored. With 1.2.0 installed and 1.3.0 remote the version
    // is written; with 1.3.0 on both sides the result is true without a write.
    if (!remote || Version::OrInvalid(local).Compare(*remote) >= 0) return true;
    try {
        versions.UpdateAndroidBinaryVersion(remote);
    } catch (const std::exception& error) {
        GameLog::Error("UpdateAndroidBinaryVersion error, {0}", error.what());
        // Both callers of this function turn false into SpaceNotEnough.
        return false;
    }
    GameLog::Debug("UpdateAndroidBinaryVersion {0} -> {1}", local, remote->ToString());
    return true;
}

}

Routine DzManager::DoResPatch(bool nextPatch, std::string resType, bool silent)
{
    if (GetPatchDownloadSize(resType) >= 1) {
        FlowState = ResFlowState::Downloading;
        BeginDownload(DownloadType::Patch);
        co_await DownloadPatch(nextPatch, resType, silent || SilentMode);
        // Reset after a failed download too, so that pending files, network consent and commit
        // error do not reach the next one.
        download = {};
        FlowState = ResFlowState::None;
    } else if (nextPatch) {
        GameLog::Debug("DoResPatch for nextPatch, no valid patch");
    } else if (resType.empty() && !RecordBinaryVersion()) {  // an earlier start may have ended right behind the deploy
        Fail(DzErrorCode::SpaceNotEnough);
    } else {
        MarkUpToDate(resType);
    }
}

// Replaces the whole state, not just these two fields. Consent to mobile data given during an
// earlier download therefore ends here, unless the general setting grants it.
void DzManager::BeginDownload(DownloadType type)
{
    download = {.type = type,
                .allowedNetwork = IsCarrierDownloadEnable ? DownloadNetwork::EnableCarrier : DownloadNetwork::EnableWifi};
}

Routine DzManager::DownloadPatch(bool nextPatch, std::string targetResType, bool silent)
{
    if (AppFacade::hubSdkManager) AppFacade::hubSdkManager->GenUpdateSize(UpdateStep::UPDATE_UPLOAD_SIZE, totalDownloadSize);
    // A silent run skips the space check along with the questions, and keeps the network that
    // BeginDownload allowed.
    if (!silent) co_await ConfirmPatch();
    if (IsBroken()) co_return;

    if (initUI && totalDownloadSize >= UpdateConfig::Instance().ShowAnnouncePatchSize()) initUI->ShowAnnoucePanel(true);
    currentDownloadSize = nextPatchDownloadFinishedSize;
    co_await DownloadBinaryPatch(nextPatch, silent);
    if (IsBroken()) co_return;
    const bool isOfApplication = !nextPatch && targetResType.empty();  // other patches leave its files alone
    // Recorded before the resource files are requested, so a failure among those does not lose the
    // version of a binary patch that is already in place.
    if (isOfApplication && !RecordBinaryVersion()) {
        Fail(DzErrorCode::SpaceNotEnough);
        co_return;
    }

    if (initUI) {
        FlowState = ResFlowState::Downloading;
        ShowStep(InitScene::UpdaterModel::UPDATE_STATE::DOWNLOAD_PATCH);
        initUI->ShowGift(GetPatchReward());
        co_await NextFrame{};
        co_await NextFrame{};
    }
    // The combined list is copied and cleared only after success, so a failed run leaves it
    // intact. For a next patch, StartDownloadNextPatch has to build it beforehand.
    DownloadTasks tasks = UpdateConfig::Instance().EnableLowRedundancyFullDownload() ? mixedCombineTasks : ResourceTasks();
    if (!tasks.empty()) co_await DownloadFiles(std::move(tasks), nextPatch, true, silent);
    // A next patch is only fetched ahead. Marking it up to date would claim a version that is not
    // in use yet.
    if (nextPatch || IsBroken()) co_return;
    // DownloadRound stops early only for a lack of space. Another commit error lets the download
    // run to its end and surfaces here, before anything is marked up to date.
    if (download.commitError != DzErrorCode::Ok) {
        Fail(download.commitError);
        co_return;
    }
    mixedCombineTasks.clear();
    MarkUpToDate(targetResType);
    // An update of the whole application ends here. For a target "a" with groups "a", "b" and a
    // binary one, the loop below raises only "b".
    if (targetResType.empty() || IsBroken()) co_return;
    for (const auto& [resType, files] : downloadTasks) {  // all groups were fetched, not only the target's
        if (resType != targetResType && !ResType::IsBinary(resType)) UpdateResTypeVersionToLatest(resType);
    }
}

// Checks space, then network, then size, and ends in a break at the first refusal. If the small
// limits were 20 MB on a local network and 5 MB on mobile data, a patch of 8 MB would start
// unasked on the former but need a confirmation on the latter. With no network reported, the size
// is confirmed however small it is.
Routine DzManager::ConfirmPatch()
{
    co_await DzUtil::CheckDiskFreeSpace(totalDownloadSize);
    if (IsBroken()) {
        ReportRefusal(UpdateStep::UPDATE_CONFIRM_SPACE_FAIL);
        SetLastError(DzErrorCode::SpaceNotEnough);
        co_return;
    }
    const Reachability reachability = SystemInfo::current().reachability;
    if (reachability == Reachability::LocalNetwork && totalDownloadSize <= UpdateConfig::Instance().GetSmallPatchSize())
        co_return;
    if (reachability == Reachability::MobileData) {
        if (download.allowedNetwork != DownloadNetwork::EnableCarrier) co_await AllowCarrier();
        if (IsBroken()) ReportRefusal(UpdateStep::UPDATE_CONFIRM_NETWORK_FAIL);
        if (IsBroken() || totalDownloadSize <= UpdateConfig::Instance().GetSmallPatchCarrierSize()) co_return;
    }

    int64_t totalSize = 0;
    // Has to run before the request below, which shows the total that this call fills in.
    const std::string content = GetPatchUpdateConfirmContent(totalSize);
    co_await DzUtil::RequestConfirmDownload(totalSize, GetPatchReward(), content);
    if (!IsBroken()) co_return;
    ReportRefusal(UpdateStep::UPDATE_CONFIRM_SIZE_FAIL);
    SetLastError(DzErrorCode::DisableDownload);
}

Routine DzManager::AllowCarrier()
{
    if (IsCarrierDownloadEnable)
        download.allowedNetwork = DownloadNetwork::EnableCarrier;
    else
        co_await AskForCarrier();
}

// The consent is kept in `download` only and leaves the general setting alone, so a later download
// asks again.
Routine DzManager::AskForCarrier()
{
    co_await DzUtil::RequestConfirmNetwork();
    if (IsBroken())
        SetLastError(DzErrorCode::DisableCellarDownload);
    else
        download.allowedNetwork = DownloadNetwork::EnableCarrier;
}

/// With `updateIndex` each file is taken into the game as it arrives.
Routine DzManager::DownloadFiles(DownloadTasks tasks, bool nextPatch, bool updateIndex, bool silent)
{
    // With `updateIndex` this list shrinks as files arrive, so another round requests only what is
    // left.
    download.pendingTasks = std::move(tasks);
    while (!IsBroken()) {
        ClearLastError();
        co_await DownloadRound(nextPatch, updateIndex);
        // A refusal of mobile data has already set its own error, which the next line would
        // overwrite.
        if (IsBroken()) break;
        SetLastError(ErrorOf(download.roundResult));
        if (download.roundResult == DownloadResult::Success) break;
        co_await OfferRetry(silent);
    }
}

/// Requests the pending files until all are there or the player has to decide. Where the network is lost, a patch is requested
/// again, and a pack goes on over mobile data if the player wants that.
Routine DzManager::DownloadRound(bool nextPatch, bool updateIndex)
{
    using enum DownloadResult;
    const bool isPack = download.type == DownloadType::ResPack;
    // A reference, so whichever way the round ends, DownloadFiles and OfferRetry find the latest
    // result in `download`.
    DownloadResult& result = download.roundResult = None;
    // Two limits apply: `retries` counts plain failures, `requests` nearly every attempt. Three
    // restarts and one checksum error make four requests but one retry. When a limit is reached,
    // the last result stands and goes to OfferRetry.
    for (int retries = 0, requests = 0; retries < DownloadProxy::MAX_RETRY_TIMES && requests <= MaxRequestsPerRound;) {
        if (download.pendingTasks.empty()) {  // the last request failed after its last file
            result = Success;
            co_return;
        }
        const auto request = DownloadProxy::Instance().StartDownloadAsync(download.type, download.pendingTasks,
                                                                          download.speedType, download.allowedNetwork, this);
        request->isNextPatch = nextPatch;
        if (updateIndex) request->OnDownloadTaskFinish.Add(this, &DzManager::OnDownloadTaskFinish);
        currentReq = request;
        co_await AppFacade::asyncManager->StartRequest(request);
        result = request->resultCode;
        // Needs `currentReq`, so it comes before that is cleared. It also comes before the test of
        // the commit error, since taking the last files may be what fills the disk.
        if (updateIndex) TakeFinishedTasks(nextPatch);
        if (download.commitError == DzErrorCode::SpaceNotEnough) result = SpaceNotEnough;  // to unpack what has arrived
        // Without `updateIndex` the size is added in one piece, and only on success; otherwise
        // TakeFinishedTasks has already added it file by file.
        if (result == Success && !updateIndex) currentDownloadSize += request->GetDownloadSize();
        if (result == Success || updateIndex) currentReq = nullptr;  // what has arrived is counted
        request->Dispose();
        if (request->isInterrupted) {
            co_await DownloadProxy::Instance().AwaitLists();
            // An interrupted request is repeated without being counted, provided that nothing else
            // is running by then.
            if (!DownloadProxy::Instance().IsRunning()) continue;
        }
        ++requests;
        if (result == Success || result == Stop || result == SpaceNotEnough) co_return;

        if (result == Restart) {
            co_await GameConst::WAIT_SEC_ONE;
            if (!isPack && SystemInfo::current().reachability == Reachability::None) {
                result = NetworkLost;
                co_return;
            }
        } else if (result == NetworkChanged || (isPack && result == NetworkLost)) {
            // Mobile data was already allowed, so there is no further network to offer and the
            // player has to decide.
            if (result == NetworkLost && IsCarrierDownloadEnable) co_return;
            for (int frame = 0; frame < 3; ++frame) co_await NextFrame{};  // the device finds its next network
            if (result == NetworkLost && !DzUtil::CheckNetwork()) co_return;
            co_await AllowCarrier();
            if (IsBroken()) co_return;
        } else {
            // A patch that has lost its network ends up here too, so it is requested again until
            // the retries are used up.
            ++retries;
        }
    }
}

void DzManager::TakeFinishedTasks(bool nextPatch)
{
    // Takes in what has arrived since the last notification, before the finished files leave the
    // pending list.
    OnDownloadTaskFinish(nextPatch, nullptr);
    std::unordered_set<const DownloadTask*> finished;
    for (const Held<DownloadTask>& task : currentReq->processedTasks) {
        // The list may name a task twice; the set keeps its size from being counted twice. A file
        // of 5 MB listed two times adds 5 MB, not 10.
        if (finished.insert(&*task).second) currentDownloadSize += task->size;
    }
    // Compares addresses, so the request has to report the very task objects it was given, not
    // copies.
    std::erase_if(download.pendingTasks, [&](const Held<DownloadTask>& task) { return finished.contains(&*task); });
}

/// Ends with `Break` unless the player wants another round.
Routine DzManager::OfferRetry(bool silent)
{
    using enum DownloadResult;
    const DownloadResult result = download.roundResult;
    MessageBoxProxy::Context question{
        .leftBtnLabel = Language::BTN_QUIT, .rightBtnLabel = Language::BTN_RETRY, .enableRepairBtn = true};
    const std::string noSpace = Format(Language::INSUFFICIENT_DISK_SPACE, PUtil::FormatByteSize(totalDownloadSize));
    switch (result) {
        // These two are not put to the player: the download simply ends with a break.
        case Stop:
        case NetworkChanged: silent = true; break;
        case NetworkLost:
            question.title = Language::NETWORK_EXCEPTION_TITLE;
            question.content = Language::NETWORK_LOST_CONNECTION;
            break;
        // Replaces the whole question, which removes the quit button. OK then means quitting, as
        // the test of the answer below takes into account.
        case SpaceNotEnough: question = {.content = noSpace, .rightBtnLabel = Language::BTN_OK, .enableRepairBtn = true}; break;
        default: question.content = LogDownloadFailure(download.type, result);
    }
    if (!silent) {
        const auto answer = MessageBoxProxy::Instance().Ask(question);
        co_await answer;
        const bool quits = answer->isLeftButtonClicked || (result == SpaceNotEnough && answer->isRightButtonClicked);
        if (!quits) {
            const std::string note(result == NetworkLost ? Language::NETWORK_RETRY_WAIT : Language::DOWNLOAD_RETRY_WAIT);
            if (answer->isRightButtonClicked) co_await MessageBoxProxy::Instance().ShowLoading(note, 5);
            // Returning without a break is what makes DownloadFiles start another round. An answer
            // through neither button gets here as well, only without the waiting note.
            co_return;
        }
        // The break below still follows, so the callers do not carry on while the game is closing.
        PUtil::QuitGame();
    }
    currentRoutineState = UpdateRoutineState::Break;
}

}

/*
 * Runs the package window as one long coroutine. Show checks the disk space, then works whenever
 * the start flag is set, first by itself and later by the retry button. Each round compares the
 * file on disk by size and MD5 and downloads if it doesn't match: StartDownload repeats passes, a
 * pass repeats attempts, and resultCode carries the outcome up through these levels. Meanwhile the
 * frame update draws from the checker or the current request. Refusals come back through the
 * shared currentRoutineState, which has to be set to Continue before asking.
 */
#include "update/launcher/package_download.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/time.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/scene/application.h"
#include "host/ui/controls/slider.h"
#include "update/config/update_config.h"
#include "update/download/web_file_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_scene_ui_manager.h"
#include "update/version_interface.h"

namespace Draxen::InitScene
{

using Update::DownloadProxy;
using Update::DzManager;
using Update::DzUtil;
using Update::UpdateConfig;
using Utility::FileUtil;
using Utility::PUtil;
using NetworkState = DownloadProxy::NetworkState;
using enum Update::DownloadResult;

namespace
{

constexpr char CompleteTips[] = "Panel/CompleteTips", RetryButton[] = "Panel/BtnGroup/RightBtn";

constexpr int MaxDownloadCount = 100;      // attempts of one pass, restarts included
constexpr int PassesBeforeWebRequest = 4;  // then the platform's downloader is given up

/// After any other result the download is tried again without the player.
bool IsFinal(Update::DownloadResult result)
{
    // These are either finished or need the player: another attempt would not free the disk or
    // allow mobile data.
    return result == Success || result == Stop || result == SpaceNotEnough || result == DisableCellarDownload;
}

LanguageText FailureText(Update::DownloadResult result)
{
    switch (result) {
        case NetworkLost: return Language::PKG_DOWNLOAD_NETWORK_LOST;
        case SpaceNotEnough: return Language::PKG_DOWNLOAD_SPACE_NOT_ENOUGH;
        case NetworkChanged: return Language::PKG_DOWNLOAD_NETWORK_CHANGED;
        case DisableCellarDownload: return Language::PKG_DOWNLOAD_DISABLE_CELLULAR_DOWNLOAD;
        default: return Language::PKG_DOWNLOAD_STOP;
    }
}

std::string SpeedText(int64_t bytesPerSecond)
{
    const int64_t kilobytes = bytesPerSecond / PUtil::KILO_BYTES;
    // The limit is tested in bytes, but the figure comes from whole kilobytes: 1536 kilobytes show
    // as 1.5.
    if (bytesPerSecond < PUtil::MEGA_BYTES) return Format(Language::DOWNLOAD_SPEED_K, kilobytes);
    return Format(Language::DOWNLOAD_SPEED_M, static_cast<float>(kilobytes) / 1024);
}

std::string RemainTimeText(int64_t seconds)
{
    seconds = std::max<int64_t>(seconds, 0);
    // 3725 seconds give 1, 2 and 5; a negative estimate gives three zeros.
    return Format(Language::PKG_DOWNLOAD_REMAIN_TIME, seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

}

Routine PackageDownload::Show(Update::PackageDownloadUrlItem package)
{
    info = std::move(package);
    InitView();
    localPath = UpdateConfig::SandboxPath("temp/" + UpdateConfig::GetPackageDownloadFileName(info));
    DzManager::Instance().currentRoutineState = UpdateRoutineState::Continue;
    // Only the rest is asked of the disk: size 1000 with 400 already there needs 600. With nothing
    // missing the question is skipped.
    const int64_t missing = info.size - Request::WebFileRequest::GetDownloadSize(localPath);
    if (missing > 0) co_await DzUtil::CheckDiskFreeSpace(missing);
    if (DzManager::Instance().currentRoutineState == UpdateRoutineState::Break) {
        Dismiss();
        co_return;
    }

    FileUtil::CreateParentDirectory(localPath);
    // For example, /storage/emulated/0/Android/data/app/temp/a becomes /Android/data/app/temp/a. A
    // path without that part is shown whole.
    const size_t visibleFrom = localPath.find("/Android/data/");  // what a file manager shows
    displayLocalPath = visibleFrom == std::string::npos ? localPath : localPath.substr(visibleFrom);

    start = true;
    for (;;) {
        // The flag is cleared as the round begins, so after the round the loop idles frame by
        // frame until a retry sets it again.
        if (std::exchange(start, false)) {
            bool needDownload = true;
            co_await CheckLocalFile([&](bool need) { needDownload = need; });
            if (needDownload)
                co_await StartDownload();
            else
                resultCode = Success;
            CheckDownloadResult();
        }
        co_await NextFrame{};
    }
}

void PackageDownload::InitView()
{
    if (!window.IsOpen() && !window.Open(InitSceneUIManager::LoadResWithBundle(PACKAGE_DOWNLOAD_PATH))) return;
    window.SetText("Panel/ContentLabel", Language::PKG_DOWNLOAD_DESC);
    window.SetText(CompleteTips, "");
    window.SetText("Panel/BtnGroup/LeftBtn/Label/Text", Language::PKG_DOWNLOAD_OPEN_URL);
    window.OnClick("Panel/BtnGroup/LeftBtn", Call(this, &PackageDownload::OnOpenUrl));
    window.OnClick(RetryButton, Call(this, &PackageDownload::OnRightBtnClick));
    window.SetActive(RetryButton, false);
}

void PackageDownload::OnOpenUrl() const
{
    std::string signedUrl;
    UpdateConfig::EncryptGDLUrl(info.url, signedUrl);
    if (!signedUrl.empty()) Application::OpenUrl(signedUrl);
}

void PackageDownload::OnRightBtnClick()
{
    // The loop in Show picks the flag up on a later frame. After a success there is nothing to
    // retry.
    if (resultCode != Success) start = true;
}

Routine PackageDownload::CheckLocalFile(Callback<void(bool)> callback)
{
    // The size is compared first because it is cheap; a different size spares hashing the whole
    // file.
    if (!PUtil::CheckFileExists(localPath) || FileUtil::GetFileSize(localPath) != info.size) {
        callback(true);
        co_return;
    }
    co_await md5Checker->StartCheck(localPath, info.md5);
    callback(!md5Checker->IsEqual);
    // Draws the finished check once more while the checker still has its figures. Reset comes
    // last, since IsEqual and the progress are read from the same object.
    OnUpdate();
    md5Checker->Reset();
}

Routine PackageDownload::StartDownload()
{
    window.SetText(CompleteTips, Format(Language::PKG_DOWNLOAD_SUCCESS, displayLocalPath));
    window.SetActive(RetryButton, false);
    // Consent to mobile data lasts for one call: a retry starts from EnableWifi again and may ask
    // once more.
    networkState = NetworkState::EnableWifi;
    const bool usedWebRequest = DownloadProxy::Instance().UseWebRequest;
    Update::VersionInterface::EnableBackgroundDownload(true);

    for (int passes = 1;; ++passes) {
        co_await DownloadPass();
        if (IsFinal(resultCode)) break;
        // Passes 1 to 3 leave the choice of downloader as it was; when the 4th fails too, the 5th
        // and later ones use the web request.
        if (passes >= PassesBeforeWebRequest) DownloadProxy::Instance().UseWebRequest = true;
        co_await GameConst::WAIT_SEC_ONE;
    }
    if (resultCode != DisableCellarDownload) DownloadProxy::Instance().UseWebRequest = usedWebRequest;
}

/// Attempts until a final result, a lost network or the third error.
Routine PackageDownload::DownloadPass()
{
    resultCode = None;
    int errors = 0;
    // Restarts and network changes use up attempts but don't count as errors, so both limits are
    // needed to end a pass.
    for (int attempts = 0; attempts <= MaxDownloadCount && errors < DownloadProxy::MAX_RETRY_TIMES; ++attempts) {
        co_await Attempt();
        if (resultCode == NetworkLost || resultCode == NetworkChanged) {
            // Mobile data is allowed already, so there is nothing left to ask. The pass ends and
            // StartDownload begins another.
            if (networkState == NetworkState::EnableCarrier) co_return;
            for (int frame = 0; frame < 3; ++frame) co_await NextFrame{};  // the device finds its next network
            // A lost network that is back by now leads to the question, just like a changed one.
            // With no network at all the pass ends.
            if (resultCode == NetworkLost && !DzUtil::CheckNetwork()) co_return;
            co_await AskForMobileData();
        } else if (resultCode == Restart) {
            co_await GameConst::WAIT_SEC_ONE;
        } else {
            ++errors;
        }
        if (IsFinal(resultCode)) co_return;
    }
}

Routine PackageDownload::Attempt()
{
    std::string signedUrl;
    UpdateConfig::EncryptGDLUrl(info.url, signedUrl);  // a signature doesn't last as long as the window
    const auto request = currentReq = DownloadProxy::Instance().StartDownloadAsync(
        Update::DownloadType::ResPack, signedUrl, localPath, info.md5, info.size, Update::NormalSpeed, false, networkState);
    co_await AppFacade::asyncManager->StartRequest(request);
    // Has to be set before drawing, as ShowDownloadProgress tells success from an abort by it.
    // currentReq is cleared only after the drawing, which dereferences it; on other results it is
    // kept, so the frame update still has figures to show.
    resultCode = request->resultCode;
    if (resultCode == Success) {
        ShowDownloadProgress();
        currentReq = nullptr;
    }
    request->Dispose();
}

Routine PackageDownload::AskForMobileData()
{
    // A Break left over from an earlier question would otherwise read as a refusal.
    DzManager::Instance().currentRoutineState = UpdateRoutineState::Continue;
    co_await DzUtil::RequestConfirmNetwork();
    if (DzManager::Instance().currentRoutineState == UpdateRoutineState::Break)
        resultCode = DisableCellarDownload;
    else
        networkState = NetworkState::EnableCarrier;
}

void PackageDownload::CheckDownloadResult()
{
    if (resultCode == Success) return window.SetText(CompleteTips, Format(Language::PKG_DOWNLOAD_SUCCESS, displayLocalPath));
    window.SetText(CompleteTips, FailureText(resultCode));
    window.SetText("Panel/BtnGroup/RightBtn/Label/Text", Language::PKG_DOWNLOAD_RETRY);
    window.SetActive(RetryButton, true);
}

void PackageDownload::OnUpdate()
{
    if (!window.IsOpen()) return;
    // The check goes before the download, because currentReq may still be the failed request of
    // the last round while the file is being hashed.
    if (md5Checker->FileSize > 0)
        ShowCheckProgress();
    else if (currentReq)
        ShowDownloadProgress();
}

void PackageDownload::ShowCheckProgress()
{
    const Request::MD5CheckerRequest& check = *md5Checker;
    const LanguageText pattern =
        check.IsDone ? Language::PKG_DOWNLOAD_PROGRESS_TITLE_CHECK_SUCCESS : Language::PKG_DOWNLOAD_PROGRESS_TITLE_CHECK;
    // Rounded up, so 0.123 shows as 13. A finished check shows 100 whatever Progress says.
    const int percent = check.IsDone ? 100 : Mathx::ToInt(std::ceil(check.Progress * 100));
    ShowProgress(check.Progress,
                 Format(pattern, PUtil::FormatByteSize(check.ProcessedSize), PUtil::FormatByteSize(check.FileSize), percent), "");
}

void PackageDownload::ShowDownloadProgress()
{
    const Update::DownloadProxyRequest& request = *currentReq;
    const int64_t size = request.GetDownloadSize();
    // Both are cast first, as whole numbers would divide to 0: 30 of 120 bytes give 0.25.
    const float part = static_cast<float>(size) / static_cast<float>(request.TotalFileSize);
    const std::string done = PUtil::FormatByteSize(size), total = PUtil::FormatByteSize(request.TotalFileSize);
    if (!request.isDone()) {
        ShowProgress(part, Format(Language::PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD, done, total, SpeedText(request.downloadSpeed)),
                     RemainTimeText(request.remainTime));
    } else if (resultCode == Success) {
        // The bar is set to full, and the empty text clears the remaining time, which nullopt
        // would not do.
        ShowProgress(1, Format(Language::PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD_SUCCESS, done, total), "");
    } else {
        ShowProgress(part, Format(Language::PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD_ABORT, done, total), std::nullopt);
    }
}

/// Without a remaining time its line stays as it was.
void PackageDownload::ShowProgress(float part, std::string_view title, std::optional<std::string_view> remainTime)
{
    if (const Ref<Slider> bar = window.Find<Slider>("Panel/ProgressSlider")) bar->SetValue(part);
    window.SetText("Panel/ProgressSlider/ProgressTitle", title);
    if (remainTime) window.SetText("Panel/ProgressSlider/RemainTime", *remainTime);
}

}

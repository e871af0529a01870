#include "update/download/download_proxy.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/time.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/scene/time.h"
#include "update/config/update_config.h"
#include "update/download/zentro_request.h"

namespace Draxen::Update
{

namespace
{

/// The time, with a count behind it for all but the first id of that time.
std::string NewDownloadID(float now)
{
    static float last = -1;
    static int repeats = 0;
    if (std::exchange(last, now) != now) return ToText(now);
    return Format("{0}-{1}", now, ++repeats);
}

bool IsSameFile(const Held<DownloadTask>& a, const Held<DownloadTask>& b)
{
    return a->fileUrl == b->fileUrl && a->filePath == b->filePath && a->md5 == b->md5 && a->offset == b->offset &&
           a->size == b->size;
}

Held<ZentroRequest> ZentroRunnerOf(const Held<DownloadProxyRequest>& request)
{
    return request ? request->runner().As<ZentroRequest>() : nullptr;
}

}

DownloadProxy::DownloadProxy() : pauseTimeStamp(Clock::UtcNow()) {}

Held<DownloadProxyRequest> DownloadProxy::StartDownloadAsync(DownloadType type, DownloadTasks tasks, int speedType,
                                                             NetworkState networkState, DownloadStopHandler* stopHandler)
{
    if (tasks.empty()) {
        Log::Write(LogType::Error, "Tasks is null or task count <= 0");
        return nullptr;
    }
    const auto now = static_cast<float>(Time::realtimeSinceStartup());
    if (CurrentRequest) {
        if (now == startTime && CurrentRequest->IsRunning() && std::ranges::equal(tasks, CurrentRequest->tasks, IsSameFile)) {
            CurrentRequest->ResetState();
            return CurrentRequest;
        }
        GameLog::Debug("Stop Current Request {0}", CurrentRequest->downloadID);
        CurrentRequest->isInterrupted = CurrentRequest->IsRunning() && type == DownloadType::List;
        StopDownload();
    }

    startTime = now;
    CurrentRequest = Make<DownloadProxyRequest>();
    CurrentRequest->Setup(UseWebRequest, type, NewDownloadID(now), std::move(tasks), speedType, networkState);
    CurrentRequest->SetStopHandler(stopHandler);
    CurrentRequest->OnComplete.Add(this, &DownloadProxy::ReqOnComplete);
    return CurrentRequest;
}

Held<DownloadProxyRequest> DownloadProxy::StartDownloadAsync(DownloadType type, std::string_view fileUrl,
                                                             std::string_view filePath, std::string_view md5, int64_t size,
                                                             int speedType, bool isRenew, NetworkState networkState)
{
    const auto task = Make<DownloadTask>();
    task->fileUrl = fileUrl;
    task->filePath = filePath;
    task->md5 = md5;
    task->size = size;
    task->isRenew = isRenew;
    return StartDownloadAsync(type, {task}, speedType, networkState, nullptr);
}

Held<DownloadProxyRequest> DownloadProxy::FetchAnew(DownloadType type, std::string_view fileUrl, const std::string& filePath,
                                                    std::string_view md5, int64_t size)
{
    Utility::FileUtil::CreateParentDirectory(filePath);
    DZ::Utils::Utils::DeletePathEx(filePath);
    const auto request = StartDownloadAsync(type, fileUrl, filePath, md5, size, NormalSpeed, true, NetworkState::EnableCarrier);
    AppFacade::asyncManager->StartRequest(request);
    return request;
}

void DownloadProxy::StopDownload()
{
    if (CurrentRequest) CurrentRequest->Stop(ResultCode::Stop);
}

/// A list is often followed by another one.
Routine DownloadProxy::AwaitLists() const
{
    do {
        co_await GameConst::WAIT_SEC_ONE;
    } while (IsRunning() && CurrentRequest->type == DownloadType::List);
}

void DownloadProxy::ReqOnComplete(std::string downloadID)
{
    if (CurrentRequest && CurrentRequest->downloadID == downloadID) std::exchange(CurrentRequest, nullptr)->Dispose();
}

void DownloadProxy::OnAppPause(bool pause)
{
    Log::Write(LogType::Message, Format("DownloadProxy.OnAppPause {0}", pause));
    if (pause) pauseTimeStamp = Clock::UtcNow();
    if (pause || !CurrentRequest) return;

    if (!UseWebRequest && UpdateConfig::Instance().EnableZentroBackgroundDownload()) return CurrentRequest->RefreshTimeoutClock();
    const double secondsAway = static_cast<double>(Clock::UtcNow() - pauseTimeStamp) / Clock::TicksPerSecond;
    if (secondsAway <= BACKGROUND_RESTART_THRESHOLD) return;
    Log::Write(LogType::Message, "DownloadProxy.OnAppPause try start download task");
    CurrentRequest->Stop(ResultCode::Restart);
}

void DownloadProxy::OnNotifyZentroProgress(std::string_view dataStr)
{
    if (const auto runner = ZentroRunnerOf(CurrentRequest)) runner->OnNotifyZentroProgress(dataStr);
}

void DownloadProxy::OnNotifyZentroFinish(std::string_view dataStr)
{
    if (const auto runner = ZentroRunnerOf(CurrentRequest)) runner->OnNotifyZentroFinish(dataStr);
}

}

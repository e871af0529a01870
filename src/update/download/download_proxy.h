#pragma once

#include "core/singleton.h"
#include "host/scene/routine.h"
#include "update/download/download_proxy_request.h"

namespace Draxen::Update
{

/// The front of all the updater's downloads. It runs one batch at a time, by web requests or by the platform's downloader.
///     const auto request = DownloadProxy::Instance().StartDownloadAsync(type, tasks, NormalSpeed, network, nullptr);
///     co_await AppFacade::asyncManager->StartRequest(request);
///     request->Dispose();
class DownloadProxy : public Utility::TSingleton<DownloadProxy>
{
public:
    using ResultCode = DownloadResult;
    using NetworkState = DownloadNetwork;

    static constexpr int MAX_RETRY_TIMES = 3;                 // attempts that callers make before they ask the player
    static constexpr float BACKGROUND_RESTART_THRESHOLD = 3;  // seconds

    bool UseWebRequest = true;
    TaskMergeMode WebRequestMegeMode = TaskMergeMode::None;
    int32_t WebRequestMergeLimit = 2097152;  // bytes
    Held<DownloadProxyRequest> CurrentRequest;

    DownloadProxy();

    /// Stops the batch that runs and returns a request for the caller to start. Null without tasks.
    Held<DownloadProxyRequest> StartDownloadAsync(DownloadType type, DownloadTasks tasks, int speedType,
                                                  NetworkState networkState, DownloadStopHandler* stopHandler);
    Held<DownloadProxyRequest> StartDownloadAsync(DownloadType type, std::string_view fileUrl, std::string_view filePath,
                                                  std::string_view md5, int64_t size, int speedType, bool isRenew,
                                                  NetworkState networkState);
    /// For lists and indexes: deletes the old file and returns a started request, which may use mobile data.
    Held<DownloadProxyRequest> FetchAnew(DownloadType type, std::string_view fileUrl, const std::string& filePath,
                                         std::string_view md5 = {}, int64_t size = 0);
    void StopDownload();

    /// Waits until an interrupted batch may go on. If one is running by then, it has taken over.
    Routine AwaitLists() const;
    bool IsRunning() const { return CurrentRequest && CurrentRequest->IsRunning(); }

    void OnAppPause(bool pause);

    // What the platform's downloader reports, as JSON.
    void OnNotifyZentroProgress(std::string_view dataStr);
    void OnNotifyZentroFinish(std::string_view dataStr);

private:
    void ReqOnComplete(std::string downloadID);

    int64_t pauseTimeStamp;  // in the ticks of `Clock`
    float startTime = -1;    // of the current request
};

}

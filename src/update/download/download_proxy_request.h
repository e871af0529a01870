#pragma once

#include "resources/requests/async_request.h"
#include "update/download/download_runner.h"

#include <array>

namespace Draxen::Update
{

/// One batch of downloads, whichever runner fetches it. It measures the speed, and stops the runner after a stall, on mobile
/// data that was not allowed, and when the caller wants it. Once complete, it keeps its result.
class DownloadProxyRequest : public Load::AsyncRequest
{
public:
    static constexpr int NetworkCheckFrames = 10;  // between two looks at the network
    static constexpr int Timeout = 60;             // seconds without new bytes
    static constexpr int MaxDownloadSpeedCount = 10;
    static constexpr int64_t MaxSpeed = 20971520;  // of one sample

    DownloadType type = DownloadType::List;
    std::string downloadID;
    DownloadTasks tasks;
    int64_t TotalFileSize = 0;
    bool isNextPatch = false;  // the files are those of the next version

    DownloadResult resultCode = DownloadResult::None;
    bool isInterrupted = false;  // stopped for a list, which takes a moment
    int64_t downloadSpeed = 0;   // bytes a second, smoothed
    int64_t remainTime = 0;      // seconds; -1 while nothing arrives
    DownloadTasks processedTasks;

    Event<std::string> OnComplete;                         // with the id, when the runner has ended by itself
    Event<bool, Held<DownloadTask>> OnDownloadTaskFinish;  // with `isNextPatch`, for each file that has arrived

    bool Setup(bool useWebRequest, DownloadType batchType, std::string id, DownloadTasks batch, int speedType,
               DownloadNetwork allowed);
    void SetStopHandler(DownloadStopHandler* handler) { stopHandler = handler; }

    using AsyncRequest::Stop;
    void Stop(DownloadResult reason);
    void Dispose();

    bool isDone() const override { return isComplete; }
    bool IsRunning() const { return !isComplete && runner_; }
    float progress() const override;
    int64_t GetDownloadSize() const;
    bool IsCheckingFile(bool lastRequest) const { return runner_ && runner_->IsCheckingFile(lastRequest); }
    bool IsAllCheckingFile() const { return runner_ && runner_->IsAllCheckingFile(); }
    const Held<DownloadRunner>& runner() const { return runner_; }

    // The files that have arrived since the last clearing, in their order, also after a stop.
    const DownloadTasks& GetSuccessTasks() const { return successTasks; }
    void ClearSuccessTasks() { successTasks.clear(); }
    void ProcessFinishTask(Held<DownloadTask> task) { processedTasks.push_back(std::move(task)); }
    void FireDownloadTaskFinish(Held<DownloadTask> task);  // by the runner

    void RefreshTimeoutClock();
    void ResetState();  // of the speed

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void Complete(DownloadResult result);
    void UpdateSpeed();
    void UpdateSpeedInternal(int64_t sample);
    void UpdateRemainTime();
    void CheckNetwork();
    void CheckNeedStop();

    Held<DownloadRunner> runner_;
    Ref<DownloadStopHandler> stopHandler;
    DownloadNetwork networkState = DownloadNetwork::EnableWifi;
    int networkCheckCounter = 0;
    bool isComplete = false;
    int64_t completeSize = 0;
    DownloadTasks successTasks;

    double preTime = 0, timeoutPreTime = 0;  // real time of the last sample, and of the last sign of life
    int64_t preSize = 0;
    std::array<int64_t, MaxDownloadSpeedCount> downloadSpeedQueue{};  // -1 for no sample; the zeros let the speed rise gently
    size_t downloadSpeedQueuePointer = 0;
};

}

#include "update/download/download_proxy_request.h"

#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/scene/time.h"
#include "update/download/web_file_request_manager.h"
#include "update/download/zentro_request.h"

namespace Draxen::Update
{

static constexpr int FileTimeout = 30;         // seconds without data, for each web request
static constexpr double SampleInterval = 0.1;  // seconds

bool DownloadProxyRequest::Setup(bool useWebRequest, DownloadType batchType, std::string id, DownloadTasks batch, int speedType,
                                 DownloadNetwork allowed)
{
    networkState = allowed;
    type = batchType;
    tasks = std::move(batch);
    TotalFileSize = 0;
    for (const Held<DownloadTask>& task : tasks) TotalFileSize += task->size;
    if (tasks.empty()) {
        Log::Write(LogType::Error, "DownloadRequest.Setup tasks count <= 0");
        return false;
    }

    downloadID = std::move(id);
    isComplete = false;
    if (useWebRequest)
        runner_ = Make<WebFileRequestManager>(*this, speedType, FileTimeout);
    else
        runner_ = Make<ZentroRequest>(*this, speedType);
    return true;
}

void DownloadProxyRequest::OnStart()
{
    if (isComplete) return;  // stopped while it waited for its turn
    if (!runner_) return Complete(DownloadResult::Error);
    runner_->Start();
}

void DownloadProxyRequest::OnUpdate()
{
    if (isComplete) return;
    const Held<DownloadRunner> runner = runner_;  // a listener may stop this request
    if (!runner) return Complete(DownloadResult::Error);

    runner->Tick();
    if (!isComplete && runner->IsComplete) {
        Complete(runner->resultCode);
        OnComplete.Raise(downloadID);
    }
    UpdateSpeed();
    CheckNetwork();
    CheckNeedStop();
}

void DownloadProxyRequest::Complete(DownloadResult result)
{
    completeSize = GetDownloadSize();
    isComplete = true;
    resultCode = result;
}

void DownloadProxyRequest::Stop(DownloadResult reason)
{
    if (!IsRunning()) return;
    Complete(reason);
    std::exchange(runner_, nullptr)->Stop(reason);
}

/// The platform's downloader has nothing to give back.
void DownloadProxyRequest::Dispose()
{
    if (runner_.As<WebFileRequestManager>()) std::exchange(runner_, nullptr)->Stop(DownloadResult::Stop);
}

float DownloadProxyRequest::progress() const
{
    if (!runner_) return 1;
    return TotalFileSize > 0 ? static_cast<float>(runner_->GetDownloadSize()) / static_cast<float>(TotalFileSize) : 0;
}

int64_t DownloadProxyRequest::GetDownloadSize() const
{
    if (isComplete) return completeSize;
    return runner_ ? runner_->GetDownloadSize() : 0;
}

void DownloadProxyRequest::FireDownloadTaskFinish(Held<DownloadTask> task)
{
    successTasks.push_back(task);
    Log::Raise(OnDownloadTaskFinish, isNextPatch, task);
}

void DownloadProxyRequest::RefreshTimeoutClock()
{
    timeoutPreTime = Time::realtimeSinceStartup();
}

void DownloadProxyRequest::ResetState()
{
    preSize = downloadSpeed = 0;
    preTime = timeoutPreTime = 0;
    downloadSpeedQueue.fill(-1);
    downloadSpeedQueuePointer = 0;
}

void DownloadProxyRequest::UpdateSpeed()
{
    const double now = Time::realtimeSinceStartup(), elapsed = now - preTime;
    const int64_t size = GetDownloadSize();
    if (preTime < 0.00001) {
        preTime = timeoutPreTime = now;
        preSize = size;
        return;
    }
    if (elapsed <= SampleInterval) return;

    if (size > preSize) {
        UpdateSpeedInternal(static_cast<int64_t>(static_cast<double>(size - preSize) / elapsed));
        preTime = timeoutPreTime = now;
        preSize = size;
    } else {
        if (elapsed >= 1) {
            UpdateSpeedInternal(0);
            preTime = now;
        }
        if (IsCheckingFile(false)) timeoutPreTime = now;
    }
    UpdateRemainTime();
    if (now - timeoutPreTime >= Timeout) Stop(DownloadResult::Restart);
}

void DownloadProxyRequest::UpdateSpeedInternal(int64_t sample)
{
    downloadSpeedQueuePointer = (downloadSpeedQueuePointer + 1) % downloadSpeedQueue.size();
    downloadSpeedQueue[downloadSpeedQueuePointer] = std::min(sample, MaxSpeed);

    int64_t sum = 0, count = 0;
    for (const int64_t speed : downloadSpeedQueue) {
        if (speed < 0) continue;
        sum += speed;
        ++count;
    }
    downloadSpeed = sum / count;
}

void DownloadProxyRequest::UpdateRemainTime()
{
    const int64_t left = TotalFileSize - GetDownloadSize();
    if (isComplete || left < 0)
        remainTime = 0;
    else
        remainTime = downloadSpeed < 1 ? -1 : left / downloadSpeed;
}

void DownloadProxyRequest::CheckNetwork()
{
    if (++networkCheckCounter <= NetworkCheckFrames) return;
    networkCheckCounter = 0;
    if (networkState == DownloadNetwork::EnableWifi && SystemInfo::current().reachability == Reachability::MobileData)
        Stop(DownloadResult::NetworkChanged);
}

void DownloadProxyRequest::CheckNeedStop()
{
    if (stopHandler && stopHandler->NeedStop()) Stop(DownloadResult::Stop);
}

}

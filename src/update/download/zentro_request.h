#pragma once

#include "host/object/no_case.h"
#include "update/download/download_runner.h"
#include "update/download/zentro_bridge.h"

namespace Draxen::Update
{

/// Hands all files to the platform kit's downloader, in batches, and follows its reports.
class ZentroRequest : public DownloadRunner
{
public:
    static constexpr size_t BATCH_SIZE = 500;

    ZentroRequest(DownloadProxyRequest& owner, int speedType) : DownloadRunner(owner), speedType(speedType) {}

    void Start() override;
    void Stop(DownloadResult reason) override;
    int64_t GetDownloadSize() const override { return finishedSize + currentSize; }

    void OnNotifyZentroProgress(std::string_view dataStr);
    void OnNotifyZentroFinish(std::string_view dataStr);

private:
    enum FileCode { Success = 0, WriteError = 4, NoSpace = 5, Unreported = 11, Cancelled = 12 };
    struct File {
        Held<DownloadTask> task;
        bool isReported = false, hasArrived = false;
    };
    struct BatchInfo {
        std::string downloadID;
        int64_t batchFileSize = 0;
        NoCaseMap<File> files;  // by their paths below the writable folder
        bool finish = false;
    };

    void Send(std::string batchID, ZentroBridge::Batch tasks);
    void OnNotifyZentroTaskFinish(const Json& report);
    void OnNotifyZentroJobFinish(const Json& report);
    void OnTaskFinish(std::string_view batchID, std::string_view filePath, int code);
    void OnBatchStart(std::string_view batchID);
    void OnBatchFinish(std::string_view batchID);
    bool IsCurrent(std::string_view batchID) const { return currentBatchInfo && currentBatchInfo->downloadID == batchID; }
    int GetTaskState() const;
    DownloadResult FinalResult() const;

    const int speedType;
    std::vector<BatchInfo> batchInfos;      // complete from the start on
    BatchInfo* currentBatchInfo = nullptr;  // the last one that has begun
    size_t reportedFiles = 0;
    int lastErrorCode = Success;
    int64_t finishedSize = 0, currentSize = 0;  // bytes of the finished batches, and of the current one
    bool isProgressFired = false;               // for the current batch; without it the sizes of its files count
};

}

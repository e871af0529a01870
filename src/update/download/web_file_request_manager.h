#pragma once

#include "update/download/download_runner.h"
#include "update/download/web_file_request.h"

namespace Draxen::Update
{

/// Runs a batch by web requests, in order and a few at a time: each takes a token from one pool for the whole process.
class WebFileRequestManager : public DownloadRunner
{
public:
    static inline RequestTokens tokens{"WebFileRequestManager", RequestTokens::NormalRequestToken};

    /// Takes the owner's tasks, as if they had never run. `timeout` is in seconds without data, for each request.
    WebFileRequestManager(DownloadProxyRequest& owner, int speedType, int timeout);

    DownloadState CurrentState = DownloadState::None;

    void SetSpeed(int speedType) { tokens.SetSpeed(speedType, CurrentState); }

    void Start() override;
    void Tick() override;
    void Stop(DownloadResult reason) override;

    int64_t GetDownloadSize() const override { return downloadedSize + downloadingSize; }
    bool IsCheckingFile(bool lastRequest) const override;
    bool IsAllCheckingFile() const override;

private:
    struct Active {
        Held<DownloadTask> task;
        Held<Request::WebFileRequest> request;

        bool IsChecking() const { return request->IsCheckingFile(); }
        int64_t ReceivedSize() const;
    };

    void StartTasks();
    bool CheckComplete();
    void Collect(const Active& finished);
    void Split(MultiDownloadTask& merged);
    void KeepWholeParts(const Active& ended);
    void Arrive(const Held<DownloadTask>& task);
    void Fail(DownloadTask& task, DownloadResult reason);

    const int timeout;
    DownloadTasks tasks;      // after merging
    size_t processIndex = 0;  // of the next one to start
    std::vector<Active> activeReqs;
    int64_t downloadedSize = 0, downloadingSize = 0;
    bool abort = false;  // the network or the disk has failed: nothing more starts
};

}

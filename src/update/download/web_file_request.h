#pragma once

#include "resources/requests/async_request.h"
#include "update/download/download_task.h"

#include <memory>
#include <optional>

namespace Draxen::Request
{

class AsyncMD5Checker;

/// Downloads one file or range beside its target, resuming what lies there, and moves it into place once its size and MD5 are
/// right. Its owner calls `UpdateRequest` every frame until it is done, and then `Dispose`. A request serves once.
class WebFileRequest : public Load::AsyncRequest
{
public:
    enum class RequestResult {
        None,
        Ok,
        Error,          // an error status, or the file could not be made or moved
        ErrorDownload,  // the transfer left no file
        ErrorSize,
        ErrorMD5,
        ErrorNetwork,
        ErrorTimeout,
        ErrorSpaceNotEnough,
        Abort,
    };

    static constexpr char TEMP_EXT[] = ".dztmp";
    static constexpr size_t BufferSize = 102400;                // the most that is written at once
    static constexpr int64_t LargestUnannounced = 100'000'000;  // the most that may come beyond a known size, or without one

    std::string FileUrl, FilePath, FileMD5;
    int64_t FileSize = 0;
    int32_t FileOffset = -1;
    RequestResult Result = RequestResult::None;
    bool isRenew = false;
    Update::DownloadTask::Action downloadSucAction, downloadFailAction;  // kept for the owner

    /// Set before `Setup` for a file that the game may be using: a download is never resumed, and the old file stays until a good
    /// new one takes its place.
    bool isDynamicPatch = false;

    WebFileRequest();
    ~WebFileRequest() override;

    /// `timeout` is in seconds without data. `multiRange`, like "0-99,200-299", replaces the task's own range.
    /// The request may be done at once, by what is on the disk.
    void Setup(const Update::DownloadTask& task, int timeout, std::string_view multiRange = {});
    void StartRequest() { OnStart(); }
    void UpdateRequest() { OnUpdate(); }
    void Abort();
    void Dispose();

    bool isDone() const override { return isComplete; }
    float progress() const override { return GetDownloadProgress(); }
    float GetDownloadProgress() const;
    int64_t GetDownloadSize() const;
    static int64_t GetDownloadSize(const std::string& path);  // of the file, or else of its partial download
    bool IsCheckingFile() const { return md5Checker != nullptr; }

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    class DownloadFileHandler;

    void CreateRequest(bool startsOver);
    template <class Step>
    void Attempt(Step step);  // an exception ends the request
    std::string RangeFrom(int64_t present) const;
    int64_t LongestBody() const;
    bool IsAnswerGood() const;
    void OnReceiveData();
    void OnDownloadComplete();
    void OnError(RequestResult code);

    void StartCheckFile(const std::string& path);
    void ReplaceOldFile();
    bool CheckFileSize(int64_t length) const;
    void PollCheck();
    void Accept(const std::string& path);
    void Reject(const std::string& path, RequestResult reason);
    void Complete(RequestResult result);

    int timeout = 10;
    std::string range;
    std::string tempFilePath;
    bool isComplete = false;
    std::optional<double> lastReceiveTime;  // real time; none until the request is sent
    Held<HttpFetch> request;
    Held<DownloadFileHandler> handler;
    std::shared_ptr<AsyncMD5Checker> md5Checker;  // while the check runs
};

}

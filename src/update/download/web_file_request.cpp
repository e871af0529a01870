/*
 * Downloads one file over HTTP into a temporary file, checks size and MD5, and renames it to its
 * final path. `Setup` checks a file that is already there or prepares a request, which `OnStart`
 * sends. The handler writes the arriving bytes and reports the end, which leads through
 * `StartCheckFile` to `Accept` or `Reject`. `OnUpdate` polls a running check and ends transfers
 * that stalled or failed. The handlers share a table of writers, keyed by temporary path.
 */
#include "update/download/web_file_request.h"

#include "core/game_log.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/net/http_fetch.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "update/download/async_md5_checker.h"
#include "update/download/output_file.h"

#include <filesystem>

namespace Draxen::Request
{

namespace fs = std::filesystem;
using DZ::Utils::Utils;

namespace
{

std::optional<int64_t> LengthOf(const std::string& path)
{
    std::error_code missing;
    const auto length = static_cast<int64_t>(fs::file_size(path, missing));
    // The length doubles as the test for existence: no value means that the file can't be
    // measured.
    return missing ? std::nullopt : std::optional(length);
}

bool IsFullDisk(const std::exception& error)
{
    const auto* refusal = dynamic_cast<const std::system_error*>(&error);
    // A used-up disk quota is treated like a full disk.
    return refusal && (refusal->code() == std::errc::no_space_on_device || refusal->code().value() == EDQUOT);
}

}

/// Writes the body into the temporary file. A file has one writer: a later one takes it from the earlier.
class WebFileRequest::DownloadFileHandler : public DownloadHandler
{
public:
    explicit DownloadFileHandler(WebFileRequest& owner) : DownloadHandler(BufferSize), owner(&owner), path(owner.tempFilePath) {}

    static void EvictWriter(const std::string& path)
    {
        const auto found = Writers().find(path);
        if (found == Writers().end()) return;
        const Ref<DownloadFileHandler> writer = found->second;
        Writers().erase(found);
        // Without its file, the former writer refuses further chunks and ignores the end of its
        // transfer, so two transfers don't mix in one file.
        if (writer) writer->file.reset();
    }

    void Open(OutputFile::Mode mode)
    {
        file.emplace(path, mode);
        // Entered after the file is open, so a failure to open leaves no entry.
        Writers()[path] = this;
    }
    void Shutdown()
    {
        // A handler without its file has been evicted, and the entry may belong to its successor.
        if (file) EvictWriter(path);
    }
    int64_t length() const { return file ? file->length() : 0; }

    bool ReceiveData(std::string_view chunk) override
    {
        if (!file || !owner) return false;
        if (!owner->IsAnswerGood()) return true;  // an error page must not be resumed as if it were the file
        // Bytes from an earlier session count too: with 900 of 1000 present, a chunk of 101 is
        // refused.
        if (file->length() + std::ssize(chunk) > owner->LongestBody()) {
            owner->OnError(RequestResult::ErrorSize);
            // `OnError` has closed the file by now. It is deleted so that no later request resumes
            // it.
            std::error_code leftBehind;
            fs::remove(path, leftBehind);
            return false;
        }
        if (!Writes([&] { file->Write(chunk); })) return false;
        owner->OnReceiveData();
        return true;
    }

    void CompleteContent() override
    {
        // The file is closed before the owner is told, because closing can still fail and the
        // check must find all bytes on disk.
        if (!file || !owner || !Writes([&] { file->Close(); })) return;
        Shutdown();
        owner->OnDownloadComplete();
    }

private:
    static NoCaseMap<Ref<DownloadFileHandler>>& Writers()
    {
        // Paths that differ only in case count as the same file.
        static NoCaseMap<Ref<DownloadFileHandler>> writers;
        return writers;
    }

    template <class Step>
    bool Writes(Step step)
    {
        try {
            step();
            return true;
        } catch (const std::system_error&) {
            owner->OnError(RequestResult::ErrorSpaceNotEnough);
            return false;
        }
    }

    const Ref<WebFileRequest> owner;
    const std::string path;
    std::optional<OutputFile> file;
};

WebFileRequest::WebFileRequest() = default;
WebFileRequest::~WebFileRequest() = default;

void WebFileRequest::Setup(const Update::DownloadTask& task, int timeoutSeconds, std::string_view multiRange)
{
    FileUrl = task.fileUrl;
    FilePath = task.filePath;
    FileMD5 = task.md5;
    FileOffset = task.offset;
    FileSize = task.size;
    isRenew = task.isRenew;
    downloadSucAction = task.downloadSucAction;
    downloadFailAction = task.downloadFailAction;
    timeout = timeoutSeconds;
    range = multiRange;

    Attempt([&] {
        if (LengthOf(FilePath)) {
            // A good file ends the request without any transfer.
            if (!isRenew) return StartCheckFile(FilePath);
            // A dynamic patch leaves the old file in place until the rename in `Accept` replaces
            // it.
            if (!isDynamicPatch) fs::remove(FilePath);
        }
        CreateRequest(isRenew || !range.empty());  // a multipart body can't be resumed
    });
}

// Turns an exception from preparing files or the request into a result, so the caller learns of it
// like any other failure.
template <class Step>
void WebFileRequest::Attempt(Step step)
{
    try {
        step();
    } catch (const std::exception& failure) {
        GameLog::DevError("WebFileRequest.CreateRequest error {0}", Log::TextOf(failure));
        OnError(IsFullDisk(failure) ? RequestResult::ErrorSpaceNotEnough : RequestResult::Error);
    }
}

void WebFileRequest::CreateRequest(bool startsOver)
{
    tempFilePath = FilePath + (isDynamicPatch ? ToText(Time::time) : "") + TEMP_EXT;
    // The earlier writer has to let go before the file is measured and opened again.
    DownloadFileHandler::EvictWriter(tempFilePath);
    const std::optional<int64_t> present = startsOver ? std::nullopt : LengthOf(tempFilePath);
    if (present && (FileSize == 0 || *present == FileSize)) return StartCheckFile(tempFilePath);

    // With a size of 1000, a leftover of 1000 bytes has gone to the check above, 400 are
    // continued, and 1200 are overwritten.
    const bool resumes = present && *present < FileSize;
    handler = Make<DownloadFileHandler>(*this);
    handler->Open(resumes ? OutputFile::Mode::Append : OutputFile::Mode::Replace);
    request = Make<HttpFetch>(FileUrl);
    request->handler = handler;
    // The length is 0 for a new file, and that of the leftover for a resumed one.
    request->request.SetHeader("Range", "bytes=" + RangeFrom(handler->length()));
}

std::string WebFileRequest::RangeFrom(int64_t present) const
{
    if (!range.empty()) return range;
    if (FileOffset < 0) return Format("{0}-", present);
    // With offset 5000, size 1000 and 400 bytes present, it asks for `5400-5999`.
    return Format("{0}-{1}", FileOffset + present, FileOffset + FileSize - 1);
}

void WebFileRequest::OnStart()
{
    // A set `lastReceiveTime` marks the request as sent, so a second start does nothing.
    if (isComplete || IsCheckingFile() || lastReceiveTime) return;
    if (!request) return Complete(RequestResult::Error);
    request->Send();
    lastReceiveTime = Time::realtimeSinceStartup();
}

/// A transfer that reaches its end is taken up by `OnDownloadComplete`; this finds those that don't.
void WebFileRequest::OnUpdate()
{
    if (isComplete) return;
    // No bytes arrive during a check, so the time-out must not count then.
    if (IsCheckingFile()) return PollCheck();

    if (lastReceiveTime && Time::realtimeSinceStartup() - *lastReceiveTime > timeout) {
        Abort();
        // `Abort` records a result of its own, which this replaces.
        Complete(RequestResult::ErrorTimeout);
        GameLog::DevError("WebFileRequest.OnUpdate time out {0}", FileUrl);
    } else if (!request) {
        Complete(RequestResult::Error);
        GameLog::DevError("WebFileRequest.OnUpdate request is null");
    } else if (request->isDone()) {
        const bool isNetworkError = request->result == HttpFetch::Result::ConnectionError;
        Complete(isNetworkError ? RequestResult::ErrorNetwork : RequestResult::Error);
        GameLog::DevError("WebFileRequest.OnUpdate isDone {0}{1} {2}", isNetworkError ? "isNetworkError " : "", request->error,
                          FileUrl);
    }
}

int64_t WebFileRequest::LongestBody() const
{
    // An announced length can raise the limit but not lower it, and a missing one still leaves a
    // limit.
    if (FileSize == 0) return std::max(request->contentLength, LargestUnannounced);
    return range.empty() ? FileSize : FileSize + LargestUnannounced;  // a multipart body has heads
}

bool WebFileRequest::IsAnswerGood() const
{
    // Whole division accepts each 2xx status: 206, the answer to a range, gives 2, while 404 gives
    // 4.
    return request && request->responseCode / 100 == 2;
}

void WebFileRequest::OnReceiveData()
{
    lastReceiveTime = Time::realtimeSinceStartup();
}

void WebFileRequest::OnDownloadComplete()
{
    if (isComplete) return;
    if (!IsAnswerGood()) {
        GameLog::DevError("WebFileRequest.OnDownloadComplete status {0}", request->responseCode);
        Complete(RequestResult::Error);
    } else if (LengthOf(tempFilePath)) {
        StartCheckFile(tempFilePath);
    } else {
        Complete(RequestResult::ErrorDownload);
    }
}

void WebFileRequest::OnError(RequestResult code)
{
    // Disposing ends the transfer and closes the file, but leaves the reason to `Complete`.
    Dispose();
    Complete(code);
}

void WebFileRequest::Abort()
{
    Log::Write(LogType::Message, "WebFileRequest.Abort " + FilePath);
    if (request) request->Abort();
    Complete(RequestResult::Abort);
}

void WebFileRequest::Dispose()
{
    // Both members are emptied as they are used, so disposing twice is harmless to them. Except
    // for a dynamic patch, the partial file stays for a later request to resume.
    if (request) std::exchange(request, nullptr)->Abort();
    if (handler) std::exchange(handler, nullptr)->Shutdown();
    std::error_code leftBehind;
    if (isDynamicPatch) fs::remove(tempFilePath, leftBehind);  // no other request would resume it
    isComplete = true;
}

void WebFileRequest::StartCheckFile(const std::string& path)
{
    const std::optional<int64_t> length = LengthOf(path);
    if (!length) return Complete(RequestResult::ErrorSize);
    // The size is compared first because that needs no reading; only a file that passes is hashed.
    if (!CheckFileSize(*length)) return Reject(path, RequestResult::ErrorSize);
    if (FileMD5.empty()) return Accept(path);

    md5Checker = AsyncMD5Checker::StartCheck(path, FileMD5, isDynamicPatch);
    // Asked at once, in case the check has already ended.
    PollCheck();
}

bool WebFileRequest::CheckFileSize(int64_t length) const
{
    if (FileSize == 0) return true;
    return range.empty() ? length == FileSize : length >= FileSize;  // the parts of a multipart body have headers
}

void WebFileRequest::PollCheck()
{
    if (!md5Checker->IsDone()) return;
    // Emptied before the outcome is handled, since `Reject` may start a new request, which
    // `OnStart` refuses during a check.
    const auto checker = std::exchange(md5Checker, nullptr);
    if (checker->IsEqual())
        Accept(checker->filePath);
    else
        Reject(checker->filePath, RequestResult::ErrorMD5);
}

void WebFileRequest::Accept(const std::string& path)
{
    Complete(RequestResult::Ok);
    // A file that was checked at its final path needs no move.
    if (path == FilePath) return;
    try {
        fs::rename(path, FilePath);  // the check has synced a file that is used at once; else whoever records it does
    } catch (const std::exception& failure) {
        // Takes back the success set above, since the file is not at its final path.
        Result = RequestResult::Error;
        GameLog::DevError("OnCheckFileComplete move file error {0} {1}", path, Log::TextOf(failure));
    }
}

/// Another version of it was published.
void WebFileRequest::ReplaceOldFile()
{
    Attempt([&] {
        CreateRequest(true);
        OnStart();
    });
}

void WebFileRequest::Reject(const std::string& path, RequestResult reason)
{
    // Holds only for the old file at the final path. A rejected new download ends the request, so
    // this can't repeat without end.
    if (isDynamicPatch && path == FilePath) return ReplaceOldFile();
    Complete(reason);
    Utils::DeletePathEx(path);
    // The file at the final path goes as well, so that the next attempt doesn't find it.
    if (!isDynamicPatch && LengthOf(FilePath)) Utils::DeletePathEx(FilePath);
}

void WebFileRequest::Complete(RequestResult result)
{
    Result = result;
    isComplete = true;
}

float WebFileRequest::GetDownloadProgress() const
{
    if (FileSize == 0 || !handler) return 0;
    // The heads make a multipart body longer than `FileSize`, hence the cap.
    return std::min(static_cast<float>(handler->length()) / static_cast<float>(FileSize), 1.0f);
}

int64_t WebFileRequest::GetDownloadSize() const
{
    // The handler has given up its file by the time a download is checked and would report 0, so
    // the full size stands in.
    if (IsCheckingFile() || Result == RequestResult::Ok) return FileSize;
    return handler ? handler->length() : 0;
}

int64_t WebFileRequest::GetDownloadSize(const std::string& path)
{
    const std::optional<int64_t> whole = LengthOf(path);
    // The finished file takes precedence over the partial one; with neither, the size is 0.
    return whole ? *whole : LengthOf(path + TEMP_EXT).value_or(0);
}

}

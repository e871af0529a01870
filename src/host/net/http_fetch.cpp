/*
 * Moves one request forward without blocking on the network. IsReady drains the transfer, hands
 * the bytes to the handler and settles the result. A local file has no transfer, so IsReady is
 * true at once and Finish reads the file. All ways out go through Fail or Complete, which set the
 * result and drop the transfer; a null transfer therefore means that the network part is over.
 */
#include "host/net/http_fetch.h"

#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"

#include <ctime>

namespace host
{

static constexpr std::string_view FilePrefix = "file://";

void HttpFetch::Send()
{
    const bool isLocal = request.url.starts_with(FilePrefix) || request.url.starts_with('/');
    if (!isLocal) transfer = HttpTransport::current()->Start(request);
    // 1500 ms add 1.5 seconds; 0 stands for no deadline.
    deadline = request.timeoutMs > 0 ? Time::realtimeSinceStartup() + request.timeoutMs / 1000.0 : 0;
    Begin();
}

void HttpFetch::Abort()
{
    if (result == Result::InProgress) Fail(Result::ConnectionError, "aborted");
}

float HttpFetch::progress() const
{
    if (result != Result::InProgress) return 1;
    if (!transfer || transfer->length <= 0) return 0;
    // With a handler the bytes have left `data` and are counted in passedOn. Without one they stay
    // in `data`, so the sum fits both cases.
    return static_cast<float>(passedOn + data.size()) / static_cast<float>(transfer->length);
}

std::string HttpFetch::ResponseHeader(std::string_view name) const
{
    for (const HttpHeader& header : responseHeaders) {
        if (NoCase::Equal(header.name, name)) return header.value;
    }
    return {};
}

std::optional<int64_t> HttpFetch::LastModified() const
{
    std::tm date{};
    if (!strptime(ResponseHeader("Last-Modified").c_str(), "%a, %d %b %Y %H:%M:%S GMT", &date)) return std::nullopt;
    // timegm reads the date as UTC, whatever the time zone of the device.
    return Clock::UnixEpoch + timegm(&date) * Clock::TicksPerSecond;
}

bool HttpFetch::IsReady()
{
    if (!transfer) return true;
    const bool isComplete = !transfer->Receive(data);
    // Copied before PassOn, so that the handler can already see the status and the length.
    responseCode = transfer->status;
    contentLength = transfer->length;
    PassOn();
    if (!transfer) return true;  // the handler has ended it

    // The order matters: Receive ends in the same way for failure and completion, so the error
    // comes first. The deadline comes last, so that a complete answer counts even when it is late.
    // The size limit concerns only bytes held here, since a handler has emptied `data`.
    if (!transfer->error.empty())
        Fail(Result::ConnectionError, transfer->error);
    else if (data.size() > request.largestBody)
        Fail(Result::DataProcessingError, "the answer is too large");
    else if (isComplete)
        Complete(transfer->status);
    else if (deadline > 0 && Time::realtimeSinceStartup() >= deadline)
        Fail(Result::ConnectionError, "timed out");
    return !transfer;
}

void HttpFetch::Finish()
{
    if (result != Result::InProgress) return;
    const std::string_view url = request.url;
    ReadLocalFile(std::string(url.starts_with(FilePrefix) ? url.substr(0, url.find('?')).substr(FilePrefix.size()) : url));
}

// The text comes by value because IsReady passes the transfer's own error, which dies with the
// reset.
void HttpFetch::Fail(Result why, std::string text)
{
    result = why;
    error = std::move(text);
    transfer.reset();
}

void HttpFetch::ReadLocalFile(const std::string& path)
{
    try {
        auto file = ReadWholeFile(path);
        if (!file) return Fail(Result::ConnectionError, "no file " + path);
        data = *std::move(file);
        responseCode = 200;
        PassOn();
        if (result == Result::InProgress) Complete(responseCode);
    } catch (const std::exception& failure) {
        Fail(Result::ConnectionError, failure.what());
    }
}

void HttpFetch::PassOn()
{
    const Held<DownloadHandler> taker = handler;  // which may abort this request and let go of it
    if (!taker) return;
    // Moved out first, so the chunks stay valid whatever the handler does to `data`.
    const std::string arrived = std::exchange(data, {});
    passedOn += arrived.size();
    // 2500 bytes with a largest chunk of 1000 arrive as 1000, 1000 and 500. The chunk size must be
    // above 0, or the loop wouldn't advance.
    for (size_t at = 0; at < arrived.size() && result == Result::InProgress; at += taker->largestChunk) {
        bool goesOn = false;
        Log::Guard([&] { goesOn = taker->ReceiveData(std::string_view(arrived).substr(at, taker->largestChunk)); });
        // An abort from inside the handler has set its own result and error, which must not be
        // overwritten.
        if (!goesOn && result == Result::InProgress) Fail(Result::DataProcessingError, "the data was refused");
    }
}

void HttpFetch::Complete(int status)
{
    responseCode = status;
    // The headers have to be taken before the reset below destroys them.
    if (transfer) responseHeaders = std::move(transfer->headers);
    result = status < 400 ? Result::Success : Result::ProtocolError;
    if (result == Result::ProtocolError) error = "status " + std::to_string(status);
    transfer.reset();
    // Comes last, so the handler finds the final result. It is also told of statuses from 400 on,
    // but not of what ends in Fail.
    if (const Held<DownloadHandler> taker = handler) Log::Guard([&] { taker->CompleteContent(); });
}

void HttpFetch::Describe(TypeBuilder<HttpFetch>& t)
{
    t.Name("Host.HttpFetch").Base<AsyncOperation>();
}

static const Registered<HttpFetch> registered;

}

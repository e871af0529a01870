#include "host/net/http_fetch.h"

#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace host
{

static constexpr std::string_view FilePrefix = "file://";

void HttpFetch::Send()
{
    finishesWhenAsked = request.url.starts_with(FilePrefix) || request.url.starts_with('/');
    if (!finishesWhenAsked) transfer = HttpTransport::current()->Start(request);
    deadline = timeout > 0 ? Time::realtimeSinceStartup() + timeout : 0;
    Begin();
}

void HttpFetch::Abort()
{
    if (result == Result::InProgress) Fail("aborted");
}

float HttpFetch::progress() const
{
    if (result != Result::InProgress) return 1;
    if (!transfer || transfer->length <= 0) return 0;
    return static_cast<float>(data.size()) / static_cast<float>(transfer->length);
}

bool HttpFetch::IsReady()
{
    if (!transfer) return true;
    if (!transfer->Receive(data)) return true;
    if (deadline > 0 && Time::realtimeSinceStartup() >= deadline) Fail("timed out");
    return !transfer;
}

void HttpFetch::Finish()
{
    if (result != Result::InProgress) return;
    if (!transfer) {
        const std::string_view url = request.url;
        return ReadLocalFile(std::string(url.starts_with(FilePrefix) ? url.substr(FilePrefix.size()) : url));
    }
    if (!transfer->error.empty()) return Fail(transfer->error);

    responseCode = transfer->status;
    result = responseCode < 400 ? Result::Success : Result::ProtocolError;
    if (result == Result::ProtocolError) error = "status " + std::to_string(responseCode);
    transfer.reset();
}

void HttpFetch::Fail(std::string text)
{
    result = Result::ConnectionError;
    error = std::move(text);
    transfer.reset();
}

void HttpFetch::ReadLocalFile(const std::string& path)
{
    try {
        auto file = ReadWholeFile(path);
        if (!file) return Fail("no file " + path);
        data = *std::move(file);
        responseCode = 200;
        result = Result::Success;
    } catch (const std::exception& failure) {
        Fail(failure.what());
    }
}

void HttpFetch::Describe(TypeBuilder<HttpFetch>& t)
{
    t.Name("Host.HttpFetch").Base<AsyncOperation>();
}

static const Registered<HttpFetch> registered;

}

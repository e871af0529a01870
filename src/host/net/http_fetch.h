#pragma once

#include "host/net/http_transport.h"
#include "host/scene/async_operation.h"

#include <optional>

namespace host
{

/// Takes the body of an answer as it arrives. Both calls come on the main thread, from inside a frame.
class DownloadHandler : public Shared
{
public:
    explicit DownloadHandler(size_t largestChunk) : largestChunk(largestChunk) {}

    virtual bool ReceiveData(std::string_view chunk) = 0;  // false stops the transfer
    virtual void CompleteContent() {}                      // the result is known, and nobody else has been told yet

    const size_t largestChunk;
};

/// A request that the frames drive. Addresses are http, https, file (whose query is ignored) or the plain path of a file.
///     const auto fetch = Make<HttpFetch>(url);
///     fetch->Send();
///     co_await fetch;
class HttpFetch : public AsyncOperation
{
public:
    enum class Result : uint8_t {
        InProgress,
        Success,
        ConnectionError,
        ProtocolError,       // a status from 400 on
        DataProcessingError  // the handler stopped it
    };

    explicit HttpFetch(std::string_view url) { request.url = url; }

    HttpRequest request;            // as it is when sent
    Held<DownloadHandler> handler;  // instead of `data`

    void Send();
    void Abort();

    float progress() const override;  // of the answer

    Result result = Result::InProgress;
    std::string error;  // empty on success
    std::string data;

    // Known from the first byte of the body on.
    int responseCode = 0;
    int64_t contentLength = -1;  // as the server tells it

    // Of a complete answer.
    std::string ResponseHeader(std::string_view name) const;  // empty when it is missing
    std::optional<int64_t> LastModified() const;              // UTC in the ticks of `Clock`, when the server tells it

    static void Describe(TypeBuilder<HttpFetch>& t);

protected:
    bool IsReady() override;
    void Finish() override;

private:
    void Fail(Result why, std::string text);
    void ReadLocalFile(const std::string& path);
    void PassOn();  // what has arrived, to the handler
    void Complete(int status);

    std::unique_ptr<HttpTransfer> transfer;
    std::vector<HttpHeader> responseHeaders;
    size_t passedOn = 0;  // bytes
    double deadline = 0;
};

}

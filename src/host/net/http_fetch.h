#pragma once

#include "host/net/http_transport.h"
#include "host/scene/async_operation.h"

namespace host
{

/// A request that the frames drive. Addresses are http, https, file or the plain path of a file.
///     const auto fetch = Make<HttpFetch>(url);
///     fetch->Send();
///     co_await fetch;
class HttpFetch : public AsyncOperation
{
public:
    enum class Result : uint8_t { InProgress, Success, ConnectionError, ProtocolError };  // the last: a status from 400 on

    explicit HttpFetch(std::string_view url) { request.url = url; }

    HttpRequest request;  // as it is when sent
    int timeout = 0;      // seconds, 0 for none

    void Send();
    void Abort();

    float progress() const override;  // of the answer

    Result result = Result::InProgress;
    int responseCode = 0;
    std::string error;  // empty on success
    std::string data;

    static void Describe(TypeBuilder<HttpFetch>& t);

protected:
    bool IsReady() override;
    void Finish() override;

private:
    void Fail(std::string text);
    void ReadLocalFile(const std::string& path);

    std::unique_ptr<HttpTransfer> transfer;
    double deadline = 0;
};

}

#include "net/http_helper.h"

#include "host/net/http_client.h"
#include "host/net/http_fetch.h"
#include "host/scene/time.h"

namespace Draxen::Common
{

static constexpr int64_t FileTimeEpoch = 504'911'232'000'000'000;  // 1601-01-01 in the ticks of `Clock`

Routine ClientHttp::DoRequest()
{
    const auto fetch = Make<HttpFetch>(url);
    fetch->request.headers = headers;
    if (!userAgent.empty()) fetch->request.SetHeader("User-Agent", userAgent);
    fetch->Send();
    co_await fetch;
    error = std::move(fetch->error);
    bytes = std::move(fetch->data);
}

Routine HTTPHeadRequest::DoRequest()
{
    struct Work {
        HttpResponse response;
        std::optional<std::string> error;
        std::atomic<bool> isDone = false;  // publishes the other two
    };
    const auto work = std::make_shared<Work>();
    isResponseCompleted = false;
    HttpClient::Start({.method = "HEAD", .url = url}, [work](const HttpResponse& response, const HttpError* failure) {
        work->response = response;
        if (failure) work->error = failure->what();
        work->isDone = true;
    });
    while (!work->isDone) co_await NextFrame{};

    if (work->error) {
        error = *work->error;
    } else if (work->response.status == 200) {
        lastModifiedUtcTime = work->response.LastModified().value_or(Clock::UtcNow()) - FileTimeEpoch;
        contentLength = work->response.length;
    }
    isResponseCompleted = true;
}

Routine HTTPHelper::DownloadImage(std::string url, Downloaded onDownloadFinishCallback)
{
    if (url.empty()) co_return;
    const auto http = Make<ClientHttp>(url);
    co_await http->DoRequest();
    if (http->error.empty())
        onDownloadFinishCallback(true, http->bytes);
    else
        onDownloadFinishCallback(false, {});
}

}

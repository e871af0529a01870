/*
 * Runs single requests as coroutines that send a fetch, wait for it and copy the outcome into
 * their object. That object must outlive its routine, and its results count only once the routine
 * has ended.
 */
#include "net/http_helper.h"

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
    isResponseCompleted = false;
    const auto head = Make<HttpFetch>(url);
    head->request.method = "HEAD";
    head->Send();
    co_await head;
    error = std::move(head->error);
    if (head->responseCode == 200) {
        // A server that names no date makes the resource count as changed just now. The
        // subtraction moves the zero point, so the first moment of 1601 becomes 0.
        lastModifiedUtcTime = head->LastModified().value_or(Clock::UtcNow()) - FileTimeEpoch;
        contentLength = head->contentLength;
    }
    // Set after failures too, so `error` has to be checked as well.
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

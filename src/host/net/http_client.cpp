/*
 * Runs a request to its end on the calling thread: a loop waits on the transfer, drains it into
 * the body and checks for abort, size and time. Failures and statuses from 400 on leave as
 * HttpError. The asynchronous form runs the same loop on a worker and shares an HttpCall with the
 * caller, whose atomics carry the abort flag in and the percentages out.
 */
#include "host/net/http_client.h"

#include "host/jobs/workers.h"

#include <chrono>

namespace host
{

namespace
{

constexpr std::pair<int, const char*> StatusNames[] = {
    {100, "Continue"},
    {101, "SwitchingProtocols"},
    {200, "OK"},
    {201, "Created"},
    {202, "Accepted"},
    {203, "NonAuthoritativeInformation"},
    {204, "NoContent"},
    {205, "ResetContent"},
    {206, "PartialContent"},
    {300, "MultipleChoices"},
    {301, "MovedPermanently"},
    {302, "Found"},
    {303, "SeeOther"},
    {304, "NotModified"},
    {305, "UseProxy"},
    {306, "Unused"},
    {307, "TemporaryRedirect"},
    {400, "BadRequest"},
    {401, "Unauthorized"},
    {402, "PaymentRequired"},
    {403, "Forbidden"},
    {404, "NotFound"},
    {405, "MethodNotAllowed"},
    {406, "NotAcceptable"},
    {407, "ProxyAuthenticationRequired"},
    {408, "RequestTimeout"},
    {409, "Conflict"},
    {410, "Gone"},
    {411, "LengthRequired"},
    {412, "PreconditionFailed"},
    {413, "RequestEntityTooLarge"},
    {414, "RequestUriTooLong"},
    {415, "UnsupportedMediaType"},
    {416, "RequestedRangeNotSatisfiable"},
    {417, "ExpectationFailed"},
    {426, "UpgradeRequired"},
    {500, "InternalServerError"},
    {501, "NotImplemented"},
    {502, "BadGateway"},
    {503, "ServiceUnavailable"},
    {504, "GatewayTimeout"},
    {505, "HttpVersionNotSupported"},
};

// 50 of 200 gives 25. An unknown length (-1) or an empty body gives 0, and more bytes than
// announced stay at 100.
int Percent(int64_t part, int64_t whole)
{
    return whole > 0 ? static_cast<int>(std::min<int64_t>(part * 100 / whole, 100)) : 0;
}

}

HttpResponse HttpClient::Send(const HttpRequest& request)
{
    HttpCall call;
    return Send(request, call, false);
}

HttpResponse HttpClient::Send(const HttpRequest& request, HttpCall& call, bool waitsForBeginning)
{
    using Watch = std::chrono::steady_clock;
    const std::chrono::milliseconds timeout(request.timeoutMs);
    // Without a time-out the limit is the end of the clock, so the comparison below never strikes.
    const auto inTime = [=] { return timeout.count() > 0 ? Watch::now() + timeout : Watch::time_point::max(); };
    auto latest = inTime();
    HttpResponse response;
    const auto transfer = HttpTransport::current()->Start(request);
    for (bool goesOn = true; goesOn;) {
        // Looked at once per pass, which is soon enough because Wait returns after a moment at
        // most. Throwing destroys the transfer and so ends it.
        if (call.isAborted || Workers::isClosing()) throw HttpError("Aborted.");
        transfer->Wait();
        goesOn = transfer->Receive(response.body);
        if (response.body.size() > request.largestBody) throw HttpError("the answer is too large");
        // This must precede the update of uploaded_: it still sees the previous pass, so the pass
        // that reaches 100 restarts the clock one last time. From then on the time-out measures
        // the wait for the answer.
        if (waitsForBeginning && call.uploaded_ < 100 && transfer->sent > 0) latest = inTime();  // of the answer
        call.uploaded_ = Percent(transfer->sent, static_cast<int64_t>(request.body.size()));
        call.downloaded_ = Percent(static_cast<int64_t>(response.body.size()), transfer->length);
        const bool isAwaited = !waitsForBeginning || transfer->status == 0;
        // goesOn keeps an answer that is complete but late from being thrown away.
        if (goesOn && isAwaited && Watch::now() >= latest) throw HttpError("timed out", {}, true);
    }
    if (!transfer->error.empty()) throw HttpError(transfer->error, {}, transfer->timedOut);

    response.status = transfer->status;
    if (response.status >= 400) {
        const std::string text = "status " + std::to_string(response.status);
        throw HttpError(text, std::move(response));
    }
    return response;
}

std::shared_ptr<HttpCall> HttpClient::Start(HttpRequest request, Finished finished)
{
    const auto call = std::make_shared<HttpCall>();
    // The job holds its own reference to the call, so the caller may drop the handle.
    Workers::RunWaiting([call, request = std::move(request), finished = std::move(finished)] {
        HttpResponse response;
        try {
            response = Send(request, *call, true);
        } catch (const HttpError& error) {
            // The error lives only as long as this call, so the receiver must copy what it wants
            // to keep.
            return finished(error.response, &error);
        }
        // Outside the try block, so that an HttpError thrown by the callback can't make it run a
        // second time.
        finished(response, nullptr);
    });
    return call;
}

std::string HttpClient::StatusName(int status)
{
    // 404 gives "NotFound", while 418 isn't in the table and gives "418".
    const auto found =
        std::find_if(std::begin(StatusNames), std::end(StatusNames), [=](auto& name) { return name.first == status; });
    return found != std::end(StatusNames) ? found->second : std::to_string(status);
}

}

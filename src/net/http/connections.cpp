/*
 * Carries out HTTP requests in three ways: through a blocking client on the main thread or a
 * worker, through a fetch that a coroutine awaits, and as a file transfer on a worker. `Connect`
 * starts the work, and the outcome goes into `webResult` before `HandleonRequestFinished` calls
 * `onRequestFinished`. That callback must be set before `Connect`, because a synchronous or
 * refused request can finish inside it. Workers never touch a connection: they post their answer
 * to the main thread, where `OnAnswer` takes it.
 */
#include "net/http/connections.h"

#include "app/app_facade.h"
#include "app/boot/root.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "host/jobs/main_thread.h"
#include "host/net/http_fetch.h"
#include "host/net/url.h"
#include "host/scene/application.h"
#include "update/version_interface.h"

namespace DraXen::Http
{

namespace
{

constexpr int StatusOk = 200;
constexpr int RedirectLimit = 3;
constexpr int SyncTimeout = 3000;  // milliseconds, whatever the caller asks for: the game stands still meanwhile

bool IsHttp(const HttpRequest& request)
{
    const std::string scheme = Url(request.url).scheme;
    return scheme == "http" || scheme == "https";
}

/// Why the client won't send this request, if it won't.
std::optional<std::string> Refusal(const HttpRequest& request)
{
    if (!IsHttp(request)) return "the address is no web address";
    for (const auto& [name, value] : request.headers) {
        // A line break in a value would begin another header line, and a colon in a name would
        // move the point where the value starts.
        if (name.empty() || name.find_first_of(": \r\n") != name.npos || value.find_first_of("\r\n") != value.npos)
            return "a header has invalid characters";
    }
    return std::nullopt;
}

}

// The address is copied before `given` is moved from, which holds because `url` is declared ahead
// of `request` in the class.
ConnectionBase::ConnectionBase(HttpRequest given, bool isSync) : isSync(isSync), url(given.url), request(std::move(given))
{
    request.url = Url(url).text;
}

void ConnectionBase::BreakConnect()
{
    Abort();
    // A finished connection keeps the message it ended with. For others this text also keeps `Log`
    // silent, as breaking off is no failure worth a line.
    if (!isFinished) webResult->errorMessage = ABORTED_MESSAGE;
    HandleonRequestFinished(false);
}

void ConnectionBase::Abort()
{
    if (call) call->Abort();
}

void ConnectionBase::HandleonRequestFinished(bool isSuccess)
{
    // The flag is set before the callback runs, so a callback that breaks the connection off finds
    // it finished and doesn't start a second round.
    if (std::exchange(isFinished, true)) return;
    webResult->url = url;
    webResult->isSuccess = isSuccess;
    onRequestFinished();
}

void ConnectionBase::SendOnWorker()
{
    // The job owns a copy of the answer and only a weak pointer to the connection. Locking it on
    // the main thread alone means that a worker can't end up destroying the connection.
    call = HttpClient::Start(request, [weak = weak_from_this()](const HttpResponse& response, const HttpError* error) {
        Answer answer{response};
        if (error) {
            answer.error = error->what();
            answer.timedOut = error->timedOut;
        }
        MainThread::Post([weak, answer = std::move(answer)]() mutable {
            if (const auto self = weak.lock(); self && !self->isFinished) self->OnAnswer(answer);
        });
    });
}

// Allows one more try. The first failure raises the count from 0 to 1 and connects again; the
// second finds 1 and finishes, with the message of the last try. The old message is cleared first,
// or a retry that succeeds would still carry it.
void ConnectionBase::ReConnect()
{
    if (retryTimes >= maxRetryTimes) return HandleonRequestFinished(false);
    ++retryTimes;
    webResult->errorMessage.reset();
    Connect();
}

void ConnectionBase::Log() const
{
    if (webResult->errorMessage != ABORTED_MESSAGE)
        GameLog::DevError("HTTP EXCEPTION:{0}:{1}", Url::WithoutQuery(url), webResult->errorMessage.value_or(""));
}

HttpConnection::HttpConnection(HttpRequest given, bool isSync, bool keepAlive) : ConnectionBase(std::move(given), isSync)
{
    request.redirectLimit = RedirectLimit;
    request.SetHeader("User-Agent", GetUserAgent());
    if (!keepAlive) request.SetHeader("Connection", "close");
    if (isSync) request.timeoutMs = SyncTimeout;
}

std::string HttpConnection::GetUserAgent()
{
    using Draxen::Update::VersionInterface;
    const auto& root = Draxen::GameState::Root::Instance();
    return Format("zvk/{0} {1} ({2}; {3}; {4})", VersionInterface::GetVersion(VersionInterface::VersionType::ResBaseVersion),
                  Application::engine, Application::platform, root.CachedDeviceModel, root.CachedOperatingSystem);
}

void HttpConnection::Connect()
{
    if (const auto refusal = Refusal(request)) {
        webResult->errorMessage = refusal;
        if (!isSync) {
            if (!IsHttp(request)) GameLog::Error("{0}webRequest is nil", Url::WithoutQuery(url));
            Log();
        }
        return ReConnect();
    }
    if (isSync)
        SyncConnect();
    else
        SendOnWorker();
}

void HttpConnection::SyncConnect()
{
    HttpResponse response;
    try {
        response = HttpClient::Send(request);
    } catch (const HttpError& error) {
        // An error without a response has status 0, which must not replace the code in the result.
        if (error.response.status) webResult->httpStatusCode = error.response.status;
        webResult->errorMessage = error.what();
        return ReConnect();
    }
    webResult->json = std::move(response.body);
    webResult->httpStatusCode = response.status;
    // Only 200 is a success, so even a 204 ends as a failure. Such an answer isn't tried again, as
    // the server has spoken; only a thrown error leads to `ReConnect`.
    if (response.status != StatusOk) webResult->errorMessage = HttpClient::StatusName(response.status);
    HandleonRequestFinished(response.status == StatusOk);
}

void HttpConnection::OnAnswer(Answer& answer)
{
    if (answer.error) {
        webResult->errorMessage = answer.timedOut ? "The request was canceled." : *answer.error;
        Log();
    }
    const int status = answer.response.status;
    if (!status) {
        // Without a status, a request is repeated if it timed out or its body didn't get out
        // whole. A body cut off at 60 is sent again; one that reached 100 may have been acted on,
        // so a plain connection error then ends the request.
        const bool failedWhileSending = !request.body.empty() && call->uploaded() < 100;
        return answer.timedOut || failedWhileSending ? ReConnect() : HandleonRequestFinished(false);
    }
    webResult->httpStatusCode = status;
    if (status == StatusOk) {
        webResult->json = std::move(answer.response.body);
    } else {
        webResult->errorMessage = HttpClient::StatusName(status);
        Log();
    }
    HandleonRequestFinished(status == StatusOk);
}

EngineHttpConnection::~EngineHttpConnection()
{
    // Virtual calls in a destructor reach no further than this class, and the qualified name makes
    // that plain.
    EngineHttpConnection::Abort();
}

void EngineHttpConnection::Connect()
{
    if (!AppFacade::coroutineManager) return;  // the task expires
    webRequest = Make<HttpFetch>(request.url);
    webRequest->request = request;
    webRequest->request.redirectLimit = RedirectLimit;
    webRequest->request.timeoutMs *= 1000;  // the engine counts the same number in whole seconds
    AppFacade::coroutineManager->BeginCoroutine(Await(weak_from_this(), webRequest));
}

// Static, with its arguments by value, because the coroutine's frame can outlive the connection. A
// member coroutine would keep a bare `this`, which may dangle after the wait.
Routine EngineHttpConnection::Await(std::weak_ptr<ConnectionBase> connection, Held<HttpFetch> webRequest)
{
    webRequest->Send();
    co_await webRequest;
    const auto self = connection.lock();
    if (!self || self->finished()) co_return;

    using enum HttpFetch::Result;
    const bool failed = webRequest->result == ConnectionError || webRequest->result == ProtocolError;
    self->webResult->httpStatusCode = webRequest->responseCode;
    if (failed)
        self->webResult->errorMessage = webRequest->error;
    else
        self->webResult->json = std::move(webRequest->data);
    self->HandleonRequestFinished(!failed);
}

void EngineHttpConnection::Abort()
{
    if (webRequest) webRequest->Abort();
}

FileConnection::~FileConnection()
{
    if (!IsUpload()) ConnectionBase::Abort();  // nobody would take the rest, which may have no end
}

void FileConnection::Connect()
{
    const auto refusal = Refusal(request);
    if (!refusal) return SendOnWorker();
    webResult->errorMessage = Format("{0} Exception :{1}", IsUpload() ? "AsyncUploadData" : "AsyncDownloadData", *refusal);
    // The second try meets the same refusal and so ends the request. Errors from the transfer
    // itself go to `OnAnswer`, which doesn't retry.
    ReConnect();
}

int FileConnection::Progress() const
{
    if (!call) return 0;
    return IsUpload() ? call->uploaded() : call->downloaded();
}

void FileConnection::OnAnswer(Answer& answer)
{
    std::string& body = answer.response.body;
    if (answer.error) {
        // What the server wrote about the error is preferred to the client's own message.
        webResult->errorMessage = body.empty() ? *answer.error : body;
        webResult->httpStatusCode = answer.response.status;
        Log();
    } else {
        // Copied before the move below. An upload's reply is thus found in both fields, a
        // download's bytes in `result` alone.
        if (IsUpload() && !body.empty()) webResult->json = body;
        webResult->result = std::move(body);
    }
    HandleonRequestFinished(!answer.error);
}

}

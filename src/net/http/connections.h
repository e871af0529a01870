#pragma once

#include "host/net/http_client.h"
#include "host/scene/routine.h"
#include "net/web_result_base.h"

namespace DraXen::Http
{

/// Performs one request for one task and fills its result. It lives on the main thread; workers only know it by a weak pointer,
/// so an answer that comes after the connection has finished or gone is dropped.
class ConnectionBase : public std::enable_shared_from_this<ConnectionBase>
{
public:
    static constexpr char ABORTED_MESSAGE[] = "Aborted.";

    /// Throws `std::invalid_argument` for a text that is no address.
    ConnectionBase(HttpRequest request, bool isSync);
    virtual ~ConnectionBase() = default;

    const Held<WebResultBase> webResult = Make<WebResultBase>();
    const bool isSync;  // its result is delivered as soon as it is known
    Callback<void()> onRequestFinished;

    virtual void Connect() = 0;
    virtual int Progress() const { return 0; }
    bool finished() const { return isFinished; }
    void BreakConnect();
    void HandleonRequestFinished(bool isSuccess);  // only the first call counts

protected:
    /// An answer as it crosses from a worker to the main thread.
    struct Answer {
        HttpResponse response;  // status 0 for none
        std::optional<std::string> error;
        bool timedOut = false;
    };

    virtual void Abort();
    virtual void OnAnswer(Answer& answer) {}
    void SendOnWorker();
    void ReConnect();
    void Log() const;

    const std::string url;  // as the caller wrote it
    HttpRequest request;
    std::shared_ptr<HttpCall> call;

private:
    static constexpr int maxRetryTimes = 1;

    int retryTimes = 0;
    bool isFinished = false;
};

/// A request through the blocking client, on the main thread or on a worker. Its time-out counts milliseconds.
class HttpConnection : public ConnectionBase
{
public:
    HttpConnection(HttpRequest request, bool isSync, bool keepAlive);

    void Connect() override;
    static std::string GetUserAgent();

private:
    void SyncConnect();
    void OnAnswer(Answer& answer) override;
};

/// A request that the frames drive, without a retry. Its time-out counts seconds.
class EngineHttpConnection : public ConnectionBase
{
public:
    using ConnectionBase::ConnectionBase;
    ~EngineHttpConnection() override;

    void Connect() override;

private:
    static Routine Await(std::weak_ptr<ConnectionBase> connection, Held<HttpFetch> webRequest);
    void Abort() override;

    Held<HttpFetch> webRequest;
};

/// A download (GET) or an upload (any other method) of bytes, on a worker.
class FileConnection : public ConnectionBase
{
public:
    explicit FileConnection(HttpRequest request) : ConnectionBase(std::move(request), false) {}
    ~FileConnection() override;

    void Connect() override;
    int Progress() const override;

private:
    bool IsUpload() const { return request.method != "GET"; }
    void OnAnswer(Answer& answer) override;
};

}

#pragma once

#include "host/net/http_transport.h"

#include <atomic>
#include <functional>
#include <stdexcept>

namespace host
{

struct HttpResponse {
    int status = 0;
    std::string body;
};

/// No answer, or one with a status from 400 on.
struct HttpError : std::runtime_error {
    HttpError(const std::string& text, HttpResponse response = {}, bool timedOut = false)
        : std::runtime_error(text), response(std::move(response)), timedOut(timedOut)
    {}
    HttpResponse response;  // status 0 for none
    bool timedOut;
};

/// A request that a worker makes. Releasing this handle doesn't end it.
class HttpCall
{
public:
    void Abort() { isAborted = true; }  // ends it with the error "Aborted."

    int uploaded() const { return uploaded_; }  // per cent
    int downloaded() const { return downloaded_; }

private:
    friend class HttpClient;
    std::atomic<bool> isAborted = false;
    std::atomic<int> uploaded_ = 0, downloaded_ = 0;
};

/// Requests outside the frames.
class HttpClient
{
public:
    static HttpResponse Send(const HttpRequest& request);  // blocks; throws `HttpError`

    /// The result comes on the worker's thread, with the error if there was one. The request's time-out counts until the
    /// answer begins.
    using Finished = std::function<void(const HttpResponse&, const HttpError*)>;
    static std::shared_ptr<HttpCall> Start(HttpRequest request, Finished finished);

    static std::string StatusName(int status);  // "NotFound"; the number when it has none

private:
    static HttpResponse Send(const HttpRequest& request, HttpCall& call, bool waitsForBeginning);
};

}

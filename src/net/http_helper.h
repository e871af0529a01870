#pragma once

#include "core/names.h"
#include "host/net/http_transport.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"

// Single requests for routines, outside the queues of `HttpManager`.

namespace Draxen::Common
{

/// One GET.
class ClientHttp : public Shared
{
public:
    explicit ClientHttp(std::string url, std::string userAgent = {}) : url(std::move(url)), userAgent(std::move(userAgent)) {}

    std::string url, userAgent;
    std::vector<HttpHeader> headers;

    Routine DoRequest();

    // Once the routine has ended.
    std::string error;  // empty on success
    std::string bytes;
};

/// Asks a server for the size and the age of a resource.
class HTTPHeadRequest : public Shared
{
public:
    explicit HTTPHeadRequest(std::string url) : url(std::move(url)) {}

    std::string url;

    Routine DoRequest();

    bool isResponseCompleted = false;
    std::string error;                // empty on success
    int64_t lastModifiedUtcTime = 0;  // in 100 ns since 1601; this and the length stay unless the status is 200
    int64_t contentLength = 0;
};

class HTTPHelper
{
public:
    using Downloaded = Callback<void(bool success, const std::string& bytes)>;

    /// An empty address ends the routine without a callback.
    static Routine DownloadImage(std::string url, Downloaded onDownloadFinishCallback);
};

}

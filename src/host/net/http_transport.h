#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

struct HttpHeader {
    std::string name, value;
};

struct HttpRequest {
    std::string method = "GET";
    std::string url;
    std::vector<HttpHeader> headers;
    std::string body;
    int64_t timeoutMs = 0;  // 0 for none; whoever waits for the answer counts it
    int redirectLimit = 32;
    size_t largestBody = 256 << 20;  // of an answer that is held in memory
    bool usesProxy = true;           // the system's, where it has one

    // Names of headers have no case.
    HttpHeader* FindHeader(std::string_view name);
    void SetHeader(std::string_view name, std::string_view value);
};

/// One request on its way to a server and back. Letting go of it ends the transfer.
class HttpTransfer
{
public:
    virtual ~HttpTransfer() = default;

    /// Appends what has arrived. False once the answer is complete or has failed.
    virtual bool Receive(std::string& bytes) = 0;
    virtual void Wait() = 0;  // until there is something to receive, but no more than a moment

    // as of the latest `Receive`
    int64_t sent = 0;  // bytes of the request's body
    int status = 0;    // this and the next two are known from the first byte on
    std::vector<HttpHeader> headers;
    int64_t length = -1;  // of the body, when the server tells it
    std::string error;    // why there is no answer
    bool timedOut = false;
};

/// What carries requests to servers: the real network, or a scripted one.
class HttpTransport
{
public:
    virtual ~HttpTransport() = default;
    virtual std::unique_ptr<HttpTransfer> Start(const HttpRequest& request) = 0;  // from any thread

    static void Use(std::shared_ptr<HttpTransport> transport);
    static std::shared_ptr<HttpTransport> current();
};

}

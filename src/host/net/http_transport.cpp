#include "host/net/http_transport.h"

#include "host/net/scripted_transport.h"

#include <algorithm>
#include <mutex>

namespace host
{

namespace
{

std::mutex lock;
std::shared_ptr<HttpTransport> inUse;

}

void HttpRequest::SetHeader(std::string_view name, std::string_view value)
{
    const auto found = std::find_if(headers.begin(), headers.end(), [&](const HttpHeader& h) { return h.name == name; });
    if (found != headers.end())
        found->value = value;
    else
        headers.push_back({std::string(name), std::string(value)});
}

void HttpTransport::Use(std::shared_ptr<HttpTransport> transport)
{
    const std::lock_guard guard(lock);
    inUse = std::move(transport);
}

std::shared_ptr<HttpTransport> HttpTransport::current()
{
    const std::lock_guard guard(lock);
    if (!inUse) inUse = std::make_shared<ScriptedTransport>();
    return inUse;
}

}

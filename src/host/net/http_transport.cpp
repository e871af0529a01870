/*
 * Holds the transport that the whole process shares, behind a lock, and edits request headers
 * without regard to case. Until one is set with Use, `current` creates a scripted transport.
 */
#include "host/net/http_transport.h"

#include "host/net/scripted_transport.h"
#include "host/object/no_case.h"

#include <algorithm>
#include <mutex>

namespace host
{

namespace
{

std::mutex lock;
std::shared_ptr<HttpTransport> inUse;

}

// The pointer leads into the vector, so adding a header can invalidate it.
HttpHeader* HttpRequest::FindHeader(std::string_view name)
{
    const auto found = std::ranges::find_if(headers, [&](const HttpHeader& header) { return NoCase::Equal(header.name, name); });
    return found == headers.end() ? nullptr : &*found;
}

void HttpRequest::SetHeader(std::string_view name, std::string_view value)
{
    if (HttpHeader* present = FindHeader(name))
        present->value = value;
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
    // The caller's reference keeps the transport alive even if Use replaces it meanwhile.
    return inUse;
}

}

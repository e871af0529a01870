#pragma once

#include "host/net/http_transport.h"

#include <stdexcept>

namespace host
{

struct HttpResponse {
    int status = 0;
    std::vector<HttpHeader> headers;
    std::string body;
};

/// No answer, or one with a status from 400 on.
struct HttpError : std::runtime_error {
    HttpError(const std::string& text, HttpResponse response = {}) : std::runtime_error(text), response(std::move(response)) {}
    HttpResponse response;  // status 0 for none
};

/// Requests that block, for workers.
class HttpClient
{
public:
    static HttpResponse Send(const HttpRequest& request);  // throws `HttpError`
};

}

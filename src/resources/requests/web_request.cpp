/*
 * Carries one HTTP exchange from its set-up to its answer. The constructors prepare the fetch,
 * which `Post` turns into a POST; `OnStart` sends it, and `OnUpdate` polls until it ends or
 * stalls. `Dispose` gives the fetch up, after which `data` is empty.
 */
#include "resources/requests/web_request.h"

#include "core/text.h"
#include "core/utils.h"
#include "host/net/http_fetch.h"
#include "host/scene/time.h"

namespace Draxen::Load
{

WebRequest::WebRequest(std::string_view url, float waitContinuedTime)
    : _url(url), _waitContinuedTime(waitContinuedTime), _request(Make<HttpFetch>(url))
{}

WebRequest::WebRequest(std::string_view url, std::string_view json, float waitContinuedTime) : WebRequest(url, waitContinuedTime)
{
    Post(std::string(json), "application/json");
}

WebRequest::WebRequest(std::string_view url, const std::vector<FormField>& form, float waitContinuedTime)
    : WebRequest(url, waitContinuedTime)
{
    using DZ::Utils::Utils;
    std::string body;
    for (const FormField& field : form) {
        if (!body.empty()) body += '&';
        // Name and value are encoded apart, so that the `=` and `&` added here remain separators:
        // a=1 and b=2 give `a=1&b=2`.
        body += Utils::UrlEncode(field.name) + '=' + Utils::UrlEncode(field.value);
    }
    Post(std::move(body), "application/x-www-form-urlencoded");
}

void WebRequest::Post(std::string body, std::string_view contentType)
{
    _request->request.method = "POST";
    _request->request.body = std::move(body);
    _request->request.SetHeader("Content-Type", contentType);
}

std::string WebRequest::text() const
{
    return DecodeText(data());
}

std::string WebRequest::data() const
{
    return _request ? _request->data : "";
}

void WebRequest::OnStart()
{
    _state = RequestState::Loading;
    _timer = Time::realtimeSinceStartup();
    if (!_request) return;
    _request->Send();
}

void WebRequest::OnUpdate()
{
    if (_state != RequestState::Loading) return;
    if (!_request) return Fail("Request is null! {0}");
    if (_request->isDone()) {
        error = _request->error;
        _state = error.empty() ? RequestState::Success : RequestState::Error;
        return;
    }
    if (Time::realtimeSinceStartup() - _timer <= _waitContinuedTime) return;

    // The limit is on silence, not on the whole exchange. With a limit of 10, a look after 10 s
    // that finds 500 bytes where 200 were noted begins a new period; one that finds 200 again
    // aborts.
    if (_request->data.size() == _received) {
        _request->Abort();
        return Fail("Request is timeout! {0}");
    }
    _timer = Time::realtimeSinceStartup();
    _received = _request->data.size();
}

void WebRequest::Fail(std::string_view why)
{
    // `why` is a pattern, in which `{0}` is the place of the address.
    error = Format(why, _url);
    _state = RequestState::Error;
}

void WebRequest::Dispose()
{
    if (_request) _request->Abort();
    _request = nullptr;
    // `None` counts as done, so nobody goes on waiting for a dropped request.
    _state = RequestState::None;
}

}

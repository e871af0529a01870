#pragma once

#include "resources/requests/async_request.h"

#include <string>
#include <vector>

namespace Draxen::Load
{

/// One exchange with a server. It may take any time, as long as something arrives in every `waitContinuedTime` seconds.
class WebRequest : public AsyncRequest
{
public:
    enum class RequestState : int { None, NotStart, Loading, Success, Error };
    struct FormField {
        std::string name, value;
    };

    WebRequest(std::string_view url, float waitContinuedTime);                         // GET
    WebRequest(std::string_view url, std::string_view json, float waitContinuedTime);  // POST
    WebRequest(std::string_view url, const std::vector<FormField>& form, float waitContinuedTime);

    RequestState state() const { return _state; }
    bool isDone() const override { return _state != RequestState::NotStart && _state != RequestState::Loading; }
    std::string text() const;
    std::string data() const;
    void Dispose();  // drops the answer, and ends what is under way

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void Post(std::string body, std::string_view contentType);
    void Fail(std::string_view why);

    const std::string _url;
    const float _waitContinuedTime;
    Held<HttpFetch> _request;
    RequestState _state = RequestState::NotStart;
    double _timer = 0;  // when something arrived last, and how far it was then
    size_t _received = 0;
};

}

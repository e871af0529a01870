#pragma once

#include "resources/requests/async_request.h"

namespace Draxen::Load
{

/// Reads a file that came with the application.
class BuildInFileLoader : public AsyncRequest
{
public:
    enum class RequestState { None, NotStart, Loading, Success, Error };

    explicit BuildInFileLoader(std::string_view path) : path(path) {}

    const std::string path;

    RequestState state() const { return _state; }
    bool isDone() const override { return _state != RequestState::NotStart && _state != RequestState::Loading; }
    std::string text() const;  // both are empty before the request was sent
    std::string data() const;
    void Dispose();

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    Held<HttpFetch> fetch;
    RequestState _state = RequestState::NotStart;
};

}

/*
 * Reads the file through an `HttpFetch` of its own: the start sends it, updates wait for its end,
 * and the answer stays readable until `Dispose`.
 */
#include "resources/requests/build_in_file_loader.h"

#include "core/text.h"
#include "host/net/http_fetch.h"

namespace Draxen::Load
{

std::string BuildInFileLoader::text() const
{
    return DecodeText(data());
}

std::string BuildInFileLoader::data() const
{
    return fetch ? fetch->data : "";
}

void BuildInFileLoader::OnStart()
{
    fetch = Make<HttpFetch>(path);
    fetch->Send();
    _state = RequestState::Loading;
}

void BuildInFileLoader::OnUpdate()
{
    if (_state != RequestState::Loading || !fetch->isDone()) return;
    // Success is decided by an empty error text alone.
    error = fetch->error;
    _state = error.empty() ? RequestState::Success : RequestState::Error;
}

void BuildInFileLoader::Dispose()
{
    fetch = nullptr;
    _state = RequestState::None;
}

}

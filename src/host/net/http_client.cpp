#include "host/net/http_client.h"

namespace host
{

HttpResponse HttpClient::Send(const HttpRequest& request)
{
    HttpResponse response;
    const auto transfer = HttpTransport::current()->Start(request);
    do {
        transfer->Wait();
    } while (transfer->Receive(response.body));
    if (!transfer->error.empty()) throw HttpError(transfer->error);

    response.status = transfer->status;
    response.headers = std::move(transfer->headers);
    if (response.status >= 400) {
        const std::string text = "status " + std::to_string(response.status);
        throw HttpError(text, std::move(response));
    }
    return response;
}

}

#pragma once

#include "host/net/http_transport.h"

namespace host
{

/// A form with files, as the body of a request.
class MultipartForm
{
public:
    MultipartForm();

    void Add(std::string_view name, std::string_view text);
    void AddFile(std::string_view name, std::string_view fileName, std::string_view contentType, std::string_view bytes);

    /// Makes the request a POST of this form.
    void PutInto(HttpRequest& request) const;

private:
    void Begin(std::string_view name);

    const std::string boundary;
    std::string body;
};

}

#pragma once

#include "host/maths/mathx.h"
#include "resources/requests/web_request.h"

namespace Draxen::Load
{

/// Reads a file that came with the application, however long that takes.
class BuildInFileLoader : public WebRequest
{
public:
    explicit BuildInFileLoader(std::string_view path) : WebRequest(path, Mathx::Infinity), path(path) {}

    const std::string path;
};

}

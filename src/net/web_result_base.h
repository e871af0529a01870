#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <optional>
#include <string>

namespace DraXen::Http
{

/// The result of a request or a transfer. It is cleared soon after its delivery: a callback copies what it needs.
class WebResultBase : public Shared
{
public:
    bool isSuccess = false;
    std::optional<std::string> json;    // the answer to a request or an upload
    std::optional<std::string> result;  // the answer to a download or an upload
    std::optional<std::string> url;
    int httpStatusCode = 0;  // transfers report only error statuses
    std::optional<std::string> errorMessage;
    int taskId = 0;

    void Clear();

    static void Describe(TypeBuilder<WebResultBase>& t);
};

using ResultCallback = Callback<void(Held<WebResultBase>)>;
using ProgressCallback = Callback<void(int percent)>;

}

#pragma once

#include <stdexcept>
#include <string>

namespace host
{

/// An error that knows on which way a script came to it. The log shows that below the message.
class TracedError : public std::runtime_error
{
public:
    explicit TracedError(const std::string& message, std::string traceback = {})
        : std::runtime_error(message), traceback(std::move(traceback))
    {}

    std::string traceback;
};

}

#pragma once

#include <stdexcept>
#include <string>

namespace Draxen
{

/// An error that a script raised, or a misuse of the virtual machine.
class LuaException : public std::runtime_error
{
public:
    explicit LuaException(const std::string& message, std::string traceback = {})
        : std::runtime_error(message), traceback(std::move(traceback))
    {}
    std::string traceback;
};

}

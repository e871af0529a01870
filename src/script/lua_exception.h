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
    /// For the log.
    LuaException WithTraceback() const { return LuaException(std::string(what()) + "\n" + traceback); }

    std::string traceback;
};

}

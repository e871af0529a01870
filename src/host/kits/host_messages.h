#pragma once

#include <string_view>

namespace host
{

/// Texts from the platform to a named method of a named object.
class HostMessages
{
public:
    /// From any thread. They arrive at the start of the next frame, in order, on the active object of that name.
    static void Post(std::string_view objectName, std::string_view method, std::string_view text);
};

}

#pragma once

#include <string>
#include <string_view>

namespace Draxen
{

/// Writes a file and its folder when the device has room for it. Otherwise it logs an error and returns false; an old file then
/// stays whole.
bool SaveFileToLocal(const std::string& path, std::string_view bytes);

}

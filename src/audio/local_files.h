#pragma once

#include "core/names.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Draxen::Audio
{

std::string_view LastSegment(std::string_view url);  // behind the last slash; all of it without one

/// The path of a file whose name comes from a script or a server. None when the name leads out of the folder, or names no file.
std::optional<std::string> FileBelow(std::string_view folder, std::string_view name);

/// In UTC, as ticks of `Clock`.
struct FileTimes {
    int64_t written, accessed;
};
FileTimes TimesOf(const std::string& path);  // throws `std::system_error`

}

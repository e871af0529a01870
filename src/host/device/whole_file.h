#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host
{

/// None for a missing file. Throws `std::system_error` when the file can't be read.
std::optional<std::string> ReadWholeFile(const std::string& path);

/// Writes beside the file and renames, so that a failure leaves the old content. Throws `std::system_error`.
void ReplaceFile(const std::string& path, std::string_view bytes);

/// Writes inside an ordinary file, which it makes when it is missing. Answers the number of bytes written.
size_t WriteInto(const std::string& path, uint64_t offset, std::string_view bytes);

}

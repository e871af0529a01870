#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Draxen
{

/// Whether the device has room for that many bytes. Otherwise it logs an error.
bool HasRoomFor(const std::string& path, size_t size);

/// Writes a file and its folder when the device has room for it. Otherwise it logs an error and returns false; an old file then
/// stays whole.
bool SaveFileToLocal(const std::string& path, std::string_view bytes);

/// Reads it again; none also for a file that a power cut has left empty.
std::optional<std::string> ReadSavedFile(const std::string& path);

}

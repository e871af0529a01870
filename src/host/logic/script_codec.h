#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace host
{

/// Scripts as they are stored: a mark, then their zlib stream enciphered with AES-128-CBC.
struct ScriptCodec {
    // Key and initialisation vector have 16 characters. None when they haven't, or when the bytes are damaged.
    static std::optional<std::string> Pack(std::string_view plain, std::string_view key, std::string_view iv);
    /// Bytes without the mark are plain text already and come back as they are.
    static std::optional<std::string> Unpack(std::string_view stored, std::string_view key, std::string_view iv);
};

}

#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace host
{

/// The number of a state, parameter or clip: scripts, controllers and baked clips store it. It is the CRC-32 of the name.
/// 0 is no name: "the current state".
constexpr int32_t NameHash(std::string_view name)
{
    constexpr auto table = [] {
        std::array<uint32_t, 256> table{};
        for (uint32_t i = 0; i < 256; ++i) {
            uint32_t entry = i;
            for (int bit = 0; bit < 8; ++bit) entry = entry & 1 ? entry >> 1 ^ 0xEDB88320u : entry >> 1;
            table[i] = entry;
        }
        return table;
    }();
    uint32_t hash = 0xFFFFFFFFu;
    for (const char c : name) hash = table[(hash ^ static_cast<uint8_t>(c)) & 0xFF] ^ hash >> 8;
    hash = ~hash;
    return static_cast<int32_t>(hash == 0 && !name.empty() ? 1 : hash);
}

}

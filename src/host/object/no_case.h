#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <unordered_map>

namespace host
{

/// Compares and hashes texts without regard to the case of ASCII letters, and without building a lower-case copy.
struct NoCase {
    using is_transparent = void;

    static char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c | 0x20) : c; }
    static std::string Lower(std::string_view text)
    {
        std::string lower(text);
        for (char& c : lower) c = Lower(c);
        return lower;
    }

    static bool Equal(std::string_view a, std::string_view b)
    {
        if (a.size() != b.size()) return false;
        size_t i = 0;
        for (uint64_t x, y; i + 8 <= a.size(); i += 8) {
            std::memcpy(&x, a.data() + i, 8);
            std::memcpy(&y, b.data() + i, 8);
            if (x == y) continue;
            if ((x | CaseBits) != (y | CaseBits) || !SameLetters(a.substr(i, 8), b.substr(i, 8))) return false;
        }
        return SameLetters(a.substr(i), b.substr(i));
    }

    // Eight bytes at a time. The bit that tells the cases apart is set in all of them, letters or not.
    static size_t Hash(std::string_view text)
    {
        uint64_t hash = text.size(), word = 0;
        for (; text.size() >= 8; text.remove_prefix(8)) {
            std::memcpy(&word, text.data(), 8);
            hash = Mixed(hash ^ (word | CaseBits));
        }
        word = 0;
        std::memcpy(&word, text.data(), text.size());
        return Mixed(hash ^ (word | CaseBits));
    }

    bool operator()(std::string_view a, std::string_view b) const { return Equal(a, b); }
    size_t operator()(std::string_view text) const { return Hash(text); }

private:
    static constexpr uint64_t CaseBits = 0x2020202020202020;
    static bool SameLetters(std::string_view a, std::string_view b)
    {
        for (size_t i = 0; i < a.size(); ++i) {
            if (a[i] != b[i] && Lower(a[i]) != Lower(b[i])) return false;
        }
        return true;
    }
    static uint64_t Mixed(uint64_t x)
    {
        x *= 0x9E3779B97F4A7C15;
        return x ^ x >> 32;
    }
};

template <class T>
using NoCaseMap = std::unordered_map<std::string, T, NoCase, NoCase>;

}

/*
 * Hashes and compares names for maps in which the case of ASCII letters doesn't count. Both work
 * on words of eight bytes with the case bit set throughout: `Hash` accepts the few extra
 * collisions, while `Equal` looks at the letters again. Texts that are equal must hash alike, so
 * the two can only be changed together.
 */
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

    // Eight bytes at a time; the last eight may overlap those before.
    static bool Equal(std::string_view a, std::string_view b)
    {
        const size_t size = a.size();
        if (size != b.size()) return false;
        if (size < 8) return SameLetters(a.data(), b.data(), size);
        // Of 11 bytes this compares 0 to 7, and the line after the loop 3 to 10.
        for (size_t i = 0; i + 8 < size; i += 8) {
            if (!SameWord(a.data() + i, b.data() + i)) return false;
        }
        return SameWord(a.data() + size - 8, b.data() + size - 8);
    }

    // The bit that tells the cases apart is set in all bytes, letters or not.
    static size_t Hash(std::string_view text)
    {
        const size_t size = text.size();
        uint64_t hash = size, word = 0;
        if (size < 8) {
            for (const char c : text) word = word << 8 | static_cast<uint8_t>(c);
            return Mixed(hash ^ (word | CaseBits));
        }
        for (size_t i = 0; i + 8 < size; i += 8) hash = Mixed(hash ^ (WordAt(text.data() + i) | CaseBits));
        return Mixed(hash ^ (WordAt(text.data() + size - 8) | CaseBits));
    }

    bool operator()(std::string_view a, std::string_view b) const { return Equal(a, b); }
    size_t operator()(std::string_view text) const { return Hash(text); }

private:
    static constexpr uint64_t CaseBits = 0x2020202020202020;
    static uint64_t WordAt(const char* text)
    {
        uint64_t word;
        // The text may start at an address that isn't aligned for a word, so it is copied.
        std::memcpy(&word, text, sizeof word);
        return word;
    }
    static bool SameWord(const char* a, const char* b)
    {
        const uint64_t x = WordAt(a), y = WordAt(b);
        // With the case bit set, [ and { look the same, so a match still needs the letters
        // compared.
        return x == y || ((x | CaseBits) == (y | CaseBits) && SameLetters(a, b, 8));
    }
    static bool SameLetters(const char* a, const char* b, size_t size)
    {
        for (size_t i = 0; i < size; ++i) {
            if (a[i] != b[i] && Lower(a[i]) != Lower(b[i])) return false;
        }
        return true;
    }
    static uint64_t Mixed(uint64_t x)
    {
        x *= 0x9E3779B97F4A7C15;
        // The multiplication carries differences upwards only; this brings them back to the low
        // bits.
        return x ^ x >> 32;
    }
};

// An entry keeps the spelling it was added with: after "Lamp", "LAMP" finds the same one.
template <class T>
using NoCaseMap = std::unordered_map<std::string, T, NoCase, NoCase>;

}

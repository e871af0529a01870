/*
 * Turns numbers and texts into a flat run of bytes and back. The reader holds only a view, which
 * shrinks from the front as `Read` and `ReadString` fetch through `Take`, so values must be read
 * in the order and with the types they were written. The source bytes must outlive the reader and
 * the views it returns.
 */
#pragma once

#include "core/names.h"

#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace host
{

/// Reads little-endian numbers and texts from bytes. Whatever lies beyond their end throws `std::out_of_range`.
class BinaryReader
{
public:
    explicit BinaryReader(std::string_view bytes) : rest(bytes) {}

    size_t remaining() const { return rest.size(); }

    template <class T>
        requires std::is_arithmetic_v<T>
    T Read()
    {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        return value;
    }
    std::string_view Take(size_t length)
    {
        // Tested before anything moves, so a failed call leaves the position as it was.
        if (length > rest.size()) throw std::out_of_range("the data ends early");
        const std::string_view bytes = rest.substr(0, length);
        rest.remove_prefix(length);
        return bytes;
    }
    /// A text after its length in bytes, which is written seven bits at a time.
    std::string_view ReadString()
    {
        uint32_t length = 0;
        for (int shift = 0;; shift += 7) {
            const auto byte = Read<uint8_t>();
            // The fifth byte has shift 28; a sixth would go past the 32 bits of `length`.
            if (shift > 28) throw std::out_of_range("a text's length is broken");
            length |= static_cast<uint32_t>(byte & 0x7F) << shift;
            if (byte < 0x80) return Take(length);
        }
    }

private:
    std::string_view rest;
};

/// Writes what `BinaryReader` reads.
class BinaryWriter
{
public:
    std::string bytes;

    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value)
    {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void Write(std::string_view raw) { bytes += raw; }
    void WriteString(std::string_view text)
    {
        auto length = static_cast<uint32_t>(text.size());
        // The high bit says that more follows: 300 becomes AC 02, read back as 44 + (2 << 7).
        for (; length >= 0x80; length >>= 7) bytes += static_cast<char>(length | 0x80);
        bytes += static_cast<char>(length);
        bytes += text;
    }
};

}

#pragma once

#include "core/binary.h"

#include <bit>
#include <string>
#include <vector>

namespace host
{

/// Reads a MessagePack document value by value. One of another kind throws `std::invalid_argument`, an early end
/// `std::out_of_range`.
class MessagePackReader
{
public:
    explicit MessagePackReader(std::string_view document) : bytes(document) {}

    enum class Kind : uint8_t { None, Bool, Integer, LongInteger, Number, Text, Bytes, Extension, List, Map };

    Kind Next() const;  // of the value that comes next
    int64_t Integer();
    int32_t ShortInteger();  // written with at most 32 bits, which are taken as signed ones
    float Number();          // no integer
    std::string_view Text();
    std::string_view Bytes();
    uint32_t List();  // its length; the values follow
    uint32_t Map();   // how many pairs of a key and a value follow
    void Skip();      // the next value with all that it holds

private:
    struct Head {
        Kind kind;
        uint64_t value;  // an integer, the bits of a double, or the length of what follows
    };

    Head ReadHead();
    uint64_t Read(Kind kind);
    uint32_t ReadCount(Kind kind);
    uint64_t BigEndian(int length);

    BinaryReader bytes;
};

/// Writes what `MessagePackReader` reads, each value in its 32-bit form.
class MessagePackWriter
{
public:
    std::string bytes;

    void Map(size_t count) { Head(0xDF, count); }   // as many pairs of a key and a value follow
    void List(size_t count) { Head(0xDD, count); }  // as many values follow
    void Write(int value) { Head(0xD2, static_cast<uint32_t>(value)); }
    void Write(float value) { Head(0xCA, std::bit_cast<uint32_t>(value)); }
    void Write(std::string_view text)
    {
        Head(0xDB, text.size());
        bytes += text;
    }
    template <class T>
    void Write(const std::vector<T>& items)
    {
        List(items.size());
        for (const T& item : items) Write(item);
    }

private:
    void Head(int kind, size_t number)
    {
        bytes += static_cast<char>(kind);
        for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    }
};

}

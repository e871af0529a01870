#pragma once

#include "core/binary.h"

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

}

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

    int64_t Integer();
    std::string_view Text();
    uint32_t List();  // its length; the values follow
    uint32_t Map();   // how many pairs of a key and a value follow
    void Skip();      // the next value with all that it holds

private:
    enum class Kind : uint8_t { None, Bool, Integer, Number, Text, Bytes, Extension, List, Map };
    struct Head {
        Kind kind;
        uint64_t value;  // a number's bits, or the length of what follows
    };

    Head ReadHead();
    uint64_t Read(Kind kind);
    uint64_t BigEndian(int length);

    BinaryReader bytes;
};

}

/*
 * Decodes MessagePack in two steps: ReadHead consumes the leading byte and any number or length
 * after it, then the typed methods check the kind and take the content that the head announced.
 * All of them advance the same byte reader, so values come strictly in document order. Lists and
 * maps yield just a count, and the caller must then read or Skip that many values or pairs.
 */
#include "core/message_pack.h"

namespace host
{

uint64_t MessagePackReader::BigEndian(int length)
{
    uint64_t value = 0;
    // The first byte is the highest: 01 2C gives 1 << 8 | 0x2C = 300. Without the cast a byte from
    // 0x80 up could be sign-extended and overwrite the higher bits.
    for (const char byte : bytes.Take(length)) value = value << 8 | static_cast<uint8_t>(byte);
    return value;
}

MessagePackReader::Head MessagePackReader::ReadHead()
{
    const auto byte = bytes.Read<uint8_t>();
    // Short values lie in the first byte itself.
    if (byte < 0x80) return {Kind::Integer, byte};
    if (byte < 0x90) return {Kind::Map, byte & 0x0Fu};
    if (byte < 0xA0) return {Kind::List, byte & 0x0Fu};
    if (byte < 0xC0) return {Kind::Text, byte & 0x1Fu};
    // 0xFF becomes int8_t -1 and is widened with its sign, so Integer() gets -1 back. The switch
    // below therefore sees just 0xC0 to 0xDF.
    if (byte >= 0xE0) return {Kind::Integer, static_cast<uint64_t>(static_cast<int8_t>(byte))};

    const auto signedNumber = [this](int length) {
        // Shifting up puts the sign bit at bit 63, and the signed shift down copies it over the
        // unused bits: one byte FE, moved by 56 both ways, gives -2.
        const int unused = 64 - 8 * length;
        return static_cast<uint64_t>(static_cast<int64_t>(BigEndian(length) << unused) >> unused);
    };
    constexpr int TypeOfExtension = 1;  // a byte before its content
    switch (byte) {
        case 0xC0: return {Kind::None, 0};
        case 0xC2:
        case 0xC3: return {Kind::Bool, byte & 1u};
        case 0xC4:
        case 0xC5:
        case 0xC6: return {Kind::Bytes, BigEndian(1 << (byte - 0xC4))};
        case 0xC7:
        case 0xC8:
        // The length field does not count the type byte. It is added so that Skip can take both at
        // once.
        case 0xC9: return {Kind::Extension, BigEndian(1 << (byte - 0xC7)) + TypeOfExtension};
        case 0xCA: {
            // Widened to double so that both float sizes leave the same bit layout for Number().
            const double number = std::bit_cast<float>(static_cast<uint32_t>(BigEndian(4)));
            return {Kind::Number, std::bit_cast<uint64_t>(number)};
        }
        case 0xCB: return {Kind::Number, BigEndian(8)};
        case 0xCC:
        case 0xCD:
        case 0xCE: return {Kind::Integer, BigEndian(1 << (byte - 0xCC))};
        case 0xCF: return {Kind::LongInteger, BigEndian(8)};
        case 0xD0:
        case 0xD1:
        case 0xD2: return {Kind::Integer, signedNumber(1 << (byte - 0xD0))};
        case 0xD3: return {Kind::LongInteger, BigEndian(8)};
        case 0xD4:
        case 0xD5:
        case 0xD6:
        case 0xD7:
        // The size lies in the head byte: 0xD4 means 1 byte of content, 0xD8 means 16, each plus
        // the type byte.
        case 0xD8: return {Kind::Extension, (1u << (byte - 0xD4)) + TypeOfExtension};
        case 0xD9:
        case 0xDA:
        case 0xDB: return {Kind::Text, BigEndian(1 << (byte - 0xD9))};
        case 0xDC:
        // There is no one-byte form here: 0xDC has a length of 2 bytes, 0xDD one of 4.
        case 0xDD: return {Kind::List, BigEndian(2 << (byte - 0xDC))};
        case 0xDE:
        case 0xDF: return {Kind::Map, BigEndian(2 << (byte - 0xDE))};
        default: throw std::invalid_argument("no MessagePack value begins so");
    }
}

uint64_t MessagePackReader::Read(Kind kind)
{
    const Head head = ReadHead();
    // The head is already consumed at this point, so a caller that is unsure of the kind asks
    // Next() first.
    if (head.kind != kind) throw std::invalid_argument("the MessagePack value is of another kind");
    return head.value;
}

uint32_t MessagePackReader::ReadCount(Kind kind)
{
    const uint64_t count = Read(kind);
    // Bounds the count before a caller loops or reserves space by it.
    if (count > bytes.remaining()) throw std::out_of_range("the data ends early");  // each value takes a byte at least
    return static_cast<uint32_t>(count);
}

MessagePackReader::Kind MessagePackReader::Next() const
{
    // Reads the head on a copy, so this reader keeps its position.
    return MessagePackReader(*this).ReadHead().kind;
}

int64_t MessagePackReader::Integer()
{
    return static_cast<int64_t>(Read(Next() == Kind::LongInteger ? Kind::LongInteger : Kind::Integer));
}

int32_t MessagePackReader::ShortInteger()
{
    // A value in a 64-bit form throws here even if it is small. CE FF FF FF FF gives -1, while
    // Integer() gives 4294967295.
    return static_cast<int32_t>(Read(Kind::Integer));
}

float MessagePackReader::Number()
{
    return static_cast<float>(std::bit_cast<double>(Read(Kind::Number)));
}

std::string_view MessagePackReader::Text()
{
    return bytes.Take(Read(Kind::Text));
}

std::string_view MessagePackReader::Bytes()
{
    return bytes.Take(Read(Kind::Bytes));
}

uint32_t MessagePackReader::List()
{
    return ReadCount(Kind::List);
}

uint32_t MessagePackReader::Map()
{
    return ReadCount(Kind::Map);
}

void MessagePackReader::Skip()
{
    // Counts the values still owed instead of recursing, so deep nesting costs no stack. For 92 01
    // 91 02 the count after each head is 2, 1, 1, 0. Children are added before the value itself is
    // counted off, so the loop cannot end early.
    for (uint64_t left = 1; left > 0; --left) {
        const Head head = ReadHead();
        switch (head.kind) {
            case Kind::Text:
            case Kind::Bytes:
            case Kind::Extension: bytes.Take(head.value); break;
            case Kind::List: left += head.value; break;
            case Kind::Map: left += 2 * head.value; break;
            default: break;
        }
    }
}

}

/*
 * Turns UTF-8 bytes into UTF-16 units and back, one code point per turn of each loop. Malformed
 * input isn't reported: what can't be decoded comes out as U+FFFD, so a round trip keeps
 * well-formed text but changes broken text.
 */
#include "host/object/utf16.h"

#include <cstdint>

namespace host
{

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    // No sequence gives more units than it has bytes, so this one reservation is enough.
    units.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i]);
        const size_t length = lead < 0x80                   ? 1
                              : lead >= 0xC2 && lead < 0xE0 ? 2
                              : lead >= 0xE0 && lead < 0xF0 ? 3
                              : lead >= 0xF0 && lead < 0xF5 ? 4
                                                            : 0;
        uint32_t code = length == 1 ? lead : lead & (0x7F >> length);
        size_t read = 1;
        while (read < length && i + read < text.size() && (text[i + read] & 0xC0) == 0x80) {
            code = code << 6 | (text[i + read++] & 0x3F);
        }
        // The smallest code by length, against overlong forms: E0 80 80 decodes to 0, below 0x800.
        static constexpr uint32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
        if (length == 0 || read < length || code < least[length] || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) {
            units += u'\xFFFD';
            // Steps over one byte, not the whole sequence, so that a valid character right after a
            // broken lead is still read.
            ++i;
            continue;
        }
        i += length;
        if (code >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, which takes off the offset: U+1F600 gives
            // 0xD83D and 0xDE00.
            units += static_cast<char16_t>(0xD7C0 + (code >> 10));
            code = 0xDC00 + (code & 0x3FF);
        }
        units += static_cast<char16_t>(code);
    }
    return units;
}

std::string ToUtf8(std::u16string_view text)
{
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        uint32_t code = text[i];
        const bool isPair =
            code >= 0xD800 && code < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
        if (isPair) {
            code = 0x10000 + ((code - 0xD800) << 10) + (text[++i] - 0xDC00u);
        } else if (code >= 0xD800 && code < 0xE000) {
            code = 0xFFFD;
        }
        if (code < 0x80) {
            bytes += static_cast<char>(code);
            continue;
        }
        const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        static constexpr unsigned char leads[] = {0, 0xC0, 0xE0, 0xF0};
        // For U+20AC more is 2: the lead is 0xE2, then the loop adds 0x82 and 0xAC.
        bytes += static_cast<char>(leads[more] | code >> (6 * more));
        for (int shift = 6 * (more - 1); shift >= 0; shift -= 6) bytes += static_cast<char>(0x80 | (code >> shift & 0x3F));
    }
    return bytes;
}

}

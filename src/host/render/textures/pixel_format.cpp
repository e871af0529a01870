/*
 * Turns colours into the bytes of a pixel and back, and works out how many bytes a picture takes.
 * Two constant tables drive it: a format's number is its row, so both must keep the order of the
 * enums in the header. A render target format leads to a texture format, whose row says how the
 * pixels lie in memory. Copies between formats go through a Color, except where the formats are
 * equal or both consist of bytes. The same tables supply names and number ranges for the type
 * descriptions.
 */
#include "host/render/textures/pixel_format.h"

#include "host/object/describe.h"
#include "host/object/value_range.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace host
{

namespace
{

enum class Part : uint8_t { Byte, Half, Float };

// Formats with pixels leave blockBytes at 0, which tells ImageSize to use PixelSize instead. The
// closed ones have a count of 0, so loops over their parts do nothing.
struct Layout {
    const char* name;
    Part part;
    int8_t channels[4];  // which of r, g, b, a each part of the pixel is
    int count;
    int block = 1;  // pixels along the side of a block, for the closed formats
    int blockBytes = 0;
};

// LayoutOf uses the enum value as the index, so a new format needs its row at the same position.
// The channels {3, 0, 1, 2} of ARGB32 put alpha into the first byte.
constexpr Layout layouts[] = {
    {"Alpha8", Part::Byte, {3}, 1},
    {"RGB24", Part::Byte, {0, 1, 2}, 3},
    {"RGBA32", Part::Byte, {0, 1, 2, 3}, 4},
    {"ARGB32", Part::Byte, {3, 0, 1, 2}, 4},
    {"R8", Part::Byte, {0}, 1},
    {"RG16", Part::Byte, {0, 1}, 2},
    {"RHalf", Part::Half, {0}, 1},
    {"RGHalf", Part::Half, {0, 1}, 2},
    {"RGBAHalf", Part::Half, {0, 1, 2, 3}, 4},
    {"RFloat", Part::Float, {0}, 1},
    {"RGFloat", Part::Float, {0, 1}, 2},
    {"RGBAFloat", Part::Float, {0, 1, 2, 3}, 4},
    {"ASTC_4x4", Part::Byte, {}, 0, 4, 16},
    {"ASTC_5x5", Part::Byte, {}, 0, 5, 16},
    {"ASTC_6x6", Part::Byte, {}, 0, 6, 16},
    {"ASTC_8x8", Part::Byte, {}, 0, 8, 16},
    {"ASTC_10x10", Part::Byte, {}, 0, 10, 16},
    {"ASTC_12x12", Part::Byte, {}, 0, 12, 16},
    {"ETC2_RGB", Part::Byte, {}, 0, 4, 8},
    {"ETC2_RGBA8", Part::Byte, {}, 0, 4, 16},
    {"BC1", Part::Byte, {}, 0, 4, 8},
    {"BC3", Part::Byte, {}, 0, 4, 16},
    {"BC7", Part::Byte, {}, 0, 4, 16},
};
// Indexed by Part, so the order of the two must agree.
constexpr size_t partSizes[] = {1, 2, 4};

struct TargetLayout {
    const char* name;
    TextureFormat pixels;
};
// Rows follow RenderTextureFormat. Several targets may share one layout: ARGB2101010 is kept as
// four halves, 8 bytes a pixel.
constexpr TargetLayout targets[] = {
    {"Default", TextureFormat::RGBA32},
    {"DefaultHDR", TextureFormat::RGBAHalf},
    {"ARGB32", TextureFormat::RGBA32},  // the name counts from the highest byte
    {"ARGBHalf", TextureFormat::RGBAHalf},
    {"ARGBFloat", TextureFormat::RGBAFloat},
    {"RGB111110Float", TextureFormat::RGBAHalf},
    {"R8", TextureFormat::R8},
    {"RG16", TextureFormat::RG16},
    {"RHalf", TextureFormat::RHalf},
    {"RGHalf", TextureFormat::RGHalf},
    {"RFloat", TextureFormat::RFloat},
    {"RGFloat", TextureFormat::RGFloat},
    {"Depth", TextureFormat::RFloat},
    {"Shadowmap", TextureFormat::RFloat},
    {"ARGB2101010", TextureFormat::RGBAHalf},
    {"RUInt", TextureFormat::RFloat},
};

const Layout& LayoutOf(TextureFormat format)
{
    // A negative number turns into a huge size_t, so one comparison refuses both ends of the
    // range.
    if (static_cast<size_t>(format) >= std::size(layouts)) throw std::invalid_argument("there is no such texture format");
    return layouts[static_cast<size_t>(format)];
}

const TargetLayout& LayoutOf(RenderTextureFormat format)
{
    if (static_cast<size_t>(format) >= std::size(targets)) throw std::invalid_argument("there is no such render texture format");
    return targets[static_cast<size_t>(format)];
}

}

std::string_view FormatName(TextureFormat format)
{
    return LayoutOf(format).name;
}

std::string_view FormatName(RenderTextureFormat format)
{
    return LayoutOf(format).name;
}

TextureFormat PixelsOf(RenderTextureFormat format)
{
    return LayoutOf(format).pixels;
}

int BlockSide(TextureFormat format)
{
    return LayoutOf(format).block;
}

// RGBAHalf gives 4 * 2 = 8 bytes. A block format gives 0, so callers must not divide by the result
// or step by it without knowing the format.
size_t PixelSize(TextureFormat format)
{
    const Layout& layout = LayoutOf(format);
    return static_cast<size_t>(layout.count) * partSizes[static_cast<size_t>(layout.part)];
}

size_t ImageSize(TextureFormat format, int width, int height)
{
    const Layout& layout = LayoutOf(format);
    // Rounds up, since a block that is partly filled still takes all its bytes: 10 pixels in
    // ASTC_6x6 need (10 + 5) / 6 = 2 blocks. With a block side of 1 the width stays as it is.
    const size_t across = static_cast<size_t>((width + layout.block - 1) / layout.block);
    const size_t up = static_cast<size_t>((height + layout.block - 1) / layout.block);
    return across * up * (layout.blockBytes ? static_cast<size_t>(layout.blockBytes) : PixelSize(format));
}

Color ReadPixel(TextureFormat format, const std::byte* pixel)
{
    const Layout& layout = LayoutOf(format);
    float parts[4] = {0, 0, 0, 1};
    // Alpha8 reads as white with the stored alpha, not as black.
    if (format == TextureFormat::Alpha8) parts[0] = parts[1] = parts[2] = 1;
    for (int i = 0; i < layout.count; ++i) {
        float& part = parts[layout.channels[i]];
        if (layout.part == Part::Byte) {
            part = static_cast<float>(pixel[i]) / 255.0f;
        } else if (layout.part == Part::Half) {
            uint16_t half;
            // Copied by memcpy because the pixel may lie at an address that isn't aligned for the
            // type.
            std::memcpy(&half, pixel + 2 * i, sizeof half);
            part = HalfToFloat(half);
        } else {
            std::memcpy(&part, pixel + 4 * i, sizeof part);
        }
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

void WritePixel(TextureFormat format, std::byte* pixel, const Color& color)
{
    const Layout& layout = LayoutOf(format);
    const float parts[4] = {color.r, color.g, color.b, color.a};
    for (int i = 0; i < layout.count; ++i) {
        const float part = parts[layout.channels[i]];
        if (layout.part == Part::Byte) {
            // NaN differs from itself and becomes 0 before the conversion to an integer. Values
            // are clamped, then rounded by the added half: 0.5 gives 127.5 + 0.5 = 128. Halves and
            // floats below are not clamped, so they keep colours above 1.
            pixel[i] = static_cast<std::byte>(Mathx::ToInt(Mathx::Clamp01(part == part ? part : 0) * 255.0f + 0.5f));
        } else if (layout.part == Part::Half) {
            const uint16_t half = FloatToHalf(part);
            std::memcpy(pixel + 2 * i, &half, sizeof half);
        } else {
            std::memcpy(pixel + 4 * i, &part, sizeof part);
        }
    }
}

void CopyPixels(TextureFormat from, const std::byte* source, TextureFormat to, std::byte* target, size_t count)
{
    const Layout &given = LayoutOf(from), &wanted = LayoutOf(to);
    if (from == to) {
        std::copy_n(source, count * PixelSize(from), target);
        return;
    }
    if (given.part != Part::Byte || wanted.part != Part::Byte) {
        for (size_t i = 0; i < count; ++i)
            WritePixel(to, target + i * PixelSize(to), ReadPixel(from, source + i * PixelSize(from)));
        return;
    }
    // Bytes only change their places.
    for (int part = 0; part < wanted.count; ++part) {
        const int8_t channel = wanted.channels[part];
        // Where the source keeps this channel, or given.count if it has none. From RGBA32 to
        // ARGB32, part 0 wants channel 3 and finds it at place 3.
        const auto place = std::find(given.channels, given.channels + given.count, channel) - given.channels;
        const bool isMissing = place == given.count;
        // Must agree with what ReadPixel gives for missing parts, so that both ways of copying
        // yield the same colours.
        const std::byte missing{static_cast<uint8_t>(channel == 3 || from == TextureFormat::Alpha8 ? 255 : 0)};
        for (size_t i = 0; i < count; ++i)
            target[i * wanted.count + part] = isMissing ? missing : source[i * given.count + place];
    }
}

float HalfToFloat(uint16_t half)
{
    const uint32_t sign = static_cast<uint32_t>(half & 0x8000) << 16;
    const uint32_t exponent = half >> 10 & 31, mantissa = half & 1023;
    // Infinity and NaN: the exponent becomes all ones in the float too, and the mantissa is kept.
    if (exponent == 31) return std::bit_cast<float>(sign | 0x7F800000 | mantissa << 13);
    // The exponent bias is 127 in a float and 15 in a half, hence 112. 0x3C00 has exponent 15,
    // which becomes 127 and gives 1.0.
    if (exponent) return std::bit_cast<float>(sign | (exponent + 112) << 23 | mantissa << 13);
    // With exponent 0 the mantissa counts steps of 2^-24. Negating keeps the sign of zero as well.
    const float small = static_cast<float>(mantissa) * 0x1p-24f;
    return sign ? -small : small;
}

uint16_t FloatToHalf(float value)
{
    const uint32_t bits = std::bit_cast<uint32_t>(value);
    const uint16_t sign = static_cast<uint16_t>(bits >> 16 & 0x8000);
    const float size = std::fabs(value);
    if (size != size) return sign | 0x7E00;
    // The largest finite half is 65504. 65520 lies midway to the next step, 65536, and rounds to
    // infinity.
    if (size >= 65520) return sign | 0x7C00;
    // Rounding up may reach 1024 here, which is 0x0400, the pattern of the smallest normal half,
    // so no special case is needed.
    if (size < 0x1p-14f) return static_cast<uint16_t>(sign | static_cast<uint32_t>(std::nearbyint(size * 0x1p24f)));
    const uint32_t magnitude = bits & 0x7FFFFFFF;
    // A carry out of the mantissa raises the exponent, as it should.
    const uint32_t rounded = magnitude + 0xFFF + (magnitude >> 13 & 1);  // halves to even
    // Drops 13 mantissa bits and the difference in bias: 1.0 is 0x3F800000, shifted 0x1FC00, less
    // 0x1C000 makes 0x3C00.
    return static_cast<uint16_t>(sign | ((rounded >> 13) - (112u << 10)));
}

void Describe(TypeBuilder<TextureFormat>& t)
{
    // The range ends at the last row of the table, so it grows with the table.
    t.Name("Host.TextureFormat").Attribute(ValueRange{0, std::ssize(layouts) - 1});
    for (size_t i = 0; i < std::size(layouts); ++i) t.Constant(layouts[i].name, static_cast<TextureFormat>(i));
}

void Describe(TypeBuilder<RenderTextureFormat>& t)
{
    t.Name("Host.RenderTextureFormat").Attribute(ValueRange{0, std::ssize(targets) - 1});
    for (size_t i = 0; i < std::size(targets); ++i) t.Constant(targets[i].name, static_cast<RenderTextureFormat>(i));
}

static const Registered<TextureFormat, RenderTextureFormat> registered;

}

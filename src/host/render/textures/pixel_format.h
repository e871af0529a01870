#pragma once

#include "host/maths/values.h"

#include <cstddef>
#include <string_view>

namespace host
{

template <class T>
class TypeBuilder;

enum class TextureFormat : int {
    Alpha8,
    RGB24,
    RGBA32,
    ARGB32,
    R8,
    RG16,
    RHalf,
    RGHalf,
    RGBAHalf,
    RFloat,
    RGFloat,
    RGBAFloat,
    ASTC_4x4,
    ASTC_5x5,
    ASTC_6x6,
    ASTC_8x8,
    ASTC_10x10,
    ASTC_12x12,
    ETC2_RGB,  // from here on their pixels stay closed
    ETC2_RGBA8,
    BC1,
    BC3,
    BC7,
};

enum class RenderTextureFormat : int {
    Default,
    DefaultHDR,
    ARGB32,
    ARGBHalf,
    ARGBFloat,
    RGB111110Float,
    R8,
    RG16,
    RHalf,
    RGHalf,
    RFloat,
    RGFloat,
    Depth,
    Shadowmap,
    ARGB2101010,
    RUInt,
};

std::string_view FormatName(TextureFormat format);
std::string_view FormatName(RenderTextureFormat format);

constexpr bool HasPixels(TextureFormat format)
{
    return format < TextureFormat::ASTC_4x4;
}
/// How pixels of a render target lie in memory. Depth is a float.
TextureFormat PixelsOf(RenderTextureFormat format);

int BlockSide(TextureFormat format);                            // of the others: pixels along the side of a block
size_t PixelSize(TextureFormat format);                         // of the formats with pixels
size_t ImageSize(TextureFormat format, int width, int height);  // of any format
Color ReadPixel(TextureFormat format, const std::byte* pixel);  // missing parts are 0, a missing alpha is 1
void WritePixel(TextureFormat format, std::byte* pixel, const Color& color);
void CopyPixels(TextureFormat from, const std::byte* source, TextureFormat to, std::byte* target, size_t count);

float HalfToFloat(uint16_t half);
uint16_t FloatToHalf(float value);

void Describe(TypeBuilder<TextureFormat>& t);
void Describe(TypeBuilder<RenderTextureFormat>& t);

}

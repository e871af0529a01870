#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace host
{

/// A decoded picture of bytes: red, green, blue and perhaps alpha. The bottom row comes first.
struct DecodedImage {
    int width = 0, height = 0, channels = 0;
    std::vector<std::byte> pixels;  // empty when only the header was read
};

/// Picture files. Reading one that is no PNG, JPEG or TGA, damaged or too large gives an empty image.
class ImageCodec
{
public:
    static constexpr int MaxSide = 16384, MaxPixels = 64'000'000, MaxScans = 100;

    static DecodedImage ReadHeader(std::span<const std::byte> file);  // of EXR too
    static DecodedImage Decode(std::span<const std::byte> file);
    /// Each scan of a JPEG works through all pixels, however little it holds: a small file may keep a processor busy for minutes.
    static bool HasTooManyScans(std::span<const std::byte> jpeg);
    /// Four numbers for each pixel of an EXR, the bottom row first. None where `ReadHeader` finds no size.
    static std::vector<float> DecodeExr(std::span<const std::byte> file);

    /// RGBA pixels of a texture that is made of ASTC blocks with so many pixels a side; rows keep their order.
    static std::vector<std::byte> DecodeAstc(std::span<const std::byte> blocks, int width, int height, int blockSide);

    static std::vector<std::byte> EncodePng(const DecodedImage& image);
    static std::vector<std::byte> EncodeJpg(const DecodedImage& image, int quality);
    static std::vector<std::byte> EncodeTga(const DecodedImage& image);
    static std::vector<std::byte> EncodeExr(int width, int height, std::span<const float> rgba);  // bottom row first
};

}

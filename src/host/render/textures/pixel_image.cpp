/*
 * Samples, fills and draws pictures that are either one plain colour without bytes or a full set
 * of pixels. Filling a whole picture drops its bytes, and painting a part of it brings them back
 * through Open before the first pixel is set. Draw picks the cheapest way that fits: a fill, a
 * direct copy, or sampling pixel by pixel. The constructors check nothing, so whoever takes sizes
 * or formats from content calls the Check functions first.
 */
#include "host/render/textures/pixel_image.h"

#include "host/render/textures/image_codec.h"

#include <algorithm>
#include <stdexcept>

namespace host
{

// The size must be above 0. Adding the period after the first remainder lifts negative results:
// with size 4, Repeat turns -1 into 3. Mirror has a period of 8 there, so 4 becomes 8 - 1 - 4 = 3,
// and -1 becomes 7 and then 0.
int WrapPixel(int i, int size, TextureWrap wrap)
{
    if (i >= 0 && i < size) return i;
    if (wrap == TextureWrap::Clamp) return i < 0 ? 0 : size - 1;
    const int period = wrap == TextureWrap::Mirror ? 2 * size : size;
    i = (i % period + period) % period;
    return i < size ? i : period - 1 - i;
}

void CheckFormat(TextureFormat format)
{
    if (format < TextureFormat::Alpha8 || format > TextureFormat::BC7) throw std::invalid_argument("there is no such format");
}

void CheckSides(int width, int height)
{
    constexpr int MostPixels = 8192 * 8192;
    // The sides are tested before the product, which therefore can't overflow an int. 16384 x 4096
    // just passes, and sides of 0 are allowed.
    if (std::min(width, height) < 0 || std::max(width, height) > ImageCodec::MaxSide || width * height > MostPixels)
        throw std::invalid_argument("a texture can't have the size " + std::to_string(width) + " x " + std::to_string(height));
}

void CheckSize(size_t neededBytes, size_t givenBytes)
{
    if (givenBytes >= neededBytes) return;
    throw std::invalid_argument("the texture needs " + std::to_string(neededBytes) + " bytes, not " + std::to_string(givenBytes));
}

PixelImage::PixelImage(TextureFormat format, int width, int height, std::vector<std::byte> bytes)
    : format(format), width(width), height(height), bytes(std::move(bytes))
{}

PixelImage::PixelImage(TextureFormat format, int width, int height, const Color& plain)
    : format(format), width(width), height(height), plain(plain)
{}

Color PixelImage::Sample(float u, float v, FilterMode filter, TextureWrap wrap) const
{
    if (bytes.empty()) return plain;
    constexpr float Farthest = 1 << 30;  // beyond it a float has no neighbouring pixels
    const float x = Mathx::Clamp(u * static_cast<float>(width), -Farthest, Farthest);
    const float y = Mathx::Clamp(v * static_cast<float>(height), -Farthest, Farthest);
    // A pixel's own colour lies at its lower left corner, not at its middle: in a width of 4, u =
    // 0.375 gives x = 1.5, an even mix of pixels 1 and 2. Neighbours are wrapped one by one, so
    // Repeat blends the last column with the first. Trilinear gives the same as Bilinear.
    const int left = Mathx::FloorToInt(x), bottom = Mathx::FloorToInt(y);
    const auto at = [&](int dx, int dy) { return Get(WrapPixel(left + dx, width, wrap), WrapPixel(bottom + dy, height, wrap)); };
    if (filter == FilterMode::Point) return at(0, 0);
    const float right = x - static_cast<float>(left), up = y - static_cast<float>(bottom);
    return Color::LerpUnclamped(Color::LerpUnclamped(at(0, 0), at(1, 0), right), Color::LerpUnclamped(at(0, 1), at(1, 1), right),
                                up);
}

void PixelImage::Open()
{
    if (!bytes.empty() || !width || !height) return;
    // Room for the largest pixel, RGBAFloat with 4 * 4 bytes. The format must be one with pixels,
    // since PixelSize is also the step of the loop below.
    std::byte pixel[16];
    WritePixel(format, pixel, plain);
    const size_t size = PixelSize(format);
    bytes.resize(ImageSize(format, width, height));
    for (size_t i = 0; i < bytes.size(); i += size) std::copy_n(pixel, size, &bytes[i]);
}

void PixelImage::Load(std::span<const std::byte> data)
{
    // Surplus data is ignored. An image without bytes takes in nothing and keeps its plain colour.
    CheckSize(bytes.size(), data.size());
    std::copy_n(data.begin(), bytes.size(), bytes.begin());
}

// ---- drawing

bool PixelImage::IsCoveredBy(const Rect& area) const
{
    return area.x <= 0 && area.y <= 0 && area.xMax() >= static_cast<float>(width) && area.yMax() >= static_cast<float>(height);
}

/// Calls `color(u, v)` for each pixel of the area, with its place in the area from 0 to 1.
template <class F>
void PixelImage::Paint(const Rect& area, F&& color)
{
    Open();
    // Clipping limits the loops, but u and v still count from the unclipped area: with x = -2 and
    // a width of 4, pixel 0 gets u = 0.5.
    const int left = std::clamp(Mathx::RoundToInt(area.x), 0, width),
              right = std::clamp(Mathx::RoundToInt(area.xMax()), 0, width);
    const int bottom = std::clamp(Mathx::RoundToInt(area.y), 0, height),
              top = std::clamp(Mathx::RoundToInt(area.yMax()), 0, height);
    for (int y = bottom; y < top; ++y) {
        for (int x = left; x < right; ++x)
            Set(x, y, color((static_cast<float>(x) - area.x) / area.width, (static_cast<float>(y) - area.y) / area.height));
    }
}

void PixelImage::Fill(const Color& color)
{
    std::byte pixel[16];
    // Goes through the format so that plain is what the bytes would give back. In R8, green and
    // blue become 0.
    WritePixel(format, pixel, color);
    plain = ReadPixel(format, pixel);
    bytes.clear();
}

void PixelImage::Fill(const Rect& area, const Color& color)
{
    if (IsCoveredBy(area)) return Fill(color);
    // Brings the colour to the precision of the format, so that it can be compared with plain.
    PixelImage same(format, 1, 1);
    same.Fill(color);
    if (bytes.empty() && plain == same.plain) return;  // it has that colour all over
    Paint(area, [&](float, float) { return color; });
}

void PixelImage::Draw(const Rect& area, const PixelImage& picture, const Rect& part, FilterMode filter, TextureWrap wrap)
{
    if (!picture.width) return;
    if (picture.bytes.empty()) return Fill(area, picture.plain);
    // Reads from a copy, as painting would otherwise overwrite pixels that are still to be read.
    if (&picture == this) return Draw(area, PixelImage(picture), part, filter, wrap);
    if (picture.width == width && picture.height == height && IsCoveredBy(area) && part == Rect{0, 0, 1, 1}) {
        Open();
        CopyPixels(picture.format, picture.bytes.data(), format, bytes.data(),
                   static_cast<size_t>(width) * static_cast<size_t>(height));
        return;
    }
    const float across = static_cast<float>(picture.width), up = static_cast<float>(picture.height);
    // One-to-one means that the part has as many pixels as the area, give or take half a pixel: a
    // quarter of a picture 64 wide over an area 16 wide.
    const bool isOneToOne =
        std::fabs(area.width - part.width * across) < 0.5f && std::fabs(area.height - part.height * up) < 0.5f;
    // A place computed as 4.9999 would fall to pixel 4 instead of 5; a quarter more makes it
    // 5.2499. Point sampling then keeps this shift from blending neighbours.
    const float middle = isOneToOne ? 0.25f : 0;  // keeps rounding from missing a pixel
    if (isOneToOne) filter = FilterMode::Point;
    Paint(area, [&](float u, float v) {
        return picture.Sample(part.x + u * part.width + middle / across, part.y + v * part.height + middle / up, filter, wrap);
    });
}

}

#pragma once

#include "host/render/textures/pixel_format.h"

#include <span>
#include <vector>

namespace host
{

enum class FilterMode : int { Point, Bilinear, Trilinear };
enum class TextureWrap : int { Repeat, Clamp, Mirror };

/// Pixels in memory, the bottom row first. Smaller levels may follow the picture. One without bytes has a single colour.
struct PixelImage {
    TextureFormat format = TextureFormat::RGBA32;
    int width = 0, height = 0;
    std::vector<std::byte> bytes;
    Color plain;

    PixelImage() = default;
    PixelImage(TextureFormat format, int width, int height, std::vector<std::byte> bytes = {});
    PixelImage(TextureFormat format, int width, int height, const Color& plain);

    std::byte* At(int x, int y) { return bytes.data() + Offset(x, y); }
    const std::byte* At(int x, int y) const { return bytes.data() + Offset(x, y); }
    Color Get(int x, int y) const { return bytes.empty() ? plain : ReadPixel(format, At(x, y)); }
    void Set(int x, int y, const Color& color) { WritePixel(format, At(x, y), color); }  // once there are bytes
    Color Sample(float u, float v, FilterMode filter, TextureWrap wrap) const;           // 0 to 1 across the picture

    void Open();                                      // makes bytes of the single colour
    void Load(std::span<const std::byte> data);       // into the bytes there are; throws when it is too short
    void Fill(const Color& color);                    // leaves no bytes
    void Fill(const Rect& area, const Color& color);  // in pixels
    /// Draws a part of a picture, from 0 to 1 across it, over an area in pixels.
    void Draw(const Rect& area, const PixelImage& picture, const Rect& part, FilterMode filter, TextureWrap wrap);

private:
    size_t Offset(int x, int y) const
    {
        return (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) * PixelSize(format);
    }
    bool IsCoveredBy(const Rect& area) const;
    template <class F>
    void Paint(const Rect& area, F&& color);
};

/// The pixel that stands for one beyond the edge.
int WrapPixel(int i, int size, TextureWrap wrap);

// Content may be damaged: it can tell any format, and a size that no memory can hold. Both throw `std::invalid_argument`.
void CheckFormat(TextureFormat format);
void CheckSides(int width, int height);
void CheckSize(size_t neededBytes, size_t givenBytes);

}

#include "host/render/device/pixel_programs.h"
#include "host/render/textures/texture.h"

#include <algorithm>
#include <array>
#include <cmath>

// The shaders that turn a decoder's planes into a picture, and lay that picture into a widget's texture.

namespace host
{

namespace
{

using Input = PixelPrograms::Input;

/// The picture, or a copy of it with bytes of the wanted format.
class Opened
{
public:
    Opened(const PixelImage& picture, TextureFormat format)
    {
        if (picture.format == format && !picture.bytes.empty()) {
            image = &picture;
            return;
        }
        copy = PixelImage(format, picture.width, picture.height, picture.plain);
        copy.Open();
        if (!picture.bytes.empty()) {
            const size_t count = static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height);
            CopyPixels(picture.format, picture.bytes.data(), format, copy.bytes.data(), count);
        }
    }
    Opened(const Opened&) = delete;

    const PixelImage& operator*() const { return *image; }
    const PixelImage* operator->() const { return image; }

private:
    PixelImage copy;
    const PixelImage* image = &copy;
};

/// Which pixel of a source each pixel of a target shows: its number is the sum of a part for the column and one for the row.
struct PixelMap {
    /// `uvAt` gives the place in the source for one in the target, both from 0 to 1.
    template <class F>
    PixelMap(const PixelImage& target, const PixelImage& source, F&& uvAt)
    {
        const auto numberAt = [&](int x, int y) {
            const auto part = [](int i, int size) { return (static_cast<float>(i) + 0.5f) / static_cast<float>(size); };
            const auto pixel = [](float at, int size) {
                return std::clamp(Mathx::ToInt(std::floor(at * static_cast<float>(size))), 0, size - 1);
            };
            const Vector2 uv = uvAt(Vector2{part(x, target.width), part(y, target.height)});
            return pixel(uv.y, source.height) * source.width + pixel(uv.x, source.width);
        };
        const int first = numberAt(0, 0);
        for (int x = 0; x < target.width; ++x) columns.push_back(numberAt(x, 0) - first);
        for (int y = 0; y < target.height; ++y) rows.push_back(numberAt(0, y));
    }

    std::vector<int> columns, rows;
};

using Pixel = std::array<uint8_t, 4>;

/// `pixelsOf(row, out)` writes the target's rows as RGBA32.
template <class F>
void PaintRows(PixelImage& target, F&& pixelsOf)
{
    std::vector<Pixel> row(static_cast<size_t>(target.width));
    for (int y = 0; y < target.height; ++y) {
        pixelsOf(y, row.data());
        CopyPixels(TextureFormat::RGBA32, reinterpret_cast<const std::byte*>(row.data()), target.format, target.At(0, y),
                   row.size());
    }
}

Vector2 Placed(Vector2 point, const Vector4& scaleAndOffset)
{
    return {point.x * scaleAndOffset.x + scaleAndOffset.z, point.y * scaleAndOffset.y + scaleAndOffset.w};
}

/// Where a point lies in planes whose first row is the top one, and whose picture is shown turned clockwise.
Vector2 InPlanes(Vector2 point, int degrees)
{
    switch (degrees) {
        case 90: return {1 - point.y, 1 - point.x};
        case 180: return {1 - point.x, point.y};
        case 270: return {point.y, point.x};
        default: return {point.x, 1 - point.y};
    }
}

/// BT.601 with the limited range, in which 16 is black and 235 white.
Pixel ToRgb(int y, int u, int v)
{
    constexpr int One = 1 << 16, Half = One / 2;
    const auto level = [](int sum) { return static_cast<uint8_t>(std::clamp(sum >> 16, 0, 255)); };
    const int light = static_cast<int>(1.164 * One) * (y - 16) + Half;
    u -= 128, v -= 128;
    return {level(light + static_cast<int>(1.596 * One) * v),
            level(light - static_cast<int>(0.392 * One) * u - static_cast<int>(0.813 * One) * v),
            level(light + static_cast<int>(2.017 * One) * u), 255};
}

void YuvToRgb(const Input& input)
{
    const auto plane = [&](PropertyKey key) {
        const Ref<Texture> texture = input.values.TextureOf(key);
        return texture ? texture->Pixels() : nullptr;
    };
    const PixelImage *yPlane = plane("_Y"), *uPlane = plane("_U"), *vPlane = plane("_V");
    if (!yPlane || !uPlane || !vPlane) return;
    const int degrees = Mathx::ToInt(input.values.Float("_Rotate"));
    const Vector4 crop = input.values.Vector("_MyMainTex_ST");
    const auto place = [&](Vector2 point) { return Placed(InPlanes(point, degrees), crop); };
    struct Plane {
        Plane(const PixelImage& picture, const PixelImage& target, decltype(place)& place)
            : bytes(picture, TextureFormat::Alpha8), map(target, picture, place)
        {}
        const std::byte* Row(int y) const { return bytes->bytes.data() + map.rows[static_cast<size_t>(y)]; }

        Opened bytes;
        PixelMap map;
    };
    const Plane y(*yPlane, input.target, place), u(*uPlane, input.target, place), v(*vPlane, input.target, place);
    PaintRows(input.target, [&](int row, Pixel* out) {
        const std::byte *const ys = y.Row(row), *const us = u.Row(row), *const vs = v.Row(row);
        for (size_t x = 0; x < y.map.columns.size(); ++x) {
            out[x] = ToRgb(std::to_integer<int>(ys[y.map.columns[x]]), std::to_integer<int>(us[u.map.columns[x]]),
                           std::to_integer<int>(vs[v.map.columns[x]]));
        }
    });
}

/// Leaves bars beyond the video. With "_BLACKALPHA" the frame's right half holds the alpha of its left half.
void Composite(const Input& input)
{
    if (!input.picture) return;
    const bool hasAlpha = input.values.Keyword("_BLACKALPHA");
    const float colourWidth = hasAlpha ? 0.5f : 1;
    const Vector4 placement = input.values.Vector("_MyMainTex_ST");
    const Opened picture(*input.picture, TextureFormat::RGBA32);
    const auto* const pixels = reinterpret_cast<const Pixel*>(picture->bytes.data());
    const PixelMap colours(input.target, *picture, [&](Vector2 point) { return Placed(point, placement); });
    const PixelMap alphas(input.target, *picture,
                          [&](Vector2 point) { return Placed(point, placement) + Vector2{colourWidth, 0}; });

    const auto within = [](int i, int size, float scale, float offset, float end) {
        const float at = (static_cast<float>(i) + 0.5f) / static_cast<float>(size) * scale + offset;
        return at >= 0 && at <= end;
    };
    const Pixel bar{0, 0, 0, static_cast<uint8_t>(hasAlpha ? 0 : 255)};
    PaintRows(input.target, [&](int row, Pixel* out) {
        const auto y = static_cast<size_t>(row);
        const bool hasPicture = within(row, input.target.height, placement.y, placement.w, 1);
        for (size_t x = 0; x < colours.columns.size(); ++x) {
            out[x] = bar;
            if (!hasPicture || !within(static_cast<int>(x), input.target.width, placement.x, placement.z, colourWidth)) continue;
            out[x] = pixels[colours.rows[y] + colours.columns[x]];
            out[x][3] = hasAlpha ? pixels[alphas.rows[y] + alphas.columns[x]][0] : 255;
        }
    });
}

const struct VideoPrograms {
    VideoPrograms()
    {
        PixelPrograms::Add("Video/Yuv", 0, &YuvToRgb);
        PixelPrograms::Add("Video/Composite", 0, &Composite);
    }
} videoPrograms;

}

}

#include "host/render/device/pixel_programs.h"
#include "host/render/textures/texture.h"

// The shaders that turn a decoder's planes into a picture, and lay that picture into a widget's texture.

namespace host
{

namespace
{

using Input = PixelPrograms::Input;

template <class F>
void Paint(PixelImage& target, F&& colorAt)
{
    for (int y = 0; y < target.height; ++y) {
        const float v = (static_cast<float>(y) + 0.5f) / static_cast<float>(target.height);
        for (int x = 0; x < target.width; ++x)
            target.Set(x, y, colorAt(Vector2{(static_cast<float>(x) + 0.5f) / static_cast<float>(target.width), v}));
    }
}

Vector2 Placed(Vector2 point, const Vector4& scaleAndOffset)
{
    return {point.x * scaleAndOffset.x + scaleAndOffset.z, point.y * scaleAndOffset.y + scaleAndOffset.w};
}

Color PixelAt(const PixelImage& image, Vector2 uv)
{
    return image.Sample(uv.x, uv.y, FilterMode::Point, TextureWrap::Clamp);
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
    Paint(input.target, [&](Vector2 point) {
        const Vector2 uv = Placed(InPlanes(point, degrees), crop);
        const float y = 1.164f * (PixelAt(*yPlane, uv).a - 16 / 255.0f);
        const float u = PixelAt(*uPlane, uv).a - 128 / 255.0f, v = PixelAt(*vPlane, uv).a - 128 / 255.0f;
        return Color{Mathx::Clamp01(y + 1.596f * v), Mathx::Clamp01(y - 0.392f * u - 0.813f * v), Mathx::Clamp01(y + 2.017f * u),
                     1};
    });
}

/// Leaves bars beyond the video. With "_BLACKALPHA" the frame's right half holds the alpha of its left half.
void Composite(const Input& input)
{
    if (!input.picture) return;
    const bool hasAlpha = input.values.Keyword("_BLACKALPHA");
    const float colourWidth = hasAlpha ? 0.5f : 1;
    const Vector4 placement = input.values.Vector("_MyMainTex_ST");
    Paint(input.target, [&](Vector2 point) {
        const Vector2 uv = Placed(point, placement);
        if (uv.x < 0 || uv.x > colourWidth || uv.y < 0 || uv.y > 1) return Color{0, 0, 0, hasAlpha ? 0.0f : 1.0f};
        return PixelAt(*input.picture, uv).WithAlpha(hasAlpha ? PixelAt(*input.picture, {uv.x + colourWidth, uv.y}).r : 1);
    });
}

const struct Added {
    Added()
    {
        PixelPrograms::Add("Video/Yuv", 0, &YuvToRgb);
        PixelPrograms::Add("Video/Composite", 0, &Composite);
    }
} added;

}

}

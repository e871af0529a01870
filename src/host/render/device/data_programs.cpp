/*
 * Computes pictures whose numbers matter more than their looks, on the processor and as programs
 * registered by shader name and pass. The terrain tools share one walk that finds the reach of the
 * brush at each pixel and leaves the new value to a small function; the photo tools share a
 * simpler one. Blurring and the height map have loops of their own. They read from a source
 * picture or a mask and write each pixel of the target, so a run gives a whole new picture and not
 * just the changed part.
 */
#include "host/render/device/pixel_programs.h"
#include "host/render/textures/texture.h"

// The game's shaders whose result is data: the ground of a home that players shape, the height map of a playground, and
// pictures that players put together or paint and then keep.

namespace host
{

namespace
{

using Input = PixelPrograms::Input;

Vector2 CenterOf(const PixelImage& image, int x, int y)
{
    // The middle of the pixel in 0..1: pixel 1 of 4 is at 0.375.
    return {(static_cast<float>(x) + 0.5f) / static_cast<float>(image.width),
            (static_cast<float>(y) + 0.5f) / static_cast<float>(image.height)};
}

/// The red part at (u, v), the pixel that lies there.
float RedAt(const PixelImage& image, Vector2 uv)
{
    const int x = Mathx::FloorToInt(uv.x * static_cast<float>(image.width)),
              y = Mathx::FloorToInt(uv.y * static_cast<float>(image.height));
    // A uv of 1 would be one pixel too far. Clamping also lets `Smooth` and `Blur` look past the
    // border, where they find the border pixel again.
    return image.Get(std::clamp(x, 0, image.width - 1), std::clamp(y, 0, image.height - 1)).r;
}

/// A picture laid over the painted region.
struct Layer {
    const PixelImage* picture = nullptr;  // none: everywhere the same
    // `scales` is a 2 by 2 matrix, so the picture may be turned: x and y belong to the point's x,
    // z and w to its y. Only x and y of `offset` are used.
    Vector4 scales, offset;

    Layer(const ShaderValues& values, PropertyKey texture, PropertyKey scales, PropertyKey offset)
        : scales(values.Vector(scales)), offset(values.Vector(offset))
    {
        if (const Ref<Texture> found = values.TextureOf(texture)) picture = found->Pixels();
    }
    float At(Vector2 point) const
    {
        // With scales (2, 0, 0, 2) and offset (-0.5, -0.5), the point (0.25, 0.25) gives uv (0, 0)
        // and (0.75, 0.75) gives (1, 1), so the picture covers the middle half.
        const Vector2 uv{offset.x + point.x * scales.x + point.y * scales.z, offset.y + point.x * scales.y + point.y * scales.w};
        // Outside there is no effect, even if there is no picture.
        if (uv.x < 0 || uv.y < 0 || uv.x > 1 || uv.y > 1) return 0;
        return picture ? RedAt(*picture, uv) : 1;
    }
};

/// Writes `next(old value, reach of the brush, point)` for each point of the region. The reach ends at the mask and, for
/// heights, near the edge of the terrain.
enum Within { Edge = 1, Mask = 2 };
// Pixels out of reach are written too, with their old value; otherwise the target would lack the
// ground around the stroke. `next` is called only for a reach above 0.
template <class F>
void Stroke(const Input& input, int within, F&& next)
{
    if (!input.picture) return;
    const Layer brush(input.values, "_BrushTex", "_PCUVToBrushUVScales", "_PCUVToBrushUVOffset");
    const Layer mask(input.values, "_MaskTex", "_PCUVToMaskUVScales", "_PCUVToMaskUVOffset");
    Rect inside{0, 0, 1, 1};
    if (within & Edge) {
        const Vector4 edge = input.values.Vector("_TerrainBorderPCUV");
        const float border = input.values.Float("_PaintHeightBorder") - 0.5f;  // between two pixels
        // The border is given in pixels and the region in 0..1: a border of 3 on a target 512 wide
        // moves the side in by 2.5/512.
        const float x = border / static_cast<float>(input.target.width), y = border / static_cast<float>(input.target.height);
        inside = Rect::MinMax(edge.x + x, edge.y + y, edge.z - x, edge.w - y);
    }
    for (int y = 0; y < input.target.height; ++y) {
        for (int x = 0; x < input.target.width; ++x) {
            const Vector2 point = CenterOf(input.target, x, y);
            const float old = RedAt(*input.picture, point);
            float reach = inside.Contains(point) ? brush.At(point) : 0;
            if (within & Mask) reach *= mask.At(point);
            input.target.Set(x, y, {reach > 0 ? next(old, reach, point) : old, 0, 0, 1});
        }
    }
}

void RaiseOrLower(const Input& input)
{
    const float amount = input.values.Vector("_BrushParams").x;
    const Vector4 limit = input.values.Vector("_HeightLimit");
    Stroke(input, Edge | Mask, [&](float height, float reach, Vector2) {
        const float wanted = height + amount * reach;  // what lies beyond the limit already stays as it is
        // Raising looks only at the upper limit, lowering only at the lower one. From 0.75 by 0.1
        // with a limit of 0.8 gives 0.8; from 0.9 the inner maximum makes the limit 0.9, so ground
        // above it isn't pulled down.
        return amount > 0 ? std::fmin(wanted, std::fmax(height, limit.y)) : std::fmax(wanted, std::fmin(height, limit.x));
    });
}

void MoveToHeight(const Input& input)
{
    const Vector4 brush = input.values.Vector("_BrushParams");
    // A step of fixed size that stops at the goal: with goal 0.6 and step 0.04, 0.5 becomes 0.54
    // and 0.58 becomes 0.6.
    Stroke(input, Edge | Mask,
           [&](float height, float reach, Vector2) { return Mathx::MoveTowards(height, brush.y, brush.x * reach); });
}

void Smooth(const Input& input)
{
    const float strength = input.values.Vector("_BrushParams").x * 100;
    const Vector2 step{1 / static_cast<float>(input.target.width), 1 / static_cast<float>(input.target.height)};
    Stroke(input, Edge, [&](float height, float reach, Vector2 point) {
        float sum = 0;
        for (int y = -1; y <= 1; ++y) {
            for (int x = -1; x <= 1; ++x) {
                // The neighbours come from the source and not from the target, so pixels already
                // written don't influence those that follow.
                sum += RedAt(*input.picture, point + Vector2{static_cast<float>(x) * step.x, static_cast<float>(y) * step.y});
            }
        }
        return Mathx::Lerp(height, sum / 9, strength * reach);
    });
}

void PaintLayer(const Input& input)
{
    const Vector4 brush = input.values.Vector("_BrushParams");
    // Takes a share of the way that is left, so repeated strokes get slower near the goal. Without
    // `Edge`, the paint goes right up to the border of the terrain.
    Stroke(input, Mask, [&](float weight, float reach, Vector2) { return Mathx::Lerp(weight, brush.y, brush.x * reach); });
}

void Blur(const Input& input, Vector2 direction)
{
    if (!input.picture) return;
    // They add up to 1, so level ground keeps its height.
    static constexpr float weights[] = {0.0625f, 0.25f, 0.375f, 0.25f, 0.0625f};
    const Vector2 step{direction.x / static_cast<float>(input.target.width),
                       direction.y / static_cast<float>(input.target.height)};
    for (int y = 0; y < input.target.height; ++y) {
        for (int x = 0; x < input.target.width; ++x) {
            const Vector2 point = CenterOf(input.target, x, y);
            float sum = 0;
            // One direction only. Running the second pass on the result of the first gives a 5 by
            // 5 blur with 10 reads a pixel instead of 25.
            for (int i = 0; i < 5; ++i) sum += weights[i] * RedAt(*input.picture, point + step * static_cast<float>(i - 2));
            input.target.Set(x, y, {sum, sum, sum, sum});
        }
    }
}

/// Heights between two levels as the mask says, in two bytes: red the lower one.
void HeightsOfMask(const Input& input)
{
    const Ref<Texture> texture = input.values.TextureOf("_HeightMask");
    const PixelImage* mask = texture ? texture->Pixels() : nullptr;
    // Without a mask the target stays as it was.
    if (!mask) return;
    const float low = input.values.Float("_TargetHeight"), high = input.values.Float("_DefaultHeight");
    for (int y = 0; y < input.target.height; ++y) {
        for (int x = 0; x < input.target.width; ++x) {
            // Mask 0 gives `low`, 1 gives `high`. Both must lie in 0..1, as only 16 bits are
            // stored below.
            const int height = Mathx::RoundToInt(Mathx::Lerp(low, high, RedAt(*mask, CenterOf(input.target, x, y))) * 65535);
            // 1000 is 3 * 256 + 232 and is stored as red 232, green 3. A reader must take the
            // bytes unblended, or the parts no longer belong together.
            input.target.Set(x, y, Color32(static_cast<uint8_t>(height & 255), static_cast<uint8_t>(height >> 8), 0, 0));
        }
    }
}

/// Calls `next(colour of the source, point)` for each point.
template <class F>
void Repaint(const Input& input, F&& next)
{
    if (!input.picture) return;
    for (int y = 0; y < input.target.height; ++y) {
        for (int x = 0; x < input.target.width; ++x) {
            const Vector2 point = CenterOf(input.target, x, y);
            // The nearest pixel, so no new values arise between two pixels of the source.
            input.target.Set(x, y, next(input.picture->Sample(point.x, point.y, FilterMode::Point, TextureWrap::Clamp), point));
        }
    }
}

/// Lays pictures over the source, one after the other, as transparent as they are.
void BlendPhotos(const Input& input)
{
    struct Photo {
        const PixelImage* pixels;
        Vector4 place;  // scale and offset
    };
    std::vector<Photo> photos;
    // Names count from 1, and a later photo covers an earlier one. A number without a picture is
    // skipped. Collecting them first saves looking names up again for each pixel.
    for (int i = 1; i <= Mathx::ToInt(input.values.Float("_Pic_Length")); ++i) {
        const Ref<Texture> texture = input.values.TextureOf("_BlendTex" + std::to_string(i));
        const PixelImage* pixels = texture ? texture->Pixels() : nullptr;
        if (pixels) photos.push_back({pixels, input.values.Vector("_BlendTex_ST" + std::to_string(i))});
    }
    Repaint(input, [&](Color color, Vector2 point) {
        for (const Photo& photo : photos) {
            const float u = point.x * photo.place.x + photo.place.z, v = point.y * photo.place.y + photo.place.w;
            // Beyond its frame a photo adds nothing; clamped sampling would smear its border over
            // the rest.
            if (u < 0 || v < 0 || u > 1 || v > 1) continue;
            const Color above = photo.pixels->Sample(u, v, FilterMode::Point, TextureWrap::Clamp);
            // The photo counts as opaque and its alpha only sets the share. Half transparent over
            // an opaque source, the result keeps alpha 1; with its own alpha mixed in it would
            // drop to 0.75.
            color = Color::Lerp(color, above.WithAlpha(1), above.a);
        }
        return color;
    });
}

void GammaToLinear(const Input& input)
{
    Repaint(input, [](const Color& color, Vector2) { return color.Linear(); });
}

const struct DataPrograms {
    DataPrograms()
    {
        PixelPrograms::Add("Hidden/Home/Terrain/PaintHeight", 0, &RaiseOrLower);
        PixelPrograms::Add("Hidden/Home/Terrain/PaintHeight", 2, &MoveToHeight);
        PixelPrograms::Add("Hidden/Home/Terrain/PaintHeight", 3, &Smooth);
        PixelPrograms::Add("Hidden/Home/Terrain/PaintHeight", 4, &PaintLayer);
        // Both passes share one function: pass 0 blurs along x, pass 1 along y.
        PixelPrograms::Add("Hidden/Tank Terrain Tools/Blur Shader", 0, [](const Input& input) { Blur(input, {1, 0}); });
        PixelPrograms::Add("Hidden/Tank Terrain Tools/Blur Shader", 1, [](const Input& input) { Blur(input, {0, 1}); });
        PixelPrograms::Add("Hidden/Tank Terrain Tools/HeightmapLerp", 0, &HeightsOfMask);
        PixelPrograms::Add("Velmara Shaders/Util/PhotoBlend", 0, &BlendPhotos);
        PixelPrograms::Add("Velmara Shaders/Util/GammaToLinear", 0, &GammaToLinear);
    }
} dataPrograms;

}

}

/*
 * Computes brush strokes pixel by pixel on the processor, as programs registered under the name
 * and pass of the shader they stand for. One kind projects a mesh onto a canvas and stamps where
 * it lands. The other walks the texture of a model and asks for each pixel where it lies in the
 * box of the brush. Both split the mesh into triangles, visit the pixels of each and carry values
 * from the corners to the pixel. The new colour is mixed from the stamp and the pixel that the
 * target holds, so the order of strokes matters.
 */
#include "host/render/device/pixel_programs.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"

// Brushes: each draw is one stamp on a canvas of the interface, or on the texture of a model. Players keep these pictures.

namespace host
{

namespace
{

using Input = PixelPrograms::Input;

constexpr float Cross(Vector2 a, Vector2 b)
{
    // Twice the signed area of the triangle between both; 0 if they are parallel.
    return a.x * b.y - a.y * b.x;
}

/// Three places of a plane. What is known of them is known everywhere on it.
struct Corners {
    Vector2 a, b, c;

    // `At` divides by this area, so corners in line have no answer there.
    bool AreInLine() const { return Cross(b - a, c - a) == 0; }
    template <class V>
    V At(Vector2 point, const V& ofA, const V& ofB, const V& ofC) const
    {
        const float area = Cross(b - a, c - a);
        // The two quotients are the shares of b and c; a has the rest. With a (0, 0), b (4, 0), c
        // (0, 4) and the point (1, 2) they are 4/16 and 8/16, which leaves 0.25 for a. Outside the
        // triangle a share falls below 0 and the values run on in the same plane, which `ReachOf`
        // relies on.
        return ofA + (ofB - ofA) * (Cross(point - a, c - a) / area) + (ofC - ofA) * (Cross(b - a, point - a) / area);
    }
};

/// Calls `see(a, b, c)` with the vertices of each triangle.
template <class F>
void ForEachTriangle(const Mesh& mesh, int subMesh, F&& see)
{
    const MeshTopology topology = mesh.topology(subMesh);
    if (topology != MeshTopology::Triangles && topology != MeshTopology::Quads) return;
    const size_t sides = topology == MeshTopology::Quads ? 4 : 3;
    const std::span<const int> indices = mesh.indices(subMesh);
    const int base = mesh.GetBaseVertex(subMesh);
    // Indices at the end that don't fill a whole shape are left out.
    for (size_t i = 0; i + sides <= indices.size(); i += sides) {
        // A fan around the first corner: a quad 0 1 2 3 becomes 0 1 2 and 0 2 3.
        for (size_t j = i + 1; j + 1 < i + sides; ++j)
            see(static_cast<size_t>(indices[i] + base), static_cast<size_t>(indices[j] + base),
                static_cast<size_t>(indices[j + 1] + base));
    }
}

/// Calls `paint(x, y)` for each pixel within `area` whose middle lies in the triangle. Where two triangles meet, it belongs to
/// one of them.
template <class F>
void ForEachPixel(const Corners& corners, const Rect& area, F&& paint)
{
    // The first pixel whose middle is at or after the edge: 2.5 gives 2, 2.6 gives 3. It serves as
    // start and as excluded end, so triangles that share an edge leave no gap and paint no pixel
    // twice.
    const auto firstFrom = [](float edge) { return Mathx::ToInt(std::ceil(edge - 0.5f)); };
    const Vector2 points[] = {corners.a, corners.b, corners.c};
    for (int y = firstFrom(area.y); y < firstFrom(area.yMax()); ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        // Limits the wrong way round: a row that no side crosses stays empty.
        float left = area.xMax(), right = area.x;
        for (int i = 0; i < 3; ++i) {
            Vector2 low = points[i], high = points[(i + 1) % 3];
            // Sorted, so that a side shared by two triangles gives exactly the same x for both,
            // whichever way each runs along it.
            if (low.y > high.y) std::swap(low, high);
            // The upper end is excluded, so a corner at this height isn't counted for both sides
            // that meet in it from below and above. Level sides never pass, which keeps the
            // division below from dividing by 0.
            if (!(middle >= low.y && middle < high.y)) continue;
            const float x = low.x + (high.x - low.x) * ((middle - low.y) / (high.y - low.y));
            left = std::fmin(left, x), right = std::fmax(right, x);
        }
        const int end = firstFrom(std::fmin(right, area.xMax()));
        for (int x = firstFrom(std::fmax(left, area.x)); x < end; ++x) paint(x, y);
    }
}

/// The smallest area around some points.
Rect Around(std::initializer_list<Vector2> points)
{
    Vector2 low = *points.begin(), high = low;
    for (const Vector2 point : points) low = Vector2::Min(low, point), high = Vector2::Max(high, point);
    return Rect::MinMax(low.x, low.y, high.x, high.y);
}

Rect Overlap(const Rect& a, const Rect& b)
{
    // For areas that lie apart the upper limits come out below the lower ones, and `ForEachPixel`
    // then finds nothing to paint.
    return Rect::MinMax(std::fmax(a.x, b.x), std::fmax(a.y, b.y), std::fmin(a.xMax(), b.xMax()), std::fmin(a.yMax(), b.yMax()));
}

constexpr Vector2 MiddleOf(int x, int y)
{
    return {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
}

/// A picture that a shader reads; plain white without one.
struct Picture {
    const PixelImage* pixels = nullptr;

    Picture(const ShaderValues& values, PropertyKey key)
    {
        // Only the bare pointer is kept, so something else must hold the texture for as long as
        // this is used.
        if (const Ref<Texture> texture = values.TextureOf(key)) pixels = texture->Pixels();
    }
    Color At(Vector2 uv) const
    {
        // White changes nothing when multiplied: a missing mask lets all the paint through.
        if (!pixels || !pixels->width || !pixels->height) return Color::White;
        // Half a pixel: in a picture 4 wide, the middle of the first pixel, 0.125, reaches
        // `Sample` as 0.
        const Vector2 middle{0.5f / static_cast<float>(pixels->width), 0.5f / static_cast<float>(pixels->height)};
        return pixels->Sample(uv.x - middle.x, uv.y - middle.y, FilterMode::Bilinear, TextureWrap::Clamp);
    }
};

Color ColorOf(const ShaderValues& values)
{
    const Vector4 color = values.Vector("_Color");
    return {color.x, color.y, color.z, color.w};
}

/// Where nothing was before, the paint keeps its full colour, however thin it is.
Color Over(const Color& below, const Color& paint, float density)
{
    const float alpha = density + below.a * (1 - density);
    // Density 0.2 over alpha 0.5 gives alpha 0.6 and a third of the paint's colour; over alpha 0
    // the share is 1. If both are 0 there is nothing to divide by, and the old colour stays.
    return alpha > 0 ? Color::Lerp(below, paint, density / alpha).WithAlpha(alpha) : below;
}

void StampCanvas(const Input& input)
{
    const Mesh* mesh = input.draw.mesh;
    // The indices read positions and uvs alike, so a mesh with fewer uvs than vertices is not
    // drawn.
    if (!mesh || mesh->uvs(0).size() < mesh->vertices().size()) return;
    const Picture brush(input.values, "_MainTex");
    const Color color = ColorOf(input.values);
    const float strength = input.values.Float("_Alpha");
    const bool erases = input.values.Float("_BlendAlphaSrc") == 0;  // then the colour is that of the empty canvas

    const Matrix4 toView = input.draw.projection * input.draw.view * input.draw.models[0];
    const auto place = [&](size_t vertex) {
        const Vector3 point = toView.ProjectPoint(mesh->vertices()[vertex]);
        // From -1..1 to pixels of the area: with x 100 and width 200, a point at 0.5 lands on 250.
        return input.area.position() + Vector2::Scale(input.area.size(), {point.x * 0.5f + 0.5f, point.y * 0.5f + 0.5f});
    };
    const auto uv = [&](size_t vertex) { return Vector2{mesh->uvs(0)[vertex].x, mesh->uvs(0)[vertex].y}; };
    ForEachTriangle(*mesh, input.draw.subMesh, [&](size_t a, size_t b, size_t c) {
        const Corners corners{place(a), place(b), place(c)};
        const Rect area = Overlap(Around({corners.a, corners.b, corners.c}), input.area);
        ForEachPixel(corners, area, [&](int x, int y) {
            const Color stamp = brush.At(corners.At(MiddleOf(x, y), uv(a), uv(b), uv(c)));
            const Color old = input.target.Get(x, y);
            // All four parts move towards the colour, so alpha can fall, which `Over` can't do.
            // The alpha of the colour is a goal here and doesn't weaken the stroke.
            if (erases)
                input.target.Set(x, y, Color::Lerp(old, color, stamp.a * strength));
            else
                input.target.Set(x, y, Over(old, stamp * color, stamp.a * color.a * strength));
        });
    });
}

/// The pixels of a model's texture that the brush can reach in a triangle, at most the whole texture once: it repeats.
Rect ReachOf(const Corners& onTexture, const Corners& onBrush, Vector2 textureSize)
{
    const auto at = [&](float x, float y) { return onBrush.At({x, y}, onTexture.a, onTexture.b, onTexture.c); };
    // The map from brush to texture is flat over the triangle, so the four corners of the brush
    // bound all that it can touch. This spares a walk over a large triangle for a small stamp.
    Rect reach = Overlap(Around({onTexture.a, onTexture.b, onTexture.c}),
                         Around({at(-0.5f, -0.5f), at(0.5f, -0.5f), at(-0.5f, 0.5f), at(0.5f, 0.5f)}));
    // Without this, a triangle whose uvs span several repeats could stamp the same pixel more than
    // once in a stroke.
    reach.width = std::fmin(reach.width, textureSize.x), reach.height = std::fmin(reach.height, textureSize.y);
    return reach;
}

/// The brush is a box around the place that was touched, looking at the surface. What lies in it and faces it gets the stamp,
/// at the places of the texture that show it there.
void StampModel(const Input& input, bool erases)
{
    const Mesh* mesh = input.draw.mesh;
    if (!mesh || mesh->uvs(0).size() < mesh->vertices().size()) return;
    const Picture brush(input.values, "_MainTex"), mask(input.values, "_PaintMaskTex"), original(input.values, "_OriTex");
    const Vector4 tiling = input.values.Vector("_PaintMaskTex_ST");
    const Color color = ColorOf(input.values);
    const float strength = input.values.Float("_Alpha");

    const Matrix4& toWorld = input.draw.models[0];
    // From the model to the space of the brush, where the box runs from -0.5 to 0.5 on each axis.
    const Matrix4 toBrush = input.values.Matrix("_Matrix") * toWorld;
    const Vector4 direction = input.values.Vector("_Direction");
    // A mirrored model has a negative determinant and its triangles wind the other way, which
    // turns the normals computed below; the sign makes up for it.
    const Vector3 facing = Vector3{direction.x, direction.y, direction.z} * Mathx::Sign(toWorld.Determinant());
    const float leastFacing = input.values.Float("_NormalOffset");

    const Vector2 size{static_cast<float>(input.target.width), static_cast<float>(input.target.height)};
    // May lie outside the texture where uvs leave 0..1; the pixel is wrapped only when it is read
    // and written.
    const auto place = [&](size_t vertex) { return Vector2::Scale(size, {mesh->uvs(0)[vertex].x, mesh->uvs(0)[vertex].y}); };
    ForEachTriangle(*mesh, input.draw.subMesh, [&](size_t a, size_t b, size_t c) {
        const std::span<const Vector3> vertices = mesh->vertices();
        const Vector3 ofA = toBrush.TransformPoint(vertices[a]), ofB = toBrush.TransformPoint(vertices[b]),
                      ofC = toBrush.TransformPoint(vertices[c]);
        for (int axis = 0; axis < 3; ++axis) {
            // With all three corners beyond the same side, no part can be in the box. Triangles
            // that pass may still miss it; the test for each pixel settles that.
            if (std::fmin(ofA[axis], std::fmin(ofB[axis], ofC[axis])) > 0.5f) return;
            if (std::fmax(ofA[axis], std::fmax(ofB[axis], ofC[axis])) < -0.5f) return;
        }
        const Vector3 normal = Vector3::Cross(toWorld.TransformVector(vertices[b] - vertices[a]),
                                              toWorld.TransformVector(vertices[c] - vertices[a]));
        // Multiplying by the length avoids a division by 0 for a triangle without area. With a
        // direction of length 1 the limit is a cosine: 0.5 lets through what is turned away by up
        // to 60 degrees.
        if (Vector3::Dot(normal, facing) < leastFacing * normal.Length()) return;

        const Corners onTexture{place(a), place(b), place(c)}, onBrush{{ofA.x, ofA.y}, {ofB.x, ofB.y}, {ofC.x, ofC.y}};
        // Both are divided by: the first for each pixel, the second in `ReachOf`. A triangle seen
        // edge-on by the brush ends here.
        if (onTexture.AreInLine() || onBrush.AreInLine()) return;
        ForEachPixel(onTexture, ReachOf(onTexture, onBrush, size), [&](int x, int y) {
            const Vector3 at = onTexture.At(MiddleOf(x, y), ofA, ofB, ofC);
            if (std::fabs(at.x) > 0.5f || std::fabs(at.y) > 0.5f || std::fabs(at.z) > 0.5f) return;
            // Depth is left out: the stamp goes straight through the box.
            const Vector2 uv{at.x + 0.5f, at.y + 0.5f};
            const Color stamp = brush.At(uv);
            const float density = stamp.a * strength * mask.At({uv.x * tiling.x + tiling.z, uv.y * tiling.y + tiling.w}).r;

            const int width = input.target.width, height = input.target.height;
            // Wrapped after `at` is known, since that needs the place before repeating. The added
            // width is for negative numbers, whose remainder is negative: -3 in 256 becomes 253.
            x = (x % width + width) % width, y = (y % height + height) % height;
            const Color old = input.target.Get(x, y);
            if (erases) {
                const Vector2 place = MiddleOf(x, y);
                // Looked up by share of the target's size, so the original may have another size.
                // Without one, erasing leads to transparent.
                const Color before = original.pixels ? original.At({place.x / size.x, place.y / size.y}) : Color::Clear;
                input.target.Set(x, y, Color::Lerp(old, before, density));
            } else {
                input.target.Set(x, y, Over(old, stamp * color, density * color.a));
            }
        });
    });
}

const struct BrushPrograms {
    BrushPrograms()
    {
        // The number is the pass of the shader; for models, pass 0 paints and pass 1 erases.
        PixelPrograms::Add("Hidden/UI/UIPainter", 0, &StampCanvas);
        PixelPrograms::Add("Hidden/UI/ModelPainter", 0, [](const Input& input) { StampModel(input, false); });
        PixelPrograms::Add("Hidden/UI/ModelPainter", 1, [](const Input& input) { StampModel(input, true); });
    }
} brushPrograms;

}

}

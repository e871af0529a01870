/*
 * Turns items that are already laid out into vertices. Glyphs and sprites of the shared image go
 * into the text's own mesh in item order, while other sprites get one mesh per frame in the record
 * of their mesh index. A MeshWriter is offered each vertex in full but stores only the chosen
 * streams, so a partial rewrite must see the same items as the last full one, or the streams
 * differ in length. UploadTo then passes the chosen streams on to the mesh.
 */
#include "ui/hud/plates/text/head_text_geometry.h"

#include "host/maths/mathx.h"
#include "host/render/mesh.h"

#include <array>

namespace Draxen::TopLogos
{

using Hud::Extremes;

namespace
{

// The numeric values are added to uv2s.x, so their order is part of what the shader expects.
enum class DrawKind { Plain, Outline, SharedImage };

/// Fills the chosen streams of one mesh from their start.
class MeshWriter
{
public:
    // Only the chosen streams are emptied; the others keep their content and must still fit the
    // vertices that are about to be written.
    MeshWriter(HeadMeshInfo& mesh, unsigned streams, int alphaIndex) : mesh(mesh), streams(streams), uv2(GetTextUv2(alphaIndex))
    {
        if (streams & HeadMeshInfo::Shape) mesh.verts.clear(), mesh.uvs.clear();
        if (streams & HeadMeshInfo::Colors) mesh.color32s.clear();
        if (streams & HeadMeshInfo::AlphaIndices) mesh.uv2s.clear();
        if (streams & HeadMeshInfo::Triangles) mesh.tris.clear();
    }

    /// They count from the next vertex.
    void AddTriangles(std::span<const int> indices)
    {
        if (!(streams & HeadMeshInfo::Triangles)) return;
        // The offset is the count before the shape's own vertices, so its triangles must be added
        // ahead of them.
        for (const int index : indices) mesh.tris.push_back(vertexCount + index);
    }

    void AddVertex(Vector2 position, Vector2 uv, const Color& color, DrawKind kind)
    {
        if (streams & HeadMeshInfo::Shape) mesh.verts.push_back(position.WithZ()), mesh.uvs.push_back(uv);
        if (streams & HeadMeshInfo::Colors) mesh.color32s.emplace_back(color);
        // For alpha index 123 and an outline this stores (1.015, 0.235).
        if (streams & HeadMeshInfo::AlphaIndices) mesh.uv2s.push_back({uv2.x + static_cast<float>(kind), uv2.y});
        // Counts even when no stream takes the vertex, so indices come out the same whatever is
        // written.
        ++vertexCount;
    }

private:
    /// Each number stands in the middle of its hundredth.
    static Vector2 GetTextUv2(int alphaIndex)
    {
        // The half step keeps small rounding errors from reaching the neighbouring number. The
        // index must stay below 10000, as 10000 would give x = 1.005 and spill into the whole part
        // that holds the kind.
        return {static_cast<float>(alphaIndex / 100) * 0.01f + 0.005f, static_cast<float>(alphaIndex % 100) * 0.01f + 0.005f};
    }

    HeadMeshInfo& mesh;
    const unsigned streams;
    const Vector2 uv2;
    int vertexCount = 0;
};

// ---- Glyphs

bool CheckBlankCharacter(char16_t c)
{
    return c == u'\n' || c == u' ';
}

Color GlyphColorAt(float x, const HeadTextInfo& item, const HeadTextLook& look)
{
    // A colour from a tag wins over the gradient.
    if (item.color) return *item.color;
    const Vector2 size = look.range.size();
    // An empty range would mean a division by zero below, so it falls back to the plain colour.
    if (!look.gradient || size.x <= 0 || size.y <= 0) return look.color;
    // With a range from x = 10 to 110, an edge at 35 takes the gradient's colour at 0.25.
    return look.gradient->Evaluate(Mathx::Clamp01((x - look.range.min.x) / size.x));
}

void WriteGlyph(MeshWriter& mesh, const HeadTextInfo& item, const HeadTextLook& look)
{
    const Vector2 min = item.pos - item.size / 2, max = item.pos + item.size / 2;
    const auto writeCopy = [&](Vector2 offset, Color left, Color right, DrawKind kind) {
        // The corners follow as upper left, upper right, lower left, lower right; both triangles
        // share the diagonal from 0 to 3.
        static constexpr int QUAD[] = {0, 1, 3, 0, 3, 2};
        // Shadow and outline thus fade along with the text's own alpha.
        left.a *= look.color.a, right.a *= look.color.a;
        mesh.AddTriangles(QUAD);
        mesh.AddVertex(Vector2{min.x, max.y} + offset, item.ch.uvTopLeft(), left, kind);
        mesh.AddVertex(max + offset, item.ch.uvTopRight(), right, kind);
        mesh.AddVertex(min + offset, item.ch.uvBottomLeft(), left, kind);
        mesh.AddVertex(Vector2{max.x, min.y} + offset, item.ch.uvBottomRight(), right, kind);
    };

    const auto& [shadow, outline, shadowOffset] = look.overlay;
    // The copies are written from back to front, since later triangles of a mesh are drawn over
    // earlier ones. An offset of 1 moves the shadow one to the right and one down.
    if (shadow) writeCopy({shadowOffset, -shadowOffset}, look.shadowColor, look.shadowColor, DrawKind::Plain);
    if (outline) writeCopy({}, look.outlineColor, look.outlineColor, DrawKind::Outline);
    // The gradient is sampled at both edges of the glyph and blended between them, so neighbouring
    // glyphs join without a step.
    writeCopy({}, GlyphColorAt(min.x, item, look), GlyphColorAt(max.x, item, look), DrawKind::Plain);
}

// ---- Sprites

float RatioOrZero(float a, float b)
{
    return b != 0 ? a / b : 0;
}

Extremes Filled(Extremes box, FillAmountType type, float amount)
{
    switch (type) {
        // A box from 0 to 100 with an amount of 0.25 keeps 75 to 100 here, and 0 to 25 in the case
        // for the right side.
        case FillAmountType::Left: box.min.x = Mathx::Lerp(box.min.x, box.max.x, 1 - amount); break;
        case FillAmountType::Right: box.max.x = Mathx::Lerp(box.min.x, box.max.x, amount); break;
        case FillAmountType::Top: box.max.y = Mathx::Lerp(box.min.y, box.max.y, amount); break;
        case FillAmountType::Bottom: box.min.y = Mathx::Lerp(box.min.y, box.max.y, 1 - amount); break;
        default: break;
    }
    return box;
}

Vector2 ClampInto(const Extremes& box, Vector2 point)
{
    return {Mathx::Clamp(point.x, box.min.x, box.max.x), Mathx::Clamp(point.y, box.min.y, box.max.y)};
}

/// Where the frames of a sprite item go, and what its fill amount leaves of that.
class SpriteShape
{
public:
    // Measures all frames at once, so that each of them is written with the same scale and box and
    // an animation doesn't jump. The item needs at least one frame.
    SpriteShape(const HeadTextInfo& item, const HeadTextLook& look)
        : middle(item.pos), color(Color::White.WithAlpha(look.color.a)),
          kind(item.meshIndex == HeadTextInfo::OWN_MESH ? DrawKind::SharedImage : DrawKind::Plain)
    {
        Vector2 extents;
        for (const Ref<Sprite>& frame : item.sprites) {
            extents = Vector2::Max(extents, frame->bounds().extents.XY());
            for (const Vector2 uv : frame->uv()) texture.Include(uv);
        }
        const Vector2 natural = item.sprites.front()->bounds().size().XY(), size = look.stretchedSize.value_or(item.size);
        const Vector2 stretch{RatioOrZero(size.x, natural.x), RatioOrZero(size.y, natural.y)};
        // Without stretching, the height alone sets the scale: a sprite of 2 by 1 units in an item
        // of 50 by 20 is scaled by 20 and drawn 40 wide.
        scale = look.stretchedSize ? stretch : Vector2::One * stretch.y;

        // A later frame that is larger than the first widens the box, which is never smaller than
        // the item.
        const Vector2 half = Vector2::Max(Vector2::Scale(stretch, extents), item.size / 2);
        area = {middle - half, middle + half};
        filledArea = Filled(area, look.fillAmountType, look.fillAmount);
        filledTexture = Filled(texture, look.fillAmountType, look.fillAmount);
    }

    void Write(MeshWriter& mesh, const Sprite& frame, bool isSliced) const
    {
        isSliced ? WriteSliced(mesh, frame) : WritePlain(mesh, frame);
    }

private:
    /// The four lines of a nine-slice along one axis, rising.
    struct Slices {
        std::array<float, 4> places, uvs;
    };

    void WritePlain(MeshWriter& mesh, const Sprite& frame) const
    {
        const Vector2 centre = frame.bounds().center.XY();
        const std::vector<Vector2>&vertices = frame.vertices(), &uvs = frame.uv();
        mesh.AddTriangles(frame.triangles());
        for (size_t i = 0; i < vertices.size(); ++i) {
            // Subtracting the centre puts the middle of the frame on the item's position, wherever
            // the sprite's own origin lies.
            const Vector2 position = middle + Vector2::Scale(scale, vertices[i] - centre);
            // Vertices beyond the filled part slide onto its edge instead of being dropped. Their
            // number doesn't depend on the fill amount, so triangles stay valid when only that
            // changes.
            mesh.AddVertex(ClampInto(filledArea, position), ClampInto(filledTexture, uvs.at(i)), color, kind);
        }
    }

    Slices SlicesAlong(int axis, const Sprite& frame) const
    {
        const float pixels = frame.rect.size()[axis], length = area.size()[axis];
        // Components x and z of the border are the low and high insets along x, y and w those
        // along y.
        const float lowBorder = frame.border[axis], highBorder = frame.border[axis + 2];
        const auto share = [&](float part) { return Mathx::Clamp01(RatioOrZero(part, pixels)); };
        const auto uvAt = [&](float part) { return texture.min[axis] + texture.size()[axis] * share(part); };
        // Borders that don't fit together shrink to their share of the sprite: two of 10 in a
        // sprite of 40 pixels become 4 each over a length of 16.
        const auto inset = [&](float border) { return lowBorder + highBorder > length ? length * share(border) : border; };

        const float low = filledArea.min[axis], high = filledArea.max[axis];
        // Inner lines outside the filled part collapse onto its edge, which leaves cells of no
        // width but keeps the count at 16 vertices.
        return {{low, Mathx::Clamp(area.min[axis] + inset(lowBorder), low, high),
                 Mathx::Clamp(area.max[axis] - inset(highBorder), low, high), high},
                {filledTexture.min[axis], uvAt(lowBorder), uvAt(pixels - highBorder), filledTexture.max[axis]}};
    }

    void WriteSliced(MeshWriter& mesh, const Sprite& frame) const
    {
        // The grid has four vertices per row, so a + 4 lies below a. 3, 7 and 11 end their rows
        // and start no cell.
        for (const int a : {0, 1, 2, 4, 5, 6, 8, 9, 10})  // the upper left vertex of each cell
            mesh.AddTriangles(std::array{a, a + 1, a + 4, a + 1, a + 5, a + 4});
        const Slices columns = SlicesAlong(0, frame), rows = SlicesAlong(1, frame);
        // The slices rise but the vertices start at the top, so rows are taken from 3 down to 0.
        for (size_t y = 4; y-- > 0;) {
            for (size_t x = 0; x < 4; ++x)
                mesh.AddVertex({columns.places[x], rows.places[y]}, {columns.uvs[x], rows.uvs[y]}, color, kind);
        }
    }

    Vector2 middle, scale;
    Color color;
    DrawKind kind;
    Extremes area, texture, filledArea, filledTexture;
};

}

void WriteVertices(std::span<const HeadTextInfo> items, const HeadTextLook& look, unsigned streams, HeadMeshInfo& own,
                   std::span<HeadImageInfo> images)
{
    // Creating the writer already empties the chosen streams, so a text without items ends up with
    // an empty mesh.
    MeshWriter ownMesh(own, streams, look.alphaIndex);
    for (const HeadTextInfo& item : items) {
        if (item.isText()) {
            if (!CheckBlankCharacter(item.c)) WriteGlyph(ownMesh, item, look);
            continue;
        }
        const SpriteShape shape(item, look);
        const bool isSliced = CheckSpriteSliced(*item.sprites.front());
        if (item.meshIndex == HeadTextInfo::OWN_MESH) {
            shape.Write(ownMesh, *item.sprites.front(), isSliced);
            continue;
        }
        std::vector<HeadMeshInfo>& frames = images[static_cast<size_t>(item.meshIndex)].infoList;
        // Records that remain keep the streams that aren't rewritten now.
        frames.resize(item.sprites.size());
        for (size_t i = 0; i < frames.size(); ++i) {
            MeshWriter frameMesh(frames[i], streams, look.alphaIndex);
            shape.Write(frameMesh, *item.sprites[i], isSliced);
        }
    }
}

void HeadMeshInfo::UploadTo(Mesh& mesh, unsigned streams) const
{
    // Clearing takes the old triangles away before the vertices they refer to may become fewer. As
    // it takes the other streams too, Triangles must be asked for together with all of them.
    if (streams & Triangles) mesh.Clear();
    if (streams & Shape) mesh.SetVertices(verts), mesh.SetUvs(0, uvs);
    if (streams & Colors) mesh.SetColors(color32s);
    if (streams & AlphaIndices) mesh.SetUvs(1, uv2s);
    // Comes last, because the indices need their vertices to be in place.
    if (streams & Triangles) mesh.SetTriangles(tris);
}

}

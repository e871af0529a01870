/*
 * Draws a polyline as one separate quad for each pair of neighbouring points, coloured by the
 * graphic and textured by an optional sprite. The setters store a value and mark what it affects,
 * and BuildMesh later reads the stored state.
 */
#include "host/ui/line_graphic.h"

#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/ui/vertex_stream.h"

namespace host
{

void LineGraphic::SetPoints(std::vector<Vector2> points)
{
    points_ = std::move(points);
    MarkVertices();
}

void LineGraphic::SetSprite(Sprite* sprite)
{
    if (sprite_ == Ref<Sprite>(sprite)) return;
    sprite_ = sprite;
    // The sprite decides both the texture coordinates in the vertices and the texture of the
    // material, so both are marked.
    MarkVertices();
    MarkMaterial();
}

Texture* LineGraphic::mainTexture() const
{
    const Sprite* shown = sprite_.Get();
    Texture* texture = shown ? shown->texture.Get() : nullptr;
    // Covers a missing sprite as well as a sprite without a texture.
    return texture ? texture : Graphic::mainTexture();
}

void LineGraphic::BuildMesh(VertexStream& mesh)
{
    const Color32 tint(color());
    const Sprite* shown = sprite_.Get();
    const Vector4 uv = shown ? shown->OuterUv() : Vector4{0, 0, 1, 1};  // left, bottom, right, top
    // Starting at 1 means that no points or a single one give no quads.
    for (size_t i = 1; i < points_.size(); ++i) {
        const Vector2 from = points_[i - 1], to = points_[i], along = (to - from).Normalized() * (thickness_ / 2);
        // A quarter turn of `along`, which is half the thickness long. From (0, 0) to (10, 0) with
        // a thickness of 2 it is (0, 1), so the quad spans -1 to 1 in y.
        const Vector2 aside{-along.y, along.x};
        mesh.AddVertex(from - aside, tint, {uv.x, uv.y});
        mesh.AddVertex(from + aside, tint, {uv.x, uv.w});
        mesh.AddVertex(to + aside, tint, {uv.z, uv.w});
        mesh.AddVertex(to - aside, tint, {uv.z, uv.y});
        mesh.AddQuadTriangles();
    }
}

void LineGraphic::Describe(TypeBuilder<LineGraphic>& t)
{
    t.Name("Host.UI.LineGraphic").Base<Graphic>();
    t.SavedProperty("Points", &LineGraphic::points_, &LineGraphic::points, &LineGraphic::SetPoints);
    t.SavedProperty("LineThickness", &LineGraphic::thickness_, &LineGraphic::thickness, &LineGraphic::SetThickness);
    t.SavedProperty("sprite", &LineGraphic::sprite_, &LineGraphic::sprite, &LineGraphic::SetSprite);
}

static const Registered<LineGraphic> registered;

}

/*
 * Widens each triangle of a graphic by the outline's width and extends its texture coordinates to
 * match, so that the picture keeps its size within the larger area. The width comes from the
 * material on the first SetParams, which also marks the vertices so that ModifyMesh runs with it.
 * ModifyMesh takes the mesh apart into separate triangles, passes each through Expand and writes
 * them back.
 */
#include "ui/effects/ui_outline.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

void UIOutline::Start()
{
    const Ref<Shader> shader = graphic() ? graphic()->material()->shader() : nullptr;
    if (shader && shader->name == "Velmara Shaders/UI/UIOutline") SetParams();
}

void UIOutline::SetParams()
{
    if (!graphic()) return;
    const Ref<Material> material = graphic()->material();
    // The flag is set only once a graphic exists, and ModifyMesh counts on that when it uses the
    // graphic unchecked.
    if (std::exchange(hasInitParams, true)) {
        material->SetColor("_OutlineColor", OutlineColor);
        material->SetFloat("_OutlineWidth", OutlineWidth);
    } else {
        OutlineColor = material->GetColor("_OutlineColor");
        OutlineWidth = material->GetFloat("_OutlineWidth");
        MarkVertices();
    }
}

namespace
{

Vector2 UvOf(const UiVertex& vertex)
{
    return {vertex.uv0.x, vertex.uv0.y};
}

struct Edge {
    Vector2 way, uvWay;

    Edge(const UiVertex& from, const UiVertex& to) : way((to.position - from.position).XY()), uvWay(UvOf(to) - UvOf(from)) {}

    /// How the texture coordinate changes with one unit along the axis. A blank's edges have no length.
    Vector2 UvPerUnit(int axis) const
    {
        // The sign makes the result independent of the edge's direction. From x 0 to 10 with u
        // from 0 to 0.5 it is 0.05 per unit; backwards, -0.05 * -1 gives 0.05 again.
        const float length = way.Length();
        return length > 0 ? uvWay / length * (way[axis] > 0 ? 1.0f : -1.0f) : Vector2::Zero;
    }
};

void Expand(std::span<UiVertex, 3> corners, float width)
{
    Vector2 low = corners[0].position.XY(), high = low, uvMin = UvOf(corners[0]), uvMax = uvMin;
    for (const UiVertex& corner : corners) {
        low = Vector2::Min(low, corner.position.XY()), high = Vector2::Max(high, corner.position.XY());
        uvMin = Vector2::Min(uvMin, UvOf(corner)), uvMax = Vector2::Max(uvMax, UvOf(corner));
    }
    const Vector2 centre = (low + high) / 2;

    const Edge first(corners[0], corners[1]), second(corners[1], corners[2]);
    // Expects the right angle at the second corner, so that one of the two edges is flat and the
    // other upright. A slanting edge would mix the changes along both axes.
    const bool isFirstFlatter = std::abs(first.way.Normalized().x) > std::abs(second.way.Normalized().x);
    const Vector2 uvPerX = (isFirstFlatter ? first : second).UvPerUnit(0),
                  uvPerY = (isFirstFlatter ? second : first).UvPerUnit(1);

    for (UiVertex& corner : corners) {
        // Both triangles of a rectangle have the same bounds, so their common corners move alike
        // and no gap opens. A blank's corners all lie on the centre and shift together, so it
        // stays empty.
        const Vector2 move{corner.position.x > centre.x ? width : -width, corner.position.y > centre.y ? width : -width};
        const Vector2 uvMove = uvPerX * move.x + uvPerY * move.y;
        corner.position += move.WithZ();
        corner.uv0 += {uvMove.x, uvMove.y, 0, 0};
        // These bounds were measured before any corner moved, so they leave out the added margin.
        corner.uv1 = {uvMin.x, uvMin.y, 0, 0};
        corner.uv2 = {uvMax.x, uvMax.y, 0, 0};
    }
}

}

void UIOutline::ModifyMesh(VertexStream& mesh)
{
    if (Canvas* const canvas = hasInitParams ? graphic()->canvas() : nullptr)
        canvas->extraChannels |= CanvasChannels::TexCoord1 | CanvasChannels::TexCoord2;
    static std::vector<UiVertex> corners;
    mesh.ReadTriangles(corners);
    for (size_t i = 0; i + 3 <= corners.size(); i += 3) Expand(std::span(corners).subspan(i).first<3>(), OutlineWidth);
    mesh.Clear();
    mesh.WriteTriangles(corners);
}

void UIOutline::Describe(TypeBuilder<UIOutline>& t)
{
    t.Name("Host.UI.UIOutline").Base<MeshEffect>();
    t.Saved("OutlineColor", &UIOutline::OutlineColor);
    t.Saved("OutlineWidth", &UIOutline::OutlineWidth);
    // After this the next SetParams reads from the material again instead of writing to it.
    t.Method<Access::None>("OnShelved", [](UIOutline& outline) { outline.hasInitParams = false; });
}

static const Registered<UIOutline> registered;

}

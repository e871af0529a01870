/*
 * Lets a component alter the mesh of the graphic on the same object. Changes to an effect mark
 * that graphic's vertices, and the outline then does its work in ModifyMesh: it reads the
 * triangles, puts four shifted and tinted copies in front of them and writes the whole list back.
 */
#include "host/ui/mesh_effect.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/graphic.h"
#include "host/ui/vertex_stream.h"

namespace host
{

Graphic* MeshEffect::graphic() const
{
    return gameObject().GetComponent<Graphic>().Get();
}

void MeshEffect::MarkVertices() const
{
    // Without a graphic there is nothing to rebuild, and the call does nothing.
    if (Graphic* changed = graphic()) changed->MarkVertices();
}

void TextOutline::SetEffectColor(const Color& wanted)
{
    if (color == wanted) return;
    color = wanted;
    MarkVertices();
}

void TextOutline::SetEffectDistance(Vector2 wanted)
{
    if (distance == wanted) return;
    distance = wanted;
    MarkVertices();
}

void TextOutline::ModifyMesh(VertexStream& mesh)
{
    // Both lists are kept between calls to reuse their memory. All outlines share them, so one
    // call has to finish before another begins.
    static auto& corners = *new std::vector<UiVertex>;
    static auto& all = *new std::vector<UiVertex>;
    mesh.ReadTriangles(corners);
    all.clear();
    const Color32 tint(color);
    for (const Vector2 side : {Vector2{1, 1}, Vector2{1, -1}, Vector2{-1, 1}, Vector2{-1, -1}}) {
        // A distance of (1, -1) yields the four diagonals (1, -1), (1, 1), (-1, -1) and (-1, 1),
        // so the signs of the distance change just the order of the copies.
        const Vector2 by = Vector2::Scale(distance, side);
        for (const UiVertex& corner : corners) {
            UiVertex& copy = all.emplace_back(corner);
            copy.position += by.WithZ();
            copy.color = tint;
            // Multiplies two alphas of 0 to 255: 128 and 128 give 16384 / 255, cut to 64. Faded
            // parts of the picture thus get a fainter outline.
            if (useGraphicAlpha) copy.color.a = static_cast<uint8_t>(tint.a * corner.color.a / 255);
        }
    }
    // The originals go last so that they are drawn over their copies. The list ends up five times
    // as long: 3 corners become 15.
    all.insert(all.end(), corners.begin(), corners.end());
    mesh.WriteTriangles(all);
}

void MeshEffect::Describe(TypeBuilder<MeshEffect>& t)
{
    t.Name("Host.UI.MeshEffect").Base<UiComponent>();
}

void TextOutline::Describe(TypeBuilder<TextOutline>& t)
{
    t.Name("Host.UI.TextOutline").Base<MeshEffect>();
    t.SavedProperty("effectColor", &TextOutline::color, &TextOutline::effectColor, &TextOutline::SetEffectColor);
    t.SavedProperty("effectDistance", &TextOutline::distance, &TextOutline::effectDistance, &TextOutline::SetEffectDistance);
    t.Saved("useGraphicAlpha", &TextOutline::useGraphicAlpha);
}

static const Registered<MeshEffect, TextOutline> registered;

}

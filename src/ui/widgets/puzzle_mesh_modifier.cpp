/*
 * Gives each vertex the piece's two values and its relative place in the rectangle, through uv1.
 */
#include "ui/widgets/puzzle_mesh_modifier.h"

#include "host/object/describe.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

void PuzzleMeshModifier::ModifyMesh(VertexStream& mesh)
{
    // The canvas has to carry this extra channel for uv1 to reach the shader.
    if (Canvas* canvas = graphic()->canvas()) canvas->extraChannels |= TexCoord1;
    const Rect rect = rectTransform().rect();
    for (int i = 0; i < mesh.count(); ++i) {
        UiVertex& vertex = mesh.At(i);
        // With x = -50 and width 100, a vertex at 0 gets 0.5.
        vertex.uv1 = {floor, ceil, (vertex.position.x - rect.x) / rect.width, (vertex.position.y - rect.y) / rect.height};
    }
}

void PuzzleMeshModifier::Describe(TypeBuilder<PuzzleMeshModifier>& t)
{
    t.Name("Draxen.PuzzleMeshModifier").Base<MeshEffect>();
    t.Saved<Access::None>("floor", &PuzzleMeshModifier::floor);
    t.Saved<Access::None>("ceil", &PuzzleMeshModifier::ceil);
}

static const Registered<PuzzleMeshModifier> registered;

}

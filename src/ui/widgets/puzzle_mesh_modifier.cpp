#include "ui/widgets/puzzle_mesh_modifier.h"

#include "host/object/describe.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

void PuzzleMeshModifier::ModifyMesh(VertexStream& mesh)
{
    if (Canvas* canvas = graphic()->canvas()) canvas->extraChannels |= TexCoord1;
    for (int i = 0; i < mesh.count(); ++i) {
        Vector4& uv = mesh.At(i).uv1;
        uv.x = floor, uv.y = ceil;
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

#pragma once

#include "host/ui/mesh_effect.h"

namespace Draxen
{
using namespace host;

/// Hands a puzzle piece's range of values and the place in its rectangle to its shader, in the second texture coordinate.
class PuzzleMeshModifier : public MeshEffect
{
public:
    float floor = 0, ceil = 1;

    void ModifyMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<PuzzleMeshModifier>& t);
};

}

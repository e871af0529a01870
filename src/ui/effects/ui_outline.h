#pragma once

#include "core/names.h"
#include "host/ui/mesh_effect.h"

namespace Draxen
{

/// Makes room around each triangle for the outline shader, which draws a glyph and its outline in one pass. The second and
/// third texture coordinates tell it the corners of the glyph's own picture.
class UIOutline : public MeshEffect
{
public:
    Color OutlineColor = Color::White;
    float OutlineWidth = 0;  // units of the canvas

    /// The first call takes the values from the material, later ones write them there.
    void SetParams();
    void ModifyMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<UIOutline>& t);

protected:
    void Start() override;

private:
    bool hasInitParams = false;
};

}

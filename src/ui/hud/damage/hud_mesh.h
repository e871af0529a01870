#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/object/ref.h"
#include "ui/hud/extremes.h"

#include <vector>

namespace Draxen
{

class HudMesh;

/// One sprite of a damage number.
struct HudVertex {
    HudMesh* hudMesh;  // that of its texture
    float offset;      // pixels from the number's left edge
    Vector2 size;
    Hud::Extremes uv;
};

/// Where all sprites of a number stand.
struct HudPose {
    Vector3 worldPos;  // the anchor, in the interface camera's world
    Vector2 move;      // from there, in pixels before scaling
    float scale = 1;
    uint8_t alpha = 255;

    friend bool operator==(const HudPose&, const HudPose&) = default;
};

/// All sprites of damage numbers that share a texture, as one mesh. Every vertex stands on its number's anchor, and the shader
/// moves it by its second texture coordinates. The mesh never shrinks: what it doesn't need repeats its last vertex.
class HudMesh
{
public:
    const Ref<Texture> texture;
    const Ref<Material> material;
    int quadCount = 0;  // of the live numbers, hidden ones too
    bool isDirty = false;

    HudMesh(const Ref<Texture>& texture, const Ref<Material>& material) : texture(texture), material(material) {}

    void PrepareWrite() { written = 0; }
    void FillVertex(const HudVertex& quad, const HudPose& pose);
    void UpdateMesh();  // uploads what was written

    bool isDrawn() const { return written > 0; }
    Ref<Mesh> mesh() const { return mesh_; }

private:
    void Resize(size_t count);

    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs, offsets;
    std::vector<Color32> colors;
    size_t written = 0;  // vertices
    Ref<Mesh> mesh_;
};

}

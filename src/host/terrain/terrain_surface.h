#pragma once

#include "host/object/ref.h"

#include <vector>

namespace host
{

class Material;
class Mesh;
class Terrain;
class Texture2D;

/// What cameras see of a terrain: a mesh of its heights, and a material that mixes its layers.
class TerrainSurface
{
public:
    ~TerrainSurface();
    void Draw(const Terrain& terrain);  // in this frame

private:
    void BuildMesh(const Terrain& terrain);
    void BuildMaterial(const Terrain& terrain);

    Ref<Mesh> mesh;
    Ref<Material> material;
    std::vector<Ref<Texture2D>> weights;  // of four layers each
    uint32_t heightVersion = 0, layerVersion = 0;
};

}

#pragma once

#include "host/render/device/device_copy.h"

#include <cstdint>
#include <vector>

namespace host
{

class Mesh;
class SkinnedMeshRenderer;

/// The vertices and triangles of a mesh on the device. Places of its parts in a program: programs/common.glsl.
class GlMesh : public DeviceCopy
{
public:
    ~GlMesh() override;

    // As it is now.
    static GlMesh& Of(const Mesh& mesh) { return Of(mesh, nullptr); }
    static GlMesh& Of(const SkinnedMeshRenderer& skin);  // with its shapes, not yet posed

    void Draw(int subMesh, int instances) const;  // what has been bound
    void Bind() const;

private:
    struct Part {
        uint32_t topology;
        int count, first, baseVertex;
    };
    static GlMesh& Of(const Mesh& mesh, const SkinnedMeshRenderer* shaped);
    void Load(const Mesh& mesh, const SkinnedMeshRenderer* shaped);
    void LoadVertices(const Mesh& mesh, const SkinnedMeshRenderer* shaped);
    void LoadIndices(const Mesh& mesh);

    uint32_t layout = 0, vertices = 0, indices = 0;
    uint32_t context = 0, version = 0, shapeVersion = 0;
    std::vector<Part> parts;
};

}

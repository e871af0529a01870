#pragma once

#include "host/render/device/device_copy.h"

#include <cstdint>
#include <vector>

namespace host
{

class Mesh;

/// The vertices and triangles of a mesh on the device. Places of its parts in a program: programs/common.glsl.
class GlMesh : public DeviceCopy
{
public:
    ~GlMesh() override;

    static GlMesh& Of(const Mesh& mesh);  // as it is now

    void Draw(int subMesh, int instances) const;  // what has been bound
    void Bind() const;

private:
    struct Part {
        uint32_t topology;
        int count, first, baseVertex;
    };
    void Load(const Mesh& mesh);
    void LoadVertices(const Mesh& mesh);
    void LoadIndices(const Mesh& mesh);

    uint32_t layout = 0, vertices = 0, indices = 0;
    uint32_t context = 0, version = 0;
    std::vector<Part> parts;
};

}

#pragma once

#include "host/render/device/device_copy.h"

#include <cstdint>
#include <vector>

namespace host
{

class GlStream;
class Mesh;
class SkinnedMeshRenderer;

/// The vertices and triangles of a mesh on the device. Places of its parts in a program: programs/common.glsl. They have a buffer
/// of their own, or lie in the stream while the mesh changes in every frame.
class GlMesh : public DeviceCopy
{
public:
    ~GlMesh() override;

    // As it is now.
    static GlMesh& Updated(const Mesh& mesh, GlStream& stream, bool withOutwards = false)
    {
        return Updated(mesh, nullptr, stream, withOutwards);
    }
    static GlMesh& Updated(const SkinnedMeshRenderer& skin, GlStream& stream);  // with its shapes, not yet posed

    void Draw(int subMesh, int instances) const;  // what has been bound
    void Bind() const;

private:
    struct Part {
        uint32_t topology;
        int count;
        size_t first;  // byte of the buffer
        int baseVertex;
    };
    static GlMesh& Updated(const Mesh& mesh, const SkinnedMeshRenderer* shaped, GlStream& stream, bool withOutwards);
    void Load(const Mesh& mesh, const SkinnedMeshRenderer* shaped, GlStream* stream);
    void CollectIndices(const Mesh& mesh, std::vector<std::byte>& all);

    uint32_t layout = 0, buffer = 0;
    uint32_t context = 0, version = 0, shapeVersion = 0;
    uint32_t loadedIn = 0;   // the round of the stream,
    bool isPassing = false;  // which has the data only for that round
    bool hasNormals = false, hasColors = false;
    bool hasOutwards = false;  // once a program has read them
    std::vector<Part> parts;
};

}

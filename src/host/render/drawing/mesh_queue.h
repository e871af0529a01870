#pragma once

#include "host/render/drawing/kept_blocks.h"
#include "host/render/renderer.h"

namespace host
{

class Camera;

/// The meshes of `Graphics::DrawMesh` that cameras draw in this frame. Their storage serves frame after frame.
class MeshQueue
{
public:
    struct Entry {
        Ref<Mesh> mesh;
        Ref<Material> material;
        Ref<Camera> camera;  // none: all
        int subMesh = 0, layer = 0;
        ShadowCasting shadows = ShadowCasting::On;
        bool receiveShadows = true;
        int lightProbeUsage = 1;
        Bounds bounds;
        Ref<ComputeBuffer> arguments;  // of an indirect draw
        int argumentsOffset = 0;

        size_t firstModel = 0, modelCount = 0;  // set by `Add`
        int block = -1;
    };
    std::vector<Entry> entries;

    static MeshQueue& Get();

    void Add(Entry entry, std::span<const Matrix4> models, const PropertyValues* block);
    void Clear() { entries.clear(), models.clear(), blocks.Clear(); }

    std::span<const Matrix4> ModelsOf(const Entry& entry) const
    {
        return std::span(models).subspan(entry.firstModel, entry.modelCount);
    }
    const PropertyValues* BlockOf(const Entry& entry) const { return blocks.Find(entry.block); }

private:
    std::vector<Matrix4> models;
    KeptBlocks blocks;
};

}

#pragma once

#include "character/instancing/animation_bake.h"
#include "host/render/materials/property_values.h"

#include <memory>

namespace Draxen::AnimationInstancing
{

/// One instanced draw. The arrays of features that it doesn't use are empty.
struct InstancingPackage {
    Ref<Material> material;      // its own copy
    size_t instancingCount = 1;  // of this frame; may exceed the arrays. A new one counts as in use.
    PropertyValues propertyBlock;
    std::vector<Matrix4> worldMatrix;
    std::vector<float> frameIndex, preFrameIndex, transitionProgress;
    std::vector<Vector4> lightmapOffset, lightmapColorDir;
};

/// The draws of one mesh with the same materials and lightmap, one for each bone texture.
struct MaterialBlock {
    std::vector<Ref<Material>> materials;
    int lightmapIndex = -1;
    int users = 0;
    std::vector<InstancingPackage> packageList;
};

/// One renderer of an instanced object.
struct RenderEntry {
    Ref<Renderer> renderer;
    Ref<Transform> worldTransform;
    std::shared_ptr<MaterialBlock> block;  // null without a mesh
};

/// The render record of an object.
struct LodInfo {
    Bounds bounds;                     // of the last renderer with a mesh, at registration
    std::vector<RenderEntry> entries;  // the skinned ones first
    size_t skinnedCount = 0;
};

/// The meshes that are drawn instanced, and their batches.
class VertexCachePool
{
public:
    /// Gives each renderer its block. A skinned mesh is rewritten for the instancing shader when it first comes.
    void AddMeshVertex(LodInfo& record, const std::shared_ptr<const AnimationBake>& bake, int bonePerVertex, size_t capacity);
    /// Frees those of the record's blocks that drew nothing in the last frame and have no other user.
    void Release(LodInfo& record);
    void Clear();

    void ResetCounts();
    void Render();  // a batch with more instances than it holds is left out
    void RefreshMaterial();

private:
    struct VertexCache {
        Ref<Mesh> mesh;
        std::shared_ptr<const AnimationBake> bake;  // null for a static mesh
        std::vector<std::shared_ptr<MaterialBlock>> blocks;
    };

    static std::shared_ptr<MaterialBlock> BlockFor(VertexCache& cache, const Renderer& renderer, size_t capacity);

    std::vector<VertexCache> caches;
};

}

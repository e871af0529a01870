/*
 * Groups renderers that can be drawn together and draws each group with instanced calls. A cache
 * stands for one mesh, its blocks for one pairing of lightmap and materials, and a block has one
 * package per bone texture, or a single one without a bake, with arrays that hold a value per
 * instance. AddMeshVertex hands entries their block and counts its users; Release gives it back.
 * In each frame ResetCounts comes first, the items then fill the arrays, and Render draws what was
 * counted.
 */
#include "character/instancing/vertex_cache_pool.h"

#include "core/game_log.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/render_settings.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"

#include <algorithm>
#include <numeric>

namespace Draxen::AnimationInstancing
{

using Bones = std::vector<Ref<Transform>>;

/// The order in which the bake tool lays the bones out.
static Bones MergeBone(const LodInfo& record)
{
    // Bones keep the order of first appearance, each once: skins with A, B and B, C give A, B, C.
    Bones merged;
    for (const RenderEntry& entry : record.entries) {
        const auto skin = entry.renderer.As<SkinnedMeshRenderer>();
        if (!skin) continue;
        for (const Ref<Transform>& bone : skin->bones) {
            if (std::ranges::find(merged, bone) == merged.end()) merged.push_back(bone);
        }
    }
    return merged;
}

/// Empty when the renderer's bone indices hold as they are.
static std::vector<int> BoneRemap(const SkinnedMeshRenderer& skin, const Bones& merged)
{
    const auto placeOf = [&](const Transform* named) {
        // Matches by name, so bones that share a name map to the first of them; a null bone gives
        // -1.
        const auto found =
            std::ranges::find_if(merged, [&](auto& bone) { return bone && named && bone->name() == named->name(); });
        return found == merged.end() ? -1 : static_cast<int>(found - merged.begin());
    };
    if (skin.bones.size() == merged.size()) return {};
    // A skin without bones follows its parent: its one entry is the parent's place, or 0 if that
    // is not among the merged bones.
    if (skin.bones.empty()) return {std::max(placeOf(skin.transform().parent()), 0)};
    std::vector<int> remap;
    for (const Ref<Transform>& bone : skin.bones) remap.push_back(placeOf(bone.Get()));
    return remap;
}

/// The shader finds a vertex's weights in its colour and its bones in texture channel 2.
static void SetupBoneData(Mesh& mesh, std::span<const int> remap, int bonePerVertex)
{
    if (mesh.boneWeights.empty()) return;
    constexpr float Unused = -0.1f;
    std::vector<Color> weights;
    std::vector<Vector4> indices;
    for (const BoneWeight& vertex : mesh.boneWeights) {
        // Fewer than four weights are scaled to add up to 1, so 0.6 and 0.2 become 0.75 and 0.25;
        // all four are taken as they are.
        const float sum = bonePerVertex == 4 ? 1 : std::accumulate(vertex.weight, vertex.weight + bonePerVertex, 0.0f);
        const auto weight = [&](int i) { return i >= bonePerVertex ? Unused : bonePerVertex == 1 ? 1 : vertex.weight[i] / sum; };
        const auto index = [&](int i) {
            const auto bone = static_cast<size_t>(vertex.bone[i]);
            return static_cast<float>(remap.empty() ? vertex.bone[i] : bone < remap.size() ? remap[bone] : -1);
        };
        weights.push_back({weight(0), weight(1), weight(2), weight(3)});
        indices.push_back({index(0), index(1), index(2), index(3)});
    }
    // Overwrites the colours and channel 2 of the shared mesh, so its users must agree on one bone
    // order.
    mesh.SetColors(weights);
    mesh.SetUvs(2, indices);
    mesh.UploadMeshData(false);
}

static void BindBoneTextures(MaterialBlock& block, const AnimationBake& bake)
{
    // Package i belongs to bone texture i; BlockFor makes as many packages as the bake has
    // textures.
    for (size_t i = 0; i < block.packageList.size(); ++i) {
        Material& material = *block.packageList[i].material;
        Texture2D& texture = *bake.boneTexture[i];
        material.SetTexture("_boneTexture", &texture);
        material.SetInt("_boneTextureWidth", texture.width());
        material.SetInt("_boneTextureHeight", texture.height());
        material.SetInt("_boneTextureBlockWidth", bake.blockWidth);
        material.SetInt("_boneTextureBlockHeight", bake.blockHeight);
    }
}

static void RefreshBlockLightMapProperty(MaterialBlock& block)
{
    // Without a valid lightmap the arrays stay empty, and WriteInstance and Draw then skip the
    // lightmap values.
    if (block.lightmapIndex < 0 || block.lightmapIndex >= std::ssize(LightmapSettings::lightmaps)) return;
    const Lightmap& lightmap = LightmapSettings::lightmaps[static_cast<size_t>(block.lightmapIndex)];
    for (InstancingPackage& package : block.packageList) {
        package.lightmapOffset.resize(package.worldMatrix.size());
        package.lightmapColorDir.resize(package.worldMatrix.size());
        package.propertyBlock.SetTexture(LightmapSettings::ColorTexture, lightmap.color.Get());
        package.propertyBlock.SetTexture(LightmapSettings::DirectionTexture, lightmap.direction.Get());
        package.material->EnableKeyword("LIGHTMAP_ON");
    }
}

static void EndPackages(MaterialBlock& block)
{
    // The materials were made by BlockFor and belong to the block. Items may still hold the block,
    // and its empty list makes WriteInstance skip it.
    for (const InstancingPackage& package : block.packageList) DestroyLater(package.material.Get());
    block.packageList.clear();
}

std::shared_ptr<MaterialBlock> VertexCachePool::BlockFor(VertexCache& cache, const Renderer& renderer, size_t capacity)
{
    for (const auto& block : cache.blocks) {
        // The capacity is not compared: a block keeps the one it was made with.
        if (block->lightmapIndex == renderer.lightmapIndex && block->materials == renderer.sharedMaterials()) return block;
    }
    const auto block = std::make_shared<MaterialBlock>();
    block->materials = renderer.sharedMaterials();
    block->lightmapIndex = renderer.lightmapIndex;
    block->packageList.resize(cache.bake ? cache.bake->boneTexture.size() : 1);
    // Each package copies the material, so its keywords and textures do not reach the shared one.
    for (InstancingPackage& package : block->packageList) {
        package.material = New<Material>(*renderer.sharedMaterial());
        package.material->enableInstancing = true;
        package.material->EnableKeyword("INSTANCING_ON");
        package.worldMatrix.resize(capacity);
        // Without a bake the frame arrays stay empty, which later tells WriteInstance and Draw
        // that there is no clip data to send.
        if (!cache.bake) continue;
        package.material->EnableKeyword("_GPU_SKIN");
        for (auto* values : {&package.frameIndex, &package.preFrameIndex, &package.transitionProgress}) values->resize(capacity);
    }
    if (cache.bake) BindBoneTextures(*block, *cache.bake);
    return cache.blocks.emplace_back(block);
}

void VertexCachePool::AddMeshVertex(LodInfo& record, const std::shared_ptr<const AnimationBake>& bake, int bonePerVertex,
                                    size_t capacity)
{
    for (RenderEntry& entry : record.entries) {
        if (!entry.renderer || !entry.renderer->mesh()) continue;
        const auto skin = entry.renderer.As<SkinnedMeshRenderer>();
        const Ref<Mesh> mesh = skin ? skin->sharedMesh : entry.renderer->gameObject().GetComponent<MeshFilter>()->sharedMesh;
        record.bounds = entry.renderer->bounds();
        auto cache = std::ranges::find(caches, mesh, &VertexCache::mesh);
        // Only the first entry of a mesh sets its bake and rewrites its vertices; later ones share
        // the result.
        if (cache == caches.end()) {
            cache = caches.insert(cache, {mesh, skin ? bake : nullptr, {}});
            if (skin) SetupBoneData(*mesh, BoneRemap(*skin, MergeBone(record)), bonePerVertex);
        }
        entry.block = BlockFor(*cache, *entry.renderer, capacity);
        // Equality makes the warning come as the limit is crossed, at user 101 of 100, not for
        // each one after it.
        if (static_cast<size_t>(++entry.block->users) == capacity + 1)
            GameLog::Warn("{0}: there are more than {1}, and none shows while as many are in view", mesh->name, capacity);
        RefreshBlockLightMapProperty(*entry.block);
    }
}

void VertexCachePool::Release(LodInfo& record)
{
    const auto isIdle = [](const InstancingPackage& package) { return package.instancingCount == 0; };
    for (RenderEntry& entry : record.entries) {
        // Emptying the entry first makes a second Release of it do nothing.
        const auto block = std::exchange(entry.block, nullptr);
        // The last user frees the block, unless instances are still counted in it; then it stays
        // in its cache, where BlockFor can find it again.
        if (!block || --block->users > 0 || !std::ranges::all_of(block->packageList, isIdle)) continue;
        EndPackages(*block);
        for (VertexCache& cache : caches) std::erase(cache.blocks, block);
    }
    // Caches whose mesh is gone are dropped too; their materials are ended first, while the blocks
    // can still be reached.
    for (const VertexCache& cache : caches) {
        if (cache.mesh) continue;
        for (const auto& block : cache.blocks) EndPackages(*block);
    }
    std::erase_if(caches, [](const VertexCache& cache) { return !cache.mesh; });
}

void VertexCachePool::Clear()
{
    for (const VertexCache& cache : caches) {
        for (const auto& block : cache.blocks) EndPackages(*block);
    }
    caches.clear();
}

void VertexCachePool::ResetCounts()
{
    for (const VertexCache& cache : caches) {
        for (const auto& block : cache.blocks) {
            // The arrays keep their size and old values; only the count says how many slots are
            // valid.
            for (InstancingPackage& package : block->packageList) package.instancingCount = 0;
        }
    }
}

static void Draw(Mesh& mesh, InstancingPackage& package)
{
    static const PropertyKey Frame = "frameIndex", PreviousFrame = "preFrameIndex", Progress = "transitionProgress",
                             ScaleOffset = "_LightmapScaleOffset", ColorDir = "_LightmapColorDir";
    // Slots past the arrays were counted but not written, so an overfull package is left out
    // whole.
    if (package.instancingCount == 0 || package.instancingCount > package.worldMatrix.size()) return;
    PropertyValues& values = package.propertyBlock;
    if (!package.frameIndex.empty()) {
        // The arrays go over at full length; the matrix span below sets how many instances are
        // drawn.
        values.SetFloatArray(Frame, package.frameIndex);
        values.SetFloatArray(PreviousFrame, package.preFrameIndex);
        values.SetFloatArray(Progress, package.transitionProgress);
    }
    if (!package.lightmapOffset.empty()) {
        values.SetVectorArray(ScaleOffset, package.lightmapOffset);
        values.SetVectorArray(ColorDir, package.lightmapColorDir);
    }
    Graphics::DrawMeshInstanced(&mesh, std::span(package.worldMatrix).first(package.instancingCount), package.material.Get(),
                                {.shadows = ShadowCasting::Off, .receiveShadows = false}, &values);
}

void VertexCachePool::Render()
{
    for (const VertexCache& cache : caches) {
        if (!cache.mesh) continue;
        for (const auto& block : cache.blocks) {
            for (InstancingPackage& package : block->packageList) Draw(*cache.mesh, package);
        }
    }
}

// Binds the bone textures to the existing materials again; lightmap settings stay as they are.
void VertexCachePool::RefreshMaterial()
{
    for (const VertexCache& cache : caches) {
        if (!cache.bake) continue;
        for (const auto& block : cache.blocks) BindBoneTextures(*block, *cache.bake);
    }
}

}

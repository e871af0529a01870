#pragma once

#include "core/containers/native_list.h"
#include "render/environment/grass/grass_info.h"

namespace Gazon
{

enum class InstancedDrawMode : int { DrawSingle, DrawInstanced, DrawIndirect };

/// Collects the visible tufts of one level of one grass type, and draws them in one of three ways.
class InstancedDrawCallSender
{
public:
    static constexpr int BatchSize = 1000;

    Draxen::RawNativeList<int> grassIndices{Lifetime::Persistent};  // into the active data
    // Parallel to the indices, for instanced draws.
    Draxen::RawNativeList<Matrix4> matrixList{Lifetime::Persistent};
    Draxen::RawNativeList<Vector4> variantList{Lifetime::Persistent};

    explicit InstancedDrawCallSender(const GrassRenderInfoLOD& lod);
    ~InstancedDrawCallSender();

    void Reset() { grassIndices.size = matrixList.size = variantList.size = 0; }
    void Reserve(int count);

    // From any thread, once there is room.
    void AddObject(int i) { grassIndices.AddThreadSafe(i); }
    void AddObject(int i, const GrassInfo& grass);  // with its matrix and variant

    void FillInstancedMatrixList();  // for indices that came without

    void Draw(PropertyValues& mpb);
    void DrawIndirect(PropertyValues& mpb, bool useHizDepthOcclusion, CommandBuffer* cullingCmb);
    void DrawSingle(PropertyValues& mpb);

private:
    bool PrepareMaterial(bool instancing);  // false when the level lacks its mesh or material
    std::span<const int> indices() const { return {grassIndices.data.data(), static_cast<size_t>(grassIndices.size)}; }
    void RecordCulling(CommandBuffer& cmd);

    const GrassRenderInfoLOD& lod;
    Held<ComputeBuffer> indexBuffer;         // the tufts that the indirect draw shows
    Held<ComputeBuffer> cullingIndexBuffer;  // those that the occlusion pass chooses from
    Held<ComputeBuffer> argBuffer;
};

}

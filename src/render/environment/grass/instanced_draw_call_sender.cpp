/*
 * Draws the tufts whose indices culling has collected, in instanced batches, by one indirect draw
 * or one by one. Reset comes first, then Reserve if threads will add, then the indices. Draw also
 * needs the matrices and variants, which come with AddObject or from FillInstancedMatrixList; the
 * other two ways need only the indices. These point into the active data, which therefore must be
 * the same when collecting and drawing.
 */
#include "render/environment/grass/instanced_draw_call_sender.h"

#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/environment/grass/grass_manager_data.h"
#include "render/property_id.h"

namespace Gazon
{

using Draxen::operator""_id;

static constexpr int FirstIndexCapacity = 64;
static constexpr int FewestWorthCulling = 16;
static constexpr Bounds infBounds{{}, Vector3::One * 1.7014117e38f};

static Graphics::MeshOptions WithoutShadows(bool lightProbes)
{
    return {.shadows = ShadowCasting::Off, .receiveShadows = false, .lightProbeUsage = lightProbes};
}

static void Grow(Held<ComputeBuffer>& indexBuffer, int count)
{
    // Rounds up, so 70 indices get a buffer of 128, and never shrinks. A new buffer doesn't take
    // over the old contents, so callers fill it afterwards.
    if (!indexBuffer || indexBuffer->count < count) indexBuffer = Make<ComputeBuffer>(Mathx::NextPowerOfTwo(count), 4);
}

InstancedDrawCallSender::InstancedDrawCallSender(const GrassRenderInfoLOD& lod) : lod(lod) {}

InstancedDrawCallSender::~InstancedDrawCallSender() = default;

void InstancedDrawCallSender::Reserve(int count)
{
    grassIndices.Reserve(count);
    // At least a whole batch, because Draw pads the variants up to BatchSize.
    matrixList.Reserve(std::max(count, BatchSize));
    variantList.Reserve(std::max(count, BatchSize));
}

void InstancedDrawCallSender::AddObject(int i, const GrassInfo& grass)
{
    // The slot comes from the indices alone. The other lists only count up, since their own next
    // slots could belong to another thread's tuft. Nothing grows here, so Reserve must have made
    // room.
    const int slot = grassIndices.AddThreadSafe(i);
    matrixList.AddThreadSafe();
    variantList.AddThreadSafe();
    matrixList[slot] = grass.matrix();
    variantList[slot] = grass.variant();
}

void InstancedDrawCallSender::FillInstancedMatrixList()
{
    const int count = grassIndices.size;
    // Equal sizes mean that the matrices came along with the indices.
    if (matrixList.size == count) return;
    Reserve(grassIndices.Capacity());
    const std::vector<GrassInfo>& grasses = GrassManagerData::active->grasses;
    for (int slot = 0; slot < count; ++slot) {
        const GrassInfo& grass = grasses[grassIndices[slot]];
        matrixList[slot] = grass.matrix();
        variantList[slot] = grass.variant();
    }
    // The sizes are set last and by hand, as the loop writes to the slots directly.
    matrixList.size = variantList.size = count;
}

bool InstancedDrawCallSender::PrepareMaterial(bool instancing)
{
    if (!lod.renderMaterial || !lod.renderMesh) return false;
    lod.renderMaterial->enableInstancing = instancing;
    return true;
}

void InstancedDrawCallSender::Draw(PropertyValues& mpb)
{
    const int count = matrixList.size;
    if (!PrepareMaterial(true) || count == 0) return;
    // A shader array keeps its first length, so the first batch is always a whole one.
    if (count < BatchSize) std::fill_n(&variantList[count], BatchSize - count, Vector4());
    // 2300 tufts make batches of 1000, 1000 and 300. With 300 in all, 1000 variants are set but
    // only 300 instances drawn, so the padding never shows.
    for (int first = 0; first < count; first += BatchSize) {
        const auto size = static_cast<size_t>(std::min(count - first, BatchSize));
        mpb.SetVectorArray("_Shadow"_id, {&variantList[first], first == 0 ? BatchSize : size});
        Graphics::DrawMeshInstanced(lod.renderMesh.Get(), {&matrixList[first], size}, lod.renderMaterial.Get(),
                                    WithoutShadows(false), &mpb);
    }
}

void InstancedDrawCallSender::DrawIndirect(PropertyValues& mpb, bool useHizDepthOcclusion, CommandBuffer* cullingCmb)
{
    if (!PrepareMaterial(true)) return;
    const int count = grassIndices.size;
    Grow(indexBuffer, std::max(count, FirstIndexCapacity));
    if (!argBuffer) argBuffer = Make<ComputeBuffer>(5, 4, BufferKind::IndirectArguments);
    // Both buffers exist by now even when there is nothing to draw.
    if (count == 0) return;

    Mesh& mesh = *lod.renderMesh;
    const bool isCulled = useHizDepthOcclusion && count >= FewestWorthCulling;  // the kernel then counts the survivors
    // The layout of indexed indirect arguments: index count, instance count, first index, base
    // vertex, first instance.
    argBuffer->SetData(std::array{mesh.GetIndexCount(0), isCulled ? 0 : count, mesh.GetIndexStart(0), mesh.GetBaseVertex(0), 0});
    // When culled, the index buffer is filled on the GPU, so `cullingCmb` mustn't be null and has
    // to run before the draw does. Fewer than 16 tufts are uploaded directly.
    if (isCulled)
        RecordCulling(*cullingCmb);
    else
        indexBuffer->SetData(indices());
    mpb.SetBuffer("_IndexBuffer"_id, indexBuffer.Get());
    Graphics::DrawMeshInstancedIndirect(&mesh, lod.renderMaterial.Get(), infBounds, argBuffer.Get(), 0, WithoutShadows(true),
                                        &mpb);
}

void InstancedDrawCallSender::RecordCulling(CommandBuffer& cmd)
{
    // Takes the size of the result buffer, so there is room for the survivors even if no tuft is
    // hidden. The candidates are uploaded at once, while the commands below are only recorded.
    Grow(cullingIndexBuffer, indexBuffer->count);
    cullingIndexBuffer->SetData(indices());

    ComputeShader* const shader = &*Draxen::HizDepthDrawer::gpuCullingCS();
    const int kernel = shader->FindKernel("GrassCulling");
    cmd.SetComputeInt(shader, "_InstanceCount"_id, grassIndices.size);
    cmd.SetComputeVector(shader, "_InstanceSize"_id, {1.6f, 1.6f, 1.6f, 0});
    cmd.SetComputeBuffer(shader, kernel, "_GrassIndexBuffer"_id, cullingIndexBuffer.Get());
    cmd.SetComputeBuffer(shader, kernel, "_ResultBuffer"_id, indexBuffer.Get());
    cmd.SetComputeBuffer(shader, kernel, "_InstanceArgsBuffer"_id, argBuffer.Get());
    // Starts one thread group for each tuft.
    cmd.Dispatch(shader, kernel, grassIndices.size, 1, 1);
}

void InstancedDrawCallSender::DrawSingle(PropertyValues& mpb)
{
    if (!PrepareMaterial(false)) return;
    for (const int index : indices()) {
        const GrassInfo& grass = GrassManagerData::active->grasses[index];
        // Set anew for each tuft, as a single draw has no array to pick its variant from.
        mpb.SetVector("_Shadow"_id, grass.variant());
        Graphics::DrawMesh(lod.renderMesh.Get(), grass.matrix(), lod.renderMaterial.Get(), WithoutShadows(false), &mpb);
    }
}

}

/*
 * Draws the boids of a flock either in instanced batches or through indirect draws that read
 * shared GPU buffers. PreDraw picks the way for the frame and resets the totals, each Draw appends
 * one level's boids behind the earlier ones, and PostDraw records a dispatch over them all. The
 * dispatches of all flocks gather in one static command buffer, so PrepareCullingCommandBuffer has
 * to come before the first flock and ExecuteCullingCommandBuffer after the last.
 */
#include "world/boids/boids_renderer.h"

#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/property_id.h"
#include "world/boids/boids_manager.h"

namespace Draxen::Boids
{

namespace
{

constexpr char CullingKernel[] = "BoidsCulling", EmptyKernel[] = "BoidsEmpty";
constexpr int UnusedBatch = 100000;  // what the kernel takes for a batch that wasn't issued
constexpr Bounds InfBounds{{}, Vector3::One * 50000};

using DrawArguments = std::array<uint32_t, 5>;

CommandBuffer& CullingCommands()
{
    static const Held<CommandBuffer> commands = Make<CommandBuffer>("BoidsCulling");
    return *commands;
}

template <class T>
void CreateComputeBuffer(Held<ComputeBuffer>& buffer, int count, BufferKind kind = BufferKind::Default)
{
    // A buffer that is large enough stays, whatever its kind; a larger one starts without the old
    // contents. Asking for 300, 200 and 400 makes two buffers. A count of 0 still gets one
    // element.
    if (!buffer || buffer->count < count) buffer = Make<ComputeBuffer>(std::max(count, 1), static_cast<int>(sizeof(T)), kind);
}

Graphics::MeshOptions WithoutShadows(bool blendsLightProbes)
{
    return {.shadows = ShadowCasting::Off, .receiveShadows = false, .lightProbeUsage = blendsLightProbes};
}

size_t DivideUp(size_t a, size_t b)
{
    return (a + b - 1) / b;
}

}

BoidsRenderer::BoidsRenderer()
{
    instancingMpb.SetFloatArray("_InstanceSeed"_id, std::array<float, instancingBatch>());  // an array keeps its first length
}

void BoidsRenderer::PreDraw(int boidsCount, bool useHizDepthCulling)
{
    // Decided once, so that Draw and PostDraw go the same way even if a switch changes in between.
    isIndirect = BoidsManager::enableIndirectDraw && indirectInstancingOn;
    if (!isIndirect) return;
    hizDepthCullingOn = useHizDepthCulling;
    indirectBatch = 0;
    indirectCount = 0;
    indirectLodCount.fill(UnusedBatch);

    CreateComputeBuffer<uint32_t>(argsBuffer, 3 * std::tuple_size_v<DrawArguments>, BufferKind::IndirectArguments);
    CreateComputeBuffer<Matrix4>(matrixBuffer, boidsCount);
    CreateComputeBuffer<float>(seedBuffer, boidsCount);
    CreateComputeBuffer<uint32_t>(resultBuffer, boidsCount);
    // Bound anew each time, since growing replaces the buffer object.
    instancingMpb.SetBuffer("_matrixBuffer"_id, matrixBuffer.Get());
    instancingMpb.SetBuffer("_seedBuffer"_id, seedBuffer.Get());
    instancingMpb.SetBuffer("_drawInstanceBuffer"_id, resultBuffer.Get());
}

void BoidsRenderer::Draw(const DrawInfo& info)
{
    if (info.matrices.empty() || !info.mesh || !info.material) return;
    info.material->enableInstancing = true;
    if (isIndirect)
        DrawInstancingIndirect(info);
    else
        DrawInstancing(info);
}

void BoidsRenderer::DrawInstancing(const DrawInfo& info)
{
    // Evens out the batches: 1100 boids need 3, so each takes up to 367 (367, 367, 366) and not
    // 500, 500, 100. Draw has turned away empty levels, which would divide by zero here.
    const size_t count = info.matrices.size(), perBatch = DivideUp(count, DivideUp(count, instancingBatch));
    for (size_t start = 0; start < count; start += perBatch) {
        const size_t size = std::min(perBatch, count - start);
        instancingMpb.SetFloatArray("_InstanceSeed"_id, info.seeds.subspan(start, size));
        Graphics::DrawMeshInstanced(info.mesh, info.matrices.subspan(start, size), info.material, WithoutShadows(false),
                                    &instancingMpb);
    }
}

void BoidsRenderer::DrawInstancingIndirect(const DrawInfo& info)
{
    const int count = static_cast<int>(info.matrices.size());
    const DrawArguments arguments{static_cast<uint32_t>(info.mesh->GetIndexCount(0)),
                                  static_cast<uint32_t>(hizDepthCullingOn ? 0 : count),  // the kernel counts those that it keeps
                                  static_cast<uint32_t>(info.mesh->GetIndexStart(0)),
                                  static_cast<uint32_t>(info.mesh->GetBaseVertex(0)), 0};
    // This offset counts elements (0, 5, 10), while the draw below wants bytes (0, 20, 40).
    argsBuffer->SetData(arguments, 0, indirectBatch * arguments.size());
    // Where the batch begins in the shared buffers: levels of 40, 25 and 10 boids start at 0, 40
    // and 65. The start instance among the arguments stays 0.
    instancingMpb.SetInt("_StartInstanceID"_id, indirectCount);
    matrixBuffer->SetData(info.matrices, 0, static_cast<size_t>(indirectCount));
    seedBuffer->SetData(info.seeds, 0, static_cast<size_t>(indirectCount));
    Graphics::DrawMeshInstancedIndirect(info.mesh, info.material, InfBounds, argsBuffer.Get(),
                                        static_cast<int>(indirectBatch * sizeof(arguments)), WithoutShadows(true),
                                        &instancingMpb);
    // The arguments and this array have room for three batches between two calls of PreDraw. A
    // skipped level takes no number, so a batch's number need not be its level's.
    indirectLodCount.at(indirectBatch++) = count;
    indirectCount += count;
}

// Only records; nothing runs before ExecuteCullingCommandBuffer. Without culling the arguments
// already hold the full counts, so the kernel gets just the count and the result buffer.
void BoidsRenderer::PostDraw(float boidSize)
{
    ComputeShader* shader = isIndirect ? HizDepthDrawer::gpuCullingCS().Get() : nullptr;
    if (!shader) return;
    CommandBuffer& commands = CullingCommands();
    const int kernel = shader->FindKernel(hizDepthCullingOn ? CullingKernel : EmptyKernel);
    commands.SetComputeInt(shader, "_InstanceCount"_id, indirectCount);
    if (hizDepthCullingOn) {
        commands.SetComputeInts(shader, "_InstanceLodCount"_id, indirectLodCount);
        commands.SetComputeVector(shader, "_InstanceSize"_id, {boidSize, boidSize, boidSize, 0});
        commands.SetComputeBuffer(shader, kernel, "_MatrixBuffer"_id, matrixBuffer.Get());
        commands.SetComputeBuffer(shader, kernel, "_InstanceArgsBuffer"_id, argsBuffer.Get());
    }
    commands.SetComputeBuffer(shader, kernel, "_ResultBuffer"_id, resultBuffer.Get());
    if (indirectCount > 0) commands.Dispatch(shader, kernel, indirectCount, 1, 1);
}

void BoidsRenderer::PrepareCullingCommandBuffer(bool useOcclusion)
{
    // Drops the dispatches of the last frame, which would otherwise run again. The depth
    // parameters go in first because commands run in the order of recording.
    CullingCommands().Clear();
    if (const Ref<ComputeShader> shader = useOcclusion ? HizDepthDrawer::gpuCullingCS() : nullptr)
        HizDepthDrawer::main->FillHizDepthParams(CullingCommands(), *shader, shader->FindKernel(CullingKernel));
}

void BoidsRenderer::ExecuteCullingCommandBuffer()
{
    Graphics::ExecuteAsync(CullingCommands(), ComputeQueue::Urgent);
}

}

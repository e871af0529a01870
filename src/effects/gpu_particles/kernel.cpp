/*
 * Records bindings and dispatches for the kernel that `index` names at the time of the call.
 * Keywords therefore have to be set before buffers and textures are bound, because a change of
 * kernel doesn't carry the earlier bindings over.
 */
#include "effects/gpu_particles/kernel.h"

#include "host/render/materials/compute_buffer.h"

namespace QXV3::UniversalParticleSystem
{

// No keyword is on yet, so the map needs an entry for the empty set.
Kernel::Kernel(ComputeShader& shader, KernelsByKeywords kernels) : shader(&shader), kernels(std::move(kernels))
{
    CalculateKernelIndex();
}

void Kernel::EnableKeyword(const std::string& keyword)
{
    // The lookup follows at once, so each combination on the way needs an entry: with only {} and
    // {A, B} in the map, enabling A throws, and A stays in the set.
    keywords.insert(keyword);
    CalculateKernelIndex();
}

void Kernel::DisableKeyword(const std::string& keyword)
{
    keywords.erase(keyword);
    CalculateKernelIndex();
}

void Kernel::Bind(CommandBuffer& cmd, PropertyKey id, const Held<ComputeBuffer>& buffer) const
{
    cmd.SetComputeBuffer(shader.Get(), index, id, buffer.Get());
}

void Kernel::BindRT(CommandBuffer& cmd, PropertyKey id, const TargetId& target) const
{
    cmd.SetComputeTexture(shader.Get(), index, id, target);
}

void Kernel::Set(CommandBuffer& cmd, PropertyKey id, std::span<const Vector4> values) const
{
    cmd.SetComputeVectorArray(shader.Get(), id, values);
}

void Kernel::Set(CommandBuffer& cmd, PropertyKey id, std::span<const Matrix4> values) const
{
    cmd.SetComputeMatrixArray(shader.Get(), id, values);
}

void Kernel::Seti(CommandBuffer& cmd, PropertyKey id, std::span<const int> values) const
{
    cmd.SetComputeInts(shader.Get(), id, values);
}

void Kernel::Setf(CommandBuffer& cmd, PropertyKey id, std::span<const float> values) const
{
    cmd.SetComputeFloats(shader.Get(), id, values);
}

void Kernel::Dispatch(CommandBuffer& cmd, int x, int y, int z) const
{
    if (x != 0 && y != 0 && z != 0) cmd.Dispatch(shader.Get(), index, x, y, z);
}

void Kernel::DispatchIndirect(CommandBuffer& cmd, const Held<ComputeBuffer>& arguments, int offset) const
{
    cmd.DispatchIndirect(shader.Get(), index, arguments.Get(), offset);
}

}

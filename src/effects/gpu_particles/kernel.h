/*
 * Keeps a shader together with the index of one of its kernels, so that callers bind and dispatch
 * without handling the index. The index comes either from a name through Switch or from the set of
 * enabled keywords, which is looked up in a map of kernel names. Buffers and textures go to that
 * index, while plain values go to the shader as a whole.
 */
#pragma once

#include "core/names.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/compute_shader.h"

#include <map>
#include <set>

namespace QXV3::UniversalParticleSystem
{

/// One kernel of a compute shader, chosen by its name or by keywords. A missing one throws.
class Kernel
{
public:
    using KernelsByKeywords = std::map<std::set<std::string>, std::string>;

    // Leaves the map of keywords empty, so EnableKeyword and DisableKeyword throw on a kernel made
    // this way.
    Kernel(ComputeShader& shader, std::string_view name) : shader(&shader) { Switch(name); }
    Kernel(ComputeShader& shader, KernelsByKeywords kernels);  // all keywords begin switched off

    void Switch(std::string_view name) { index = shader->FindKernel(name); }
    void EnableKeyword(const std::string& keyword);
    void DisableKeyword(const std::string& keyword);

    void Bind(CommandBuffer& cmd, PropertyKey id, const Held<ComputeBuffer>& buffer) const;
    void BindRT(CommandBuffer& cmd, PropertyKey id, const TargetId& target) const;
    // Goes to the shader directly and not into a command buffer, so it takes no place in the order
    // of recorded commands.
    void BindOnce(PropertyKey id, Texture* texture) const { shader->SetTexture(index, id, texture); }  // at once

    // These count for all kernels of the shader.
    void Set(CommandBuffer& cmd, PropertyKey id, const Vector4& value) const { cmd.SetComputeVector(shader.Get(), id, value); }
    void Set(CommandBuffer& cmd, PropertyKey id, const Matrix4& value) const { cmd.SetComputeMatrix(shader.Get(), id, value); }
    void Set(CommandBuffer& cmd, PropertyKey id, std::span<const Vector4> values) const;
    void Set(CommandBuffer& cmd, PropertyKey id, std::span<const Matrix4> values) const;
    void Seti(CommandBuffer& cmd, PropertyKey id, int value) const { cmd.SetComputeInt(shader.Get(), id, value); }
    void Seti(CommandBuffer& cmd, PropertyKey id, std::span<const int> values) const;
    void Setf(CommandBuffer& cmd, PropertyKey id, float value) const { cmd.SetComputeFloat(shader.Get(), id, value); }
    void Setf(CommandBuffer& cmd, PropertyKey id, std::span<const float> values) const;

    void Dispatch(CommandBuffer& cmd, int x, int y, int z) const;  // nothing without groups
    void DispatchIndirect(CommandBuffer& cmd, const Held<ComputeBuffer>& arguments, int offset) const;

private:
    // The whole set has to match: {A, B} doesn't fall back to an entry for {A}.
    void CalculateKernelIndex() { Switch(kernels.at(keywords)); }

    Ref<ComputeShader> shader;
    int index = 0;
    // Sorted and without duplicates, so neither the order of enabling nor a repeated call affects
    // the lookup.
    std::set<std::string> keywords;  // that are on
    KernelsByKeywords kernels;
};

}

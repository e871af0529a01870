/*
 * Finds kernels by name or number and keeps a set of bound values for each. FindKernel turns a
 * name into the index that Bound takes. Both throw when the kernel does not exist, with the
 * shader's name in the message.
 */
#include "host/render/materials/compute_shader.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

bool ComputeShader::HasKernel(std::string_view name) const
{
    return std::any_of(kernels.begin(), kernels.end(), [&](const ComputeKernel& kernel) { return kernel.name == name; });
}

int ComputeShader::FindKernel(std::string_view kernelName) const
{
    for (size_t i = 0; i < kernels.size(); ++i) {
        // The first match wins if two kernels share a name.
        if (kernels[i].name == kernelName) return static_cast<int>(i);
    }
    throw std::invalid_argument("'" + name + "' has no kernel '" + std::string(kernelName) + "'");
}

PropertyValues& ComputeShader::Bound(int kernel)
{
    if (!HasKernel(kernel)) throw std::out_of_range("'" + name + "' has no kernel " + std::to_string(kernel));
    // Grows at the first use and after kernels were added. Growing may move the entries, so a
    // reference returned earlier must not be kept across it.
    if (bound.size() < kernels.size()) bound.resize(kernels.size());
    return bound[static_cast<size_t>(kernel)];
}

void ComputeKernel::Describe(TypeBuilder<ComputeKernel>& t)
{
    t.Saved<Access::None>("name", &ComputeKernel::name);
    t.Saved<Access::None>("groupX", &ComputeKernel::groupX);
    t.Saved<Access::None>("groupY", &ComputeKernel::groupY);
    t.Saved<Access::None>("groupZ", &ComputeKernel::groupZ);
}

void ComputeShader::Describe(TypeBuilder<ComputeShader>& t)
{
    t.Name("Host.ComputeShader").Base<Named>();
    t.Saved<Access::None>("kernels", &ComputeShader::kernels);
}

static const Registered<ComputeShader, ComputeKernel> registered;

}

/*
 * Runs functions on the processor in place of shaders, found by the shader's name and its pass or
 * kernel. Add fills two lists that last as long as the process; Draw and Dispatch search them and
 * return false when there is no match, so that a device can go on by other means.
 */
#include "host/render/device/pixel_programs.h"

#include "host/render/materials/compute_shader.h"
#include "host/render/materials/shader.h"

#include <algorithm>

namespace host
{

namespace
{

/// The few programs there are; the last one added for a shader and its pass or kernel counts.
template <class Key, class Program>
struct Programs {
    struct Entry {
        std::string shader;
        Key key;
        Program program;
    };
    std::vector<Entry> entries;

    // A type of its own for the key lets a std::string be compared with a string_view without
    // making another string.
    template <class Wanted>
    Program Find(std::string_view shader, const Wanted& key) const
    {
        const auto found = std::find_if(entries.rbegin(), entries.rend(),
                                        [&](const Entry& entry) { return entry.key == key && entry.shader == shader; });
        return found == entries.rend() ? nullptr : found->program;
    }
};

auto& Draws()
{
    // Made on first use and never destroyed, so programs can be added while statics are still
    // being set up, and found while they end.
    static auto& programs = *new Programs<int, PixelPrograms::Program>;
    return programs;
}

auto& Kernels()
{
    static auto& programs = *new Programs<std::string, PixelPrograms::Kernel>;
    return programs;
}

}

void PixelPrograms::Add(std::string_view shader, int pass, Program program)
{
    Draws().entries.push_back({std::string(shader), pass, program});
}

void PixelPrograms::Add(std::string_view computeShader, std::string_view kernel, Kernel program)
{
    Kernels().entries.push_back({std::string(computeShader), std::string(kernel), program});
}

bool PixelPrograms::Draw(const ResolvedDraw& draw, const DrawOrigin& origin, const TargetBinding& targets)
{
    // A mesh drawn by code, with neither camera nor renderer behind it.
    const bool isByHand = draw.mesh && !origin.camera && !origin.renderer;
    if ((!draw.isFull && !isByHand) || !targets.colorCount || !targets.main()) return false;
    const Program program = Draws().Find(draw.values.shader->name, draw.pass);
    if (!program) return false;
    PixelImage& target = targets.main()->pixels();
    target.Open();
    // A full draw brings its own area; a mesh has none, so the viewport stands in for it.
    program(
        {draw, draw.values, draw.picture ? draw.picture->Pixels() : nullptr, target, draw.isFull ? draw.area : targets.viewport});
    return true;
}

bool PixelPrograms::Dispatch(const ResolvedDispatch& dispatch)
{
    const ComputeShader& shader = *dispatch.shader;
    // `kernel` must be an index the shader has; it is not checked here.
    const Kernel program = Kernels().Find(shader.name, shader.kernels[static_cast<size_t>(dispatch.kernel)].name);
    if (program) program(dispatch);
    return program;
}

}

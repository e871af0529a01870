#include "host/render/device/pixel_programs.h"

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

PixelPrograms::Program PixelPrograms::Find(std::string_view shader, int pass)
{
    return Draws().Find(shader, pass);
}

PixelPrograms::Kernel PixelPrograms::FindKernel(std::string_view computeShader, std::string_view kernel)
{
    return Kernels().Find(computeShader, kernel);
}

}

#pragma once

#include "host/render/device/render_device.h"

namespace host
{

/// What shaders make of pixels and buffers where the result is data, by software. They run for draws over a whole area, and
/// for those of a mesh that no camera asked for.
class PixelPrograms
{
public:
    struct Input {
        const ResolvedDraw& draw;
        const ShaderValues& values;  // of the draw
        const PixelImage* picture;   // the source; none without one, and when its pixels are unknown
        PixelImage& target;
        Rect area;
    };
    using Program = void (*)(const Input& input);
    using Kernel = void (*)(const ResolvedDispatch& dispatch);

    static void Add(std::string_view shader, int pass, Program program);
    static void Add(std::string_view computeShader, std::string_view kernel, Kernel program);

    // For devices. False without a program.
    static bool Draw(const ResolvedDraw& draw, const DrawOrigin& origin, const TargetBinding& targets);
    static bool Dispatch(const ResolvedDispatch& dispatch);
};

}

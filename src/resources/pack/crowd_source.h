#pragma once

#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen::Pack
{

struct CrowdClipSource {
    std::string name;
    int frames = 1, fps = 30;
    int wrapMode = 0;  // a `BakeWrapMode`
    float sway = 0;    // in degrees, to and fro once

    static void Describe(TypeBuilder<CrowdClipSource>& t);
};

/// The source of a crowd's bake file, for meshes with one bone. Its bone texture is laid out as programs/surface.glsl reads it.
struct CrowdSource {
    std::vector<CrowdClipSource> clips;

    std::string Bake() const;

    static void Describe(TypeBuilder<CrowdSource>& t);
};

}

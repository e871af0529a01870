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

    static void Describe(TypeBuilder<CrowdClipSource>& t);
};

/// The source of a crowd's bake file. Its bone texture is blank: the clips' clocks run, but no bone is baked.
struct CrowdSource {
    std::vector<CrowdClipSource> clips;

    std::string Bake() const;

    static void Describe(TypeBuilder<CrowdSource>& t);
};

}

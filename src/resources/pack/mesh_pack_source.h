#pragma once

#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Coordinates and colours may be left out.
struct MeshKeySource {
    float time = 0;  // in frames
    std::vector<float> points, uvs = {};
    std::vector<int> colors = {};

    static void Describe(TypeBuilder<MeshKeySource>& t);
};

struct MeshClipSource {
    std::string name;
    std::vector<MeshKeySource> keys;

    static void Describe(TypeBuilder<MeshClipSource>& t);
};

/// The source of a 2D mesh pack, which is written uncompressed.
struct MeshPackSource {
    std::vector<int> indices;
    std::vector<float> points, uvs;  // two for each vertex
    std::vector<MeshClipSource> clips;

    std::string Bake() const;

    static void Describe(TypeBuilder<MeshPackSource>& t);
};

}

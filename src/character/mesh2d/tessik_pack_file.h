#pragma once

#include "character/mesh2d/tessik_pack_anim_clip.h"

#include <string>
#include <string_view>

namespace TessikPackModule
{

/// How the points of key frames are stored: as floats, or as quantised offsets from the base points.
enum class DeformCompress { None, Integers, Bytes, BytePairs };

/// The mesh that all clips of a pack deform, and how they store its points.
struct PackMesh {
    std::vector<int> indices;   // three for each triangle, all below `vertexCount`
    std::vector<float> points;  // x, y of each vertex
    std::vector<float> uvs;
    DeformCompress compress = DeformCompress::None;
    float dMinX = 0, dMinY = 0, dMaxX = 0, dMaxY = 0;  // the range of the quantised offsets

    size_t vertexCount() const { return points.size() / 2; }
};

struct NamedClip {
    std::string name;
    TessikPackAnimClip clip;
};

/// The checked content of a pack file.
struct TessikPackFile {
    PackMesh mesh;
    std::vector<NamedClip> clips;
};

// Both throw `std::invalid_argument` for a value of the wrong kind, `std::out_of_range` for a wrong position, index or length.
TessikPackFile ReadPackFile(std::string_view bytes, bool multiCore);
NamedClip ReadSplitClipFile(std::string_view bytes, const PackMesh& mesh);

}

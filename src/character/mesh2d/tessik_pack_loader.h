#pragma once

#include "character/mesh2d/tessik_pack_file.h"
#include "core/containers/ordered_map.h"

#include <span>

namespace TessikPackModule
{

class TessikPackPlayer;

/// Vertices, or positions in an index list. Both ends belong to it.
struct IndexRange {
    int first = 0, last = 0;

    bool operator==(const IndexRange&) const = default;
};

/// A loaded pack: its mesh, the mesh's connected regions and its clips. All players of one pack share it.
class TessikPackLoader
{
public:
    /// Throws when the bytes are no sound pack.
    TessikPackLoader(std::string_view bytes, bool loadMultiCore);

    const PackMesh& mesh() const { return mesh_; }
    std::span<const IndexRange> meshRegionsList() const { return regions; }  // in the order of the index list
    const OrderedMap<std::string, TessikPackAnimClip>& animClipMap() const { return clips; }
    std::string GetFirstAnimClipName() const;  // empty without clips

    /// Replaces a clip of the same name. Only `player` learns of a new name. A broken file throws and changes nothing.
    void addSplitAnimClip(std::string_view bytes, TessikPackPlayer& player);
    /// Also removes a clip that came with the pack.
    bool removeSplitAnimClip(const std::string& name, TessikPackPlayer& player);

private:
    PackMesh mesh_;
    std::vector<IndexRange> regions;
    OrderedMap<std::string, TessikPackAnimClip> clips;
};

}

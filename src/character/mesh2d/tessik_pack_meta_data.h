#pragma once

#include "character/mesh2d/tessik_pack_player.h"

#include <set>

namespace TessikPackModule
{

/// Names the sub-meshes of a pack and groups them into skin swaps.
class TessikPackMetaData
{
public:
    OrderedMap<std::string, IndexRange> mesh_map;  // positions in the pack's index list
    std::vector<std::string> mesh_sorted_names;    // in the order of the mesh's regions; built on demand
    NameMap<std::set<std::string>> skin_swaps;     // the sub-meshes that each swap shows

    void clear();
    int getNumMeshIndices(const std::string& name) const;  // 0 for an unknown name
    /// The sub-mesh's part of the index list; empty when it is unknown or reaches outside the list.
    std::span<const int> IndicesOf(const std::string& name, std::span<const int> indices) const;

    void genSortedMeshNames(const TessikPackPlayer& player);
    /// Lists the swap's triangles and limits the player to their vertices. An unknown swap empties the list and returns false.
    bool buildSkinSwapIndices(const std::string& swapName, std::span<const int> indices, std::vector<int>& swapIndices,
                              TessikPackPlayer& player);
};

}

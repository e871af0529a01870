/*
 * Names parts of a pack's index list and assembles the index list of a skin swap from them. Names
 * are first sorted by the mesh region they cover, and a swap then collects its parts in that
 * order, while the player receives the matching vertex ranges.
 */
#include "character/mesh2d/tessik_pack_meta_data.h"

#include <algorithm>

namespace TessikPackModule
{

// Needs a non-empty list, which both callers check first.
static IndexRange VerticesOf(std::span<const int> indices)
{
    const auto [first, last] = std::ranges::minmax(indices);
    return {first, last};
}

void TessikPackMetaData::clear()
{
    mesh_map.Clear();
    mesh_sorted_names.clear();
    skin_swaps.clear();
}

int TessikPackMetaData::getNumMeshIndices(const std::string& name) const
{
    const IndexRange* range = mesh_map.Find(name);
    return range ? static_cast<int>(int64_t{range->last} - range->first + 1) : 0;
}

std::span<const int> TessikPackMetaData::IndicesOf(const std::string& name, std::span<const int> indices) const
{
    const IndexRange* range = mesh_map.Find(name);
    // Both ends are included, so a range of 6 to 11 yields six indices and last must stay below
    // the list's size.
    if (!range || range->first < 0 || range->first > range->last || range->last >= std::ssize(indices)) return {};
    return {indices.begin() + range->first, indices.begin() + range->last + 1};
}

void TessikPackMetaData::genSortedMeshNames(const TessikPackPlayer& player)
{
    mesh_sorted_names.clear();
    for (const IndexRange region : player.data().meshRegionsList()) {
        for (const auto& [name, range] : mesh_map) {
            const std::span<const int> part = IndicesOf(name, player.data().mesh().indices);
            // A part finds its place only if its lowest and highest vertex equal a region's;
            // otherwise swaps leave it out.
            if (!part.empty() && VerticesOf(part) == region) mesh_sorted_names.push_back(name);
        }
    }
}

bool TessikPackMetaData::buildSkinSwapIndices(const std::string& swapName, std::span<const int> indices,
                                              std::vector<int>& swapIndices, TessikPackPlayer& player)
{
    // A non-empty order is reused until it is cleared or generated again.
    if (mesh_sorted_names.empty()) genSortedMeshNames(player);
    swapIndices.clear();
    const auto swap = skin_swaps.find(swapName);
    if (swap == skin_swaps.end()) return false;

    // An unknown swap has returned by now, with swapIndices empty but the player's ranges kept.
    player.mesh_ranges.clear();
    for (const std::string& name : mesh_sorted_names) {
        const std::span<const int> part = IndicesOf(name, indices);
        if (part.empty() || !swap->second.contains(name)) continue;
        swapIndices.insert(swapIndices.end(), part.begin(), part.end());
        player.mesh_ranges.push_back(VerticesOf(part));
    }
    return true;
}

}

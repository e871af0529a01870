/*
 * Builds the shared data of a pack from its file: the mesh, the connected regions found in its
 * triangles, and the clips by name. Split clips can be added or removed later, which also updates
 * the start time kept in the one player passed in.
 */
#include "character/mesh2d/tessik_pack_loader.h"

#include "character/mesh2d/tessik_pack_player.h"

namespace TessikPackModule
{

// Triangles 0 1 2, 2 1 3 and 4 5 6 give the regions 0 to 3 and 4 to 6. Indices left over after the
// last whole triangle are ignored, and a vertex that no triangle uses gets no region.
static std::vector<IndexRange> FindConnectedRegions(const PackMesh& mesh)
{
    // A ring through each triangle's corners connects all three.
    const std::span<const int> corners = std::span(mesh.indices).first(mesh.indices.size() / 3 * 3);
    std::vector<std::vector<int>> neighbours(mesh.vertexCount());
    for (size_t i = 0; i < corners.size(); ++i)
        neighbours[static_cast<size_t>(corners[i])].push_back(corners[i % 3 == 2 ? i - 2 : i + 1]);

    std::vector<IndexRange> regions;
    std::vector<bool> visited(mesh.vertexCount());
    std::vector<int> waiting;
    for (const int start : corners) {
        if (visited[static_cast<size_t>(start)]) continue;
        IndexRange region{start, start};
        waiting.push_back(start);
        while (!waiting.empty()) {
            const int vertex = waiting.back();
            const auto place = static_cast<size_t>(vertex);
            waiting.pop_back();
            // Several neighbours can queue the same vertex before its turn comes.
            if (visited[place]) continue;
            visited[place] = true;
            region = {std::min(region.first, vertex), std::max(region.last, vertex)};
            waiting.insert(waiting.end(), neighbours[place].begin(), neighbours[place].end());
        }
        regions.push_back(region);
    }
    return regions;
}

TessikPackLoader::TessikPackLoader(std::string_view bytes, bool loadMultiCore)
{
    TessikPackFile file = ReadPackFile(bytes, loadMultiCore);
    mesh_ = std::move(file.mesh);
    regions = FindConnectedRegions(mesh_);
    for (auto& [name, clip] : file.clips) clips.Set(name, std::move(clip));
}

std::string TessikPackLoader::GetFirstAnimClipName() const
{
    return clips.IsEmpty() ? std::string() : clips.begin()->first;
}

void TessikPackLoader::addSplitAnimClip(std::string_view bytes, TessikPackPlayer& player)
{
    auto [name, clip] = ReadSplitClipFile(bytes, mesh_);
    // The start time has to be read before the clip is moved into the map.
    player.runTimeMap[name] = static_cast<float>(clip.startTime());
    clips.Set(name, std::move(clip));
}

bool TessikPackLoader::removeSplitAnimClip(const std::string& name, TessikPackPlayer& player)
{
    if (!clips.Remove(name)) return false;
    player.runTimeMap.erase(name);
    return true;
}

}

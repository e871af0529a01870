/*
 * Turns one constant table of scenery into the JSON text of a streamed scene. The map lists prefab
 * paths, parent names and lightmap settings, and the records in the layers point into those lists
 * by index, so the order of the tables here is what joins the files. Each layer picks its own rows
 * from the table, spreads them over a grid and groups the results by chunk. One counter runs
 * through all the layers.
 */
#include "core/text.h"
#include "host/device/whole_file.h"
#include "world/streaming/chunk_helper.h"

#include <cstdio>
#include <filesystem>
#include <map>

// Stands in for a scene build: writes the sources of the map and the seven layer files of the sample's streamed scene.

using namespace Draxen;
using namespace Draxen::Stream;

namespace
{

/// By asset id; the prefabs lie in game/sample/assets/Valley.
enum Prefab { Ground, Block, BlockCoarse, BlockFar, Hills, TreeFar, Rock, Bloom, Door, Lamp, Board, Swallows, Fern, Tree, Sky };
// Must keep the order of the enum above: a record stores the enum's value as its asset id, while
// the map writes these names as a plain list. Nothing checks that the two agree.
constexpr std::array prefabNames{"Ground", "Block", "BlockCoarse", "BlockFar", "Hills", "TreeFar", "Rock", "Bloom",
                                 "Door",   "Lamp",  "Board",       "Swallows", "Fern",  "Tree",    "Sky"};

/// Assets of one sort, on a square grid around a place.
struct Sort {
    const char* name;
    int layer;
    Prefab prefab;
    int loadRange;
    Vector3 place;
    int across = 1;
    float spacing = 0;
    Vector3 scale = Vector3::One;
    const char* more = "";  // further fields of the record
};

// The numbers in "lodAssets" are values of Prefab written by hand: 2 is BlockCoarse, 3 is
// BlockFar, and below, 5 is TreeFar. Inserting a prefab before them means changing these too. The
// text opens with a comma because it is appended to a finished record.
constexpr char BlockLevels[] =
    R"(, "lodRanges": [30, 60], "lodAssets": [2, 3], "shaderLods": [30, 60], "lightmapConfigIndices": [1])";
constexpr char TreeLevels[] = R"(, "lodRanges": [20], "lodAssets": [5], "shaderLods": [15], "plant": [true])";

// A row's position is its parent id and also its place in the map's "treeMap", so moving a row
// changes both together.
constexpr Sort sorts[] = {
    {"ground", 0, Ground, 0, {0, -1, 0}, 2, 128, {128, 2, 128}, R"(, "terrain": true, "lightmapConfigIndices": [0])"},
    {"hills", 1, Hills, 900, {0, 0, 0}},
    {"tower", 2, Block, 200, {0, 10, 0}, 2, 130, {6, 20, 6}, BlockLevels},
    {"house", 3, Block, 90, {0, 2, 0}, 4, 56, {8, 4, 6}, BlockLevels},
    {"tree", 4, Tree, 55, {3, 4, 3}, 8, 30, {4, 6, 4}, TreeLevels},
    {"stone", 5, Rock, 32, {-2, 0, 1}, 10, 22},
    {"flower", 6, Bloom, 19, {1, 0, -3}, 14, 13},
    {"door", 5, Door, 35, {0, 1, 6}},
    {"lamp", 5, Lamp, 35, {2, 3, 6}},
    {"board", 5, Board, 35, {-3, 2, 6}},
    {"swallows", 3, Swallows, 120, {0, 8, 0}},
    {"fern", 5, Fern, 35, {-6, 0, 2}, 3, 0.8f, Vector3::One, R"(, "animInsName": "fern")"},
    {"sky", 0, Sky, 0, {0, 0, 0}},  // with the sun and the weather
};

std::string ToJson(Vector3 v)
{
    return Format("[{0}, {1}, {2}]", v.x, v.y, v.z);
}

// The separator goes before every entry but the first, since JSON allows no trailing comma.
void AddToList(std::string& list, const std::string& entry)
{
    list += (list.empty() ? "" : ",\n") + entry;
}

std::string LayerFile(int layer, int& visibilityId)
{
    std::map<int, std::string> chunks;
    for (int parentId = 0; parentId < std::ssize(sorts); ++parentId) {
        const Sort& sort = sorts[parentId];
        for (int i = 0; sort.layer == layer && i < sort.across * sort.across; ++i) {
            // Centres the grid on the sort's place. Four across at a spacing of 56 gives -84, -28,
            // 28 and 84; one across gives 0.
            const auto offset = [&](int step) { return static_cast<float>(2 * step + 1 - sort.across) / 2 * sort.spacing; };
            const Vector3 place = sort.place + Vector3{offset(i % sort.across), 0, offset(i / sort.across)};
            const std::string fields =
                Format(R"("assetId": {0}, "parentId": {1}, "position": {2}, "center": {2}, "scale": {3}, "loadRange": {4}, )"
                       R"("propIds": [{5}], "propVals": ["{6}_{7}"], "ocObjId": {8})",
                       static_cast<int>(sort.prefab), parentId, ToJson(place), ToJson(sort.scale), sort.loadRange,
                       StreamConst::PKID_NAME, sort.name, i, visibilityId++);
            // The map keeps chunks sorted by id and holds just those that received an asset, so
            // empty chunks are not written.
            AddToList(chunks[ChunkHelper::GetTriChunkId(layer, place)], "{" + fields + sort.more + "}");
        }
    }
    std::string list;
    for (const auto& [id, assets] : chunks)
        AddToList(list, R"({"chunkId": )" + std::to_string(id) + R"(, "assets": [)" + assets + "]}");
    return R"({"type": "Draxen.Stream.SceneChunks", "chunkType": )" + std::to_string(layer) + R"(, "chunks": [)" + list + "]}";
}

std::string MapFile()
{
    std::string paths, parents, configs;
    for (const char* name : prefabNames) AddToList(paths, Format(R"("Valley/{0}.prefab")", name));
    for (const Sort& sort : sorts) AddToList(parents, Format(R"("scenery/{0}")", sort.name));
    // Both settings carry the same lightmaps and differ in the mode alone.
    for (const std::string mode : {"0", "1"}) {
        AddToList(configs, R"({"lightmapMode": )" + mode + R"(, "lightmapIds": [0, 1],
            "lightmapOffsets": [[1, 1, 0, 0], [0.5, 0.5, 0, 0]], "lightmapColorDirs": [[1, 0, 0, 1], [1, 0, 0, 1]]})");
    }
    return R"({"type": "Draxen.Stream.SceneAssetMap", "sceneName": "valley", "cameraAreasOn": true, "pathMap": [)" + paths +
           R"(], "treeMap": [)" + parents + R"(], "lightmapConfigs": [)" + configs + "]}";
}

}

int main(int argc, char** argv)
{
    if (argc != 2) return std::fprintf(stderr, "usage: lay_out_valley SOURCES\n"), 2;
    const std::string folder = std::string(argv[1]) + "/Level/valley/";
    std::filesystem::create_directories(folder);
    ReplaceFile(folder + Format(StreamConst::MAP_FMT, "valley"), MapFile());
    // Lives outside the loop so that ids go on from layer to layer and no two records share one.
    int visibilityId = 0;
    for (int layer = 0; const char* fileFormat : StreamConst::TYPE_FMT)
        ReplaceFile(folder + Format(fileFormat, "valley"), LayerFile(layer++, visibilityId));
}

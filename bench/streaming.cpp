/*
 * Times how the stream manager evaluates 50000 assets spread over seven layers, and next to it a
 * loop that only takes the distance to each. The first sorts the assets into chunks by layer and
 * place, hands them to the chunk manager as one scene and then evaluates them around a moving
 * centre. Both draw their places from the same function and move the centre in the same way.
 */
#include "ratio.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/chunk_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/position_system.h"
#include "world/streaming/stream_manager.h"

#include <benchmark/benchmark.h>
#include <map>
#include <random>

using namespace Draxen;
using namespace Draxen::JobStream;

namespace
{

constexpr int Assets = 50000;

/// On two kilometres square.
std::vector<Vector3> Places()
{
    // Seeded by default, so every call yields the same places and both benchmarks work on equal
    // data.
    std::mt19937 dice;
    std::uniform_real_distribution<float> metres(-1000, 1000);
    std::vector<Vector3> places(Assets);
    for (Vector3& place : places) place = {metres(dice), 0, metres(dice)};
    return places;
}

/// Distances, levels, ranges, the scan and the lists, for all seven layers.
void EvaluateLayers(benchmark::State& state)
{
    // Taken in turn, these 15 entries weight the layers: 6 of 15 assets fall on layer 6, one each
    // on layers 1 and 2. The ranges below are indexed by layer, from 0 for layer 0 to 20 for layer
    // 6.
    constexpr std::array layers{1, 2, 3, 3, 4, 4, 5, 5, 5, 6, 6, 6, 6, 6, 6};
    constexpr std::array ranges{0, 600, 300, 150, 75, 37, 20};
    std::map<int, std::vector<Stream::AssetInfo>> chunks;
    for (size_t i = 0; const Vector3 place : Places()) {
        // Every 200th asset goes to layer 0, which makes 250 of them. The count is raised first,
        // so the first asset has i = 1 and takes layers[1], which is 2.
        const int layer = ++i % 200 == 0 ? 0 : layers[i % layers.size()];
        chunks[Stream::ChunkHelper::GetTriChunkId(layer, place)].push_back({.loadRange = ranges[static_cast<size_t>(layer)],
                                                                            .center = place,
                                                                            .lodRanges = {30},
                                                                            .lodAssets = {0},
                                                                            .shaderLods = {30}});
    }
    Stream::SceneAssetMap map;
    map.pathMap = map.treeMap = {"rock"};
    Stream::SceneChunks file;
    for (auto& [id, assets] : chunks) file.chunks.push_back({.chunkId = id, .assets = std::move(assets)});

    const Held<StreamManager> stream = Make<StreamManager>();
    stream->chunkMgr->AddLayer(map, file);
    Vector3 center;
    for (auto _ : state) {
        // Switches between 5 and 0, so no iteration evaluates the same centre as the one before.
        center.x = center.x == 0 ? 5 : 0;
        // Inside the timed loop, so the refresh counts as well as the evaluation.
        stream->RefreshSceneAsset();
        PositionSystem::Evaluate(*stream, center);
    }
    stream->chunkMgr->ClearChunkInfo();
    FreeEnded();
}

void MeasureDistances(benchmark::State& state)
{
    const std::vector<Vector3> places = Places();
    std::vector<float> distances(Assets);
    Vector3 center;
    for (auto _ : state) {
        center.x = center.x == 0 ? 5 : 0;
        for (size_t i = 0; i < places.size(); ++i) distances[i] = (places[i] - center).Length();
        benchmark::DoNotOptimize(distances.data());
        // Together with DoNotOptimize this forces the distances to be written to memory; otherwise
        // the compiler could drop the loop.
        benchmark::ClobberMemory();
    }
}

}

BENCHMARK(EvaluateLayers);
BENCHMARK(MeasureDistances);
static const Ratio evaluating("EvaluateLayers", "MeasureDistances", 6);

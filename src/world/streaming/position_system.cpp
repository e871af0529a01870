/*
 * Measures placed assets against the streaming centre and has the state machine act on the
 * outcome. OnUpdate does nothing unless a stream manager is running, and Evaluate returns early
 * when no layer is due. Otherwise one job per block turns the fixed config columns into distances,
 * levels and range flags. The job carries its own copies of the centre and tick data, so blocks
 * share nothing they write. The scan has to follow the jobs, since it works from their results.
 */
#include "world/streaming/position_system.h"

#include "app/app_facade.h"
#include "host/jobs/jobs.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/stream_manager.h"

#include <limits>

namespace Draxen::JobStream
{

using Stream::ChunkConfig;
using Stream::ChunkHelper;

namespace
{

// Keeps assets at the edge from loading and unloading by turns: with a load range of 50 an asset
// loads up to 50 and goes beyond 56.
constexpr float UnloadMargin = 6;  // metres beyond the load range

uint8_t LodLevel(float distance, float level1, float level2)
{
    // Both limits are exclusive and the far one is tested first: with 20 and 40, a distance of 20
    // gives 0, 30 gives 1 and 41 gives 2.
    return distance > level2 ? 2 : distance > level1 ? 1 : 0;
}

/// The job of one block: its distances, then its levels and ranges.
struct MeasureJob {
    TickIntervalManager tickMgr;
    Vector3 playerPos;
    ChunkHelper::Cells playerCells;
    float hideSmallRange;

    void operator()(const EntityBlock& block) const
    {
        const int layer = block.value();
        if (!tickMgr.CheckChunkDirty(layer)) return;
        // Has to come first, because both later steps read the distances written here.
        MeasureDistances(block, layer);
        ChooseLevels(block);
        if (layer != ChunkConfig::CHUNK_TYPE_BASE) CheckRanges(block);
    }

    void MeasureDistances(const EntityBlock& block, int layer) const
    {
        const auto configs = block.Column<DistanceConfig>();
        const auto infos = block.Column<DistanceInfo>();
        const Vector2Int cell = playerCells[static_cast<size_t>(layer)];
        for (size_t i = 0; i < configs.size(); ++i) {
            // Base assets are measured at any distance. In other layers, chunks away from the
            // player's cell get the largest float, which puts them beyond the unload range.
            const bool isNear = layer == ChunkConfig::CHUNK_TYPE_BASE || ChunkHelper::ChunkNearby(cell, configs[i].chunkId);
            infos[i].distance = isNear ? (configs[i].center - playerPos).Length() : std::numeric_limits<float>::max();
        }
    }

    static void ChooseLevels(const EntityBlock& block)
    {
        const auto distances = block.Column<DistanceInfo>();
        const auto configs = block.Column<LodConfig>();
        const auto infos = block.Column<LodInfo>();
        for (size_t i = 0; i < configs.size(); ++i) {
            const LodConfig config = configs[i];
            // An asset of bounding 10 at 45 metres is judged as if at 35. Inside the bounds the
            // value turns negative and gives level 0. CheckRanges uses the unreduced distance.
            const float distance = distances[i].distance - config.bounding;
            infos[i].assetLodLv = LodLevel(distance, config.lod1Range, config.lod2Range);
            infos[i].shaderLodLv = LodLevel(distance, config.shaderLod1Range, config.shaderLod2Range);
        }
    }

    void CheckRanges(const EntityBlock& block) const
    {
        const auto distances = block.Column<DistanceInfo>();
        const auto configs = block.Column<RangeConfig>();
        const auto infos = block.Column<RangeInfo>();
        for (size_t i = 0; i < configs.size(); ++i) {
            // A hidden asset gets range 0, so it is dropped beyond 6 metres. A limit of 0, used
            // without a quality manager, hides nothing.
            const bool isHidden = !configs[i].important && configs[i].loadRange < hideSmallRange;
            const float range = isHidden ? 0 : configs[i].loadRange, distance = distances[i].distance;
            infos[i] = {.inLoadRange = distance <= range, .outUnloadRange = distance > range + UnloadMargin};
        }
    }
};

}

void PositionSystem::OnUpdate()
{
    const Ref<StreamManager> stream = AppFacade::jobStreamManager;
    if (stream && stream->running) Evaluate(*stream, stream->TickPosition());
}

void PositionSystem::Evaluate(StreamManager& stream, Vector3 center)
{
    TickIntervalManager& ticks = stream.tickInterMgr;
    if (!ticks.CheckAllLayer(Time::realtimeSinceStartup(), center)) return;

    const float hideSmallRange = AppFacade::qualityManager ? AppFacade::qualityManager->HideSmallGameObjectDistance() : 0;
    const MeasureJob job{ticks, center, ChunkHelper::GetPlayerCells(center), hideSmallRange};
    Jobs::ScheduleBlocks(EntityQuery::Of<DistanceConfig>(), job).Complete();

    stream.fsmSys->FsmScan();
    ticks.UpdateTickInfo();
}

static const FrameSystems::Registered<PositionSystem> registered;

}

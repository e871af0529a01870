#pragma once

#include "world/streaming/chunk_helper.h"

#include <algorithm>

namespace Draxen::JobStream
{

/// Tells when a layer is due: once its interval has passed and the centre has moved beyond its threshold.
struct TickInfo {
    static constexpr Vector3 Nowhere{Mathx::Infinity, Mathx::Infinity, Mathx::Infinity};

    float interval;   // seconds
    float threshold;  // square metres

    double lastTime = 0, dirtyTime = 0;
    Vector3 lastPos = Nowhere, dirtyPos;
    bool dirtyFlag = false;

    void EnableHighTick()
    {
        interval *= 0.5f;
        threshold *= 0.25f;
    }
    bool InThreshold(Vector3 a, Vector3 b) const { return (a - b).SquaredLength() <= threshold; }

    void CheckTickTimeAndPos(double now, Vector3 pos)
    {
        dirtyFlag = now - lastTime >= interval && !InThreshold(pos, lastPos);
        if (!dirtyFlag) return;
        dirtyTime = now;
        dirtyPos = pos;
    }
    void UpdateTickTimeAndPos()
    {
        if (!std::exchange(dirtyFlag, false)) return;
        lastTime = dirtyTime;
        lastPos = dirtyPos;
    }
    /// The next check finds the layer due, whatever the clock says.
    void Reset()
    {
        lastTime = -Mathx::Infinity;
        lastPos = Nowhere;
        dirtyFlag = true;
    }
};

/// Far layers are evaluated seldom, near ones often.
class TickIntervalManager
{
public:
    std::array<TickInfo, Stream::ChunkConfig::CHUNK_LAYER_COUNT> layerTickInfos{
        {{1, 23 * 23}, {16.1f, 111 * 111}, {13.1f, 71 * 71}, {7.7f, 34 * 34}, {3.9f, 19 * 19}, {1.9f, 9 * 9}, {1, 5 * 5}}};

    explicit TickIntervalManager(bool highTick = false)
    {
        if (highTick) std::ranges::for_each(layerTickInfos, &TickInfo::EnableHighTick);
    }

    /// Marks the layers that are due, and returns whether there is any.
    bool CheckAllLayer(double now, Vector3 pos)
    {
        for (TickInfo& info : layerTickInfos) info.CheckTickTimeAndPos(now, pos);
        return CheckAllLayer();
    }
    bool CheckAllLayer() const { return std::ranges::any_of(layerTickInfos, &TickInfo::dirtyFlag); }
    bool CheckChunkDirty(int layer) const { return layerTickInfos[static_cast<size_t>(layer)].dirtyFlag; }

    void UpdateTickInfo() { std::ranges::for_each(layerTickInfos, &TickInfo::UpdateTickTimeAndPos); }  // they were evaluated
    void ResetPositionCheck() { std::ranges::for_each(layerTickInfos, &TickInfo::Reset); }
    bool InThreshold(Vector3 a, Vector3 b) const { return layerTickInfos.back().InThreshold(a, b); }  // of the finest layer
};

}

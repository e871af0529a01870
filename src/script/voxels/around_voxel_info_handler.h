#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "script/names.h"
#include "script/voxel_vector3.h"
#include "script/voxels/voxel_data.h"

#include <array>
#include <unordered_set>

namespace Draxen
{

/// What the ring of columns around the main player holds.
struct AroundVoxelDesc {
    bool hasWater = false, hasGround = false, hasAirwall = false, hasTriggerId = false, hasHighWall = false, hasCliff = false;
    bool inited = false;
    int changedTriggerId = -1;

    void Reset() { *this = {}; }
};

/// Watches the ring of voxel columns around the main player: tells it about water with a trigger, and finds fishing water.
class AroundVoxelInfoHandler : public Shared
{
public:
    static constexpr int AROUND_RANGE = 5;       // columns from the centre to the ring
    static constexpr int AXIS_SPAN_COUNT = 11;   // along a side
    static constexpr int TOTAL_SPAN_COUNT = 40;  // on the ring

    using VoxelVector3 = VoxelRuntime::VoxelVector3;
    using RawRing = std::array<VoxelRuntime::VoxelSpan, TOTAL_SPAN_COUNT>;
    using Ring = std::array<VoxelRuntime::VoxelSpanInfo, TOTAL_SPAN_COUNT>;

    void Init();
    void Reload();
    void NotifyMainPlayerMoved(VoxelVector3 position);

    // None before `Init`.
    const RawRing* CurRawSpanData() const { return inited ? &rawSpanData[curInfoIndex] : nullptr; }
    const Ring* CurSpanInfo() const { return inited ? &srcData[curInfoIndex] : nullptr; }
    const Ring* LastSpanInfo() const { return inited ? &srcData[lastInfoIndex] : nullptr; }

    /// The place of a column of the ring, at its top. The height given is not used.
    Vector3 GetWorldPosWithId(int index, float y) const;
    int TotalSpanCount() const { return TOTAL_SPAN_COUNT; }
    /// Fills "triggerID" and "pos" into the tables of the columns that have fishing water.
    void QueryAroundFishVoxelInfo(LuaTable* table) const;

    static void Describe(TypeBuilder<AroundVoxelInfoHandler>& t);

    bool inited = false;
    AroundVoxelDesc voxelDesc;

private:
    void BuildOffsets();
    void SwitchFrameBuffer() { std::swap(curInfoIndex, lastInfoIndex); }
    void OnAroundVoxelInfoChanged();

    int curInfoIndex = -1, lastInfoIndex = -1;
    std::array<Ring, 2> srcData;
    std::array<RawRing, 2> rawSpanData;
    std::array<int, TOTAL_SPAN_COUNT> posXOffset{}, posZOffset{};
    VoxelVector3 lastPosition;
    int lastPosYIndex = -1;
    std::unordered_set<int> triggerSet, lastTriggerSet;
    Ref<Entites::EntityMainPlayer> player;  // the player who has been told of it
};

}

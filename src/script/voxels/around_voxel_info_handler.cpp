/*
 * Keeps the columns on the border of the 11 by 11 square around the main player and tells the
 * player whether water and a trigger are near. `Init` must run first; then a move that changes the
 * column or the height index fills the spare ring, makes it current and compares its triggers with
 * the last ones. The offsets, both rings and the script query share one order, so an index means
 * the same column in each.
 */
#include "script/voxels/around_voxel_info_handler.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "script/lua_table.h"
#include "script/voxels/voxel_manager.h"
#include "script/voxels/voxel_runtime.h"

namespace Draxen
{

using VoxelRuntime::VoxelDefineData;
using VoxelRuntime::VoxelLayer;
using VoxelRuntime::VoxelSpanInfo;

void AroundVoxelInfoHandler::Init()
{
    if (inited) return;
    BuildOffsets();
    // Set before `Reload`, which does nothing until it is true.
    inited = true;
    Reload();
}

void AroundVoxelInfoHandler::BuildOffsets()
{
    // Round the border of the square: towards -z, +x, +z and -x, as the library writes the spans.
    constexpr int Directions[4][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    int x = -AROUND_RANGE, z = 0, direction = 0;
    for (int i = 0; i < TOTAL_SPAN_COUNT; ++i) {
        posXOffset[i] = x;
        posZOffset[i] = z;
        // Turns where the next step would leave the square. The walk starts at (-5, 0), has its
        // corners at 5, 15, 25 and 35 and ends at (-5, 1), 40 columns in all.
        if (std::max(std::abs(x + Directions[direction][0]), std::abs(z + Directions[direction][1])) > AROUND_RANGE)
            direction = (direction + 1) % 4;
        x += Directions[direction][0];
        z += Directions[direction][1];
    }
}

void AroundVoxelInfoHandler::Reload()
{
    if (!inited) return;
    for (Ring& ring : srcData) {
        for (VoxelSpanInfo& info : ring) info.Reset();
    }
    lastPosition = {};
    lastPosYIndex = -1;
    curInfoIndex = 0;
    lastInfoIndex = 1;
}

void AroundVoxelInfoHandler::NotifyMainPlayerMoved(VoxelVector3 position)
{
    if (const Ref<Entites::EntityMainPlayer> me = AppFacade::me(); me != std::exchange(player, me)) {
        Reload();
        voxelDesc.hasTriggerId = false;  // the other one has been told of nothing yet
        // With the set empty, a trigger on the ring counts as new and is reported to this player.
        lastTriggerSet.clear();
    }
    int yIndex = 0;
    if (!inited || !VoxelRuntime::VoxelRuntime::QuerySpanYIndex(position.x, position.y, position.z, yIndex)) return;

    constexpr int Cell = VoxelDefineData::VoxelCellSize;
    // Compares whole cells, so a step within a column at the same height index doesn't cost a
    // query of the ring.
    const bool sameColumn = position.x / Cell == lastPosition.x / Cell && position.z / Cell == lastPosition.z / Cell;
    if (sameColumn && yIndex == lastPosYIndex) return;
    lastPosition = position;
    lastPosYIndex = yIndex;

    SwitchFrameBuffer();
    RawRing& raw = rawSpanData[curInfoIndex];
    if (!VoxelRuntime::VoxelRuntime::GetAroundSpanInfoAtPoint(position.x, position.y, position.z, raw.data(), AROUND_RANGE)) {
        // Switches back, so the last complete ring stays current.
        SwitchFrameBuffer();
        return;
    }
    for (int i = 0; i < TOTAL_SPAN_COUNT; ++i) srcData[curInfoIndex][i].ResetSpanData(raw[i]);
    OnAroundVoxelInfoChanged();
}

void AroundVoxelInfoHandler::OnAroundVoxelInfoChanged()
{
    const Ref<Entites::EntityMainPlayer> me = AppFacade::me();
    if (!me) return;

    const AroundVoxelDesc before = voxelDesc;
    voxelDesc.Reset();
    triggerSet.clear();
    bool hasNewId = false;
    for (const VoxelSpanInfo& info : srcData[curInfoIndex]) {
        if (!info.valid) continue;
        voxelDesc.hasWater |= VoxelManager::IsLayerWater(info.Layer(), false);
        voxelDesc.hasAirwall |= info.Layer() == VoxelLayer::LAYER_AIR_WALL;
        voxelDesc.hasGround |= info.Layer() == VoxelLayer::LAYER_GROUND;
        if (info.TriggerID() <= 0) continue;
        voxelDesc.hasTriggerId = true;
        triggerSet.insert(info.TriggerID());
        hasNewId |= !lastTriggerSet.contains(info.TriggerID());
    }

    const bool triggersChanged = voxelDesc.hasTriggerId != before.hasTriggerId;
    // Without a new id, equal sizes mean equal sets. From {3, 4} to {4} nothing is new, but the
    // sizes 2 and 1 differ.
    const bool ringChanged = hasNewId || triggersChanged || triggerSet.size() != lastTriggerSet.size();
    std::swap(triggerSet, lastTriggerSet);
    // Water and trigger may lie in different columns here, while `QueryAroundFishVoxelInfo` wants
    // both in one.
    if (ringChanged || !before.inited) me->actionNearWaterArea(voxelDesc.hasTriggerId && voxelDesc.hasWater);
    // `Reset` cleared it above; while unset, it forces the first report.
    voxelDesc.inited = true;
}

Vector3 AroundVoxelInfoHandler::GetWorldPosWithId(int index, float) const
{
    if (!inited || index < 0 || index >= TOTAL_SPAN_COUNT) return {};
    Vector3 place;
    // The centre's x and z are converted with this column's height, then moved by whole cells:
    // index 5 lies 5 cells towards -x and 5 towards -z.
    const int top = srcData[curInfoIndex][index].VoxelHeightY();
    if (AppFacade::voxelManager->ChangeVoxelPos2Pos(lastPosition.x, top, lastPosition.z, place.x, place.y, place.z)) {
        place.x += VoxelDefineData::CellSize * posXOffset[index];
        place.z += VoxelDefineData::CellSize * posZOffset[index];
    }
    return place;
}

void AroundVoxelInfoHandler::QueryAroundFishVoxelInfo(LuaTable* table) const
{
    if (!table || !inited) return;
    for (int i = 0; i < TOTAL_SPAN_COUNT; ++i) {
        const VoxelSpanInfo& info = srcData[curInfoIndex][i];
        if (!info.valid || !VoxelManager::IsLayerWater(info.Layer(), false) || info.TriggerID() <= 0) continue;
        // Script tables count from 1. The entry must already be a table, and those of columns
        // without fishing water keep what they had.
        const Value entry = (*table)[i + 1];
        const Held<LuaTable> fields = entry.kind == Kind::Shared ? entry.shared.As<LuaTable>() : nullptr;
        if (!fields) continue;
        fields->RawSet("triggerID", Value::Of(info.TriggerID()));
        fields->RawSet("pos", Value::Of(GetWorldPosWithId(i, 0)));
    }
}

void AroundVoxelInfoHandler::Describe(TypeBuilder<AroundVoxelInfoHandler>& t)
{
    t.Name("AroundVoxelInfoHandler").Base<Shared>();
    t.Property("TotalSpanCount", &AroundVoxelInfoHandler::TotalSpanCount, nullptr);
    t.Method("QueryAroundFishVoxelInfo", &AroundVoxelInfoHandler::QueryAroundFishVoxelInfo);
}

static const Registered<AroundVoxelInfoHandler> registered;

}

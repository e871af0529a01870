/*
 * Keeps the units of the strategy map and the lines that show their paths. Calls for a unit go to
 * its SlgPlayerEntity, which calls back as it walks so that the drawn path shrinks behind it. At
 * most one unit is chosen; the front of gridDetailMoveLineInfos is the leg it walks, the others
 * join its queued waypoints. Paths and simple lines are read from the array in access, which the
 * scripts fill before the call.
 */
#include "activities/strategy/slg_manager.h"
#include "core/text.h"
#include "entities/entity.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen::Slg
{

void SlgManager::AddPlayer(int id, Entites::Entity* entity, Vector3 pos)
{
    playerDic.Add(id, std::make_unique<SlgPlayerEntity>(*this, id, entity))->SetCurPosition(pos);
}

void SlgManager::RemovePlayer(int id)
{
    // The destructor of a unit clears the lines only if it was moving, so a resting one would
    // otherwise remain the chosen id.
    if (id == curViewMovingPlayerId) ClearDetailMoveLine();
    playerDic.Remove(id);
}

void SlgManager::SetPlayerCurPosition(int id, Vector3 pos)
{
    if (const auto* player = playerDic.Find(id)) (*player)->SetCurPosition(pos);
}

void SlgManager::ClearPlayerMovePath(int id)
{
    if (const auto* player = playerDic.Find(id)) (*player)->ClearTgtPosition();
    // Lines are taken from the back until only the leg being walked is left.
    for (; id == curViewMovingPlayerId && gridDetailMoveLineInfos.size() > 1; gridDetailMoveLineInfos.pop_back())
        DestroyGridObj(*gridDetailMoveLineInfos.back());
}

/// All waypoints are checked before the first is queued.
void SlgManager::AddPlayerMovePath(int id)
{
    const auto* player = playerDic.Find(id);
    if (!player) return;
    std::vector<SlgPlayerEntity::Waypoint> path;
    for (int i = 1, count = access->GetInt(1); i <= count; ++i) {
        // Two waypoints have their cells in slots 2 and 4 and their times in 3 and 5. A cell of
        // 120034 is (12, 34).
        const int cell = access->GetInt(2 * i);
        const double time = access->GetDouble(2 * i + 1);
        // NaN fails the comparisons in WalkLeg and would spread into the position of the unit.
        if (std::isnan(time)) throw std::invalid_argument(Format("The waypoint {0} of the unit {1} has no time", i, id));
        path.push_back({GetGridPosition(cell / CELL_CODE, cell % CELL_CODE), time});
    }
    for (const SlgPlayerEntity::Waypoint& waypoint : path) (*player)->AddTgtPosition(waypoint);
    if (id != curViewMovingPlayerId) return;
    ClearDetailMoveLine();  // its path is another one now
    // Clearing has reset the chosen id to 0; with the old id still set, this call would return at
    // once.
    SetViewMovingPlayerId(id);
}

// ---- The chosen unit's path

void SlgManager::SetViewMovingPlayerId(int id)
{
    if (id == curViewMovingPlayerId) return;
    ClearDetailMoveLine();
    const auto* found = playerDic.Find(id);
    if (!found) return;
    curViewMovingPlayerId = id;

    const SlgPlayerEntity& player = **found;
    // A resting unit stays chosen without lines, and AddPlayerMovePath draws them when it gets a
    // path.
    if (!player.moving) return;
    Vector3 from = player.target.position;
    AddDetailMoveLine(SlgCampType::SELF, player.curPosition, from);
    // The start trails one waypoint behind: a unit at C with target T and queue A, B gets the
    // lines C-T, T-A and A-B.
    for (const SlgPlayerEntity::Waypoint& next : player.queued)
        AddDetailMoveLine(SlgCampType::SELF, std::exchange(from, next.position), next.position);
}

void SlgManager::ClearDetailMoveLine()
{
    for (const Held<SlgDetailMoveLine>& line : gridDetailMoveLineInfos) DestroyGridObj(*line);
    gridDetailMoveLineInfos.clear();
    curViewMovingPlayerId = 0;
}

void SlgManager::AddDetailMoveLine(SlgCampType campType, Vector3 from, Vector3 to)
{
    static constexpr int assets[] = {0, SlgConst::DETAIL_MOVE_LINE_ASSET_ID_SELF, SlgConst::DETAIL_MOVE_LINE_ASSET_ID_FRIEND,
                                     SlgConst::DETAIL_MOVE_LINE_ASSET_ID_ENEMY};
    // The end is snapped to the centre of its cell; the start isn't, as the unit may stand between
    // cells.
    const Vector2Int end = GetGridIndexByPosition(to);
    const auto line = Make<SlgDetailMoveLine>(assets[static_cast<int>(campType)], from + Vector3::Up * SlgConst::GROUND_HEIGHT,
                                              GetGroundPosition(end.x, end.y));
    gridDetailMoveLineInfos.push_back(line);
    InstantiateGridObj(*line);
}

void SlgManager::OnDetailMoveLineMoveNextPosition()
{
    if (gridDetailMoveLineInfos.empty()) return;
    DestroyGridObj(*gridDetailMoveLineInfos.front());
    gridDetailMoveLineInfos.pop_front();
}

void SlgManager::UpdateDetailMoveLineCurPosition(Vector3 position)
{
    if (gridDetailMoveLineInfos.empty()) return;
    SlgDetailMoveLine& first = *gridDetailMoveLineInfos.front();
    first.fromPos = position;
    first.UpdateDirAndLength();
}

// ---- Simple lines. No asset is assigned to them, so they are recorded but not shown.

void SlgManager::AddSimpleMoveLine()
{
    const auto groundAt = [this](int slot) {
        const int cell = access->GetInt(slot);
        return GetGroundPosition(cell / CELL_CODE, cell % CELL_CODE);
    };
    for (int i = 0, count = access->GetInt(1); i < count; ++i) {
        // A line takes four slots, so the second has its key in slot 7, its start in 8 and its end
        // in 9.
        const auto line = Make<SlgSimpleMoveLine>(0, groundAt(4 + 4 * i), groundAt(5 + 4 * i));
        simpleMoveLineDic.Add(access->GetInt(3 + 4 * i), line);
        InstantiateGridObj(*line);
    }
}

void SlgManager::ClearAllSimpleMoveLine()
{
    for (const auto& [key, line] : simpleMoveLineDic) DestroyGridObj(*line);
    simpleMoveLineDic.Clear();
}

}

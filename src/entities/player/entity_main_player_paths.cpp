/*
 * Answers how far and whether the player can walk on the navigation mesh, shows his present path
 * and lays effects along other routes, and keeps him and his followers together. The way queries
 * share naviPath, so each one overwrites the result of the one before. Path corners pass from the
 * agent or the flight into pathCorners through RefreshNaviPathData, which also hands them to Lua;
 * UpdatePathPoint then spaces markers along those stored corners. Markers therefore need
 * SetupPathPoint for interval and buffer, and a refresh of the corners, before they are updated.
 */
#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "core/game_log.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/effect_item_info.h"
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_link.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "movement/motor/player_motor_view.h"
#include "script/lua_table.h"

namespace Draxen::Entites
{

using Game::MotorView;

static constexpr int MAX_MARKS = 65536;  // markers on a path, and steps of a route

// ---- Ways and distances

bool EntityMainPlayer::HasCompletePath(Vector3 from, Vector3 to)
{
    // FindPath can succeed with a path that stops short of the goal, so the status is checked too.
    // The path stays in naviPath, where GetNaviDist reads its length straight afterwards.
    return NavWorld::FindPath(from, to, *naviPath) && naviPath->status == NavPathStatus::Complete;
}

bool EntityMainPlayer::HasPathTo(Vector3 dest)
{
    return HasCompletePath(positionAgent->position(), dest);
}

// target goes in and out. If no complete path leads to it, it is replaced by the nearest point on
// the mesh, and it keeps that value even when the second query fails. With no mesh within
// DUNGEON_POS_CHECK_DIST it is left as it was.
bool EntityMainPlayer::CheckCanMoveOnNavMesh(Vector3& target)
{
    if (HasPathTo(target)) return true;
    const NavHit nearest = MotorView::SamplePositionOnNavMesh(target, DUNGEON_POS_CHECK_DIST);
    if (!nearest.hit) return false;
    target = nearest.position;
    return HasPathTo(target);
}

float EntityMainPlayer::GetNaviDist(Vector3 from, Vector3 to)
{
    return HasCompletePath(from, to) ? naviPath->Length() : NOT_FOUND;
}

// Measures to the mesh point nearest the target, as the target itself may stand off the mesh.
// Unlike GetNaviDist it takes the length of whatever path FindPath returns, complete or not.
float EntityMainPlayer::CalcTargetNavDist(Entity* target)
{
    constexpr float SEARCH_RANGE = 5;

    if (!target || !target->positionAgent) return NOT_FOUND;
    const NavHit nearest = MotorView::SamplePositionOnNavMesh(target->positionAgent->position(), SEARCH_RANGE);
    return nearest.hit && NavWorld::FindPath(positionAgent->position(), nearest.position, *naviPath) ? naviPath->Length()
                                                                                                     : NOT_FOUND;
}

// Each call puts one more component on the player's own object, passable only from startPos to
// endPos. RemoveAllNavLink takes them off again.
void EntityMainPlayer::AddNavLink(Vector3 startPos, Vector3 endPos)
{
    const Ref<NavLink> link = gameObject->AddComponent<NavLink>();
    link->startPoint = startPos;
    link->endPoint = endPos;
    link->costModifier = 1;
    link->autoUpdate = true;
    link->bidirectional = false;
}

void EntityMainPlayer::RemoveAllNavLink()
{
    std::vector<Ref<NavLink>> links;
    gameObject->Collect(links, true);
    for (const Ref<NavLink>& link : links) {
        // Collect can also bring links that sit on other objects; those are left alone.
        if (&link->gameObject() == gameObject.Get()) DestroyLater(link.Get());
    }
}

// ---- The present way, for the map and as markers on the ground

void EntityMainPlayer::RegNaviPathAccess(LuaArrAccess* access)
{
    // Null switches RefreshNaviPathData off, and pathCorners is then no longer refreshed either.
    naviPathAccess = access;
}

void EntityMainPlayer::RefreshNaviPathData()
{
    // Slots count from 1. Corner i fills 3i+1 to 3i+3, so corner 2 lands in slots 7, 8 and 9. The
    // count has a fixed place behind the room for MAX_PATH_CORNERS, wherever the corners end.
    constexpr int COUNT_SLOT = 3 * MAX_PATH_CORNERS + 1;

    if (!naviPathAccess) return;
    // With neither a walking nor a flying path, Lua gets 0 while pathCornerCount keeps its last
    // value. RefreshPathPointEffectList therefore also asks the agent whether it has a path.
    int count = 0;
    if (const Ref<NavAgent> agent = MotorNavAgent(); agent && agent->hasPath())
        count = pathCornerCount = agent->path().CopyCorners(pathCorners);
    else if (playerMotorView && playerMotorView->IsInFlyNaving())
        count = pathCornerCount = playerMotorView->GetFlyNavPath(pathCorners);

    for (int corner = 0; corner < count; ++corner) {
        for (int axis = 0; axis < 3; ++axis) naviPathAccess->SetDouble(3 * corner + axis + 1, pathCorners[corner][axis]);
    }
    // Corners of an earlier, longer path stay in the slots behind the new ones, so a reader must
    // go by this count.
    naviPathAccess->SetInt(COUNT_SLOT, count);
}

void EntityMainPlayer::SetupPathPoint(std::string_view assetPath, float interval, int maxCount)
{
    // Checked before the cast below, which would turn a negative count into a huge size. The
    // interval is not checked here but in RefreshPathPointEffectList.
    if (maxCount < 0 || maxCount > MAX_MARKS) throw std::out_of_range(Format("SetupPathPoint: {0} markers", maxCount));
    pathPointInterval = interval;
    pathPoints.resize(static_cast<size_t>(maxCount));
    if (AppFacade::footstepsManager) AppFacade::footstepsManager->SetupPathPoint(assetPath, maxCount);
}

void EntityMainPlayer::UpdatePathPoint(bool clear)
{
    constexpr float LIFT = 1;

    if (!AppFacade::footstepsManager) return;
    // The list can report -1: a path of a single corner adds no marker, and the destination is
    // still subtracted. The clamp keeps that from becoming a huge size_t.
    const int count = clear ? 0 : std::max(RefreshPathPointEffectList(), 0);
    for (Vector3& point : std::span(pathPoints).first(static_cast<size_t>(count)))
        point.y = GetMapHeight(point.x, point.y + LIFT, point.z, RAYCAST_LENGTH, false) + LIFT;
    AppFacade::footstepsManager->UpdatePathPoint(pathPoints, count);
}

int EntityMainPlayer::RefreshPathPointEffectList()
{
    const Ref<NavAgent> agent = MotorNavAgent();
    // Written as a negated comparison so that a NaN interval is refused along with zero and
    // negative ones.
    if (!agent || !agent->hasPath() || pathCornerCount <= 0 || !(pathPointInterval > 0) || pathPoints.empty()) return 0;

    int count = 0;
    const auto add = [&](Vector3 point) {
        // A full buffer ends the whole list. The callers then return count unreduced, since the
        // destination was not reached and every marker stored is to be shown.
        if (count == std::ssize(pathPoints)) return false;
        pathPoints[count++] = point;
        return true;
    };
    for (int corner = 1; corner < pathCornerCount; ++corner) {
        const Vector3 from = pathCorners[corner - 1], segment = pathCorners[corner] - from;
        const float intervals = segment.Length() / pathPointInterval;
        // Steps start afresh at each corner, and a segment under one and a half intervals gets
        // only the marker at its end. With an interval of 2, a segment of 5 gives markers at 2, 4
        // and its corner at 5; one of 2.8 gives just its corner.
        for (float step = 1; intervals >= 1.5f && step <= intervals; ++step) {
            if (!add(from + segment.Normalized() * (step * pathPointInterval))) return count;
        }
        if (!add(pathCorners[corner])) return count;
    }
    return count - 1;  // the destination has no marker
}

// ---- Footprints along a route

/// The effects of both feet.
static std::vector<Held<EffectItemInfo>> RouteItems(const LuaTable* left, const LuaTable* right)
{
    std::vector<Held<EffectItemInfo>> items;
    for (const LuaTable* table : {left, right}) {
        // A null table stands for a foot without effects.
        if (!table) continue;
        for (const Value& item : table->ToArray()) items.push_back(item.As<Held<EffectItemInfo>>());
    }
    return items;
}

static void EmitRouteEffect(EffectItemInfo& item, Game::EffectGenerator* generator, Vector3 pos, const Quaternion& rot)
{
    item.PrepareStep();
    // The offset is in the walker's frame and is turned with the route, which keeps a foot on its
    // own side round every bend. The effect itself takes only the yaw, so it is not tilted on a
    // slope.
    const Vector3 offset = item.Vector(EffectMemId::positionX);
    if (offset != EffectItemInfo::IVALID_POS_OR_ROTATITON) pos += rot * offset;  // what serves for steps, too, gives none
    AppFacade::footstepsManager->EmitRoute(&item, generator, pos, {0, rot.EulerAngles().y, 0});
}

void EntityMainPlayer::PlayRouteSteps(Vector3 startPos, Vector3 stopPos, LuaTable* leftInfoTable, LuaTable* rightInfoTable,
                                      float interval, bool ignoreNavMeshPath)
{
    if (!AppFacade::footstepsManager) return;
    // A local path, so that the shared naviPath is left untouched.
    NavPath route;
    if (!NavWorld::FindPath(startPos, stopPos, route)) {
        if (!ignoreNavMeshPath) return;
        // Without a path on the mesh the route becomes one straight line, if the caller allows it.
        route.corners = {startPos, stopPos};
    }
    // Bounds the work of the loops below: a route of 100 with an interval of 0.001 would need
    // 100000 steps and is refused. Both tests are negated so that NaN fails as well.
    if (!(interval > 0) || !(route.Length() / interval <= MAX_MARKS))
        return GameLog::Error("PlayRouteSteps: an interval of {0} is too short for the route", interval);

    const auto items = RouteItems(leftInfoTable, rightInfoTable);
    const auto generator = GetEffectGenerator();
    for (size_t corner = 1; corner < route.corners.size(); ++corner) {
        const Vector3 from = route.corners[corner - 1], segment = route.corners[corner] - from;
        const Vector3 direction = segment.Normalized();
        // The distance counts anew from each corner and the rest is dropped: at an interval of 1,
        // a segment of 2.5 gets steps at 1 and 2. A segment of no length gets none.
        for (float step = 1; step * interval <= segment.Length(); ++step) {
            for (const auto& item : items)
                EmitRouteEffect(*item, generator.Get(), from + direction * (step * interval),
                                Quaternion::LookRotation(direction));
        }
    }
}

void EntityMainPlayer::StopRouteSteps(LuaTable* leftInfoTable, LuaTable* rightInfoTable)
{
    if (!AppFacade::footstepsManager) return;
    // Clearing goes item by item, so only routes of the items in these two tables are ended.
    for (const auto& item : RouteItems(leftInfoTable, rightInfoTable)) {
        item->shareMem->SetInt(EffectMemId::effectGuid, EffectItemInfo::NO_GUID);
        AppFacade::footstepsManager->ClearRoute(item.Get(), GetEffectGenerator().Get());
    }
}

// ---- Following, and being followed

void EntityMainPlayer::UpdateFollowEntity()
{
    if (followEntityId == 0) return;
    // A leader who cannot be found leaves the player where he is. The id is kept, so following
    // goes on once the leader can be found again.
    if (const Ref<Entity> leader = AppFacade::entityManager->GetEntity(followEntityId))
        SetAgentPositionAndRotation(leader->GetPositionVec4());
}

void EntityMainPlayer::ChangeNpcFollow(bool follow)
{
    playerFollowNpc = follow;
    if (!follow) StopMove();
}

bool EntityMainPlayer::CanNpcFollowNear(float searchRange) const
{
    return MotorView::SamplePositionOnNavMesh(positionAgent->position(), searchRange).hit;
}

Vector4 EntityMainPlayer::GetNpcFollowNear(float searchRange)
{
    // Up to 1 is added on x and on z, so that followers do not all land on the player's own spot.
    // If no mesh is near that place, it is returned as it is.
    Vector3 place = positionAgent->position() + Vector3{Random::Range(0.0f, 1.0f), 0, Random::Range(0.0f, 1.0f)};
    if (const NavHit nearest = MotorView::SamplePositionOnNavMesh(place, searchRange); nearest.hit) {
        place = nearest.position;
        place.y = GetPositionHeight(place.x, place.y, place.z, RAYCAST_LENGTH);
    }
    return {place.x, place.y, place.z, GetFaceTo()};
}

void EntityMainPlayer::ForceSyncFollowNpc(MovableEntity* npc, float searchRange)
{
    if (!npc || !npc->IsLive() || !CanNpcFollowNear(searchRange) || !npc->motorView()) return;
    const Vector4 place = GetNpcFollowNear(searchRange);

    // An enabled navigation agent would pull it back.
    const Ref<NavAgent> agent = npc->motorView()->navAgent;
    // Remembered so that an agent that was off before the sync is not switched on by it.
    const bool wasActive = agent && agent->IsActiveAndEnabled();
    if (agent) agent->SetEnabled(false);
    npc->ForceSyncPosition(place);
    if (agent) agent->SetEnabled(wasActive);
}

void EntityMainPlayer::SetNpcFollowWalk(bool follow)
{
    followNpcWalk = follow;
    SetAnimatorBool(Game::AnimatorView::ANIM_WALK_HASH, follow);
}

// ---- Skill ranges

bool EntityMainPlayer::InSkillRange(Vector3 startPos, Vector3 targetPos, float range)
{
    constexpr float MAX_RISE = 1;

    if ((targetPos - startPos).SquaredLength() > range * range) return false;
    // Being near enough is not sufficient: the second half judges from the point that a move
    // towards the target would reach.
    const Vector4 reached = GetMoveSkillPos(startPos, {targetPos.x, targetPos.y, targetPos.z, 0});
    // Only a target above that point is refused. With a range of 5, a target at (3, 2, 0) seen
    // from the origin passes the first test, but if the move ends at height 0.5 the rise of 1.5
    // rules it out.
    if (targetPos.y - reached.y > MAX_RISE) return false;
    // The target's own height is put in on both sides, so this compares the horizontal distance
    // alone.
    return (targetPos - Vector3{reached.x, targetPos.y, reached.z}).SquaredLength() <= range * range;
}

bool EntityMainPlayer::InSkillChaseRange(Entity* entity, float range)
{
    return entity && entity->positionAgent && InSkillRange(positionAgent->position(), entity->positionAgent->position(), range);
}

}

/*
 * Works out where a skill carries an entity, and supplies the positions that hits and casts aim
 * at. Ground moves share one walker, WalkTowards, which advances in short steps and puts each to a
 * test supplied by the caller, so the two kinds of ground skill differ only in step length and
 * test. Airborne moves sample a parabola until it meets the ground. Both results carry an extra
 * value in w: the target's own w on the ground, the flight time in the air. Nothing here moves the
 * agent itself.
 */
#include "core/math_util.h"
#include "entities/combat/combat_entity.h"

#include "app/const/layer_define.h"
#include "character/model/kept_bone.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"

namespace Draxen::Entites
{

using Utility::MoveUtil;

static bool IsTooSteep(Vector3 step)
{
    // Only climbing steps are tested, so a drop of any height passes.
    return step.y > 0 && !MoveUtil::CheckDirSlope(step.Normalized());
}

/// Only the main player is kept on a dungeon's navigation mesh, which may adjust the position.
static bool MayEnter(CombatEntity& entity, Vector3& pos)
{
    const auto player = dynamic_cast<EntityMainPlayer*>(&entity);
    return !player || player->CheckMoveOnDungeon(pos);
}

Vector3 CombatEntity::GetBonePos(std::string_view bone) const
{
    const Ref<Transform> node = GetBone(bone);
    return node ? node->position() : serverPos.XYZ();
}

float CombatEntity::GetHitHeight(bool isDamageNumber)
{
    const Ref<Transform> node = isDamageNumber ? Game::RefreshBone(skeletonView(), "HP_head1", hpHead1)
                                               : Game::RefreshBone(skeletonView(), "HP_head_hit", hpHeadHit);
    return node ? node->position().y - positionAgent->position().y : 1;
}

Vector3 CombatEntity::GetLocalToWorldOffset(float x, float y, float z) const
{
    return positionAgent->TransformPoint({x, y, z}) - positionAgent->position();
}

Vector3 CombatEntity::GetClientForward() const
{
    return positionAgent ? positionAgent->forward() : Vector3::Forward;
}

Vector3 CombatEntity::GetEmptyCastPos(float targetDist)
{
    const Vector3 p = positionAgent->position() + positionAgent->forward() * targetDist;
    return {p.x, GetPositionHeight(p.x, p.y + 3, p.z, RAYCAST_LENGTH), p.z};
}

// ---- Along the ground

template <class CanStep>
Vector4 CombatEntity::WalkTowards(Vector3 start, Vector4 target, float stepLength, CanStep canStep)
{
    constexpr float PROBE_HEIGHT = 1.2f, MAX_DISTANCE = 100000;

    const Vector3 way = Level(target.XYZ() - start);
    // The negated comparison also refuses a NaN length, which a plain "greater than" test would
    // let through.
    if (!(way.Length() <= MAX_DISTANCE)) {
        GameLog::Error("The target of a skill move is out of range");
        return {start.x, start.y, start.z, target.w};
    }

    const Vector3 step = way.Normalized() * stepLength;
    Vector3 cur = start;
    // For 3 units at a step of 0.6 the count is 5: four full steps, then the last lands exactly on
    // the target's x and z. With a count of 0 canStep is not asked at all.
    for (int left = Mathx::ToInt(way.Length() / stepLength); left > 0; --left) {
        Vector3 next = left == 1 ? Vector3{target.x, cur.y, target.z} : cur + step;
        const float ground = GetPositionHeight(next.x, next.y + PROBE_HEIGHT, next.z, SKILL_MOVE_RAYCAST_LENGTH);
        // A result equal to the probe's own height does not count as ground; the step then keeps
        // the height of the one before.
        if (!Mathx::Approximately(next.y + PROBE_HEIGHT, ground)) next.y = ground;
        if (!canStep(cur, next)) return {cur.x, cur.y, cur.z, target.w};
        cur = next;
    }
    return {target.x, GetPositionHeight(target.x, cur.y, target.z, SKILL_MOVE_RAYCAST_LENGTH), target.z, target.w};
}

Vector4 CombatEntity::GetMoveSkillPos(Vector3 startPos, Vector4 tgtPos)
{
    // Both points are copies, so an adjustment that MayEnter makes to `to` does not bend the path.
    return WalkTowards(startPos, tgtPos, 0.3f, [this](Vector3 from, Vector3 to) {
        const Vector3 level = Level(to - from);
        return MoveUtil::CheckCanSkillMoveTo(this, from, level.Length(), level.Normalized()) && !IsTooSteep(to - from) &&
               MayEnter(*this, to);
    });
}

Vector4 CombatEntity::GetInstantMoveSkillPos(Vector4 startPos, Vector4 tgtPos, float rayCastHeight)
{
    return WalkTowards(startPos.XYZ(), tgtPos, 0.6f, [&](Vector3 from, Vector3 to) {
        const Vector3 level = Level(to - from);
        return MoveUtil::CheckCanInstantMoveTo(this, from, level.Length(), level.Normalized(), rayCastHeight) &&
               !IsTooSteep(to - from);
    });
}

// ---- Through the air

Vector4 CombatEntity::CalculateParabola(Vector3 direction, Vector2 speed, float gravity)
{
    constexpr float STEP = 0.02f, MAX_TIME = 50;  // seconds

    const Vector3 start = positionAgent->position();
    if (Mathx::Approximately(0, speed.x)) return {start.x, start.y, start.z, 0};

    const Vector3 velocity = Level(direction).Normalized() * speed.x;
    bool hit = false, firstMove = true;
    Vector3 cur = start;
    float ground = start.y;
    for (float t = STEP;; t += STEP) {
        const float y = start.y + speed.y * t - 0.5f * gravity * t * t;
        const Vector3 column = hit ? cur : start + velocity * t;  // after a collision it falls straight down
        const Vector3 next = GetParabolaNextPoint(cur, {column.x, y, column.z}, hit, firstMove);
        // The query starts at the higher of the two heights, or a fast fall could begin it beneath
        // the floor just crossed.
        const float below = GetMapHeight(next.x, std::max(cur.y, y), next.z, RAYCAST_LENGTH, false);
        // The landing is the last point still in the air, put on the ground found below it. The
        // time limit ends arcs that never come down, such as a rising one without gravity.
        if (t > MAX_TIME || y <= below) return {cur.x, ground, cur.z, t - STEP};
        cur = {next.x, y, next.z};
        ground = below;
    }
}

Vector3 CombatEntity::GetParabolaNextPoint(Vector3 curPos, Vector3 tempPos, bool& hit, bool& firstMove)
{
    // Once it has hit something, later points pass unchecked, so the obstacle that stopped it
    // cannot also stop the fall.
    if (hit) return tempPos;
    uint32_t layers = GetMoveColliderLayer();
    // XOR flips the bit, so this drops the ground only as long as the move mask contains it.
    if (std::exchange(firstMove, false)) layers ^= 1u << LayerDefine::LAYER_GROUND;  // it starts on the ground
    hit = CollisionScene::TouchesSphere(tempPos, (tempPos - curPos).Length(), layers) || !MayEnter(*this, tempPos);
    return hit ? curPos : tempPos;
}

}

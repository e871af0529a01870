/*
 * Tests steps, jumps and positions of ground movement by casting rays against collider layers.
 * Most checks share one rule: a surface tilted by more than MAX_MOVE_ANGLE is an obstacle, and a
 * gentler one can be walked. CheckCanMoveTo also corrects the step it is given, while the others
 * just answer or fill in a hit or height. Checks that get an entity take the layers from it; those
 * that get bare coordinates use the common movement layer.
 */
#include "movement/checks/move_util.h"

#include "core/math_util.h"
#include "entities/movable/movable_entity.h"
#include "host/navigation/nav_path.h"
#include "host/navigation/nav_world.h"
#include "host/scene/transform.h"
#include "movement/checks/rays.h"

namespace Draxen::Utility
{

static constexpr float HALF_BODY_WIDTH = 0.2f;

// Level ground gives 0 degrees and a vertical wall 90. Exactly 60 still counts as walkable.
static bool IsSteep(const RayHit& hit)
{
    return Vector3::Angle(hit.normal, Vector3::Up) > MoveUtil::MAX_MOVE_ANGLE;
}

// On the ground the ray starts at climbing height, so it passes over lower obstacles. In a jump it
// starts at the feet.
static Vector3 LowRayOrigin(const Entites::MovableEntity& entity)
{
    return Raised(entity.positionAgent->position(), entity.IsJumping() ? 0 : MoveUtil::actorRayHeight);
}

// Without a head node this is the agent's own position, so callers must have checked the agent.
static Vector3 HeadPosition(const Entites::MovableEntity& entity)
{
    const Ref<Transform> head = entity.headNode();
    return (head ? head : entity.positionAgent)->position();
}

// Whenever this returns false, `direction` and `moveDistance` are as they were passed in.
bool MoveUtil::CheckCanMoveTo(MovableEntity* entity, float raycastLength, Vector3& direction, float& moveDistance)
{
    if (!entity || !entity->positionAgent) return false;
    const uint32_t layers = entity->GetMoveColliderLayer();
    const float length = std::max(raycastLength, stopMoveDistance);
    const Vector3 low = LowRayOrigin(*entity), head = HeadPosition(*entity);
    // Straight above the low ray, even when the head node leans away from the body.
    const Vector3 high{low.x, head.y, low.z};
    const Vector3 knees = Raised(entity->positionAgent->position(), rayHeight);
    const Vector3 side = RightOf(direction) * HALF_BODY_WIDTH;

    RayHit hit;
    if (!FirstHit({low, high, (low + high) / 2, knees + side, knees - side}, direction, length, layers, hit)) return true;
    if (!IsSteep(hit)) {
        if (entity->IsJumping()) return false;
        const float slope = Vector3::Angle(hit.normal, Vector3::Up);
        // Tilts the step upwards by the angle of the slope and keeps its length.
        direction = Quaternion::AngleAxis(slope, Vector3::Cross(direction, Vector3::Up)) * direction;
        return true;
    }
    if (hit.distance > stopMoveDistance) {
        // A wall at 1.0 leaves 0.4 to go, in the same direction.
        moveDistance = hit.distance - stopMoveDistance;
        return true;
    }

    Vector3 alongWall = RightOf(hit.normal);
    // Of the two ways along the wall, takes the one that agrees with the step.
    if (Vector3::Dot(alongWall, direction) < 0) alongWall = -alongWall;
    if (FirstHit({knees, head}, alongWall, length, layers, hit)) return false;
    // The sharper the turn, the shorter the step: at 60 degrees between the two directions, 0.4
    // becomes 0.2.
    moveDistance *= CosineBetween(direction, alongWall);
    direction = alongWall;
    return true;
}

// True means stop, also without an entity or agent. Running straight at a wall gives 180 degrees;
// at 45 degrees to its normal it is 135, and the sprint goes on.
bool MoveUtil::CheckSprintStop(MovableEntity* entity)
{
    if (!entity || !entity->positionAgent) return true;
    const Vector3 forward = entity->positionAgent->forward();
    RayHit hit;
    return FirstHit({LowRayOrigin(*entity)}, forward, stopMoveDistance, entity->GetMoveColliderLayer(), hit) &&
           Vector3::Angle(forward, hit.normal) > sprintStopAngle;
}

bool MoveUtil::CheckCanSkillMoveTo(MovableEntity* entity, Vector3 startPos, float raycastLength, Vector3 direction)
{
    return CheckCanInstantMoveTo(entity, startPos, std::max(raycastLength, stopMoveDistance), direction, rayHeight);
}

// Three parallel rays cover the width of the body. Unlike CheckCanSkillMoveTo, this uses the
// length as given, without a minimum.
bool MoveUtil::CheckCanInstantMoveTo(MovableEntity* entity, Vector3 startPos, float raycastLength, Vector3 direction,
                                     float rayCastHeight)
{
    if (!entity || !entity->positionAgent) return false;
    const Vector3 middle = Raised(startPos, rayCastHeight), side = RightOf(direction) * HALF_BODY_WIDTH;
    RayHit hit;
    return !FirstHit({middle, middle + side, middle - side}, direction, raycastLength, entity->GetMoveColliderLayer(), hit) ||
           !IsSteep(hit);
}

bool MoveUtil::CheckSlope(Entity* entity, Vector3 direction)
{
    const Vector3 origin = Raised(entity->positionAgent->position(), actorRayHeight);
    RayHit hit;
    return !FirstHit({origin}, direction, stopMoveDistance, entity->GetMoveColliderLayer(), hit) || !IsSteep(hit);
}

// Applies to climbing and falling directions alike; here exactly 60 degrees is already too much.
bool MoveUtil::CheckDirSlope(Vector3 direction)
{
    return Vector3::Angle(direction, Level(direction)) < MAX_MOVE_ANGLE;
}

bool MoveUtil::CheckDownRayCast(MovableEntity* entity, Vector3 pos, RayHit& hit, float rayLength)
{
    if (!entity || !entity->positionAgent) {
        hit = {};
        return false;
    }
    const uint32_t layers = entity->isFly() ? entity->GetFlyColliderLayer() : entity->GetMoveColliderLayer();
    const Transform& agent = *entity->positionAgent;
    // A second ray a little ahead and to the right finds ground where the first misses an edge.
    // The higher point wins: with ground at 1.0 and 1.3, `hit` is the one at 1.3.
    const Vector3 beside = pos + (agent.forward() + agent.right()).Normalized() * DOWN_CAST_RADIUS;

    const bool found = FirstHit({pos}, Vector3::Down, rayLength, layers, hit);
    RayHit second;
    if (!FirstHit({beside}, Vector3::Down, rayLength, layers, second)) return found;
    if (!found || second.point.y >= hit.point.y) hit = second;
    return true;
}

bool MoveUtil::CheckJumpUpMove(MovableEntity* entity, float deltaHeight)
{
    const Vector3 feet = entity->positionAgent->position(), head = HeadPosition(*entity);
    RayHit hit;
    if (DoubleDownRayCast(entity, head, hit, deltaHeight, true)) return false;
    // The second ray rises from the feet to the same height as the first, to find what is beside
    // the body. With feet at 0, head at 1.8 and a rise of 0.5 it is 2.3 long. If the head is no
    // higher than the feet, the first ray is enough.
    return head.y <= feet.y || !DoubleDownRayCast(entity, feet, hit, head.y + deltaHeight - feet.y, true);
}

bool MoveUtil::DoubleDownRayCast(Entity* entity, Vector3 pos, RayHit& hit, float rayLength, bool up)
{
    const uint32_t layers = entity->GetMoveColliderLayer();
    if (FirstHit({pos}, up ? Vector3::Up : Vector3::Down, rayLength, layers, hit)) return true;
    // Downwards, a sphere catches edges that the thin ray misses. Raised by its radius, it starts
    // with its lowest point at `pos`.
    return !up && CollisionScene::CastSphere(Ray(Raised(pos, DOWN_CAST_RADIUS), Vector3::Down), DOWN_CAST_RADIUS, hit, rayLength,
                                             layers, TriggerRule::Ignore);
}

// `height` is written only when ground is found.
bool MoveUtil::ActorGetMapHeight(float x, float y, float z, float rayLength, float& height)
{
    RayHit hit;
    if (!FirstHit({Vector3{x, y, z}}, Vector3::Down, rayLength, Entity::MOVE_COLLIDER_LAYER, hit)) return false;
    height = hit.point.y;
    return true;
}

bool MoveUtil::ActorCanMoveTo(float x, float y, float z, float targetX, float targetY, float targetZ)
{
    static NavPath tempNavPath;
    const Vector3 start{x, y, z}, target{targetX, targetY, targetZ};
    RayHit hit;
    // A free straight line is enough; a path is searched only when something is in the way.
    return !FirstHit({start}, target - start, Vector3::Distance(start, target), Entity::MOVE_COLLIDER_LAYER, hit) ||
           NavWorld::FindPath(start, target, tempNavPath);
}

bool MoveUtil::CheckGetRideTransHeight(Vector3 pos)
{
    float ground = 0;
    // Ground 0.2 below the point passes, 0.4 below doesn't, and none within 1 gives false.
    return ActorGetMapHeight(pos.x, pos.y, pos.z, 1, ground) && pos.y - ground < 0.3f;
}

}

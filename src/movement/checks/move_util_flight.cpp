/*
 * Decides where a flying entity may go, by casting capsules and rays against the colliders and,
 * for navigation, by testing the voxel map as well. Long flights go through CheckCanFlyNavi, which
 * tries the straight line first and then parallel lines shifted up, right and left. Single steps
 * go through CheckCanFlyForward, which turns a blocked step along the wall or lifts it, and asks
 * CheckCanFlyUpDown for headroom when the slide climbs. GetFlyNaviMeshStartPos finds the point on
 * the navigation mesh where a route can begin. Results come back through reference parameters, and
 * some paths leave these as the caller set them.
 */
#include "app/app_facade.h"
#include "entities/movable/movable_entity.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/checks/rays.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/motor_view.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Utility
{

namespace
{

// Lifts the feet off the surface they stand on, so that a level ray from the feet does not run
// along the floor.
constexpr float GROUND_CLEARANCE = 0.01f;
constexpr float MESH_SEARCH_RADIUS = 5;

/// A flier's body as the colliders meet it.
struct FlyingBody {
    Vector3 feet;
    float height;
    uint32_t layers;

    FlyingBody(const Entites::MovableEntity& entity, Vector3 feet)
        : feet(feet), height(entity.flyHeight), layers(entity.GetFlyColliderLayer())
    {}

    // With a height of 2 the capsule's end points lie 0.5 and 1.5 above the feet. A zero direction
    // counts as no hit.
    bool SweepHits(Vector3 direction, float length, RayHit& hit) const
    {
        return direction != Vector3::Zero &&
               CollisionScene::CastCapsule(Raised(feet, height * 0.25f), Raised(feet, height * 0.75f), MoveUtil::FLY_CAST_RADIUS,
                                           direction, hit, length, layers, TriggerRule::Ignore);
    }

    bool RaysHit(Vector3 direction, float length, RayHit& hit) const
    {
        return FirstHit({feet, Raised(feet, height / 2), Raised(feet, height)}, direction, length, layers, hit);
    }
};

/// The direction along a surface; none when the surface is met head-on.
std::optional<Vector3> SlideAlong(Vector3 direction, Vector3 normal)
{
    // The normal may face either way, so the angle is folded to 90 at most: 170 degrees counts as
    // 10, which is nearly head-on.
    const float angle = Vector3::Angle(direction, normal);
    if (std::min(angle, 180 - angle) < MoveUtil::FLY_CHANGE_ANGLE) return {};
    return Vector3::ProjectOnPlane(direction, normal).Normalized();
}

// Gives the free distance up to the first voxel obstacle, capped at the reach asked for.
float FreeReach(Vector3 from, Vector3 direction, float reach)
{
    Vector3 blocked;
    if (AppFacade::voxelManager->VoxelTestFly(from, from + direction * reach, blocked)) return reach;
    return std::min(reach, Vector3::Distance(blocked, from));
}

bool CanFlyTo(const Entites::MovableEntity& entity, Vector3 target)
{
    Vector3 lastFree = target;
    return AppFacade::voxelManager->VoxelTestFly(entity.positionAgent->position(), target, lastFree);
}

}

bool MoveUtil::CheckCanDirectFly(MovableEntity* entity, Vector3 fromPos, Vector3 toPos, Vector3& point)
{
    const FlyingBody body(*entity, fromPos);
    const Vector3 direction = (toPos - fromPos).Normalized();
    const float distance = Vector3::Distance(fromPos, toPos);
    RayHit hit;
    // The casts stop at the first hit, so the capsule's contact point is reported before that of a
    // ray.
    if (body.SweepHits(direction, distance, hit) ||
        FirstHit({Raised(fromPos, rayHeight), Raised(fromPos, body.height / 2), Raised(fromPos, body.height)}, direction,
                 distance, body.layers, hit)) {
        point = hit.point;
        return false;
    }

    const VoxelManager& voxels = *AppFacade::voxelManager;
    VoxelRuntime::VoxelVector3 start = voxels.ChangePos2VoxelPos(fromPos);
    start.y += VoxelManager::ChangeWorldLengthY2VoxelLengthY(rayHeight);
    Vector3 lastFree;
    const bool free = voxels.VoxelTestFly(start, toPos, lastFree);
    point = free ? toPos : lastFree;
    return free;
}

// Moves both ends of the line by the same offset, one step at a time, and takes the smallest shift
// that works. A blocked line also counts if it ends within DirectFlyOffset of the unshifted
// target; desChanged then says that point is not the planned end. A distance of one step or less
// tries nothing.
bool MoveUtil::SearchDirectFlyPoint(MovableEntity* entity, Vector3 targetPos, Vector3 start, Vector3 dir, float distance,
                                    float& transitDis, Vector3& point, bool& desChanged)
{
    for (float shift = DirectFlyCheckStep; shift < distance; shift += DirectFlyCheckStep) {
        const bool free = CheckCanDirectFly(entity, start + dir * shift, targetPos + dir * shift, point);
        if (free || Vector3::Distance(targetPos, point) < DirectFlyOffset) {
            transitDis = shift;
            desChanged = !free;
            return true;
        }
    }
    point = start;
    desChanged = false;
    return false;
}

bool MoveUtil::CheckCanFlyNavi(MovableEntity* entity, Vector3 targetPos, bool extendDricet, bool& needTransit,
                               Vector3& transitVec, Vector3& point, bool& desChanged)
{
    desChanged = false;
    if (!entity || !entity->positionAgent) {
        point = {};
        return false;
    }
    const Vector3 from = Raised(entity->positionAgent->position(), GROUND_CLEARANCE), to = Raised(targetPos, GROUND_CLEARANCE);
    if (CheckCanDirectFly(entity, from, to, point)) {
        needTransit = false;
        return true;
    }
    if (Vector3::Distance(to, point) < DirectFlyOffset) {
        desChanged = true;
        return true;
    }
    if (!extendDricet) return false;

    const Vector3 right = RightOf((to - from).Normalized());
    for (const Vector3 side : {Vector3::Up, right, -right}) {
        // The shift must be open at both ends, so the reach at the start caps the one at the
        // target: 8 free here and 5 there gives 5.
        const float reach = FreeReach(to, side, FreeReach(from, side, MaxDirectFlyCheckDis));
        if (float shift = 0; SearchDirectFlyPoint(entity, to, from, side, reach, shift, point, desChanged)) {
            needTransit = true;
            transitVec = side * shift;
            return true;
        }
    }
    return false;
}

Vector3 MoveUtil::GetFlyNaviStartPos(MovableEntity* entity)
{
    const Vector3 feet = entity->positionAgent->position(), start = Raised(feet, 0.21f);
    Vector3 aboveGround = start;
    // If nothing lies below within the test's 100 units there is no ground to start from, and the
    // feet themselves serve.
    return AppFacade::voxelManager->VoxelTestFly(start, Raised(start, -100), aboveGround) ? feet : aboveGround;
}

bool MoveUtil::ValidFlyNaviPos(MovableEntity* entity, Vector3 pos, NavHit& navMeshHit)
{
    navMeshHit = Game::MotorView::SamplePositionOnNavMesh(pos, MESH_SEARCH_RADIUS);
    return navMeshHit.hit && CanFlyTo(*entity, navMeshHit.position);
}

bool MoveUtil::GetFlyNaviMeshStartPos(MovableEntity* entity, const Game::MotorView& motor, bool forbidDirectFly,
                                      Vector3& startPos)
{
    const Vector3 feet = entity->positionAgent->position(), below = GetFlyNaviStartPos(entity);
    NavHit hit = Game::MotorView::SamplePositionOnNavMesh(below, MESH_SEARCH_RADIUS);
    if (!hit.hit) return false;
    if (!forbidDirectFly && Vector3::Distance(hit.position, feet) >= 1.5f && !CanFlyTo(*entity, hit.position)) {
        const Vector3 ahead = (motor.navDest - below).Normalized() * 3;
        // Tries the mesh near the feet, then 3 units towards the destination, then 3 units away
        // from it. Each try overwrites hit, so the chain has to stop at the first success.
        if (!ValidFlyNaviPos(entity, feet, hit) && !ValidFlyNaviPos(entity, below + ahead, hit) &&
            !ValidFlyNaviPos(entity, below - ahead, hit))
            return false;
    }
    startPos = hit.position;
    return true;
}

// deltaVec comes in holding the planned step and stays as it is when the way is clear. A refusal
// may still have changed it, so it counts only when the result is true.
bool MoveUtil::CheckCanFlyForward(MovableEntity* entity, Vector3 direction, float moveDistance, Vector3& deltaVec)
{
    if (FreeWalk::FreeWalkManager::NoColliderMode()) return true;
    if (!entity || !entity->positionAgent) return false;
    const FlyingBody body(*entity, Raised(entity->positionAgent->position(), GROUND_CLEARANCE));
    const float length = std::max(moveDistance, 3.0f);
    RayHit hit;
    if (!body.SweepHits(direction, length, hit) && !body.RaysHit(direction, length, hit)) return true;

    const std::optional<Vector3> slide = SlideAlong(direction, hit.normal);
    if (!slide) return false;
    // A slide at 60 degrees to the wanted direction has a share of 0.5, so a step of 2 becomes 1
    // and the look-ahead shrinks alike.
    const float share = CosineBetween(direction, *slide);
    const Vector3 slideStep = *slide * (share * moveDistance);
    if (!body.RaysHit(*slide, length * share, hit)) {
        deltaVec = slideStep;
        float headroom = 0;
        return deltaVec.y <= 0 || CheckCanFlyUpDown(entity, 1.5f * deltaVec.y, true, headroom);
    }

    constexpr Vector3 lift{0, 0.5f, 0};
    const FlyingBody lifted(*entity, body.feet + lift);
    if (!lifted.RaysHit(direction, length, hit)) {
        deltaVec += lift;
        return !FirstHit({body.feet}, deltaVec, deltaVec.Length(), body.layers, hit);
    }
    const std::optional<Vector3> liftedSlide = SlideAlong(direction, hit.normal);
    if (!liftedSlide) return false;
    // The normal must be read before the next cast, which may overwrite hit. An upright or
    // overhanging surface that gives nearly the same slide is taken as the wall already met, which
    // the lift did not clear.
    const bool isSameWall = hit.normal.y <= 0 && Vector3::Angle(*slide, *liftedSlide) < FLY_CHANGE_ANGLE;
    if (isSameWall || lifted.RaysHit(*slide, length * share, hit)) return false;
    deltaVec = lift + slideStep;
    return true;
}

bool MoveUtil::CheckCanFlyUpDown(MovableEntity* entity, float raycastLength, bool isUp, float& moveDistance)
{
    if (!entity || !entity->positionAgent) return false;
    const Transform& agent = *entity->positionAgent;
    const uint32_t layers = entity->GetMoveColliderLayer();
    const Vector3 origin = Raised(agent.position(), isUp ? entity->flyHeight : 0);
    const float margin = isUp ? 2 : 1;
    if (RayHit hit; CollisionScene::CastSphere(Ray(origin, isUp ? agent.up() : -agent.up()), DOWN_CAST_RADIUS, hit,
                                               std::max(raycastLength, margin), layers, TriggerRule::Ignore)) {
        // Going up keeps 2 units free over the head, going down 1 below the feet. A ceiling 5
        // above the head gives a moveDistance of 3; one at 2 or less refuses the move.
        if (hit.distance <= margin) return false;
        moveDistance = hit.distance - margin;
        return true;
    }
    // When the cast finds nothing, moveDistance is left alone and a thin capsule around the origin
    // decides. A flyHeight of 1.8 gives a half of 0.5, and with the 0.1 radius it extends 0.6 each
    // way, a third of the height.
    const float half = entity->flyHeight / 3 - 0.1f;
    return !CollisionScene::TouchesCapsule(Raised(origin, -half), Raised(origin, half), 0.1f, layers, TriggerRule::Ignore);
}

}

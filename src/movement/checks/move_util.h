#pragma once

#include "entities/names.h"
#include "host/maths/vectors.h"

namespace Draxen::Utility
{

/// Checks a step against the colliders and voxels before it is taken. True means that the move may go ahead, unless the name
/// says otherwise. Arguments passed by reference keep their values where a check has nothing to correct.
struct MoveUtil {
    using Entity = Entites::Entity;
    using MovableEntity = Entites::MovableEntity;

    static constexpr float rayHeight = 0.5f;
    static constexpr float MAX_MOVE_ANGLE = 60;      // anything steeper is an obstacle
    static constexpr float stopMoveDistance = 0.6f;  // kept from an obstacle
    static constexpr float DOWN_CAST_RADIUS = 0.2f, FLY_CAST_RADIUS = 0.3f;
    static constexpr float MaxDirectFlyCheckDis = 100, DirectFlyCheckStep = 5;  // of the search for a way round
    static constexpr float DirectFlyOffset = 6;                                 // a flight may end this short of its target
    static constexpr float FLY_CHANGE_ANGLE = 1;                                // directions closer than this count as one

    static inline float sprintStopAngle = 150;  // between the runner and the normal of a wall
    // The height that one climbs, in world units and in hundredths of them.
    static inline float actorRayHeight = 0.5f;
    static inline int actorRayHeightCm = 50;

    // ---- On the ground
    /// Shortens the step before an obstacle, or turns it along a wall or up a slope.
    static bool CheckCanMoveTo(MovableEntity* entity, float raycastLength, Vector3& direction, float& moveDistance);
    static bool CheckSprintStop(MovableEntity* entity);
    static bool CheckCanSkillMoveTo(MovableEntity* entity, Vector3 startPos, float raycastLength, Vector3 direction);
    static bool CheckCanInstantMoveTo(MovableEntity* entity, Vector3 startPos, float raycastLength, Vector3 direction,
                                      float rayCastHeight);
    static bool CheckSlope(Entity* entity, Vector3 direction);
    static bool CheckDirSlope(Vector3 direction);
    static bool CheckDownRayCast(MovableEntity* entity, Vector3 pos, RayHit& hit, float rayLength);  // true over ground
    static bool CheckJumpUpMove(MovableEntity* entity, float deltaHeight);
    static bool DoubleDownRayCast(Entity* entity, Vector3 pos, RayHit& hit, float rayLength, bool up);  // true for a hit
    static bool ActorGetMapHeight(float x, float y, float z, float rayLength, float& height);
    static bool ActorCanMoveTo(float x, float y, float z, float targetX, float targetY, float targetZ);
    static bool CheckGetRideTransHeight(Vector3 pos);  // true when the point stands on the ground

    // ---- In the air. `point` is where a straight flight ends, `desChanged` whether that is short of the target.
    static bool CheckCanFlyNavi(MovableEntity* entity, Vector3 targetPos, bool extendDricet, bool& needTransit,
                                Vector3& transitVec, Vector3& point, bool& desChanged);
    static bool CheckCanDirectFly(MovableEntity* entity, Vector3 fromPos, Vector3 toPos, Vector3& point);
    static bool SearchDirectFlyPoint(MovableEntity* entity, Vector3 targetPos, Vector3 start, Vector3 dir, float distance,
                                     float& transitDis, Vector3& point, bool& desChanged);
    static Vector3 GetFlyNaviStartPos(MovableEntity* entity);
    static bool ValidFlyNaviPos(MovableEntity* entity, Vector3 pos, NavHit& navMeshHit);
    static bool GetFlyNaviMeshStartPos(MovableEntity* entity, const Game::MotorView& motor, bool forbidDirectFly,
                                       Vector3& startPos);
    /// Turns the planned displacement along a surface, or lifts it over an edge.
    static bool CheckCanFlyForward(MovableEntity* entity, Vector3 direction, float moveDistance, Vector3& deltaVec);
    static bool CheckCanFlyUpDown(MovableEntity* entity, float raycastLength, bool isUp, float& moveDistance);
};

}

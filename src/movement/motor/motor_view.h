#pragma once

#include "entities/names.h"
#include "host/navigation/nav_path.h"
#include "host/navigation/nav_world.h"

#include <span>

namespace Draxen::Game
{

enum class FLY_NAVI_STATE : int {
    NONE,
    DIRECT_FLY,          // straight to the destination, or through two transit points
    TO_NAVI_START_DOWN,  // down to the navigation mesh
    NAVI,                // along the mesh
    NAVI_END_FLY,        // straight on from where the mesh ended
};

/// What a navigation leads through, apart from the mesh alone.
enum class NAVI_WAY { None, Air, Water };

/// Moves one entity to a destination: along the navigation mesh, through the air or under water. The operations that are
/// empty here are the main player's. Any call into the scripts may stop or restart the navigation, or tear the entity down.
class MotorView : public Shared
{
public:
    static inline int MAIN_PLAYER_SPACE_SEARCH_COUNT = 8000;  // nodes of a search under water

    virtual void Init(Entites::MovableEntity* owner);
    void InitNaviAgent();
    virtual void CommonUpdate();
    /// The entity's teardown calls it: a callback of the scripts would keep the entity alive.
    virtual void ClearHooks() {}

    float speed() const { return speed_; }
    void SetSpeed(float speed);

    virtual bool StickInputing() const { return false; }
    virtual void SetRotate() {}
    virtual float GetRotate() const;  // a yaw
    virtual void LerpRotation(Vector3 direction);
    virtual void ReportGoDirection(bool move, bool force) {}
    virtual void PauseSprint() {}
    virtual void OnFlyBoostEnd() {}
    virtual bool NeedSprintStopAnim() const { return false; }

    // ---- Navigation of every kind
    /// True when it started. With `forceNavi` it takes the mesh even while flying or diving.
    bool NaviToPosition(Vector3 pos, bool forceNavi, bool useSpaceNavi);
    virtual void StopNavigation(bool naviEnd, bool forceEnd, bool isFromLua);
    virtual bool CanStateNaviState();  // enters that state if it can
    void HandleNavigation();
    void ReportSteeringTarget(Vector3 target);  // of the main player; the logic is told of each only once
    void GoOnFromHere();                        // after the logic has put him elsewhere on his way, or leaves him to the client
    void StopNavAgent();
    bool IsAgentActive() const;
    // The nearest point of the navigation mesh.
    static NavHit SamplePositionOnNavMesh(Vector3 pos, float maxDist);
    static NavHit FindClosetPointOnNavMesh(Vector3 pos, float maxDist) { return SamplePositionOnNavMesh(pos, maxDist); }

    // ---- Through the air and the water
    void FlyNavi(Vector3 pos, bool useSpaceNavi);
    void DirectFlyTo(Vector3 pos);
    bool IsInFlyNaving() const { return naviWay == NAVI_WAY::Air; }
    void OnFlyStateChanged();
    int GetFlyNavPath(std::span<Vector3> corners) const;  // returns how many it wrote; needs room for 4
    virtual float GetFlyNaviSpeed() const { return speed_; }
    bool DivingNavi(Vector3 pos);
    void UpdateDivingNavi();
    virtual float GetDivingNaviSpeed() const { return speed_; }

    static void Describe(TypeBuilder<MotorView>& t);

    Ref<Entites::MovableEntity> entity;
    Ref<NavAgent> navAgent;
    Vector3 navDest;
    float angularSpeed = 800;             // degrees a second
    float storyModeNavStopDistance = -1;  // above 0 it replaces the agent's
    bool rideNavStopAnim = false;         // the ride is long enough to end with the mount's stop
    NAVI_WAY naviWay = NAVI_WAY::None;
    FLY_NAVI_STATE flyNaviState = FLY_NAVI_STATE::NONE;

    virtual bool LogicMovesPlayer() const { return false; }
    void GoTo(Vector3 place, const Quaternion& rotation);

protected:
    virtual float GetNavStopDist() const;
    virtual float GetNavStopSpeed() const { return storyModeNavStopDistance > 0 ? Mathx::Infinity : 10; }  // squared
    virtual void NavAtInvalidPos() {}
    virtual void NaviNotArrivePos() {}
    virtual void onNaviStopped(bool isNaviEnd) {}
    virtual void CheckSprintStopAnim() {}
    virtual void CheckRideOnNaviStart() {}
    virtual void UpdateFlyNavi();
    virtual void UpdateFlyMoveState() {}
    virtual bool CheckForbidHighFlyLimit(Vector3 pos) const { return false; }

    bool HasEntity() const;  // and it isn't torn down
    Transform& agent() const;
    Vector3 position() const;
    Entites::EntityMainPlayer* mainPlayer() const;  // null for other entities
    void CancelNavigation() { StopNavigation(false, false, false); }
    void RestartSteeringReports();

    Vector3 lastReportTgtPos;  // the last target sent to the logic, by navigation or by stick
    Vector3 lastTestHitPos;    // the last free point of a voxel test
    bool sprintNaviStopAnim = false;

private:
    /// Tells whether another navigation has begun since this was made. Any call into the scripts may begin one.
    class Underway
    {
    public:
        explicit Underway(const MotorView& motor) : motor(motor), number(motor.navigationCount) {}
        bool isReplaced() const { return number != motor.navigationCount; }

    private:
        const MotorView& motor;
        const uint32_t number;
    };

    NavHit FindNavStart();
    bool PutAgentOnMesh();
    void StartPath(Vector3 requested, Vector3 end);
    bool HasLostItsWay() const;
    void FollowAgent();
    bool HasArrived();
    void CheckNaviCamera();

    bool StartNavMeshFly();
    bool TryDirectFly(Vector3 pos);
    void StartDirectFly(Vector3 pos, const Vector3* transit);
    void SetFlyNaviAnim(Vector3 diff);
    bool IsWithinStep(Vector3 way, float step) const;
    void MoveInFlight(Vector3 end, Vector3 target);
    void FlyToMesh(float step);
    void FlyDirect(float flySpeed);
    void FlyLastStretch(float step);
    bool CanFlyTo(Vector3 target);
    void LeaveFlight();
    void EndFlight();
    void OnFlyNaviEnd(bool naviEnd, bool forceEnd, bool fromLua);

    float speed_ = 5;
    uint32_t navigationCount = 0;
    bool navAgentMoved = false;    // arrival counts only once the agent has had a path
    bool longReportCheck = false;  // the last report was cut short, and the next waits until the player is near it
    Vector3 flyNaviMeshStart;
    Vector3 directFlyTransitPoint1, directFlyTransitPoint2;
    int directFlySegment = 0;  // 1 to 3 with transit points, else 0
};

}

#pragma once

#include "entities/names.h"
#include "host/navigation/nav_world.h"

namespace Draxen::Game
{

/// Moves one entity along its way.
class MotorView : public Shared
{
public:
    virtual void Init(Entites::MovableEntity* owner);
    virtual void InitNaviAgent();
    virtual void StopNavigation(bool naviEnd, bool forceEnd, bool isFromLua);
    virtual float GetFlyNaviSpeed() const { return speed_; }
    virtual bool StickInputing() const { return false; }

    // TODO(movement/motor): navigate on the mesh and through the air
    virtual void CommonUpdate() {}
    virtual bool NaviToPosition(Vector3 pos, bool forceNavi, bool useSpaceNavi) { return false; }
    virtual void FlyNavi(Vector3 pos, bool useSpaceNavi) {}
    virtual void DirectFlyTo(Vector3 pos) {}
    virtual bool IsInFlyNaving() const { return false; }
    virtual void OnFlyStateChanged() {}

    /// The entity's teardown calls it: a callback of the scripts would keep the entity alive.
    virtual void ClearHooks() {}  // TODO(movement/motor): clear every callback field

    float speed() const { return speed_; }
    void SetSpeed(float speed);

    // The nearest point of the navigation mesh.
    static NavHit SamplePositionOnNavMesh(Vector3 pos, float maxDist);
    static NavHit FindClosetPointOnNavMesh(Vector3 pos, float maxDist) { return SamplePositionOnNavMesh(pos, maxDist); }

    static void Describe(TypeBuilder<MotorView>& t);

    Ref<Entites::MovableEntity> entity;
    Ref<NavAgent> navAgent;
    Vector3 navDest;
    float storyModeNavStopDistance = -1;  // above 0 it replaces the agent's
    bool inSpaceFlyNav = false, inSpaceDivingNav = false;

private:
    float speed_ = 5;
};

}

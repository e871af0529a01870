#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/object.h"
#include "script/lua_arr_access.h"

#include <optional>

namespace Draxen::Game
{

/// Lets a doll follow its owner. The view glides it; where it should walk, it raises a flag for the scripts.
class DollFollowerView : public Shared
{
public:
    uint32_t ownerId = 0, dollFollowerId = 0;
    bool flyMoving = false;                   // the owner flies
    Vector3 ballOffset;                       // in ball mode: right of, above and behind the owner
    float worldUpOffset = 0;                  // outside ball mode
    float speIdleTime = 0;                    // seconds of extra pause after a special idle
    Callback<void()> updateBallEffectStatus;  // a move between ball positions starts or ends

    void RegStatuesAccess(LuaCSMemory::LuaArrAccess* access) { statuesAccess = access; }
    void StartUpdateBall() { isUpdateBall = true; }
    void StopUpdateBall() { isUpdateBall = false; }
    void StartMoveBetweenBall();
    void CommonLateUpdate();
    void Destory();

    static void Describe(TypeBuilder<DollFollowerView>& t);

private:
    using Entity = Entites::Entity;

    bool isBallStatus() const;
    bool navigating() const;
    void StartNavigating();
    void ForceRunning();
    void UpdateTargetPosition(const Entity& owner, Entity& doll);
    void TryRandomAction(Entity& doll, float radius);
    void TickUpdateBall(const Entity& owner, Entity& doll);
    void Run(const Entity& owner, Entity& doll, float ownerStep);
    void Rest(const Entity& doll);
    void TickForceMoveBetweenBall(const Entity& owner, Entity& doll);
    bool IsNearTarget(const Entity& doll, float limit) const;

    Held<LuaCSMemory::LuaArrAccess> statuesAccess;
    bool isUpdateBall = false;
    bool tickUpdateRunning = false;  // the view glides the doll
    bool needStopAni = false;        // it has boosted during this run
    Vector3 targetPosition;
    std::optional<Vector3> randomOffset;            // from the owner, while it wanders
    double awayStartTime = 0, randomStartTime = 0;  // 0: not waiting
    Vector3 lastUpdateOwnerPos;
    bool lastRiderState = false;

    bool movingBetweenBall = false;
    double moveBetweenBallStartTime = 0;
    float moveBetweenBallDuration = 0;
    Vector3 moveBetweenBallOffsetStart, moveBetweenBallOffsetEnd;  // from the owner
};

}

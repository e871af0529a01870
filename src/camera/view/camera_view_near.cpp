/*
 * Switches the camera into and out of its close shot of the player. A zoom inwards that passes
 * enterNearModeDist enters it if the player allows that, and otherwise the distance is reset to
 * that limit. Entering and leaving are mirror images for the near plane, skin rendering, fill
 * light and ride state, so a change to one side needs its counterpart on the other.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "character/face/separable_sss.h"
#include "character/lighting/light_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void CameraView::CheckEnterNearMode()
{
    // While the target lies farther out than the camera, the camera is only returning. At a
    // distance of 1.5 with a target of 2.5, being near doesn't count as zooming in.
    const bool isOnWayOut = targetDistance > currentDistance;  // from a wall or a photograph
    const bool zoomsIn = curScaleSpeed > 0 && scaleDirection < 0 && !isOnWayOut;
    if (!zoomsIn || currentDistance > enterNearModeDist || inNearMode || isInPhotographMode || forceDistanceMode) return;
    const auto me = AppFacade::me();
    if (!me) return;
    if (me->checkNearModeAvailable()) return NewEnterNearMode();
    ResetDistance(enterNearModeDist);
}

void CameraView::NewEnterNearMode()
{
    const auto me = AppFacade::me();
    if (!me || me->InCombat()) return;
    // The rotation is read while inNearMode is still false and then kept as the target, so the
    // view doesn't jump when the flag changes. NewOutNearMode converts it back.
    const Quaternion wanted = WantedRotation();
    inNearMode = true;  // a close shot doesn't turn with a platform
    targetRotation = wanted;
    Face::SeparableSSS::AddSeparableSSS(targetCamera.Get());
    StopCameraAutoRatate();
    OnNaviStop();
    exitFOVLerp = false;
    if (AppFacade::lightManager) AppFacade::lightManager->SetFillLightFollowTarget(&transform());
    if (me->isInRide()) nearModeRideCollider = me->EnterCloseShotWithRide();
    if (targetCamera) targetCamera->nearClip = nearModeNearPlane;
    AppFacade::instance().CallLuaFunc("dz.cmd.enterNearMode");
    OnEnterCloseShot.Raise();
}

void CameraView::NewOutNearMode(bool showOutAnimation)
{
    // Calls outside the close shot do nothing, so the event and the script function aren't
    // triggered twice.
    if (!std::exchange(inNearMode, false)) return;
    targetRotation = WithinMovableWorld(targetRotation);
    Face::SeparableSSS::RemoveSeparableSSS(targetCamera.Get());
    nearModeRideCollider = false;
    if (targetCamera) targetCamera->nearClip = normalModeNearPlane;
    // Without a positive value from the scripts the present field of view stays.
    if (GetLuaFov() > 0) SetOwnFov(GetLuaFov());
    if (const auto me = AppFacade::me()) {
        me->ExitCloseShotWithRide();
        if (me->isInRide()) OnChangeRideState();
    }
    if (AppFacade::lightManager) AppFacade::lightManager->SetFillLightFollowTarget(nullptr);
    if (showOutAnimation) NewOutNearModeAnimation();
    OnLeaveCloseShot.Raise();
    AppFacade::instance().CallLuaFunc("dz.cmd.outNearMode");
}

// The camera swings behind the player, and a coasting zoom carries it back.
void CameraView::NewOutNearModeAnimation()
{
    if (AppFacade::me() && playerBody) targetRotation = WithinMovableWorld(playerBody->rotation() * defaultRotation);
    LimitDistancesToReturnTo(enterNearModeDist);
    if (targetDistance > enterNearModeDist) return;  // somebody has asked for it meanwhile
    targetDistance = currentDistance;                // it may be on its way back to a near one
    scaleDirection = currentDistance < defaultDistance ? 1 : -1;
    // The speed grows with the way to go. From 1 to a default of 5, with outNearResetSpeed at 2,
    // it is 8 outwards.
    curScaleSpeed = std::abs(currentDistance - defaultDistance) * outNearResetSpeed;
}

}

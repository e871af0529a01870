#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/view/camera_hit_check.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void CameraView::OnStartDodgeDash()
{
    forbidChangeCamera = true;
    dodgeCameraResetStartTime = 0;
    CameraHitCheck::ShowMainPlayer();  // the follow camera may have hidden him
}

void CameraView::OnStopDodgeDash(float time)
{
    dodgeCameraResetStartTime = Time::realtimeSinceStartup();
    dodgeCameraResetTime = time;
}

// During a dash the holder sits on the player while a clip moves the engine camera inside it. Afterwards the holder takes
// over that pose and the follow camera brings it back. Returns whether the follow camera runs in this frame.
bool CameraView::UpdateCameraInForbidChange()
{
    if (dodgeCameraResetStartTime == 0) {
        if (playerBody) targetPosition = playerBody->position();
        tmpLocalRotation = Quaternion::Euler(0, WantedRotation().EulerAngles().y, 0);
        pose.SetPositionAndRotation(targetPosition, tmpLocalRotation);
        return false;
    }
    const float elapsed = Time::realtimeSinceStartup() - dodgeCameraResetStartTime;
    if (elapsed >= dodgeCameraResetTime) {
        forbidChangeCamera = false;
        dodgeCameraResetStartTime = 0;
        SetCameraFov(targetFOV);
        return true;
    }
    if (cameraTransform && cameraTransform->localPosition() != Vector3::Zero) {
        const Quaternion rotation = cameraTransform->rotation();
        targetRotation = WithinMovableWorld(rotation);
        pose.SetPositionAndRotation(cameraTransform->position(), rotation);
        ResetCameraTransform();
        return false;
    }
    targetPosition = LookAtPosition();
    currentDistance = Vector3::Distance(targetPosition, pose.position());
    SetCameraFov(Mathx::Lerp(pose.fov(), targetFOV, MoveProgress(elapsed, dodgeCameraResetTime)));
    return true;
}

/// Water, a flight and a saddle have heights of their own, to which the camera may be on its way.
static bool IsOnFoot()
{
    const auto me = AppFacade::me();
    return me && !me->isSwimming() && !me->isFly() && !me->isInRide() && !me->isInDiving();
}

void CameraView::onStartDodgeJumpCamera(float targetYRatio, float degree, float time)
{
    if (IsOnFoot()) PlaceTargetY(luaTargetY * targetYRatio);
    if (inDodgeCameraLerp && !dodgeCameraLerpReset) return;
    dodgeLerpDegree = degree;
    dodgeLerpTime = time;
    dodgeLerpStartTime = Time::realtimeSinceStartup();
    inDodgeCameraLerp = dodgeLerpChanged = true;
    dodgeCameraLerpReset = false;
}

void CameraView::onResetDodgeJumpCamera(float time)
{
    if (IsOnFoot() && !needUpdateExitFlyTargetY) PlaceTargetY(UsualTargetY());  // or it is on its way there
    if (!dodgeLerpChanged) return;
    dodgeLerpTime = time;
    dodgeLerpStartTime = Time::realtimeSinceStartup();
    inDodgeCameraLerp = dodgeCameraLerpReset = true;
}

void CameraView::StopDodgeJumpCamera(bool fromDrag)
{
    if (dodgeLerpChanged && (!fromDrag || gameViewMode != GameConst::LANDSCAPE_25D)) dodgeLerpChanged = inDodgeCameraLerp = false;
}

void CameraView::UpdateDodgeCameraLerp()
{
    if (!inDodgeCameraLerp) return;
    const float progress = MoveProgress(Time::realtimeSinceStartup() - dodgeLerpStartTime, dodgeLerpTime);
    const float goalPitch = dodgeCameraLerpReset ? defaultAngle.x : dodgeLerpDegree;
    const Quaternion goal = Quaternion::Euler(goalPitch, targetRotation.EulerAngles().y, 0);
    targetRotation = Quaternion::Lerp(targetRotation, goal, progress);
    if (progress < 1) return;
    inDodgeCameraLerp = false;
    if (dodgeCameraLerpReset) dodgeLerpChanged = false;
}

}

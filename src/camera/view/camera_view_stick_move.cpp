/*
 * Lets a stick push the camera about while the player stays where he is. The place is kept as a
 * base position with the distance at which it was taken, and zooming since then shifts the camera
 * along its view from that base. Each pan folds that shift into a new base, and ending the mode
 * snaps back behind the player.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/view/camera_hit_check.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Game
{

// The stick moves the camera while the player stays. Drags and zooms then act around the camera's own place.

void CameraView::StartCameraStickMove(float dampFactor)
{
    isInCameraStickMove = true;
    stickMoveDampFactor = dampFactor;
    stickMoveLastPos = transform().position();
    stickMoveLastFov = ShownFov();
    stickMoveLastDistance = currentDistance;
}

void CameraView::EndCameraStickMove()
{
    isInCameraStickMove = false;
    ResetCamera(true, false);
    ResetCameraFov();
    targetFOV = pose.fov();
}

Vector3 CameraView::StickMovePosition() const
{
    // With a base taken at distance 5 and a present distance of 7, the camera stands 2 metres
    // behind the base.
    return stickMoveLastPos - pose.forward() * (currentDistance - stickMoveLastDistance);
}

void CameraView::HandleCameraStickMove(Vector2 pan)
{
    const auto me = AppFacade::me();
    const Ref<PlayerMotorView> motor = me ? me->motorView().As<PlayerMotorView>() : nullptr;
    if (!motor) return;
    stickMoveLastPos = StickMovePosition() + motor->GetMoveForward(pan) * stickMoveDampFactor;
    // Must follow the new base, which already contains the zoom so far; otherwise that would count
    // twice.
    stickMoveLastDistance = currentDistance;
    pose.SetPosition(stickMoveLastPos);
}

void CameraView::UpdateCameraStickMove()
{
    CameraHitCheck::ShowMainPlayer();  // the follow camera may have hidden him
    if (cameraWillMoving) {
        UpdateCameraDistance();
        UpdateTempTargetY();
        UpdateCameraSpeed();
        UpdateCameraRotate();
        UpdateCameraStickMoveScaleWithSpeed();
    }
    // Outside the condition, so the camera is held at its place even while the follow steps rest.
    pose.SetPosition(StickMovePosition());
}

void CameraView::UpdateCameraStickMoveScaleWithSpeed()
{
    if (curScaleSpeed <= 0.0001f) return;
    // Zooming also changes the lens: outwards at speed 2 over 0.02 s, the factor is 1.02 and a
    // view of 45 degrees becomes 45.9.
    const float fov = pose.fov() * (1 + scaleDirection * curScaleSpeed * Time::deltaTime * 0.5f);
    targetFOV = stickMoveLastFov = Mathx::Clamp(fov, minFov, maxFov);
    SetCameraFov(targetFOV);
}

}

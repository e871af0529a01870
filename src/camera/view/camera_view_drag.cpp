#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_math.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

static constexpr float LargestTurn = 179.9f;  // any more, and the camera would get there the other way round

/// Keeps the wanted yaw on the side of the drag, less than half a turn from the actual one.
static float CapYaw(float wanted, float actual, float dragX)
{
    if (dragX == 0) return wanted;
    const float side = Mathx::Sign(dragX), turn = SignedDegrees((wanted - actual) * side);
    return turn < -0.001f ? actual + side * LargestTurn : wanted;
}

/// Behind another shot the player's own view counts as being where it is wanted, and on the way back it is tilted as wanted.
Quaternion CameraView::RotationUnderDrag() const
{
    if (fovAfterShot > 0) return targetRotation;
    const Quaternion shown = RotationInMovableWorld();
    if (hasReturned || isInCameraStickMove) return shown;
    return Quaternion::Euler(targetRotation.EulerAngles().x, shown.EulerAngles().y, currentRotateZ);
}

/// Steps add up on a goal that lies ahead. A reversed drag starts from where the camera is, and so acts at once.
Quaternion CameraView::DragFrom(const Quaternion& actual, float yawStep)
{
    if (yawStep == 0) return targetRotation;
    const int direction = yawStep > 0 ? 1 : -1;
    const bool keepsDirection = std::exchange(lastDragDir, direction) == direction;
    const float ahead = SignedDegrees(targetRotation.EulerAngles().y - actual.EulerAngles().y) * Mathx::Sign(yawStep);
    return keepsDirection && ahead > -0.001f ? targetRotation : actual;
}

void CameraView::OnDragCameraStart()
{
    lastDragStartTime = Time::unscaledTime;
    cameraDragging = true;
}

void CameraView::OnDragCamera(Vector2 delta)
{
    if (Time::unscaledTime - lastDragStartTime <= dragDelayTime || Time::unscaledTime <= forbidDragTime) return;
    if (isSlgMode) return OnDragSlgCamera(delta);
    isInPhotographMode ? OnDragCameraInPhotograph(delta) : DragCamera(delta);
    OnNaviPause();
    StopCameraAutoRatate();
    ResetMoveCameraForward();
}

void CameraView::DragCamera(Vector2 delta)
{
    if (timeScaleMode || changeViewMode || forbidManual) return;
    StopDodgeJumpCamera(true);
    if (!floatCameraRotating) delta *= dragSpeedRatio;
    if (lockXMode) delta.y = 0;

    float yawStep = delta.x * (inNearMode ? nearYawSensitivity : yawSensitivity);
    if (std::abs(yawStep) > 180) yawStep = Mathx::Sign(yawStep) * LargestTurn;
    const Quaternion actual = RotationUnderDrag(), from = DragFrom(actual, yawStep);
    const Vector3 wanted = (floatCameraRotating ? floatBackUpRot : from).EulerAngles() +
                           Vector3{delta.y * pitchSensitivity, yawStep, 0};  // whoever only turns doesn't tilt the view
    if (floatCameraRotating) {
        targetRotation = Quaternion::Euler(wanted.x, wanted.y, 0);
        return;
    }
    if (CheckDivingCameraDrag(delta)) return;
    const float newPitch =
        dodgeLerpChanged ? targetRotation.EulerAngles().x : Mathx::Clamp(SignedDegrees(wanted.x), minPitch, maxPitch);
    targetRotation = Quaternion::Euler(newPitch, CapYaw(wanted.y, actual.EulerAngles().y, delta.x), currentRotateZ);
}

// The drag works as if the picture were level, and stops short of the pole, where the camera would turn round.
void CameraView::OnDragCameraInPhotograph(Vector2 delta)
{
    if (changeViewMode || forbidManual) return;
    StopDodgeJumpCamera(true);
    const Vector2 step = delta * (dragSpeedRatio * cameraDragSensitivity);
    const Quaternion actual = RotationUnderDrag();
    const Vector3 from = DragFrom(actual, step.x).EulerAngles();
    const float limit = 89;
    const float newPitch = Mathx::Clamp(SignedDegrees(from.x) - step.y, std::max(minPitch, -limit), std::min(maxPitch, limit));
    const float newYaw = from.y + Mathx::Clamp(step.x, -limit, limit);
    targetRotation = Quaternion::Euler(newPitch, CapYaw(newYaw, actual.EulerAngles().y, step.x), currentRotateZ);
}

// Refuses a drag that would lift a diver's camera out of the water, and stops the camera where it is.
bool CameraView::CheckDivingCameraDrag(Vector2 delta)
{
    const auto me = AppFacade::me();
    if (!me || !me->isInDiving() || delta.y >= 0 || !IsAtWaterSurface()) return false;
    targetRotation = RotationUnderDrag();
    return true;
}

bool CameraView::IsCameraDragging() const
{
    return Quaternion::Angle(RotationInMovableWorld(), targetRotation) > minDragDegree;
}

void CameraView::ResetMoveCameraForward()
{
    if (const auto me = AppFacade::me()) me->ResetRotateStartCamera();
}

float CameraView::FloatRotateCamera(float x, float y)
{
    floatCameraRotating = true;
    DragCamera({x, y});
    floatCameraRotating = false;
    return targetRotation.EulerAngles().y;
}

}

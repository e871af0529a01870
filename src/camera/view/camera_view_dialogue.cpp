/*
 * Moves the camera's holder during a dialogue in three ways: a blend to a given shot, a timed turn
 * about one axis, and a sway that follows the device's gyroscope. Each has a starting call that
 * sets its flag, and UpdateDialogueCamera runs those whose flags are set. They write the same
 * pose, so their order decides what is seen when several run. The sway depends on AttachGyro
 * having run, because DeviceRotation uses the calibration it stores.
 */
#include "camera/view/camera_view.h"

#include "camera/camera_math.h"
#include "camera/virtual/camera_solver_utility.h"
#include "core/game_log.h"
#include "host/device/device_input.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

// A reading 10 degrees away moves the filtered rotation by about 2 in the first frame. The share
// is per frame, so the lag in seconds depends on the frame rate.
static constexpr float GyroFilter = 0.2f;  // share of the way a frame

// The last one to write the holder wins.
void CameraView::UpdateDialogueCamera()
{
    if (isEnableQuestGyro) UpdateGyroscope();
    if (isAdjustRot) UpdateCameraRot();
    if (questCameraMode) UpdateQuestCamera();
}

// ---- The blend to a shot

void CameraView::InitQuestCameraParams(float fov, float px, float py, float pz, float ax, float ay, float az, float duration)
{
    // A turn begun earlier is dropped here. One begun later runs alongside, but the blend is shown
    // after it in the frame and covers it.
    isAdjustRot = false;
    questCameraMode = true;
    questStartTime = Time::time;
    questBlend = {CurrentEulerShot(), {{px, py, pz}, NormalizeRot({ax, ay, az}), fov}, duration};
}

void CameraView::UpdateQuestCamera()
{
    const float elapsed = Time::time - questStartTime;
    // The flag may fall here, yet the shot is still shown below, so the last frame gets the end of
    // the blend.
    questCameraMode = !questBlend.IsOver(elapsed);
    Show(questBlend.At(elapsed));
}

// ---- The timed turn

void CameraView::AdjustCameraRot(float angles, float duration, float dir)
{
    isAdjustRot = true;
    rotStartTime = Time::time;
    rotDuration = duration;
    rotDir = dir;
    const Vector3 start = pose.eulerAngles();
    startYawX = start.x;
    startYaw = start.y;
    deltaYaw = angles;
}

void CameraView::StopAdjustCameraRot()
{
    rotDuration = 0;  // it is at its end
    if (isAdjustRot) UpdateCameraRot();
}

void CameraView::UpdateCameraRot()
{
    const float progress = MoveProgress(Time::time - rotStartTime, rotDuration);
    isAdjustRot = progress < 1;
    // Directions 0 and 2 turn the negative way, and 0 and 1 change the pitch. For 90 degrees at
    // half progress, direction 2 gives -45 and direction 3 gives 45, counted from the starting
    // angle and not from the last frame.
    const float turn = deltaYaw * progress * (rotDir == 0 || rotDir == 2 ? -1 : 1);
    const Vector3 angles = pose.eulerAngles();
    if (rotDir == 0 || rotDir == 1) pose.SetEulerAngles({startYawX + turn, angles.y, angles.z});
    if (rotDir == 2 || rotDir == 3) pose.SetEulerAngles({angles.x, startYaw + turn, angles.z});
}

// ---- The sway with the device

void CameraView::SetQuestDialogCamera(float x, float y, float z, float yawLimit, float pitchLimit, float sensitivity)
{
    isEnableQuestGyro = true;
    rotateCenter = {x, y, z};
    yawRestraint = yawLimit;
    pitchRestraint = pitchLimit;
    gyroSensitive = sensitivity;
    deltaX = deltaY = 0;
    AttachGyro();
    // The filter starts at the calibrated reading, so the first update has no gap to catch up on.
    gyroRotation = DeviceRotation();
    const Vector3 angles = gyroRotation.EulerAngles();
    lastPitch = angles.x;
    lastYaw = angles.y;
}

// A device that has gone past a limit must come back inside it before the holder moves again.
void CameraView::UpdateGyroscope()
{
    gyroRotation = Quaternion::Lerp(gyroRotation, DeviceRotation(), GyroFilter);
    const Vector3 device = gyroRotation.EulerAngles();
    const float pitchStep = Mathx::DeltaAngle(std::exchange(lastPitch, device.x), device.x) * gyroSensitive;
    const float yawStep = Mathx::DeltaAngle(std::exchange(lastYaw, device.y), device.y) * gyroSensitive;
    deltaX += pitchStep;
    deltaY += yawStep;

    // Built from the yaw alone, this axis stays horizontal however far the holder is tilted.
    const Vector3 levelRight = Quaternion::AngleAxis(pose.eulerAngles().y, Vector3::Up) * Vector3::Right;
    if (std::abs(deltaX) <= pitchRestraint) pose.RotateAround(rotateCenter, levelRight, pitchStep);
    if (std::abs(deltaY) <= yawRestraint) pose.RotateAround(rotateCenter, Vector3::Up, yawStep);
    const Vector3 angles = pose.eulerAngles();
    pose.SetEulerAngles({angles.x, angles.y, 0});
}

// From now on the way the device is heading stands for the way the holder is heading.
void CameraView::AttachGyro()
{
    const Quaternion attitude = DeviceInput::gyro().attitude;
    if (EnableDebug) GameLog::Debug("UpdateCalibration{0}attitudeAngles{1}", attitude, attitude.EulerAngles());
    // Only the flat part of the direction counts: (-1, 0) gives atan2(1, 0), which is 90 degrees.
    // If nothing is left of it, the angle is 0.
    const Vector3 heading = (attitude * Vector3::Back).XY().WithZ(0);
    const float headingAngle = heading == Vector3::Zero ? 0 : std::atan2(-heading.x, heading.y) * Mathx::RadiansToDegrees;
    calibration = Quaternion::AngleAxis(headingAngle, Vector3::Forward);
    cameraBase = Quaternion::LookRotation(forward());
    const Quaternion lyingFlat = Quaternion::Euler(90, 0, 0);
    referanceRotation = lyingFlat.Inverse() * calibration.Inverse();
}

Quaternion CameraView::DeviceRotation() const
{
    return cameraBase * CameraSolverUtility::ConvertRotation(referanceRotation * DeviceInput::gyro().attitude);
}

}

/*
 * Gathers drags, pinches and the tilting of the device into control values that are raised once
 * per update. The drag and zoom handlers only store what arrives between updates; `UpdateControl`
 * adds it to the running sums, raises the events and clears the store. Both it and `GyroReader`
 * compare frame numbers to notice a pause in their use.
 */
#include "camera/virtual/camera_input_module.h"

#include "app/app_facade.h"
#include "camera/virtual/camera_solver_utility.h"
#include "camera/virtual/virtual_camera.h"
#include "host/device/device_input.h"
#include "host/scene/time.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Game
{

Vector2 GyroReader::Read(Vector2 speed)
{
    if (!DeviceInput::gyro().enabled) return {};
    const Quaternion attitude = CameraSolverUtility::ConvertRotation(DeviceInput::gyro().attitude);
    const Vector3 forward = std::exchange(lastGyro, attitude).Inverse() * attitude * Vector3::Forward;
    // A reading in frame 11 after one in frame 10 counts. One in frame 12 doesn't, since its
    // difference would span the gap.
    const bool isFirst = std::exchange(lastFrame, Time::frameCount) < Time::frameCount - 1;
    return isFirst ? Vector2::Zero : Vector2::Scale(forward.XY() * InputSeconds, speed);
}

void CameraInputModule::OnActive()
{
    // Keeps the first update, if it comes by the next frame, from discarding input as though the
    // camera had been away.
    lastUpdate = Time::frameCount;
    if (!AppFacade::inputManager) return;
    AppFacade::inputManager->eventInGameCameraDrag.Add(this, &CameraInputModule::OnDrag);
    AppFacade::inputManager->eventInGameCameraZoom.Add(this, &CameraInputModule::OnZoom);
}

void CameraInputModule::OnDisactive()
{
    if (!AppFacade::inputManager) return;
    AppFacade::inputManager->eventInGameCameraDrag.Remove(this);
    AppFacade::inputManager->eventInGameCameraZoom.Remove(this);
}

void CameraInputModule::OnDrag(Vector2 delta)
{
    // A later drag in the same frame replaces the earlier one, whereas pinches add up.
    if (enableDrag) dragDelta = Vector2::Scale(delta * InputSeconds, {controlSpeed.x, controlSpeed.y});
}

void CameraInputModule::OnZoom(float delta)
{
    pinched += zoomSpeed * InputSeconds * delta;
}

void CameraInputModule::UpdateControl()
{
    const bool wasAway = std::exchange(lastUpdate, Time::frameCount) < Time::frameCount - 1;
    if (wasAway) dragDelta = {}, pinched = 0;  // the player has steered another camera
    control += dragDelta + (enableGyro ? GetInputGyro() : Vector2::Zero);
    horizontal.Raise(control.x);
    vertical.Raise(control.y);
    zoom.Raise(pinched);
    dragDelta = Vector2::Zero;
    pinched = 0;
}

}

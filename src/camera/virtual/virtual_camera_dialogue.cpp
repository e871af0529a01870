/*
 * Lays a timed turn, move and zoom over the pose. The Adjust methods only note a target, a start
 * time and a duration, and OnUpdate applies those with a positive duration. It needs pose to hold
 * the configured pose by then, as a turn multiplied onto its own result would add up.
 */
#include "camera/virtual/virtual_camera_dialogue.h"

#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

template <class T>
float VirtualCameraDialogue::Adjustment<T>::Progress() const
{
    // Not clamped: 3 s into a move of 2 s gives 1.5, so holding the end value is left to the
    // Lerps. Callers check isOn first, which rules out a division by zero.
    return (Time::time - startTime) / duration;
}

void VirtualCameraDialogue::AdjustRot(float angle, float duration, bool yawOrPitch)
{
    turn = {Quaternion::AngleAxis(angle, yawOrPitch ? Vector3::Up : Vector3::Right), Time::time, duration};
}

void VirtualCameraDialogue::AdjustPos(Vector3 changePostion, float duration)
{
    // The target is a fixed point, taken from the pose at this moment, and doesn't shift with
    // later changes.
    move = {pose.position + changePostion, Time::time, duration};
}

void VirtualCameraDialogue::AdjustFov(float fov, float duration)
{
    zoom = {fov, Time::time, fov < 0 ? 0 : duration};
}

void VirtualCameraDialogue::OnUpdate()
{
    // Multiplied on the right, the turn goes about the camera's own axes; halfway through 30
    // degrees it adds 15.
    if (turn.isOn()) pose.rotation = pose.rotation * Quaternion::Lerp(Quaternion::Identity, turn.target, turn.Progress());
    if (move.isOn()) pose.position = Vector3::Lerp(pose.position, move.target, move.Progress());
    if (zoom.isOn()) pose.fov = Mathx::Lerp(pose.fov, zoom.target, zoom.Progress());
}

void VirtualCameraDialogue::Describe(TypeBuilder<VirtualCameraDialogue>& t)
{
    t.Name("Draxen.Game.VirtualCameraDialogue").Base<VirtualCameraBase>();
    t.Constructor<>();
    t.Method("AdjustRot", &VirtualCameraDialogue::AdjustRot);
    t.Method("AdjustFov", &VirtualCameraDialogue::AdjustFov);
    t.Method("StopAdjustRot", &VirtualCameraDialogue::StopAdjustRot);
    t.Method("StopAdjustPos", &VirtualCameraDialogue::StopAdjustPos);
    t.Method("StopAdjustFov", &VirtualCameraDialogue::StopAdjustFov);
}

static const Registered<VirtualCameraDialogue> registered;

}

/*
 * Keeps the pose that callers configure apart from the one the camera offers. Setters write to
 * config, and UpdatePose carries it over to pose, converted to the world when there is an anchor.
 * A change therefore isn't offered before the next UpdatePose.
 */
#include "camera/virtual/virtual_camera_base.h"

#include "camera/virtual/camera_records.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

Vector3 VirtualCameraBase::position() const
{
    // With an unturned, unscaled anchor at (10, 0, 0), a configured (0, 2, 0) gives (10, 2, 0). It
    // is computed at each call, so it follows a moving anchor.
    return relayOn ? relayOn->TransformPoint(config.position) : config.position;
}

Quaternion VirtualCameraBase::rotation() const
{
    // The anchor's rotation stands on the left, so the configured one is applied in the anchor's
    // axes.
    return relayOn ? relayOn->rotation() * config.rotation : config.rotation;
}

void VirtualCameraBase::UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float weight)
{
    config.SetPose(position, rotation, fov);
    // A weight of 0 takes the camera out of the processor's choice though it stays on the stack.
    config.weight = weight;
}

void VirtualCameraBase::UpdateCameraState(Vector3 position, Vector3 euler, float fov, float weight)
{
    UpdateCameraState(position, Quaternion::Euler(euler), fov, weight);
}

// The configured numbers aren't converted: they are read in the new space from now on, so the pose
// jumps unless UpdateCameraState follows.
void VirtualCameraBase::RelayOn(Transform* relayOn)
{
    this->relayOn = relayOn;
}

void VirtualCameraBase::UpdatePose()
{
    pose.SetPose(position(), rotation(), config.fov);
    pose.weight = config.weight;
}

void VirtualCameraBase::Dispose()
{
    relayOn = nullptr;
    InputSolverCamera::Dispose();
}

void VirtualCameraBase::Describe(TypeBuilder<VirtualCameraBase>& t)
{
    using Self = VirtualCameraBase;
    t.Name("Draxen.Game.VirtualCameraBase").Base<IVirtualCamera>();
    t.Constructor<>();
    // Null for the setter makes a property read-only; the pose changes through UpdateCameraState.
    t.Property("position", &Self::position, nullptr);
    t.Property("rotation", &Self::rotation, nullptr);
    t.Property("eulerAngles", &Self::eulerAngles, nullptr);
    t.Property("fov", &Self::fov, &Self::SetFov);
    t.Property("weight", &Self::weight, &Self::SetWeight);
    t.Property("certainState", [](const Self& camera) { return Make<CameraStateRecord>(camera.certainState()); }, nullptr);
    t.Property("currentState", [](const Self& camera) { return Make<CameraStateRecord>(camera.currentState()); }, nullptr);
    t.Method("UpdateCameraState", Overload<void(Vector3, Quaternion, float, float)>(&Self::UpdateCameraState));
    t.Method("UpdateCameraState", Overload<void(Vector3, Vector3, float, float)>(&Self::UpdateCameraState));
    t.Method("ControlCamera", &Self::ControlCamera);
    t.Method("RelayOn", &Self::RelayOn);
    t.Method("SetIsOrthographic", &Self::SetIsOrthographic);
}

static const Registered<VirtualCameraBase> registered;

}

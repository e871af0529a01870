#include "camera/virtual/virtual_camera_base.h"

#include "camera/virtual/camera_records.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

Vector3 VirtualCameraBase::position() const
{
    return _relayOn ? _relayOn->TransformPoint(_config.position) : _config.position;
}

Quaternion VirtualCameraBase::rotation() const
{
    return _relayOn ? _relayOn->rotation() * _config.rotation : _config.rotation;
}

void VirtualCameraBase::UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float weight)
{
    _config.SetPose(position, rotation, fov);
    _config.weight = weight;
}

void VirtualCameraBase::UpdateCameraState(Vector3 position, Vector3 euler, float fov, float weight)
{
    UpdateCameraState(position, Quaternion::Euler(euler), fov, weight);
}

void VirtualCameraBase::RelayOn(Transform* relayOn)
{
    _relayOn = relayOn;
}

void VirtualCameraBase::UpdatePose()
{
    _state.SetPose(position(), rotation(), _config.fov);
    _state.weight = _config.weight;
}

void VirtualCameraBase::Dispose()
{
    _relayOn = nullptr;
    InputSolverCamera::Dispose();
}

void VirtualCameraBase::Describe(TypeBuilder<VirtualCameraBase>& t)
{
    using Self = VirtualCameraBase;
    t.Name("Draxen.Game.VirtualCameraBase").Base<IVirtualCamera>();
    t.Constructor<>();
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

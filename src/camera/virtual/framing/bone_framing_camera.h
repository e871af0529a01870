#pragma once

#include "camera/virtual/framing/camera_damping.h"
#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// The base of the cameras that frame a bone from a distance and an angle, which the player's drags add to. The pose freezes
/// when the bone is destroyed.
class BoneFramingCamera : public DraggedCamera
{
public:
    /// `angle` holds the pitch and the yaw.
    virtual void Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov);
    void UpdateDistance(float distance) { _distance = distance; }
    void Damping(float damping, bool reset) { _damping.Set(damping, reset); }
    virtual void DisableControl() { _canControl = false; }

    void Tick() final;
    void ForceTick() final;
    void Dispose() final { _target = nullptr; }

    static void Describe(TypeBuilder<BoneFramingCamera>& t);

protected:
    struct Shot {
        float pitch = 0, yaw = 0;
    };

    virtual Shot Steer() = 0;
    virtual void LimitDrag() = 0;
    virtual float ShotDistance() const { return _distance; }
    virtual Quaternion Frame() const { return Quaternion::Identity; }  // what the angles are measured in

    Ref<Transform> _target;
    Vector2 _angle;
    float _distance = 0;
    bool _canControl = false;
    Vector2 _drag;  // degrees of pitch and yaw
    Vector2 _moveSpeed = Vector2::One;

private:
    void OnDrag(Vector2 delta) final;

    Vector2 _composition;
    Shot shot;
    CameraDamping _damping;
};

}

#pragma once

#include "camera/virtual/framing/camera_damping.h"
#include "camera/virtual/virtual_camera.h"
#include "character/model/kept_bone.h"

namespace Draxen::Game
{

/// The base of the cameras that frame a bone from a distance and an angle, which the player's drags add to. The pose freezes
/// when the bone is destroyed or its owner has left.
class BoneFramingCamera : public DraggedCamera
{
public:
    /// `angle` holds the pitch and the yaw.
    virtual void Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov);
    void UpdateDistance(float distance) { this->distance = distance; }
    void Damping(float damping, bool reset) { this->damping.Set(damping, reset); }
    virtual void DisableControl() { canControl = false; }

    void Tick() final;
    void ForceTick() final;
    void Dispose() final { target = {}; }

    static void Describe(TypeBuilder<BoneFramingCamera>& t);

protected:
    struct Shot {
        float pitch = 0, yaw = 0;
    };

    virtual Shot Steer() = 0;
    virtual Vector2 Limited(Vector2 wanted) const = 0;  // of the whole drag
    virtual float ShotDistance() const { return distance; }
    virtual Quaternion Frame(const Transform&) const { return Quaternion::Identity; }  // what the angles are measured in

    KeptNode target;
    Vector2 angle;
    float distance = 0;
    bool canControl = false;
    Vector2 drag;  // degrees of pitch and yaw
    Vector2 moveSpeed = Vector2::One;

private:
    void OnDrag(Vector2 delta) final;

    Vector2 composition;
    Shot shot;
    CameraDamping damping;
};

}

#pragma once

#include "camera/virtual/framing/bone_framing_camera.h"

namespace Draxen::Game
{

/// Frames a bone, and lets the player circle it and zoom, within absolute limits of pitch and distance.
class LookatCamera : public BoneFramingCamera
{
public:
    void Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov) override;
    void EnableControl(Vector2 pitchRange, Vector2 zoomRange, Vector2 moveSpeed, float zoomSpeed);

    void Active() override;
    void Disactive() override;

    static void Describe(TypeBuilder<LookatCamera>& t);

private:
    Shot Steer() override;
    float ShotDistance() const override;
    float LimitZoom(float zoom) const;
    Vector2 Limited(Vector2 wanted) const override;
    void OnZoom(float delta);

    Vector2 pitchRange, zoomRange;
    float zoomSpeed = 1;
    float zoom = 0;  // added to the distance
};

}

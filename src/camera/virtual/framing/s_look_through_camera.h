#pragma once

#include "camera/virtual/framing/camera_damping.h"
#include "camera/virtual/virtual_camera.h"
#include "character/model/kept_bone.h"

namespace Draxen::Game
{

/// Looks over the shoulder of a node or a point at a target.
class SLookThroughCamera : public SolverCamera
{
public:
    float offset = 0;  // raises the look point, and adds to the height
    float height = 0, composition = 0;
    float fov = 0;  // 0 for that of the view

    void SLookThrough(Transform* lookTransform, Vector3 targetPos, float height, float composition);
    void SLookThrough(Vector3 lookPos, Vector3 targetPos, float height, float composition);
    void Damping(float damping, bool reset) { this->damping.Set(damping, reset); }

    void ForceTick() override;
    void Dispose() override { lookTransform = {}; }

    static void Describe(TypeBuilder<SLookThroughCamera>& t);

private:
    KeptNode lookTransform;
    Vector3 lookPos;  // where the node was last, or a place without one
    Vector3 targetPos;
    CameraDamping damping{.rate = 1};
};

}

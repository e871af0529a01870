#pragma once

#include "camera/virtual/input_solver_camera.h"

namespace Draxen::Game
{

/// The virtual camera whose pose is set from outside, by scripts and cutscene tracks.
class VirtualCameraBase : public InputSolverCamera
{
public:
    // The configured pose, in the world.
    Vector3 position() const;
    Quaternion rotation() const;
    Vector3 eulerAngles() const { return rotation().EulerAngles(); }
    float fov() const { return config.fov; }
    void SetFov(float fov) { config.fov = fov; }
    float weight() const { return config.weight; }
    void SetWeight(float weight) { config.weight = weight; }

    CameraState certainState() const { return syncCertainState(); }
    CameraState currentState() const { return syncCurrentState(); }
    CameraLens certainLens() const { return syncCertainLens(); }

    // Relative to the anchor while there is one.
    void UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float weight);
    void UpdateCameraState(Vector3 position, Vector3 euler, float fov, float weight);
    void ControlCamera(bool position, bool rotation, bool fov) { pose.Control(position, rotation, fov); }
    void RelayOn(Transform* relayOn);                                                                  // the anchor, or null
    void SetIsOrthographic(bool isOrthographic, float size) { projection.Set(isOrthographic, size); }  // from the next push

    void Dispose() final;
    void ShowProjection() override { projection.Apply(); }

    static void Describe(TypeBuilder<VirtualCameraBase>& t);

private:
    void UpdatePose() final;

    CameraState config = CameraState::Default;
    Ref<Transform> relayOn;
    CameraProjection projection;
};

}

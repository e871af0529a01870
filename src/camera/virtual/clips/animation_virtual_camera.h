#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Takes its pose from a clip that moves the child "MainCamera" of a hidden rig. The rig hangs under an anchor, so that a
/// clip can be played anywhere. The clip's events "SetCameraFov" and "ResetCameraFov" switch the field of view.
class AnimationVirtualCamera : public SolverCamera
{
public:
    Ref<AnimationClip> clip;

    explicit AnimationVirtualCamera(AnimationClip* clip) { Configure(clip, true, false); }
    ~AnimationVirtualCamera() override { AnimationVirtualCamera::Dispose(); }

    /// Without `stay`, its weight drops to 0 when the clip has ended.
    void Configure(AnimationClip* clip, bool stay, bool loop);
    void SetFov(float fov) { pose.fov = fov, controlFov = true; }
    void ResetFov() { controlFov = false; }
    void RelayOn(Vector3 position, Vector3 euler);
    void RelayOnCameraState();  // at the pose that is shown now

    void Active() override { time = 0; }
    void Tick() override;
    void ForceTick() override { Sample(0); }
    void Dispose() override;

    static void Describe(TypeBuilder<AnimationVirtualCamera>& t);

private:
    void Sample(float step);
    void ApplyFovEvents();

    Ref<Transform> relayOn;
    Ref<GameObject> target;  // the rig
    Ref<Transform> camera;
    float time = 0;
    bool loop = false, stay = true;
    bool controlFov = false;
};

/// An object that only serves a computation. It outlives its scene.
Ref<GameObject> CreateHiddenObject(std::string_view name);

}

/*
 * Adds a zoom and a shake to the fishing view. Tick lets the base class move the pose, takes a
 * noised copy, and then writes its own field of view; GetCameraState blends the two while a
 * struggle is on.
 */
#include "camera/virtual/framing/fishing_camera.h"

#include "core/frame_share.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void FishingCamera::BeginStruggle(float vector)
{
    this->vector = vector;
    noise.SetStrength(std::abs(vector));
}

void FishingCamera::OnPrepared()
{
    // Preparing again with an unchanged field of view, or during a hook, keeps the zoom where it
    // is.
    if (!isHooking() && configuredFov() != lastConfigFov) lastFov = configuredFov();
}

void FishingCamera::Tick()
{
    lastConfigFov = configuredFov();
    PrepareFishingCamera::Tick();
    noised = noise.MutateCameraState(pose, Time::deltaTime);
    if (isHooking())
        lastFov = Mathx::Clamp(lastFov - rate * Time::deltaTime, configuredFov() * targetFovRate, configuredFov());
    else
        lastFov = Mathx::Lerp(lastFov, configuredFov(), FrameShare(0.1f));
    pose.fov = lastFov;
}

CameraState FishingCamera::GetCameraState() const
{
    if (vector <= 0) return pose;
    CameraState shaken = noised;
    shaken.SetControlFov(false);
    return CameraSolverUtility::Lerp(pose, shaken, 0.5f);
}

void FishingCamera::Describe(TypeBuilder<FishingCamera>& t)
{
    t.Name("Draxen.Game.FishingCamera").Base<PrepareFishingCamera>();
    t.Constructor<>();
    t.Method("BeginStruggle", &FishingCamera::BeginStruggle);
    t.Method("EndStruggle", &FishingCamera::EndStruggle);
    t.Method("BeginHook", &FishingCamera::BeginHook);
    t.Method("EndHook", &FishingCamera::EndHook);
}

static const Registered<FishingCamera> registered;

}

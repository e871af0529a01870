/*
 * Plays a clip on a hidden rig and copies the world pose of the rig's camera child into `pose`.
 * Configure builds the rig once and afterwards only swaps the clip and flags, while RelayOn puts a
 * movable anchor above it. Each Sample advances the clock, poses the rig, lets the clip's events
 * decide the field of view, and only then reads the camera. Dispose drops rig and anchor, after
 * which Configure can build them again.
 */
#include "camera/virtual/clips/animation_virtual_camera.h"

#include "core/engine/animation_clip_ex.h"
#include "host/animation/animation_clip.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

Ref<GameObject> CreateHiddenObject(std::string_view name)
{
    const Ref<GameObject> object = GameObject::Create(name);
    object->hideFlags = HideFlags::HiddenAndNotSaved;
    return object;
}

void AnimationVirtualCamera::Configure(AnimationClip* clip, bool stay, bool loop)
{
    this->clip = clip;
    this->stay = stay;
    this->loop = loop;
    if (target) return;
    target = CreateHiddenObject("AnimationVirtualCamera");
    camera = &GameObject::Create("MainCamera")->transform();
    camera->SetParent(&target->transform(), false);
    // An anchor can already be there when the rig is built again after Dispose. RelayOn covers the
    // other order.
    if (relayOn) target->transform().SetParent(relayOn.Get(), false);
}

void AnimationVirtualCamera::RelayOn(Vector3 position, Vector3 euler)
{
    if (!relayOn) {
        relayOn = &CreateHiddenObject("AnimationVirtualCamera")->transform();
        if (target) target->transform().SetParent(relayOn.Get(), false);
    }
    relayOn->SetPositionAndRotation(position, Quaternion::Euler(euler));
}

void AnimationVirtualCamera::RelayOnCameraState()
{
    const CameraState shown = syncCurrentState();
    RelayOn(shown.position, shown.eulerAngles());
}

void AnimationVirtualCamera::Tick()
{
    Sample(Time::deltaTime);
}

void AnimationVirtualCamera::Sample(float step)
{
    if (!camera) return;
    // Without a clip the clock stands still as well.
    if (!clip) {
        pose.weight = 0;
        return;
    }
    time += step;
    const float length = clip->length();
    const bool loops = loop || clip->Loops();
    // The length test keeps fmod from dividing by 0, which would give NaN. A looping 2 second clip
    // at time 5 is sampled at 1.
    AnimationClipEx::SampleAnimationEx(clip.Get(), target.Get(), loops && length > 0 ? std::fmod(time, length) : time);
    ApplyFovEvents();

    // The end itself still counts: a clip of 2 seconds has weight 1 at time 2 and, without loop or
    // `stay`, 0 just after.
    pose.weight = loops || stay || time <= length ? 1 : 0;
    pose.position = camera->position();
    pose.rotation = camera->rotation();
    pose.Control(true, true, controlFov);
}

void AnimationVirtualCamera::ApplyFovEvents()
{
    // Goes through the past events anew on each call, so the list needs no order. With a set to 40
    // at 1 and a reset at 3, time 2 gives 40 and time 4 gives the field of view up. At equal times
    // the reset wins. While no event is past, a value from SetFov stays.
    float setTime = -1, resetTime = -1, fov = 0;
    for (const AnimationEvent& event : clip->events()) {
        if (event.time >= time) continue;  // the time is not wrapped: after the first loop all events are past
        if (event.function == "SetCameraFov" && event.time > setTime) setTime = event.time, fov = event.floatParameter;
        if (event.function == "ResetCameraFov" && event.time > resetTime) resetTime = event.time;
        if (setTime >= 0 && setTime > resetTime)
            SetFov(fov);
        else
            ResetFov();
    }
}

void AnimationVirtualCamera::Dispose()
{
    if (relayOn) DestroyLater(&relayOn->gameObject());
    DestroyLater(target.Get());
    relayOn = camera = nullptr;
    target = nullptr;
    clip = nullptr;
}

void AnimationVirtualCamera::Describe(TypeBuilder<AnimationVirtualCamera>& t)
{
    t.Name("Draxen.Game.AnimationVirtualCamera").Base<SolverCamera>();
    t.Constructor<AnimationClip*>();
    t.Method("Configure", &AnimationVirtualCamera::Configure);
    t.Method("SetFov", &AnimationVirtualCamera::SetFov);
    t.Method("RelayOn", &AnimationVirtualCamera::RelayOn);
    t.Method("RelayOnCameraState", &AnimationVirtualCamera::RelayOnCameraState);
}

static const Registered<AnimationVirtualCamera> registered;

}

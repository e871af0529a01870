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
    _stay = stay;
    _loop = loop;
    if (_target) return;
    _target = CreateHiddenObject("AnimationVirtualCamera");
    _camera = &GameObject::Create("MainCamera")->transform();
    _camera->SetParent(&_target->transform(), false);
    if (_relayOn) _target->transform().SetParent(_relayOn.Get(), false);
}

void AnimationVirtualCamera::RelayOn(Vector3 position, Vector3 euler)
{
    if (!_relayOn) {
        _relayOn = &CreateHiddenObject("AnimationVirtualCamera")->transform();
        if (_target) _target->transform().SetParent(_relayOn.Get(), false);
    }
    _relayOn->SetPositionAndRotation(position, Quaternion::Euler(euler));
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
    if (!_camera) return;
    if (!clip) {
        _state.weight = 0;
        return;
    }
    _time += step;
    const float length = clip->length();
    const bool loops = _loop || clip->Loops();
    AnimationClipEx::SampleAnimationEx(clip.Get(), _target.Get(), loops && length > 0 ? std::fmod(_time, length) : _time);
    ApplyFovEvents();

    _state.weight = loops || _stay || _time <= length ? 1 : 0;
    _state.position = _camera->position();
    _state.rotation = _camera->rotation();
    _state.Control(true, true, _controlFov);
}

void AnimationVirtualCamera::ApplyFovEvents()
{
    float setTime = -1, resetTime = -1, fov = 0;
    for (const AnimationEvent& event : clip->events()) {
        if (event.time >= _time) continue;  // the time is not wrapped: after the first loop all events are past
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
    if (_relayOn) DestroyLater(&_relayOn->gameObject());
    DestroyLater(_target.Get());
    _relayOn = _camera = nullptr;
    _target = nullptr;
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

#pragma once

#include "audio/event_instance_proxy.h"
#include "host/physics/collider.h"
#include "host/physics/colliders_2d.h"
#include "host/physics/contacts.h"
#include "host/scene/component.h"

namespace Draxen::Audio
{

enum class EmitterGameEvent : int {
    None,
    ObjectStart,
    ObjectDestroy,
    ObjectEnable,
    ObjectDisable,
    TriggerEnter,
    TriggerExit,
    CollisionEnter,
    CollisionExit,
    OnClick,  // only by `HandleGameEvent`
    TriggerEnter2D,
    TriggerExit2D,
    CollisionEnter2D,
    CollisionExit2D
};

struct ParamRef {
    std::string Name;
    float Value = 0;

    static void Describe(TypeBuilder<ParamRef>& t);
};

/// Plays one sound event at its object, when something happens to the object or when it is told to.
class StudioEventEmitter : public Component, public IContactListener
{
public:
    std::string Event;
    EmitterGameEvent PlayEvent = EmitterGameEvent::None, StopEvent = EmitterGameEvent::None;
    std::string CollisionTag;  // triggers count only for objects with this tag; empty for all
    bool AllowFadeout = true;
    bool TriggerOnce = false;
    bool Preload = false;  // has no effect
    std::vector<ParamRef> Params;
    bool OverrideAttenuation = false;
    float OverrideMinDistance = -1, OverrideMaxDistance = -1;
    bool bind = false;  // the sound follows the object

    void Play();  // one-shots overlap; any other event starts again
    void AnimatorEventPlayAudio() { Play(); }
    void Stop();
    bool IsPlaying() const;
    bool HasInstance() const { return instance != nullptr; }  // also while its bank is loading
    void SetParameter(std::string_view name, float value);
    void SetVolume(float volume);
    void UpdatePosition();
    void HandleGameEvent(EmitterGameEvent gameEvent);

    void OnTriggerEnter(Collider& other) override { HandleTrigger(other, EmitterGameEvent::TriggerEnter); }
    void OnTriggerExit(Collider& other) override { HandleTrigger(other, EmitterGameEvent::TriggerExit); }
    void OnTriggerEnter2D(Collider2D& other) override { HandleTrigger(other, EmitterGameEvent::TriggerEnter2D); }
    void OnTriggerExit2D(Collider2D& other) override { HandleTrigger(other, EmitterGameEvent::TriggerExit2D); }
    void OnCollisionEnter(GameObject&) override { HandleGameEvent(EmitterGameEvent::CollisionEnter); }
    void OnCollisionExit(GameObject&) override { HandleGameEvent(EmitterGameEvent::CollisionExit); }
    void OnCollisionEnter2D(GameObject&) override { HandleGameEvent(EmitterGameEvent::CollisionEnter2D); }
    void OnCollisionExit2D(GameObject&) override { HandleGameEvent(EmitterGameEvent::CollisionExit2D); }

    static void Describe(TypeBuilder<StudioEventEmitter>& t);

protected:
    void Start() override;
    void OnEnable() override { HandleGameEvent(EmitterGameEvent::ObjectEnable); }
    void OnDisable() override { HandleGameEvent(EmitterGameEvent::ObjectDisable); }
    void OnApplicationQuit() override { isQuitting = true; }
    void OnDestroy() override;

private:
    void HandleTrigger(const Component& other, EmitterGameEvent gameEvent);
    void Leave(bool ringsOut);

    EventInst instance;
    std::string playing;  // its event; `Event` may be another by now
    int startFrame = -1;
    bool hasTriggered = false, isQuitting = false;
};

}

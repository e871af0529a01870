/*
 * Ties one sound event to the life and contacts of a game object. Engine callbacks end in
 * HandleGameEvent, which compares them with PlayEvent and StopEvent; Play and Stop can also be
 * called directly. The emitter holds at most one instance and remembers its event in playing,
 * because Event may change meanwhile. Letting go of an instance means releasing it, with a stop
 * before it unless the sound may ring out.
 */
#include "audio/studio_event_emitter.h"

#include "audio/audio_utils.h"
#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/physics/body.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::Audio
{

void StudioEventEmitter::Start()
{
    RuntimeUtils::EnforceLibraryOrder();
    HandleGameEvent(EmitterGameEvent::ObjectStart);
}

void StudioEventEmitter::OnDestroy()
{
    if (isQuitting) return;
    HandleGameEvent(EmitterGameEvent::ObjectDestroy);
    const bool isFarewell = PlayEvent == EmitterGameEvent::ObjectDestroy || PlayEvent == EmitterGameEvent::ObjectDisable;
    // Disabling comes before destruction, so a sound started by either in this frame counts as the
    // last one. One that began in an earlier frame is stopped.
    Leave(isFarewell && startFrame == Time::frameCount);  // the object's last sound is heard to its end
}

// Detaches the instance first, so that the manager no longer moves it with an object that is
// leaving. Only an event that ends by itself may ring out: it is released without a stop, and the
// sound system frees it when it is over.
void StudioEventEmitter::Leave(bool ringsOut)
{
    if (instance && bind && RuntimeManager::IsValid()) RuntimeManager::DetachInstanceFromGameObject(instance);
    if (instance && ringsOut && AudioUtils::EndsByItself(playing))
        std::exchange(instance, nullptr)->release();
    else
        Stop();  // nobody could stop it later
}

void StudioEventEmitter::HandleGameEvent(EmitterGameEvent gameEvent)
{
    // If both settings name the same event, the sound is started and stopped at once.
    if (gameEvent == PlayEvent) Play();
    if (gameEvent == StopEvent) Stop();
}

void StudioEventEmitter::HandleTrigger(const Component& other, EmitterGameEvent gameEvent)
{
    if (CollisionTag.empty() || other.gameObject().tag == CollisionTag) HandleGameEvent(gameEvent);
}

void StudioEventEmitter::Play()
{
    if ((TriggerOnce && hasTriggered) || Event.empty()) return;
    // A one-shot is released but not stopped, so it sounds on beside the new one. An event that
    // does not end by itself keeps its instance and is restarted below, unless Event has changed.
    if (instance && (AudioUtils::EndsByItself(playing) || instance->HasEnded())) std::exchange(instance, nullptr)->release();
    if (playing != Event) Stop();
    if (!instance) instance = RuntimeManager::CreateInstanceProxy(playing = Event);
    if (!instance) return GameLog::Warn("StudioEventEmitter:Play create eventInst fail, event:{0}", Event);

    // Position, parameters and distances are set before the start, so that the sound has them from
    // its first moment.
    UpdatePosition();
    for (const ParamRef& param : Params) instance->setParameterByName(param.Name, param.Value);
    if (OverrideAttenuation && AudioUtils::CheckIs3D(Event)) {
        instance->setProperty(EventProperty::MINIMUM_DISTANCE, OverrideMinDistance);
        instance->setProperty(EventProperty::MAXIMUM_DISTANCE, OverrideMaxDistance);
    }
    instance->start();
    startFrame = Time::frameCount;
    // Set only after a start, so a failed creation does not use up TriggerOnce.
    hasTriggered = true;
}

void StudioEventEmitter::Stop()
{
    if (!instance) return;
    instance->stop(AllowFadeout ? StopMode::ALLOWFADEOUT : StopMode::IMMEDIATE);
    // Released right after the stop: a fadeout is still heard, but IsPlaying is false from here
    // on.
    std::exchange(instance, nullptr)->release();
}

bool StudioEventEmitter::IsPlaying() const
{
    return instance && instance->isValid() && AudioUtils::StateOf(*instance) != PlaybackState::STOPPED;
}

void StudioEventEmitter::SetParameter(std::string_view name, float value)
{
    if (instance) instance->setParameterByName(name, value);
}

// The volume is not remembered: without a playing sound the call does nothing, and a new instance
// does not get it.
void StudioEventEmitter::SetVolume(float volume)
{
    if (AudioUtils::IsPlaying(instance)) instance->setVolume(volume);
}

void StudioEventEmitter::UpdatePosition()
{
    if (!instance || !AudioUtils::CheckIs3D(playing)) return;
    Body* const body = gameObject().GetComponent<Body>().Get();
    instance->set3DAttributes(RuntimeUtils::To3DAttributes(transform(), body));
    if (!bind) return;
    RuntimeManager::DetachInstanceFromGameObject(instance);  // or it would be moved twice a frame
    RuntimeManager::AttachInstanceToGameObject(instance, &transform(), body);
}

void ParamRef::Describe(TypeBuilder<ParamRef>& t)
{
    t.Name("Host.Sound.ParamRef");
    t.Saved("Name", &ParamRef::Name);
    t.Saved("Value", &ParamRef::Value);
}

void StudioEventEmitter::Describe(TypeBuilder<StudioEventEmitter>& t)
{
    t.Name("Host.Sound.StudioEventEmitter").Base<Component>();
    t.Saved("Event", &StudioEventEmitter::Event);
    t.Saved("PlayEvent", &StudioEventEmitter::PlayEvent);
    t.Saved("StopEvent", &StudioEventEmitter::StopEvent);
    t.Saved("CollisionTag", &StudioEventEmitter::CollisionTag);
    t.Saved("AllowFadeout", &StudioEventEmitter::AllowFadeout);
    t.Saved("TriggerOnce", &StudioEventEmitter::TriggerOnce);
    t.Saved("Preload", &StudioEventEmitter::Preload);
    t.Saved("Params", &StudioEventEmitter::Params);
    t.Saved("OverrideAttenuation", &StudioEventEmitter::OverrideAttenuation);
    t.Saved("OverrideMinDistance", &StudioEventEmitter::OverrideMinDistance);
    t.Saved("OverrideMaxDistance", &StudioEventEmitter::OverrideMaxDistance);
    t.Saved("bind", &StudioEventEmitter::bind);
    t.Method("Play", &StudioEventEmitter::Play);
    t.Method("AnimatorEventPlayAudio", &StudioEventEmitter::AnimatorEventPlayAudio);
    t.Method("Stop", &StudioEventEmitter::Stop);
    t.Method("IsPlaying", &StudioEventEmitter::IsPlaying);
    t.Method("SetParameter", &StudioEventEmitter::SetParameter);
    t.Method("SetVolume", &StudioEventEmitter::SetVolume);
    t.Method("UpdatePosition", &StudioEventEmitter::UpdatePosition);
    // Shelving lets a one-shot from any frame ring out, unlike OnDestroy, and makes a TriggerOnce
    // emitter ready to play again.
    t.Method<Access::None>("OnShelved", [](StudioEventEmitter& emitter) {
        emitter.Leave(true);
        emitter.hasTriggered = false;
    });
}

static const Registered<ParamRef, StudioEventEmitter> registered;

}

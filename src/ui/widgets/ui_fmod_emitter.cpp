/*
 * Plays one sound event at a chosen trigger or when a script asks. The handlers filter through
 * `Playable`, `Play` creates or reuses `instance`, and `Stop` and `Release` give it back.
 */
#include "ui/widgets/ui_fmod_emitter.h"

#include "audio/audio_utils.h"
#include "audio/runtime_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/selectable.h"
#include "host/ui/events/pointer_event.h"
#include "update/dz_manager.h"

namespace Draxen
{

using Audio::RuntimeManager;

// Guards the triggers only; a script that calls `Play` directly bypasses it.
bool UIFmodEmitter::Playable(TriggerType cause) const
{
    return cause == trigger && !Event.empty() && Draxen::Update::DzManager::Instance().IsDzReady;
}

bool UIFmodEmitter::SelectableDisabled() const
{
    // Without a selectable on the object nothing counts as disabled.
    return selectable && !(selectable->interactable() && selectable->enabled());
}

bool UIFmodEmitter::IsOneShot() const
{
    return !RuntimeManager::IsValid() || Audio::AudioUtils::EndsByItself(Event);  // asking would start the sound system anew
}

void UIFmodEmitter::OnEnable()
{
    selectable = gameObject().GetComponent<Selectable>();
    if (Playable(TriggerType::enable)) Play();
}

void UIFmodEmitter::OnPointer(TriggerType cause)
{
    if (!SelectableDisabled() && Playable(cause)) Play();
}

void UIFmodEmitter::OnPointerUp(PointerEvent& event)
{
    if (!event.isLost) OnPointer(TriggerType::up);
}

void UIFmodEmitter::Play()
{
    const bool isOneShot = IsOneShot(), isLast = trigger == TriggerType::disable;
    if (isLast && !isOneShot) return;  // nothing would stop it
    if (instance && instance->HasEnded()) instance = nullptr;
    // A one-shot gets a fresh instance each time, while a lasting event that still runs is started
    // again on the one it has.
    if (isOneShot) Release();
    if (!instance) instance = RuntimeManager::CreateInstanceProxy(Event);
    if (!instance) return;
    instance->start();
    // FMOD lets a released instance play to its end and then frees it.
    if (isLast) Release();
}

void UIFmodEmitter::Stop()
{
    // One-shots are not cut off but only released, so they ring out.
    if (instance && !IsOneShot()) instance->stop(StopMode::ALLOWFADEOUT);
    Release();
}

void UIFmodEmitter::Release()
{
    // The field is emptied before the release, so a second call does nothing.
    if (instance) std::exchange(instance, nullptr)->release();
}

void UIFmodEmitter::Describe(TypeBuilder<UIFmodEmitter>& t)
{
    t.Name("UIFmodEmitter").Base<Component>();
    t.Saved("trigger", &UIFmodEmitter::trigger);
    t.Saved("Event", &UIFmodEmitter::Event);
    t.Method("Play", &UIFmodEmitter::Play);
    t.Method("Stop", &UIFmodEmitter::Stop);
}

static const Registered<UIFmodEmitter> registered;

}

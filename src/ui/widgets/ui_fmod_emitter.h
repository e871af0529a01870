#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"

#include <memory>
#include <string>

namespace Draxen
{

namespace Audio
{
class EventInstanceProxy;
}

/// Plays a sound when its object is enabled, disabled, pressed, released or clicked.
class UIFmodEmitter : public Component, public IPointerDown, public IPointerUp, public IPointerClick
{
public:
    enum class TriggerType : int { none, enable, disable, beginDrag, drag, endDrag, down, up, click };

    TriggerType trigger = TriggerType::click;  // drags play nothing
    std::string Event = "event:/UI/ui_button_confirm";

    bool Playable(TriggerType cause) const;
    bool SelectableDisabled() const;
    void Play();
    void Stop();  // a one-shot sound plays on to its end

    void OnPointerDown(PointerEvent&) override { OnPointer(TriggerType::down); }
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override { OnPointer(TriggerType::click); }

    static void Describe(TypeBuilder<UIFmodEmitter>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { Playable(TriggerType::disable) ? Play() : Stop(); }
    void OnDestroy() override { Stop(); }  // scripts may play it while it is hidden

private:
    void OnPointer(TriggerType cause);
    bool IsOneShot() const;
    void Release();

    std::shared_ptr<Audio::EventInstanceProxy> instance;
    Ref<Selectable> selectable;
};

}

#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/ui_component.h"
#include "ui/framework/i_clear.h"

#include <map>

namespace Draxen
{

/// Lets fingers slide over buttons as over the keys of a piano.
class SlidePlay : public UiComponent, public IPointerDown, public IBeginDrag, public IDrag, public IEndDrag, public IPointerUp
{
public:
    void OnPointerDown(PointerEvent& event) override { OnDrag(event); }
    void OnBeginDrag(PointerEvent&) override {}  // or hiding this wouldn't end the drag
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;  // also of a press that a key took itself
    void OnPointerUp(PointerEvent& event) override { OnEndDrag(event); }

    static void Describe(TypeBuilder<SlidePlay>& t);

private:
    Ref<GameObject> ButtonUnder(const PointerEvent& event);
    void MoveFocus(int finger, const Ref<GameObject>& button);

    std::map<int, Ref<GameObject>> currentFocus;  // by finger
    std::vector<PointerHit> hits;
};

/// Reports the places of a gesture, and at its end the whole way, in pixels.
class UISlidable : public UiComponent,
                   public IPointerDown,
                   public IPointerUp,
                   public IBeginDrag,
                   public IDrag,
                   public IDrop,
                   public IClear
{
public:
    Callback<void(Vector2)> actionSlide, actionDrag, actionBeginDrag, actionDrop, actionPress;

    void OnPointerDown(PointerEvent& event) override { actionPress(event.position); }
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override { actionBeginDrag(event.position); }
    void OnDrag(PointerEvent& event) override { actionDrag(event.position); }
    void OnDrop(PointerEvent& event) override { actionDrop(event.position); }
    void OnClear() override { actionSlide = actionDrag = actionBeginDrag = actionDrop = actionPress = {}; }

    static void Describe(TypeBuilder<UISlidable>& t);
};

}

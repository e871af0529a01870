/*
 * Passes finger movements on to buttons and callbacks. SlidePlay looks up the button under a
 * finger, remembers it by pointer id and sends made-up pointer events as the finger moves from one
 * button to the next. UISlidable hands positions to its callbacks.
 */
#include "ui/effects/gestures/slides.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/events/event_system.h"
#include "ui/framework/ui_manager.h"
#include "ui/widgets/ui_button.h"

namespace Draxen
{

template <class Handler>
static void Tell(const Ref<GameObject>& button)
{
    EventSystem::Send<Handler>(button.Get(), *Make<PointerEvent>());
}

Ref<GameObject> SlidePlay::ButtonUnder(const PointerEvent& event)
{
    AppFacade::uiManager->RaycastAll(event, hits);
    for (const PointerHit& hit : hits) {
        if (const Ref<UIButton> button = hit.gameObject->InParents<UIButton>()) return &button->gameObject();
    }
    return nullptr;
}

void SlidePlay::OnDrag(PointerEvent& event)
{
    const Ref<GameObject> button = ButtonUnder(event);
    // Finding no button changes nothing, so a finger in the gap between two keys still holds the
    // last one.
    if (button && button != currentFocus[event.pointerId]) MoveFocus(event.pointerId, button);
}

void SlidePlay::OnEndDrag(PointerEvent& event)
{
    MoveFocus(event.pointerId, nullptr);
    // Erased after MoveFocus, which would create the entry again. A second call for the same
    // finger finds no focus and tells nobody.
    currentFocus.erase(event.pointerId);
}

void SlidePlay::MoveFocus(int finger, const Ref<GameObject>& button)
{
    const auto isHeld = [this](const Ref<GameObject>& key) {
        return std::ranges::any_of(currentFocus, [&](const auto& focus) { return focus.second == key; });
    };
    // Emptied before isHeld is asked, so this finger doesn't count itself. It also makes null
    // count as held, which keeps events from being sent to no button.
    const Ref<GameObject> left = std::exchange(currentFocus[finger], nullptr);
    if (!isHeld(left)) Tell<IPointerUp>(left), Tell<IPointerExit>(left);
    const auto focus = currentFocus.find(finger);
    if (focus == currentFocus.end()) return;  // that release has hidden this, which ends the slide
    // A key shared by two fingers is pressed by the first to arrive and released by the last to
    // leave.
    const bool wasHeld = isHeld(button);
    focus->second = button;
    if (!wasHeld) Tell<IPointerEnter>(button), Tell<IPointerDown>(button);
}

void UISlidable::OnPointerUp(PointerEvent& event)
{
    // A press at (100, 50) released at (160, 50) reports (60, 0).
    if (IsActive()) actionSlide(event.position - event.pressPosition);
}

void SlidePlay::Describe(TypeBuilder<SlidePlay>& t)
{
    t.Name("SlidePlay").Base<UiComponent>();
}

void UISlidable::Describe(TypeBuilder<UISlidable>& t)
{
    t.Name("UISlidable").Base<UiComponent>();
    t.Field<Access::Write>("actionSlide", &UISlidable::actionSlide);
    t.Field<Access::Write>("actionDrag", &UISlidable::actionDrag);
    t.Field<Access::Write>("actionBeginDrag", &UISlidable::actionBeginDrag);
    t.Field<Access::Write>("actionDrop", &UISlidable::actionDrop);
    t.Field<Access::Write>("actionPress", &UISlidable::actionPress);
}

static const Registered<SlidePlay, UISlidable> registered;

}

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
static void Tell(const Ref<GameObject>& button, int finger)
{
    const auto event = Make<PointerEvent>();
    event->pointerId = finger;
    EventSystem::Send<Handler>(button.Get(), *event);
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
    Ref<GameObject>& focus = currentFocus[event.pointerId];
    if (!button || button == focus) return;
    LeaveFocus(event.pointerId);
    focus = button;
    Tell<IPointerEnter>(button, event.pointerId);
    Tell<IPointerDown>(button, event.pointerId);
}

void SlidePlay::LeaveFocus(int finger)
{
    const Ref<GameObject> button = std::exchange(currentFocus[finger], nullptr);
    Tell<IPointerUp>(button, finger);
    Tell<IPointerExit>(button, finger);
}

void UISlidable::OnPointerUp(PointerEvent& event)
{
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

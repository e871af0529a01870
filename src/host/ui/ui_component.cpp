/*
 * Gives the object of an interface component its rectangle and passes notifications on to the
 * components around and below it.
 */
#include "host/ui/ui_component.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

void UiComponent::OnAttached()
{
    // `rectTransform()` casts without a check and relies on this.
    gameObject().AddComponent<RectTransform>();
}

// `hook` must be one that only `UiComponent`s have, as whatever is visited is cast to that type
// unchecked.
void UiComponent::NotifyBelow(uint64_t hook, void (UiComponent::*notification)()) const
{
    transform().MarkTreeChanged();
    gameObject().Visit(false, [&](GameObject& object) {
        object.VisitHooked(hook, [&](Component& component) {
            if (&component != this) Log::Guard([&] { (static_cast<UiComponent&>(component).*notification)(); });
        });
    });
}

void UiComponent::Describe(TypeBuilder<UiComponent>& t)
{
    t.Name("Host.Events.UiComponent").Base<Component>();
    t.Method("IsActive", &UiComponent::IsActive);
}

static const Registered<UiComponent> registered;

}

#include "host/ui/ui_component.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

void UiComponent::OnAttached()
{
    gameObject().AddComponent<RectTransform>();
}

void UiComponent::Describe(TypeBuilder<UiComponent>& t)
{
    t.Name("Host.Events.UiComponent").Base<Component>();
    t.Method("IsActive", &UiComponent::IsActive);
}

static const Registered<UiComponent> registered;

}

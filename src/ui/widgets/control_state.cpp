#include "ui/widgets/control_state.h"

#include "core/engine/game_object_ex.h"
#include "host/ui/controls/selectable.h"
#include "host/ui/events/event_system.h"
#include "ui/effects/game_object_gray_state.h"

namespace Draxen
{

void SetControlState(Selectable& control, bool interactable)
{
    control.SetInteractable(interactable);
    ComponentEx::GetOrAddComponent<GameObjectGrayState>(control)->SetGray(!interactable);
}

void ReleaseLostPress(Selectable& control, Held<PointerEvent> event)
{
    if (event && control.interactable()) EventSystem::Send<IPointerUp>(&control.gameObject(), *event);
}

}

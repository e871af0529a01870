#include "ui/widgets/control_state.h"

#include "host/ui/event_system.h"
#include "host/ui/selectable.h"
#include "ui/effects/game_object_gray_state.h"

namespace Draxen
{

void SetControlState(Selectable& control, bool interactable)
{
    control.SetInteractable(interactable);
    Ref<GameObjectGrayState> gray = control.gameObject().GetComponent<GameObjectGrayState>();
    if (!gray) gray = control.gameObject().AddComponent<GameObjectGrayState>();
    gray->SetGray(!interactable);
}

void ReleaseLostPress(Selectable& control, Held<PointerEvent> event)
{
    if (event && control.interactable()) EventSystem::Send<IPointerUp>(&control.gameObject(), *event);
}

}

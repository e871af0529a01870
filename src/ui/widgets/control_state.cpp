/*
 * Sets the control's state, then passes the opposite to its `GameObjectGrayState`, which is added
 * if there is none.
 */
#include "ui/widgets/control_state.h"

#include "core/engine/game_object_ex.h"
#include "host/ui/controls/selectable.h"
#include "ui/effects/game_object_gray_state.h"

namespace Draxen
{

void SetControlState(Selectable& control, bool interactable)
{
    control.SetInteractable(interactable);
    ComponentEx::GetOrAddComponent<GameObjectGrayState>(control)->SetGray(!interactable);
}

}

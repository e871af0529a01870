#pragma once

#include "core/names.h"

namespace Draxen
{

/// Makes a control usable or not, and grey while it is not.
void SetControlState(Selectable& control, bool interactable);

/// Ends a press whose release was lost while the application had no focus.
void ReleaseLostPress(Selectable& control, Held<PointerEvent> event);

}

#pragma once

#include "core/names.h"

namespace Draxen
{

/// Makes a control usable or not, and grey while it is not.
void SetControlState(Selectable& control, bool interactable);

}

#pragma once

#include "app/app_facade.h"
#include "ui/framework/input_manager.h"

namespace Draxen::GUIs
{

/// Marks a control to which the movement stick never passes presses on.
class IIgnoreRaycastFilter
{
public:
    virtual ~IIgnoreRaycastFilter() = default;
};

/// Whether a finger has left the screen, even without an event. The mouse's buttons have negative ids and are never lost.
inline bool IsFingerLost(int pointerId)
{
    return pointerId >= 0 && !AppFacade::inputManager->CheckMobilePressing(pointerId);
}

}

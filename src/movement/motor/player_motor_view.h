#pragma once

#include "movement/motor/motor_view.h"

namespace Draxen::Game
{

/// Moves the main player by the stick as well.
class PlayerMotorView : public MotorView
{
public:
    void ResetDivingEndPos() {}  // TODO(movement/motor): forget where the dive was to end
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// A light on a panel that follows the tilt of the device.
class GyroLight : public Component
{
public:
    bool showHalos = false;  // TODO(ui/effects): show them

    static void Describe(TypeBuilder<GyroLight>& t);
};

}

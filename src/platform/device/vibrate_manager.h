#pragma once

#include "app/base_manager.h"

namespace Draxen::Vibrate
{

/// Plays haptic patterns.
class VibrateManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<VibrateManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Measures how long the scripts' timers take.
class TimerProfilerManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TimerProfilerManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Collects the game's own profiling samples.
class GameProfilerManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<GameProfilerManager>& t);
};

}

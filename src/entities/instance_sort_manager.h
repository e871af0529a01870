#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Sorts the entities by their distance to the player, for everyone who serves the nearest first.
class InstanceSortManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<InstanceSortManager>& t);
};

}

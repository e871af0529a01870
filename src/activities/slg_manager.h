#pragma once

#include "app/base_manager.h"

namespace Draxen::Slg
{

/// Shows the grid map of the strategy game.
class SlgManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<SlgManager>& t);
};

}

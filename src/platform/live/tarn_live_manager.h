#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Watches live streams inside the game.
class TarnLiveManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TarnLiveManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Plays videos inside the game.
class TarnVideoManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TarnVideoManager>& t);
};

}

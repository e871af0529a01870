#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Shows web pages inside the game.
class UniWebManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<UniWebManager>& t);
};

}

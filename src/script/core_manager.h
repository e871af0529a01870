#pragma once

#include "app/base_manager.h"

namespace Draxen::Core
{

/// Runs the native game logic.
class CoreManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<CoreManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Finds paths on the ground.
class NavManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<NavManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Calls back once or in a loop, to the millisecond.
class TickManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TickManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Lets players sing along to a performance.
class SingerManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<SingerManager>& t);
};

}

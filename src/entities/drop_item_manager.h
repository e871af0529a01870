#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Lets dropped items fly, lie and be picked up.
class DropItemManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<DropItemManager>& t);
};

}

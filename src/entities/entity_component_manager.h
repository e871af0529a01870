#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the components of entities.
class EntityComponentManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<EntityComponentManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Chooses the level of detail of entities.
class EntityLodManager : public DZ::Core::BaseManager
{
public:
    void LoadLodSettings() {}

    static void Describe(TypeBuilder<EntityLodManager>& t);
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Sorts the entities by their distance to the player, for everyone who serves the nearest first.
class InstanceSortManager : public DZ::Core::BaseManager
{
public:
    // TODO(entities/managers): sort the registered models
    void RegistSortData(int instanceId, Transform* root) {}
    void UnregistSortData(int instanceId) {}
    void SetMainPlayerInstanceId(int instanceId) {}

    static void Describe(TypeBuilder<InstanceSortManager>& t);
};

}

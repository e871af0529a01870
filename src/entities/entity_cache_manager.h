#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Pools entity templates and their instances.
class EntityCacheManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<EntityCacheManager>& t);
};

}

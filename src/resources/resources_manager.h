#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads every asset of the client.
class ResourcesManager : public DZ::Core::BaseMonoManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<ResourcesManager>& t);
};

}

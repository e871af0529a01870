#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Gives hair and cloth physics to the nearest characters.
class DynamicPhysicManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<DynamicPhysicManager>& t);
};

}

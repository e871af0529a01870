#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Keeps the cascades of the main light's shadow.
class CascadeShadowManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<CascadeShadowManager>& t);
};

}

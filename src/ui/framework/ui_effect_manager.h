#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Plays effects inside the interface.
class UIEffectManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<UIEffectManager>& t);
};

}

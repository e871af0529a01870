#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Plays effects over the whole screen.
class ScreenEffectManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<ScreenEffectManager>& t);
};

}

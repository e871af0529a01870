#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Creates, updates and ends visual effects.
class EffectManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<EffectManager>& t);
};

}

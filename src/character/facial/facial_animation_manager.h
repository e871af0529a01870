#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the facial animations.
class FacialAnimationManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<FacialAnimationManager>& t);
};

}

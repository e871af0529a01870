#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Plays footsteps by ground and shoe.
class FootstepsManager : public DZ::Core::BaseManager
{
public:
    void StopFootStep(bool force) {}

    static void Describe(TypeBuilder<FootstepsManager>& t);
};

}

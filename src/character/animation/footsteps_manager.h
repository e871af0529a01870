#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Plays footsteps by ground and shoe.
class FootstepsManager : public DZ::Core::BaseManager
{
public:
    void StopFootStep(bool force) {}  // TODO(character/animation): stop the steps that sound

    static void Describe(TypeBuilder<FootstepsManager>& t);
};

}

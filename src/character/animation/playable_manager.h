#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the animators of characters.
class PlayableManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<PlayableManager>& t);
};

}

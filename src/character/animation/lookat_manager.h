#pragma once

#include "app/base_manager.h"
#include "character/animation/ik/ilookat_view.h"

namespace Draxen::Manager
{

/// Lets characters look at things.
class LookatManager : public DZ::Core::BaseManager
{
public:
    Ref<IK::ILookatView> CreateLookatView(Game::ModelView* modelView) { return nullptr; }  // TODO(character/animation): make one

    static void Describe(TypeBuilder<LookatManager>& t);
};

}

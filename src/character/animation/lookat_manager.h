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
    void SetLookatEyeballRandomEnable(Game::ModelView* modelView, bool enable) {
    }  // TODO(character/animation): let the eyes wander

    void LoadConfig(Game::ModelView* modelView, std::string_view name) {}  // TODO(character/animation): load its look-at data
    // TODO(character/animation): turn it towards the point
    void SetModelViewLookAtPos(Game::ModelView* modelView, Vector3 targetPos, float speed) {}

    static void Describe(TypeBuilder<LookatManager>& t);
};

}

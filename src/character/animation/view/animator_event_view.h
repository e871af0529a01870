#pragma once

#include "app/base_manager.h"

namespace Draxen::Game
{

/// Receives the animation events of one model.
class AnimatorEventView : public DZ::Core::DZBehaviour
{
public:
    void SetEntityId(uint32_t id) { entityId = id; }
    void OnDestroyView() { entityId = 0; }  // TODO(character/animation): forget the model view

    uint32_t entityId = 0;
    bool enablePlayAudio = true;
};

}

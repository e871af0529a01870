#pragma once

#include "app/base_manager.h"

namespace Draxen::Game
{

/// Moves its object along a path.
class TweenPathView : public DZ::Core::DZBehaviour
{
public:
    // TODO(world/props): follow the path, and sound on the way
    void OnChangeTimeId(int timeId) {}
    void ChangeCutsceneVisible(bool visible) {}
    void PlayWhaleAudio(std::string_view audio, float repeatInterval) {}
};

}

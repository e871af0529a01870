#pragma once

#include "app/base_manager.h"

namespace Draxen::AnimationInstancing
{

/// Draws crowds with instanced animations.
class AnimInstancingMgr : public DZ::Core::BaseManager
{
public:
    void OnSceneUnLoaded() {}  // TODO(character/instancing): forget what the crowds of the scene shared

    static void Describe(TypeBuilder<AnimInstancingMgr>& t);
};

}

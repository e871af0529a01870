#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Keeps the feet of a biped on the ground.
class GrounderView : public Shared
{
public:
    // TODO(character/animation): ground the feet
    void CommonUpdate() {}
    void CommonLateUpdate() {}
    void Initiate(Transform* skeletonRoot, AnimatorView* animatorView, int physiqueId) {}
    bool IsIKEnable() const { return false; }
    void DestroyView() {}  // it can be initiated again
};

}

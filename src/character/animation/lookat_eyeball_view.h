#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Moves a character's eyes.
class LookatEyeballView : public Shared
{
public:
    // TODO(character/animation): bind and turn the eyeballs
    void ForceSetEyeBallTransformBySkeleton(SkeletonView* skeletonView, Transform* root, Transform* lookRoot) {}
    void UpdateEyeBallBnImmediate() {}
};

}

#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Plays material animations on the bones of one model.
class EffectView : public Shared
{
public:
    // TODO(effects/manager): add and remove the materials and their clips
    explicit EffectView(SkeletonView* skeletonView) {}
};

}

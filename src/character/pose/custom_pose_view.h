#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Lets the player pose one model.
class CustomPoseView : public Shared
{
public:
    // TODO(character/pose): find and pose the bones
    explicit CustomPoseView(ModelView* modelView) {}
    void OnSkeletonChange() {}
};

}

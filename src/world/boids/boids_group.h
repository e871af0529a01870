#pragma once

#include "app/base_manager.h"
#include "host/object/values.h"

namespace Draxen::Boids
{

/// A flock of birds or fish.
class BoidsGroup : public DZ::Core::DZBehaviour
{
public:
    Bounds GetBoidsBounds() const { return {}; }  // TODO(world/boids): move the flock, and keep the box around it

    Vector3 boidsPosition;
    float cullDistance = 0;
    bool active = true, needBounds = false;
};

}

#pragma once

#include "app/base_manager.h"
#include "host/object/values.h"

namespace Draxen::Boids
{

enum class BoidsShape : int { Normal, Trace };

/// A flock of birds or fish.
class BoidsGroup : public DZ::Core::DZBehaviour
{
public:
    Bounds GetBoidsBounds() const { return {}; }  // TODO(world/boids): move the flock, and keep the box around it

    BoidsShape shape = BoidsShape::Normal;
    Vector3 boidsPosition;
    float cullDistance = 0;
    bool active = true, needBounds = false;
};

}

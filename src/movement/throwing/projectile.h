#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

namespace Draxen::PhysicThrowable
{

/// A ballistic flight that ends exactly on its destination.
class Projectile
{
public:
    /// Where that speed can't reach the destination's height, the flight takes one second instead.
    static Projectile WithVerticalSpeed(Vector3 start, Vector3 destination, float verticalSpeed);
    static Projectile WithTime(Vector3 start, Vector3 destination, float seconds);

    bool Update(float deltaTime);  // false once it has arrived before

    Vector3 GetPosition() const { return position; }
    bool DestinationReached() const { return reached; }
    float TotalTimeToReachDestination() const { return duration; }

private:
    Projectile(Vector3 start, Vector3 destination, float duration, float verticalSpeed);

    Vector3 position, velocity, destination;
    float duration, time = 0;
    bool launched = false, reached = false;
};

}

/*
 * Computes a throw under gravity in closed form and then steps it. Both factories settle the
 * flight time and the vertical speed, and the constructor derives a constant horizontal speed from
 * them. `Update` counts time and puts the projectile on its destination when the time is up,
 * whatever the steps have summed to.
 */
#include "movement/throwing/projectile.h"

namespace Draxen::PhysicThrowable
{

static constexpr Vector3 GRAVITY{0, -9.8f, 0};
static constexpr float DEFAULT_FLIGHT_TIME = 1;

Projectile::Projectile(Vector3 start, Vector3 destination, float duration, float verticalSpeed)
    : position(start), destination(destination), duration(duration)
{
    const Vector2 way = (destination - start).XZ();
    const Vector2 horizontal = way.Length() > 1e-5f && duration > 0 ? way / duration : Vector2::Zero;
    velocity = {horizontal.x, verticalSpeed, horizontal.y};
}

Projectile Projectile::WithVerticalSpeed(Vector3 start, Vector3 destination, float verticalSpeed)
{
    const float discriminant = verticalSpeed * verticalSpeed + 2 * GRAVITY.y * (destination.y - start.y);
    if (discriminant >= 0) {
        // The later of the two crossings of the destination's height: thrown at 4.9 to the same
        // height, it lands after 1 s. A negative time means that the height was crossed before the
        // start.
        const float landing = (-verticalSpeed - std::sqrt(discriminant)) / GRAVITY.y;
        if (landing >= 0) return {start, destination, landing, verticalSpeed};
    }
    return WithTime(start, destination, DEFAULT_FLIGHT_TIME);
}

Projectile Projectile::WithTime(Vector3 start, Vector3 destination, float seconds)
{
    return {start, destination, seconds, (destination.y - start.y - 0.5f * GRAVITY.y * seconds * seconds) / seconds};
}

bool Projectile::Update(float deltaTime)
{
    if (reached) return false;
    const Vector3 gravity = launched ? GRAVITY : Vector3::Zero;  // it acts from the second step on
    launched = true;
    position += velocity * deltaTime + gravity * (0.5f * deltaTime * deltaTime);
    velocity += gravity * deltaTime;
    time += deltaTime;
    reached = time >= duration;
    if (reached) position = destination;
    return true;
}

}

#pragma once

#include "core/names.h"
#include "host/physics/collision_scene.h"

#include <initializer_list>

// What the ground checks and the flight checks share. Triggers never block a move.

namespace Draxen::Utility
{

/// Casts parallel rays in the order of their origins, until one hits.
inline bool FirstHit(std::initializer_list<Vector3> origins, Vector3 direction, float length, uint32_t layers, RayHit& hit)
{
    if (direction.Normalized() == Vector3::Zero) return false;
    for (const Vector3 origin : origins)
        if (CollisionScene::CastRay(Ray(origin, direction), hit, length, layers, TriggerRule::Ignore)) return true;
    return false;
}

inline Vector3 RightOf(Vector3 direction)
{
    return Vector3::Cross(Vector3::Up, direction).Normalized();
}

inline Vector3 Raised(Vector3 point, float height)
{
    return {point.x, point.y + height, point.z};
}

inline float CosineBetween(Vector3 a, Vector3 b)
{
    return std::cos(Vector3::Angle(a, b) * Mathx::DegreesToRadians);
}

}

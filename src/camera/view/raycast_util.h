#pragma once

#include "core/names.h"
#include "host/physics/ray_hit.h"

namespace Draxen::Game
{

/// The casts of the camera. Those without a direction hit nothing.
class RaycastUtil
{
public:
    static bool Raycast(Vector3 origin, Vector3 direction, RayHit& hitInfo, float maxDistance, int layerMask);
    static bool Linecast(Vector3 from, Vector3 to, RayHit& hitInfo, int layerMask);
    /// A sphere doesn't meet a collider that it starts in, so a ray is tried as well.
    static bool SphereCast(Vector3 origin, float radius, Vector3 direction, RayHit& hitInfo, float maxDistance, int layerMask);
};

}

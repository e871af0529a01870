#pragma once

#include "entities/names.h"
#include "host/object/vectors.h"

namespace Draxen::Utility
{

/// Checks whether one can move.
struct MoveUtil {
    // The height that one climbs, in world units and in hundredths of them.
    static inline float actorRayHeight = 0.5f;
    static inline int actorRayHeightCm = 50;

    static bool CheckDownRayCast(Entites::MovableEntity* entity, Vector3 pos, RayHit& hit, float rayLength);
};

}

#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::Weather
{

/// A box that is turned about its centre.
struct OrientedBounds {
    Bounds bounds;
    Quaternion rotation;

    OrientedBounds() = default;
    OrientedBounds(Vector3 pos, Quaternion rot, Vector3 size) : bounds(Bounds::Of(pos, size)), rotation(rot) {}

    Vector3 RandomPoint() const;

    static void Describe(TypeBuilder<OrientedBounds>& t);
};

}

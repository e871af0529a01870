#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <vector>

namespace Draxen
{

/// A way through the air or the water, in world units, and how far along it someone is.
struct SpaceNavPath {
    Vector3 des;
    std::vector<Vector3> spaceNavPath;
    int pathIndex = 0;
    bool inited = false;  // holds a way

    bool isInited() const { return inited; }
    bool isSameDes(Vector3 point) const;  // to the hundredth
    void Reset();                         // `des` stays
    void ResetIndex() { pathIndex = 0; }
    void AddPathNode(Vector3 point);
    Vector3 GetNextPathPos(Vector3 otherwise) const;
    bool MoveNextIndex();  // true once it has passed the last point
};

}

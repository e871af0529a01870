#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

#include <span>
#include <vector>

namespace host
{

class NavLink;

enum class NavPathStatus : int { Complete, Partial, Invalid };

/// Where a way leaves the mesh to cross a link.
struct NavCrossing {
    Ref<NavLink> link;
    size_t corner = 0;             // the one behind it
    Vector3 startPoint, endPoint;  // of the link, as it is crossed
};

/// A way on the mesh. Callers keep one for all their searches, which spares its memory.
class NavPath : public Shared
{
public:
    NavPathStatus status = NavPathStatus::Invalid;
    std::vector<Vector3> corners;  // from start to end
    std::vector<NavCrossing> crossings;

    int CopyCorners(std::span<Vector3> to) const;  // returns how many
    float Length(size_t fromCorner = 0) const;
    void PassCorner();  // the way goes on from the next one
    void Clear();

    static void Describe(TypeBuilder<NavPath>& t);
};

}

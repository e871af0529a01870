/*
 * Measures and shortens a path, and keeps its crossings, which refer to corners by index, in step
 * with them.
 */
#include "host/navigation/nav_path.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

int NavPath::CopyCorners(std::span<Vector3> to) const
{
    const size_t count = std::min(to.size(), corners.size());
    std::copy_n(corners.begin(), count, to.begin());
    return static_cast<int>(count);
}

float NavPath::Length(size_t fromCorner) const
{
    float length = 0;
    // With fewer than two corners from there on, the length is 0.
    for (size_t i = fromCorner + 1; i < corners.size(); ++i) length += Vector3::Distance(corners[i - 1], corners[i]);
    return length;
}

void NavPath::PassCorner()
{
    // Needs at least one corner. A crossing at corner 2 moves to 1; one at 1 becomes 0 and is
    // dropped, as its link lies behind.
    corners.erase(corners.begin());
    for (NavCrossing& crossing : crossings) --crossing.corner;
    std::erase_if(crossings, [](const NavCrossing& crossing) { return crossing.corner == 0; });
}

void NavPath::Clear()
{
    status = NavPathStatus::Invalid;
    corners.clear();
    crossings.clear();
}

void NavPath::Describe(TypeBuilder<NavPath>& t)
{
    t.Name("Host.NavPath").Base<Shared>();
    t.Constructor<>();
    t.Field<Access::Read>("status", &NavPath::status);
    t.Field<Access::Read>("corners", &NavPath::corners);
    t.Method("ClearCorners", &NavPath::Clear);
}

static const Registered<NavPath> registered;

}

#include "host/navigation/nav_link.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

namespace
{

std::vector<NavLink*>& Enabled()
{
    static std::vector<NavLink*>& links = *new std::vector<NavLink*>;
    return links;
}

}

void NavLink::OnEnable()
{
    Enabled().push_back(this);
}

void NavLink::OnDisable()
{
    std::erase(Enabled(), this);
}

bool NavLink::FindPath(Vector3 from, Vector3 to, int areas, NavPath& path)
{
    static bool isSearching = false;  // the ways to and from a link use no other
    if (isSearching || Enabled().empty()) return false;
    isSearching = true;

    NavPath before, after;
    float shortest = Mathx::Infinity;
    const auto attempt = [&](NavLink& link, Vector3 start, Vector3 end) {
        if (!NavWorld::FindPath(from, start, areas, before) || before.status != NavPathStatus::Complete) return;
        if (!NavWorld::FindPath(end, to, areas, after) || after.status != NavPathStatus::Complete) return;
        const float across = link.costModifier > 0 ? static_cast<float>(link.costModifier) : Vector3::Distance(start, end);
        const float length = before.Length() + across + after.Length();
        if (length >= shortest) return;
        shortest = length;
        path.status = NavPathStatus::Complete;
        path.corners = before.corners;
        path.corners.insert(path.corners.end(), after.corners.begin(), after.corners.end());
        path.link = &link;
        path.linkCorner = static_cast<int>(before.corners.size()) - 1;
    };
    for (NavLink* link : Enabled()) {
        if (!link->activated) continue;
        attempt(*link, link->startPoint, link->endPoint);
        if (link->bidirectional) attempt(*link, link->endPoint, link->startPoint);
    }
    isSearching = false;
    return shortest < Mathx::Infinity;
}

void NavLink::Describe(TypeBuilder<NavLink>& t)
{
    t.Name("Host.NavLink").Base<Component>();
    t.Saved("startPoint", &NavLink::startPoint);
    t.Saved("endPoint", &NavLink::endPoint);
    t.Saved("bidirectional", &NavLink::bidirectional);
    t.Saved("activated", &NavLink::activated);
    t.Saved("autoUpdate", &NavLink::autoUpdate);
    t.Saved("costModifier", &NavLink::costModifier);
}

static const Registered<NavLink> registered;

}

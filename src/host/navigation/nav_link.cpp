/*
 * Finds the shortest way between two points when links may be crossed, by Dijkstra's method: each
 * step is a link in one direction, and the distances between steps are paths on the mesh that
 * NavWorld finds. Enabled links keep themselves in one shared list, from which FindPath makes its
 * steps anew for each call. When the goal is settled, Join follows the chain of steps back and
 * puts the corners and crossings together.
 */
#include "host/navigation/nav_link.h"

#include "host/navigation/nav_path.h"
#include "host/navigation/nav_world.h"
#include "host/object/describe.h"

namespace host
{

namespace
{

std::vector<NavLink*>& EnabledLinks()
{
    // Allocated and never freed, so that links which are disabled while the program ends still
    // find the list.
    static std::vector<NavLink*>& links = *new std::vector<NavLink*>;
    return links;
}

constexpr size_t NoStep = ~size_t(0);

/// A link in the direction in which it is crossed, and the shortest way over it that was found so far.
struct Step {
    NavLink* link = nullptr;
    Vector3 start, end;
    float cost = 1;
    float length = Mathx::Infinity;
    // NoStep here means that it is entered straight from where the search begins.
    size_t before = NoStep;  // the step that leads to it
    bool isReached = false;  // there is no shorter one
};

void AddLinks(std::vector<Step>& steps)
{
    constexpr float Reach = 1;  // that far its ends may lie beside the mesh
    for (NavLink* link : EnabledLinks()) {
        NavHit start, end;
        if (!link->activated || !NavWorld::FindNearest(link->startPoint, Reach, start) ||
            !NavWorld::FindNearest(link->endPoint, Reach, end))
            continue;
        // A modifier of 0 or below counts as 1. With 3, a link of length 2 costs 6.
        const float cost = link->costModifier > 0 ? static_cast<float>(link->costModifier) : 1;
        steps.push_back({.link = link, .start = start.position, .end = end.position, .cost = cost});
        if (link->bidirectional) steps.push_back({.link = link, .start = end.position, .end = start.position, .cost = cost});
    }
}

/// The path over the steps that lead to the first one of the list.
void Join(const std::vector<Step>& steps, Vector3 from, NavPath& path)
{
    std::vector<size_t> order;
    // The chain runs backwards from the goal, so it is taken from the back: if 0 follows 3 and 3
    // follows 1, order holds 0, 3, 1 and is walked as 1, 3, 0.
    for (size_t i = 0; i != NoStep; i = steps[i].before) order.push_back(i);
    path.Clear();
    path.status = NavPathStatus::Complete;
    NavPath way;
    for (; !order.empty(); order.pop_back()) {
        const Step& step = steps[order.back()];
        NavWorld::FindPathOnMesh(from, step.start, way);
        path.corners.insert(path.corners.end(), way.corners.begin(), way.corners.end());
        if (step.link) path.crossings.push_back({step.link, path.corners.size(), step.start, step.end});
        from = step.end;
    }
}

}

void NavLink::OnEnable()
{
    EnabledLinks().push_back(this);
}

void NavLink::OnDisable()
{
    std::erase(EnabledLinks(), this);
}

bool NavLink::FindPath(Vector3 from, Vector3 to, NavPath& path)
{
    if (EnabledLinks().empty()) return false;
    std::vector<Step> steps{{.start = to, .end = to}};  // the path's end goes first
    AddLinks(steps);

    NavPath way;
    size_t at = NoStep;
    Vector3 place = from;
    float length = 0;
    while (!steps[0].isReached) {
        for (Step& next : steps) {
            const float across = Vector3::Distance(next.start, next.end) * next.cost;
            // The straight distance is a cheap estimate: if even that doesn't beat the known
            // length, the costly path search is spared.
            if (next.isReached || length + Vector3::Distance(place, next.start) + across >= next.length) continue;
            if (!NavWorld::FindPathOnMesh(place, next.start, way)) continue;
            const float whole = length + way.Length() + across;
            if (whole < next.length) next.length = whole, next.before = at;
        }
        at = NoStep;
        for (size_t i = 0; i < steps.size(); ++i) {
            const float shortest = at == NoStep ? Mathx::Infinity : steps[at].length;
            if (!steps[i].isReached && steps[i].length < shortest) at = i;
        }
        // What is left has no finite length, so the goal can't be reached; `path` is still
        // untouched.
        if (at == NoStep) return false;
        steps[at].isReached = true;
        place = steps[at].end;
        length = steps[at].length;
    }
    Join(steps, from, path);
    return true;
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

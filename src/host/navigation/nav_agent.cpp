/*
 * Moves agents along their paths over the navigation mesh. Enabled agents stand in one shared
 * list, and a frame hook advances each of them once per call. A new path replaces the old one
 * together with the mesh's change count; when that count moves on or a link is lost, the next
 * advance searches again before it walks. Corner 0 of a path is kept at the agent's own position,
 * so corner 1 is where it heads.
 */
#include "host/navigation/nav_agent.h"

#include "host/navigation/nav_link.h"
#include "host/navigation/nav_world.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace host
{

namespace
{

std::vector<NavAgent*>& Enabled()
{
    // The list is made at first use and is never destroyed, so it can still be used while other
    // statics are being torn down.
    static std::vector<NavAgent*>& agents = *new std::vector<NavAgent*>;
    return agents;
}

}

const int NavAgent::hook = FrameLoop::AddHook(FramePoint::BeforeUpdate, -10, &NavAgent::AdvanceAll);

Vector3 NavAgent::Origin() const
{
    return transform().position();
}

void NavAgent::OnEnable()
{
    // The position must be set first, as the search for the mesh starts from it. Without a mesh in
    // reach the agent stays where its object is.
    position = Origin();
    GoToMesh();
    destination_ = position;
    Enabled().push_back(this);
}

void NavAgent::GoToMesh()
{
    constexpr float Reach = 2;  // callers place the object up to 1.2 beside the mesh's height
    NavHit hit;
    if (!NavWorld::FindNearest(position, Reach, hit)) return;
    // The position jumps at once, but the level part of the jump is kept as a debt of time: 0.3 by
    // 0.4 beside the mesh makes 0.5, which Advance takes off the next ways.
    wayToMesh = (hit.position - position).XZ().Length();
    position = hit.position;
}

void NavAgent::StartAt(Vector3 place)
{
    wayToMesh = (place - Origin()).XZ().Length();
    position = place;
}

void NavAgent::OnDisable()
{
    ClearPath();
    std::erase(Enabled(), this);
}

// ---- paths

void NavAgent::SetDestination(Vector3 destination)
{
    NavPath path;
    ComputePath(destination, path);
    SetPath(path);
    // SetPath has put the path's last corner here, so the wish is written after it. It also stays
    // when no path was found.
    destination_ = destination;
}

bool NavAgent::ComputePath(Vector3 target, NavPath& path) const
{
    return NavWorld::FindPath(nextPosition(), target, path);
}

bool NavAgent::SetPath(const NavPath& path)
{
    // This comes before the test, so a refused path leaves the agent with none.
    ClearPath();
    if (!IsActiveAndEnabled() || path.status == NavPathStatus::Invalid) return false;
    path_ = path;
    meshChanges = NavWorld::changes();
    destination_ = path.corners.back();
    return true;
}

void NavAgent::ClearPath()
{
    path_.Clear();
    velocity_ = {};
    isOnLink = false;
}

// ---- walking

void NavAgent::AdvanceAll()
{
    constexpr float Longest = 0.2f;  // so that an agent turns no corner long before the player who follows it
    // The loop walks the shared list itself: no agent may be enabled or disabled while it runs.
    for (NavAgent* agent : Enabled()) agent->Advance(std::min(Time::deltaTime, Longest));
}

/// To the goal, or as near to it as the mesh now goes.
void NavAgent::FindAnotherWay()
{
    // SetDestination overwrites the member. The goal is put back at the end, so that after a
    // detour to the nearest point the next change of the mesh leads to a search for the real goal
    // again.
    const Vector3 goal = destination_;
    NavHit end;
    GoToMesh();
    SetDestination(NavWorld::FindNearest(goal, Vector3::Distance(goal, position), end) ? end.position : goal);
    destination_ = goal;
}

void NavAgent::Advance(float seconds)
{
    // A changed mesh has to wait while the next corner lies across a link, since the agent may be
    // between two pieces of mesh there. A lost link doesn't wait.
    if (HasLostLink() || (hasPath() && !LeadsOverLink() && meshChanges != NavWorld::changes())) FindAnotherWay();

    constexpr float Beyond = 0.001f;  // so that rounding doesn't keep it from its stop distance
    const Vector3 before = position;
    const float left = remainingDistance() - stopDistance;
    float way = hasPath() && !stopped && speed > 0 && left > 0 ? std::min(speed * seconds, left + Beyond) : 0;
    // The debt is paid before any walking. With 0.07 per frame and a debt of 0.5, seven frames go
    // by on the spot and the eighth walks 0.06.
    const float outside = std::min(way, wayToMesh);
    wayToMesh -= outside;
    way -= outside;
    if (way > 0) isOnLink = false;
    // One frame can pass several corners; what is left of the way goes into the next stretch.
    while (way > 0 && path_.corners.size() > 1) {
        const bool isLink = LeadsOverLink();
        if (isLink && !crossesLinks) {
            isOnLink = true;
            break;
        }
        const Vector3 target = path_.corners[1];
        Vector3 towards = target - position;
        if (!isLink) towards.y = 0;  // the mesh gives the height
        const float distance = towards.Length();
        // This also takes a distance of zero, so the division below never meets one.
        if (distance <= way) {
            position = target;
            path_.PassCorner();
        } else {
            const Vector3 next = position + towards * (way / distance);
            position = isLink ? next : NavWorld::Slide(position, next);
        }
        // After a stretch that was not finished this drops below zero and ends the loop.
        way -= distance;
    }
    if (hasPath()) path_.corners[0] = position;
    velocity_ = seconds > 0 ? (position - before) / seconds : Vector3();
    if (movesTransform && (position - before).SquaredLength() > 0) transform().SetPosition(position);
}

bool NavAgent::HasLostLink() const
{
    return std::ranges::any_of(path_.crossings,
                               [](const NavCrossing& crossing) { return !(crossing.link && crossing.link->activated); });
}

bool NavAgent::LeadsOverLink() const
{
    return !path_.crossings.empty() && path_.crossings[0].corner == 1;
}

NavCrossing NavAgent::currentLink() const
{
    // Only agents that don't cross links by themselves ever get `isOnLink`, so for the others this
    // is empty.
    return isOnLink && LeadsOverLink() ? path_.crossings[0] : NavCrossing();
}

Vector3 NavAgent::steeringTarget() const
{
    return path_.corners.size() > 1 ? path_.corners[1] : hasPath() ? path_.corners[0] : nextPosition();
}

float NavAgent::remainingDistance() const
{
    if (path_.corners.size() < 2) return 0;
    return Vector3::Distance(position, path_.corners[1]) + path_.Length(1);
}

bool NavAgent::onMesh() const
{
    return NavWorld::IsOnMesh(nextPosition());
}

Ref<GameObject> NavAgent::meshOwner() const
{
    Ref<GameObject> owner;
    NavWorld::IsOnMesh(nextPosition(), &owner);
    return owner;
}

void NavAgent::ActivateLink(bool activated)
{
    // Switching the link off makes the agent look for another way at its next advance, as the link
    // is still among its crossings.
    if (const Ref<NavLink> link = currentLink().link) link->activated = activated;
}

void NavAgent::Describe(TypeBuilder<NavAgent>& t)
{
    t.Name("Host.NavAgent").Base<Component>();
    t.Saved("speed", &NavAgent::speed);
    t.Saved("stopDistance", &NavAgent::stopDistance);
    t.Saved("crossesLinks", &NavAgent::crossesLinks);
    t.Saved("movesTransform", &NavAgent::movesTransform);
    t.Field("stopped", &NavAgent::stopped);
    t.Property("destination", &NavAgent::destination, &NavAgent::SetDestination);
    t.Property("velocity", &NavAgent::velocity, nullptr);
    t.Property("nextPosition", &NavAgent::nextPosition, nullptr);
    t.Property("steeringTarget", &NavAgent::steeringTarget, nullptr);
    t.Property("remainingDistance", &NavAgent::remainingDistance, nullptr);
    t.Property("hasPath", &NavAgent::hasPath, nullptr);
    t.Property("onMesh", &NavAgent::onMesh, nullptr);
    t.Property("onLink", &NavAgent::onLink, nullptr);
    t.Method("ClearPath", &NavAgent::ClearPath);
}

static const Registered<NavAgent> registered;

}

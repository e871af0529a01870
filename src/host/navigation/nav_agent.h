#pragma once

#include "host/navigation/nav_path.h"
#include "host/scene/component.h"

namespace host
{

/// Walks along paths on the mesh, from corner to corner at its speed. Enabling puts it onto the mesh where its object is.
/// It stops at links, unless it crosses them by itself. When a link on its way is gone or the mesh has changed, it looks for
/// another way.
class NavAgent : public Component
{
public:
    float speed = 3.5f;  // per second
    float stopDistance = 0;
    bool stopped = false;  // it waits and keeps its path
    bool crossesLinks = true;
    bool movesTransform = true;  // false: only `nextPosition` moves

    Vector3 destination() const { return destination_; }
    void SetDestination(Vector3 destination);  // and the path there
    void StartAt(Vector3 place);               // on the mesh, in place of the nearest point
    bool ComputePath(Vector3 target, NavPath& path) const;
    bool SetPath(const NavPath& path);  // its end becomes the destination: no need to search for both
    void ClearPath();
    const NavPath& path() const { return path_; }  // from where it is

    bool hasPath() const { return path_.status != NavPathStatus::Invalid; }  // after arrival too, until it is cleared
    bool pathPending() const { return false; }
    bool onMesh() const;  // for a disabled one, where its object is
    Vector3 velocity() const { return velocity_; }
    Vector3 nextPosition() const { return IsActiveAndEnabled() ? position : Origin(); }
    Vector3 steeringTarget() const;  // the next corner
    float remainingDistance() const;

    bool onLink() const { return isOnLink; }
    NavCrossing currentLink() const;    // an empty one elsewhere
    void ActivateLink(bool activated);  // the current one
    Ref<GameObject> meshOwner() const;  // of the mesh below, as it was added

    static void Describe(TypeBuilder<NavAgent>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static void AdvanceAll();
    void Advance(float seconds);
    void GoToMesh();
    void FindAnotherWay();
    bool LeadsOverLink() const;  // to the next corner
    bool HasLostLink() const;
    Vector3 Origin() const;

    Vector3 position, destination_, velocity_;
    NavPath path_;
    float wayToMesh = 0;       // that it has left out and still has to take its time for
    uint32_t meshChanges = 0;  // as the path knows them
    bool isOnLink = false;
    static const int hook;
};

}

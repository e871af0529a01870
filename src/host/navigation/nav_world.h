#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

#include <functional>

namespace host
{

class GameObject;
class NavData;
class NavPath;

struct NavHit {
    bool hit = false;
    Vector3 position;
};

/// One mesh that was added to the world; also known to the scripts.
class NavHandle : public Shared
{
public:
    int id = 0;  // 0: none

    NavHandle() = default;
    explicit NavHandle(int id) : id(id) {}
    bool IsValid() const;  // until it is removed
    void Remove() const;

    static void Describe(TypeBuilder<NavHandle>& t);
};

/// The meshes that characters walk on at the moment. All areas are walked alike.
class NavWorld
{
public:
    /// Later bakes of the data and what carves it show at once, until the data is destroyed. Without data it is an invalid one.
    static NavHandle Add(NavData* data, GameObject* owner = nullptr);
    static void RemoveAll();
    static uint32_t changes();  // how often meshes have come, gone or been carved anew

    /// The nearest point of the mesh that is accepted, at most `limit` away. Each polygon has one to offer.
    static bool FindNearest(Vector3 point, float limit, NavHit& hit, const std::function<bool(Vector3)>& accepts = {});
    /// False without any way; a partial one leads as near as possible. Both ends have to be on the mesh.
    static bool FindPath(Vector3 from, Vector3 to, NavPath& path);
    static bool FindPathOnMesh(Vector3 from, Vector3 to, NavPath& path);  // a complete one that crosses no links
    /// True when something blocks the straight way; the hit tells where it ends. Beside the mesh there is no way to block.
    static bool WalkStraight(Vector3 from, Vector3 to, NavHit& hit);

    static bool IsOnMesh(Vector3 point, Ref<GameObject>* owner = nullptr);  // a little beside or above it counts
    static Vector3 Slide(Vector3 from, Vector3 to);                         // towards it, as far as the mesh goes
};

}

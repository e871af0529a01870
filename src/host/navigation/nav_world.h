#pragma once

#include "host/object/data_asset.h"
#include "host/object/values.h"

#include <span>
#include <string>
#include <vector>

namespace host
{

class GameObject;
class NavLink;

/// A navigation mesh, as `NavBaker` builds it: in a bundle the asset's blob. Content that is written by hand describes the
/// ground instead, and the mesh is built once that is loaded.
class NavData : public Object, public BlobAsset
{
public:
    std::string mesh;  // empty: nowhere to walk
    std::vector<Vector3> vertices;
    std::vector<int> triangles;

    void SetBlob(Blob blob) override { mesh = blob.bytes; }

    static void Describe(TypeBuilder<NavData>& t);

protected:
    void OnCreated() override;
};

struct NavHit {
    bool hit = false;
    Vector3 position, normal;
    float distance = 0;
    int areas = 0;
};

enum class NavPathStatus : int { Complete, Partial, Invalid };

/// Where a way leaves the mesh to cross a link.
struct NavCrossing {
    Ref<NavLink> link;
    size_t corner = 0;             // the one behind it
    Vector3 startPoint, endPoint;  // of the link, as it is crossed
};

/// A way on the mesh. Kept and used again by whoever asks for ways.
class NavPath : public Shared
{
public:
    NavPathStatus status = NavPathStatus::Invalid;
    std::vector<Vector3> corners;  // from start to end
    std::vector<NavCrossing> crossings;

    int CopyCorners(std::span<Vector3> to) const;  // answers how many
    float Length() const;
    void Clear();

    static void Describe(TypeBuilder<NavPath>& t);
};

/// One mesh that was added to the world; also known to the scripts.
class NavHandle : public Shared
{
public:
    int id = 0;  // 0: none

    NavHandle() = default;
    explicit NavHandle(int id) : id(id) {}
    bool IsValid() const;  // until it is removed
    void Remove();

    static void Describe(TypeBuilder<NavHandle>& t);
};

/// The meshes that characters walk on at the moment. All areas are walked alike.
class NavWorld
{
public:
    static constexpr int AllAreas = -1;

    static NavHandle Add(const NavData* data, GameObject* owner = nullptr);
    static void Remove(const NavHandle& handle);
    static void RemoveAll();

    /// The nearest point of the mesh, at most `limit` away.
    static bool FindNearest(Vector3 point, float limit, int areas, NavHit& hit);
    /// False without any way; a partial one leads as near as possible. Both ends have to be on the mesh.
    static bool FindPath(Vector3 from, Vector3 to, int areas, NavPath& path);
    static bool FindPathOnMesh(Vector3 from, Vector3 to, NavPath& path);  // a complete one that crosses no links
    /// True when something blocks the straight way; the hit tells where it ends. Beside the mesh there is no way to block.
    static bool WalkStraight(Vector3 from, Vector3 to, int areas, NavHit& hit);

    static bool IsOnMesh(Vector3 point, Ref<GameObject>* owner = nullptr);  // a little beside or above it counts
    static Vector3 Slide(Vector3 from, Vector3 to);                         // towards it, as far as the mesh goes
};

}

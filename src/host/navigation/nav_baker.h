#pragma once

#include "host/navigation/nav_build.h"
#include "host/navigation/nav_data.h"
#include "host/scene/async_operation.h"
#include "host/scene/component.h"

namespace host
{

/// Builds navigation meshes from what stands in the scenes at the moment.
class NavBaker : public Component
{
public:
    enum Collect : int { Everything, Volume };
    enum Geometry : int { RenderMeshes, Colliders };

    int collect = Everything;
    int geometry = RenderMeshes;
    bool overrideVoxelSize = false;
    float voxelSize = 0.5f / 3;
    LayerMask layerMask = -1;
    Vector3 center{0, 2, 0}, size{10, 10, 10};  // of the volume, in the object's own space
    int agentType = 0;
    Ref<NavData> data;
    bool addsToWorld = false;  // from its start to its end; it builds the mesh then, unless it has one

    void Build();  // into `data`, which is made when missing
    /// Reads the scene now; the data is filled at the start of a later frame.
    Held<AsyncOperation> BuildAsync(NavData& into);
    static void Cancel(const NavData& into);
    static bool IsBaking(const NavData& into);
    static void ShowAll(bool shown);  // takes out of the world what bakers have added to it, or adds it again

    static void Describe(TypeBuilder<NavBaker>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    std::shared_ptr<const NavInput> Gather() const;

    int handleId = 0;
    Ref<NavData> ownData;  // built at the start, destroyed with the baker
};

/// The data is filled at the start of a later frame.
Held<AsyncOperation> StartNavBake(std::shared_ptr<const NavInput> input, NavData& into);

/// Furniture and the like, where nobody can walk. It counts when a mesh is built; one that carves also counts afterwards, as
/// long as it stands there.
class NavObstacle : public Component
{
public:
    enum Shape : int { Capsule, Box };

    int shape = Box;
    Vector3 center, size = Vector3::One;
    float radius = 0.5f, height = 2;
    bool carve = false;

    static std::vector<NavHole> Carved(const Bounds& reach);

    static void Describe(TypeBuilder<NavObstacle>& t);

protected:
    void OnEnable() override { standing.push_back(this); }
    void OnDisable() override { std::erase(standing, this); }

private:
    friend class NavBaker;
    NavHole Hole() const;

    inline static std::vector<NavObstacle*> standing;
};

}

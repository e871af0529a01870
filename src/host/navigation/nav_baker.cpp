/*
 * Gathers the triangles and obstacles of the scenes into plain input and has a navigation mesh
 * built from it, at once or on a worker. The scene is read only while gathering; the worker sees
 * nothing but the input, and its result is moved into the data when the operation finishes.
 * Unfinished bakes are found through a shared list by the data they fill, which is how they are
 * cancelled. A baker that adds its mesh to the world keeps the handle's number to take it out
 * again.
 */
#include "host/navigation/nav_baker.h"

#include "host/jobs/workers.h"
#include "host/navigation/nav_world.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"

#include <atomic>
#include <memory>

namespace host
{

namespace
{

/// Works beside the frames. Where they are the clock, the next one waits for it, so that runs repeat.
class Bake : public AsyncOperation
{
public:
    Bake(std::shared_ptr<const NavInput> input, NavData& into) : into(&into), work(std::make_shared<Work>())
    {
        work->input = std::move(input);
        // The worker holds its own share of the work, so the bake may be destroyed while the build
        // goes on.
        Workers::Run([work = work] {
            work->mesh = BuildNavMesh(*work->input);
            // It is set after the mesh is stored: whoever sees it set may read the mesh.
            work->isDone = true;
            work->isDone.notify_one();
        });
        running.push_back(this);
    }
    ~Bake() override { std::erase(running, this); }

    Ref<NavData> into;
    inline static std::vector<Bake*> running;

protected:
    // A cancelled bake is ready at once. Where time follows the frames, a bake is called ready
    // before its work is done, and Finish then blocks until it is.
    bool IsReady() override { return !into || TimeSource::followsFrames() || work->isDone; }
    void Finish() override
    {
        if (!into) return;
        work->isDone.wait(false);
        into->mesh = std::move(work->mesh);
        into->source = work->input;
        // From here on IsBaking no longer counts this bake, even if the operation itself lives on.
        into = nullptr;
    }

private:
    struct Work {
        std::shared_ptr<const NavInput> input;
        std::string mesh;
        std::atomic<bool> isDone = false;
    };
    const std::shared_ptr<Work> work;
};

void AddTriangles(const Mesh& mesh, const Matrix4& toWorld, std::vector<Triangle>& to)
{
    const std::vector<int> corners = mesh.AllTriangles();
    // Mirroring turns the order of the corners around and with it the normal, by which the build
    // tells floors from ceilings.
    const bool isMirrored = toWorld.Determinant() < 0;
    const auto at = [&](size_t i) { return mesh.vertices()[static_cast<size_t>(corners[i])]; };
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        to.push_back(Triangle{at(i), at(i + 1), at(i + 2)}.Placed(toWorld, isMirrored));
}

}

Held<AsyncOperation> StartNavBake(std::shared_ptr<const NavInput> input, NavData& into)
{
    return AsyncOperation::Start<Bake>(std::move(input), into);
}

std::shared_ptr<const NavInput> NavBaker::Gather() const
{
    const auto gathered = std::make_shared<NavInput>();
    NavInput& input = *gathered;
    if (overrideVoxelSize && voxelSize > 0) input.voxelSize = voxelSize;
    const bool hasVolume = collect == Volume;
    if (hasVolume) input.volume = Bounds::Of(center, size).Placed(transform().localToWorld());
    // Without a volume only the layer decides. With one, whatever touches it is taken.
    const auto takes = [&](const Component& source, const Bounds& bounds) {
        return layerMask.Contains(source.gameObject().layer) && (!hasVolume || input.volume.Intersects(bounds));
    };
    if (geometry == Colliders) {
        CollisionScene::SyncPlacements();  // what was placed in this frame counts too
        for (const Collider* collider : CollisionScene::All()) {
            const Bounds bounds = collider->bounds();
            // Without a volume the collider's own bounds are passed, so that nothing of it is cut
            // off.
            if (!collider->trigger && takes(*collider, bounds))
                collider->AddTriangles(input.triangles, hasVolume ? input.volume : bounds);
        }
    } else {
        for (const Renderer* renderer : Renderer::All()) {
            const Mesh* mesh = renderer->mesh();
            // A mesh that only touches the volume is added whole; the build keeps to the volume
            // later.
            if (mesh && takes(*renderer, renderer->bounds()))
                AddTriangles(*mesh, renderer->localToWorldMatrix(), input.triangles);
        }
    }

    for (const NavObstacle* obstacle : NavObstacle::standing) {
        if (!obstacle->carve) input.holes.push_back(obstacle->Hole());
    }
    // This must come after the triangles: without a volume, they determine the reach.
    input.carved = NavObstacle::Carved(ReachOf(input));
    return gathered;
}

void NavBaker::Build()
{
    if (!data) data = New<NavData>();
    // A bake still running for the same data would otherwise finish later and replace this mesh
    // with one from older input.
    Cancel(*data);
    data->source = Gather();
    data->mesh = BuildNavMesh(*data->source);
}

Held<AsyncOperation> NavBaker::BuildAsync(NavData& into)
{
    Cancel(into);
    return StartNavBake(Gather(), into);
}

void NavBaker::Cancel(const NavData& into)
{
    for (Bake* bake : Bake::running) {
        // The bake isn't stopped, it only loses its target: its worker goes on and the result is
        // dropped.
        if (bake->into.Get() == &into) bake->into = nullptr;
    }
}

void NavBaker::Start()
{
    if (!addsToWorld || handleId != 0) return;
    if (!data) {
        Build();
        // Only a mesh built here is remembered as its own. Data that was assigned beforehand is
        // not destroyed with the baker.
        ownData = data;
    }
    handleId = NavWorld::Add(data.Get(), &gameObject()).id;
}

bool NavBaker::IsBaking(const NavData& into)
{
    return std::ranges::any_of(Bake::running, [&](const Bake* bake) { return bake->into.Get() == &into; });
}

void NavBaker::ShowAll(bool shown)
{
    std::vector<Ref<NavBaker>> bakers;
    FindAll(bakers, true);
    for (const Ref<NavBaker>& baker : bakers) {
        if (!baker->handleId) continue;
        // Removing comes first even when showing, so that no mesh is added twice. After hiding,
        // the old number stays: being other than zero, it marks the bakers to add again.
        NavHandle(baker->handleId).Remove();
        if (shown) baker->handleId = NavWorld::Add(baker->data.Get(), &baker->gameObject()).id;
    }
}

void NavBaker::OnDestroy()
{
    if (handleId != 0) NavHandle(handleId).Remove();
    DestroyLater(ownData.Get());
}

/// Its corners from above, and how high it reaches.
NavHole NavObstacle::Hole() const
{
    const Matrix4& toWorld = transform().localToWorld();
    // A capsule counts as the box around it: radius 0.5 and height 2 reach 0.5, 1 and 0.5 from the
    // center.
    const Vector3 reach = shape == Capsule ? Vector3(radius, height * 0.5f, radius) : size * 0.5f;
    const Bounds box = Bounds{center, reach}.Placed(toWorld);
    NavHole hole{.bottom = box.min().y, .top = box.max().y};
    // The corners go around the shape in order, as marking a convex outline needs. They are taken
    // at half height, so a tilted obstacle gets the outline of its middle.
    for (const Vector3 side : {Vector3{-1, 0, -1}, Vector3{-1, 0, 1}, Vector3{1, 0, 1}, Vector3{1, 0, -1}})
        hole.outline.push_back(toWorld.TransformPoint(center + Vector3::Scale(side, reach)));
    return hole;
}

std::vector<NavHole> NavObstacle::Carved(const Bounds& reach)
{
    std::vector<NavHole> holes;
    for (const NavObstacle* obstacle : standing) {
        if (!obstacle->carve) continue;
        const NavHole hole = obstacle->Hole();
        // The box starts as a point at the first corner and its bottom, then grows by every corner
        // at the top, so it spans the full height.
        Bounds taken{{hole.outline[0].x, hole.bottom, hole.outline[0].z}, {}};
        for (const Vector3& corner : hole.outline) taken.Include({corner.x, hole.top, corner.z});
        if (taken.Intersects(reach)) holes.push_back(hole);
    }
    return holes;
}

void NavBaker::Describe(TypeBuilder<NavBaker>& t)
{
    t.Name("Host.NavBaker").Base<Component>();
    t.Saved("collect", &NavBaker::collect);
    t.Saved("geometry", &NavBaker::geometry);
    t.Saved("overrideVoxelSize", &NavBaker::overrideVoxelSize);
    t.Saved("voxelSize", &NavBaker::voxelSize);
    t.Saved("layerMask", &NavBaker::layerMask);
    t.Saved("center", &NavBaker::center);
    t.Saved("size", &NavBaker::size);
    t.Saved("agentType", &NavBaker::agentType);
    t.Saved("data", &NavBaker::data);
    t.Saved("addsToWorld", &NavBaker::addsToWorld);
}

void NavObstacle::Describe(TypeBuilder<NavObstacle>& t)
{
    t.Name("Host.NavObstacle").Base<Component>();
    t.Saved("shape", &NavObstacle::shape);
    t.Saved("center", &NavObstacle::center);
    t.Saved("size", &NavObstacle::size);
    t.Saved("radius", &NavObstacle::radius);
    t.Saved("height", &NavObstacle::height);
    t.Saved("carve", &NavObstacle::carve);
}

static const Registered<NavBaker, NavObstacle> registered;

}

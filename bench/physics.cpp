/*
 * Times ray casts against colliders and the work of navigation. Town and Square build their scenes
 * in the constructor and clear them in the destructor, so that each benchmark starts with its own.
 * Setup runs before the timed loop. All places come from one shared generator, so a scene depends
 * on how many numbers were drawn before it. Just the casts through the town are paired with a
 * baseline; the others are measured alone.
 */
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_world.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace host;

namespace
{

constexpr int Rays = 1000, Colliders = 5000;

// A linear congruential generator with a fixed seed. The state wraps at 32 bits, and the shift
// keeps the upper 24, which a float holds exactly, so the result is at least 0 and below 1. The
// first call turns 1 into 1015568748, shifts that to 3967065 and returns about 0.236.
float Random()
{
    static uint32_t state = 1;
    return static_cast<float>((state = state * 1664525 + 1013904223) >> 8) / 16777216.0f;
}

/// A town of 500 by 500: balls, boxes and capsules on the ground, and rays across it.
struct Town {
    std::vector<Ref<GameObject>> objects;
    // A copy of each collider's box in the order of the objects, for the baseline to test without
    // asking the scene.
    std::vector<Bounds> bounds;
    std::vector<Ray> rays;

    Town()
    {
        for (int i = 0; i < Colliders; ++i) {
            objects.push_back(GameObject::Create("house"));
            GameObject& object = *objects.back();
            // The place is set before the bounds are read below, because the copy isn't refreshed
            // later.
            object.transform().SetPosition({Random() * 500, Random() * 10, Random() * 500});
            Ref<Collider> collider;
            // The shapes take turns: 1667 spheres, 1667 boxes and 1666 capsules.
            if (i % 3 == 0)
                collider = object.AddComponent<SphereCollider>();
            else if (i % 3 == 1)
                collider = object.AddComponent<BoxCollider>();
            else
                collider = object.AddComponent<CapsuleCollider>();
            bounds.push_back(collider->bounds());
        }
        // The rays run level at height 5, in the middle of the heights from 0 to 10 where the
        // houses are put.
        for (int i = 0; i < Rays; ++i)
            rays.emplace_back(Vector3{Random() * 500, 5, Random() * 500}, Vector3{Random() - 0.5f, 0, Random() - 0.5f});
    }
    // Ends the houses, so that the next benchmark doesn't find them in its scene.
    ~Town()
    {
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        FreeEnded();
    }
};

void CastRaysThroughTheScene(benchmark::State& state)
{
    const Town town;
    RayHit hit;
    int hits = 0;
    for (auto _ : state) {
        for (const Ray& ray : town.rays) hits += CollisionScene::CastRay(ray, hit, 200);
    }
    // Keeps the count in use; otherwise the compiler could drop work whose result nobody reads.
    benchmark::DoNotOptimize(hits);
}
BENCHMARK(CastRaysThroughTheScene)->Unit(benchmark::kMicrosecond);

/// What it costs without any order: a test of each box.
void CastRaysAtEveryBox(benchmark::State& state)
{
    const Town town;
    int hits = 0;
    for (auto _ : state) {
        for (const Ray& ray : town.rays) {
            // The search starts at 200, the reach of the casts through the scene, so a box farther
            // away doesn't count. `distance` has no value until Hits sets it, and it is read only
            // after Hits returns true. An iteration makes 1000 × 5000 tests at most and at least,
            // as nothing ends the search early.
            float nearest = 200, distance;
            for (const Bounds& box : town.bounds) {
                if (box.Hits(ray, distance) && distance < nearest) nearest = distance;
            }
            hits += nearest < 200;
        }
    }
    benchmark::DoNotOptimize(hits);
}
BENCHMARK(CastRaysAtEveryBox)->Unit(benchmark::kMicrosecond);

/// What each fixed step pays for colliders that stand still.
void FollowStandingColliders(benchmark::State& state)
{
    const Town town;
    // Nothing moves between the iterations, so this is the price of finding that out.
    for (auto _ : state) CollisionScene::SyncPlacements();
}
BENCHMARK(FollowStandingColliders)->Unit(benchmark::kMicrosecond);

/// A hilly ground of 100,000 triangles.
void CastRaysAtAMesh(benchmark::State& state)
{
    // 225 vertices a side make 224 × 224 squares of two triangles each, 100,352 in all.
    constexpr int Side = 225;
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    for (int z = 0; z < Side; ++z) {
        for (int x = 0; x < Side; ++x) {
            vertices.push_back({static_cast<float>(x), Random() * 2, static_cast<float>(z)});
            const int at = z * Side + x;
            // Each vertex closes the square behind it, so the first row and column, which have
            // nothing behind them, add none. With x = 1 and z = 1, `at` is 226, and the triangles
            // are 0, 225, 226 and 0, 226, 1.
            if (x && z) triangles.insert(triangles.end(), {at - Side - 1, at - 1, at, at - Side - 1, at, at - Side});
        }
    }
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(vertices);
    mesh->SetTriangles(triangles);
    const Ref<GameObject> ground = GameObject::Create("ground");
    ground->AddComponent<MeshCollider>()->SetMesh(mesh.Get());
    RayHit hit;
    int hits = 0;
    for (auto _ : state) {
        // The starts stay within 200 of a ground that is 224 wide, so each ray comes down over it.
        // The ground is at most 2 high, and from 50 up a reach of 100 is enough. Drawing the
        // places is part of the time.
        for (int i = 0; i < Rays; ++i)
            hits += CollisionScene::CastRay(Ray({Random() * 200, 50, Random() * 200}, Vector3::Down), hit, 100);
    }
    benchmark::DoNotOptimize(hits);
    // The ground goes before the mesh that its collider was given.
    DestroyNow(ground.Get());
    DestroyNow(mesh.Get(), true);
    FreeEnded();
}
BENCHMARK(CastRaysAtAMesh)->Unit(benchmark::kMicrosecond);

/// A square of 300 by 300 full of pillars, with 100 walkers on it.
struct Square {
    std::vector<Ref<GameObject>> objects;
    std::vector<Ref<NavAgent>> agents;

    Square()
    {
        const auto add = [&](Vector3 center, Vector3 size) {
            objects.push_back(GameObject::Create("box"));
            objects.back()->transform().SetPosition(center);
            objects.back()->AddComponent<BoxCollider>()->SetSize(size);
        };
        // The floor is 1 thick around -0.5, so its top is at height 0, where the pillars (4 high
        // around 2) and the walkers stand.
        add({150, -0.5f, 150}, {300, 1, 300});
        for (int i = 0; i < 2000; ++i) add({Random() * 300, 2, Random() * 300}, {1 + Random() * 2, 4, 1 + Random() * 2});
        objects.push_back(GameObject::Create("baker"));
        const Ref<NavBaker> baker = objects.back()->AddComponent<NavBaker>();
        baker->geometry = NavBaker::Colliders;
        // The baker works from the colliders, so the floor and pillars have to be there first. The
        // walkers come only after its data is in the world.
        baker->Build();
        NavWorld::Add(baker->data.Get());
        for (int i = 0; i < 100; ++i) {
            objects.push_back(GameObject::Create("walker"));
            objects.back()->transform().SetPosition({Random() * 300, 0, Random() * 300});
            agents.push_back(objects.back()->AddComponent<NavAgent>());
        }
    }
    ~Square()
    {
        // The navigation data leaves the world before the baker that made it is destroyed.
        NavWorld::RemoveAll();
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        FreeEnded();
    }
};

/// As maps ask for a place to go: down a column, until there is ground.
void FindTheGroundOfAMap(benchmark::State& state)
{
    const Square square;
    NavHit hit;
    for (auto _ : state) {
        const float x = Random() * 300, z = Random() * 300;
        // The step down is in the body, so `y` stays where the ground was found. A column takes 25
        // queries at most, from 200 to -40.
        for (float y = 200; y > -50 && !NavWorld::FindNearest({x, y, z}, 10, hit);) y -= 10;
    }
}
BENCHMARK(FindTheGroundOfAMap)->Unit(benchmark::kMicrosecond);

void FindPathsAcrossTheSquare(benchmark::State& state)
{
    const Square square;
    NavPath path;
    for (auto _ : state) {
        const Vector3 to{Random() * 300, 0, Random() * 300};
        // No frame is stepped here, so the start stays the same and only the goal changes. `path`
        // is reused from one iteration to the next.
        NavWorld::FindPath(square.agents[0]->nextPosition(), to, path);
    }
}
BENCHMARK(FindPathsAcrossTheSquare)->Unit(benchmark::kMicrosecond);

void LetAHundredWalk(benchmark::State& state)
{
    const Square square;
    int frame = 0;
    for (auto _ : state) {
        // New goals come at frames 0, 1000, 2000 and so on, which is every 20 seconds of walking
        // at 0.02 a step. The clock is paused meanwhile, so that only the steps count.
        if (frame++ % 1000 == 0) {
            state.PauseTiming();
            for (const Ref<NavAgent>& agent : square.agents) agent->SetDestination({Random() * 300, 0, Random() * 300});
            state.ResumeTiming();
        }
        FrameLoop::Step(0.02f);
    }
}
BENCHMARK(LetAHundredWalk)->Unit(benchmark::kMicrosecond);

}

// Without an aim: the ratio has no limit to be held against.
static const Ratio raysRatio("CastRaysThroughTheScene", "CastRaysAtEveryBox");

#include "host/physics/collision_scene.h"
#include "host/scene/game_object.h"

#include <benchmark/benchmark.h>

using namespace host;

namespace
{

constexpr int Rays = 1000, Colliders = 5000;

float Random()
{
    static uint32_t state = 1;
    return static_cast<float>((state = state * 1664525 + 1013904223) >> 8) / 16777216.0f;
}

/// A town of 500 by 500: balls, boxes and capsules on the ground, and rays across it.
struct Town {
    std::vector<Ref<GameObject>> objects;
    std::vector<Bounds> bounds;
    std::vector<Ray> rays;

    Town()
    {
        for (int i = 0; i < Colliders; ++i) {
            objects.push_back(GameObject::Create("house"));
            GameObject& object = *objects.back();
            object.transform().SetPosition({Random() * 500, Random() * 10, Random() * 500});
            Ref<Collider> collider;
            if (i % 3 == 0)
                collider = object.AddComponent<SphereCollider>();
            else if (i % 3 == 1)
                collider = object.AddComponent<BoxCollider>();
            else
                collider = object.AddComponent<CapsuleCollider>();
            bounds.push_back(collider->bounds());
        }
        for (int i = 0; i < Rays; ++i)
            rays.emplace_back(Vector3{Random() * 500, 5, Random() * 500}, Vector3{Random() - 0.5f, 0, Random() - 0.5f});
    }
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

}

/*
 * Times a complete frame with 10,000 fish against a loop that only moves as many points and builds
 * their matrices. The flock is a component on an object in front of the world camera and is driven
 * through the frame loop, so the measured time includes whatever else a frame does.
 */
#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "world/boids/boids_group.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using namespace Draxen::Boids;

namespace
{

constexpr int Fish = 10000;
constexpr float Frame = 1 / 30.0f;

/// A whole frame: moving, steering, culling by levels and drawing.
void FlockFrame(benchmark::State& state)
{
    const Ref<GameObject> eye = GameObject::Create("eye"), school = GameObject::Create("school");
    // The flock stands 40 units along z from this camera, which stays at the origin.
    Manager::CameraManager::SetWorldCamera(eye->AddComponent<Camera>().Get());
    school->transform().SetPosition({0, 0, 40});
    const Ref<BoidsGroup> flock = school->AddComponent<BoidsGroup>();
    flock->count = Fish;
    flock->settings.targetSize = 15;
    flock->lodOn = true;
    flock->mesh = Mesh::Primitive(Primitive::Cube);
    flock->material = New<Material>(Shader::Find("Standard").Get());

    for (auto _ : state) FrameLoop::Step(Frame);
    // The sum of the three levels in the last frame. It shows how many fish passed the culling, so
    // a low count warns that the time covers little drawing.
    state.counters["drawn"] = flock->lod0DrawCount + flock->lod1DrawCount + flock->lod2DrawCount;
    // The material was created here, so it is destroyed here; the primitive mesh is left alone.
    DestroyNow(flock->material.Get());
    DestroyNow(school.Get());
    DestroyNow(eye.Get());
}

void MoveAndPlaceFish(benchmark::State& state)
{
    std::vector<Vector3> places(Fish), headings;
    // Seeded with the index, so every run gets the same headings.
    for (int i = 0; i < Fish; ++i) headings.push_back(BoidRandom(i).UnitVector(false));
    std::vector<Matrix4> matrices(Fish);
    for (auto _ : state) {
        for (size_t i = 0; i < places.size(); ++i) {
            // Ten units a second, a third of a unit in each frame.
            places[i] += headings[i] * (10 * Frame);
            matrices[i] = Matrix4::Placement(places[i], Quaternion::LookRotation(headings[i]), Vector3::One);
        }
        benchmark::DoNotOptimize(matrices.data());
        // Makes the compiler treat the matrices as read, so that it can't drop the writes.
        benchmark::ClobberMemory();
    }
}

}

BENCHMARK(FlockFrame);
BENCHMARK(MoveAndPlaceFish);
static const Ratio flocking("FlockFrame", "MoveAndPlaceFish", 6);

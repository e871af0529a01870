/*
 * Times two parts of rendering against plain loops. The first pair draws a field of 10,000 crates,
 * and its baseline only culls and sorts their boxes. The second records and runs 1000 draws, and
 * its baseline only writes and reads back a matrix and a number for each. Field owns the crates,
 * materials and camera of the first pair and destroys them when the benchmark ends.
 */
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

#include <algorithm>

using namespace host;

namespace
{

constexpr int Side = 100;

/// A field of crates around a camera that sees about a quarter of them.
struct Field {
    Ref<GameObject> root = GameObject::Create("field");
    std::vector<Ref<Material>> materials;
    Ref<Camera> camera;

    Field()
    {
        for (int i = 0; i < 20; ++i) {
            materials.push_back(New<Material>(Shader::Find("Standard").Get()));
            // Neighbouring materials fall into different queues, so the sort has to part them
            // before distance matters.
            materials.back()->SetRenderQueue(i % 2 ? 2000 : 3000);
        }
        for (int i = 0; i < Side * Side; ++i) {
            const Ref<GameObject> crate = GameObject::Create("crate");
            crate->transform().SetParent(&root->transform());
            // The crates run from -50 to 49 on both axes, around the root that carries the camera.
            crate->transform().SetPosition({static_cast<float>(i % Side - Side / 2), 0, static_cast<float>(i / Side - Side / 2)});
            crate->AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Cube);
            // A row is 100 crates, a multiple of 20, so a column shares one material: crates 3 and
            // 103 both get number 3.
            crate->AddComponent<MeshRenderer>()->SetSharedMaterial(materials[static_cast<size_t>(i) % 20].Get());
        }
        camera = root->AddComponent<Camera>();
        // Draws once before the clock starts, so that what only the first picture needs isn't
        // timed.
        camera->Render();
    }
    ~Field()
    {
        DestroyNow(root.Get());
        // The crates are gone by now, so no renderer still uses these materials. The cube mesh is
        // shared and stays.
        for (const Ref<Material>& material : materials) DestroyNow(material.Get(), true);
        FreeEnded();
    }
};

void DrawAField(benchmark::State& state)
{
    const Field field;
    for (auto _ : state) field.camera->Render();
}
BENCHMARK(DrawAField);

void SortTheSameBoxes(benchmark::State& state)
{
    struct Box {
        Bounds bounds;
        int queue;
    };
    struct Seen {
        int queue;
        float distance;
        // Points into `boxes`, which must not grow once the timed loop runs.
        const Box* box;
    };
    const Field field;
    std::vector<Box> boxes;
    // Copies what the sort needs into flat records up front, so that the baseline doesn't touch
    // renderers or materials while timed.
    for (Renderer* renderer : Renderer::All()) boxes.push_back({renderer->bounds(), renderer->sharedMaterial()->renderQueue()});
    std::vector<Seen> seen;
    for (auto _ : state) {
        const auto planes = field.camera->FrustumPlanes();
        seen.clear();
        for (const Box& box : boxes) {
            // The centre's squared length stands for the distance to the camera, since the root
            // was never moved from the origin. Squares sort in the same order and need no root.
            if (Camera::Sees(planes, box.bounds)) seen.push_back({box.queue, box.bounds.center.SquaredLength(), &box});
        }
        std::sort(seen.begin(), seen.end(),
                  [](const Seen& a, const Seen& b) { return a.queue != b.queue ? a.queue < b.queue : a.distance < b.distance; });
        benchmark::DoNotOptimize(seen.data());
    }
}
BENCHMARK(SortTheSameBoxes);

constexpr int Draws = 1000;

void RecordAndRunDraws(benchmark::State& state)
{
    const Ref<Material> material = New<Material>(Shader::Find("Unlit/Texture").Get());
    const Ref<Mesh> mesh = Mesh::Primitive(Primitive::Cube);
    const Held<CommandBuffer> buffer = Make<CommandBuffer>("Bench");
    PropertyValues block;
    for (auto _ : state) {
        // Without this the buffer would keep the draws of earlier iterations and grow by 1000 each
        // time.
        buffer->Clear();
        for (int i = 0; i < Draws; ++i) {
            // One block serves all draws, and its value changes each time, so no two draws in a
            // recording carry the same one.
            block.SetFloat(1, static_cast<float>(i));
            buffer->DrawMesh(mesh.Get(), Matrix4::Identity, material.Get(), 0, 0, &block);
        }
        Graphics::Execute(*buffer);
    }
    DestroyNow(material.Get(), true);
}
BENCHMARK(RecordAndRunDraws);

void CopyTheSameMatrices(benchmark::State& state)
{
    std::vector<std::pair<Matrix4, float>> draws;
    float sum = 0;
    for (auto _ : state) {
        draws.clear();
        for (int i = 0; i < Draws; ++i) draws.emplace_back(Matrix4::Identity, static_cast<float>(i));
        // Reads each entry back, as running the buffer has to, and `sum` keeps the reads from
        // being dropped.
        for (const auto& [model, value] : draws) sum += model.m[0] + value;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(CopyTheSameMatrices);

}

static const Ratio drawingRatio("DrawAField", "SortTheSameBoxes");
static const Ratio recordingRatio("RecordAndRunDraws", "CopyTheSameMatrices");

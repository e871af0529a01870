/*
 * Times one frame of an animated 2D mesh against the bare work behind it. The first benchmark
 * builds an object whose renderer plays a baked animation, then steps the frame loop. The second
 * mixes two point sets by hand and fills a mesh with the result. Both handle the same number of
 * vertices, so the ratio at the end compares like with like.
 */
#include "app/app_facade.h"
#include "character/mesh2d/tessik_pack_renderer.h"
#include "host/object/data_asset.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "resources/pack/mesh_pack_source.h"

#include <benchmark/benchmark.h>

#include <numeric>

using namespace Draxen;

namespace
{

// 2001 is 3 × 667, and Triangles() numbers the vertices in turn, so no two triangles share one.
constexpr size_t Vertices = 2001;  // whole triangles

std::vector<int> Triangles()
{
    std::vector<int> indices(Vertices);
    std::iota(indices.begin(), indices.end(), 0);
    return indices;
}

void Mesh2dFrame(benchmark::State& state)
{
    const std::vector<float> from(2 * Vertices, 0), to(2 * Vertices, 1);
    const Ref<GameObject> sign = GameObject::Create("sign");
    sign->AddComponent<MeshFilter>();
    const Ref<TessikPackAsset> asset = sign->AddComponent<TessikPackAsset>();
    asset->tessikPackBytes = New<TextAsset>();
    asset->tessikPackBytes->SetText(Pack::MeshPackSource{Triangles(), from, from, {{"wave", {{0, from}, {600, to}}}}}.Bake());
    const Ref<TessikPackRenderer> renderer = sign->AddComponent<TessikPackRenderer>();
    renderer->pack_asset = asset;
    renderer->active_animation_name = "wave";

    for (auto _ : state) FrameLoop::Step(1 / 30.0f);
    // Read after the loop, when the mesh has been through the frames: it shows how many vertices
    // the timed work really had.
    state.counters["vertices"] = sign->GetComponent<MeshFilter>()->sharedMesh->vertexCount();
    // The text asset isn't a component of the sign, so it needs a destroy of its own.
    DestroyNow(asset->tessikPackBytes.Get());
    DestroyNow(sign.Get());
}

void MixPointsIntoMesh(benchmark::State& state)
{
    const std::vector<Vector2> from(Vertices), to(Vertices, Vector2::One), uvs(Vertices);
    const std::vector<Vector3> normals(Vertices);
    const std::vector<Vector4> tangents(Vertices);
    const std::vector<Color32> colors(Vertices);
    const std::vector<int> triangles = Triangles();
    std::vector<Vector3> points(Vertices);
    const Ref<Mesh> mesh = New<Mesh>();
    for (auto _ : state) {
        for (size_t i = 0; i < Vertices; ++i) {
            const Vector2 point = Vector2::LerpUnclamped(from[i], to[i], 0.3f);
            points[i] = {point.x, point.y, 0};
        }
        // Only the points were rewritten, but the iteration fills each array again, so that the
        // baseline counts a whole mesh.
        mesh->SetVertices(points);
        mesh->SetNormals(normals);
        mesh->SetTangents(tangents);
        mesh->SetColors(colors);
        mesh->SetUvs(0, uvs);
        mesh->SetTriangles(triangles);
        mesh->RecalculateBounds();
    }
    DestroyNow(mesh.Get());
}

}

BENCHMARK(Mesh2dFrame);
BENCHMARK(MixPointsIntoMesh);
static const Ratio mixing("Mesh2dFrame", "MixPointsIntoMesh", 2);

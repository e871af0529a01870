/*
 * Times the culling of grass and of ocean tiles against loops that test every box with the
 * camera's frustum. Viewer supplies the camera, and Meadow adds a baked field of grass with its
 * manager. Both sides of a pair see the same view and also gather what is visible, so the ratios
 * compare whole results and not only the tests.
 */
#include "host/render/camera.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/grass/grass_planting.h"
#include "render/environment/ocean/fft_focean_lod.h"

#include <benchmark/benchmark.h>

using namespace Gazon;
using namespace FastOcean;

namespace
{

/// A camera a little above the origin, for as long as this lives.
struct Viewer {
    // Must stay before camera, which is added to this object by its initializer.
    const Ref<GameObject> object = GameObject::Create("viewer");
    const Ref<Camera> camera = object->AddComponent<Camera>();

    Viewer() { object->transform().SetPositionAndRotation({0, 4, 0}, Quaternion::Euler(10, 30, 0)); }
    ~Viewer()
    {
        DestroyNow(object.Get());
        FreeEnded();
    }
};

/// 200,000 tufts around the viewer, all within reach of the levels of detail.
struct Meadow : Viewer {
    static constexpr Vector3 TuftSize = Vector3::One;

    const Ref<GrassManagerData> data = New<GrassManagerData>();
    const Ref<TextAsset> file = New<TextAsset>();
    Ref<GrassManager> grass;

    Meadow()
    {
        // 500 columns by 400 rows make the 200,000 tufts that grassesCount states below; the
        // numbers must change together.
        file->SetText(GrassPlanting{{TuftSize}, {{.corner = {-250, 0, -200}, .columns = 500, .rows = 400}}}.Bake());
        data->grassesBinary = file;
        data->grassesCount = 200'000;
        // What the tuft records leave of the file belongs to the culler, so the size is all bytes
        // minus 200,000 * sizeof(GrassInfo). This needs grassesCount to be set already.
        data->cullerSize = static_cast<int>(file->bytes().size() - data->grassesCount * sizeof(GrassInfo));
        data->grassRenderInfos.emplace_back().lods.resize(4);
        // The manager is added while the object is inactive, so it has its data by the time the
        // object becomes active.
        object->SetActive(false);
        grass = object->AddComponent<GrassManager>();
        grass->data = data;
        object->SetActive(true);
    }
    ~Meadow()
    {
        // This runs before Viewer's destructor, so the manager still exists here. It is switched
        // off before the data and file it works on are destroyed.
        grass->SetEnabled(false);
        DestroyNow(data.Get());
        DestroyNow(file.Get());
    }
};

void CullGrass(benchmark::State& state)
{
    const Meadow meadow;
    for (auto _ : state) {
        if (!meadow.grass->Cull(*meadow.camera)) state.SkipWithError("no grass is visible");
        for (const GrassRenderInfoLOD& lod : meadow.data->grassRenderInfos[0].lods) lod.drawCallSender->FillInstancedMatrixList();
    }
}
BENCHMARK(CullGrass);

void TestEachTuft(benchmark::State& state)
{
    const Meadow meadow;
    std::vector<Matrix4> matrices;
    std::vector<Vector4> variants;
    for (auto _ : state) {
        const auto planes = meadow.camera->FrustumPlanes();
        // Clearing keeps the capacity, so after the first iterations the lists no longer allocate.
        matrices.clear();
        variants.clear();
        for (const GrassInfo& tuft : meadow.data->grasses) {
            if (!Camera::Sees(planes, Bounds::Of(tuft.position(), Meadow::TuftSize))) continue;
            matrices.push_back(tuft.matrix());
            variants.push_back(tuft.variant());
        }
        benchmark::DoNotOptimize(matrices.data());
    }
}
BENCHMARK(TestEachTuft);
// Culling has to take at most half the time of testing tuft by tuft.
const Ratio grassRatio("CullGrass", "TestEachTuft", 0.5);

constexpr OceanLayout Sea{.highTileSize = 25};

void CullOcean(benchmark::State& state)
{
    const Viewer viewer;
    const Vector3 eye = viewer.object->transform().position();
    OceanTiles tiles(FFTFoceanLod::Scheme);
    tiles.Build(Sea, {});
    int frame = 0;
    for (auto _ : state) {
        // True for frames 0, 15, 30 and so on. The first frame thus has a window to cull, and the
        // cost of placing it is spread over fifteen frames.
        if (frame++ % 15 == 0) tiles.PlaceWindow(Sea, {}, eye, Vector3::Zero);
        tiles.Cull(viewer.camera->FrustumPlanes(), eye);
        benchmark::DoNotOptimize(tiles.lowTiles().data());
    }
}
BENCHMARK(CullOcean);

void TestEachTile(benchmark::State& state)
{
    const Viewer viewer;
    std::vector<Bounds> tiles;
    // Two square grids around the origin, 32 * 32 + 12 * 12 = 1,168 tiles. For a count of 12,
    // first is -5.5, so with tiles of 25 the centres run from -137.5 to 137.5.
    for (const auto [count, size] : {std::pair{32, Sea.lowTileSize}, {12, Sea.highTileSize}}) {
        const float first = (1 - count) / 2.0f;
        for (int i = 0; i < count * count; ++i)
            tiles.push_back(Bounds::Of(Vector3{first + i % count, 0, first + i / count} * size, {size, 1, size}));
    }
    std::vector<Matrix4> visible;
    for (auto _ : state) {
        const auto planes = viewer.camera->FrustumPlanes();
        visible.clear();
        // A visible tile becomes an identity matrix with its centre in the last column, which is
        // the translation.
        for (const Bounds& tile : tiles) {
            if (Camera::Sees(planes, tile))
                visible.emplace_back(Matrix4::Identity).SetColumn(3, {tile.center.x, 0, tile.center.z, 1});
        }
        benchmark::DoNotOptimize(visible.data());
    }
}
BENCHMARK(TestEachTile);
const Ratio oceanRatio("CullOcean", "TestEachTile", 1.5);

}

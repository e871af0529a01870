/*
 * Times the late update of the instancing manager for 2000 animated ferns, and next to it a loop
 * that culls their boxes and copies the matrices of those in view. Both set up the same field,
 * which puts a manager of its own in the game's place for as long as it lives. The first also has
 * to step whole frames now and then, outside the timing, to use up the draws it makes.
 */
#include "booted_game.h"
#include "camera/camera_manager.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "core/engine/frustum_planes.h"
#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "resources/resources_manager.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using namespace Draxen::AnimationInstancing;

namespace
{

// 2000 ferns in rows of 50 make 40 rows.
constexpr int Ferns = 2000, Across = 50;

/// A field of ferns that play their clips before the world camera, with a manager of its own.
struct Field {
    Held<AnimInstancingMgr> manager = Make<AnimInstancingMgr>();
    // The manager that was in place before; the destructor puts it back.
    Ref<AnimInstancingMgr> gamesManager;
    Ref<AnimationSceneData> scenes;
    std::vector<Ref<GameObject>> ferns;

    Field()
    {
        BootedGame::Ensure();
        auto& resources = *AppFacade::resManager;
        // Exchanged before any fern is made and put back after the last is destroyed, so their
        // whole life falls under this manager.
        gamesManager = std::exchange(AppFacade::animInstancingManager, manager.Get());
        // The entry for the ferns is added to the loaded asset itself. The destructor removes it
        // with pop_back, which is right only while it is still the last one.
        scenes = resources.LoadAsset<AnimationSceneData>("adapter/prefabs/animintancingdata.asset", -1);
        scenes->sizeArray.push_back(
            {resources.sceneName, {{.prefabName = "fern", .animPath = "valley/fern.bytes", .totalCount = Ferns}}});

        const auto source = resources.LoadAsset<GameObject>("valley/fern.prefab", -1);
        const Transform& eye = Manager::CameraManager::worldCamera()->transform();
        for (int i = 0; i < Ferns; ++i) {
            const auto fern = ferns.emplace_back(Manager::ResourcesManager::ResInstantiate(source));
            // In the camera's own space: x runs from -25 to 24 and z from 10 to 49. Fern 0 stands
            // at (-25, 0, 10), fern 1999 at (24, 0, 49).
            fern->transform().SetPosition(
                eye.TransformPoint({static_cast<float>(i % Across - Across / 2), 0, static_cast<float>(10 + i / Across)}));
            Make<AnimInstancingItem>()->Init(*fern, "fern", "");
        }
    }
    ~Field()
    {
        // The manager lets go of the scene while the ferns still exist; they are destroyed after
        // that.
        manager->OnSceneUnLoaded();
        for (const auto& fern : ferns) DestroyNow(fern.Get());
        scenes->sizeArray.pop_back();
        AppFacade::animInstancingManager = gamesManager;
    }
};

void CrowdPasses(benchmark::State& state)
{
    const Field field;
    for (int calls = 0; auto _ : state) {
        field.manager->CommonLateUpdate();
        // Seven of eight iterations end here with the timer running. The eighth pauses it, because
        // a whole frame costs much more than the update.
        if (++calls % 8 != 0) continue;
        state.PauseTiming();
        FrameLoop::Step(BootedGame::Frame);  // takes the draws that have piled up
        state.ResumeTiming();
    }
}

void CullAndCopyMatrices(benchmark::State& state)
{
    const Field field;
    std::vector<Bounds> boxes;
    // Read once, before the timing: the ferns don't move in this benchmark, so their boxes stay
    // valid.
    for (const auto& fern : field.ferns) boxes.push_back(fern->GetComponent<Renderer>()->bounds());
    std::vector<Matrix4> matrices(Ferns);
    Vector4 frustum[6];
    size_t count = 0;
    for (auto _ : state) {
        FrustumPlanes::FromCamera(*Manager::CameraManager::worldCamera(), frustum);
        // Starts over in each pass, so the matrices are packed from the front; at most 2000 are
        // written, the size of the vector.
        count = 0;
        for (size_t i = 0; i < boxes.size(); ++i) {
            // Only boxes wholly outside are dropped; one that crosses a plane counts as visible.
            if (FrustumPlanes::Intersect(frustum, boxes[i].center, boxes[i].extents) != IntersectResult::Out)
                matrices[count++] = field.ferns[i]->transform().localToWorld();
        }
        benchmark::DoNotOptimize(matrices.data());
        benchmark::ClobberMemory();
    }
    // The count of the last pass, shown beside the time to tell how many ferns were copied.
    state.counters["visible"] = static_cast<double>(count);
}

}

BENCHMARK(CrowdPasses);
BENCHMARK(CullAndCopyMatrices);
static const Ratio crowding("CrowdPasses", "CullAndCopyMatrices", 2, Ratio::Unnoticed);

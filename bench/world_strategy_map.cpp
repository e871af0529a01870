/*
 * Times one sideways step of the viewed cell on the strategy map against a plain loop that
 * switches off, switches on and places one column of objects. Column comes from the manager's scan
 * range, so both sides work on squares of the same width. The ratio at the end finds both
 * benchmarks by name, so renaming a function means changing its string too.
 */
#include "activities/strategy/slg_manager.h"
#include "booted_game.h"
#include "camera/camera_manager.h"
#include "host/assets/instantiate.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "render/shared_assets.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using Slg::SlgManager;

namespace
{

constexpr int Side = 300, Field = 1, Column = 2 * SlgManager::scanRange + 1;

/// The viewed cell goes to and fro by one column, over cells that are known and with objects from the pool.
void StepStrategyMap(benchmark::State& state)
{
    BootedGame::Ensure();
    SlgManager& map = *AppFacade::slgManager;
    AppFacade::cameraManager->StartSlgMode({}, {50, 0, 0}, 20, 10, 40, 1);
    map.InitSceneInfo(Side, 10, {});
    map.AddAssetInfo(Field, "Props/MapField");
    map.actionReqGridInfo = [&](int x, int y) { map.AddGridInfo(x, y, 0, 0, Field); };
    map.InitViewingPosition(map.GetGridPosition(Side / 2, Side / 2));
    // The first fill must be over before timing starts, so frames run until the root has more than
    // Column * Column children.
    const Transform& root = GameObject::Find("GridRoot")->transform();
    while (root.childCount() <= Column * Column) FrameLoop::Step(0.02f);

    int step = 0;
    for (auto _ : state) {
        // The offset swings between 0 and 20: step 1 gives 19, step 20 gives 0 and step 40 gives
        // 20. After the first jump, each iteration thus moves by exactly one cell.
        map.ForceSetViewingGrid(Side / 2, Side / 2 + std::abs(++step % 40 - 20));
        map.CommonUpdate();
    }
    map.Clear();
    AppFacade::cameraManager->EndSlgMode();
    FrameLoop::Step(0.02f);
}

void SwitchAndPlaceColumn(benchmark::State& state)
{
    BootedGame::Ensure();
    const Ref<GameObject> root = GameObject::Create("Fields"), field = SharedAssets::Load<GameObject>("Props/MapField.prefab");
    for (int i = 0; i < Column * Column; ++i) Instantiate(field.Get(), &root->transform(), false);

    size_t column = 0;
    for (auto _ : state) {
        // The window starts at row 0 to 19 of the square, so Column must be at least 20 for the
        // last one to fit.
        const auto fields = root->transform().children().subspan(++column % 20 * Column, Column);
        for (const Transform* leaving : fields) leaving->gameObject().SetActive(false);
        for (Transform* entering : fields) {
            entering->gameObject().SetActive(true);
            entering->SetPositionAndRotation({static_cast<float>(column % 1000), 0, 0}, {});
        }
    }
    DestroyNow(root.Get());
    SharedAssets::Unload(field);
}

BENCHMARK(StepStrategyMap);
BENCHMARK(SwitchAndPlaceColumn);
const Ratio stepRatio("StepStrategyMap", "SwitchAndPlaceColumn", 3, Ratio::Unnoticed);

}

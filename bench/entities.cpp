#include "app/app_facade.h"
#include "entities/entity_manager.h"
#include "entities/filter_manager.h"
#include "entities/movable_entity.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "script/core_manager.h"
#include "script/voxel_manager.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

constexpr uint32_t CROWD = 300;
constexpr Vector3 GOAL{1e6f, 0, 1e6f};

/// All are on their way to a target that is far in the future, so every pass moves and turns each of them.
void FilterEntities(benchmark::State& state)
{
    const auto entities = Make<Manager::EntityManager>();
    const auto filters = Make<Manager::FilterManager>();
    const auto formerManager = std::exchange(AppFacade::entityManager, entities);
    const auto voxels = Make<VoxelManager>();
    const auto formerVoxels = std::exchange(AppFacade::voxelManager, voxels);
    std::vector<Ref<GameObject>> objects;
    for (uint32_t id = 1; id <= CROWD; ++id) {
        const auto entity = Make<Entites::MovableEntity>(objects.emplace_back(GameObject::Create("walker")).Get());
        entity->id = id;
        entity->SetPositionAgent(entity->transform.Get());
        entity->SetAgentPos({static_cast<float>(id), 0, 1});
        entities->Register(id, entity.Get());
        filters->AddFilter(id);
        const int64_t now = Core::CoreManager::GetRenderTickCount();
        filters->AddFilterData(entity.Get(), now, GOAL, 90, 0);
        filters->AddFilterData(entity.Get(), now + 1'000'000'000, GOAL, 90, 0);
    }
    FrameLoop::Step(0.02f);
    for (auto _ : state) filters->CommonUpdate();

    for (const auto& object : objects) DestroyNow(object.Get());
    AppFacade::entityManager = formerManager;
    AppFacade::voxelManager = formerVoxels;
}

void InterpolateTransforms(benchmark::State& state)
{
    struct Walker {
        Transform* node;
        Vector3 position;
        float yaw;
    };
    std::vector<Walker> walkers;
    for (uint32_t i = 1; i <= CROWD; ++i)
        walkers.push_back({&GameObject::Create("walker")->transform(), {static_cast<float>(i), 0, 1}, 1});

    for (auto _ : state) {
        for (Walker& walker : walkers) {
            walker.position = Vector3::LerpUnclamped(walker.position, GOAL, 1e-9f);
            walker.yaw = Mathx::LerpAngle(walker.yaw, 90, 1e-9f);
            walker.node->SetPositionAndRotation(walker.position, Quaternion::Euler(0, walker.yaw, 0));
        }
    }
    for (const Walker& walker : walkers) DestroyNow(&walker.node->gameObject());
}

BENCHMARK(FilterEntities);
BENCHMARK(InterpolateTransforms);
const Ratio filterRatio("FilterEntities", "InterpolateTransforms", 2);

}

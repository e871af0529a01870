/*
 * Times how a crowd of 300 entities is moved, each time against a plain loop that writes as many
 * transforms. Crowd puts up the managers and registers the entities with their filters. One
 * benchmark runs only the filter pass between two samples, the other feeds new logic positions
 * through the entity and filter managers as a frame would. Clock and managers are shared by the
 * whole process, so they are set up and given back around the measured loops.
 */
#include "app/app_facade.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/filter_manager.h"
#include "entities/movable/movable_entity.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "render/quality/quality_manager.h"
#include "script/logic/core_manager.h"
#include "script/lua_arr_access.h"
#include "script/voxels/voxel_manager.h"
#include "standing.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

constexpr uint32_t CROWD = 300;
constexpr Vector3 GOAL{1e6f, 0, 1e6f};

/// Stands in for a script's position array.
struct PositionArray : LuaCSMemory::LuaArrAccess {
    // There is no range check. Indexes count from 1, so 1 to 4 are used for a position and an
    // angle, and slot 0 stays free.
    void SetDouble(int index, double value) override { slots[index] = value; }
    double slots[5] = {};
};

/// Registered entities with filters, without models and motors.
struct Crowd {
    Crowd()
    {
        for (uint32_t id = 1; id <= CROWD; ++id) {
            const auto& entity = members.emplace_back(Make<Entites::MovableEntity>(GameObject::Create("walker").Get()));
            // The same id names the entity, its registration and its filter. Ids start at 1, and
            // the id also spreads the crowd along x.
            entity->id = id;
            entity->SetPositionAgent(entity->transform.Get());
            entity->SetAgentPos({static_cast<float>(id), 0, 1});
            AppFacade::entityManager->Register(id, entity.Get());
            AppFacade::filterManager->AddFilter(id);
        }
    }
    ~Crowd()
    {
        // Runs before the fields are destroyed, so the managers below still stand while the
        // entities go. World data is removed for every entity, though only WalkEntities creates
        // it.
        for (const auto& entity : members) {
            entity->RemoveClientWorldDataPtr();
            DestroyNow(entity->gameObject.Get());
        }
    }

    // These four must stay above members: they are made before the constructor body uses the
    // facade's pointers, and destroyed after the entities are released.
    Standing<VoxelManager> voxels{AppFacade::voxelManager};
    Standing<Quality::QualityManager> quality{AppFacade::qualityManager};
    Standing<Manager::EntityManager> entities{AppFacade::entityManager};
    Standing<Manager::FilterManager> filters{AppFacade::filterManager};
    std::vector<Held<Entites::MovableEntity>> members;
};

/// All are on their way to a target that is far in the future, so every pass moves and turns each of them.
void FilterEntities(benchmark::State& state)
{
    const Crowd crowd;
    Manager::FilterManager& filters = *crowd.filters.manager;
    const int64_t now = Core::CoreManager::GetRenderTickCount();
    for (const auto& entity : crowd.members) {
        // The two samples differ only in their time, by a billion ticks.
        filters.AddFilterData(entity.Get(), now, GOAL, 90, 0);
        filters.AddFilterData(entity.Get(), now + 1'000'000'000, GOAL, 90, 0);
    }
    // One frame passes after the samples are in, and none inside the measured loop.
    FrameLoop::Step(0.02f);
    for (auto _ : state) filters.CommonUpdate();
}

/// Every frame brings a new logic position for each, which is more often than in the game.
void WalkEntities(benchmark::State& state)
{
    const Crowd crowd;
    crowd.voxels.manager->Init();
    crowd.voxels.manager->onBornInNewSpace();
    for (const auto& entity : crowd.members) {
        entity->RegPosAccess(Make<PositionArray>().Get());
        entity->CreateClientWorldDataPtr();
        entity->clientWorldDataPtr->set_pos_flag = 1;
    }
    // The clock is global and the loop pushes it on, so its value is put back afterwards for the
    // benchmarks that follow.
    const double start = Time::time;
    int step = 0;
    for (auto _ : state) {
        Time::time += 0.02;
        // Goes 0, 8, 16 up to 99,992 and back to 0 after 12,500 frames, so x changes every frame
        // but stays bounded however long the benchmark runs.
        step = (step + 8) % 100'000;
        for (const auto& entity : crowd.members) entity->clientWorldDataPtr->x = step;
        // Takes in the positions written above before the update passes run; the late pass closes
        // the frame.
        crowd.entities.manager->UpdateActorPosition();
        crowd.entities.manager->CommonUpdate();
        crowd.filters.manager->CommonUpdate();
        crowd.entities.manager->CommonLateUpdate();
    }
    Time::time = start;
    crowd.voxels.manager->Destroy();
}

void WriteTransformsAndArrays(benchmark::State& state)
{
    std::vector<std::pair<Transform*, Held<LuaCSMemory::LuaArrAccess>>> walkers;
    for (uint32_t i = 0; i < CROWD; ++i) walkers.emplace_back(&GameObject::Create("walker")->transform(), Make<PositionArray>());

    Vector4 place{0, 0, 0, 90};
    for (auto _ : state) {
        for (const auto& [node, array] : walkers) {
            // x grows from walker to walker, by about 3 over the 300 of them, and is set back
            // after the pass. Telling the compiler that place may have changed keeps it from
            // working out the constant rotation once, outside the loop.
            place.x += 0.01f;
            benchmark::DoNotOptimize(place);
            node->SetPositionAndRotation(place.XYZ(), Quaternion::Euler(0, place.w, 0));
            // Slots 1 to 3 get the position and slot 4 the angle.
            for (int i = 0; i < 4; ++i) array->SetDouble(i + 1, place[i]);
        }
        place.x = 0;
    }
    for (const auto& [node, array] : walkers) DestroyNow(&node->gameObject());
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
            // A billionth of the way each time: from x = 1 the first step is about 0.001. So the
            // walkers keep moving without getting near the goal, and each pass costs the same. The
            // result is stored, so the next pass goes on from it.
            walker.position = Vector3::LerpUnclamped(walker.position, GOAL, 1e-9f);
            walker.yaw = Mathx::LerpAngle(walker.yaw, 90, 1e-9f);
            walker.node->SetPositionAndRotation(walker.position, Quaternion::Euler(0, walker.yaw, 0));
        }
    }
    for (const Walker& walker : walkers) DestroyNow(&walker.node->gameObject());
}

BENCHMARK(FilterEntities);
BENCHMARK(InterpolateTransforms);
BENCHMARK(WalkEntities);
BENCHMARK(WriteTransformsAndArrays);
const Ratio walkingRatio("WalkEntities", "WriteTransformsAndArrays", 3);
// If the filter pass takes more than twice the baseline but less than Ratio::Unnoticed, the
// reporter prints it as unnoticed instead of missed.
const Ratio filterRatio("FilterEntities", "InterpolateTransforms", 2, Ratio::Unnoticed);

}

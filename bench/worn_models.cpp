/*
 * Measures what dressing a character costs against instantiating five prefabs directly, and what
 * idle models cost per frame against components with empty hooks. Crowd ties booting, creating,
 * undressing and destroying the models to its scope, and Person supplies the record that they
 * wear. Both sides of a ratio use the same count, Dressed or Idle, so their times can be compared
 * directly.
 */
#include "app/app_facade.h"
#include "booted_game.h"
#include "character/model/model_view.h"
#include "entities/records/view_info_entity.h"
#include "host/assets/instantiate.h"
#include "host/render/drawing/mesh_queue.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/passes.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "resources/resources_manager.h"

#include <benchmark/benchmark.h>

// These boot the whole game, which can't be undone. The file's name makes them the last to run.

using namespace Draxen;
using Game::ModelView;

namespace
{

constexpr int Dressed = 50, Idle = 200;
constexpr float Frame = BootedGame::Frame;

/// A skeleton with its controller, and four parts.
Held<Entites::ViewInfoEntity> Person()
{
    const auto record = Make<Entites::ViewInfoEntity>();
    // Both names refer to one object, so what is set through parts below also shows in the record.
    const auto parts = record->modelInfo = Make<Entites::ModelInfo>();
    // Folder 10004 and part number 1 match the prefabs that InstantiateTemplates loads, such as
    // 10004_1_body, so the two must change together.
    record->animFolder = parts->physique = 10004;
    record->animatorName = "10004_ani";
    parts->body = parts->hair = parts->face = parts->eyeball = 1;
    return record;
}

/// Empty models that load synchronously.
struct Crowd {
    std::vector<Ref<ModelView>> models;

    explicit Crowd(int count)
    {
        BootedGame::Ensure();
        for (int i = 0; i < count; ++i) {
            const auto root = GameObject::Create("ModelRoot");
            const auto model = models.emplace_back(root->AddComponent<ModelView>());
            model->CreateDependencyView(&root->transform(), 0, true);
            model->Initialize(&root->transform());
            // This has to be set before the first Dress, or the timed call could return with parts
            // still loading.
            model->forceSyncLoad = true;
        }
    }
    ~Crowd()
    {
        Undress();
        for (const auto& model : models) DestroyNow(&model->gameObject());
    }
    // Without an argument, each call builds one new record, which all the models of that call
    // share.
    void Dress(const Held<Entites::ViewInfoEntity>& record = Person()) const
    {
        for (const auto& model : models) model->ChangeModel(record.Get());
    }
    void Undress() const
    {
        for (const auto& model : models) model->DestroyAllModel(true);
        // The frame lets work put off by the removal finish here, outside the timed part of
        // DressCharacters.
        FrameLoop::Step(Frame);
    }
};

void DressCharacters(benchmark::State& state)
{
    // The single model stays dressed while the crowd undresses, so the shared resources keep a
    // user and the timed part doesn't load them again.
    const Crowd keepsCachesWarm(1), crowd(Dressed);
    keepsCachesWarm.Dress();
    crowd.Dress();
    for (auto _ : state) {
        state.PauseTiming();
        crowd.Undress();
        state.ResumeTiming();
        crowd.Dress();
    }
}

void InstantiateTemplates(benchmark::State& state)
{
    BootedGame::Ensure();
    std::vector<Ref<GameObject>> templates, instances;
    for (const std::string name : {"skeleton", "1_body", "1_face", "1_hair", "1_eyeball"}) {
        templates.push_back(AppFacade::resManager->LoadAsset<GameObject>("character/10004/prefabs/10004_" + name + ".prefab",
                                                                         Manager::LoadSessionKey::InvalidKey));
    }
    for (auto _ : state) {
        for (int i = 0; i < Dressed; ++i) {
            for (const auto& source : templates) instances.push_back(Manager::ResourcesManager::ResInstantiate(source));
        }
        state.PauseTiming();
        // The exchange leaves the list empty for the next iteration, so the 250 instances of this
        // one (50 times 5) are destroyed just once.
        for (const auto& instance : std::exchange(instances, {})) DestroyNow(instance.Get());
        FrameLoop::Step(Frame);
        state.ResumeTiming();
    }
    for (auto& source : templates) AppFacade::resManager->UnloadAsset(source, Manager::LoadSessionKey::InvalidKey);
}

/// The two update passes. They include the game's managers, one of which ticks the models' queues.
void RunIdleFrames(benchmark::State& state)
{
    // One whole frame runs first, so that what new objects do only once stays out of the timing.
    FrameLoop::Step(Frame);
    for (auto _ : state) {
        Passes::Run(Passes::Update);
        Passes::Run(Passes::LateUpdate);
        MeshQueue::Get().Clear();  // no camera takes what the scenery gives
    }
}

void IdleModels(benchmark::State& state)
{
    const Crowd crowd(Idle);
    const auto record = Person();
    record->animatorName.clear();  // controllers have a benchmark of their own
    crowd.Dress(record);
    RunIdleFrames(state);
}

// Both overrides are empty, so the baseline is the bare cost of calling them.
class Hooks : public Component
{
protected:
    void Update() override {}
    void LateUpdate() override {}
};

void IdleComponents(benchmark::State& state)
{
    BootedGame::Ensure();
    std::vector<Ref<Hooks>> components;
    for (int i = 0; i < Idle; ++i) components.push_back(GameObject::Create("empty")->AddComponent<Hooks>());
    RunIdleFrames(state);
    for (const auto& component : components) DestroyNow(&component->gameObject());
}

}

// The count is fixed because the library would choose it by the timed part alone, and the paused
// clean-up could then make the run very long.
BENCHMARK(DressCharacters)->Iterations(100);
BENCHMARK(InstantiateTemplates)->Iterations(100);
static const Ratio dressingRatio("DressCharacters", "InstantiateTemplates", 4.5);

BENCHMARK(IdleModels);
BENCHMARK(IdleComponents);
static const Ratio idleRatio("IdleModels", "IdleComponents", 2, Ratio::Unnoticed);

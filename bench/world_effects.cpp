/*
 * Times the effect system in two pairs. The first updates 500 running effects on walking owners,
 * next to a loop that moves as many roots and counts down as many plain records. The second plays
 * and stops a single effect, next to only taking an instance from the cache and giving it back.
 * All four build their owners with the same helper, which creates the objects and generators and
 * ends them again.
 */
#include "../tests/support/effect_description.h"
#include "app/app_facade.h"
#include "booted_game.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "resources/caches/effect_cache.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using Game::EffectMountType;

namespace
{

// Owner ids count down from FIRST_OWNER: -1000 to -1099 for a hundred owners.
constexpr int OWNERS = 100, EFFECTS_EACH = 5, FIRST_OWNER = -1000;
constexpr const char* PATH = "meadow/frost";

/// Owners without models, whose effects last for hours.
struct Owners {
    explicit Owners(int count, int effectsEach)
    {
        BootedGame::Ensure();
        for (int i = 0; i < count; ++i) {
            // Two levels: the agent hangs below the root, and only the agent moves. The destructor
            // finds the root again through agent->parent() and destroys both with it.
            Transform& root = GameObject::Create("owner")->transform();
            Transform& agent = GameObject::Create("agent")->transform();
            agent.SetParent(&root);
            agents.push_back(&agent);
            const auto& generator = generators.emplace_back(AppFacade::effectManager->CreateGenerator(FIRST_OWNER - i));
            generator->Setup(&agent, &root);
            // With 0 effects each, the generators are set up but nothing plays, as the second pair
            // needs.
            for (int effect = 0; effect < effectsEach; ++effect)
                generator->PlayEffect(
                    "glow", EffectDescription(PATH, EffectMountType::FollowPosition).Set(Entites::EffectMemId::duration, 1e9),
                    true, true);
        }
    }
    ~Owners()
    {
        // The generators are ended first, while the transforms given to Setup still exist.
        for (const auto& generator : generators) AppFacade::effectManager->OnOwnerDestroy(generator->ownerId, true);
        for (Transform* agent : agents) DestroyNow(&agent->parent()->gameObject());
    }
    void Walk()
    {
        // Grows with every call, so the agents have a new position in each iteration and following
        // them is never for nothing.
        way += 0.1f;
        for (Transform* agent : agents) agent->SetLocalPosition({way, 0, 0});
    }

    // Bare pointers, valid because the objects are destroyed only in the destructor.
    std::vector<Transform*> agents;
    std::vector<Held<Game::EffectGenerator>> generators;
    float way = 0;
};

void UpdateEffects(benchmark::State& state)
{
    Owners owners(OWNERS, EFFECTS_EACH);
    for (auto _ : state) {
        owners.Walk();
        AppFacade::effectManager->CommonUpdate();
    }
}

void CountDownRecords(benchmark::State& state)
{
    // With 1e9 left at speed 1 no record runs out, so every pass does the same work.
    struct Record {
        float left = 1e9f, speed = 1;
    };
    Owners owners(OWNERS, EFFECTS_EACH);
    std::vector<Transform*> roots;
    // Taken from the generators, so these pointers hold only as long as owners does.
    for (const auto& generator : owners.generators) roots.push_back(generator->positionRoot.Get());
    std::vector<Record> records(OWNERS * EFFECTS_EACH);
    for (auto _ : state) {
        owners.Walk();
        // One move for each of the 100 owners, while the countdown below runs over all 500
        // records.
        for (size_t i = 0; i < roots.size(); ++i) roots[i]->SetPosition(owners.agents[i]->position());
        int ended = 0;
        // Subtracts and then compares what is left: the comparison adds 1 for each record at or
        // below zero.
        for (Record& record : records) ended += (record.left -= BootedGame::Frame * record.speed) <= 0;
        benchmark::DoNotOptimize(ended);
    }
}

void PlayAndEndEffect(benchmark::State& state)
{
    const Owners owner(1, 0);
    Game::EffectGenerator& generator = *owner.generators[0];
    const EffectDescription effect(PATH, EffectMountType::FollowPosition);
    for (auto _ : state) {
        // The id that PlayEffect returns goes straight to StopEffectById, so effects don't pile up
        // over the iterations.
        generator.StopEffectById(generator.PlayEffect("glow", effect, true, true), true);
        FreeEnded();
    }
}

void TakeAndReturnInstance(benchmark::State& state)
{
    const Owners owner(1, 0);
    Load::EffectCache& cache = Load::EffectCache::Instance();
    for (auto _ : state) {
        const auto item = cache.TryGet(PATH, true);
        // Hanging the instance below the owner's root is timed too, not just the cache.
        item->target->SetParent(owner.generators[0]->positionRoot.Get(), false);
        cache.Return(item);
        // Both loops of this pair free ended objects in each iteration, so that cost is in both
        // times.
        FreeEnded();
    }
}

}

BENCHMARK(UpdateEffects);
BENCHMARK(CountDownRecords);
static const Ratio updating("UpdateEffects", "CountDownRecords", 3, Ratio::Unnoticed);

BENCHMARK(PlayAndEndEffect);
BENCHMARK(TakeAndReturnInstance);
static const Ratio playing("PlayAndEndEffect", "TakeAndReturnInstance", 3, Ratio::Unnoticed);

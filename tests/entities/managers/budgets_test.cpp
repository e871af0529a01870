/*
 * Sets up managers by hand, steps them with Update and reads back what they left on views, layers
 * and the global wind. The first two tests share out dynamic bones and follow the wind, the others
 * watch the frame rate and the hiding of models and effects. Quality, wind, config and time are
 * shared state that the tests write directly, so the frame count and the time source are put back
 * at the end.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "core/engine/transform_ex.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/instance_sort_manager.h"
#include "entities/managers/performance_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "support/manager_test.h"
#include "support/running_scripts.h"
#include "support/scoped_manager.h"
#include "weather/weather_context.h"

using namespace Draxen;
using namespace Draxen::Manager;

namespace
{

/// The last object of a new chain of objects.
Ref<GameObject> Chain(Ref<GameObject> parent, std::initializer_list<const char*> names)
{
    // The parameter is a copy that steps down with each new object: {"a", "b", "fire"} under world
    // builds world/a/b/fire and returns fire. An empty list returns the parent itself.
    for (const char* name : names) {
        const Ref<GameObject> child = GameObject::Create(name);
        child->transform().SetParent(&parent->transform());
        parent = child;
    }
    return parent;
}

}

// Three models may have dynamic bones, two of them with high collision. Models 1 to 4 stand at 5,
// 1, 3 and 9: the main player's, 4, is served first though farthest, 2 gets the other high
// collision, 3 the last plain grant and 1 nothing, hence "0212".
TEST(DynamicPhysicTest, BudgetsGoToTheMainPlayerAndTheNearest)
{
    const Ref<GameObject> scene = GameObject::Create("scene");
    ScopedManager<EntityManager> entities{AppFacade::entityManager, false};
    ScopedManager<Quality::QualityManager> quality{AppFacade::qualityManager};
    ScopedManager<InstanceSortManager> sorter{AppFacade::instanceSortManager};
    Managed<DynamicPhysicManager> physics;
    quality->current = Make<Quality::CustomDetailQuality>();
    quality->current->charAnim.dynamicBoneEntityCount = 3;
    quality->current->charAnim.dynamicBoneHighCollisionEntityCount = 2;
    const auto me = Make<Entites::EntityMainPlayer>(scene.Get());
    me->positionAgent = &scene->transform();
    entities->RegisterMainPlayer(me.Get());

    std::vector<Held<DynamicBone::DynamicBoneView>> views;
    for (const float distance : {5.0f, 1.0f, 3.0f, 9.0f, 2.0f}) {
        Transform& root = Chain(scene, {"model"})->transform();
        root.SetPosition({distance, 0, 0});
        views.push_back(Make<DynamicBone::DynamicBoneView>());
        sorter->RegistSortData(static_cast<int>(views.size()), &root);
        physics->RegistDynamicBone(static_cast<int>(views.size()), views.back().Get());
    }
    sorter->SetMainPlayerInstanceId(4);
    // Model 5 stands at 2, nearer than model 3, so 3 gets its grant only if this call takes 5 out
    // of the sharing. The view is withdrawn before the list drops it.
    physics->UnregistDynamicBone(5);
    views.pop_back();

    // For each model: 2 with high collision, 1 with dynamic bones only.
    const auto grantsInFrame = [&](int frame) {
        Time::frameCount = frame;
        sorter.Update(0);
        physics.Update(0);
        std::string text;
        for (const auto& view : views) text += std::to_string(view->isEnableByQuality() + view->isHighCollision());
        return text;
    };
    const int frameBefore = Time::frameCount;
    EXPECT_EQ(grantsInFrame(10), "0212");
    EXPECT_FALSE(physics->CanCreateMoreDynamicBoneHighCollision());
    // Model 1 is now the nearest, but the grants of frame 10 still hold in frame 19. Frame 20
    // shares out anew: 1 rises to high collision, 2 falls to plain bones, 3 loses its place.
    scene->transform().Child(0)->SetPosition({0.5f, 0, 0});
    EXPECT_EQ(grantsInFrame(19), "0212");
    EXPECT_EQ(grantsInFrame(20), "2102");

    Time::frameCount = frameBefore;
    DestroyNow(scene.Get());
}

TEST(DynamicPhysicTest, WindRisesSmoothlyAndDiesAway)
{
    Managed<DynamicPhysicManager> physics;
    Time::deltaTime = 0.1f;
    DynamicPhysicManager::UpdateDynamicBoneWind(DynamicPhysicManager::WindLevel::NoWind);
    Weather::WeatherContext::customWind = true;
    // The vector is 50 long, yet one step of 0.1 seconds gives a power of just 0.5, as the wind
    // has to build up.
    Weather::WeatherContext::customWindDir = {30, 0, 40};
    physics.Update(0);
    EXPECT_TRUE(DynamicBoneSetting::globalWindEnabled);
    EXPECT_FLOAT_EQ(DynamicBoneSetting::globalWind[DynamicBoneSetting::Weak].power, 0.5f);

    Weather::WeatherContext::customWind = false;  // the weather's level counts again
    for (int i = 0; i < 1000; ++i) physics.Update(0);
    EXPECT_FALSE(DynamicBoneSetting::globalWindEnabled);

    const Ref<GameObject> fan = GameObject::Create("fan"), ship = GameObject::Create("ship");
    DynamicPhysicManager::AskForWind(fan, {.level = DynamicBoneSetting::Custom, .wind = {.power = 2}});
    DynamicPhysicManager::AskForWind(ship, {.wind = {.power = 3}});
    physics.Update(0);
    EXPECT_EQ(DynamicBoneSetting::globalWindLevel, DynamicBoneSetting::Weak);
    // The ship goes without withdrawing its request, so the next update has to drop it and turn to
    // the fan's.
    DestroyNow(ship.Get());
    physics.Update(0);
    EXPECT_TRUE(DynamicBoneSetting::globalWindEnabled);
    EXPECT_EQ(DynamicBoneSetting::globalWindLevel, DynamicBoneSetting::Custom);
    DynamicPhysicManager::WithdrawWind(fan);
    physics.Update(0);
    EXPECT_FALSE(DynamicBoneSetting::globalWindEnabled);
}

TEST(PerformanceTest, ReportsALowFrameRateUnlessSwitchedOffOrWaiting)
{
    RunningScripts scripts;
    scripts.Start();
    const auto allow = [&](bool on) {
        AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_FPS_MONITOR);
        AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_FPS_MONITOR, on);
    };
    TimeSource::UseFrames(Clock::UnixEpoch);
    Managed<PerformanceManager> perf;
    int reports = 0;
    // Runs fps * seconds frames, 24 for (8, 3), and returns the reports of this run alone, since
    // the exchange resets the count.
    const auto reportsAt = [&](int fps, int seconds) {
        for (int i = 0; i < fps * seconds; ++i) {
            TimeSource::Advance(1.0 / fps);
            perf.Update(0);
        }
        return std::exchange(reports, 0);
    };

    allow(false);
    perf->StartFrameCapture(1, 20, [&] { ++reports; });
    EXPECT_EQ(reportsAt(8, 3), 0);
    allow(true);
    perf->OnFocus(true);
    EXPECT_EQ(reportsAt(30, 3), 0);
    EXPECT_GT(reportsAt(8, 3), 16);

    // This silence ends by itself: 72 slow frames over 9 seconds bring no report, the next 3
    // seconds do, with no call between.
    perf->ChangeManualFpsState(true);
    EXPECT_EQ(reportsAt(8, 9), 0);
    EXPECT_FALSE(perf->GetFrameCaptureState());
    EXPECT_GT(reportsAt(8, 3), 0);

    // The callback stops its own capture while the manager is calling it, so 24 slow frames give a
    // single report.
    perf->StartFrameCapture(1, 20, [&] { ++reports, perf->StopFrameCapture(); });
    EXPECT_EQ(reportsAt(8, 3), 1);
    TimeSource::UseMachine();
}

// The mesh lies under ModelRoot and counts as a model; aura, beside that root, and fire, under
// WorldEffectRoot, count as effects. Either flag has to hide its own kind and leave the other
// alone.
TEST(PerformanceTest, HidesModelsAndEffectsApart)
{
    using namespace LayerDefine;
    while (const auto earlier = GameObject::Find("WorldEffectRoot")) DestroyNow(earlier.Get());  // of another test's managers
    const Ref<GameObject> monsters = GameObject::Create("Monster"), world = GameObject::Create("WorldEffectRoot");
    const Ref<GameObject> body = Chain(monsters, {"entity", "body"});
    const Ref<GameObject> mesh = Chain(body, {"ModelRoot", "part", "mesh"}), aura = Chain(body, {"aura"});
    const Ref<GameObject> fire = Chain(world, {"a", "b", "fire"});
    const auto layers = [&] { return std::array{mesh->layer, aura->layer, fire->layer}; };

    Managed<PerformanceManager> perf;
    perf->SetHidePlayerFlag(true);
    perf.Update(0);
    EXPECT_EQ(layers(), (std::array{LAYER_HIDE_ENTITY, 0, 0}));
    const Ref<GameObject> hair = Chain(mesh, {"hair"});  // loads later
    perf.Update(0);
    EXPECT_EQ(hair->layer, LAYER_HIDE_ENTITY);
    perf->SetHideEffectFlag(true);
    perf->SetHidePlayerFlag(false);
    perf.Update(0);
    // The mesh began on layer 0 but comes back on LAYER_MONSTER, so showing it again does not
    // restore the layer it had before.
    EXPECT_EQ(layers(), (std::array{LAYER_MONSTER, LAYER_HIDE_ENTITY, LAYER_HIDE_ENTITY}));
    perf->SetHideEffectFlag(false);
    EXPECT_EQ(layers(), (std::array{LAYER_MONSTER, LAYER_MONSTER, LAYER_HIDE_ENTITY}));

    TransformEx::ChangeLayersRecursively(body->transform(), LAYER_HIDE_ENTITY);  // the camera does, as he is at the lens
    // The mesh is already on the hidden layer when the flag is set, so clearing the flag must not
    // bring it back.
    perf->SetHidePlayerFlag(true);
    perf.Update(0);
    perf->SetHidePlayerFlag(false);
    EXPECT_EQ(mesh->layer, LAYER_HIDE_ENTITY) << "the camera still hides him";

    perf->SetHidePlayerFlag(true), perf->SetHideEffectFlag(true), perf->SetHideAnimFlag(true);
    perf->Destroy();  // the scripts that hid them end too
    EXPECT_FALSE(perf->GetPlayerFlag() || perf->GetEffectFlag() || perf->GetAnimFlag());

    DestroyNow(monsters.Get());
    DestroyNow(world.Get());
}

/*
 * Sets the weather's sources against one another and against the world around them: scripted,
 * special, cutscene and portrait profiles, areas, scene loads and unloads, absent assets, logins
 * and restarts. The sun's intensity and the fog weight serve as fingerprints, since the profiles
 * differ in them and so tell which one is in force. Several tests take the resource manager away
 * or destroy the weather system, after which later calls must bring back a working state. The
 * order of steps within a test is therefore part of what it checks.
 */
#include "character/lighting/character_light_controller.h"
#include "character/lighting/light_manager.h"
#include "cutscene/environment_handle.h"
#include "host/assets/instantiate.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/mesh.h"
#include "host/scene/time.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/allocations.h"
#include "weather/effects/lightning_player.h"
#include "weather/effects/painting_sky.h"
#include "weather/effects/particle_renderers.h"
#include "weather/effects/rain_splash_particles.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/character_component.h"
#include "weather/layers/fog_components.h"
#include "weather/layers/rain_component.h"
#include "weather/weather_scene_data.h"
#include "weather/weather_system_loop.h"
#include "weather/weather_template.h"
#include "weather/weather_utils.h"
#include "weather_fixture.h"

#include <algorithm>

// Four sources are switched on and then off in every order, and after each step the strongest one
// still set must light the sun.
TEST_ALONE(WeatherTest, TheStrongestSourceLeftShowsInAnyOrder)
{
    const Ref<WeatherProfile> cutscene = New<WeatherProfile>();
    system().GetCurrentWeather(cutscene.Get());
    cutscene->light.settings.scene.intensity = 3;

    // The index is also the rank, which is why the loop below lets the last set source win. With
    // sources 0 and 2 set the result is 3; with none it is the plain weather's 1.2.
    const float intensities[] = {1.6f, 0.1f, 3, 2};  // the weakest source's first
    const auto set = [&](int source, bool on) {
        if (source == 0) Run(on ? "weather.SetSpecialWeather('Fest', 0)" : "weather.SetSpecialWeather(nil, 0)");
        if (source == 1) Run(on ? "weather.ApplyCustomProfile(0, 0, 'eclipse', 0)" : "weather.CleanCustomProfile(0)");
        if (source == 2) WeatherManager::SetTimelineWeather(on ? cutscene.Get() : nullptr, 0);
        if (source == 3) Run(on ? "weather.SetUIAvatarWeather('studio', 0)" : "weather.SetUIAvatarWeather('', 0)");
    };
    // It has to start sorted, because next_permutation reports the end when it wraps round to the
    // sorted order. That gives 24 orders with eight checks each, and each order ends with all four
    // sources off.
    int order[] = {0, 1, 2, 3};
    bool isSet[4] = {};
    do {
        for (const bool on : {true, false}) {
            for (const int source : order) {
                set(source, isSet[source] = on);
                float expected = 1.2f;
                for (int i = 0; i < 4; ++i) expected = isSet[i] ? intensities[i] : expected;
                ASSERT_NEAR(sun().intensity, expected, 1e-5f) << source << on;
            }
        }
    } while (std::ranges::next_permutation(order).found);

    // What happens under an override shows after it; a cutscene may bring its own character light.
    CharacterModel pale;
    pale.enabled = true;
    pale.settings.ambient = Color::Blue;
    WeatherManager::SetTimelineWeather(cutscene.Get(), 0, &pale);
    EXPECT_EQ(ShaderGlobals::GetColor("_CharacterAmbient"), Color::Blue);
    // Both changes are made beneath the cutscene, so rain must not show yet. It has to be there as
    // soon as the cutscene's weather is cleaned.
    Run("weather.SetSpecialWeather('Festival', 0) weather.SetWeather(4, 0)");
    EXPECT_FALSE(WeatherContext::isRaining());
    WeatherLua::CleanTimelineWeather(0);
    EXPECT_TRUE(WeatherContext::isRaining());
}

TEST_ALONE(WeatherTest, AreasFadeAndAFadeCutOffGoesOnWithoutAJump)
{
    GoTo(Hollow);
    Play(1.3);
    const float halfWay = FogWeight();
    EXPECT_TRUE(halfWay > 0.1f && halfWay < 0.4f) << halfWay;
    // Breaks off the fade into the hollow, whose own fog weight is 0.5. The loop below allows 0.01
    // per frame, starting from the value at the cut, until the rain's 0.08 is reached.
    WeatherLua::SetWeather(Rain);
    float before = halfWay;
    while (system().inFade()) {
        Play(FRAME);
        EXPECT_NEAR(FogWeight(), before, 0.01f);
        before = FogWeight();
    }
    EXPECT_FLOAT_EQ(FogWeight(), 0.08f);

    WeatherLua::SetWeather(Sunny, 2);
    Play(1);
    const float lessRain = WeatherContext::rainAmount;
    // One of two seconds has passed, so the rain is about half gone when it is called back.
    EXPECT_TRUE(lessRain > 0.2f && lessRain < 0.8f) << lessRain;
    WeatherLua::SetWeather(Rain, 2);
    Play(FRAME);
    EXPECT_NEAR(WeatherContext::rainAmount, lessRain, 0.05f) << "it comes back from there";
    Play(2);
    EXPECT_FLOAT_EQ(WeatherContext::rainAmount, 1);

    // The hollow has only a sunny day of its own. The template's rain is lit from the same side.
    EXPECT_NEAR(sun().transform().eulerAngles().x, 30, 0.1f);
    WeatherLua::SetWeather(Sunny, 0);
    EXPECT_NEAR(sun().transform().eulerAngles().x, 30, 0.1f);
    EXPECT_FLOAT_EQ(sun().intensity, 1.2f);
    EXPECT_FLOAT_EQ(FogWeight(), 0.5f);
}

// On a moving platform positions are local to it, while areas and bolts are given in world space.
// Both have to be converted, each in its own direction.
TEST_ALONE(WeatherTest, OnAMovingPlatformAreasAndBoltsKeepTheirPlacesInTheWorld)
{
    WeatherContext::movingScenePosition = Hollow;
    WeatherContext::movingSceneRotation = Quaternion::Euler(0, 90, 0);
    // The inverse is a value of its own in the context and must match the rotation, or points
    // would be turned the wrong way.
    WeatherContext::movingSceneRotationInv = Quaternion::Euler(0, -90, 0);
    WeatherContext::movingScene = true;
    // The platform stands at the hollow, so its local origin is the hollow in the world, and the
    // hollow's fog is expected.
    GoTo({});
    Play(3);
    EXPECT_FLOAT_EQ(FogWeight(), 0.5f);  // of the hollow

    // The bolt's offset from the platform is (10, 90, 0). Turned back by 90 degrees about y, its x
    // becomes z, which gives (0, 90, 10).
    LightningPlayer::PlayLightning(Hollow + Vector3{10, 90, 0}, Hollow, 1);
    Play(0.1);
    EXPECT_LT(Vector3::Distance(Shown("_lightning").at(0)->transform().position(), {0, 90, 10}), 0.001f);
    WeatherContext::movingScene = false;
}

TEST_ALONE(WeatherTest, AScriptMaySetTheWeatherWhileItIsToldOfAChange)
{
    // The script sets another weather from inside the first SetWeather call. The outer call must
    // not overwrite the inner one when it resumes.
    Run("dz.me.entity.actionWindDirectionChanged = function(point) if point == 1 then weather.SetWeather(7, 1) end end");
    WeatherLua::SetWeather(Rain, 0);
    EXPECT_EQ(WeatherContext::weatherChangeAmount, 1);
    // The inner weather fades for one second, so after 1.1 seconds it must have replaced the rain
    // completely.
    Play(1.1);
    EXPECT_TRUE(WeatherContext::coverSnow() && !WeatherContext::isRaining());
}

TEST_ALONE(WeatherTest, WrongNamesAndNumbersLeaveTheWeatherRunning)
{
    Run("weather.ApplyCustomProfile('nowhere', 0) weather.SetSpecialWeather('nothing', 0)");
    EXPECT_FALSE(system().customProfile);
    // Without the resource manager the profile cannot be loaded. The second pass asks for the same
    // name again, so a failure that was remembered would show.
    const auto resources = std::exchange(AppFacade::resManager, nullptr);
    for (const bool available : {false, true}) {
        if (available) AppFacade::resManager = resources;
        WeatherLua::ApplyCustomProfile("eclipse", 0);
        EXPECT_EQ(static_cast<bool>(system().customProfile), available);
    }
    WeatherManager::SetCustomWeather(nullptr, 0);
    // In Lua 0/0 is NaN, which compares false with everything and so slips through simple range
    // checks. The mistakes follow one another without a reset, and the sun must keep its 1.2 after
    // each of them.
    for (const char* mistake : {"SetHour(9, 0)", "SetHour(-1)", "SetHour(1, 0/0)", "SetWeather(-5)", "SetWeather(2147483647, 0)",
                                "SetWeather(77, 0)"}) {
        Run(std::string("weather.") + mistake);
        Play(0.1);
        EXPECT_FLOAT_EQ(sun().intensity, 1.2f) << mistake;
    }
    Run("weather.PlayLightning(Vector3(0, 9, 0), Vector3(0, 9, 0), 2000000000)");
    EXPECT_EQ(log.Take("at most 100 bolts"), 1);
    // A good wind is set first, then one with NaN in it. The pcall swallows an error if the call
    // raises one, so the test goes on either way, and the wind on the bones must still be running.
    Run("weather.SetCustomWindDir(true, Vector3(20, 0, 0)) pcall(weather.SetCustomWindDir, true, Vector3(0/0, 0, 0))");
    Play(1);
    EXPECT_TRUE(DynamicBoneSetting::globalWindEnabled);
    WeatherLua::SetWeather(Rain, 0);
    EXPECT_TRUE(WeatherContext::underRain());
}

// Runs the same requests twice, first with no resource manager and then with it. Nothing may
// remember the first failure as a final answer.
TEST_ALONE(WeatherTest, WhatWasMissingIsLoadedWhenItIsWantedAgain)
{
    CachedAsset<Texture2D> slot("");
    WeatherParticleRenderer moths;
    moths.root = &walker->transform();
    moths.SetParticlePath("Scene/common/weather/fireflies.prefab");
    PaintingSky backdrop;
    WeatherSceneData& scene = *WeatherManager::instance->data;
    // Forgets the height map loaded earlier, so that it has to be fetched again below.
    RainSplashParticles::ResetSplashHeightMap();

    const auto resources = std::exchange(AppFacade::resManager, nullptr);
    for (const bool available : {false, true}) {
        if (available) AppFacade::resManager = resources;
        EXPECT_EQ(slot.Get(ResSceneConst::WEATHER_MOON_TEX_PATH) != nullptr, available);
        slot.Get("");
        moths.Apply(1);
        EXPECT_EQ(walker->transform().childCount() != 0, available);
        // Lets go of the particle between the passes, so the second one asks for it anew.
        moths.ReleaseParticleResources();
        backdrop.ChangePaintingSkyImmediatly("Scene/common/weather/painted_hills.prefab");
        EXPECT_NE(Shown("painted_hills(Clone)").empty(), available);
        RainSplashParticles::SetSplashHeightMap(scene.splashHeightMap, scene.splashHeightBounds, false);
    }
    backdrop.Dispose();
    WeatherLua::SetWeather(Rain, 0);
    // Covers the last request of the loop, whose result is not looked at there: the height map
    // refused in the first pass has to serve the splashes now.
    EXPECT_FALSE(Shown("splash").empty());
}

TEST_ALONE(WeatherTest, WithoutAnyAssetsTheLayersStillRun)
{
    const Ref<WeatherProfile> storm = New<WeatherProfile>();
    storm->Copy(*WeatherTemplate::GetProfile(HourType::Night, Storm));
    // The layers are handed over as member pointers of different types, hence the generic lambda.
    // With every layer enabled none can escape the run without assets.
    WeatherLayers::ForEach([&](const char*, auto model) { (storm.Get()->*model).enabled = true; });
    storm->hour = HourType::Night;
    storm->paintingSky.settings.prefab = "gone.prefab";
    storm->sunMoonStarry.settings.starry = 1;

    const auto resources = std::exchange(AppFacade::resManager, nullptr);
    // Destroyed after the resource manager is gone, so the new system has to be built without any
    // asset as well.
    WeatherSystem::DestroyInstance();
    WeatherManager::SetCustomWeather(storm.Get(), 0.5f);
    system().fog->SetMapEdgeFogActive(true, 0.1f);
    LightningPlayer::PlayLightning({}, Vector3::Up, 1);
    // The clock and the weather's loop are moved by hand, so no other system runs while the
    // resources are gone. The frames must outlast the half-second fade, since finished values are
    // checked.
    for (int i = 0; i < 60; ++i) {
        Time::time += FRAME;
        FrameSystems::Get<WeatherSystemLoop>()->OnUpdate();
    }
    AppFacade::resManager = resources;
    EXPECT_TRUE(WeatherContext::night == 1 && WeatherContext::underRain() && WeatherContext::starry == 1);
    EXPECT_EQ(sun().color, storm->light.settings.scene.color);
}

// A scene change drops what belonged to the old place, such as a custom profile, a shelter or edge
// fog. The weather of the game clock and a cutscene's profile are kept.
TEST_ALONE(WeatherTest, ASceneChangeResetsTheWeatherUnlessACutsceneHoldsIt)
{
    const auto changeScene = [] {
        Run("local scene = require 'game.scene' scene.change(scene.id)");
        ASSERT_TRUE(PlayUntil("dz.me"));
        Play(0.2);
    };
    // Set through the clock, so this rain outlives the change, while the eclipse on top of it does
    // not. That underRain holds afterwards also shows that the house was forgotten.
    Run("local clock = require 'game.clock' clock.setWeather(clock.RAIN, 0)");
    WeatherLua::ApplyCustomProfile("eclipse", 0);
    GoTo(House);
    changeScene();
    EXPECT_TRUE(WeatherContext::underRain() && !system().customProfile);
    EXPECT_FLOAT_EQ(sun().intensity, 0.25f);
    EXPECT_EQ(Shown("splash").size(), 1u);

    WeatherLua::SetTimelineWeather("studio", 0);
    // The edge fog belongs to the old map. It stays hidden behind the cutscene and must not turn
    // up once the cutscene's weather is cleaned.
    system().fog->SetMapEdgeFogActive(true, 0);
    changeScene();
    EXPECT_TRUE(system().currentProfile && system().currentProfile == system().timelineProfile);
    EXPECT_FALSE(WeatherContext::isRaining());
    WeatherLua::CleanTimelineWeather(0);
    EXPECT_TRUE(WeatherContext::underRain());
    EXPECT_FLOAT_EQ(FogWeight(), 0.08f) << "not that of the last map's edge";

    Run("weather.SetSpecialWeather('Fest', 0)");
    const Ref<GameObject> island = GameObject::Create("An additive scene's weather");
    // A manager that comes and goes with an additive scene must not take the special weather with
    // it when it is destroyed.
    island->AddComponent<WeatherManager>();
    DestroyNow(island.Get());
    Play(1);
    EXPECT_FLOAT_EQ(sun().intensity, 1.6f) << "the festival goes on";
}

// One long chain: shelters across an additive scene, profiles set inside it, a main scene whose
// own weather is off, and lights that must get back the values they were authored with. Each part
// starts from the state the one before has left.
TEST_ALONE(WeatherTest, AnAdditiveSceneTakesItsWeatherAlong)
{
    const Ref<WeatherManager> meadow = WeatherManager::instance;
    Ref<Scene> cave;
    const auto enterCave = [&](bool hasWeather) {
        const Ref<Scene> main = &Scenes::active();
        cave = Scenes::Create("Cave");
        if (!hasWeather) return;
        // New objects go into the active scene, so the cave is active just long enough to own the
        // weather object. The main scene must be active again before the manager starts.
        Scenes::SetActive(*cave);
        const Ref<GameObject> object = GameObject::Create("Weather");
        Scenes::SetActive(*main);
        // Inactive while the component is added, so that the manager has its data by the time it
        // wakes.
        object->SetActive(false);
        object->AddComponent<WeatherManager>()->data = meadow->data;
        object->SetActive(true);
        Play(0.2);
    };
    GoTo(House);
    enterCave(true);
    // The walker leaves the house while the cave is loaded. The shelter must not be remembered
    // from before, or entering the house again would go unnoticed.
    GoTo(Lawn);
    Scenes::Unload(*cave);
    GoTo(House);
    EXPECT_TRUE(WeatherContext::isInShelter) << "again";
    enterCave(true);
    Scenes::Unload(*cave);
    Play(0.2);
    EXPECT_TRUE(WeatherContext::isInShelter) << "from one house to the other";
    GoTo(Lawn);

    // A custom profile set while the cave is loaded has to go with it, whether or not the cave has
    // a manager of its own.
    for (const bool hasWeather : {true, false}) {
        enterCave(hasWeather);
        WeatherLua::ApplyCustomProfile("eclipse", 0);
        WeatherLua::SetTimelineWeather("studio", 0);
        WeatherLua::CleanTimelineWeather(0);
        EXPECT_NE(sun().intensity, 1.2f);
        Scenes::Unload(*cave);
        // Looked at straight after the unload, before a frame plays, so neither a gap nor a second
        // sky is accepted.
        EXPECT_EQ(Shown("skybox(Clone)").size(), 1u) << "no frame lacks a sky";
        Play(0.2);
        EXPECT_FALSE(system().customProfile);
        EXPECT_EQ(sun().intensity, 1.2f);
    }

    WeatherLua::SetWeather(Rain, 0);
    // Switching the manager off does not end the weather by itself. Only when the cave has come
    // and gone does the main scene count as one without weather.
    meadow->SetEnabled(false);
    Play(0.2);
    EXPECT_TRUE(WeatherContext::underRain()) << "the scene is still there";
    enterCave(true);
    LightningPlayer::PlayLightning({0, 90, 0}, {}, 3);
    Play(0.1);
    ASSERT_GT(WeatherContext::lightningStrength, 0);
    Scenes::Unload(*cave);
    EXPECT_FALSE(WeatherContext::isRaining()) << "the meadow has no weather now";
    // Long enough for a wind still running in the background to rise again.
    Play(3);
    EXPECT_EQ(WeatherContext::windStrength, 0) << "nor does the storm's wind rise again";

    // The same lamp scenario runs twice, first after a storm and then after the portrait weather
    // of the first pass, since either could leave values in a newly made light.
    for (const char* before : {"the storm", "a portrait"}) {
        const Ref<Light> lamp = GameObject::Create("Lamp")->AddComponent<Light>();
        lamp->intensity = 0.7f;
        lamp->transform().SetRotation(Quaternion::Euler({50, 0, 0}));
        lamp->gameObject().AddComponent<WeatherLight>();
        Play(3);
        EXPECT_EQ(&sun(), lamp.Get());
        EXPECT_FLOAT_EQ(lamp->intensity, 0.7f) << "as authored, after " << before;
        EXPECT_FALSE(lamp->useCustomShadowDirection);
        EXPECT_EQ(FogWeight(), 0);
        // The portrait replaces this mode with Custom. Flat is set further down while the portrait
        // is still open, and Flat has to survive its end, not this older value.
        RenderSettings::ambientMode = AmbientMode::ThreeColors;
        WeatherLua::SetUIAvatarWeather("studio", 2);
        Play(FRAME);
        EXPECT_NEAR(lamp->intensity, 0.7f, 0.01f) << "the portrait's weather begins from there";
        WeatherLua::SetUIAvatarWeather("studio", 0);
        EXPECT_NE(lamp->intensity, 0.7f);
        EXPECT_NE(FogWeight(), 0);
        EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::Custom);
        RenderSettings::ambientMode = AmbientMode::Flat;  // as another scene has it
        system().character->OnLightChanged();
        // Two seconds are asked for, but there is no weather beneath to fade to, so the authored
        // light must be back without a frame played.
        WeatherLua::SetUIAvatarWeather("", 2);
        EXPECT_FLOAT_EQ(lamp->intensity, 0.7f) << "and again without the portrait, at once";
        EXPECT_EQ(lamp->shadows, LightShadows::None);
        AppFacade::lightManager->HideFillLight();  // as a photograph ends
        EXPECT_FALSE(lamp->useCustomShadowDirection);
        EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::Flat);
        EXPECT_EQ(FogWeight(), 0);
        EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), Vector4());
        EXPECT_TRUE(WeatherParticle::wonderVisible) << "also for the next scene";

        // Makes the cutscene the first to use a fresh system, so there is no earlier weather whose
        // light it could borrow. Changing only the fog must leave the lamp alone.
        WeatherSystem::DestroyInstance();  // the scene's first weather is that of a cutscene
        StoryTelling::EnvironmentHandle::WeatherSet cutscene(nullptr);
        cutscene.ModifyFogNotSave(10, 1, 0.5f);
        cutscene.RefereshProfile(nullptr, 0);
        // Dispose stands at the end of the body, so the first pass checks during the cutscene and
        // the second after it.
        for (const char* when : {"in a cutscene that changes only the fog", "after it"}) {
            EXPECT_FLOAT_EQ(lamp->intensity, 0.7f) << when;
            EXPECT_NEAR(ShaderGlobals::GetVector("_WaterLightDir").y, -lamp->transform().forward().y, 1e-4) << when;
            // The lamp points 50 degrees down, so its forward y is -sin(50°), about -0.766.
            EXPECT_LT(lamp->transform().forward().y, -0.7f) << when;
            cutscene.Dispose();
        }
    }

    const Ref<Light> lamp = &sun();
    // The cave's own light is either destroyed beforehand or goes with its scene. In both cases
    // the lamp must get back its 0.7.
    for (const bool isPutOut : {true, false}) {
        enterCave(true);
        EXPECT_NE(lamp->intensity, 0.7f);
        const Ref<Scene> main = &Scenes::active();
        Scenes::SetActive(*cave);
        const Ref<GameObject> torch = GameObject::Create("Torch");
        Scenes::SetActive(*main);
        torch->AddComponent<Light>();
        torch->AddComponent<WeatherLight>();
        Play(0.1);
        EXPECT_NE(lamp->intensity, 0.7f) << "the cave's weather has lit both";
        if (isPutOut) {
            DestroyNow(torch.Get());
            Play(0.1);
        }
        // A copy of the profile is applied and destroyed at once, so the system holds a dead
        // profile when the cave is unloaded and must still find its way back.
        const Ref<WeatherProfile> caves = Instantiate(system().currentProfile.Get());
        system().ApplyValue(caves.Get(), 0);
        DestroyNow(caves.Get());  // as the assets of a scene do
        Scenes::Unload(*cave);
        EXPECT_FLOAT_EQ(lamp->intensity, 0.7f);
        EXPECT_TRUE(Shown("skybox(Clone)").empty());
        EXPECT_EQ(WeatherSystem::context().camera->clearFlags, CameraClear::Sky);
    }
    // The camera's own setting is not the default here, so a portrait that overwrites it, or
    // resets it to Sky when it closes, would be noticed.
    WeatherSystem::context().camera->clearFlags = CameraClear::SolidColor;
    for (const char* portrait : {"studio", ""}) {
        WeatherLua::SetUIAvatarWeather(portrait, 0);
        EXPECT_EQ(WeatherSystem::context().camera->clearFlags, CameraClear::SolidColor);
    }
}

TEST_ALONE(WeatherTest, TheNightEndsWithItsSceneAlsoWhereTheNextSunIsYetToCome)
{
    WeatherLua::SetHour(3, 0);
    ASSERT_EQ(ShaderGlobals::GetFloat("_NightScale"), 1);
    const Ref<Scene> meadow = &Scenes::active();
    // The new scene has no light, so the night must be undone in the shader globals without a sun
    // to apply it to.
    Scenes::SetActive(*Scenes::Create("loading"));
    Scenes::Unload(*meadow);
    ASSERT_FALSE(WeatherSystem::context().light);
    EXPECT_EQ(ShaderGlobals::GetFloat("_NightScale"), 0);
    EXPECT_EQ(WeatherContext::nightLightmap, 0);
    EXPECT_EQ(ShaderGlobals::GetColor("_CharacterAmbient"), Color::Black);
    CharacterLightController& people = CharacterLightController::instance();
    // The colour is changed from outside, so the white below can only come from the character
    // layer writing its value without a weather.
    people.SetLightColor(Color::Black, {}, 0);  // by a stage for close-ups
    WeatherSystem::instance().character->ApplyValue(1);
    EXPECT_EQ(people.GetLightColor(), Color::White.WithAlpha(0)) << "as it closes";
}

TEST_ALONE(WeatherTest, PeopleAreLitLikeTheSceneUntilAWeatherComes)
{
    // With the manager off, the system built next has no profile, which the ASSERT below confirms.
    // The old light controller is dropped too, so nothing from an earlier weather is left in it.
    WeatherManager::instance->SetEnabled(false);
    WeatherSystem::DestroyInstance();
    CharacterLightController::DestroyInstance();
    ShaderGlobals::SetColor("_CharacterLightColor", Color::Black);  // as when the game starts
    ASSERT_FALSE(system().currentProfile);

    CharacterLightController& people = CharacterLightController::instance();
    people.SetUIAvatarModeLight(&sun(), {}, true, true, false);
    // A null light ends the portrait mode. The direction has to return to zero and the sun must
    // lose its custom shadow direction.
    people.SetUIAvatarModeLight(nullptr, {}, true, true, false);
    EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), Vector4()) << "after a portrait";
    EXPECT_FALSE(sun().useCustomShadowDirection);
    AppFacade::lightManager->HideFillLight();
    EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), Vector4()) << "after a photograph";
    AppFacade::lightManager->ShowCloseLight();
    EXPECT_EQ(people.GetLightColor(), Color::White.WithAlpha(0)) << "from near";
}

TEST_ALONE(WeatherTest, ACutsceneWithoutAWeatherGoesOnInTheSameNight)
{
    WeatherLua::SetHour(3, 0);
    system().currentProfile->name = "meadow_night";  // volumes of cloud go by the name
    // Switched off by hand on the current profile only. A cutscene that started from a template
    // instead of the present weather would bring the layer back, and would also lose the name set
    // above.
    system().character->current.enabled = false;
    StoryTelling::EnvironmentHandle::WeatherSet weather(nullptr);
    weather.ModifyMianlight({50, 0, 0}, Color::White, 2, 1, 1);
    EXPECT_FALSE(system().character->current.enabled);
    EXPECT_FLOAT_EQ(sun().intensity, 2);
    EXPECT_EQ(WeatherContext::night, 1);
    EXPECT_TRUE(system().currentProfile->NameContains("meadow_night"));
    weather.Dispose();
    EXPECT_EQ(WeatherContext::night, 1);
}

// Returning to the login has to destroy what the weather made at run time, then build the same
// storm again in the same shelter.
TEST_ALONE(WeatherTest, BackToLoginInAStormLeavesNothingAndBeginsAnew)
{
    WeatherLua::SetWeather(Storm, 0);
    GoTo(House);
    const Held<LightningPlayer> strike = LightningPlayer::PlayLightning({0, 90, 0}, {}, 2);
    Play(0.1);
    // A Ref turns false once its object is destroyed, so counting those still true finds
    // leftovers. Materials, mesh and profile are listed by hand because visiting the game objects
    // does not reach them.
    std::vector<Ref<Object>> owned{&MaterialOf("_lightning"), &MaterialOf("skybox(Clone)"), system().currentProfile,
                                   Shown("_lightning").at(0)->GetComponent<MeshFilter>()->sharedMesh};
    system().gameObject().Visit(true, [&](GameObject& object) { owned.push_back(&object); });
    AppFacade::resManager->OnBackToLogin();
    Play(FRAME);
    EXPECT_EQ(std::ranges::count_if(owned, [](const Ref<Object>& object) { return static_cast<bool>(object); }), 0);
    // The player is still held here, so it can be asked; it must know that its bolt is over.
    EXPECT_TRUE(strike->isScraped);
    EXPECT_TRUE(WeatherContext::isInShelter && WeatherContext::isLightning);
    EXPECT_EQ(Shown("rain").size(), 2u);

    LightningPlayer::PlayLightning({0, 90, 0}, {}, 1);
    Play(0.1);
    EXPECT_GT(WeatherContext::lightningStrength, 0);

    const std::vector<Ref<Object>> assets{ShaderGlobals::GetTexture("_EnvTexPBR"),
                                          ShaderGlobals::GetTexture("_RainRippleNormalTex")};
    // The count stays 0 when the cache does not know the asset, so a released asset and an unknown
    // one read alike.
    const auto holders = [](const Ref<Object>& asset) {
        int count = 0;
        AppFacade::resManager->textureCache->TryGetAssetRefCount(asset, count);
        return count;
    };
    // Exactly one holder after the rebuild: the old system has released its share and the new one
    // has not taken it twice.
    for (const Ref<Object>& asset : assets) EXPECT_EQ(holders(asset), 1);
    const Ref<WeatherManager> island = GameObject::Create("An additive scene's weather")->AddComponent<WeatherManager>();
    WeatherSystem::DestroyInstance();
    island->SetEnabled(false);
    WeatherManager::instance->SetEnabled(false);
    // With the system destroyed and both managers off, a script call must not bring a new system
    // to life, and the textures must stay released.
    WeatherLua::SetHour(3, 0);
    EXPECT_FALSE(WeatherContext::isInShelter || WeatherSystem::ready());
    for (const Ref<Object>& asset : assets) EXPECT_EQ(holders(asset), 0);
}

TEST_ALONE(WeatherTest, ARestartOnAMovingShelterBringsTheStormBack)
{
    WeatherLua::SetWeather(Storm, 0);
    // The shelter hangs on the walker, and that walker must not keep the rain away after the
    // restart.
    system().rain->OnEnterDynamicShelter(&walker->transform());
    LightningPlayer::PlayLightning({0, 90, 0}, {}, 2);
    const Ref<WeatherSystem> first = &system();
    // Both switches live in the static context, so they outlast the destroyed system unless the
    // restart clears them.
    Run("weather.LockUIAvatarUnderWater(true) weather.ForceCloseCharacterComponent()");
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ASSERT_TRUE(PlayUntil("dz.me"));
    WeatherLua::SetWeather(Storm, 0);
    Play(0.2);
    EXPECT_FALSE(WeatherContext::underWater || WeatherContext::closeCharacterComponent);
    EXPECT_FALSE(first);
    EXPECT_TRUE(WeatherContext::underRain() && WeatherContext::isThunderStorm);
    EXPECT_EQ(Shown("splash").size(), 1u);
    EXPECT_TRUE(MaterialOf("cloud(Clone)").GetTexture("_CloudMap"));
}

TEST_ALONE(WeatherTest, AClearedCustomCameraGivesWayToTheWorldCamera)
{
    const Ref<Camera> world = WeatherSystem::context().camera, other = GameObject::Create("Other")->AddComponent<Camera>();
    // Tilted 30 degrees about z, which gives a slope of sin(30°) = 0.5.
    other->transform().SetPositionAndRotation({5, 6, 7}, Quaternion::Euler(0, 0, 30));
    WeatherSystem::context().customCamera = other;
    Play(FRAME);
    EXPECT_EQ(WeatherSystem::context().cameraPos, (Vector3{5, 6, 7}));
    EXPECT_NEAR(ShaderGlobals::GetFloat("_CameraSlope"), 0.5f, 1e-4f);
    WeatherLua::SetHour(2, 0);
    EXPECT_EQ(other->clearFlags, CameraClear::SolidColor);
    Run("weather.SetWeatherCustomCamera(nil)");
    Play(FRAME);
    EXPECT_TRUE(world && WeatherSystem::context().camera == world);

    WeatherLua::SetHour(3, 0);
    const Vector3 atNight = sun().customShadowDirection;
    WeatherLua::SetHour(1, 0);
    EXPECT_GT(Vector3::Distance(sun().customShadowDirection, atNight), 0.1f);

    // The marker makes this light the sun. The hour then changes while the first sun is out of
    // use, so that one has to catch up with the night when the marker is switched off.
    const Ref<Light> stage = other->gameObject().AddComponent<Light>();
    const Ref<WeatherLight> marker = other->gameObject().AddComponent<WeatherLight>();
    Play(FRAME);
    EXPECT_EQ(&sun(), stage.Get());
    WeatherLua::SetHour(3, 0);
    marker->SetEnabled(false);
    Play(FRAME);
    EXPECT_EQ(sun().name(), "Sun");
    Play(0.2);
    EXPECT_LT(Vector3::Distance(sun().customShadowDirection, atNight), 0.001f) << "of the hour that came meanwhile";

    // Both cameras were changed at some time, so both must get their flags back, including the one
    // no longer in use.
    system().EndWeather();
    for (const Ref<Camera>& camera : {world, other}) EXPECT_EQ(camera->clearFlags, CameraClear::Sky) << camera->name();
}

TEST_ALONE(WeatherTest, SteadyFramesAndStepsOfAFadeAllocateNothing)
{
    const auto allocationsOfFrames = [] {
        // The loop is looked up before the counting starts, so the lookup itself cannot count as
        // an allocation of a frame.
        const Ref<WeatherSystemLoop> loop = FrameSystems::Get<WeatherSystemLoop>();
        const Allocations allocations;
        for (int i = 0; i < 12; ++i) {
            Time::time += FRAME;
            loop->OnUpdate();
        }
        return allocations.count();
    };
    WeatherLua::SetWeather(Rain, 0);
    Play(3);  // every frame of the ripples is loaded
    EXPECT_EQ(allocationsOfFrames(), 0u);
    WeatherLua::SetHour(3, 10);
    // A little past the middle of the ten-second fade, so the twelve frames counted are real steps
    // of it, as the check of inFade at the end confirms.
    Play(5.2);
    EXPECT_EQ(allocationsOfFrames(), 0u);
    EXPECT_TRUE(system().inFade());
}

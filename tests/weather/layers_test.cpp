/*
 * Drives the running weather through its script-facing calls and reads back what comes out of it:
 * shader globals and keywords, material values, particle rates, the sun's light and the static
 * WeatherContext. A test usually sets an hour, a weather or a profile with a fade length in
 * seconds, lets Play advance the time and then compares, frame by frame where a jump must be
 * caught. The system, the shader globals and WeatherContext are shared by all the steps of a test,
 * so later steps rely on what earlier ones left behind. Many fades are broken off on purpose, and
 * shelters and water entered and left, to see that the layers go on from the right state.
 */
#include "host/particles/wind.h"
#include "host/physics/dynamic_bone.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/quality_manager.h"
#include "weather/effects/lightning_player.h"
#include "weather/layers/rain_component.h"
#include "weather/layers/screen_components.h"
#include "weather/layers/sky_components.h"
#include "weather/models/quality_model.h"
#include "weather/weather_template.h"
#include "weather_fixture.h"

// Directions point the way the light travels, so the negated y is the height of its source. The
// lowest value of a whole fade shows how deep the source sank: the light that shines stops at the
// horizon, while the drawn sun goes on below it.
TEST_ALONE(WeatherTest, TheLightPassesTheHorizonAtSunsetAndSunrise)
{
    // Night comes first, so the second pass starts from a finished night and sees the sunrise.
    for (const int hour : {3, 1}) {
        WeatherLua::SetHour(hour, 4);
        float lowest = 1, lowestSun = 1;
        // One frame is played before the first look at inFade, and the frame that ends the fade is
        // not sampled. The checks after the loop therefore see the finished hour.
        for (Play(FRAME); system().inFade(); Play(FRAME)) {
            lowest = std::min(lowest, -WeatherSystem::context().lightDir.y);
            lowestSun = std::min(lowestSun, -ShaderGlobals::GetVector("_SkyboxSunDir").y);
        }
        const bool isNight = hour == 3;
        EXPECT_NEAR(lowest, 0, 0.03f);
        // Twelve degrees below the horizon is a height of -sin(12°), about -0.208.
        EXPECT_NEAR(lowestSun, -std::sin(12 * Mathx::DegreesToRadians), 0.001f);
        EXPECT_EQ(WeatherContext::night, isNight ? 1 : 0);
        EXPECT_EQ(static_cast<bool>(system().transform().Find("starry")), isNight);
        EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_MOON_SCATTERING_ON"));

        // The disc has to stand against the direction of the light, 1990 units from the camera, so
        // that shadows agree with the body seen in the sky. At night that body is the moon.
        const Vector3 disc = Shown(isNight ? "moon" : "sun").at(0)->transform().position() - WeatherSystem::context().cameraPos;
        EXPECT_LT(Vector3::Distance(disc, sun().transform().forward() * -1990), 0.1f);
        EXPECT_TRUE(Shown(isNight ? "sun" : "moon").empty());
    }
}

// Each case reaches one hour at once, starts a four-second fade to a second and breaks it off
// after three seconds for a third. The last case asks again for the hour already being faded to,
// which must not start over either.
TEST_ALONE(WeatherTest, SunAndMoonGoOnFromWhereAFadeWasCutOff)
{
    const struct {
        int before, begun, instead;
        const char* shown;
    } cases[] = {{1, 3, 1, "_SkyboxMoonDir"}, {3, 0, 1, "_SkyboxSunDir"}, {3, 1, 2, "_SkyboxSunDir"}, {3, 1, 3, "_SkyboxSunDir"}};
    for (const auto& c : cases) {
        WeatherLua::SetHour(c.before, 0);
        Play(FRAME);
        WeatherLua::SetHour(c.begun, 4);
        Play(3);
        WeatherLua::SetHour(c.instead, 4);
        // Taken before a frame of the new fade has played, so the first comparison already covers
        // the step across the cut.
        Vector3 before = ShaderGlobals::GetVector(c.shown).XYZ();
        for (Play(FRAME); system().inFade(); Play(FRAME)) {
            const Vector3 shown = ShaderGlobals::GetVector(c.shown).XYZ();
            EXPECT_LT(Vector3::Distance(shown, before), 0.1f) << c.before << c.begun << c.instead;
            EXPECT_LT(ShaderGlobals::GetVector("_WaterLightDir").w, 1.01f) << "of the sun that shines, not of a lower one";
            before = shown;
        }
    }
}

// Entering another area starts a change of its own in the middle of a change of hour. The night
// and the rising body must keep moving the way they were going and still arrive.
TEST_ALONE(WeatherTest, NightGoesOnFallingForWhoEntersAnotherArea)
{
    for (const int hour : {3, 1}) {
        GoTo(Lawn);
        WeatherLua::SetHour(hour, 2);
        Play(1.2);
        const float night = WeatherContext::night;
        // 1.2 of 2 seconds have passed. The wide range only makes sure that the fade is really
        // under way before the area changes.
        EXPECT_TRUE(night > 0.2f && night < 0.8f) << night;
        const char* const rising = hour == 3 ? "_SkyboxMoonDir" : "_SkyboxSunDir";
        const float risen = ShaderGlobals::GetVector(rising).w;
        EXPECT_GT(risen, 0.2f);
        GoTo(Hollow);
        EXPECT_GE(ShaderGlobals::GetVector(rising).w, risen);
        // Towards hour 3 the night grows to 1, towards hour 1 it shrinks to 0, so the comparison
        // turns round with the direction.
        EXPECT_TRUE(hour == 3 ? WeatherContext::night >= night : WeatherContext::night <= night) << WeatherContext::night;
        while (system().inFade()) Play(FRAME);
        EXPECT_EQ(WeatherContext::night, hour == 3 ? 1 : 0);
    }
}

// Rain is interrupted by a house, a moving shelter, both at once and a dive, and after each of
// them the same full set of values is expected. A layer that restores only part of its state fails
// in expectRainOutside.
TEST_ALONE(WeatherTest, RainComesBackAsItWasAfterSheltersAndWater)
{
    std::string events;
    WeatherContext::onUnderRainChanged.Add([&](bool under) { events += under ? "+" : "-"; });
    Run("told = '' dz.me.entity.actionInShelterChanged = function(inside) told = told .. (inside and 'i' or 'o') end");
    const auto expectRainOutside = [] {
        // A failed ASSERT returns from this lambda only; the test itself goes on.
        ASSERT_EQ(Shown("rain").size(), 1u);
        EXPECT_EQ(RateOf("rain"), 1500 * 7);
        EXPECT_EQ(RateOf("snow"), 0);
        EXPECT_EQ(RateOf("splash"), 1000);
        EXPECT_GT(RateOf("flow0"), 0);
        EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_RAINMAP"));
        EXPECT_EQ(ShaderGlobals::GetVector("_RainSnowParams"), (Vector4{1, 0, 0.15f, 0}));
        EXPECT_EQ(ShaderGlobals::GetFloat("_RainRippleStrength"), 1);
        EXPECT_FLOAT_EQ(FogWeight(), 0.08f);
    };
    WeatherLua::SetWeather(Rain, 0);
    // Despite its name the value is the share that remains: 0 stops the rain here, and 0.5 later
    // halves the snow from 500 to 250.
    AppFacade::qualityManager->current->sceneMat.weatherQuality.settings.rainDropReduce = 0;
    Run("Draxen.AppFacade.qualityManager:OnApplyWeatherQuality()");
    EXPECT_EQ(RateOf("rain"), 0);
    // An empty model puts the full rates back, on which all the numbers below depend.
    system().ApplyQuality({});
    expectRainOutside();
    EXPECT_EQ(MaterialOf("splash").GetVector("_SplashHeightScale"), (Vector4{0.005f, 0.02f, 0.0025f, 50}));

    GoTo(House);
    EXPECT_EQ(Shown("rain").at(1)->transform().position(), (Vector3{25, 2, 17}));
    EXPECT_EQ(RateOf("flow0"), 0);
    GoTo(Lawn);
    expectRainOutside();

    const Ref<GameObject> boat = GameObject::Create("Boat");
    GameObject::Create("Porthole")->transform().SetParent(&boat->transform());
    system().rain->OnEnterDynamicShelter(&boat->transform());
    // Walking through a house and out again while aboard must not end the moving shelter; only
    // OnLeaveDynamicShelter does that.
    GoTo(House);
    GoTo(Lawn);
    // The porthole shares the boat's place, so after the boat has moved to x = 50 the rain has to
    // be found at exactly that point.
    boat->transform().SetPosition({50, 0, 0});
    system().rain->UpdateDynamicShelterRainPoints();
    Play(FRAME);
    EXPECT_EQ(Shown("rain").at(0)->transform().position(), (Vector3{50, 0, 0}));
    system().rain->OnLeaveDynamicShelter();
    Play(FRAME);
    expectRainOutside();

    system().rain->OnEnterDynamicShelter(&boat->transform());
    GoTo(House);
    // The boat is left while standing in the house, so the house alone has to keep the walker dry
    // until the lawn is reached.
    system().rain->OnLeaveDynamicShelter();
    EXPECT_TRUE(WeatherContext::isInShelter);
    GoTo(Lawn);
    expectRainOutside();

    WeatherLua::LockUIAvatarUnderWater(true);
    // While the lock is held this call does not bring the walker to the surface: the rain stays
    // hidden and the fog stays dense.
    WeatherLua::SetUnderWater(false);
    EXPECT_TRUE(Shown("rain").empty() && !ShaderGlobals::IsKeywordEnabled("_RAINMAP"));
    EXPECT_GT(FogWeight(), 0.08f) << "that under water is denser";
    WeatherLua::UnlockUIAvatarUnderWater();
    WeatherLua::SetUnderWater(false);
    expectRainOutside();
    // One plus for the beginning of the rain, then a minus and a plus for each of the four
    // interruptions: the house, the boat, the boat with the house, and the dive. A doubled sign
    // would mean that a change was reported twice.
    EXPECT_EQ(events, "+-+-+-+-+");
    EXPECT_EQ(Lua<std::string>("told"), "ioioiio");

    // Rain that begins during a dive is there afterwards.
    WeatherLua::SetWeather(Sunny, 0);
    WeatherLua::SetUnderWater(true);
    WeatherLua::SetWeather(Rain, 0);
    WeatherLua::SetUnderWater(false);
    expectRainOutside();
    // The callback holds a reference to the local string, so it must be gone before the string is.
    WeatherContext::onUnderRainChanged.Clear();
}

// Flakes and cover run at different speeds. After 0.4 of 2 seconds the flakes fall at their full
// rate while the cover is still 0, and when the weather clears the flakes stop first and the cover
// lingers.
TEST_ALONE(WeatherTest, SnowFallsAtOnceAndSettlesSlowly)
{
    system().ApplyQuality({});
    WeatherLua::SetWeather(Snow, 2);
    Play(0.4);
    EXPECT_EQ(RateOf("snow"), 500);
    EXPECT_EQ(WeatherContext::snowCoverAmount, 0);
    Play(1.7);
    EXPECT_TRUE(WeatherContext::coverSnow());
    EXPECT_EQ(ShaderGlobals::GetTexture("_RainRippleNormalTex")->name, "snow_params_tex");
    EXPECT_EQ(RateOf("flow1"), 5);
    GoTo(House);
    GoTo(Lawn);
    EXPECT_EQ(ShaderGlobals::GetFloat("_RainRippleStrength"), 0);
    system().rain->SetSnowScreenActive(false);
    EXPECT_TRUE(Shown("flow1").empty());

    QualityModel low;
    low.settings.snowDropReduce = 0.5f;
    system().ApplyQuality(low);
    EXPECT_EQ(RateOf("snow"), 250);
    WeatherLua::SetWeather(Sunny, 2);
    Play(0.4);
    EXPECT_TRUE(RateOf("snow") == 0 && WeatherContext::coverSnow());
    Play(0.6);
    const float before = WeatherContext::snowCoverAmount;
    // Diving and surfacing within one frame hides and shows the layer in the middle of melting.
    // The cover must go on from its last value, not from full or from none.
    WeatherLua::SetUnderWater(true);
    WeatherLua::SetUnderWater(false);
    Play(FRAME);
    EXPECT_NEAR(WeatherContext::snowCoverAmount, before, 0.05f) << "after a dive";

    WeatherLua::SetWeather(Snow, 0);
    Play(FRAME);
    WeatherLua::LockUIAvatarUnderWater(true);  // meanwhile it melts, and falls anew
    WeatherLua::SetWeather(Rain, 0);
    Play(FRAME);
    WeatherLua::SetWeather(Snow, 2);
    // 1.2 of 2 seconds is 60 percent of the fade, yet less than 0.4 of cover is expected, because
    // the cover starts late.
    Play(1.2);
    WeatherLua::UnlockUIAvatarUnderWater();
    // Only one frame is played after each change, so the cover stays inside the same range for all
    // three passes, and a restart from 0 or 1 would show at once.
    for (const int next : {Sunny, Snow, Rain}) {
        const float cover = WeatherContext::snowCoverAmount;
        EXPECT_TRUE(cover > 0.1f && cover < 0.4f) << cover;
        WeatherLua::SetWeather(next, 2);
        Play(FRAME);
        EXPECT_NEAR(WeatherContext::snowCoverAmount, cover, 0.02f) << "where the weather before " << next << " is broken off";
    }
}

TEST_ALONE(WeatherTest, FogGivesWayAtTheEdgeAndStaysClosedUnderWater)
{
    EXPECT_EQ(ShaderGlobals::GetVector("_FogInfo2"), (Vector4{0.7f, 1 / 300.0f, 1.28f, 2}));
    Run("weather.SetMapEdgeFogActive(true, 0)");
    Play(0.1);
    // The weather changes underneath the edge fog, which keeps its own 0.15. Once the edge has
    // faded out, the rain's 0.08 must appear, not the value from before the rain.
    WeatherLua::SetWeather(Rain, 0);
    EXPECT_FLOAT_EQ(FogWeight(), 0.15f);
    Run("weather.SetMapEdgeFogActive(false, 0.5)");
    Play(0.6);
    EXPECT_FLOAT_EQ(FogWeight(), 0.08f);

    FogModel dense;
    dense.enabled = true;
    WeatherTemplate::defaultTemplate()->PreviewFogModel(dense);
    EXPECT_NE(FogWeight(), 0.08f);

    // Water would normally make the fog denser, but closing it by script is stronger and holds
    // until ResetFog.
    WeatherLua::CloseFog();
    WeatherLua::SetUnderWater(true);
    EXPECT_EQ(FogWeight(), 0);
    WeatherLua::ResetFog();
    EXPECT_EQ(ShaderGlobals::GetVector("_FogInfo3"), (Vector4{1, 3, 1.5f, 1}));
}

TEST_ALONE(WeatherTest, SkiesAndCloudsFadeIntoOneAnother)
{
    WeatherLua::SetWeatherLayer(9);
    WeatherLua::ApplyCustomProfile("eclipse", 0);
    Play(1);
    EXPECT_TRUE(Shown("skybox(Clone)").empty() && Shown("cloud(Clone)").empty());
    EXPECT_EQ(Shown("skybox_legacy(Clone)").at(0)->layer, 9);
    // Bounds that reach this far keep a dome from being culled wherever the camera looks.
    for (const char* dome : {"skybox_legacy(Clone)", "cloud_legacy(Clone)"})
        EXPECT_TRUE(Shown(dome).at(0)->GetComponent<Renderer>()->bounds().Contains({20'000, 0, 20'000}))
            << dome << " is everywhere";
    EXPECT_EQ(Shown("disc").at(0)->layer, 9) << "of the sun, which was there before";
    EXPECT_EQ(MaterialOf("skybox_legacy(Clone)").renderQueue(), 2480);
    EXPECT_NEAR(MaterialOf("cloud_legacy(Clone)").GetVector("_Coord").w, 0.037f, 0.003f);
    const auto effects = system().postProcessing->ppv().profile();
    EXPECT_TRUE(WeatherContext::sunShaftOn && effects->GetSettings<PostProcessing::Vignette>()->active);

    // The clouds of the rain come in from nothing, with their own map.
    WeatherLua::SetWeather(Rain, 0);
    // Taking the custom profile away uncovers the rain set beneath it. After two of four seconds
    // the two cloud domes carry half each, and the vignette is down to half as well.
    WeatherManager::SetCustomWeather(nullptr, 4);
    Play(2);
    EXPECT_NEAR(effects->GetSettings<PostProcessing::Vignette>()->intensity, 0.25f, 0.02f);
    EXPECT_NEAR(MaterialOf("cloud(Clone)", 0).GetFloat("_CloudAmount"), 0.5f, 0.03f);
    EXPECT_NEAR(MaterialOf("cloud(Clone)", 1).GetFloat("_CloudAmount"), 0.5f, 0.03f);
    Play(2.1);
    EXPECT_EQ(Shown("cloud(Clone)").size(), 1u);
    EXPECT_EQ(MaterialOf("cloud(Clone)").GetTexture("_CloudMap")->name, "overcast");
    // Sums over the domes that show the given map, so a check does not depend on which dome has
    // which map, and a map that is not shown weighs 0.
    const auto weightOf = [](std::string_view map) {
        float weight = 0;
        for (size_t i = 0; i < Shown("cloud(Clone)").size(); ++i) {
            const Material& cloud = MaterialOf("cloud(Clone)", i);
            if (cloud.GetTexture("_CloudMap")->name == map) weight += cloud.GetFloat("_CloudAmount");
        }
        return weight;
    };
    const auto change = [](int weather, int hour) {  // both in one frame
        WeatherLua::SetWeather(weather, 4);
        WeatherLua::SetHour(hour, 4);
        Play(FRAME);
    };
    change(Sunny, 2);
    EXPECT_NEAR(weightOf("overcast"), 1, 0.01f);
    Play(2);
    // Each pass plays a single frame of a four-second fade, so both maps stay near one half. The
    // second Rain repeats the same request and must not begin again.
    for (const int weather : {Rain, Rain, Sunny}) {
        change(weather, 1 + weather);
        EXPECT_NEAR(weightOf("overcast"), 0.5f, 0.03f) << "a fade cut off goes on or back";
        EXPECT_NEAR(weightOf("cloud_map"), 0.5f, 0.03f);
    }
    Play(1);
    const Ref<WeatherProfile> third = New<WeatherProfile>();
    third->cloudv2.enabled = third->cloudv2.isOverride = true;
    third->cloudv2.settings.cloudMap = "GUI/images/portrait/backdrop.png";
    WeatherManager::SetCustomWeather(third.Get(), 4);
    Play(FRAME);
    EXPECT_NEAR(weightOf("cloud_map"), 1, 0.01f) << "there are two domes: the fainter one is free";
    // The third map has had one frame only and is the fainter one by far, so its dome is taken for
    // the overcast clouds and cloud_map still counts as full.
    WeatherManager::SetCustomWeather(nullptr, 4);
    change(Rain, 1);
    EXPECT_NEAR(weightOf("cloud_map"), 1, 0.01f);
    Play(4);
    EXPECT_FALSE(WeatherContext::sunShaftOn || effects->GetSettings<PostProcessing::Vignette>()->active);

    WeatherManager::SetSpecialWeather("Festival", 2.0f);
    Play(1);
    // Half of the two-second fade gives half of the backdrop's full alpha of 0.8.
    EXPECT_NEAR(MaterialOf("painted_hills(Clone)").GetFloat("_ChangeAlpha"), 0.4f, 0.02f);
    EXPECT_EQ(Shown("painted_hills(Clone)").at(0)->layer, 9);
    system().paintingSky->SetPaintingSkyOn(false);
    Play(FRAME);
    EXPECT_TRUE(Shown("painted_hills(Clone)").empty());

    PaintingSky backdrop;
    for (int i = 0; i < 2; ++i) {  // then from one to another that has the same material
        backdrop.ChangePaintingSkyImmediatly("Scene/common/weather/painted_hills.prefab");
        Play(FRAME);
        EXPECT_FLOAT_EQ(MaterialOf("painted_hills(Clone)").GetFloat("_ChangeAlpha"), 0.8f);
    }
    // Half faded out, the backdrop stands at 0.8 * 0.5 = 0.4. The next fade starts at t = 0 and
    // must begin from that 0.4.
    backdrop.UpdateFade(0.5f, 1, std::nullopt);
    backdrop.UpdateFade(0, 1, "Scene/common/weather/painted_hills.prefab");  // it was cut off
    EXPECT_FLOAT_EQ(MaterialOf("painted_hills(Clone)").GetFloat("_ChangeAlpha"), 0.4f);
    // From 0.4 towards 0.8, t = 0.5 gives 0.6. When t then falls back to 0 a new fade has begun,
    // which has to start from this 0.6 and not from 0.4.
    for (const float t : {0.5f, 0.0f}) {  // another fade, with the same backdrop
        backdrop.UpdateFade(t, 1, "Scene/common/weather/painted_hills.prefab");
        EXPECT_FLOAT_EQ(MaterialOf("painted_hills(Clone)").GetFloat("_ChangeAlpha"), 0.6f);
    }
    backdrop.Dispose();
}

TEST_ALONE(WeatherTest, GustsFollowTheScriptsAndDieDownIndoors)
{
    WeatherLua::SetWeather(Rain, 0);
    EXPECT_FLOAT_EQ(WindZone::First()->strength, 0.6f);
    const Ref<WeatherProfile> steady = New<WeatherProfile>();
    system().GetCurrentWeather(steady.Get());
    // Without variation the direction is constant, so it can be compared exactly once the scripted
    // wind has ended.
    steady->wind.settings.wind.dirVariantAngle = 0;
    WeatherManager::SetTimelineWeather(steady.Get(), 0);
    const Vector3 direction = WeatherContext::windDir;
    Run("weather.SetCustomWindDir(true, Vector3(0, 5, 0))");
    // Gusts rise and fall, so this waits for a strong one, with a limit of 600 frames so that a
    // wind that never rises fails instead of hanging.
    for (int i = 0; i < 600 && WeatherContext::windStrength < 1; ++i) Play(FRAME);
    EXPECT_EQ(WeatherContext::windLevel, WindLevel::Wind2);
    EXPECT_NEAR(WeatherContext::windDir.Length(), 5, 1e-3f);

    Run("dz.me.entity.actionWindLevelChanged = function(level) gust = level end");
    GoTo(House);
    Play(6);
    // Arithmetic on nil is an error in Lua, so a callback that never ran cannot pass for level 0.
    EXPECT_EQ(Lua<int>("gust + 10"), 10);

    GoTo(Lawn);
    Run("weather.SetCustomWindDir(false, Vector3(0, 0, 0))");
    for (int i = 0; i < 600 && WeatherContext::windDir != direction; ++i) Play(FRAME);
    EXPECT_EQ(WeatherContext::windDir, direction);

    steady->wind.settings.wind.customDBWindOn = 1;
    steady->wind.settings.wind.customDBWindStrength = 0;
    WeatherManager::SetTimelineWeather(steady.Get(), 0);
    Play(0.1);
    const float gust = WeatherContext::windStrength;
    // With the weather's own wind on and set to 0 the bones get no wind, and the gust strength
    // must stand still for the whole three seconds.
    Play(3);
    EXPECT_FALSE(DynamicBoneSetting::globalWindEnabled) << "calm is wished";
    EXPECT_EQ(WeatherContext::windStrength, gust);
}

TEST_ALONE(WeatherTest, AWeathersOwnWindOnHairAndSkirtsEndsWithItsWindLayer)
{
    const Ref<WeatherProfile> windy = New<WeatherProfile>(), calm = New<WeatherProfile>();
    for (const auto& profile : {windy, calm}) system().GetCurrentWeather(profile.Get());
    windy->wind.settings.wind.customDBWindOn = 1;
    windy->wind.settings.wind.customDBWindStrength = 3;
    calm->wind.enabled = false;
    // The windy profile goes first: the calm one has its wind layer switched off, so the second
    // pass shows whether a power of 3 is left behind. Disabled wind counts as 0.
    for (const auto& [profile, power] : {std::pair{windy, 3.0f}, {calm, 0.0f}}) {
        WeatherManager::SetTimelineWeather(profile.Get(), 0);
        Play(0.2);
        using S = DynamicBoneSetting;
        EXPECT_NEAR(S::globalWindEnabled ? S::globalWind[S::globalWindLevel].power : 0, power, 0.1f);
    }
}

TEST_ALONE(WeatherTest, TheAmbientLightComesBackAfterLightningThatDoesNotBrightenTheSun)
{
    const Ref<WeatherProfile> dim = New<WeatherProfile>();
    system().GetCurrentWeather(dim.Get());
    dim->light.settings.scene.brightenByLightning = 0;
    WeatherManager::SetTimelineWeather(dim.Get(), 0);
    const Color ambient = ShaderGlobals::GetColor("_AmbientColor");
    const Held<LightningPlayer> strike = LightningPlayer::PlayLightning({0, 90, 0}, {}, 3);
    Play(0.1);
    // With no brightening of the sun the flash darkens the ambient light, so there is something to
    // restore.
    EXPECT_LT(ShaderGlobals::GetColor("_AmbientColor").r, ambient.r);
    // Setting a weather during the flash must not take the darkened ambient colour for the real
    // one; the exact comparison after StopLightning would show it.
    WeatherManager::SetTimelineWeather(dim.Get(), 0);
    EXPECT_GT(WeatherContext::lightningStrength, 0) << "it flashes on in another weather";
    strike->StopLightning();
    Play(0.1);
    EXPECT_EQ(ShaderGlobals::GetColor("_AmbientColor"), ambient);

    LightningPlayer::PlayLightning({0, 90, 0}, {}, 3);
    Play(0.1);
    system().EndWeather();
    EXPECT_EQ(ShaderGlobals::GetColor("_AmbientColor"), ambient) << "a flash ends with the weather";
}

TEST_ALONE(WeatherTest, TheInterfacesCharacterLightIgnoresLightning)
{
    const auto flashOnCharacters = [] {
        LightningPlayer::PlayLightning({0, 90, 0}, {}, 3);
        Play(0.1);
        return ShaderGlobals::GetFloat("_CharacterLightningStrength");
    };
    EXPECT_FLOAT_EQ(flashOnCharacters(), 1.5f);
    // A base of 1.2 plus 0.6 * 3 makes 3.0 during the flash, and one second later the bare 1.2 is
    // back.
    EXPECT_FLOAT_EQ(sun().intensity, 1.2f + 0.6f * 3);
    EXPECT_EQ(ShaderGlobals::GetColor("_AmbientColor"), Color(0.1f, 0.1f, 0.1f, 0.2f));
    EXPECT_FLOAT_EQ(sun().customShadowDirection.y, -0.4f);
    Play(1);
    EXPECT_FLOAT_EQ(sun().intensity, 1.2f);
    EXPECT_FALSE(system().transform().Find("_lightning"));

    Run("weather.ForceCloseCharacterComponent()");
    EXPECT_EQ(flashOnCharacters(), 0);
    Play(1);
    // The hour changes while the character layer is closed. Reopening it has to show the night's
    // colour, not the one from before it was closed.
    WeatherLua::SetHour(3, 0);
    Run("weather.ResetCharacerComponent()");
    EXPECT_FLOAT_EQ(ShaderGlobals::GetColor("_CharacterLightColor").r, Color(0.7f * 0.15f, 0, 0).Linear().r);  // of the night
    WeatherLua::SetHour(1, 0);
    Play(1);
    EXPECT_FLOAT_EQ(flashOnCharacters(), 1.5f);
    Play(1);

    WeatherLua::SetUICharacterModel(true, false);
    EXPECT_EQ(flashOnCharacters(), 0);
}

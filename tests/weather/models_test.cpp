/*
 * Checks the weather code without starting a game: how models and parameters blend and copy, how
 * hours and weathers map to an index, and what the area, wind and mesh code returns. The tests
 * build their own objects and compare results with fixed numbers, many of them exactly, so a moved
 * threshold or another rounding shows up here. The rain fade flag and the random seed are
 * process-wide, so they are set right before the calls that depend on them.
 */
#include "host/render/mesh.h"
#include "host/scene/random.h"
#include "weather/area_object.h"
#include "weather/effects/lens_flare.h"
#include "weather/effects/lightning_procedural.h"
#include "weather/effects/starry_asset.h"
#include "weather/layers/wind_component.h"
#include "weather/models/override_parameter.h"
#include "weather/weather_template.h"
#include "weather/weather_utils.h"

#include <gtest/gtest.h>

#include <climits>

using namespace Draxen;
using namespace Draxen::Weather;

TEST(WeatherModels, OnlyTheAmountMovesWhereOneEndIsOff)
{
    // With both ends on, the settings blend: cutout goes from 0 to 4 and is 1 at 0.25. With one
    // end off, amount carries the fade and cutout stays at the value of the end that is on. The
    // model counts as off once amount is tiny: 0.005 is off, while 0.01 and 1 - 0.99f are still
    // on. With both ends off, current keeps its own cutout, since 0.52 is neither end nor their
    // midpoint 2.
    const struct {
        bool fromOn, toOn;
        float t;
        bool enabled;
        float amount, cutout;
    } cases[] = {
        {true, true, 0.25f, true, 1, 1},
        {true, false, 0.99f, true, 1 - 0.99f, 0},
        {true, false, 0.995f, false, 1 - 0.995f, 0},
        {false, true, 0.005f, false, 0.005f, 4},
        {false, true, 0.01f, true, 0.01f, 4},
        {false, false, 0.5f, false, 0, 0.52f},
    };
    for (const auto& c : cases) {
        CloudModel current, from, to;
        from.enabled = c.fromOn, from.settings.cutout = 0;
        to.enabled = c.toOn, to.settings.cutout = 4;
        EXPECT_EQ(current.Lerp(from, to, c.t), c.amount) << c.t;
        EXPECT_EQ(current.enabled, c.enabled) << c.t;
        EXPECT_EQ(current.settings.cutout, c.cutout) << c.t;
    }
}

// Blends into a fresh model, so a field that LerpSettings leaves alone comes back with its default
// and not with a value from either end.
template <class Model>
static Model::Settings Blended(const typename Model::Settings& from, const typename Model::Settings& to, float t)
{
    Model model;
    model.LerpSettings(from, to, t);
    return model.settings;
}

TEST(WeatherModels, EachFieldBlendsInItsOwnWay)
{
    // Angles take the short way round and aren't wrapped afterwards: from 350 to 10 is 20 degrees
    // forward, so halfway gives 360 and not 180 or 0.
    EXPECT_EQ(Blended<CloudModel>({.moveDir = 350}, {.moveDir = 10}, 0.5f).moveDir, 360);
    // The target's map is taken from the very start, even at 0.
    EXPECT_EQ(Blended<CloudV2Model>({}, {.cloudMap = "b"}, 0).cloudMap, "b");
    // A moon texture comes from an end that shows a moon. Here the target sets none, so "a" stays
    // even at 0.9. When both ends show one, as in the next check, the texture has changed over at
    // 0.5.
    EXPECT_EQ(Blended<SunMoonStarryModel>({.moon = 1, .moonTex = "a"}, {.moonTex = "b"}, 0.9f).moonTex, "a");
    EXPECT_EQ(Blended<SunMoonStarryModel>({.moon = 1, .moonTex = "a"}, {.moon = 1, .moonTex = "b"}, 0.5f).moonTex, "b");

    const PostProcessingSettings strong{.sunShaftsOn = 1, .sunShaftsIntensity = 2, .vignetteOn = 1};
    // The switch flips at 0.99 and not at the halfway point. Past 1 the fields differ: the
    // intensity stops at the target's 2, while vignetteOn runs on to 1.5.
    EXPECT_EQ(Blended<PostProcessingModel>({}, strong, 0.98999f).sunShaftsOn, 0);
    EXPECT_EQ(Blended<PostProcessingModel>({}, strong, 0.99f).sunShaftsOn, 1);
    EXPECT_EQ(Blended<PostProcessingModel>({}, strong, 1.5f).sunShaftsIntensity, 2);
    EXPECT_EQ(Blended<PostProcessingModel>({}, strong, 1.5f).vignetteOn, 1.5f);

    const LightSettings other{{.autoSetSetting = "b", .envPath = "b", .envCubeMapPath = "b"}};
    // The flag is read during the blend, so both results are taken before it is cleared. Leaving
    // it set would change later blends in the same process.
    WeatherContext::isFadingToRain = true;
    const SceneLightSettings early = Blended<LightModel>({}, other, 0.49f).scene,
                             late = Blended<LightModel>({}, other, 0.5f).scene;
    WeatherContext::isFadingToRain = false;
    // The paths switch at 0.5. While fading to rain, envPath becomes the fixed rain texture in
    // place of the target's "b", but envCubeMapPath still follows the target. The target's
    // autoSetSetting is not taken over.
    EXPECT_EQ(early.envPath, SceneLightSettings().envPath);
    EXPECT_EQ(late.envPath, "Scene/cube/textures/default_rain_cube2d.png");
    EXPECT_EQ(late.envCubeMapPath, "b");
    EXPECT_NE(late.autoSetSetting, "b");
}

TEST(WeatherModels, CopiesLeaveOutWhatIsOffOrOfAnotherLayer)
{
    CharacterModel off, copy;
    off.refKey = 7;
    off.settings.intensity = 9;
    copy.Copy(&off);
    // Copying a model of the same kind that is off marks the copy as an override but brings over
    // neither the 9 nor the key 7.
    EXPECT_TRUE(copy.isOverride && copy.settings.intensity == 1.5f && copy.refKey == 0);

    CharacterRefModel reference;
    reference.Copy(&off);
    // The reference model takes the key even from a model that is off. A model of another kind, as
    // below, only switches it off and leaves the old key 7 in place.
    EXPECT_TRUE(reference.enabled && reference.refKey == 7);
    const LightModel light;
    reference.Copy(&light);
    copy.Copy(&light);
    EXPECT_TRUE(!reference.enabled && reference.refKey == 7 && !copy.isOverride);
}

TEST(WeatherModels, ATemplateNeverReplacesAnExplicitParameter)
{
    FloatParameter parameter;
    parameter.SetTemplate(1);
    EXPECT_EQ(parameter.value, 1);
    parameter.Override(2);
    parameter.SetTemplate(3);
    EXPECT_EQ(parameter.value, 2);
    // The halfway value 2.5 comes out as 2, and a factor of 3 is held to the end value 5. The
    // vector blend below isn't held: a factor of 2 gives 2, and the two missing components are
    // filled with 0.
    EXPECT_EQ(IntParameter::Lerp(0, 5, 0.5f).value, 2);
    EXPECT_EQ(IntParameter::Lerp(0, 5, 3).value, 5);
    const Vector4 widened = Vector2Parameter::Lerp(Vector2::Zero, Vector2::One, 2);
    EXPECT_EQ(widened, (Vector4{2, 2, 0, 0}));
}

TEST(WeatherTemplates, HourAndWeatherGiveTheIndex)
{
    // The index is weather * 4 + hour, so weather 11 at hour 2 gives 46. An hour outside 0 to 3 or
    // a negative weather gives -1. So does INT_MAX / 4 + 1, whose product with 4 would overflow an
    // int.
    const int cases[][3] = {{0, 0, 0},  {3, 9, 39},  {0, 10, 40}, {2, 11, 46},
                            {4, 0, -1}, {-1, 0, -1}, {1, -1, -1}, {3, INT_MAX / 4 + 1, -1}};
    for (const auto& [hour, weather, index] : cases) {
        EXPECT_EQ(ProfileList::HourAndWeatherToIndex(HourType{hour}, weather), index);
        if (index >= 0) EXPECT_EQ(ProfileList::GetHourFromIndex(index), HourType{hour});
    }

    WeatherTemplate defaults;
    // The snow entry lists a mode for the first hour only, so Night falls back to Default.
    defaults.weatherTags = {{"sunny"}, {""}, {"snow", {{WeatherModeType::Reference, HourType::Dusk}}}};
    EXPECT_EQ(defaults.GetWeatherMode(HourType::Morning, 2).refHour, HourType::Dusk);
    EXPECT_EQ(defaults.GetWeatherMode(HourType::Night, 2).modeType, WeatherModeType::Default);
    std::string visited;
    // Takes the second letter of each label, "u" for sunny and "n" for snow. The empty label must
    // be skipped by both walks, since at(1) would throw on it. The first walk gives "un" four
    // times, the second "uuuu" and then "nnnn".
    const auto visit = [&](HourType, int weather) { visited += defaults.GetWeatherLabel(weather)->at(1); };
    defaults.ForeachHourAndWeather(visit);
    defaults.ForeachWeatherAndHour(visit);
    EXPECT_EQ(visited, "ununununuuuunnnn");
    defaults.particleLayers = defaults.wonderTags = {"moths"};
    // An index past the end of the list can still give an empty label, while 32 and -1 give no
    // label at all.
    EXPECT_EQ(defaults.GetParticleLayerLabel(0), "moths");
    EXPECT_EQ(defaults.GetWonderTagLabel(1), "");
    EXPECT_FALSE(defaults.GetParticleLayerLabel(32) || defaults.GetWonderTagLabel(-1));
}

TEST(WeatherAreas, AnAreaIsBuiltAnewAfterItsFieldsChange)
{
    AreaObject area;
    EXPECT_TRUE(area.InArea({99, 0, 0}));
    area.radius = 5, area.height = 2;
    // The fields are plain values, so the area has to be told that they changed. The query above
    // may already have built a shape from the old ones.
    area.SetColliderDirty();
    EXPECT_FALSE(area.InArea({99, 0, 0}) || area.InArea({4, 3, 0}));
    EXPECT_TRUE(area.InArea({4, 1, 0}));
}

TEST(WeatherUtils, ASplineRunsThroughItsMiddlePoints)
{
    // At 0 and 1 the curve meets the inner points 2 and 5. Halfway it gives (9 * (2 + 5) - 0 - 7)
    // / 16 = 3.5.
    for (const auto& [t, value] : {std::pair{0.0f, 2.0f}, {0.5f, 3.5f}, {1, 5}})
        EXPECT_FLOAT_EQ(WeatherUtils::CatmullRom(0, 2, 5, 7, t), value);
}

TEST(WeatherWind, LevelsAndCompass)
{
    EXPECT_EQ(WindComponent::GetWindLevel(0.0005f), WindLevel::NoWind);
    EXPECT_EQ(WindComponent::GetWindLevel(0.001f), WindLevel::Wind1);
    EXPECT_EQ(WindComponent::GetWindLevel(0.5f), WindLevel::Wind2);
    // A wind that blows straight down has no horizontal direction, and North is the answer for it.
    EXPECT_EQ(WindComponent::GetWindCompass(Vector3::Down), WindCompass::North);
    for (int point = 1; point <= 8; ++point) {
        // Each compass point covers 45 degrees, so 22 to either side is still inside its half of
        // 22.5. Point 1 lies at a yaw of 90 and point 8 at 405, which is 45. The pitch of 20 must
        // not matter.
        for (const float off : {-22.0f, 22.0f})
            EXPECT_EQ(WindComponent::GetWindCompass(Quaternion::Euler(20, 45.0f * (point + 1) + off, 0) * Vector3::Forward),
                      WindCompass{point});
    }
}

TEST(WeatherMeshes, ASeedGivesOneBolt)
{
    LightningProcedural generator;
    Mesh mesh;
    const auto generate = [&](const LightningProceduralSettings& shape) {
        // Seeding before each run is what makes two bolts comparable. The vertices are copied out
        // because the next run writes into the same mesh.
        Random::Seed(7);
        generator.Generate(shape, mesh, {}, {0, -1000, 0});
        return std::vector(mesh.vertices().begin(), mesh.vertices().end());
    };
    const std::vector<Vector3> first = generate({});
    EXPECT_EQ(first.size(), 730u);
    EXPECT_EQ(mesh.GetIndexCount(0), 648 * 3);

    // Without forks and jitter the bolt is one quad of two triangles. Its normals aren't of unit
    // length, so they can't be used as surface directions.
    EXPECT_EQ(generate({.forkIteration = 0, .jitterIteration = 0}).size(), 4u);
    EXPECT_EQ(mesh.AllTriangles(), (std::vector{0, 1, 2, 1, 3, 2}));
    EXPECT_EQ(mesh.normals()[3], (Vector3{0, -1, 3}));
    EXPECT_EQ(mesh.colors()[3], Color(1, 1, 1, 1));
    // Repeats the first bolt after the small one, which shows that neither the generator nor the
    // mesh keeps anything from the run between.
    EXPECT_EQ(generate({}), first);
}

TEST(WeatherMeshes, StarsLieOnTheUpperHalfOfTheSphere)
{
    StarryAsset asset;
    asset.starCount = asset.galaxyStarCount = 50;
    asset.galaxyFalloff = 0;
    const Ref<Mesh> mesh = asset.CreateMesh(nullptr);
    // 50 stars and 50 galaxy stars with four vertices each make 400. The galaxy's vertices start
    // at 200, and with a falloff of 0 they lie in the plane where z is 0.
    ASSERT_EQ(mesh->vertexCount(), 400);
    for (const Vector3 star : mesh->vertices()) EXPECT_TRUE(star.y >= 0 && std::abs(star.Length() - 1) < 1e-4f);
    for (const Vector3 star : mesh->vertices().subspan(200)) EXPECT_NEAR(star.z, 0, 1e-4f);
    DestroyNow(mesh.Get());
}

TEST(WeatherMeshes, FlareImagesLieInsideTheirCells)
{
    // The last argument of the call is an inset that keeps the image off its neighbours. In the
    // 4x4 grid, image 6 is column 2 of row 1, a cell from 0.5, 0.25 to 0.75, 0.5, which the inset
    // shrinks to 0.51, 0.27 and 0.74, 0.48.
    const struct {
        FlareType layout;
        int image;
        Vector2 uv0, uv1;
    } cases[] = {
        {FlareType::_1Large4Small, 0, {0.01f, 0.02f}, {0.99f, 0.48f}},
        {FlareType::_1Large4Small, 4, {0.51f, 0.77f}, {0.99f, 0.98f}},
        {FlareType::_1Laege2Medium8Small, 2, {0, 0.75f}, {0.49f, 0.98f}},
        {FlareType::_1Laege2Medium8Small, 6, {0.76f, 0.645f}, {0.99f, 0.73f}},
        {FlareType::_1Texture, 0, {0.01f, 0.02f}, {0.99f, 0.98f}},
        {FlareType::_4x4Grid, 6, {0.51f, 0.27f}, {0.74f, 0.48f}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(LensFlare::CalculateFlareGetUVCoords(c.layout, c.image, {0.01f, 0.02f}), std::pair(c.uv0, c.uv1)) << c.image;
}

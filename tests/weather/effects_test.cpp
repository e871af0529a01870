/*
 * Plays weather in a scene and checks the effects that follow it, from particles and triggers to
 * lightning, rain, god rays and lens flares. A test changes the weather through WeatherLua,
 * WeatherManager or a Lua script, moves the player with GoTo, lets time pass with Play, and then
 * looks at components, materials or drawn vertices. The steps share WeatherContext, the camera and
 * the scene's objects, so their order matters: later checks often start from the hour, the dive or
 * the half-finished fade that earlier ones left.
 */
#include "audio/runtime_manager.h"
#include "camera/camera_manager.h"
#include "core/engine/pooled_copy.h"
#include "host/assets/instantiate.h"
#include "host/physics/collision_scene.h"
#include "host/render/device/recording_device.h"
#include "host/render/mesh.h"
#include "render/quality/quality_manager.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/effects/lens_flare.h"
#include "weather/effects/lightning_area_data.h"
#include "weather/effects/lightning_player.h"
#include "weather/effects/meteor_shower.h"
#include "weather/effects/painting_sky.h"
#include "weather/effects/under_water_particles.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/rain_component.h"
#include "weather/weather_scene_data.h"
#include "weather_fixture.h"

static Ref<WeatherParticle> AddParticle(GameObject& object, VisiableTag tag)
{
    // The path and the tag are set only after AddComponent, so callers play a frame before they
    // expect an effect.
    const Ref<WeatherParticle> particle = object.AddComponent<WeatherParticle>();
    particle->particlePath = "Scene/common/weather/fireflies.prefab";
    particle->visibleTag = tag;
    return particle;
}

/// High above the meadow, with the weather following it.
static Ref<Camera> FreeCamera()
{
    const Ref<Camera> camera = GameObject::Create("Free")->AddComponent<Camera>();
    camera->transform().SetPosition({0, 50, 0});
    WeatherSystem::context().customCamera = camera;
    return camera;
}

TEST_ALONE(WeatherTest, ParticlesAndTriggersFollowTheirTags)
{
    // Each trigger switches the weather object beside it, in the middle of the walk over them.
    const Ref<GameObject> lamp = GameObject::Create("Lamp");
    lamp->AddComponent<WeatherTrigger>()->visibleTag = VisiableTag::TagNight;
    const Ref<Component> beside = lamp->AddComponent<WeatherObject>(), glow = lamp->AddComponent<MeshRenderer>();
    const auto moths = AddParticle(*GameObject::Create("Moths"), VisiableTag::TagNight);
    const auto bubbles = AddParticle(*GameObject::Create("Bubbles"), VisiableTag::TagUnderWater);
    const auto aurora = AddParticle(*GameObject::Create("Aurora"), VisiableTag::TagWonder);
    const auto gulls = AddParticle(*GameObject::Create("Gulls"), VisiableTag::TagAboveWater);
    const auto kites = AddParticle(*GameObject::Create("Kites"), VisiableTag::TagCustom);
    kites->amount = 1;
    moths->particleLayer = 33;
    Play(FRAME);
    EXPECT_FALSE(beside->enabled() || glow->enabled() || moths->transform().childCount());

    WeatherLua::SetHour(3, 0);
    EXPECT_TRUE(beside->enabled() && glow->enabled() && moths->gameObject().InChildren<ParticleSystem>());
    Play(FRAME);
    // Made while the first one has its effect, so the copy begins with a copied child that it has
    // to drop before keeping its own.
    const auto copy = Instantiate(moths.Get());
    Play(FRAME);
    EXPECT_EQ(copy->transform().childCount(), 1) << "it keeps no effect of the first one beside its own";
    const auto lent = AddParticle(*GameObject::Create("Lent"), VisiableTag::TagNight);
    // Stands for an object lent out twice by a pool. An effect left from the first owner would
    // make the count 2 for the next.
    PooledCopy::Note(lent->gameObject());
    for (const char* owner : {"the first", "the next"}) {
        lent->gameObject().SetActive(true);
        Play(FRAME);
        EXPECT_EQ(lent->transform().childCount(), 1) << owner;
        PooledCopy::Shelve(lent->gameObject(), nullptr, true);
    }
    moths->ChangeTransformType(WeatherParticle::TransformType::FollowCamera);
    EXPECT_EQ(moths->transform().Child(0)->position(), Vector3::Zero);
    GoTo(Hollow);  // which allows no particles
    Play(1.3);
    // After 1.3 seconds the alpha is about 0.55, which fits a linear fade of three seconds: 1 -
    // 1.3 / 3 is 0.57.
    EXPECT_NEAR(moths->gameObject().InChildren<Renderer>()->sharedMaterial()->GetFloat("_VertexAlpha"), 0.55f, 0.1f);
    const float amount = moths->amount;
    WeatherLua::SetUnderWater(true);
    EXPECT_EQ(moths->amount, amount) << "a dive doesn't end the fade";
    WeatherLua::SetUnderWater(false);
    GoTo(Lawn);
    EXPECT_GT(moths->amount, 0.4f);  // from where the fade was cut off
    GoTo(Hollow);
    Play(3);
    EXPECT_FALSE(moths->gameObject().InChildren<ParticleSystem>() || gulls->amount > 0);
    EXPECT_FALSE(kites->gameObject().InChildren<ParticleSystem>());
    WeatherLua::SetTimelineWeather("studio", 4);
    Play(0.1);
    EXPECT_FALSE(moths->gameObject().InChildren<ParticleSystem>());
    WeatherLua::CleanTimelineWeather(0);
    GoTo(Lawn);
    Play(2);
    EXPECT_TRUE(gulls->amount == 1 && kites->gameObject().InChildren<ParticleSystem>());

    const auto sparks = AddParticle(*GameObject::Create("Sparks"), VisiableTag::TagNight);
    sparks->particlePath = "Effect/Prefabs/meadow/spark.prefab";
    Play(FRAME);
    const Ref<GameObject> detail = &sparks->transform().Find("spark(Clone)/Glitter")->gameObject();
    // Level 2 comes first, so the loop shows the detail both going away and coming back.
    for (const int level : {2, 0}) {
        Run("weather.SetEffectLevel(" + std::to_string(level) + ")");
        EXPECT_EQ(detail->activeSelf(), level == 0);
    }

    // What was hidden at dawn has gone out when it shows again.
    for (const bool shown : {false, true}) {
        // The hour changes while both objects are inactive, so they have to catch up with it when
        // they are switched on.
        if (shown) WeatherLua::SetHour(1, 0);
        lamp->SetActive(shown);
        sparks->gameObject().SetActive(shown);
    }
    EXPECT_FALSE(glow->enabled() || sparks->amount > 0);
    WeatherLua::SetHour(3, 0);

    const auto drips = AddParticle(*GameObject::Create("Drips"), VisiableTag::TagRain);
    const Ref<GameObject> puddle = GameObject::Create("Puddle");
    puddle->AddComponent<WeatherTrigger>()->visibleTag = VisiableTag::TagRain;
    const Ref<Component> ripples = puddle->AddComponent<MeshRenderer>();
    Play(FRAME);
    WeatherLua::SetUnderWater(true);
    WeatherLua::SetWeather(Rain, 0);
    WeatherLua::SetUnderWater(false);
    EXPECT_TRUE(drips->amount == 1 && ripples->enabled()) << "it has begun during the dive";
    WeatherLua::SetWeather(Sunny, 0);

    WeatherLua::SetUnderWater(true);
    EXPECT_EQ(bubbles->amount, 1);
    Run("weather.PlayWonderParticle(0, 1)");
    Play(0.5);
    // Half of a fade-in of one second. The stop fades over ten seconds, so one frame later the
    // amount must still be near 0.5; a fade that began at 1 would show as a jump.
    EXPECT_NEAR(aurora->amount, 0.5f, 0.04f);
    Run("weather.StopWonderParticle(10)");
    Play(FRAME);
    EXPECT_NEAR(aurora->amount, 0.5f, 0.04f);
    WeatherLua::ApplyCustomProfile("studio", 0);
    EXPECT_EQ(aurora->amount, 0);
    Run("weather.StopWonderParticle(0)");
    Play(FRAME);
    EXPECT_EQ(WeatherContext::wonderTag, -1);

    WeatherManager::SetCustomWeather(nullptr, 0);
    Run("weather.PlayWonderParticle(0, 0)");
    Play(FRAME);
    EXPECT_EQ(aurora->amount, 1);
    const Ref<WeatherManager> manager = WeatherManager::instance;
    // In both rounds the particle is switched before the manager: it is already off when the
    // manager goes and on again before it returns, yet it must not show its old amount.
    for (const bool shown : {false, true}) {
        aurora->gameObject().SetActive(shown);
        manager->gameObject().SetActive(shown);
    }
    EXPECT_EQ(aurora->amount, 0) << "the wonder has ended with the scene's weather";

    const Ref<PaintingSkyLayer> part = lamp->AddComponent<PaintingSkyLayer>();
    // The layer first equals the context's, then misses it by one. Disabling the component must
    // give the renderer back although the layers still differ.
    WeatherContext::paintingSkyLayer = part->layer;
    PaintingSkyLayer::RefreshAll();
    EXPECT_TRUE(glow->enabled());
    ++WeatherContext::paintingSkyLayer;
    PaintingSkyLayer::RefreshAll();
    EXPECT_FALSE(glow->enabled());
    part->SetEnabled(false);
    EXPECT_TRUE(glow->enabled());

    // Taken before its owner goes. Destroying the component alone must also remove the effect
    // object, after which the reference turns false.
    const Ref<GameObject> swarm = &moths->transform().Child(0)->gameObject();
    DestroyNow(moths.Get());
    Play(FRAME);
    EXPECT_FALSE(swarm);
}

TEST_ALONE(WeatherTest, MeteorsComeInBurstsAndFinishTheirFlight)
{
    const Ref<MeteorShower> meadows = FindFirst<MeteorShower>();
    // The first meteors come from the clock's weather and end with the night. A meteorShower below
    // zero says that no shower is running.
    Run("clock = require 'game.clock' clock.setWeather(clock.METEORS, 0) clock.setHour(clock.NIGHT, 0)");
    Play(1);
    EXPECT_TRUE(meadows->particle() && meadows->particle()->particleCount() > 0);
    Run("clock.setHour(clock.MORNING, 0)");
    EXPECT_LT(WeatherContext::meteorShower, 0);

    const Ref<MeteorShower> shower = GameObject::Create("Shower")->AddComponent<MeteorShower>();
    shower->prefabPath = "Scene/common/weather/meteors.prefab";
    shower->shotCount = {2, 3};
    Run("weather.PlayMeteorShower(1)");
    // The shower of one second has ended half a second ago, but its two meteors are still in
    // flight.
    Play(1.5);
    EXPECT_LT(WeatherContext::meteorShower, 0);
    EXPECT_EQ(shower->particle()->particleCount(), 2);
    Run("weather.PlayMeteorShower(60)");
    Play(FRAME);
    EXPECT_GT(WeatherContext::meteorShower, 0);
    Run("weather.StopMeteorShower()");
    // Leaves the meteors time to finish after the stop; then the effect object must be gone as
    // well.
    Play(4.5);
    EXPECT_FALSE(shower->particle() || shower->transform().childCount());

    Run("weather.PlayMeteorShower(60)");
    Play(1);
    const Ref<ParticleSystem> flying = shower->particle();
    ASSERT_TRUE(flying);
    // Here no flight is finished: the particle system has to go with the component.
    DestroyNow(shower.Get());
    Play(FRAME);
    EXPECT_FALSE(flying);
}

TEST_ALONE(WeatherTest, AnAreaStrikesOnlyInAThunderstormAroundThePlayer)
{
    const Ref<LightningAreaData> area = WeatherManager::instance->data->lightnings.at(0);
    // Plays up to 90 frames but stops at the first flash, so that the caller can look at the bolt
    // while it is there.
    const auto playUntilAFlash = [] {
        for (int i = 0; i < 90 && WeatherContext::lightningStrength == 0; ++i) Play(FRAME);
        return WeatherContext::lightningStrength > 0;
    };
    WeatherLua::SetWeather(Rain, 0);
    // The flag alone isn't enough: in plain rain no flash may come.
    WeatherContext::isLightning = true;
    EXPECT_FALSE(playUntilAFlash());

    WeatherLua::SetWeather(Storm, 0);
    ASSERT_TRUE(playUntilAFlash());
    EXPECT_NEAR(Shown("_lightning").at(0)->transform().position().y, 300, 25);
    Play(0.1);
    EXPECT_GT(MaterialOf("lightning_cloud(Clone)").GetFloat("_Alpha"), 0);
    // No time is played after this, so the bolt and the cloud have to be gone when GoTo returns.
    GoTo({500, 0, 0});
    EXPECT_EQ(area->lightningState(), LightningState::LightningStopped);
    EXPECT_TRUE(Shown("_lightning").empty() && Shown("lightning_cloud(Clone)").empty());
}

TEST_ALONE(WeatherTest, ThunderFollowsAStrikeBetweenBoxesUnlessThatIsStopped)
{
    // The loaded bank is the sign of thunder. It doesn't tell which strike loaded it, so the cases
    // that must stay silent run first.
    const auto hasThundered = [] { return Audio::RuntimeManager::GetLoadedBank("Ambient") != nullptr; };
    const OrientedBounds sky({0, 90, 0}, {}, Vector3::One), ground;
    LightningProceduralModel distant;
    // Equal ends fix the delay at two seconds: three seconds of play would be enough for thunder,
    // 1.5 are too few.
    distant.settings.audioDelay = {2, 2};
    // This strike runs between points instead of boxes, and the next is stopped at once. Neither
    // may thunder.
    LightningPlayer::PlayLightning(sky.bounds.center, Vector3::Zero, distant, 1);
    LightningPlayer::PlayLightning(sky, ground, distant, 1)->StopLightning();
    Play(3);
    EXPECT_FALSE(hasThundered());

    const Held<LightningPlayer> strike = LightningPlayer::PlayLightning(sky, ground, distant, 1);
    Play(1.5);
    // The strike is already over while its thunder is still half a second away, so the sound must
    // not depend on the visible bolt.
    EXPECT_TRUE(strike->isScraped && !hasThundered());
    Play(1.5);
    EXPECT_TRUE(hasThundered());
}

TEST_ALONE(WeatherTest, RainStandsAheadOfTheCameraAndHitsTheScreenByItsAngle)
{
    const Ref<Camera> camera = FreeCamera();
    system().ApplyQuality({});
    WeatherLua::SetWeather(Rain, 0);
    Play(FRAME);
    // The free camera at height 50 looks along z, so the rain stands 24 ahead of it and not around
    // the player.
    EXPECT_EQ(Shown("rain").at(0)->transform().position(), (Vector3{0, 50, 24}));
    // The camera's pitch sets the rate of the drops on the screen: the two extremes give 50 and
    // 15.
    for (const auto& [pitch, rate] : {std::pair{90.0f, 50}, {-90.0f, 15}}) {
        camera->transform().SetEulerAngles({pitch, 0, 0});
        Play(FRAME);
        EXPECT_NEAR(RateOf("flow0"), rate, 0.01f);
    }
    Run("weather.SetRainScreenActive(false)");
    // Applies the weather anew, which must not bring the drops back.
    WeatherManager::RefreshHourAndWeather(0);
    EXPECT_TRUE(Shown("flow0").empty());
    system().rain->SetRainSplashActive(false);
    EXPECT_TRUE(Shown("splash").empty());
}

TEST_ALONE(WeatherTest, GodRaysChangeTheirLookAndGoWithTheSystem)
{
    const Ref<Camera> camera = WeatherSystem::context().camera;
    const Ref<FakeGodRay> rays = WeatherSystem::context().fakeGodRay;
    // Counted before the dive attaches anything; at the end the camera must have the same number
    // of children again.
    const int children = camera->transform().childCount();
    if (AppFacade::qualityManager->current) AppFacade::qualityManager->current->sceneMat.underWaterParticlesOn = true;
    GoTo(House);  // which has a pool
    WeatherLua::LockUIAvatarUnderWater(true);
    EXPECT_FALSE(rays->GetGodRayGO()) << "only a portrait is wet";
    WeatherLua::UnlockUIAvatarUnderWater();
    FreeCamera();  // a portrait has the weather as the first dive begins
    Play(FRAME);
    AppFacade::cameraManager->forceUnderWaterEffect = true;  // else the camera's next move surfaces
    rays->SetGodRayEnable(true);
    WeatherSystem::context().customCamera = nullptr;
    WeatherLua::SetUnderWater(true);
    rays->raycastLayers = 1 << 30;
    Play(0.5);
    // Kept so that its end can be seen later, when particle rays replace this quad.
    const Ref<Material> quad = &MaterialOf("UnderWaterGodRay(Clone)");
    EXPECT_FLOAT_EQ(quad->GetFloat("_Brightness"), 0.3f);
    EXPECT_NEAR(Vector3::Distance(rays->GetGodRayGO()->transform().position(), camera->transform().position()), 10, 1e-3f);
    for (const bool visible : {false, true}) {
        rays->SetGodRayVisiable(visible);
        EXPECT_EQ(rays->GetGodRayGO()->InChildren<Renderer>()->enabled(), visible);
    }
    WeatherLua::LockUIAvatarUnderWater(false);
    EXPECT_FALSE(rays->GetGodRayGO()->activeSelf()) << "a portrait on dry land";
    WeatherLua::UnlockUIAvatarUnderWater();
    EXPECT_TRUE(rays->GetGodRayGO()->activeSelf()) << "and then the dive goes on";
    const Ref<ParticleSystem> foam = camera->gameObject().InChildren<ParticleSystem>();
    // Two rounds, because the rate has to come back each time after it was set to 0.
    for (int round = 0; round < 2; ++round) {
        GoTo(House);
        EXPECT_EQ(foam->emission.rateOverTime.constant, 0);
        GoTo(Lawn);
        EXPECT_GT(foam->emission.rateOverTime.constant, 0);
    }
    // Paths given while the rays are off create nothing yet; the particles appear when the rays go
    // on.
    rays->SetGodRayEnable(false);
    rays->SetScreenParticlePaths({"Effect/prefabs/scene/water/ef_rushui_001.prefab"});
    EXPECT_FALSE(camera->gameObject().InChildren<ParticleSystem>());
    rays->SetGodRayEnable(true);
    EXPECT_TRUE(camera->gameObject().InChildren<ParticleSystem>());

    const Ref<WeatherProfile> murky = New<WeatherProfile>();
    // Fills the profile with the present weather, so that only the underwater settings changed
    // below differ.
    system().GetCurrentWeather(murky.Get());
    murky->underWater.enabled = true;
    murky->underWater.settings.useParticleGodRay = 1;
    murky->underWater.settings.particleGodRayEmitterMaxHeight = -5;
    WeatherManager::SetTimelineWeather(murky.Get(), 0);
    Play(0.1);
    EXPECT_FALSE(quad);
    const Vector3 emitter = rays->GetGodRayGO()->transform().position();
    EXPECT_NEAR(emitter.y, -5, 1e-3f);
    // The emitter must keep its place when the sun turns.
    sun().transform().SetRotation({});
    Play(0.1);
    EXPECT_EQ(rays->GetGodRayGO()->transform().position(), emitter);

    WeatherSystem::DestroyInstance();
    Play(FRAME);
    EXPECT_EQ(camera->transform().childCount(), children);
}

TEST_ALONE(WeatherTest, AnExtraCameraHasItsOwnUnderwaterParticlesWhileItIsOn)
{
    const Ref<Camera> camera = FreeCamera();
    const auto particles = camera->gameObject().AddComponent<UnderWaterParticleForExtraCamera>();
    for (int round = 0; round < 2; ++round) {
        camera->transform().Translate(Vector3::Up);
        particles->UpdateUnderWaterParticlePosition();
        // The camera has moved, so unchanged local positions show that the particles moved with
        // it.
        EXPECT_EQ(camera->transform().Child(0)->localPosition(), (Vector3{0, 15, 2}));
        EXPECT_EQ(camera->transform().Child(1)->localPosition(), (Vector3{0, 0, 4}));
        // Disabling removes both children. The second round then checks that enabling has made
        // them again.
        particles->SetEnabled(false);
        Play(FRAME);
        EXPECT_EQ(camera->transform().childCount(), 0);
        particles->SetEnabled(true);
    }
}

TEST_ALONE(WeatherTest, TheFlareRunsThroughTheCentreAndFadesBehindThings)
{
    const Ref<Camera> camera = FreeCamera();
    // The scene's own flare would otherwise be drawn as well and mix with the one under test.
    WeatherSystem::context().flare->SetEnabled(false);
    WeatherSystem::context().flare = nullptr;
    const Ref<LensFlare> flare = camera->gameObject().AddComponent<LensFlare>();
    flare->directional = true;
    // Looks towards the light and then 10 degrees aside, so that the flare's elements spread out
    // from the centre of the view.
    camera->transform().SetRotation(Quaternion::LookRotation(-WeatherSystem::context().lightDir) * Quaternion::Euler(0, 10, 0));
    WeatherManager::RefreshHourAndWeather(0);

    // Notes the vertices of the last draw that uses the flare's shader and ignores other draws.
    struct : RecordingDevice {
        std::vector<Vector3> flare;

        void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) override
        {
            if (draw.material->shader() == LightFlare::shader())
                flare.assign(draw.mesh->vertices().begin(), draw.mesh->vertices().end());
        }
    } device;
    const auto corners = [&] {
        // The device is a local object, so it is taken out again before returning. Its vertices
        // stay from the last draw: if a flare were no longer drawn, the old ones would be
        // returned.
        RenderDevice::Use(&device);
        Play(0.4);
        RenderDevice::Use(nullptr);
        return device.flare;
    };
    std::vector<Vector3> quads = corners();
    ASSERT_EQ(quads.size(), 8u);
    // The flare lies 0.6 along a direction 10 degrees off the view, so its depth is 0.6 * cos(10),
    // about 0.59.
    const float depth = 0.6f * std::cos(10 * Mathx::DegreesToRadians);
    EXPECT_NEAR(quads[0].x - quads[2].x, 2 * depth * flare->flare->FlareElements[0].size * 0.01f, 1e-4f);
    // Two opposite corners add up to twice the quad's centre, so opposite sums put the two
    // elements on either side of the view's centre. For the first, 0.6 * sin(10) is about 0.10,
    // doubled 0.21, which lies beyond the 0.1 asked for.
    EXPECT_NEAR(quads[0].x + quads[2].x, -(quads[4].x + quads[6].x), 1e-4f);
    EXPECT_LT(quads[0].x + quads[2].x, -0.1f);

    GameObject::CreatePrimitive(Primitive::Cube)
        ->transform()
        .SetPosition(camera->transform().position() - sun().transform().forward() * 5);
    // Makes the cube's new place known to the collision scene before the flare is drawn again.
    CollisionScene::SyncPlacements();
    quads = corners();
    // Opposite corners coincide, so the hidden flare has shrunk to nothing.
    EXPECT_EQ(quads[0], quads[2]);
}

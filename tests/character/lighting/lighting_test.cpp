/*
 * Checks how scene, close-up, portrait and script lighting take turns in setting the light on
 * characters. The tests drive the controllers directly or through Lua and read the outcome mostly
 * from global shader values. Controllers, weather context and shader globals are shared, so each
 * step builds on the state left by the one before, and the lights that are set aside must come
 * back in the right order.
 */
#include "camera/camera_manager.h"
#include "character/lighting/character_light_controller.h"
#include "character/lighting/light_manager.h"
#include "character/lighting/temporal_light_controller.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/render_settings.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

using namespace Draxen;
using Weather::WeatherSystem;

// The light is left unrotated, so it shines along Vector3::Forward and the shaders are expected to
// receive the opposite direction.
static Ref<Light> NewSun(std::string_view tag = "Untagged")
{
    const auto light = GameObject::Create("Sun")->AddComponent<Light>();
    light->type = LightType::Directional;
    light->gameObject().tag = tag;
    return light;
}

// Drops the fourth component. Colours can be read this way too: red compares equal to
// Vector3::Right and green to Vector3::Up.
static Vector3 Global(const char* name)
{
    return ShaderGlobals::GetVector(name).XYZ();
}

TEST_ALONE(SampleGame, CloseModeAndTheAvatarsLightHoldOffTheScenesLight)
{
    CharacterLightController& lighting = CharacterLightController::instance();
    lighting.SetSceneAreaLightColor({1, 0.5f, 0, 0.3f}, Vector3::Right, 0);
    // The colour comes back in linear space, with alpha 0 instead of the 0.3 passed in.
    EXPECT_EQ(lighting.GetLightColor(), Color(1, 0.5f, 0).Linear().WithAlpha(0));

    WeatherSystem::context().camera = GameObject::Create("Camera")->AddComponent<Camera>();
    WeatherSystem::context().light = NewSun();
    Run("Draxen.AppFacade.lightManager:ShowCloseLight()");
    // In close mode the scene's blue must not get through: the direction is the fixed one of the
    // close light, and the blue channel stays 0.
    lighting.SetSceneAreaLightColor(Color::Blue, Vector3::Right, 0);
    EXPECT_EQ(Global("_CharacterLightDir"), (Vector3{-0.5f, 0.4f, -0.5f}));
    EXPECT_EQ(lighting.GetLightColor().b, 0);

    // The portrait's light takes precedence even over close mode. Its own direction is negated,
    // while the second argument reaches _SSSLightDir unchanged.
    lighting.SetUIAvatarModeLight(NewSun().Get(), Vector3::Up, false, false, false);
    EXPECT_EQ(Global("_CharacterLightDir"), -Vector3::Forward);
    EXPECT_EQ(Global("_SSSLightDir"), Vector3::Up);
    // A null light ends the portrait and returns to close mode, not to the scene's light.
    lighting.SetUIAvatarModeLight(nullptr, {}, false, false, false);
    EXPECT_EQ(Global("_SSSLightDir"), (Vector3{-0.5f, 0.4f, -0.5f}));
    EXPECT_EQ(lighting.GetLightColor(), Color(1, 0.5f, 0).Linear().WithAlpha(0)) << "a portrait recolours nobody else";
    // Only now does the scene's direction, passed as Vector3::Right, take effect, negated like the
    // others.
    Run("Draxen.AppFacade.lightManager:HideCloseLight()");
    EXPECT_EQ(Global("_CharacterLightDir"), -Vector3::Right);

    const Ref<Light> lamp = NewSun();
    lighting.SetShadowDir(lamp.Get());
    EXPECT_EQ(Global("_CharacterShadowDir"), -Vector3::Forward);
    // The custom direction replaces the light's forward and is negated in the same way.
    lamp->useCustomShadowDirection = true;
    lamp->customShadowDirection = Vector3::Right;
    lighting.SetShadowDir(lamp.Get());
    EXPECT_EQ(Global("_CharacterShadowDir"), -Vector3::Right);

    // Without a weather profile the ambient colour falls back to white.
    WeatherSystem::instance().currentProfile = nullptr;
    lighting.ResetLightColor();
    EXPECT_EQ(Global("_CharacterAmbient"), Vector3::One);
}

TEST_ALONE(SampleGame, AStageKeepsItsLightWhileAPortraitIsDrawn)
{
    const Ref<Camera> stage = GameObject::Create("Stage")->AddComponent<Camera>();
    AppFacade::cameraManager->LendCameraMask(stage);
    CharacterLightController& lighting = CharacterLightController::instance();
    // Light, skin colour scale and reflection get recognisable values before the portrait starts,
    // so that their return can be told from a default.
    lighting.SetLightColor(Color::Red, Vector3::Right, 0);
    ShaderGlobals::SetColor("_CharacterSkinColorScale", Color::Red);
    const Ref<Texture> reflection = RenderSettings::customReflection = Texture2D::white();

    lighting.SetUIAvatarModeLight(NewSun().Get(), Vector3::Up, true, true, false);
    // Makes sure the portrait really changed the scale; otherwise the check after it would prove
    // nothing.
    EXPECT_NE(Global("_CharacterSkinColorScale"), Vector3::Right);
    lighting.SetUIAvatarModeLight(nullptr, {}, true, true, false);
    EXPECT_EQ(Global("_CharacterLightDir"), -Vector3::Right);
    EXPECT_EQ(Global("_CharacterSkinColorScale"), Vector3::Right);
    EXPECT_EQ(RenderSettings::customReflection, reflection);
}

TEST_ALONE(SampleGame, OneMainLightStaysOnAndTheLightsReturnAfterLogin)
{
    LightSystem::LightManager& lights = *AppFacade::lightManager;
    const Ref<Light> first = lights.target, second = NewSun("MainLight"), other = NewSun();
    ASSERT_TRUE(first);
    // Of two main lights the present target wins and the other tagged one is switched off. The
    // untagged light is left alone.
    lights.OnNewSceneLoaded();
    EXPECT_TRUE(lights.target == first && RenderSettings::sun == first && first->gameObject().activeSelf());
    // The cast avoids comparing a negative number, as the top bit is set. Bits 5, 9, 15, 27 and 28
    // are clear.
    EXPECT_EQ(static_cast<uint32_t>(first->cullingMask.value), 0xE7FF7DDFu);
    EXPECT_TRUE(!second->gameObject().activeSelf() && other->gameObject().activeSelf());

    // The second round shows that the rig and the controller are created afresh after the return
    // to login has destroyed them.
    for (int round = 0; round < 2; ++round) {
        const Ref<Transform> rig = lights.fillLightRoot();
        EXPECT_FALSE(rig->gameObject().activeSelf());
        lights.ShowFillLight();
        EXPECT_TRUE(rig->gameObject().activeSelf() && !rig->Find("Key")->gameObject().GetComponent<Light>()->enabled());
        lights.HideFillLight();
        lights.SetEnvLight();
        EXPECT_EQ(RenderSettings::ambientGround, Color(0.3f, 0.25f, 0.2f));
        Play(0.1);
        EXPECT_TRUE(ShaderGlobals::GetTexture("_SSSTex"));
        // The rig is shown again first, so the return to login has to clear it away while it is in
        // use.
        lights.ShowFillLight();
        const Ref<CharacterLightController> controller = &CharacterLightController::instance();
        AppFacade::resManager->OnBackToLogin();
        EXPECT_FALSE(rig || controller);
    }
}

TEST_ALONE(SampleGame, ScriptsOverrideTheMainLightAndAddTwoPointLights)
{
    // The scripts are only run once the player's entity exists.
    ASSERT_TRUE(PlayUntil("dz.me.entity ~= nil"));
    const Ref<Light> sun = WeatherSystem::context().light = NewSun();
    WeatherSystem::instance().currentProfile = New<Weather::WeatherProfile>();
    Run(R"(TemporalLightController.Initialize()
           lighting = TemporalLightController.instance
           lighting:ApplyMainLightSettings(Vector3(1, -1, 0), Color(1, 0, 0, 1), 1))");
    // The direction is normalised: (1, -1, 0) has length √2, so y becomes -0.7071. Likewise (0,
    // -3, 4) has length 5 and gives -0.6 below.
    EXPECT_NEAR(sun->transform().forward().y, -0.7071f, 1e-3f);
    Run("lighting:ApplyMainLightDir(Vector3(0, -3, 4))");
    const Vector3 aim = sun->transform().forward();
    EXPECT_NEAR(aim.y, -0.6f, 1e-3f);
    // Setting the direction alone keeps the colour, and setting colour and intensity keeps the
    // direction.
    EXPECT_EQ(sun->color, Color::Red);
    Run("lighting:ApplyMainLightColor(Color(0, 1, 0, 1)) lighting:ApplyMainLightIntensity(1)");
    EXPECT_EQ(sun->transform().forward(), aim);
    EXPECT_EQ(Global("_CharacterLightColor"), Vector3::Up);
    // Negating the aim would give a height of 0.6, but the shadow direction gets 0.4.
    EXPECT_FLOAT_EQ(Global("_CharacterShadowDir").y, 0.4f);

    // The script's direction has to survive a portrait too, not just one set by the scene.
    const Vector3 lit = Global("_CharacterLightDir");
    CharacterLightController& characters = CharacterLightController::instance();
    characters.SetUIAvatarModeLight(NewSun().Get(), Vector3::Up, true, true, false);
    characters.SetUIAvatarModeLight(nullptr, {}, true, true, false);
    EXPECT_LT(Vector3::Distance(Global("_CharacterLightDir"), lit), 1e-3f) << "a portrait leaves it as it is";

    // Indices start at 0, so 1 addresses "Point Light 2". The third AddPointLight adds nothing,
    // which is why index 2 is still an error further down.
    Run("for i = 1, 3 do lighting:AddPointLight() end lighting:ApplyPointLightSettings(1, Color(0, 0, 1, 1), 10, 20, -1, 3)");
    const Ref<Light> last = TemporalLightController::instance()->pointLights().at(1);
    EXPECT_TRUE(last->name() == "Point Light 2" && last->intensity == 3 && last->cullingMask == 7 << 20);
    Run("lighting:ApplyPointLightScreenPosition(1, 30, 40, 5)");
    EXPECT_LT(Vector3::Distance(last->transform().position(), TemporalLightController::ConvertScreenPos2WorldPos(30, 40, 5)),
              1e-3f);
    // Each mistake must raise a Lua error. The parentheses around pcall keep only its first
    // result, the success flag.
    for (const char* mistake :
         {"lighting.pointLightCount = 3", "lighting.pointLightCount = -1", "lighting:ApplyPointLightIntensity(2, 1)"})
        EXPECT_FALSE(Lua<bool>(std::string("(pcall(function() ") + mistake + " end))")) << mistake;
    // The list is emptied first, and still the light must be gone a frame later along with the
    // controller.
    Run("lighting.pointLights = {} lighting:DestroyTemperalLighting()");
    Play(FRAME);
    EXPECT_FALSE(last || TemporalLightController::ready());
}

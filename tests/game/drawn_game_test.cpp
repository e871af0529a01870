/*
 * Runs the sample game on a real GL device with a small screen and judges the result by the
 * colours of pixels read back. The fixture sets the screen's size and installs the device. A test
 * then arranges a scene through Lua or C++, lets game time pass with Play so that the change gets
 * drawn, and reads single pixels or small areas. Places are in screen pixels, so they depend on
 * the size of the screen and the view chosen before them.
 */
#include "activities/palette/pallet_motion.h"
#include "activities/palette/radial_pallets.h"
#include "camera/camera_manager.h"
#include "character/lighting/character_light_controller.h"
#include "core/text.h"
#include "host/device/screen_info.h"
#include "host/device/video_clip.h"
#include "host/kits/native_libraries.h"
#include "host/render/camera.h"
#include "host/render/device/gl/gl_device.h"
#include "host/render/light.h"
#include "host/render/render_settings.h"
#include "host/scene/game_object.h"
#include "platform/videoplayer/tarn_player.h"
#include "render/utility/textures/custom_firework_utility.h"
#include "support/sample_game.h"
#include "support/ui_test.h"
#include "ui/framework/ui_util.h"

#include <cstring>

using namespace host;
using namespace Draxen;
using namespace Live::Engine::TarnPlayer;

/// The sample as a small screen shows it.
class DrawnGame : public SampleGame
{
public:
    static constexpr bool sharesStart = false;

protected:
    DrawnGame()
    {
        ScreenInfo::width = 320, ScreenInfo::height = 180;
        device.FillCaps();
        RenderDevice::Use(&device);
    }
    // The device is a member and ends with this object, so the renderer must let go of it first.
    // The base class is torn down afterwards, without a device.
    ~DrawnGame() override { RenderDevice::Use(nullptr); }

    GlDevice device;
};

TEST_ALONE(DrawnGame, ThePhoneGetsACamerasPictureAndAFireworkAPartOfTheScreen)
{
    PixelImage sent(TextureFormat::RGBA32, 1920, 1080);
    sent.Open();
    // Stands in for the native receiver of the picture. The size check guards the copy: if it
    // fails, ASSERT_EQ leaves the lambda before memcpy could read past the end of the pixels.
    NativeLibraries::Define("videobuffer").Function("setBuffer", [&](const void* pixels, int width, int height) {
        ASSERT_EQ(std::pair(width, height), std::pair(sent.width, sent.height));
        std::memcpy(sent.bytes.data(), pixels, sent.bytes.size());
    });
    const Ref<Camera> camera = GameObject::Create("Camera")->AddComponent<Camera>();
    const Transform& eye = Manager::CameraManager::worldCamera()->transform();
    camera->transform().SetPositionAndRotation(eye.position(), eye.rotation());
    camera->SetTargetTexture(New<RenderTexture>(320, 180, 24).Get());
    VideoClip::Add("a.mp4", {.length = 9});
    const auto player = TarnPlayer::Init(false, {.playMode = TarnPlayMode::NewBackGround});
    player->Play({.url = "a.mp4"});
    player->SetCamera(camera);
    Play(0.2);
    player->Stop();
    // Rows count from the bottom, so row 1000 of 1080 is sky and row 20 is ground. A picture that
    // arrived upside down would fail both checks.
    const Color sky = sent.Get(960, 1000), ground = sent.Get(960, 20);
    EXPECT_GT(sky.b, sky.g);
    EXPECT_GT(ground.g, ground.b);

    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    Play(FRAME);
    const Rect part{100, 60, 120, 80};
    const auto cut = GraphicUtility::CustomFireworkUtility::GetScreenPart(part, 120, 80, {0, 1, 1, 1}, false);
    PixelImage shown(TextureFormat::RGBA32, 120, 80);
    ASSERT_TRUE(cut && device.Read(RenderTexture::display(), part, shown));
    // If the screen had one colour throughout, the comparisons below would pass wherever the part
    // was cut from, so two of the places must differ.
    EXPECT_NE(shown.Get(5, 5), shown.Get(60, 40));
    for (const auto& [x, y] : {std::pair{5, 5}, {60, 40}, {110, 75}}) EXPECT_EQ(cut->Pixels()->Get(x, y), shown.Get(x, y));
}

TEST_ALONE(DrawnGame, PeopleKeepTheirOwnLightUnderAGreenSun)
{
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    Run(R"(dz.me:standAt(Vector4(3.37, 0, -17.6, 33.3)) require("game.camera").setView {pitch = 8, yaw = 200, distance = 3}
        TemporalLightController.Initialize())");
    const auto chestUnder = [&](const char* sun) {
        Run("TemporalLightController.instance:ApplyMainLightSettings(Vector3(0, -1, -1), " + std::string(sun) + ", 1.2)");
        Play(0.5);
        PixelImage shown(TextureFormat::RGBA32, 1, 1);
        EXPECT_TRUE(device.Read(RenderTexture::display(), {160, 58, 1, 1}, shown));
        return shown.Get(0, 0);
    };
    const Color white = chestUnder("Color(1, 1, 1, 1)"), green = chestUnder("Color(0, 1, 0, 1)");
    // The chest is clearly red under white light. Multiplied by a sun of (0, 1, 0) its red would
    // drop to 0, but it has to stay within 0.05 of what it was.
    EXPECT_GT(white.r, 2 * white.g);
    EXPECT_NEAR(green.r, white.r, 0.05f);

    // A cutscene's light that is bright on skin and hair, too, is so only once.
    Run("require('game.camera').setView {pitch = 8, yaw = 213, distance = 1.5}");
    Play(1);
    const auto brightnessOfHead = [&] {
        Play(FRAME);
        PixelImage shown(TextureFormat::RGBA32, 1, 40);
        EXPECT_TRUE(device.Read(RenderTexture::display(), {153, 70, 1, 40}, shown));
        float sum = 0;
        for (int y = 0; y < 40; ++y) sum += shown.Get(0, y).b;
        return sum / 40;
    };
    auto& light = CharacterLightController::instance();
    const Color bright{2, 2, 2, 1};
    light.SetLightColor(bright, {-0.3f, -0.4f, -0.6f}, 0);
    // Measured with the general light already at 2. If the skin's or hair's own light of 2 were
    // multiplied on top of it, the mean over the head would rise.
    const float before = brightnessOfHead();
    light.SetSkinLightColor(bright, 0);
    EXPECT_NEAR(brightnessOfHead(), before, 0.05f);
    light.SetHairLightColor(bright, 0);
    light.SetHairBaseColor(bright, 0);
    EXPECT_NEAR(brightnessOfHead(), before, 0.05f);

    Run(R"(portrait = dz.global.ui:part(dz.global.ui:open(1, "Portrait"), "Avatar", "Host.UI.UIAvatar")
        portrait:CreateRenderTexture(40, 60, false)
        portrait:Show(require("game.looks").record(dz.me.look)))");
    const auto chestInPortrait = [&] {
        Play(1);
        PixelImage shown(TextureFormat::RGBA32, 1, 1);
        EXPECT_TRUE(device.Read(*Lua<Ref<RenderTexture>>("portrait.renderTexture"), {20, 25, 1, 1}, shown));
        return shown.Get(0, 0).r;
    };
    const float usual = chestInPortrait();
    // Rules out a black portrait, which would pass the comparisons below whatever the light did.
    EXPECT_GT(usual, 0.2f);
    Run("local clock = require('game.clock') clock.setWeather(clock.OVERCAST, 0)");
    GameObject::Create("Lamp")->AddComponent<Light>()->transform().SetPosition({0, 1.5f, 1.5f});  // beside the portrait's stage
    // The changes add up: the overcast sky and the lamp are still there when the sun goes out, and
    // the portrait is compared with its first state both times.
    EXPECT_NEAR(chestInPortrait(), usual, 0.02f);
    RenderSettings::sun->SetEnabled(false);  // as indoors
    EXPECT_NEAR(chestInPortrait(), usual, 0.02f);
}

TEST_ALONE(DrawnGame, AColourWheelShowsWhatItPicksHoweverItWasSpun)
{
    ScreenInfo::width = 640, ScreenInfo::height = 360;
    Manager::CameraManager::worldCamera()->SetEnabled(false);
    const auto panel = Lua<Ref<GameObject>>(R"(Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/Atelier.prefab",
        Draxen.AppFacade.uiManager.uiRootCanvas.transform, true))");
    PalletMotion& wheel = *panel->InChildren<PalletMotion>();
    wheel.OpenRadialPallet(Color::White);
    Play(1);
    const Vector2 centre = InputDriver::CentreOf(wheel.gameObject());
    // Turns canvas units into screen pixels. The ring of colours is touched 140 units from the
    // centre.
    const float unit = Lua<float>("Draxen.AppFacade.uiManager.uiRootCanvas.scaleFactor");
    const auto shownAt = [&](Vector2 place) {
        PixelImage shown(TextureFormat::RGBA32, 1, 1);
        EXPECT_TRUE(device.Read(RenderTexture::display(), {place.x, place.y, 1, 1}, shown));
        return shown.Get(0, 0);
    };
    // The second pull starts from where the first left the wheel and goes the other way, so the
    // picked colour has to follow the turn in both directions.
    for (const float pull : {60.0f, -150.0f}) {
        InputDriver::Drag(centre - Vector2{140 * unit, 0}, {0, pull * unit});
        Play(2);
        int same = 0;
        for (int i = 0; i < 6; ++i) {
            // Starts at the left of the ring and goes round in steps of 0.5 radians, up to 2.5 or
            // about 143 degrees.
            const Vector2 place = centre + RadialPallets::Rotate({-140 * unit, 0}, {std::cos(i * 0.5f), std::sin(i * 0.5f)});
            InputDriver::Tap(place);
            Play(0.1);
            const Color a = shownAt(place), b = wheel.selectedColor();
            // The comparison binds tighter than +=, so this adds 1 when the three differences
            // together stay below 0.05. One of the six taps may miss.
            same += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.05f;
        }
        EXPECT_GE(same, 5) << pull;
    }

    const Color left = shownAt(centre - Vector2{140 * unit, 0});
    panel->transform().SetLocalPosition({600, 0, 0});
    Play(0.1);
    // The panel has moved 600 units to the right, so the point once 140 to the left of the centre
    // is now 600 - 140 = 460 to the right of it.
    EXPECT_EQ(shownAt(centre + Vector2{460 * unit, 0}), left)
        << "its colours stay in place while it glides over the screen's edge";
}

TEST_ALONE(DrawnGame, WhatIsGreyedLosesItsColoursAndNothingElseDoes)
{
    using Utility::UIUtil;
    Manager::CameraManager::worldCamera()->SetEnabled(false);
    const auto add = [&](float x) {
        const Ref<Image> picture = GameObject::Create("Picture")->AddComponent<Image>();
        UIUtil::SetParent(Lua<Ref<Transform>>("Draxen.AppFacade.uiManager.uiRootCanvas.transform").Get(), &picture->gameObject());
        UIUtil::SetAnchoredPosition(picture.Get(), x, 0, 0);
        return picture;
    };
    // The cyan picture is not greyed and shows that its neighbours' grey does not spread. The icon
    // is greyed but white, which has no colour to lose.
    const Ref<Image> icon = add(-200), cyan = add(0), picker = add(200);
    cyan->SetColor({0.4f, 1, 1, 1});
    UIUtil::SetAvatarColorImageHue(picker.Get(), 0.1f);
    for (const Ref<Image>& picture : {icon, picker}) UIUtil::SetImageGrey(picture.Get(), true);
    Play(0.1);
    const auto shown = [&](const Ref<Image>& picture) {
        const Vector2 centre = InputDriver::CentreOf(picture->gameObject());
        PixelImage pixel(TextureFormat::RGBA32, 1, 1);
        EXPECT_TRUE(device.Read(RenderTexture::display(), {centre.x, centre.y, 1, 1}, pixel));
        return pixel.Get(0, 0);
    };
    EXPECT_EQ(shown(icon), Color::White);
    EXPECT_EQ(shown(cyan), (Color{0.4f, 1, 1, 1}));
    const Color grey = shown(picker);
    // Equal parts alone would also fit a picture that turned black, so red must be above 0.
    EXPECT_TRUE(grey.r == grey.g && grey.g == grey.b && grey.r > 0) << grey.r << ' ' << grey.g << ' ' << grey.b;
}

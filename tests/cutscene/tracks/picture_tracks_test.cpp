/*
 * Checks what the tracks for cameras, screen covers, post-processing, weather and lights change
 * while their clips run, and that the game has its own values back afterwards. The tests describe
 * clips in JSON, start the cutscene, step to chosen times and compare the camera, effects, weather
 * or quality settings with numbers worked out from the clips. Values that must be restored are
 * saved before the start, because a running cutscene overwrites them. Several tests hold two
 * cutscenes at once, since such values are shared and the end of one may not disturb the other.
 */
#include "audio/runtime_manager.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "cutscene/environment_handle.h"
#include "cutscene/story_utils.h"
#include "host/animation/animation_clip.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/textures/render_texture.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/radial_blur_fx.h"
#include "support/cutscene_stage.h"
#include "weather/layers/light_component.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"
#include "world/streaming/stream_manager.h"

using namespace Draxen;
using StoryTelling::EnvironmentHandle;

namespace
{

class PictureTracks : public CutsceneStage
{
protected:
    static Camera& camera() { return *Manager::CameraManager::worldCamera(); }
    template <class T>
    Ref<T> Effect() const
    {
        return EnvironmentHandle::GetPPS(cut->initializer->env)->ppv->profile()->GetSettings<T>();
    }
    // Reads the camera's layer, where the blended result arrives, so the tests that use it play on
    // a little before they look. Effect reads the cutscene's own volume instead and therefore
    // needs a loaded cut.
    static const PostProcessing::ColorFilter& Filter()
    {
        return *camera()
                    .gameObject()
                    .GetComponent<PostProcessing::PostProcessLayer>()
                    ->GetSettings<PostProcessing::ColorFilter>();
    }
    static float Alpha(std::string_view object) { return Find<Image>(object)->color().a; }
};

TEST_ALONE(PictureTracks, TheCameraCrossFadesBetweenShotsAndGoesBackToThePlayer)
{
    const auto shots = AddTrack("CameraAnimTrack");
    // The shots overlap from 1 to 3, so at 2 both count half: x = (10 + 20) / 2 = 15, and the
    // field of view is (30 + 50) / 2 = 40. The second looks from x = 20 towards x = 30, which is a
    // yaw of 90, and half of that is 45.
    CrossFade(AddClip(shots, "CameraAnimClip", 0, 3, R"({"template": {"offset": [10, 20, 0], "fov": 30}, "shadowDistance": 7})"),
              AddClip(shots, "CameraAnimClip", 1, 9, R"({"template": {"offset": [20, 20, 0], "useLookat": true,
                                                                       "lookat": [30, 20, 0], "fov": 50}, "loadSceneRange": 40})"));
    const auto control = AddFamily("CameraControl", 5, 6, R"({"template": {"isShowMainpanel": true}})");
    AddClip(control, "CameraControlClip", 7, 8);
    // A near distance of 0 leaves the camera's own. The far distance of 50 applies in full at 0.5,
    // although the clip is still easing in.
    AddFamily("CameraClippingPnes", 0, 1, R"({"template": {"nearDistance": 0, "farDistance": 50}})")->clips[0]->easeIn = 1;
    const float shadowDistance = QualitySettings::shadowDistance, nearClip = camera().nearClip;
    Begin();

    At(0.5);
    EXPECT_EQ(camera().transform().position(), Vector3(10, 20, 0));
    EXPECT_EQ(std::pair(camera().nearClip, camera().farClip), std::pair(nearClip, 50.0f));
    At(2);
    EXPECT_NEAR(camera().transform().position().x, 15, 0.01);
    EXPECT_NEAR(camera().transform().eulerAngles().y, 45, 0.1);
    EXPECT_NEAR(camera().fieldOfView, 40, 0.01);
    EXPECT_NEAR(QualitySettings::shadowDistance, (7 + shadowDistance) / 2, 0.01) << "the second shot leaves the game's";
    EXPECT_TRUE(AppFacade::jobStreamManager->ProxyEnabled());

    // The clip with isShowMainpanel hands the view back to the player in the middle of the shot,
    // so camera processing, the streaming proxy and the shadow distance are released. The clip at
    // 7 takes the camera again, and the shot goes on at x = 20.
    At(5.5);
    EXPECT_EQ(Heard(), "exitCameraControlMast()");
    EXPECT_FALSE(Game::VirtualCameraProcessor::master().isProcessing() || AppFacade::jobStreamManager->ProxyEnabled());
    EXPECT_EQ(QualitySettings::shadowDistance, shadowDistance);
    At(7.5);
    EXPECT_EQ(Heard(), "enterCameraControlMast()");
    EXPECT_EQ(camera().transform().position(), Vector3(20, 20, 0));

    Destroy();
    EXPECT_FALSE(Game::VirtualCameraProcessor::master().isProcessing());
    EXPECT_EQ(camera().farClip, 2000);
    EXPECT_EQ(QualitySettings::shadowDistance, shadowDistance);
}

TEST_ALONE(PictureTracks, TheFirstShotEasesInFromWhereTheCameraIsThen)
{
    AddFamily("CameraAnim", 0, 4, R"({"template": {"offset": [10, 20, 0]}})")->clips[0]->easeIn = 2;
    Load();
    Run("isReady = false cut:AsyncPreload(function() isReady = true end)");
    ASSERT_TRUE(PlayUntil("isReady"));
    // The player moves after the preparation and before the start. The fade has to begin where the
    // camera is at the start, so a place remembered during the preparation would be wrong.
    Run("dz.me:standAt(Vector4(12, 0, -8, 0))");
    Play(1);
    const Vector3 before = camera().transform().position();
    cut->Play();
    // Of the two seconds of easing 0.02 have passed, so the camera is still within one unit of
    // where it was.
    At(0.02);
    EXPECT_LT(Vector3::Distance(camera().transform().position(), before), 1);

    Play(2.5f);  // the player hears from there
    Attributes3D ears;
    Audio::RuntimeManager::GetListenerLocation(0, ears);
    EXPECT_LT(Vector3::Distance(ears.position, {10, 20, 0}), 0.01f);
    Destroy();
    Play(0.2f);
    Audio::RuntimeManager::GetListenerLocation(0, ears);
    EXPECT_EQ(ears.position, Vector3(12, 0, -8));
}

TEST_ALONE(PictureTracks, ClipsFindTheirTargetWhenItComesLate)
{
    const auto guest = Create<Timeline::RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    const auto shot = AddFamily("CameraAnim", 0, 4, R"({"bindTarget": {"name": "guest"}, "template": {"offset": [0, 0, -5]}})");
    const auto look = AddClip(shot, "CameraAnimClip", 5, 9,
                              R"({"bindTarget": {"name": "guest"}, "template": {"useLookat": true, "lookat": [13, 30, 0]}})");
    // The loop below exposes the first clip of its tracks, so the second shot gets its reference
    // here.
    Expose(look, "guest", guest);
    const auto focus = AddFamily("DepthOfField", 0, 4, R"({"isLegacy": true, "targetRef": {"name": "guest"}})");
    const auto card = AddFamily("InputLogo", 0, 4, R"({"target": {"name": "guest"}, "template": {"showTime": 9}})");
    Set(card->clips[0], "logoTemplate", AppFacade::resManager->LoadAsset<GameObject>("Cutscene/Actors/NameCard.prefab", "", -1));
    const auto lamp = AddFamily("Light", 0, 4, R"({"target": {"name": "guest"}})");
    const auto prop = AddFamily("BindAdvanced", 0, 4, R"({"bindTo": {"name": "guest"}})");
    Bind(prop, Mark("prop", {}));
    for (const auto& track : {shot, focus, card, lamp, prop}) Expose(track->clips[0], "guest", guest);
    // At least one pixel light must be allowed, or CinemaLight isn't created, as
    // ALightIsPlacedByItsType shows.
    QualitySettings::pixelLightCount = 1;
    Begin();
    PlayTo(0.5);
    EXPECT_FALSE(GameObject::Find("NameCard(Clone)"));
    const auto late = GameObject::Create("late");
    late->transform().SetPosition({3, 30, 0});
    cut->SetDynamicRef("guest", late.Get());
    At(1), At(1.1);
    // The target at (3, 30, 0) plus the offset gives (3, 30, -5), and the focus lies at the 5
    // units between camera and target.
    EXPECT_EQ(camera().transform().position(), Vector3(3, 30, -5));
    EXPECT_NEAR(Effect<PostProcessing::DepthOfField>()->focusDistance.value, 5, 0.01);
    EXPECT_TRUE(GameObject::Find("NameCard(Clone)"));
    EXPECT_EQ(Find("CinemaLight")->localPosition(), late->transform().localPosition());
    EXPECT_TRUE(late->transform().Find("prop"));
    // The second shot stands at the target and looks to (13, 30, 0), ten units along x. If that
    // point turned with the target by 137 degrees, the camera would look elsewhere.
    late->transform().SetEulerAngles({0, 137, 0});
    At(6);
    EXPECT_LT(Vector3::Distance(camera().transform().forward(), Vector3::Right), 0.01f) << "wherever the target faces";
}

TEST_ALONE(PictureTracks, AnotherCutsceneThatEndsTakesNothingAway)
{
    for (const char* family : {"Picture", "Subtitle", "ColorFilter"}) AddFamily(family, 0, 4);
    AddFamily("CameraCullingMask", 0, 4, R"({"template": {"layerMask": 3}})");
    const auto first = BeginFirstOfTwo();
    Play(0.1);
    // The second cutscene ends here, and the first keeps its mask, picture and text. Below it is
    // the other way round: the older one ends, and the filter stays on for the newer one.
    Destroy();
    EXPECT_EQ(camera().cullingMask, 3);
    EXPECT_TRUE(GameObject::Find("CutscenePicture") && GameObject::Find("CutsceneText"));

    Begin();
    Play(0.1);
    AppFacade::cutsceneManager->DestroyCutscene(first);
    Play(0.1);
    EXPECT_TRUE(Filter().enabled);
    Destroy();
    Play(0.1);
    EXPECT_FALSE(Filter().enabled);
}

TEST_ALONE(PictureTracks, ACrossFadeTurnsTheShortWay)
{
    for (const char* family : {"CameraAnimTrack", "SecondCameraAnimTrack"}) {
        const auto shots = AddTrack(family);
        // -170 is the same direction as 190, so the short way from 200 passes 195 halfway. The
        // plain mean of 200 and -170 would be 15, the opposite direction.
        CrossFade(AddClip(shots, "CameraAnimClip", 0, 3, R"({"template": {"euler": [0, 200, 0]}})"),
                  AddClip(shots, "CameraAnimClip", 1, 4, R"({"template": {"euler": [0, -170, 0]}})"));
    }
    Begin();
    At(2);
    EXPECT_NEAR(camera().transform().eulerAngles().y, 195, 0.1);
    EXPECT_NEAR(Find("SecondCamera")->eulerAngles().y, 195, 0.1);
}

TEST_ALONE(PictureTracks, ASecondCameraShowsInAnImageOfItsShape)
{
    AddClip(AddTrack("SecondCameraAnimTrack"), "CameraAnimClip", 0, 2, R"({"template": {"offset": [0, 9, 0], "fov": 90}})")
        ->easeIn = 2;
    AddFamily("DisplaySecondCamera", 0, 2, R"({"template": {"size": [320, 360]}})");
    Begin();
    At(1);
    const Ref<Camera> second = EnvironmentHandle::GetCamera(nullptr)->secondCamera;
    const Ref<RenderTexture> target = second->targetTexture();
    // At 1 the clip is still easing in, yet the second camera is at the full height of 9: its
    // first shot isn't blended with another place.
    EXPECT_EQ(second->transform().position(), Vector3(0, 9, 0));
    // The image is 320 by 360, a ratio of 0.889, which is half of 16:9. So the camera uses half
    // the width of its texture.
    EXPECT_FLOAT_EQ(second->rect.width, 0.5f);
    // At 90 degrees the view reaches as far up as it is deep: 360 up at a depth of 360, and 320 to
    // the side in this shape. The point therefore has to fall on the upper right corner, (1, 1).
    const Vector3 upperRight =
        second->transform().TransformPoint({320, 360, 360});  // of the image's shape, at half of 90 degrees
    EXPECT_LT(Vector3::Distance(second->WorldToViewportPoint(upperRight), {1, 1, 360}), 0.01f);
    EXPECT_EQ(Find<RawImage>("SceneRT")->texture().Get(), target.Get());
    Destroy();
    EXPECT_FALSE(second || target);
}

TEST_ALONE(PictureTracks, BarsLeaveThePictureItsProportions)
{
    // The heights fit a canvas 720 units high. 1920 by 1080 is 1280 by 720 there; a 21:9 picture
    // is 1280 * 9 / 21 = 548.57 high and leaves (720 - 548.57) / 2 = 85.71 for a bar. A screen
    // 1440 wide gives 960, a 16:9 picture of 540 and bars of 90. One 2400 wide gives 1600 and 900,
    // thus -90. With both flags set the wide format wins.
    const struct {
        int screenWidth;
        const char* fields;
        float height;
    } cases[] = {{1920, R"({"useWideHD": true, "useFullHD": true})", 85.7143f},
                 {1440, R"({"useFullHD": true})", 90},
                 {2400, R"({"useFullHD": true})", -90},
                 {1920, R"({"edgeHeight": 60})", 60}};
    for (const auto& each : cases) {
        timeline->rootTracks.clear();
        AddFamily("FrameSize", 0, 1, each.fields);
        Begin();
        ScreenInfo::width = each.screenWidth, ScreenInfo::height = 1080;  // also when it changes meanwhile
        At(0.5);
        EXPECT_NEAR(Find<RectTransform>("CutsceneFrameEdge/top")->sizeDelta().y, each.height, 0.001) << each.fields;
        Destroy();
    }
}

TEST_ALONE(PictureTracks, APauseInAFadeLeavesNoDarkness)
{
    AddFamily("BlackScreen", 0, 2);
    // Keeps the cutscene going past the fade, so that 3 is a time within it.
    AddFamily("ShowChapter", 4, 5);
    Begin();
    At(1);
    EXPECT_NEAR(Alpha("Color"), 0.5, 0.001);
    cut->Pause();
    // Resuming in the middle of the fade must go on with the cover that is there. A second object
    // named Color could stay half dark after the clip's end at 2 and catch the clicks.
    cut->PlayByTime(1);
    At(3);
    EXPECT_EQ(SceneObjects().count("Color"), 1u);
    EXPECT_EQ(Alpha("Color"), 0);
    EXPECT_FALSE(Find<Image>("Color")->raycastTarget);
}

TEST_ALONE(PictureTracks, WithoutCommandsTheScreenIsCoveredAllTheSame)
{
    AddFamily("BlackScreen", 0, 2);
    AddFamily("ScreenColor", 0, 2);
    // The cutscene is loaded through the manager directly, and cut is set by hand so that At and
    // Destroy act on it.
    Run("cut = manager:LoadCutscene('DefaultSplash')");
    cut = AppFacade::cutsceneManager->currentCutscene();
    Run("cut:Preload() cut:Play()");
    At(1);
    // Both covers have a child named Color, hence the full paths.
    EXPECT_NEAR(Alpha("STORY_CANVAS/BlackScreen/Color"), 0.5, 0.001);
    EXPECT_EQ(Alpha("STORY_CANVAS/ScreenColor/Color"), 1);
    Destroy();
    EXPECT_FALSE(GameObject::Find("Color"));
}

TEST_ALONE(PictureTracks, ColoursAndPicturesFadeByTheirWeights)
{
    AddFamily("ScreenColor", 0, 4, R"({"template": {"color": [1, 0, 0, 1]}})")->clips[0]->easeIn = 2;
    AddFamily("Picture", 0, 4, R"({"template": {"color": [0, 1, 0, 0]}})")->clips[0]->easeIn = 2;
    AddFamily("DepthOfField", 0, 4, R"({"isLegacy": true})")->clips[0]->easeIn = 2;
    AddFamily("LoadScenePicture", 3, 4, R"({"template": {"isPause": true, "text": "Far away"}})");
    Run("function answers.emptyTable() return {} end function answers.showBGDialog(style) shown = style.text end "
        "function answers.closeBGDialog() shown = 'nothing' end "
        "require('messages').on('onTimelineEnd', 0, function() hasEnded = true end)");
    Begin();
    At(1);
    // At half weight the screen colour is scaled in its alpha as well as its red. The picture
    // keeps its colour and takes the weight as its alpha, even over the 0 in the template. For the
    // depth of field the weight shows in the density, while distance and aperture are 3.
    EXPECT_EQ(Find<Image>("Color")->color(), Color(0.5f, 0, 0, 0.5f));
    EXPECT_EQ(Find<Image>("CutscenePicture/image")->color(), Color(0, 1, 0, 0.5f));
    const auto dof = Effect<PostProcessing::DepthOfField>();
    EXPECT_EQ(std::tuple(dof->focusDistance.value, dof->aperture.value, dof->farFieldDensity.value), std::tuple(3, 3, 0.5f));

    At(3.5);
    // The clip pauses the timeline, which must not pass for its end: onTimelineEnd hasn't been
    // sent, and the manager still finds the cutscene valid.
    EXPECT_EQ(director().state(), PlayState::Paused);
    EXPECT_EQ(Lua<std::string>("shown"), "Far away");
    EXPECT_TRUE(Lua<bool>("not hasEnded and manager:CheckPlayingValid()"));
    Destroy();
    EXPECT_EQ(Lua<std::string>("shown"), "nothing");
}

TEST_ALONE(PictureTracks, ANameCardShowsOnce)
{
    const auto track = AddFamily("InputLogo", 1, 5, R"({"target": {"name": "mark"}, "template": {"nameStr": "Keeper",
                                                        "titleStr": " ", "showTime": 0.5}})");
    const auto clip = track->clips[0];
    // The track is taken from the top and put into a group, so its clip has to be found and
    // resolved one level down.
    timeline->rootTracks.clear();
    timeline->CreateTrack<GroupTrack>("names")->children = {track};
    Set(clip, "logoTemplate", AppFacade::resManager->LoadAsset<GameObject>("Cutscene/Actors/NameCard.prefab", "", -1));
    Expose(clip, "mark", Mark("mark", camera().transform().TransformPoint({1, 1, 10})));
    Load();
    // The name set by the script replaces Keeper from the clip. The title is a single blank, and
    // its object is expected to be missing from the card.
    Run("cut:AsyncPreload(function() cut:SetCutsceneTopLogoName({'Nell'}, {}) cut:Play() end)");
    PlayTo(0.9);
    EXPECT_FALSE(GameObject::Find("NameCard(Clone)"));
    PlayTo(1.3);
    ASSERT_TRUE(GameObject::Find("NameCard(Clone)/Name"));
    EXPECT_EQ(GameObject::Find("NameCard(Clone)/Name")->GetComponent<Text>()->text(), "Nell");
    EXPECT_FALSE(GameObject::Find("NameCard(Clone)/Title"));
    const Vector2 place = ScreenPlaces::FromWorld(camera(), Find("mark")->position()).XY();
    EXPECT_LT(Vector2::Distance(Find("NameCard(Clone)")->position().XY(), place), 1);
    const auto keeper = Find("mark");
    // A point behind the camera can still project to a place on the screen, so the card is shrunk
    // to nothing there. It isn't removed, for the target may come back in front, as it does next.
    keeper->SetPosition(camera().transform().TransformPoint({1, 1, -10}));
    PlayTo(1.4);
    EXPECT_EQ(Find("NameCard(Clone)")->worldScale(), Vector3::Zero) << "a card for somebody behind the camera";
    keeper->SetPosition(camera().transform().TransformPoint({1, 1, 10}));
    PlayTo(1.45);
    EXPECT_NE(Find("NameCard(Clone)")->worldScale(), Vector3::Zero);
    // The card belongs to a clip that starts at 1 and is shown for 0.5 seconds, so it is gone at
    // 1.6 although the clip runs until 5.
    PlayTo(1.6);
    EXPECT_FALSE(GameObject::Find("NameCard(Clone)")) << "its time has run on";

    const auto canvas = StoryTelling::Utils::CreateRaycastedCanvas(nullptr, "Buttons", 3);
    EXPECT_TRUE(canvas->GetComponent<Raycaster>() && GameObject::Find("STORY_CANVAS/Buttons"));
}

TEST_ALONE(PictureTracks, DepthOfFieldFollowsItsTwoTargets)
{
    // The sharp target is 10 units ahead, and blurDepth is the distance of the one to blur. If
    // that one is behind, at 15, the focus comes closer, to 8.33; if it is in front, at 5, the
    // focus moves beyond, to 11.67. At 11.5 the focus stays at 10. State 2 goes with a near
    // density of 1, state 1 with half, and state 0 turns the effect off.
    const struct {
        float blurDepth;
        int blurState;
        bool enabled;
        float focalLength, focusDistance, nearDensity;
    } cases[] = {{11.5f, 2, true, 1.875f, 10, 1},
                 {15, 2, true, 5 / 0.6f, 10 - 1 / 0.6f, 1},
                 {5, 2, true, 5 / 0.6f, 10 + 1 / 0.6f, 1},
                 {11, 1, true, 4 / 0.6f, 10 - 0.8f / 0.6f, 0.5f},
                 {15, 0, false, 0, 0, 0}};
    for (const auto& each : cases) {
        timeline->rootTracks.clear();
        const std::string state = Format(R"("targetBlurState2": {0})", each.blurState);
        const auto clip =
            AddFamily("DepthOfField", 0, 2, R"({"targetRef": {"name": "near"}, "targetRef2": {"name": "far"}, )" + state + "}")
                ->clips[0];
        Expose(clip, "near", Mark("near", camera().transform().TransformPoint({0, 0, 10})));
        Expose(clip, "far", Mark("far", camera().transform().TransformPoint({0, 0, each.blurDepth})));
        Begin();
        At(1);
        const auto dof = Effect<PostProcessing::DepthOfField>();
        SCOPED_TRACE(each.blurDepth);
        EXPECT_EQ(dof->enabled.value, each.enabled);
        EXPECT_NEAR(dof->focalLength.value, each.focalLength, 0.01);
        EXPECT_NEAR(dof->focusDistance.value, each.focusDistance, 0.01);
        EXPECT_EQ(dof->nearFieldDensity.value, each.nearDensity);
        // The two marks go before the next case makes new ones under the same names, so that a
        // lookup by name can't lead to an earlier target.
        for (size_t entry = 0; entry < 2; ++entry) DestroyNow(Created(entry).Get());
        Destroy();
        data->reference.clear();
    }
}

TEST_ALONE(PictureTracks, TwoBloomsBlend)
{
    const auto track = AddTrack("BloomTrack");
    CrossFade(AddClip(track, "BloomClip", 1, 4, R"({"template": {"bloom": {"enabled": true, "intensity": 9}}})"),
              AddClip(track, "BloomClip", 2, 5, R"({"template": {"bloom": {"enabled": true, "intensity": 2}}})"));
    Begin();
    // The overlap runs from 2 to 4, so at 3 the intensity is (9 + 2) / 2 = 5.5. Going back to 0.5,
    // before the first clip, has to switch the effect off again.
    At(3);
    EXPECT_NEAR(Effect<PostProcessing::Bloom>()->intensity.value, 5.5, 0.001);
    At(0.5);
    EXPECT_FALSE(Effect<PostProcessing::Bloom>()->enabled.value);
}

TEST_ALONE(PictureTracks, ProfilesAndBlursShowWhileTheirClipsPlay)
{
    // The scene has a style of its own before the cutscene begins. Its Lut and stencil effect must
    // stay on at the four times below, while the profiles come and go.
    Run("Draxen.AppFacade.cameraEffectManager:SetStencilPost(true, 'Memory')");
    const auto profiles = AddFamily("PostProcess", 1, 2, R"({"profile": {"colorFilter": {"enabled": true, "saturation": 0.5},
                                                                         "stencilModel": {"enabled": true, "stencilRef": 4}}})");
    AddClip(profiles, "PostProcessClip", 3, 4, R"({"profile": {"colorFilter": {"enabled": true, "saturation": 2}}})");
    AddFamily("PostProcess", 0, 9);  // has nothing on
    const auto blur = New<AnimationClip>();
    blur->legacy = true;
    Set(AddFamily("CameraBlur", 1, 2)->clips[0], "template.blurClip", blur);
    Begin();
    const auto layer = camera().gameObject().GetComponent<PostProcessing::PostProcessLayer>();
    // 1 is the saturation without a profile, and it has to come back between the clips at 2.5. The
    // stencil number 4 and the blur belong to the time from 1 to 2.
    for (const auto& [time, saturation] : {std::pair{0.5f, 1.0f}, {1.5f, 0.5f}, {2.5f, 1.0f}, {3.5f, 2.0f}}) {
        At(time);
        Play(0.01);
        EXPECT_EQ(Filter().saturation.value, saturation) << time;
        EXPECT_TRUE(layer->GetSettings<PostProcessing::Lut>()->enabled && layer->stencilEffect)
            << "the scene's style at " << time;
        EXPECT_EQ(layer->stencilRef == 4, time == 1.5f) << time;
        EXPECT_EQ(camera().gameObject().GetComponent<PostProcessing::RadialBlurFX>()->activeFX, time == 1.5f) << time;
    }
}

TEST_ALONE(PictureTracks, FogLeavesItAtTheGamesWeather)
{
    data->weather = New<Weather::WeatherProfile>();
    const auto& weather = Weather::WeatherSystem::instance();
    const std::string usual = weather.currentProfile->name;
    // The reference follows the live value, and before keeps a copy of it to compare with.
    const float& light = weather.light->current.settings.scene.intensity;
    const float before = light;
    AddClip(AddFamily("SwitchWeather", 0, 1, R"({"template": {"profileName": "eclipse"}})"), "SwitchWeatherClip", 1, 2,
            R"({"template": {"useGameWeather": true}})");
    AddFamily("WeatherExtra", 0, 3, R"({"template": {"isUseFog": true}})");
    Begin();
    At(0.5);
    EXPECT_NE(weather.timelineProfile->name, usual);
    EXPECT_NE(light, before);
    // At 1.5 the weather is on its way back to the game's, and at 2.5 the fog is the clip that is
    // left. By then the light must be exactly the old one, with no remainder of the fade.
    At(1.5);
    At(2.5);
    EXPECT_EQ(weather.timelineProfile->name, usual);
    EXPECT_EQ(light, before) << "the fog cuts the fade to it short";
}

TEST_ALONE(PictureTracks, WeatherChangesAtTheClipsAndIsHandedBack)
{
    // Refers to the system's own pointer, so each check sees the profile that is installed at that
    // moment.
    const auto& installed = Weather::WeatherSystem::instance().timelineProfile;
    const auto track = AddFamily("ChangeWeather", 1, 2, R"({"template": {"hour": 3}})");
    // Calls a method of the track through its type description, by name and without arguments, and
    // takes the result as a bool.
    const auto callByName = [&](std::string_view operation) {
        return track->Class()->FindMember(operation)->Call(track.Get(), {}).As<bool>();
    };
    const Ref<ClipAsset> own = track->clips[0]->asset;
    const Member& design = *own->Class()->FindMember("template");
    design.field->record->FindMember("UpdateWeather")->Call(design.In(own.Get()), {});
    const auto night = own->Class()->Path("template.profile").Get(own.Get()).As<Ref<Weather::WeatherProfile>>();
    EXPECT_TRUE(night->rain.isOverride && night->rain.enabled);
    AddFamily("WeatherExtra", 2, 3, R"({"template": {"isUseFog": true, "fogWeight": 0.75}})");
    AddFamily("SwitchWeather", 3, 4, R"({"template": {"profileName": "eclipse", "useGameWeather": true}})");
    Begin();
    At(0.5);
    // The call on the right is made when nothing is installed. Before the first clip it has to
    // return false too, as there is no profile to apply.
    EXPECT_FALSE(installed || callByName("ApplyCurrentWeatherProfile"));
    EXPECT_TRUE(callByName("SaveCurrentWeatherProfile"));
    At(1.5);
    EXPECT_EQ(installed->hour, Weather::HourType::Night);
    At(2.5);
    // The installed profile has a fog weight of 0.75 and the clip's own doesn't. The fog must
    // therefore go into a copy, or playing would change the clip's profile for good.
    EXPECT_EQ(installed->fog.settings.fog.fogWeight, 0.75f);
    EXPECT_NE(night->fog.settings.fog.fogWeight, 0.75f);
    // With a name and useGameWeather both set, the game's weather wins, and no profile is
    // installed.
    At(3.5);
    EXPECT_FALSE(installed);
    const auto first = cut;
    Load();
    cut->Preload();
    Destroy();
    EXPECT_FALSE(installed);
    cut = first;
    // The call stands to the left of &&, so installed is read after the profile has been applied.
    // The preparation and end of the other cutscene must not have made the track forget it.
    EXPECT_TRUE(callByName("ApplyCurrentWeatherProfile") && installed);
}

TEST_ALONE(PictureTracks, ALightIsPlacedByItsType)
{
    const auto track = AddFamily("Light", 0, 1, R"({"position": [0, 1, 0], "target": {"name": "mark"}, "range": 4})");
    Expose(track->clips[0], "mark", Mark("mark", {1, 0, 0}));
    AddClip(track, "LightClip", 1, 2, R"({"lightType": 1, "intensity": 3})");
    QualitySettings::pixelLightCount = 1;
    Begin();
    const auto light = Find<Light>("CinemaLight");
    At(0.5);
    // The first light stands at the target plus its position, (1, 0, 0) + (0, 1, 0), with the
    // range from its clip. With lightType 1 it goes to (0, 0, -768) with a range of 1024, neither
    // of which the clip names, and the intensity of 3 arrives doubled, as 6.
    EXPECT_EQ(std::tuple(light->transform().localPosition(), light->range, light->cullingMask.value),
              std::tuple(Vector3(1, 1, 0), 4, 7419904));
    At(1.5);
    EXPECT_EQ(std::tuple(light->transform().localPosition(), light->range, light->intensity),
              std::tuple(Vector3(0, 0, -768), 1024, 6));
    Destroy();

    QualitySettings::pixelLightCount = 0;
    Begin();
    EXPECT_FALSE(GameObject::Find("CinemaLight"));
}

TEST_ALONE(PictureTracks, WhatAStepInAPauseShowsEndsWithItsClip)
{
    AddFamily("OpenEye", 1, 2, R"({"template": {"intensity": 1}})");
    AddFamily("MainLight", 1, 2, R"({"template": {"wouldHandleCharacterAndShadow": true}})");
    AddFamily("LuaMessage", 0, 9);
    const auto& vignette =
        *camera().gameObject().GetComponent<PostProcessing::PostProcessLayer>()->GetSettings<PostProcessing::Vignette>();
    const Vector4 shadowDir = ShaderGlobals::GetVector("_CharacterShadowDir");
    Begin();
    At(1.5);
    cut->Pause();
    for (const auto& [time, isShown] : {std::pair{1.6, true}, {3.0, false}}) {
        // The clips are entered and left by single steps in a pause. What 1.6 has shown must be
        // gone at 3, past their end at 2, even though playing hasn't carried the timeline there.
        At(time);
        Play(0.1);
        EXPECT_EQ(vignette.enabled.value, isShown) << time;
        EXPECT_EQ(Weather::WeatherSystem::context().useCustomCharacterLight, isShown) << time;
        EXPECT_EQ(ShaderGlobals::GetVector("_CharacterShadowDir") != shadowDir, isShown) << time;
    }
}

TEST_ALONE(PictureTracks, OverlappingMainLightsGiveTheShadowsBack)
{
    const auto track = AddTrack("MainLightTrack");
    CrossFade(AddClip(track, "MainLightClip", 0, 3, R"({"template": {"wouldHandleCharacterAndShadow": true, "presetIntensity": 1,
                 "wouldOverrideSkin": true, "wouldOverrideEye": true, "wouldOverrideHair": true, "wouldOverrideClothing": true}})"),
              AddClip(track, "MainLightClip", 1, 4,
                      R"({"template": {"wouldHandleCharacterAndShadow": true, "shadowDistance": 9, "shadowInstensity": 0.2}})"));
    const float before = QualitySettings::shadowDistance;
    const Ref<Light> sun = Weather::WeatherSystem::context().light;
    const float strength = sun->shadowStrength;
    Begin();
    // The first clip has changed the shadows before the second begins. If the second saved what it
    // found as the original, the wrong values would come back at the end.
    At(0.5);
    At(2);
    // Both clips count half at 2. The second asks for 9 and 0.2, and 7 and 0.6 result with 5 and 1
    // from the first, which names neither. The scale of 0.5 is half of the first clip's
    // presetIntensity.
    EXPECT_NEAR(QualitySettings::shadowDistance, 7, 0.001);
    EXPECT_NEAR(sun->shadowStrength, 0.6, 0.001);
    EXPECT_NEAR(ShaderGlobals::GetFloat("_DarkCharacterScale"), 0.5, 0.001);
    EXPECT_TRUE(Weather::WeatherSystem::context().useCustomCharacterLight);

    // The pause already gives the distance back, before the cutscene ends. The step to 2.5 and
    // Destroy then have to arrive at the same value again.
    cut->Pause();
    EXPECT_EQ(QualitySettings::shadowDistance, before);
    At(2.5);
    Destroy();
    EXPECT_EQ(QualitySettings::shadowDistance, before);
    EXPECT_EQ(sun->shadowStrength, strength);
    EXPECT_EQ(ShaderGlobals::GetFloat("_DarkCharacterCtrlTimeline"), 0);
    EXPECT_FALSE(Weather::WeatherSystem::context().useCustomCharacterLight);
}

TEST_ALONE(PictureTracks, TheLightOnPeopleFadesToWhereTheSunIsByThen)
{
    const auto track = AddTrack("MainLightTrack");
    CrossFade(AddClip(track, "MainLightClip", 0, 2, R"({"template": {"wouldHandleCharacterAndShadow": true}})"),
              AddClip(track, "MainLightClip", 1, 3, R"({"template": {"wouldHandleLight": true, "euler": [50, 0, 0]}})"));
    const auto shadows = [] { return ShaderGlobals::GetVector("_CharacterShadowDir").XYZ().Normalized(); };
    Begin();
    At(0.5);
    // 1.99 is just before the end of the fade on people and 2.01 just after it. The other clip
    // turns the sun in the meantime, so a fade towards the sun's earlier direction would end in a
    // jump.
    At(1.99);
    const Vector3 faded = shadows();
    At(2.01);
    EXPECT_LT(Vector3::Distance(faded, shadows()), 0.1f);
}

TEST_ALONE(PictureTracks, AMainLightFadesFromTheScenesAndBack)
{
    AddFamily("MainLight", 0, 5, R"({"template": {"wouldHandleCharacterAndShadow": true}})");
    const auto clip = AddFamily("MainLight", 1, 3, R"({"template": {"wouldHandleLight": true, "intensity": 9}})")->clips[0];
    clip->easeIn = 1;
    const float& intensity = Weather::WeatherSystem::instance().light->current.settings.scene.intensity;
    const float before = intensity;
    Begin();
    // The sun's clip eases in from 1 to 2, so at 1.5 the intensity is midway between the scene's
    // and 9. At 2.5 it is 9, and at 4 it is the scene's again.
    for (const auto& [time, expected] : {std::pair{0.5, before}, {1.5, (before + 9) / 2}, {2.5, 9.0f}, {4.0, before}}) {
        At(time);
        EXPECT_NEAR(intensity, expected, 0.01) << time;
        EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightColor").XYZ(), Vector3::Zero) << "people have a track of their own";
        cut->Pause();
        // A rebuild during the fade must still know the scene's own value. If it took the
        // half-faded one for it, 9 would be right at 2.5, but the wrong value would come back at
        // 4.
        if (time < 2) cut->RebuildPlayer();
    }
}

TEST_ALONE(PictureTracks, LightsAndShotsThatEndGiveTheShadowDistanceBackAtOnce)
{
    AddFamily("MainLight", 0, 2, R"({"template": {"wouldHandleCharacterAndShadow": true, "shadowDistance": 9}})");
    const auto shots = AddTrack("CameraAnimTrack");
    AddClip(shots, "CameraAnimClip", 0, 1, R"({"shadowDistance": 7})");
    AddClip(shots, "CameraAnimClip", 1, 4);
    AddClip(shots, "CameraAnimClip", 4, 5, R"({"shadowDistance": 7})");
    AddFamily("LuaMessage", 0, 9);
    const float before = QualitySettings::shadowDistance;
    Begin();
    // A shot that names a distance goes before the light: 7 at 0.5. The shot from 1 names none,
    // and the light's 9 applies until 2. At 3 neither is left, at 4.5 the last shot brings 7
    // again, and at 5.5 the game has its own value back.
    for (const auto& [time, distance] : {std::pair{0.5, 7.0f}, {1.5, 9.0f}, {3.0, before}, {4.5, 7.0f}, {5.5, before}}) {
        At(time);
        EXPECT_EQ(QualitySettings::shadowDistance, distance) << time;
    }
}

}

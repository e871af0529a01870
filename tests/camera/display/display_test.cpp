/*
 * Checks the stage on which a character is shown, then its light helpers and a mirror camera.
 * While a stage is shown it takes over global state such as the frame rate, the shadow distance,
 * the ambient light, the wind and the centre of animation detail; much of the testing is that this
 * is taken, handed on to the next stage or given back at the right moment. StageTest opens a stage
 * in the sample game and waits until it is still. The tests at the end need no game and build
 * small trees of nodes by hand, which they also destroy.
 */
#include "activities/home/open_fast_point_light.h"
#include "app/const/shader_config_data.h"
#include "camera/camera_manager.h"
#include "camera/display/display_controller.h"
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "camera/display/fittingroom_camera.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/explore/story_virtual_camera.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/view/animator_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/lighting/character_light_controller.h"
#include "character/lighting/light_manager.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/renderer.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_util.h"
#include "weather/weather_markers.h"
#include "weather/weather_system.h"

using namespace Draxen;

// The coordinates come as several macro arguments and are put together to a vector here. A failure
// prints the real position, for which the node expression is evaluated again.
#define EXPECT_AT(node, ...) \
    EXPECT_LT(Vector3::Distance((node).position(), Vector3{__VA_ARGS__}), 0.02f) << ToText((node).position())

/// The sample's stage with a character on it, in a game that runs at 24 frames a second.
class StageTest : public SampleGame
{
protected:
    static constexpr int FACIAL_ADJUST = 1;

    void SetUp() override
    {
        SampleGame::SetUp();
        // Differs from the 60 that the stage asks for while it moves, so a test can tell from the
        // rate whether the stage is easing.
        Application::targetFrameRate = 24;
        AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
        AppFacade::qualityManager->current->charMeshTex.zoviCloseCamera = true;
        AppFacade::qualityManager->isUpdateShadowDistanceByCamera = false;  // as the scripts do while the stage is open
        stage = Utility::UIUtil::InstantiatePlayerSceneDisplayPlayer();
        camera = stage->gameObject().InChildren<Camera>();
        avatar = stage->transform().Find("PlayerBody/CharSelAvatar");
        // Loading the look takes time, and the framing asked for next has to hold in spite of
        // that.
        Run(R"(Host.GameObject.Find("CharSelAvatar"):GetComponent("ModelView"):ChangeModel(require("game.looks").record {}))");
        // Framing 2 is reached by easing here, since the second argument, which asks for it at
        // once, is false.
        stage->ResetPlayerModel(2, false, false);
        ASSERT_TRUE(Settles());
    }

    /// At 60 frames a second, where a step soon becomes too small for a float.
    bool Settles(int seconds = 15) const
    {
        // The 15 seconds are a limit of 900 frames. Besides standing still, the stage must have
        // given the rate of 24 back, or this counts as not settled.
        for (int frame = 0; frame < seconds * 60 && stage->isMoving(); ++frame) FrameLoop::Step(1 / 60.0f);
        return !stage->isMoving() && Application::targetFrameRate == 24;
    }
    bool HasDepthOfField() const
    {
        using namespace PostProcessing;
        return camera->gameObject().GetComponent<PostProcessVolume>()->profile()->GetSettings<DepthOfField>()->enabled;
    }
    static bool IsInShowMode() { return ShaderGlobals::IsKeywordEnabled(Const::ShaderConfigData::SHOW_MODE_KEYWORD); }
    static Light& Live(std::string_view name)
    {
        // The name has to be that of a light below curLight, since what is found is used without a
        // check.
        return *GameObject::Find("curLight")->transform().Find(name)->gameObject().GetComponent<Light>();
    }

    // These turn empty once their objects are destroyed, which the test of the replaced stage
    // uses.
    Ref<DisplayController> stage;
    Ref<Camera> camera;
    Ref<Transform> avatar;
};

TEST_ALONE(StageTest, ZoomsThroughTheFramingsAndReachesTheCloseUpOnlyWhileTheFaceIsEdited)
{
    // The shadow distance goes with the framing: 30 here at framing 2 and 22 at framing 1, as a
    // later test checks.
    EXPECT_NEAR(QualitySettings::shadowDistance, 30, 0.001f);
    EXPECT_NEAR(Live("StageSun").shadowBias, 0.01f, 1e-5f);  // beyond the authored ones

    std::string heard;
    stage->OnCamIndexChange = [&](int index) { heard += std::to_string(index); };
    // From framing 2 the first zoom has nowhere to go and -0.1 is too little, so the last one
    // alone is heard, as a step to framing 1.
    for (const float zoom : {1.0f, -0.1f, -1.0f}) AppFacade::inputManager->InGameCameraZoom(zoom);
    EXPECT_EQ(heard, "1");
    EXPECT_EQ(Application::targetFrameRate, 60);
    ASSERT_TRUE(Settles());
    EXPECT_AT(camera->transform(), 0, 1.4f, 2);
    EXPECT_FALSE(HasDepthOfField());

    stage->SetCurFarCameraOffset(FACIAL_ADJUST);
    // With this on, small zooms add up: one of -0.3 changes nothing and the second, making -0.6,
    // leads to framing 0.
    stage->needAddUpDelta = true;
    ASSERT_TRUE(Settles());
    EXPECT_AT(*avatar, 0.3f, 0, 0);
    for (const char* expected : {"1", "10"}) {
        stage->ScaleCamera(-0.3f);
        EXPECT_EQ(heard, expected);
    }
    EXPECT_TRUE(HasDepthOfField());

    stage->SetCurClosestCameraOffset("Hands");
    // Going to framing 0 with the hands chosen puts the camera lower than the face's framing 1 and
    // turns the character to 200 degrees.
    stage->ResetPlayerModel(0, false, true);
    ASSERT_TRUE(Settles());
    EXPECT_AT(camera->transform(), 0, 0.9f, 1);
    EXPECT_NEAR(avatar->eulerAngles().y, 200, 0.02f);

    // A value set by hand has to survive the reset, which chooses the framing and must not write
    // the lights again.
    Live("StageFill").shadowBias = 0.3f;
    stage->ResetPlayerModel(2, true, false);
    EXPECT_EQ(Live("StageFill").shadowBias, 0.3f);
    stage->SetCameraYOffset(0.1f);
    FrameLoop::Step(1 / 60.0f);
    // The camera's own offset must not shift the character, who stays aside at 0.3.
    EXPECT_AT(*avatar, 0.3f, 0, 0);
}

TEST_ALONE(StageTest, DragsTurnTheCharacterOrTiltTheCameraUpToItsLimit)
{
    AppFacade::inputManager->InGameAvaterDrag({-50, 50});
    AppFacade::inputManager->InGameAvaterDrag({-50, 10});
    EXPECT_NEAR(avatar->eulerAngles().y, 30, 0.01f);
    // Turning the character takes effect at once and so leaves nothing to settle, unlike the tilt
    // below, which eases.
    EXPECT_FALSE(stage->isMoving());

    // A mainly vertical drag tilts the camera and stops at 10 degrees. Repeated at that limit it
    // starts no move.
    AppFacade::inputManager->InGameAvaterDrag({1, -50});
    ASSERT_TRUE(Settles());
    EXPECT_NEAR(camera->transform().eulerAngles().x, 10, 0.2f);
    AppFacade::inputManager->InGameAvaterDrag({1, -50});
    EXPECT_FALSE(stage->isMoving());
    stage->ResetPlayerModel(2, false, false);
    ASSERT_TRUE(Settles());
    EXPECT_AT(camera->transform(), 0, 1, 4);

    AppFacade::inputManager->InGameAvaterDrag({1, -5});
    ASSERT_TRUE(Settles());
    // Asked for at once, the reset drops the tilt without a frame in between.
    stage->ResetPlayerModel(2, true, false);
    EXPECT_AT(camera->transform(), 0, 1, 4);
}

TEST_ALONE(StageTest, LightsAndCameraSettleAlsoFarFromTheOrigin)
{
    stage->ResetPlayerModel(2, true, false);  // the character turns to the camera while the stage moves
    Transform& plane = GameObject::Find("ShadowMapPlane")->transform();
    // The plane gets a turn of its own, so that the stage's 90 degrees have to be added to it: 45
    // + 90 = 135.
    plane.SetRotation(Quaternion::Euler(0, 45, 0));
    // Set twice with the same values, the root must not add up, or the plane would stand at 225.
    for (int time = 0; time < 2; ++time) stage->SetRoot({6000, 0, 6000}, 90);
    EXPECT_NEAR(plane.eulerAngles().y, 135, 0.01f);
    // A quarter turn takes z to x, so the framing's (0, 1, 4) becomes (4, 1, 0) beside the root at
    // 6000.
    EXPECT_AT(camera->transform(), 6004, 1, 6000);
    // In the same way (1, 1.5, 2) on the unturned stage becomes (2, 1.5, -1) from the root.
    EXPECT_AT(Live("StageFill").transform(), 6002, 1.5f, 5999);
    // Choosing other lights doesn't raise the frame rate by itself. Near 6000, neighbouring floats
    // are about 0.0005 apart, so a shrinking step is lost well before the goal is met exactly, and
    // settling has to cope with that.
    stage->SetLightID("evening");
    EXPECT_EQ(Application::targetFrameRate, 24);
    ASSERT_TRUE(Settles());
    EXPECT_NEAR(avatar->eulerAngles().y, 90, 0.02f);
    stage->ScaleCamera(-1);
    ASSERT_TRUE(Settles());
    EXPECT_AT(camera->transform(), 6002, 1.4f, 6000);
    EXPECT_NEAR(Live("StageSun").intensity, 0.7f, 1e-4f);
    EXPECT_NEAR(Live("StageSun").transform().eulerAngles().y, 340, 0.3f);
    // The evening's lights leave this one switched off.
    EXPECT_FALSE(Live("StageFill").gameObject().activeSelf());

    // Both ways have to end in the same place, the direct one and the eased one.
    for (const bool atOnce : {true, false}) {
        stage->ResetPlayerModel(2, atOnce, false);
        ASSERT_TRUE(Settles());
        EXPECT_AT(camera->transform(), 6004, 1, 6000);
        EXPECT_NEAR(avatar->eulerAngles().y, 90, 0.02f);
    }
    stage->SetCurFarCameraOffset(FACIAL_ADJUST);
    ASSERT_TRUE(Settles());
    EXPECT_AT(*avatar, 6000, 0, 5999.7f);  // aside, as seen by the camera
}

TEST_ALONE(StageTest, AFramingThatIsChosenWhileTheCharacterLoadsHoldsOnceHeIsThere)
{
    // Find doesn't return objects that are switched off, so the script below reaches the new
    // stage's character and not the old one's.
    stage->gameObject().SetActive(false);
    const Ref<DisplayController> next = Utility::UIUtil::InstantiatePlayerSceneDisplayPlayer();
    Run(R"(Host.GameObject.Find("CharSelAvatar"):GetComponent("ModelView"):ChangeModel(require("game.looks").record {hat = 6001}))");
    // Called while the new look is still loading. The three seconds that follow let it arrive, and
    // its arrival must not undo the framing.
    next->ResetPlayerModel(2, true, false);
    Play(3);
    EXPECT_EQ(next->GetCurCamIndex(), 2);
    EXPECT_AT(next->gameObject().InChildren<Camera>()->transform(), 0, 1, 4);
}

TEST_ALONE(StageTest, ScriptsMoveTheFramingMeetTheLookAndPutTheStageAside)
{
    // The offset is added to the framing: a height of 1 and 0.5 more give 1.5.
    stage->SetCameraPositionOffset({0, 0.5f, 0});
    ASSERT_TRUE(Settles());
    EXPECT_AT(camera->transform(), 0, 1.5f, 4);
    stage->SetTargetPosAndFOV(0, 12);
    EXPECT_EQ(camera->fieldOfView, 12);

    stage->OpenLookat();
    ASSERT_TRUE(stage->modelView->lookAtView);
    std::string looks;
    stage->modelView->lookAtView->onLookAtStateChanged.Add([&](bool isOn) { looks += isOn ? "on " : "off "; });
    Play(0.5);
    stage->CloseLookat();
    Play(0.5);
    EXPECT_EQ(looks, "on off ");

    // Both are looked up while they are active, because Find wouldn't return them after they are
    // switched off.
    const Ref<GameObject> plane = GameObject::Find("ShadowMapPlane"), scenery = GameObject::Find("environment");
    for (const bool isActive : {false, true}) {
        stage->SetControlEnable(isActive);
        EXPECT_EQ(plane->activeSelf(), isActive);
        EXPECT_EQ(scenery->activeSelf(), isActive);
        // The weather's hold on the sun is the opposite of the stage's: it comes back when the
        // stage is put aside.
        EXPECT_EQ(Live("StageSun").gameObject().GetComponent<Weather::WeatherLight>()->enabled(), !isActive);
    }
    stage->SetModelVisible(false);
    std::vector<Ref<Renderer>> renderers;
    avatar->gameObject().Collect(renderers);
    ASSERT_FALSE(renderers.empty());
    EXPECT_FALSE(renderers.front()->enabled());
}

TEST_ALONE(StageTest, ScriptsPlayTheCharacterAndChooseWhatItsLightsReach)
{
    const auto animator = stage->modelView->animatorView();
    stage->PlayOuterAction("", "10004_wave", true);
    stage->PlayGameFacial("smile");
    Play(0.3);
    EXPECT_TRUE(animator->InOuterAction());
    EXPECT_TRUE(stage->modelView->facialAnimationComponent->IsPlayingAnimation());
    stage->SetOuterActionFade(0.1f);
    EXPECT_TRUE(stage->ResetReplaceClipInfo());

    // Layers 9 and 28, the two that the light helper puts in its mask by itself, as 0x10000200.
    constexpr int Body = 1 << 9, Eyes = 1 << 28;
    stage->SetLightsCullingMask(Eyes);
    // Set second, so the checks below prove that the eyes' mask doesn't leak into the stage's
    // other lights.
    stage->SetEyeLightsCullingMask(Body);
    EXPECT_EQ(Live("StageSun").cullingMask, Eyes);
    EXPECT_EQ(Live("StageFill").cullingMask, Eyes);
    const int mask = camera->cullingMask;
    stage->SetCameraCullingMaskSpecificLayer(9, false);
    EXPECT_EQ(camera->cullingMask, mask & ~Body);
    // Putting the layer back gives the old mask because the camera was showing layer 9 before.
    stage->SetCameraCullingMaskSpecificLayer(9, true);
    EXPECT_EQ(camera->cullingMask, mask);
}

TEST_ALONE(StageTest, AVirtualCameraOverridesItAndClosingGivesTheWorldItsOwnBack)
{
    const auto flight = Make<Game::StoryVirtualCamera>();
    flight->ControlCamera(true, true, true);
    // The move from x = 3 to x = 7 takes a second, so half a second later x is about 5.
    flight->SetAnimFromTo({3, 7, 7}, {}, 50, {7, 7, 7}, {}, 50, 1);
    Game::VirtualCameraProcessor::master().PushVirtualCamera(flight.Get(), 0);
    Play(0.5);
    EXPECT_NEAR(camera->transform().position().x, 5, 0.2f) << "in its own time";
    // The framing is chosen while the other camera has the picture. It shows once the stack is
    // cleared.
    stage->ResetPlayerModel(1, true, false);
    Game::VirtualCameraProcessor::master().ClearStack();
    Play(0.1);
    EXPECT_AT(camera->transform(), 0, 1.4f, 2);

    const int worldMask = Manager::CameraManager::worldCamera()->cullingMask;
    stage->ScaleCamera(-1);
    EXPECT_EQ(AnimatorLod::center, avatar);
    // The player mode is still on while the stage goes and is switched off afterwards, so the
    // closing can't rely on its being off.
    AppFacade::cameraManager->SetPlayerMode(true);
    Utility::UIUtil::DestroyPlayerSceneDisplayPlayer(stage.Get());
    AppFacade::cameraManager->SetPlayerMode(false);
    Play(0.1);
    EXPECT_FALSE(Game::ShaderView::isInPlayer);
    EXPECT_EQ(AnimatorLod::center, &AppFacade::me()->modelView->animator()->transform());
    // A new shadow quality has to reach the world's light, which shows that the light manager no
    // longer points at a light of the stage.
    AppFacade::qualityManager->current->resolutionShadow.shadowQuality = Quality::ShadowQualityLevel::LEVEL_5_128;
    AppFacade::qualityManager->OnApplyShadowQuality();
    EXPECT_EQ(AppFacade::lightManager->target->customShadowResolution, 128);
    // Has the mask worked out again; a mask that the stage had lent and not withdrawn would show
    // here.
    AppFacade::cameraManager->ShowLayer(0, 0);
    EXPECT_EQ(Manager::CameraManager::worldCamera()->cullingMask, worldMask);
    EXPECT_EQ(Application::targetFrameRate, 24);
    EXPECT_FALSE(GameObject::Find("curLight") || GameObject::Find("ShadowMapPlane"));
}

TEST_ALONE(StageTest, WhileItsPictureShowsItZoomsAndCalmsTheWorldAndPutAsideItDoesNeither)
{
    const auto shot = Make<Game::VirtualCameraBase>();
    shot->UpdateCameraState({7, 7, 7}, Vector3::Zero, 50, 1);
    Game::VirtualCameraProcessor::master().PushVirtualCamera(shot.Get(), 0);
    Play(0.1);
    stage->SetControlEnable(false);
    Play(0.1);
    EXPECT_AT(camera->transform(), 7, 7, 7);
    // The zoom still chooses framing 1, but with control off there is nothing to ease. Taking
    // control again starts the move and raises the rate to 60.
    AppFacade::inputManager->InGameCameraZoom(-1);
    EXPECT_EQ(stage->GetCurCamIndex(), 1);
    EXPECT_EQ(Application::targetFrameRate, 24) << "nothing eases";
    stage->SetControlEnable(true);
    EXPECT_EQ(Application::targetFrameRate, 60);

    // Tells whether the stage has hold of the world, and checks that the five signs of it agree:
    // the wind, the player mode, the centre of animation detail, the keyword and the skin colour.
    // The frames played first give them time to change.
    const auto holdsWorld = [&] {
        Play(0.1);
        const bool isCalm = DynamicBoneSetting::globalWind[DynamicBoneSetting::Weak].power == 0;
        EXPECT_EQ(isCalm, Game::ShaderView::isInPlayer);
        EXPECT_EQ(isCalm, AnimatorLod::center == avatar);
        EXPECT_EQ(isCalm, IsInShowMode());
        EXPECT_EQ(isCalm, ShaderGlobals::GetColor("_CharacterSkinColorScale") == Color::White);
        return isCalm;
    };
    EXPECT_TRUE(holdsWorld());
    stage->SetLightID("evening");
    // With its camera off the stage shows no picture, so the world has to get its state back
    // although the stage itself is still active.
    camera->gameObject().SetActive(false);
    EXPECT_FALSE(holdsWorld());
    const Vector4 worldLightDir = ShaderGlobals::GetVector("_CharacterLightDir");
    // Taking control and moving the root must not write to the world's light direction while the
    // camera is off.
    stage->SetControlEnable(true);
    stage->SetRoot({}, 0);
    EXPECT_FALSE(holdsWorld());
    EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), worldLightDir);
    // Zooms and drags are ignored as well, so neither the framing nor the character's turn
    // changes.
    AppFacade::inputManager->InGameCameraZoom(1);
    AppFacade::inputManager->InGameAvaterDrag({50, 0});
    EXPECT_EQ(stage->GetCurCamIndex(), 1);
    EXPECT_EQ(avatar->eulerAngles().y, 0);
    camera->gameObject().SetActive(true);
    EXPECT_TRUE(holdsWorld());
    stage->gameObject().SetActive(false);
    EXPECT_EQ(Game::VirtualCameraProcessor::master().GetCertainCameraState().position,
              AppFacade::cameraManager->GetCameraView()->stateBeforeProcessVcam().position)
        << "what is pushed now blends from the world's view";
    EXPECT_FALSE(holdsWorld());
    EXPECT_EQ(Application::targetFrameRate, 24);
    Game::VirtualCameraProcessor::master().ClearStack();

    // The mode is switched off and the framing chosen while the stage is inactive. Opening it has
    // to take the world over again and show that framing.
    AppFacade::cameraManager->SetPlayerMode(false);
    stage->ResetPlayerModel(2, true, false);
    stage->SetCameraYOffset(0.1f);
    stage->gameObject().SetActive(true);
    EXPECT_EQ(Application::targetFrameRate, 60) << "it still eases";
    EXPECT_TRUE(holdsWorld());
    EXPECT_AT(camera->transform(), 0, 1, 4);
    // Said after the stage has opened, this outweighs the mode that the stage had set.
    AppFacade::cameraManager->SetPlayerMode(false);
    EXPECT_FALSE(Game::ShaderView::isInPlayer) << "the scripts' latest word counts";

    ASSERT_TRUE(Settles());
    const Vector4 lightDir = ShaderGlobals::GetVector("_CharacterLightDir");
    stage->gameObject().SetActive(false);
    // The direction is changed while the stage is closed, so its own has to be written again on
    // opening for the check below to hold.
    CharacterLightController::instance().SetLightDir(Vector3::Up);
    stage->gameObject().SetActive(true);
    Play(0.1);
    EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), lightDir) << "the stage's light again";
    // Two unusual colours, so that the end of the portrait is seen to restore what was set before
    // it and not some default.
    CharacterLightController::instance().SetCharacterAmbient(Color::Red);
    ShaderGlobals::SetColor("_CharacterSkinColorScale", Color::Blue);
    CharacterLightController::instance().SetUIAvatarModeLight(RenderSettings::sun.Get(), Vector3::Up, true, true, false);
    EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::Custom);
    // Passing no light ends the portrait's lighting.
    CharacterLightController::instance().SetUIAvatarModeLight(nullptr, {}, true, true, false);
    EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::ThreeColors) << "also after a portrait was drawn";
    EXPECT_EQ(ShaderGlobals::GetColor("_CharacterAmbient"), Color::Red);
    EXPECT_EQ(ShaderGlobals::GetColor("_CharacterSkinColorScale"), Color::Blue);
    EXPECT_EQ(ShaderGlobals::GetVector("_CharacterLightDir"), lightDir);
}

TEST_ALONE(StageTest, WhatWasChosenWhileItsCameraWasOffIsInPlaceAndWhatIsChosenAsItOpensEases)
{
    // Two rounds with opposite choices: first framing 1 with the evening light at once, then
    // framing 2 with the light \"1\" eased. Each has to undo what the other left.
    for (const bool atOnce : {true, false}) {
        AppFacade::me()->modelView->animatorView()->SetMainPlayerSkipFrameMode();  // as when he has changed his clothes
        camera->gameObject().SetActive(false);
        Play(0.1);
        stage->ResetPlayerModel(atOnce ? 1 : 2, atOnce, false);
        stage->SetLightID(atOnce ? "evening" : "1");
        for (const bool isOpen : {false, true}) {
            stage->gameObject().SetActive(isOpen);  // the camera is still off
            Play(0.1);
            EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::Custom) << "the world's people keep their light";
        }
        const float worldsShadows = QualitySettings::shadowDistance;
        // The stage may finish its move unseen, but the shadow distance stays the world's as long
        // as the camera is off.
        ASSERT_TRUE(Settles());
        EXPECT_EQ(QualitySettings::shadowDistance, worldsShadows);
        camera->gameObject().SetActive(true);
        // A single frame has to be enough, since what was chosen in the dark is in place and
        // doesn't ease when the camera comes on.
        FrameLoop::Step(1 / 60.0f);
        EXPECT_EQ(RenderSettings::ambientMode, AmbientMode::ThreeColors);
        EXPECT_AT(camera->transform(), 0, atOnce ? 1.4f : 1, atOnce ? 2.0f : 4);
        EXPECT_NEAR(Live("StageSun").intensity, atOnce ? 0.7f : 1, 1e-4f);
        EXPECT_NEAR(QualitySettings::shadowDistance, atOnce ? 22 : 30, 0.001f);
        EXPECT_NEAR(camera->customShadowCenter.y, camera->transform().position().y, 0.001f);
    }
    // Both ways of hiding the picture are tried, by the whole stage and by its camera alone.
    for (GameObject* const off : {&stage->gameObject(), &camera->gameObject()}) {
        off->SetActive(false);
        Play(0.1);
        off->SetActive(true);
        // Framing 1 at once and then 2 by easing. After one frame z has left 2 but is far from 4,
        // so the move runs in view and wasn't skipped.
        stage->ResetPlayerModel(1, true, false);
        stage->ResetPlayerModel(2, false, false);
        FrameLoop::Step(1 / 60.0f);
        EXPECT_GT(camera->transform().position().z, 2);
        EXPECT_LT(camera->transform().position().z, 2.5f) << "the opening move begins";
    }
}

TEST_ALONE(StageTest, AStageThatReplacesAnotherStaysShownAndStillGivesTheWorldItsOwnBack)
{
    // The old stage is still easing when the new one comes, so its end could wrongly lower the
    // frame rate that the new one needs.
    stage->ScaleCamera(-1);
    EXPECT_EQ(Application::targetFrameRate, 60);
    const Ref<DisplayController> next = Utility::UIUtil::InstantiatePlayerSceneDisplayPlayer();
    next->ResetPlayerModel(2, false, false);
    Utility::UIUtil::DestroyPlayerSceneDisplayPlayer(stage.Get());
    Play(0.1);
    ASSERT_FALSE(stage);
    EXPECT_TRUE(IsInShowMode());
    // The new stage's plane is switched off by this, so a plane that is still found would be a
    // leftover of the old stage.
    next->SetControlEnable(false);
    EXPECT_FALSE(GameObject::Find("ShadowMapPlane")) << "it has a plane of its own";
    next->SetControlEnable(true);
    EXPECT_EQ(Application::targetFrameRate, 60) << "it still eases";
    EXPECT_EQ(AnimatorLod::center, next->transform().Find("PlayerBody/CharSelAvatar"));

    const auto shot = Make<Game::VirtualCameraBase>();
    shot->UpdateCameraState({7, 7, 7}, Vector3::Zero, 50, 1);
    Game::VirtualCameraProcessor::master().PushVirtualCamera(shot.Get(), 0);
    Play(0.1);
    // The pushed shot stays on the stack while the stage goes. The world camera has to be there at
    // once and must not show its own view for a frame.
    Utility::UIUtil::DestroyPlayerSceneDisplayPlayer(next.Get());
    EXPECT_AT(Manager::CameraManager::worldCamera()->transform(), 7, 7, 7) << "also where that is late in a frame";
    FrameLoop::Step(FRAME);
    EXPECT_AT(Manager::CameraManager::worldCamera()->transform(), 7, 7, 7) << "in the frame in which the stage goes";

    const Ref<DisplayController> last = Utility::UIUtil::InstantiatePlayerSceneDisplayPlayer();
    const Ref<Game::CameraView> world = AppFacade::cameraManager->GetCameraView();
    // The shot at 7 is still pushed, so the fixed 5 has to win over it.
    world->SetFixCameraParams(5, 5, 5, 0, 0, 0, 50);
    Play(0.1);
    Utility::UIUtil::DestroyPlayerSceneDisplayPlayer(last.Get());
    EXPECT_AT(Manager::CameraManager::worldCamera()->transform(), 5, 5, 5) << "a fixed shot goes before";
    // Both holds on the world camera are taken off before the last checks, which look at the world
    // in its usual state.
    world->SetCameraUnFix();
    Game::VirtualCameraProcessor::master().ClearStack();
    Play(0.1);
    EXPECT_FALSE(IsInShowMode() || Game::ShaderView::isInPlayer);
    EXPECT_EQ(Application::targetFrameRate, 24);
    EXPECT_EQ(AnimatorLod::center, &AppFacade::me()->modelView->animator()->transform());
}

TEST_ALONE(SampleGame, AStageWithoutAWorldSmoothsItsOwnPictureAndLeavesTheGameAlone)
{
    // The stage is made directly from its prefab, without the helper that the other tests use.
    const auto source = AppFacade::resManager->LoadAsset<GameObject>("Adapter/Prefabs/DisplayPlayer.prefab", -1);
    const Ref<GameObject> root = Manager::ResourcesManager::ResInstantiate(source);
    const auto stage = root->GetComponent<DisplayController>();
    const int worldMask = Manager::CameraManager::worldCamera()->cullingMask;
    stage->SetOffLineOnlineMode(true);
    stage->ReInitCameAndLight(10004);
    stage->ResetPlayerModel(1, true, false);
    Play(0.5);
    const auto camera = root->InChildren<Camera>();
    EXPECT_AT(camera->transform(), 0, 1.4f, 2);
    EXPECT_EQ(camera->gameObject().GetComponent<PostProcessing::PostProcessLayer>()->antialiasingMode,
              PostProcessing::Antialiasing::FastApproximateAntialiasing);
    Weather::WeatherSystem::DestroyInstance();  // as in a game that has none
    // A colour unlike the expected one, so the white with an alpha of 0 found below must have been
    // written when the stage ended, with no weather to ask.
    CharacterLightController::instance().SetLightColor(Color::Black, {}, 0);
    DestroyNow(root.Get());
    EXPECT_EQ(CharacterLightController::instance().GetLightColor(), Color::White.WithAlpha(0));
    Play(0.1);
    EXPECT_EQ(Manager::CameraManager::worldCamera()->cullingMask, worldMask);
    EXPECT_FALSE(GameObject::Find("MainLightRoot(Clone)"));
}

static Transform& Node(std::string_view name, Transform* parent = nullptr, Vector3 position = {})
{
    Transform& node = GameObject::Create(name)->transform();
    node.SetParent(parent);
    // Set after the parent, so this is where the node ends up in the world, whatever the parent's
    // position.
    node.SetPosition(position);
    return node;
}

// The lamps differ by their x, so a check of the position tells which one was copied.
static Light& Lamp(std::string_view name, Transform& parent, LightType type = LightType::Point, float x = 0)
{
    Light& light = *Node(name, &parent, {x, 0, 0}).gameObject().AddComponent<Light>();
    light.type = type;
    return light;
}

TEST(DisplayLights, GroupsFillThreeSlotsAndEyeLightsKeepToTheirNumber)
{
    // The tree that the helper expects: curLight holds the lights that shine, the node 5 stands
    // for a body and its child 1 for a group of lights to copy from.
    Transform &root = Node("root"), &live = Node("curLight", &root), &body = Node("5", &root), &group = Node("1", &body);
    const Light &sun = Lamp("sun", live, LightType::Directional), &point = Lamp("point", live),
                &fast = Lamp("fast", live, LightType::FastPoint);
    Lamp("first sun", group, LightType::Directional, 1);
    // There is one place for a directional light, and the later of the two gets it: the sun ends
    // up at x = 2 and not 1.
    Lamp("later sun", group, LightType::Directional, 2);
    Lamp("point", group, LightType::Point, 3).intensity = 5;
    const Light &leftEye = Lamp("Eye1", body), &rightEye = Lamp("Eye2", body);

    DisplayLightTransfer lights;
    lights.Init(root, true);
    // The layers 9 and 28: 0x200 + 0x10000000.
    EXPECT_EQ(sun.cullingMask, 0x10000200);
    // With one eye light allowed, the first stays on and the second goes off.
    lights.SetAllowedEyeLightNumber(1);
    lights.SetPhysicID(5, false);
    EXPECT_TRUE(leftEye.IsActiveAndEnabled() && !rightEye.IsActiveAndEnabled());
    // A group that doesn't exist is refused with false.
    EXPECT_FALSE(lights.SetLightImediate("2", false));

    const Ref<GameObject> home = GameObject::Create("home");
    // A second user of the global setting. It stays on as long as either the home or the stage
    // needs it, whichever lets go first.
    home->AddComponent<Home::OpenFastPointLight>();
    lights.SetFastPointLightEnable(false);
    EXPECT_TRUE(QualitySettings::fastPointLights);
    lights.SetFastPointLightEnable(true);
    FrameLoop::Step(0.25f);
    // Update answers true while the blend runs. An intensity of 3 is midway between 1 and the
    // group's 5, and the fast light follows the same point light.
    EXPECT_TRUE(lights.Update());
    EXPECT_EQ(point.intensity, 3);
    EXPECT_EQ(fast.intensity, 3);
    // Completes the change at once, so the next Update has nothing left to do and answers false.
    EXPECT_TRUE(lights.SetLightImediate("1", false));
    EXPECT_AT(sun.transform(), 2, 0, 0);
    lights.SetFastPointLightEnable(false);
    EXPECT_FALSE(lights.Update() || fast.enabled());
    EXPECT_TRUE(QualitySettings::fastPointLights);
    lights.SetFastPointLightEnable(true);
    DestroyNow(home.Get());
    EXPECT_TRUE(QualitySettings::fastPointLights) << "the stage still needs them";
    lights.SetFastPointLightEnable(false);
    EXPECT_FALSE(QualitySettings::fastPointLights);
    DestroyNow(&root.gameObject());
}

TEST(DisplayLights, OnAMovedStageTheChosenGroupAndTheEyeLightsHoldWhoeverComes)
{
    Transform &root = Node("root"), &live = Node("curLight", &root);
    const Light &point = Lamp("point", live), &fast = Lamp("fast", live, LightType::FastPoint),
                &eye = Lamp("eye", Node("uiCurEyeLight", &root));
    std::vector<const Light*> authoredEyes;
    // Both bodies have a group 1, so the choice can hold when the body changes.
    for (const char* id : {"5", "6"}) {
        Transform& body = Node(id, &root);
        Lamp("point", Node("1", &body), LightType::Point, 3);
        Node("dark", &body);
        // The size is read before the lamp is added, so the eyes stand at x = 0 and x = 1.
        authoredEyes.push_back(&Lamp("Eye", body, LightType::Point, static_cast<float>(authoredEyes.size())));
    }
    DisplayLightTransfer lights;
    lights.Init(root, false);
    lights.SetRoot({100, 0, 0}, Quaternion::Identity, "1", false);
    for (const int id : {5, 6}) {
        lights.SetPhysicID(id, false);
        // The root's 100 plus the authored place: 100 for body 5 and 101 for body 6. The authored
        // lamps stay off, since the one below uiCurEyeLight shines for them.
        EXPECT_AT(eye.transform(), 95.0f + static_cast<float>(id), 0, 0);
        EXPECT_TRUE(eye.IsActiveAndEnabled() && !authoredEyes[0]->IsActiveAndEnabled() && !authoredEyes[1]->IsActiveAndEnabled());
    }
    lights.SetLightImediate("1", false);
    lights.SetFastPointLightEnable(true);
    // The root's 100 and the group's 3.
    EXPECT_AT(fast.transform(), 103, 0, 0);

    lights.SetLight("dark");
    // Moving the root names group 1 again, but the dark group chosen before it holds: the light is
    // on until the next Update and then goes out.
    lights.SetRoot({200, 0, 0}, Quaternion::Identity, "1", false);
    EXPECT_TRUE(point.IsActiveAndEnabled());
    lights.Update();
    EXPECT_FALSE(point.IsActiveAndEnabled() || fast.enabled());
    // The setting is global and would outlast the nodes, so it is switched off before they go.
    lights.SetFastPointLightEnable(false);
    DestroyNow(&root.gameObject());
}

TEST(DisplayLights, AnAvatarsLightsAreCopiedUnderItsRootAndTheFourthIsMissing)
{
    const CleanLog log;
    Transform &root = Node("root"), &live = Node("curSet", &root), &body = Node("5", &root),
              &anchor = Node("anchor", &root, {0, 9, 0});
    anchor.SetEulerAngles({0, 90, 0});
    std::vector<const Light*> lamps;
    for (const float x : {1.0f, 2.0f, 3.0f, 4.0f}) {
        // Four places and four lamps, at x = 1 to 4, of which three are copied.
        lamps.push_back(&Lamp("lamp", live));
        Lamp("lamp", body, LightType::Point, x);
    }
    Node("empty", &body);
    Lamp("lamp", Node("6", &root));

    DisplayPrefabLight lights;
    lights.Init(root, true);
    EXPECT_EQ(log.Take("light is missing"), 1);
    // No body has been chosen yet, so both calls answer false.
    EXPECT_FALSE(lights.SetPhysicLight(true, &anchor) || lights.DisplayEditorLight(true));
    lights.SetPhysicID(5);
    EXPECT_TRUE(lights.SetPhysicLight(true, &anchor));
    // The anchor stands 9 up and is turned by 90 degrees, which takes the third lamp's (3, 0, 0)
    // to (0, 0, -3).
    EXPECT_AT(lamps[2]->transform(), 0, 9, -3);
    EXPECT_TRUE(lamps[2]->IsActiveAndEnabled() && !lamps[3]->IsActiveAndEnabled());
    // Body 6 has a single lamp, so the places that body 5 had filled beyond the first have to go
    // dark again.
    lights.SetPhysicID(6);
    EXPECT_TRUE(lights.SetPhysicLight(true, &anchor));
    EXPECT_TRUE(lamps[0]->IsActiveAndEnabled() && !lamps[2]->IsActiveAndEnabled());
    DestroyNow(&root.gameObject());
}

TEST(FittingroomCamera, BorrowsOneTextureAndGivesItBackWhenItEnds)
{
    // Counted before the mirror exists, since textures may be on loan already; the checks compare
    // with this number.
    const int lent = RenderTexture::lentCount();
    GameObject& glass = Node("glass").gameObject();
    const auto material = New<Material>();
    const auto surface = glass.AddComponent<MeshRenderer>();
    surface->SetSharedMaterial(material.Get());
    const auto camera = Node("eye", &glass.transform()).gameObject().AddComponent<Camera>();
    const auto mirror = glass.AddComponent<FittingroomCamera>();
    FrameLoop::Step(0.02f);
    mirror->SetMirrorResolution(64, 32);
    // A width of 0 is refused, and the 64x32 texture stays in use, as its name shows.
    EXPECT_THROW(mirror->SetMirrorResolution(0, 32), std::invalid_argument);
    EXPECT_EQ(camera->targetTexture()->name, "fittingRoom 64x32");
    // The surface shows the texture through a material other than the shared one it was given,
    // which stays without a texture.
    EXPECT_EQ(surface->sharedMaterial()->mainTexture().Get(), camera->targetTexture().Get());
    EXPECT_FALSE(material->mainTexture()) << "another mirror may have it, too";
    // The change of resolution leaves a single texture on loan, so an earlier one must have gone
    // back.
    EXPECT_EQ(RenderTexture::lentCount(), lent + 1);
    DestroyNow(&glass);
    // The material doesn't belong to the glass and has to be destroyed separately.
    DestroyNow(material.Get());
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

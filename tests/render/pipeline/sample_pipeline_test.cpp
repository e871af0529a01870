/*
 * Runs the sample game for real and checks what its rendering managers do to the world camera, the
 * frame rate and the shader globals. The fixture starts the game, puts the player at a fixed place
 * and lets time pass before it takes the camera. The tests then change managers or settings,
 * advance time with Play and read the results from the recording device or the globals. Since
 * managers, quality settings and Lua state are shared by the whole process, the tests replace or
 * destroy existing instances before they count anything.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "render/debug/rendering_debuggers.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/environment/trails/flowmap_debugger.h"
#include "render/pipeline/scene_render_target.h"
#include "render/pipeline/static_render_manager.h"
#include "render/pipeline/top_view_mask_manager.h"
#include "render/pipeline/ui_lit_manager.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_layer.h"
#include "render/quality/quality_manager.h"
#include "render/utility/swim_wave.h"
#include "support/movement_mode.h"
#include "support/sample_game.h"
#include "ui/effects/panels/ui_bkg_capture.h"
#include "ui/framework/ui_manager.h"

using namespace Draxen;
using StaticScene::StaticRenderManager;

class SamplePipeline : public SampleGame
{
protected:
    // The order matters: the base class has to start the game before Lua can move the player, and
    // the camera is fetched after a second of play. The recording level is raised last because the
    // tests read shader values from the recorded draws, not just their names.
    void SetUp() override
    {
        SampleGame::SetUp();
        Run("dz.me:standAt(Vector4(0, 0, -18, 0))");
        Play(1);
        camera = Manager::CameraManager::worldCamera();
        device.level = RecordingDevice::Level::Values;
    }

    Ref<Camera> camera;
    RecordingDevice& device = RecordingDevice::Get();
};

// Idle time drives the saver from normal to static to super, and input brings it back. Thresholds
// are shortened first, so that seconds of play are enough to pass them.
TEST_ALONE(SamplePipeline, AnIdlePlayerSavesPowerUntilHeTouchesTheScreen)
{
    using enum StaticRenderManager::SRState;
    StaticRenderManager& saver = *AppFacade::staticRenderMgr;
    const auto seesGround = [&] { return camera->cullingMask.Contains(LayerDefine::LAYER_GROUND); };
    // The Lua hook collects its arguments in a table, so both the number and the order of the
    // notifications can be checked at the end.
    Run("super = {} function dz.cmd.onEnterSuperRender(isOn) super[#super + 1] = tostring(isOn) end");
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_STATICRENDER, true);
    AppFacade::gameManager->ResetInputIdleTime();
    Application::targetFrameRate = 60;
    StaticRenderManager::FPS_LOW_TIME = 3, StaticRenderManager::FPS_LOWEST_TIME = 7;
    saver.ConfigDuration(2, 6, 120);

    // The first pass wakes the game from the static state, the second lets it fall on into the
    // super state. Five seconds pass the low limit of 3 but not the lowest of 7; four more make
    // about nine and pass both.
    for (const bool sleepsDeeply : {false, true}) {
        Play(5);
        EXPECT_EQ(Application::targetFrameRate, 15);
        ASSERT_EQ(saver.state(), SR_STATIC);
        EXPECT_FALSE(seesGround());
        EXPECT_EQ(camera->clearFlags, CameraClear::Nothing);

        // While the camera no longer sees the ground or clears, its scene target still changes
        // size. The two passes use different heights, so a depth target left over from the first
        // pass would show up in the second.
        camera->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>()->ApplySceneRT(320, sleepsDeeply ? 90 : 180, true,
                                                                                             {0, 0, 1920, 1080});
        Play(FRAME);
        EXPECT_EQ(device.Draws({.shader = "Custom/RenderDepth"}).at(0).target,
                  sleepsDeeply ? "DepthTarget 320x90" : "DepthTarget 320x180");
        if (sleepsDeeply) {
            Play(4);
            ScreenInfo::SetResolution(1280, 1080, false);  // as the scripts may do now
            Play(2 * FRAME);
            EXPECT_EQ(Application::targetFrameRate, 10);
            EXPECT_EQ(saver.state(), SR_SUPER);
        }
        InputDriver::Tap({900, 900});
        Play(2 * FRAME);
        EXPECT_EQ(Application::targetFrameRate, 60);
        EXPECT_TRUE(seesGround());
        EXPECT_EQ(camera->clearFlags, CameraClear::SolidColor);  // as the weather has it
    }
    // Just the second pass reaches the super state, so one entry and one exit are expected; waking
    // from the static state must not notify.
    EXPECT_EQ(Lua<std::string>("table.concat(super, ' ')"), "true false");

    // The second pass above left the width at 1280, so both steps are real changes: 1280 to 1080,
    // then 1080 to 1920. A frozen image can't be shown in another shape, hence the ground must
    // return before the tap.
    for (const int width : {1080, 1920}) {
        Play(5);
        EXPECT_EQ(saver.state(), SR_STATIC);
        ScreenInfo::SetResolution(width, 1080, false);
        Play(2 * FRAME);
        EXPECT_TRUE(seesGround()) << "its image has the old shape";
        InputDriver::Tap({900, 900});
        Play(2 * FRAME);
    }

    saver.ConfigLowFpsValue(12, 5);
    // Hiding the window goes straight to the super state without waiting for idle time, and takes
    // the second value of ConfigLowFpsValue, 5, as its rate.
    saver.OnHideWindowInBossMode(true);
    EXPECT_EQ(saver.state(), SR_SUPER);
    EXPECT_EQ(Application::targetFrameRate, 5);
    saver.ChangeFPS(StaticRenderManager::FPSState{7});
    EXPECT_EQ(Application::targetFrameRate, 30);
    saver.OnHideWindowInBossMode(false);
    EXPECT_EQ(Application::targetFrameRate, 60);
    // With this switch on, the same call leaves the state normal.
    saver.EnableInWinPackage(true);
    saver.OnHideWindowInBossMode(true);
    EXPECT_EQ(saver.state(), SR_NORMAL);
    saver.EnterStaticState();
    saver.ForceBackToNormal();
    EXPECT_EQ(camera->clearFlags, CameraClear::Sky);
    // With the saver disabled here, even waiting a second beyond the preparation time must not
    // start it.
    saver.EnableInMobile(false);
    saver.QuickDbg(true);
    Play(StaticRenderManager::STATIC_PREPARE_TIME + 1);
    EXPECT_EQ(saver.state(), SR_NORMAL);

    // Destroy comes before Init so that the last check starts from a new setup. Power saving
    // lowers the resolution to 0.5, and an update without a main player has to bring it back to 1.
    saver.Destroy();
    saver.Init();
    auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
    resolution.SetResolution(PostProcessing::DynamicResolutionLevel::SavingPower, 0.5f);
    resolution.EnableDynamicResolutionMode(PostProcessing::DynamicResolutionMode::SavingPower, true);
    EXPECT_EQ(resolution.CurrentResolution(), 0.5f);
    AppFacade::entityManager->UnRegisterMainPlayer();
    saver.CommonUpdate();
    EXPECT_EQ(resolution.CurrentResolution(), 1);
}

TEST_ALONE(SamplePipeline, ARestartGivesBackWhatTheCapturesHeld)
{
    // Takes a snapshot of what a capture can hold on to: lent textures, the culling mask and the
    // number of command buffers at each event before None. It looks the camera up anew, because
    // the restart may replace the one in the fixture.
    const auto holdings = [] {
        const Camera& world = *Manager::CameraManager::worldCamera();
        std::vector<int> counts{RenderTexture::lentCount(), world.cullingMask};
        for (int event = 0; event < static_cast<int>(CameraEvent::None); ++event)
            counts.push_back(static_cast<int>(world.CommandBuffers(static_cast<CameraEvent>(event)).size()));
        return counts;
    };
    const std::vector<int> before = holdings();
    const auto layer = camera->gameObject().GetComponent<PostProcessing::PostProcessLayer>();
    layer->StartTarnLiveRecord();
    // Sixty seconds outlast the 0.1 played below, so the restart comes while the fade, the
    // recording and the pause are all still running.
    layer->LensOverayEffect(60);
    layer->PauseRender(true);
    Play(0.1);
    EXPECT_EQ(camera->cullingMask, 0);

    // The global isOld marks the old Lua state. It reads as nil once a new state has taken over,
    // so the wait can't end on the dz of the old game.
    Run("isOld = true Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not isOld and dz ~= nil and dz.me ~= nil"));
    Play(1);
    EXPECT_EQ(holdings(), before);
}

TEST_ALONE(SamplePipeline, ASwimmersWavesStepInEveryFrame)
{
    AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
    AppFacade::qualityManager->current->sceneMat.swimWaveOn = true;
    const Ref<GameObject> swimmer = GameObject::Create("swimmer");
    using GraphicUtility::SwimWave::SwimWave;
    // An instance that already exists would follow another transform, so it goes before one is
    // made for this swimmer.
    if (SwimWave::TryGetInstance()) SwimWave::TryGetInstance()->Destroy();
    const Held<SwimWave> wave = SwimWave::GetInstanceOrCreate(&swimmer->transform());
    // Plays one frame by hand in the order that the waves need: mode, offscreen manager, wave,
    // camera. Forget drops earlier records, so the returned draws belong to this render alone.
    const auto step = [&](bool swims) {
        SetMode(*AppFacade::me(), MovementMode::Swim, swims);
        OffscreenRenderManager::GetInstance().CommonUpdate();
        wave->Update();
        device.Forget();
        camera->Render();
        return device.Draws({.shader = "Wave Transmit"});
    };

    const auto first = step(true);
    swimmer->transform().SetPosition({10.0f / 128, 0, 0});
    const auto second = step(true);
    ASSERT_EQ(second.size(), 2u);
    // The waves feed on themselves: the second step reads the texture that the first one wrote.
    EXPECT_EQ(second[0].values.Texture("_MainTex")->name, first.at(0).target);
    EXPECT_LT((second[0].values.Vector("_WaveTransmitParams") - Vector4{0.717f, -0.997f, 0.32f, 0.0078125f}).Length(), 1e-3f);
    // The swimmer moved by 10/128, and the mark moves by a tenth of that, 1/128 or 0.0078125.
    EXPECT_NEAR(second[0].values.Vector("_WaveMarkParams1").x, 1.0f / 128, 1e-5f);
    EXPECT_EQ(second[0].values.Vector("_WaveMarkParams2").y, 0.999f);
    const Vector4 shownAt = ShaderGlobals::GetVector("_SwimWaveSampleParams");
    swimmer->transform().SetPosition({37.4f, 0, -58.3f});
    wave->Update();
    EXPECT_EQ(ShaderGlobals::GetVector("_SwimWaveSampleParams"), shownAt) << "the sea is drawn before the waves take their step";
    // The comma operator runs the whole step first, so the vector is read after the render that
    // publishes it.
    EXPECT_NE((step(true), ShaderGlobals::GetVector("_SwimWaveSampleParams")), shownAt);

    // Counts the frames in which waves are still drawn after the swimmer stops, expected to be
    // about five seconds' worth. The limit of 999 ends the loop if they don't die down.
    int frames = 0;
    while (!step(false).empty() && frames < 999) ++frames;
    EXPECT_NEAR(frames, 5 / FRAME, 1);
    EXPECT_EQ(ShaderGlobals::GetTexture("_WaveTex").Id(), Texture2D::black().Id());
}

TEST_ALONE(SamplePipeline, TheInterfaceIsLitAndCapturedForItsUsers)
{
    // The game's own manager is destroyed before the lent textures are counted, so that its
    // textures don't blur the comparison at the end.
    DestroyNow(AppFacade::uiManager->uiRootCanvas()->gameObject().GetComponent<Manager::UILitManager>().Get());
    UIBkgCapture::uiBkgBlurEnabled = true;
    DeviceInput::gyro().enabled = false;
    const int lent = RenderTexture::lentCount();
    const auto lit = AppFacade::uiManager->uiRootCanvas()->gameObject().AddComponent<Manager::UILitManager>();
    int captures = 0;
    lit->OnBlurTexCaptured.Add([&captures] { ++captures; });
    lit->Eass = 1;
    lit->AddGyroLevel(true);
    lit->AddLayers(true);
    Play(5 * FRAME);
    EXPECT_EQ(captures, 1);
    EXPECT_EQ(lit->BlurRT->width(), 512);
    lit->Animating = true;  // which puts off the light's new angles, not the captures
    ScreenInfo::SetResolution(1200, 900, true);
    Play(5 * FRAME);
    EXPECT_GT(captures, 1);
    lit->Animating = false;
    EXPECT_NEAR(lit->lightVec.y, -14.93f, 0.01f);
    int changes = 0;
    lit->OnLightChange.Add([&changes](Vector3) { ++changes; });
    const Vector4 level = ShaderGlobals::GetVector("_LightVec");
    // lightVec holds angles, whereas the shader gets a direction: forward turned by those angles,
    // then passed through FlipXY.
    EXPECT_EQ(level, lit->FlipXY(Quaternion::Euler(lit->lightVec) * Vector3::Forward));
    DeviceInput::gyro().attitude = Quaternion::Euler(0, 20, 0);
    Play(FRAME);
    EXPECT_NE(ShaderGlobals::GetVector("_LightVec"), level);
    EXPECT_EQ(changes, 1);
    // After OnClear a further tilt must not reach the listener, so the count stays at 1.
    lit->OnClear();
    DeviceInput::gyro().attitude = Quaternion::Euler(0, 40, 0);
    Play(FRAME);
    EXPECT_EQ(changes, 1);

    // The gyro is requested again so that destroying the manager has something to switch off. The
    // layers are released first, which must return the textures while the manager still lives.
    lit->AddGyroLevel(true);
    lit->AddLayers(false);
    Play(FRAME);
    EXPECT_EQ(RenderTexture::lentCount(), lent);
    DestroyNow(lit.Get());
    EXPECT_FALSE(DeviceInput::gyro().enabled);
}

TEST_ALONE(SamplePipeline, DebugPanelsSwitchWhatTheyShowAndClose)
{
    using namespace GraphicUtility;
    AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
    // Each row holds the function that opens a panel, a button to press or null for none, and the
    // text expected afterwards. In the Off and On rows the press changes the label itself.
    const std::tuple<void (*)(), const char*, const char*> panels[] = {
        {&PostProcessing::DynamicResolutionDebug::OpenDebugPanel, "Lock", "DR is locked."},
        {&VRSDebugger::OpenVRSDebugger, "当前: Off", "当前: On"},
        {&TriSortDebugger::OpenTriSortDebugger, "当前: Off", "当前: On"},
        {&TriSortDebugger::OpenTriSortDebugger, "CustomResolve", "Tri Sort Debugger"},
        {&TopViewMaskDebugger::OpenTopViewMaskDebugger, nullptr, "Renderer per frame"},
        {&FlowmapDebugger::OpenFlowmapDebugger, nullptr, "Flowmap Debugger"},
        {&SwimWave::SwimWaveDebugger::OpenSwimWaveDebugger, nullptr, "Swim Wave Debugger"}};
    for (const auto& [open, button, shown] : panels) {
        open();
        // A frame passes before the press, so that the panel has been drawn and its button can be
        // found.
        Play(FRAME);
        if (button) EXPECT_TRUE(InputDriver::PressDebug(button));
        Play(FRAME);
        EXPECT_TRUE(DebugGui::Shows(shown)) << shown;
        EXPECT_TRUE(InputDriver::PressDebug("X"));
        Play(2 * FRAME);
        EXPECT_FALSE(DebugGui::Shows(shown));
    }
}

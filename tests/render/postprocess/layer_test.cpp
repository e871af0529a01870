/*
 * Checks how the post-processing layer strings its effects together, from the scene's texture to
 * the display, and what it keeps between frames. Settings are changed on the layer, on its volume
 * or on the scene's targets, then Frame draws one picture and the recorded lines show which
 * texture each pass read and wrote. Histories, jitter, captured pictures and pooled textures
 * outlive a frame, so many tests draw several frames and compare them. The last tests check that
 * textures and command buffers come back and that a steady frame allocates no memory.
 */
#include "support/layer_test.h"
#include "effects/components/screen/sr_data_asset.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/graphics.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "support/allocations.h"
#include "support/random_seed.h"

using Mode = Antialiasing;

TEST_ALONE(LayerTest, EachModeEndsOnTheDisplay)
{
    // The uber shader writes straight to the display unless a later pass needs its result, in
    // which case it writes to a pooled target first. Temporal antialiasing runs before it, so
    // there the uber draw is again the last one.
    const std::pair<Mode, Lines> cases[] = {
        {Mode::None, {"Uber Shader 0: scene > display 64x32"}},
        {Mode::MSAA_4X, {"Uber Shader 0: scene > display 64x32"}},
        {Mode::FastApproximateAntialiasing,
         {"Uber Shader 0: scene > _TargetPool0 64x32", "FXAA 0: _TargetPool0 > display 64x32"}},
        {Mode::SubpixelMorphologicalAntiAliasing,
         {"Uber Shader 0: scene > _TargetPool0 64x32", "SubpixelMorphologicalAntialiasing 0: _TargetPool0 > _SMAAEdgeTex 64x32",
          "SubpixelMorphologicalAntialiasing 1: _SMAAEdgeTex > _SMAABlendTex 64x32",
          "SubpixelMorphologicalAntialiasing 2: _TargetPool0 > _TargetPool1 64x32", "FXAA 1: _TargetPool1 > display 64x32"}},
        {Mode::TemporalAntialiasing,
         {"TemporalAntialiasing 0: scene > _TargetPool0 64x32", "Uber Shader 0: _TargetPool0 > display 64x32"}},
    };
    for (const auto& [mode, expected] : cases) {
        layer->antialiasingMode = mode;
        // The first frame after a switch may fill histories, so the second is the one compared.
        Frame();
        EXPECT_EQ(Frame(), expected);
    }

    layer->antialiasingMode = Mode::FastApproximateAntialiasing;
    // The scene is now half the size of the display. Antialiasing still works at 32x16, and an
    // extra pass at the end enlarges the result.
    targets->ApplySceneRT(32, 16, true, {0, 0, 64, 32});
    EXPECT_EQ(Frame(), (Lines{"Uber Shader 0: RenderTarget 32x16 > _TargetPool0 32x16",
                              "FXAA 0: _TargetPool0 > _TargetPool1 32x16", "FXAA 1: _TargetPool1 > display 64x32"}));
    layer->antialiasingMode = Mode::None;
    // Without the scene's own targets the layer has to fetch the picture into a temporary texture,
    // which becomes the source of everything after it.
    DestroyNow(targets.Get());
    EXPECT_EQ(Frame(), Lines{"Uber Shader 0: POST TempRT > display 64x32"});
    Use<OIT>();
    EXPECT_EQ(Frame(), (Lines{"OIT_Blend 0: POST TempRT > POST TempRT 64x32", "Uber Shader 0: POST TempRT > display 64x32"}));
}

TEST_ALONE(LayerTest, EveryEffectRunsInItsTurnOnWhatWasWritten)
{
    UseEveryEffect();
    // The order in which the effects must appear. Each search starts at the line found for the
    // previous effect, so an effect that runs too early isn't found and fails the test.
    const Lines effects = {
        "Ambient Occlusion", "GTAO",         "HBAO",       "SSGI",  "OIT_Blend", "SunShaftsComposite", "KParametricBlurKernel",
        "Depth Of Field",    "CinematicDOF", "MotionBlur", "Bloom", "SOGBloom",  "Lut2DBaker",         "Uber Shader"};
    // Odd and tiny sizes try the rounding: at 1x1 any halving that isn't kept at one or more would
    // ask for an empty texture.
    for (const Vector2Int size : {Vector2Int{64, 32}, {37, 21}, {3, 2}, {1, 1}}) {
        SetSize(size.x, size.y);
        for (int mode = 0; mode <= static_cast<int>(Mode::TemporalAntialiasing); ++mode) {
            SCOPED_TRACE(Format("{0}x{1} in mode {2}", size.x, size.y, mode));
            layer->antialiasingMode = static_cast<Mode>(mode);
            // Motion blur merely copies in its first frame, so the full order can be read from the
            // second.
            Frame();
            const Lines& lines = Frame();
            auto at = lines.begin();
            for (const std::string& effect : effects) {
                at = std::find_if(at, lines.end(), [&](const std::string& line) { return line.starts_with(effect + " "); });
                ASSERT_NE(at, lines.end()) << effect;
            }
            EXPECT_EQ(device.unwrittenInputs, Lines{});
            EXPECT_TRUE(lines.back().ends_with(Format("> display {0}x{1}", size.x, size.y))) << lines.back();
            // A division by a size or distance of zero would show up as "inf" among the recorded
            // values.
            EXPECT_EQ(device.Dump().find("inf"), std::string::npos);
        }
    }
    EXPECT_EQ(CommandExecutor::Get().skipped, 0);

    layer->antialiasingMode = Mode::None;
    SetSize(64, 32);
    Frame();
    // The pool numbers show how the picture is handed on. Occlusion and bounced light end in
    // target 1, which is copied back to the scene because OIT blends there. The shafts then read
    // the scene and write target 2, and later effects move on to target 6, which the uber shader
    // reads.
    EXPECT_EQ(LinesWith("> _TargetPool"),
              (Lines{"Ambient Occlusion 3: scene > _TargetPool0 64x32", "GTAO 3: _OcclusionTempRT > _TargetPool0 64x32",
                     "HBAO 3: _TargetPool0 > _TargetPool1 64x32", "SSGI 4: _NormalDepthTempRT > _TargetPool1 64x32",
                     "SunShaftsComposite 3: scene > _TargetPool2 64x32", "Blit 0: finalScene > _TargetPool3 64x32",
                     "Blit 0: _CDofTemp > _TargetPool4 64x32", "MotionBlur 5: _TargetPool4 > _TargetPool5 64x32",
                     "SOGBloom 2: _TargetPool5 > _TargetPool6 64x32"}));
    EXPECT_EQ(LinesWith("> scene"), (Lines{"Blit 0: _TargetPool1 > scene 64x32", "OIT_Blend 0: scene > scene 64x32"}));
    EXPECT_EQ(device.lines.back(), "Uber Shader 0: _TargetPool6 > display 64x32");
    for (const char* keyword : {"DEPTH_OF_FIELD", "SCREEN_EFFECT", "OUTLINE_EFFECT", "CHROMATIC_ABERRATION", "AUTO_EXPOSURE",
                                "GLITCH_EFFECT", "VIGNETTE_CLASSIC", "DISSOLVE_CONVERT", "COLOR_FILTER", "COLOR_GRADING",
                                "USER_LUT", "BLINDNESS", "RADIAL_BLUR", "UNDER_WATER", "_PPLL_OIT"})
        EXPECT_TRUE(ValuesOf("Uber Shader").Keyword(keyword)) << keyword;
    EXPECT_FALSE(ValuesOf("AutoExposure").Texture("_InputTexture").As<RenderTexture>()->description.dynamicScale)
        << "the exposure is the scene's at any resolution";
}

TEST_ALONE(LayerTest, TheJitterRepeatsAfterEightFramesAndEndsWithTheLayer)
{
    const float plain = camera->projectionMatrix()(1, 2);
    layer->antialiasingMode = Mode::TemporalAntialiasing;
    std::vector<float> shifts;
    for (int i = 0; i < 9; ++i) {
        // Dynamic resolution is off in the first frame and on in the ninth, yet the two shifts
        // must match: the jitter doesn't depend on it.
        DynamicResolutionManager::Instance().Enable(i > 0);
        Frame();
        shifts.push_back(camera->projectionMatrix()(1, 2));
    }
    // The first value of the base 3 sequence is 1/3. Centred it is -1/6, and spread by 0.75 it is
    // -0.125 of a pixel. One pixel is 2/32 of the clip range, so the shift is -0.0078.
    EXPECT_FLOAT_EQ(shifts[0], (1 / 3.0f - 0.5f) * 0.75f * 2 / 32);
    EXPECT_NE(shifts[1], shifts[0]);
    EXPECT_EQ(shifts[8], shifts[0]);
    // After the ninth frame, which repeated the first shift, the second is next. The orthographic
    // check below expects the same shift, so asking for the matrix must not move the sequence on.
    EXPECT_EQ(layer->GetProjectionMatrix()(1, 2), shifts[1]);
    EXPECT_TRUE(ValuesOf("TemporalAntialiasing").Texture("_HistoryTex").As<RenderTexture>()->description.dynamicScale)
        << "it is drawn in one go with the picture, so both shrink together";
    camera->orthographic = true;
    // A perspective matrix multiplies this term by z and later divides by -z, whereas an
    // orthographic one adds it directly. The same shift on screen therefore has the opposite sign
    // and sits in the last column.
    EXPECT_NEAR(layer->GetProjectionMatrix()(1, 3), -shifts[1], 1e-5f);
    camera->orthographic = false;

    SetSize(32, 32);
    Frame();
    EXPECT_EQ(LinesWith("Blit 0: Temporal Anti-aliasing History").size(), 2u) << "the history is carried into the new size";
    // One frame in another mode is enough to make the history useless, so on return both textures
    // are filled from the scene instead.
    layer->antialiasingMode = Mode::None;
    Frame();
    layer->antialiasingMode = Mode::TemporalAntialiasing;
    Frame();
    EXPECT_EQ(LinesWith("Blit 0: scene > Temporal Anti-aliasing History").size(), 2u) << "the old one shows another time";
    layer->SetEnabled(false);
    EXPECT_EQ(camera->projectionMatrix()(1, 2), plain);
}

TEST_ALONE(LayerTest, CapturesGetThePictureAndLeaveItsWayAlone)
{
    Frame();
    const Ref<RenderTexture> photo = New<RenderTexture>(16, 16, 0);
    photo->name = "photo";
    layer->SetTargetTexture(photo);
    layer->LensOverayEffect(2.5f * FRAME);
    void* const live = layer->SetTarnLiveRecordState(true);
    // Asking again while recording hands out the same texture, so a caller that keeps the pointer
    // isn't left with an old one.
    EXPECT_EQ(layer->SetTarnLiveRecordState(true), live);
    // With a target texture set, nothing goes to the display. Both copies are taken after the
    // fade, so they hold the finished picture.
    EXPECT_EQ(Frame(), (Lines{"Uber Shader 0: scene > _TargetPool0 64x32", "LensOveray 0: _TargetPool0 > _TargetPool1 64x32",
                              "Copy 2: _TargetPool1 > TarnLiveTexture 64x32", "Copy 2: _TargetPool1 > photo 16x16"}));
    Use<AmbientOcclusion>().downsampling.Override(false);  // takes temporaries like the captured picture
    DynamicResolutionManager::Instance().Enable(false);
    // The weight is the part of the fade still left: after one frame (2.5 - 1) / 2.5 = 0.6, after
    // two 0.5 / 2.5 = 0.2.
    for (const float mix : {0.6f, 0.2f}) {
        EXPECT_NEAR((Frame(), ValuesOf("LensOveray").Float("_LensOverayMixPrecent")), mix, 1e-4f);
        EXPECT_EQ(ValuesOf("LensOveray").Texture("_LensOverayTexture")->name, "TempBuffer");
    }
    Use<AmbientOcclusion>().active = false;
    EXPECT_EQ(layer->SetTarnLiveRecordState(false), nullptr);
    layer->SetTargetTexture(nullptr);

    layer->antialiasingMode = Mode::FastApproximateAntialiasing;
    layer->finalBlitToCameraTarget = true;
    layer->LensOverayEffect(FRAME);
    // Writing into the scene's texture works here because the uber shader has read it by then and
    // later passes use pooled targets.
    EXPECT_EQ(Frame(), (Lines{"Uber Shader 0: scene > _TargetPool0 64x32", "LensOveray 0: _TargetPool0 > _TargetPool1 64x32",
                              "FXAA 0: _TargetPool1 > scene 64x32"}));
    layer->finalBlitToCameraTarget = false;
    layer->antialiasingMode = Mode::MSAA_4X;
    layer->LensOverayEffect(FRAME);
    EXPECT_EQ((Frame(), device.lines.back()), "FXAA 1: _TargetPool1 > display 64x32") << "as sharp as without the fade";
    layer->antialiasingMode = Mode::None;

    // The asset has to exist before the upscaler is switched on. Its sharpness is added to 2,
    // which gives the 2.49 below.
    Write("Shader/Assets/SRSetting.asset", R"("type": "SRDataAsset", "sharpness": 0.49)");
    layer->SetHuaweiSRState(true);
    EXPECT_EQ(Frame(), (Lines{"Uber Shader 0: scene > _TargetPool0 64x32", "LIFE-SR 0: _TargetPool0 > display 64x32"}));
    EXPECT_FLOAT_EQ(ValuesOf("LIFE-SR").Float("_Balance"), 2.49f);
    layer->SetHuaweiSRState(false);

    device.Begin();
    // The shot is drawn within the call, not in the next frame, which is why the lines are checked
    // without calling Frame.
    layer->PauseRender(true);
    EXPECT_EQ(device.lines, Lines{"Uber Shader 0: scene > PauseRenderTarget 64x32"}) << "without what is changed after it";
    Use<Bloom>();
    // While paused, a frame just shows the stored shot; bloom was switched on too late to be in
    // it.
    EXPECT_EQ(Frame(), Lines{"FXAA 1: PauseRenderTarget > display 64x32"});
    device.Begin();
    // Resuming and pausing with no frame between must keep the old shot instead of taking a new
    // one.
    layer->ResumeRender(), layer->PauseRender(true);
    EXPECT_EQ(device.lines, Lines{}) << "the scene's own picture is empty by now";
    // For the same reason the fade starts from the paused picture.
    layer->ResumeRender(), layer->LensOverayEffect(FRAME);
    EXPECT_EQ((Frame(), ValuesOf("LensOveray").Texture("_LensOverayTexture")->name), "PauseRenderTarget");
    EXPECT_TRUE((Frame(), ValuesOf("Uber Shader").Keyword("BLOOM")));
    Use<Bloom>().active = false;
    device.Begin();
    // Bloom is already off, but the call redraws the last picture, which had it. The next frame
    // then follows the new setting.
    layer->LensOverayEffect(FRAME);
    EXPECT_TRUE(ValuesOf("Uber Shader").Keyword("BLOOM")) << "a shot fades with the effects that it had";
    EXPECT_FALSE((Frame(), ValuesOf("Uber Shader").Keyword("BLOOM")));
    device.Begin();
    // The size changes with no frame drawn before the pause, so the scene's new texture is still
    // unwritten and must not be read.
    SetSize(64, 48);
    layer->PauseRender(true);
    EXPECT_EQ(device.unwrittenInputs, Lines{}) << "a new size begins with the last picture";
    layer->ResumeRender();

    EXPECT_EQ(layer->StartTarnLiveRecord()->width(), 64);
    SetSize(32, 64);
    Frame();
    EXPECT_EQ(layer->StartTarnLiveRecord()->width(), 32) << "a device that is turned is filmed upright";
}

TEST_ALONE(LayerTest, AMissingAssetCostsOnlyTheFramesOfItsEffect)
{
    // Expects the frame to stop before the display and to log something, then to be normal again
    // as soon as the effect is off. A failure must leave nothing behind that spoils the next
    // frame.
    const auto failsUntilSwitchedOff = [&](PostProcessEffectSettings& effect) {
        EXPECT_TRUE(LinesWith((Frame(), "> display")).empty());
        EXPECT_GT(log.Take(""), 0);
        effect.active = false;
        EXPECT_EQ(Frame(), Lines{"Uber Shader 0: scene > display 64x32"});
    };
    failsUntilSwitchedOff(Use<DiaphragmDOF>());
    // The manager stays null for the last frame too, so the uber shader must already have what it
    // needs.
    AppFacade::resManager = nullptr;
    failsUntilSwitchedOff(Use<Bloom>());
}

TEST_ALONE(LayerTest, TheCameraIsAskedForTheTexturesThatEffectsRead)
{
    // The comma operators fix the order: draw, set the flags, then read them.
    const auto asked = [&] { return Frame(), layer->SetCameraFlags(), camera->depthTextureMode; };
    EXPECT_EQ(asked(), 0);
    UseEveryEffect();
    EXPECT_EQ(asked(), MotionVectorTexture) << "the depth comes with the scene's targets";
    DestroyNow(targets.Get());
    EXPECT_EQ(asked(), MotionVectorTexture | DepthTexture);
    // Clearing the mode by hand and drawing without SetCameraFlags shows that the frame itself
    // asks for the depth.
    camera->depthTextureMode = 0;
    Frame();
    EXPECT_TRUE(camera->depthTextureMode & DepthTexture) << "each picture asks by itself";
}

TEST_ALONE(LayerTest, TexturesAreCopiedWhereTheDeviceCanAndElseDrawn)
{
    const Ref<RenderTexture> from = New<RenderTexture>(4, 4, 0), to = New<RenderTexture>(4, 4, 0);
    from->name = "from", to->name = "to";
    const Held<CommandBuffer> cmd = Make<CommandBuffer>("copy");
    for (const bool canCopy : {true, false}) {
        DeviceCaps::current().textureCopy = canCopy;
        // The buffer is used again, so without this the commands recorded before would run once
        // more.
        cmd->Clear();
        RuntimeUtilities::CopyTexture(*cmd, from, to);
        device.Begin();
        Graphics::Execute(*cmd);
        // A copy on the device isn't a draw and leaves no line.
        EXPECT_EQ(device.lines, canCopy ? Lines{} : Lines{"Blit 0: from > to 4x4"});
    }

    cmd->Clear();
    // The old content needn't be loaded, as the triangle covers the whole target.
    RuntimeUtilities::SetRenderTargetWithLoadStoreAction(*cmd, to, LoadAction::DontCare, StoreAction::Store);
    RuntimeUtilities::DrawFullscreenTriangle(*cmd, from, RuntimeUtilities::copySheet(), 0);
    device.Begin();
    Graphics::Execute(*cmd);
    EXPECT_EQ(device.lines, Lines{"Copy 0: from > to 4x4"});

    EXPECT_TRUE(RuntimeUtilities::IsResolvedDepthAvailable(*camera));
    // With four samples the depth isn't resolved into a plain texture that an effect could read.
    targets->ApplyMSAA(4);
    EXPECT_FALSE(RuntimeUtilities::IsResolvedDepthAvailable(*camera));
}

// Switches effects, modes, sizes, captures and targets at random for 400 frames. It checks no
// pictures, but that command buffers don't pile up on the way and that everything borrowed is
// returned at the end.
TEST_ALONE(LayerTest, EveryTargetComesBackAfterRandomSwitching)
{
    std::mt19937 random(RandomSeed());
    // Gives 0 to limit - 1. Used as a flag, below(3) is thus true in about two of three cases and
    // below(4) in three of four, which keeps effects and layer mostly on.
    const auto below = [&](size_t limit) { return static_cast<int>(random() % limit); };
    const auto buffers = [&] {
        return BuffersAt(CameraEvent::AfterSkybox).size() + BuffersAt(CameraEvent::BeforeForwardAlpha).size();
    };

    const auto grab = camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    UseEveryEffect();
    device.level = RecordingDevice::Level::Counts;
    const auto& effects = volume->profile()->settings;
    for (int frame = 0; frame < 400; ++frame) {
        effects[below(effects.size())]->active = below(3);
        switch (below(12)) {
            case 0: layer->antialiasingMode = static_cast<Mode>(below(6)); break;
            case 1: SetSize(1 + below(40), 1 + below(40)); break;
            case 2: layer->PauseRender(below(2)); break;
            case 3: layer->LensOverayEffect(static_cast<float>(below(9)) * FRAME); break;
            case 4: layer->SetTarnLiveRecordState(below(2)); break;
            case 5: targets->ApplyMSAA(below(2) ? 4 : 1); break;
            case 6: targets->SetFallbackDepthResolveForced(below(2)); break;
            case 7: grab->SetOffscreenParticleEnable(below(2)); break;
            case 8: PostProcessQuality::SunShaftsModel::sunShaftsLevel = static_cast<SunShaftsQualityLevel>(below(3)); break;
            case 9: layer->SetEnabled(below(4)); break;
            // Takes the values 10 and 11, so resuming is twice as likely as any other step and the
            // layer doesn't stay paused for long.
            default: layer->ResumeRender();
        }
        Frame();
        ASSERT_LE(buffers(), 6u);
    }
    // All three components can hold textures or buffers, so the counts below are taken after the
    // last of them is gone.
    for (Component* component : std::initializer_list<Component*>{layer.Get(), targets.Get(), grab.Get()}) DestroyNow(component);
    EXPECT_EQ(RenderTexture::lentCount(), 0);
    EXPECT_EQ(buffers() + BuffersAt(CameraEvent::AfterImageEffects).size(), 0u);
}

TEST_ALONE(LayerTest, ASteadyFrameAllocatesNothing)
{
    camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    Use<Bloom>(), Use<ColorGrading>(), Use<Vignette>(), Use<DepthOfField>(), Use<GTAO>(), Use<SunShafts>();
    PutSunInView();
    // Recording stores lines and values and would allocate memory itself, so the recorder is taken
    // out before counting.
    RenderDevice::Use(nullptr);
    // The first frames fill pools and histories; what they allocate is not part of a steady frame.
    for (int i = 0; i < 5; ++i) FrameLoop::Step(FRAME);
    const Allocations allocations;
    FrameLoop::Step(FRAME);
    EXPECT_EQ(allocations.count(), 0u);
}

/*
 * Checks single post-processing effects by the draws and dispatches they record and by the values
 * they hand to their shaders. A test switches effects on with Use, overrides some settings, calls
 * Frame and compares the recorded lines, whose form is shader, pass, source, target and size. Many
 * expectations are about rounding, because the effects divide odd picture sizes in different ways.
 * The last test needs no layer and checks the colour curves as plain functions.
 */
#include "host/render/materials/shader_globals.h"
#include "render/postprocess/effects/color_utilities.h"
#include "render/postprocess/effects/hable_curve.h"
#include "support/layer_test.h"

// Compares by the length of the difference, so the tolerance covers all four components together
// rather than each one.
static void ExpectNear(const Vector4& actual, const Vector4& expected, float tolerance = 1e-3f)
{
    EXPECT_LT((actual - expected).Length(), tolerance) << Format("{0} for {1}", actual, expected);
}

TEST_ALONE(LayerTest, PyramidsFollowThePicturesSize)
{
    SetSize(1920, 1080);
    Use<Bloom>(), Use<SOGBloom>(), Use<MotionBlur>(), Use<FrostGlass>();
    layer->antialiasingMode = Antialiasing::FastApproximateAntialiasing;
    Frame();
    EXPECT_EQ(LinesWith("MotionBlur").size(), 0u) << "its first frame is a copy";
    Frame();
    // Shortens lines to pass and size: "Bloom 2: a > b 240x135" becomes "2 240x135, ". It takes a
    // single character for the pass, so it suits passes 0 to 9. Matching at the start of the line
    // keeps SOGBloom out of the Bloom list.
    const auto passesAndSizes = [&](const std::string& shader, std::string_view target) {
        std::string text;
        for (const std::string& line : LinesWith(target)) {
            if (line.starts_with(shader)) text += line[shader.size() + 1] + line.substr(line.rfind(' ')) + ", ";
        }
        return text;
    };
    // Sizes are halved with the fraction dropped, 135 to 67 to 33 to 16, and the way up reuses the
    // sizes of the way down instead of doubling, which would give 32 in place of 33.
    EXPECT_EQ(
        passesAndSizes("Bloom", ""),
        "0 960x540, 1 480x270, 2 240x135, 2 120x67, 2 60x33, 2 30x16, 3 60x33, 3 120x67, 3 240x135, 3 480x270, 4 960x540, ");
    EXPECT_NEAR(ValuesOf("/Bloom").Float("_SampleScale"), 0.577f, 0.001f);
    // This pyramid starts at a quarter of the picture and climbs back to 240x135, which is the
    // width found in _BloomTex below. The other glow ends at 960x540, the width of _FirstBloomTex.
    EXPECT_EQ(passesAndSizes("SOGBloom", ""),
              "3 480x270, 0 240x135, 0 120x67, 0 60x33, 0 30x16, 1 60x33, 1 120x67, 1 240x135, 2 1920x1080, ");
    EXPECT_EQ(ShaderGlobals::GetTexture("_BloomTex")->width(), 240);
    EXPECT_EQ(ShaderGlobals::GetTexture("_FirstBloomTex")->width(), 960) << "the ordinary glow, too, comes into the picture";
    EXPECT_EQ(passesAndSizes("MotionBlur", ""), "0 1920x1080, 1 960x540, 2 480x270, 2 240x135, 3 34x19, 4 34x19, 5 1920x1080, ");
    // Here the steps are three quarters instead of halves: 810 * 0.75 is 607.5 and becomes 607.
    EXPECT_EQ(passesAndSizes("Blit", "> frost"), "0 1920x1080, 0 1440x810, 0 1080x607, 0 810x455, 0 607x341, 0 1920x1080, ");
    layer->antialiasingMode = Antialiasing::None;
    Frame();
    EXPECT_FALSE(ShaderGlobals::GetTexture("_GrabUI")) << "nobody draws it any more";
    // Dropping the history makes the next frame a first frame again, so motion blur has nothing to
    // compare with and draws no pass. The comma operator draws that frame before its lines are
    // searched.
    layer->ResetHistory();
    EXPECT_EQ(LinesWith((Frame(), "MotionBlur")).size(), 0u);
}

TEST_ALONE(LayerTest, TheUberSheetGetsWhatTheEffectsWorkOut)
{
    Use<Vignette>().mode.Override(VignetteMode::Eye);
    Use<Vignette>().yIntensity.Override(0.2f);
    // A contrast of -3 lies far out; no component of _AdjustParams below may fall under -1.
    Use<ColorFilter>().contrast.Override(-3);
    Use<ColorFilter>().filterMode.Override(ColorFilterMode::LUT);
    Use<DepthOfField>().autoFocus.Override(true);
    Use<DepthOfField>().autoFocusMode.Override(AutoFocusMode::Far);
    Use<DepthOfField>().blurStrength.Override(5);
    // The table is a strip of 16 slices of 16x16, hence a width that is the square of the height.
    Use<ColorGrading>().ldrLut.Override(New<Texture2D>(256, 16));
    Frame();
    Frame();

    const RecordedValues uber = ValuesOf("Uber Shader");
    ExpectNear(uber.Vector("_Vignette_Settings"), {3, 5, 2.5f, 0});
    ExpectNear(uber.Vector("_AdjustParams"), {1, 1, -1, 1});
    ExpectNear(uber.Vector("_FilterExtraParams"), {1.128f, 0, 0, 0});
    // In LUT mode the filter works through the table, so the keyword of the plain filter stays
    // off.
    EXPECT_FALSE(uber.Keyword("COLOR_FILTER"));
    ExpectNear(uber.Vector("_DepthOfFieldParams"), {25, 100, 0.05f, 0});
    // A third of the 64x32 picture, rounded down: 21.3 and 10.7 become 21 and 10.
    EXPECT_EQ(LinesWith("Depth Of Field 3"), Lines{"Depth Of Field 3: _DOFTempRT1 > _DOFTempRT2 21x10"});
    EXPECT_EQ(LinesWith("Lut2DBaker 1").size(), 1u);
    ExpectNear(ValuesOf("Lut2DBaker").Vector("_ColorBalance"), {1, 1, 1, 0}, 0.01f);
    ExpectNear(ValuesOf("Lut2DBaker").Vector("_InvGamma"), {1, 1, 1, 0});
}

// At this level the shafts are drawn into a small texture and the uber shader adds them, so the
// picture needs no extra full-size copy on its way.
TEST_ALONE(LayerTest, LowSunShaftsAreLeftToTheUberShader)
{
    PostProcessQuality::SunShaftsModel::sunShaftsLevel = SunShaftsQualityLevel::Mobile;
    Use<SunShafts>(), Use<Bloom>();
    Frame();
    EXPECT_TRUE(LinesWith("SunShafts").empty());
    // Without the sun in view the sampler still needs a texture, and black adds no light.
    EXPECT_EQ(ValuesOf("Uber Shader").Texture("_ColorBuffer")->name, "Black Texture");

    PutSunInView();
    Frame();
    EXPECT_EQ(LinesWith("SunShaftsComposite").size(), 5u);
    // An eighth of the width of 64.
    EXPECT_EQ(ValuesOf("Uber Shader").Texture("_ColorBuffer")->width(), 8);
    EXPECT_EQ(device.lines.back(), "Uber Shader 0: scene > display 64x32");
}

TEST_ALONE(LayerTest, TheDiaphragmDispatchesOnlyForItsLayers)
{
    // The kernels must exist before the first frame; the layer tests show that this effect fails
    // without them.
    WriteKernels();
    SetSize(1921, 1080);
    DiaphragmDOF& dof = Use<DiaphragmDOF>();
    dof.farMaxBlur.Override(0);
    // Groups cover 8 pixels and are rounded up, so that the last column is worked on too: 1921 / 8
    // is 240.1 and gives 241, 1080 / 8 gives 135. With no far blur, no far kernel may run.
    EXPECT_EQ(LinesWith((Frame(), "K")), (Lines{"KParametricBlurKernel 2x1", "KMainManual 241x135", "KMainNearFullRes 241x135",
                                                "KMain 241x135", "KMain 241x135", "KMain 241x135", "KClear 1x1",
                                                "KMainNear 241x135", "KMainNearTiles 0x0", "KMainNearFullRes 241x135"}));
    // With both blurs at zero no kernel is left to run, and the frame starts with a plain copy.
    dof.nearMaxBlur.Override(0);
    EXPECT_EQ(Frame().front(), "Blit 0: scene > _TargetPool0 1921x1080");

    dof.farMaxBlur.Override(8);
    SetSize(41, 17);
    // At 41x17 the full size needs 6x3 groups. The smaller levels are halved downwards first: 20x8
    // needs 3x1, 10x4 needs 2x1, and from 5x2 on one group is enough.
    EXPECT_EQ(LinesWith((Frame(), "K")),
              (Lines{"KParametricBlurKernel 1x1", "KMainManual 6x3", "KMainFarFullRes 6x3", "KMain 3x1", "KMain 3x1", "KMain 2x1",
                     "KMain 2x1", "KMain 1x1", "KMain 1x1", "KMain 1x1", "KMain 1x1", "KMainCoC 3x1", "KClear 1x1",
                     "KMainFar 6x3", "KMainFarTiles 0x0", "KMainFarFullRes 6x3"}));
}

TEST_ALONE(LayerTest, TheCinematicBlurBeginsAtHalfAPixel)
{
    Use<CinematicDOF>();
    // The width stays at 41 while the height grows by one line, which shows that the blur radius
    // in pixels follows the height. At 719 it falls short of half a pixel and the effect leaves
    // the picture alone.
    SetSize(41, 719);
    EXPECT_TRUE(LinesWith((Frame(), "CinematicDOF")).empty());
    SetSize(41, 720);
    EXPECT_EQ(
        LinesWith((Frame(), "CinematicDOF")),
        (Lines{"CinematicDOF 4: scene > _ColorAndCoc2 20x360", "CinematicDOF 2: _ColorAndCoc2 > _BlurredFgCoc2 20x360",
               "CinematicDOF 3: _BlurredFgCoc2 > _BlurredFgCoc 20x360", "CinematicDOF 6: _ColorAndCoc2 > _ColorAndCoc 20x360",
               "CinematicDOF 10: _ColorAndCoc > _ColorAndCoc2 20x360", "CinematicDOF 12: _ColorAndCoc2 > _ColorAndCoc 20x360",
               "CinematicDOF 11: scene > _TargetPool0 41x720"}));
    const Vector4 slopes = ValuesOf("CinematicDOF").Vector("_BlurParams");  // 15 m before 2.5 m, and 50 m behind 37.5 m
    // Slope and offset of the two ramps. Far: 1000 / 50 = 20 and -37.5 / 50 = -0.75. Near: 1000 /
    // 15 = 66.7 and -1 + 12.5 / 15 = -0.167, the same as -2.5 / 15.
    ExpectNear(slopes, {1000 / 15.0f, -1 + 12.5f / 15, 20, -0.75f}, 0.01f);

    DepthOfField& mobile = Use<DepthOfField>();
    mobile.aperture.Override(7);
    mobile.farFieldDensity.Override(2);
    Use<CinematicDOF>().OverrideWithDOF(mobile);
    EXPECT_FLOAT_EQ(Use<CinematicDOF>().farBlurRadius, 30);
}

TEST_ALONE(LayerTest, OcclusionAndBouncedLightRoundOddSizesTheirOwnWays)
{
    SetSize(41, 17);
    PostProcessQuality::ScreenSpaceGI::ssgiLevel = ssgiQualityLevel::PC;
    Use<GTAO>(), Use<SSGI>().blurIterator.Override(1), Use<HBAO>().useMultiBounce.Override(true);
    // From 41x17, GTAO halves downwards to 20x8, HBAO upwards to 21x9, and SSGI takes a quarter
    // downwards, 10x4. SSGI also stores its result as history before blurring it, and its output
    // is copied back so that the uber shader can read the scene.
    EXPECT_EQ(Frame(),
              (Lines{"GTAO 0: scene > _OcclusionTempRT 20x8", "GTAO 1: _OcclusionTempRT > _OcclusionBlur 20x8",
                     "GTAO 2: _OcclusionBlur > _OcclusionTempRT 20x8", "GTAO 3: _OcclusionTempRT > scene 41x17",
                     "HBAO 0: scene > _HBAOTex 21x9", "HBAO 1: _HBAOTex > _TempTex 21x9", "HBAO 1: _TempTex > _HBAOTex 21x9",
                     "HBAO 3: scene > _TargetPool0 41x17", "SSGI 0: _TargetPool0 > _NormalDepthTempRT 10x4",
                     "SSGI 1: _TargetPool0 > _GlobalIllumination 10x4", "SSGI 5: _GlobalIllumination > _NormalDepthTempRT 10x4",
                     "Blit 0: _NormalDepthTempRT > SSGI History RT 10x4", "SSGI 2: _NormalDepthTempRT > _GlobalIllumination 10x4",
                     "SSGI 3: _GlobalIllumination > _NormalDepthTempRT 10x4", "Blit 0: _TargetPool0 > _GlobalIllumination 10x4",
                     "SSGI 4: _NormalDepthTempRT > _TargetPool0 41x17", "Blit 0: _TargetPool0 > scene 41x17",
                     "Uber Shader 0: scene > display 41x17"}));
    Use<HBAO>().useMultiBounce.Override(false);
    EXPECT_FALSE((Frame(), ValuesOf("HBAO").Keyword("MULTIBOUNCE")));
    // All three effects need the depth, so without it just the uber draw is left. They stay active
    // in the volume and return by themselves when the depth does.
    PostProcessQuality::MainModel::depthAvaliable = false;
    EXPECT_EQ(Frame().size(), 1u);
    PostProcessQuality::MainModel::depthAvaliable = true;
    EXPECT_GT(Frame().size(), 1u);
}

// The effect takes one picture of the scene, puts it on the material of the given object and
// switches that object on. It does so once per activation, so a frame has two lines when a picture
// is taken and one otherwise.
TEST_ALONE(LayerTest, TheCrackGetsOnePictureForEachActivation)
{
    const Ref<Renderer> crack = Cube({0, 0, -9});
    // The object starts inactive so that its activation can be traced to the effect.
    crack->gameObject().SetActive(false);
    Use<ScreenCrush>().screenEffectObjRoot.Override(&crack->transform());
    camera->cullingMask = 1 << 9;
    EXPECT_EQ(Frame().size(), 1u) << "a portrait isn't what breaks";
    camera->cullingMask = -1;
    // Three quarters of 64x32 is 48x24.
    EXPECT_EQ(Frame().front(), "Blit 0: scene > Screen Crush RT 48x24");
    EXPECT_TRUE(crack->gameObject().activeSelf());
    EXPECT_EQ(crack->sharedMaterial()->mainTexture()->name, "Screen Crush RT");
    EXPECT_EQ(Frame().size(), 1u);

    const Ref<Renderer> next = Cube({0, 0, -9});
    next->gameObject().SetActive(false);
    // A new root counts as a new activation although the effect was never off in between.
    Use<ScreenCrush>().screenEffectObjRoot.Override(&next->transform());
    EXPECT_EQ(Frame().size(), 2u);
    EXPECT_TRUE(next->gameObject().activeSelf()) << "it began in the frame in which the first one ended";
    EXPECT_EQ(Frame().size(), 1u);
    Use<ScreenCrush>().active = false;
    // This frame lets the effect be seen as inactive, so that switching it on again takes a new
    // picture for the same object.
    Frame();
    Use<ScreenCrush>().active = true;
    EXPECT_EQ(Frame().size(), 2u);
}

TEST(ColorCurvesTest, AreContinuousAndUndoThemselves)
{
    // The LogC curve has a straight part near black. The value 0.001 lies on it, the other two on
    // the logarithmic part, and 4 is brighter than white.
    for (const float x : {0.001f, 0.18f, 4.0f})
        EXPECT_NEAR(ColorUtilities::LogCToLinear(ColorUtilities::LinearToLogC(x)), x, 1e-4f);
    EXPECT_EQ(ColorUtilities::ToHex(ColorUtilities::ToRGBA(0xff00ff00)), 0xff00ff00);
    // Generic because the animation model and the effect are separate types that merely offer the
    // same members.
    const auto checkThresholds = [](auto& bloom) {
        bloom.SetThresholdLinear(0.5f);
        bloom.SetThresholdLinearFar(0.2f);
        EXPECT_NEAR(Vector2::Distance({bloom.thresholdLinear(), bloom.thresholdLinearFar()}, {0.5f, 0.2f}), 0, 1e-4f);
        // The threshold is stored in gamma space: 1.055 * 0.5^(1 / 2.4) - 0.055 is 0.735.
        EXPECT_NEAR(bloom.threshold, 0.735f, 1e-3f);
    };
    PostProcessAnimationAdapter::BloomModel model;
    checkThresholds(model);
    checkThresholds(*New<Bloom>());

    const HableCurve curve(
        {.toeStrength = 0.5f, .shoulderStrength = 0.5f, .shoulderLength = 2, .shoulderAngle = 0.3f, .gamma = 1.2f});
    // The white point must come out as full white, and neighbouring segments must agree where they
    // meet, x0 and x1, or a gradient would show a step.
    EXPECT_NEAR(curve.Eval(curve.whitePoint), 1, 1e-4f);
    EXPECT_NEAR(curve.toe.Eval(curve.x0), curve.mid.Eval(curve.x0), 1e-4f);
    EXPECT_NEAR(curve.mid.Eval(curve.x1), curve.shoulder.Eval(curve.x1), 1e-4f);
}

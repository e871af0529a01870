/*
 * Checks what a rendered frame takes from overlapping volumes, animated effect fields and requests
 * for a lower resolution. A test changes volumes or components, renders with Frame() and reads the
 * outcome from the layer's settings, the shader values or ScalableBuffers. Volumes, requests and
 * the time scale are shared state, and later steps build on earlier ones, so moving a step changes
 * what the next ones expect. The parameter test mixes values directly and needs no frame.
 */
#include "core/engine/pooled_copy.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/scene/time.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_animation.h"
#include "render/postprocess/post_process_debug.h"
#include "render/postprocess/radial_blur_fx.h"
#include "support/layer_test.h"

namespace
{

Ref<PostProcessVolume> VignetteOf(int priority, float intensity)
{
    const auto volume = PostProcessManager::instance().QuickVolume(static_cast<PostProcessPriority>(priority));
    volume->profile()->GetOrAddSettings<Vignette>()->intensity.Override(intensity);
    return volume;
}

}

TEST_ALONE(LayerTest, TheHighestVolumeWinsAndTheLaterOfEquals)
{
    const auto intensity = [&] { return Frame(), layer->GetSettings<Vignette>()->intensity.value; };
    // The declarators are initialised from left to right, so `equal` is the later of the two
    // volumes at priority 10 and its 0.3 wins over 0.1.
    const auto high = VignetteOf(10, 0.1f), low = VignetteOf(7, 0.2f), equal = VignetteOf(10, 0.3f);
    EXPECT_EQ(high->name(), "CAMERA_EFFECT");
    EXPECT_EQ(low->name(), "7");
    EXPECT_EQ(intensity(), 0.3f);
    // The blend and this query settle a tie differently: `equal` gives the intensity, yet `high`,
    // the first made, is returned as the highest.
    EXPECT_EQ(PostProcessManager::instance().GetHighestPriorityVolume(), high);
    EXPECT_EQ(PostProcessManager::instance().GetLowestPriorityVolume(), volume);

    // Switching a volume off and on makes it the later of the equals, which turns the result from
    // 0.3 to 0.1.
    high->SetEnabled(false);
    high->SetEnabled(true);
    EXPECT_EQ(intensity(), 0.1f);
    for (const auto& [latest, expected] : {std::pair(equal, 0.3f), {high, 0.1f}}) {
        PostProcessManager::instance().UpdateVolumeLayer(latest.Get());
        EXPECT_EQ(intensity(), expected);
    }
    low->priority = 11;
    EXPECT_EQ(intensity(), 0.2f);
    low->profile()->GetSettings<Vignette>()->active = false;
    EXPECT_EQ(intensity(), 0.1f);

    EXPECT_THROW(low->profile()->AddSettings<Vignette>(), std::logic_error);
    EXPECT_THROW(low->profile()->RemoveSettings<Bloom>(), std::logic_error);
    for (const auto& each : {high, low, equal}) RuntimeUtilities::DestroyVolume(each, true, true);
    EXPECT_EQ(intensity(), 0.45f);
    EXPECT_FALSE(layer->GetEffectEnabled<Vignette>());
}

TEST_ALONE(LayerTest, ABlendChangesNeitherProfilesNorDefaults)
{
    const Ref<PostProcessProfile> shared = New<PostProcessProfile>();
    const Ref<ColorGrading> grading = shared->AddSettings<ColorGrading>();
    // The curve loops: from the key at 0.75 (value 0) it runs over the end to the one at 0.25
    // (value 1). Position 0 lies halfway, hence 0.5 in pixel 0, while the key at 0.25 lands in
    // pixel 32.
    grading->hueVsHueCurve.Override(Spline({{0.25f, 1}, {0.75f, 0}}, 0.5f, true, 1));
    grading->ldrLut.Override(Texture2D::white());
    const uint32_t hash = grading->GetHash();
    const auto upper = GameObject::Create("volume")->AddComponent<PostProcessVolume>();
    upper->sharedProfile = shared;
    EXPECT_EQ(upper->profile()->GetSettings<ColorGrading>()->GetHash(), hash);
    const auto top = PostProcessManager::instance().QuickVolume(PostProcessPriority::TIMELINE);
    top->profile()->AddSettings<ColorGrading>()->ldrLut.Override(nullptr);
    const auto debug = camera->gameObject().AddComponent<PostProcessDebug>();
    Frame();

    const auto curves = ValuesOf("Lut2DBaker").Texture("_Curves").As<Texture2D>();
    EXPECT_NEAR(curves->GetPixel(32, 0).r, 1, 0.01f);
    EXPECT_NEAR(curves->GetPixel(0, 0).r, 0.5f, 0.01f) << "on its way from the last key round to the first";
    EXPECT_NEAR(curves->GetPixel(64, 1).r, 0.5f, 0.01f);
    EXPECT_EQ(debug->debugProfile->GetSettings<ColorGrading>()->ldrLut.value, Ref<Texture>(Texture2D::white()));
    EXPECT_EQ(grading->GetHash(), hash);

    // With `upper` off, pixel 32 has to fall back from 1 to 0.5; a blend that had written into the
    // defaults would leave the 1 here.
    upper->SetEnabled(false);
    Frame();
    EXPECT_NEAR(curves->GetPixel(32, 0).r, 0.5f, 0.01f);
}

TEST(ParameterTest, ValuesMixOrSwitch)
{
    IntParameter number;
    // Halfway from 0 to 3 is 1.5, which is cut to 1, not rounded up.
    number.Interp(IntParameter(0), IntParameter(3), 0.5f);
    EXPECT_EQ(number.value, 1);
    BoolParameter flag;
    // A flag can't be mixed: weight 0 keeps the first value, and 0.01 already takes the second.
    flag.Interp(flag, BoolParameter(true), 0);
    EXPECT_FALSE(flag.value);
    flag.Interp(flag, BoolParameter(true), 0.01f);
    EXPECT_TRUE(flag.value);
    // A curve without keys has its second argument as value throughout, so halfway between 0.2 and
    // 0.6 the samples hold 0.4.
    SplineParameter curve(Spline({}, 0.2f, false, 1));
    curve.Interp(curve, SplineParameter(Spline({}, 0.6f, false, 1)), 0.5f);
    curve.value.Cache(Time::frameCount);
    EXPECT_FLOAT_EQ(curve.value.cachedData()[7], 0.4f);
}

TEST_ALONE(LayerTest, AnimatedFieldsReachTheLayerWhileTimeRuns)
{
    Use<Bloom>().intensity.Override(3);
    const auto animation = GameObject::Create("effect")->AddComponent<PostProcessAnimation>();
    PooledCopy::Note(animation->gameObject());
    EXPECT_TRUE(layer->GetEffectEnabled<Bloom>()) << "an effect that isn't active is left to the volumes below";
    Frame();
    animation->bloomActive = true;
    animation->bloomSettings = {.enabled = true, .intensity = 2};
    animation->stencilSettings = {true, 4, 12};
    Frame();
    EXPECT_EQ(ValuesOf("Uber Shader").Vector("_Bloom_Settings").y, 2);
    EXPECT_EQ(ValuesOf("Uber Shader").Float("_ReadMask"), 12);
    EXPECT_EQ(ValuesOf("Uber Shader").Float("_Comp"), 6);
    EXPECT_TRUE(ValuesOf("PostProcessing/Copy").Texture("_InputTexture").As<RenderTexture>()->description.dynamicScale)
        << "it shrinks with the scene, whose stencil it is drawn with";

    Time::timeScale = 0;
    animation->bloomSettings.intensity = 1;
    Frame();
    EXPECT_EQ(layer->GetSettings<Bloom>()->intensity.value, 2);
    animation->SetEnabled(false);
    EXPECT_FALSE(layer->stencilEffect);
    animation->SetEnabled(true);
    Frame();
    EXPECT_EQ(layer->GetSettings<Bloom>()->intensity.value, 2) << "it is shown again in the pause";
    Time::timeScale = 1;
    Frame();
    EXPECT_TRUE(layer->stencilEffect);
    animation->SetEnabled(false);
    Frame();
    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    clip->SetCurve("", "PostProcessAnimation", "bloomSettings.intensity", {{0, 4}});
    const auto player = animation->gameObject().AddComponent<ClipPlayer>();
    player->defaultClip = clip;
    player->Play();
    // Switched on after the clip has started, so that the first frame must already show the clip's
    // 4 instead of the 2 shown before.
    animation->SetEnabled(true);
    Frame();
    EXPECT_EQ(layer->GetSettings<Bloom>()->intensity.value, 4) << "the clip's value, not one of the last showing";
    PooledCopy::Shelve(animation->gameObject(), nullptr, true);
    animation->gameObject().SetActive(true);
    EXPECT_TRUE(layer->GetEffectEnabled<Bloom>());
    EXPECT_EQ(layer->GetSettings<Bloom>()->intensity.value, 3) << "the last owner's values don't flash up for the next one";
    DestroyNow(animation.Get());
    Frame();
    EXPECT_EQ(layer->GetSettings<Bloom>()->intensity.value, 3);
    EXPECT_FALSE(layer->stencilEffect);
}

TEST_ALONE(LayerTest, TheSmallestRequestedResolutionApplies)
{
    using Level = DynamicResolutionLevel;
    DynamicResolutionManager& resolution = DynamicResolutionManager::Instance();
    // The smallest active request applies: saving power asks for 0.8, and the blur adds the
    // effect's 0.6. The 0.5 is the lower end for the lerp mode and has no say until that mode is
    // on.
    resolution.SetResolution(Level::SavingPower, 0.8f);
    resolution.SetResolution(Level::Effect, 0.6f);
    resolution.SetResolution(Level::Min, 0.5f);
    resolution.EnableDynamicResolutionMode(DynamicResolutionMode::SavingPower, true);
    const auto blur = camera->gameObject().AddComponent<RadialBlurFX>();
    blur->activeFX = true;
    Frame();
    EXPECT_EQ(ScalableBuffers::scaleX, 0.6f);
    EXPECT_EQ(resolution.GetDebugInfo(), "Saving power : 0.8\nDarkWorld : 1\nRadialBlur : 0.6\nLerp : 1\t(0.5, 1)\n");

    const auto portrait = GameObject::Create("portrait");
    const auto lens = portrait->AddComponent<Camera>();
    const auto itsLayer = portrait->AddComponent<PostProcessLayer>();
    Frame();
    lens->SetEnabled(false);
    blur->SetEnabled(false);
    Frame();
    EXPECT_EQ(ScalableBuffers::scaleX, 0.8f) << "the portrait isn't drawn any more";
    lens->SetEnabled(true);
    camera->SetEnabled(false);
    blur->SetEnabled(true);
    Frame();
    EXPECT_EQ(ScalableBuffers::scaleX, 0.6f) << "the portrait is blurred";
    // The blur rests for a frame while the portrait gives up dynamic resolution, then starts
    // again. With the world's camera off, nothing is left for the effect's 0.6 to act on, so
    // saving power's 0.8 stays.
    blur->SetEnabled(false);
    Frame();
    itsLayer->EnableDynamicResolution(false);
    blur->SetEnabled(true);
    Frame();
    EXPECT_EQ(ScalableBuffers::scaleX, 0.8f) << "the portrait keeps its own resolution, and leaves the world its";
    camera->SetEnabled(true);
    Frame();
    DestroyNow(portrait.Get());
    Frame();
    EXPECT_EQ(ScalableBuffers::scaleX, 0.6f) << "the world is still blurred";
    blur->SetEnabled(false);
    Frame();

    const Ref<GameObject> first = GameObject::Create("first"), second = GameObject::Create("second");
    // Locks are held per object, so the release by `second` leaves the one of `first`. Lerp mode
    // at 0.5 asks for 0.75, halfway from 1 to 0.5, but the locked scale stays at 0.8.
    resolution.LockResolution(first, true);
    resolution.LockResolution(second, true);
    resolution.LockResolution(second, false);
    resolution.EnableLerpMode(true, 0.5f);
    EXPECT_EQ(ScalableBuffers::scaleX, 0.8f) << "one still locks it";
    // Destroying the holder has to free its lock, since no call releases it for `first`.
    DestroyNow(first.Get());
    resolution.Enable(true);
    EXPECT_EQ(ScalableBuffers::scaleX, 0.75f);
    // Switching off sets the buffers to full size but keeps the requests, so the computed
    // resolution is still 0.75.
    resolution.Enable(false);
    EXPECT_EQ(ScalableBuffers::scaleX, 1);
    EXPECT_EQ(resolution.CurrentResolution(), 0.75f);
}

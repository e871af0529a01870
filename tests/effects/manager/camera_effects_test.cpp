/*
 * Plays camera looks in a running game and checks the picture they leave. A look starts from a
 * skill effect, from a call of CameraEffectManager or from Lua; its curves run while Play advances
 * time; the post-process layer then blends the volumes into one set of settings, which Shown
 * reads. Where those settings don't tell enough, the tests read shader globals or the draws of one
 * recorded frame. The recurring questions are who owns a look that several callers start, and what
 * is left when an owner stops, is destroyed or loses its view.
 */
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "character/model/model_view.h"
#include "core/engine/pooled_copy.h"
#include "effects/components/scene/battlefield_change.h"
#include "effects/components/scene/lightmap_loader_no_stream.h"
#include "effects/components/scene/random_motion.h"
#include "effects/components/screen/fake_god_ray_drawer.h"
#include "effects/components/screen/particle_effect_animation.h"
#include "effects/components/screen/particle_effect_behaviour.h"
#include "effects/components/screen/particle_effect_model.h"
#include "effects/components/screen/screen_space_rain.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/radial_blur_fx.h"
#include "render/utility/shader_variants_collection_asset.h"
#include "support/effect_game.h"
#include "world/lightmaps/lightmap_utils.h"

using namespace Draxen;
using namespace PostProcessing;

namespace
{

class CameraEffects : public EffectGame
{
protected:
    static CameraEffectManager& looks() { return *AppFacade::cameraEffectManager; }
    static GameObject& camera() { return Manager::CameraManager::worldCamera()->gameObject(); }

    /// As the layer blended it for the last picture.
    template <class T>
    static T& Shown()
    {
        // The object holds the values of the last blended frame, so a change shows up only after a
        // Play.
        return *camera().GetComponent<PostProcessLayer>()->GetSettings<T>();
    }
    // Asking for draws plays a frame, so running effects grow older by FRAME with each call. The
    // records of earlier frames are dropped first.
    static std::vector<DrawRecord> DrawsOfAFrame(const RecordingDevice::Filter& filter)
    {
        RecordingDevice& device = RecordingDevice::Get();
        device.level = RecordingDevice::Level::Values;
        device.Forget();
        Play(FRAME);
        return device.Draws(filter);
    }
};

}

TEST_ALONE(CameraEffects, ASkillDarkensAndBlursThePictureUntilItEnds)
{
    const auto uber = [] { return DrawsOfAFrame({.shader = "Uber Shader"}).at(0).values; };
    Run("effects.play(dz.me.entity, 'eclipse')");
    ASSERT_TRUE(PlayUntil("dz.me.entity:GetAllEffectsByKey('eclipse').Count > 0"));
    Play(0.5);
    const RecordedValues during = uber();
    EXPECT_TRUE(during.Keyword("RADIAL_BLUR"));
    EXPECT_EQ(during.Float("_Strength"), 3);
    EXPECT_EQ(during.Float("_SampleDist"), 0.1f);
    EXPECT_FLOAT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0.8f);
    // The change of model hides the effect, which must take its blur out of the picture at once
    // and not bring it back when the change ends.
    generator->OnChangeModelBegin();
    EXPECT_FALSE(uber().Keyword("RADIAL_BLUR"));
    generator->OnChangeModelEnd();
    EXPECT_FALSE(uber().Keyword("RADIAL_BLUR")) << "an effect that was hidden leaves the picture alone";

    Play(0.6);
    EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0);
    EXPECT_EQ(AppFacade::effectManager->castEffectCount(), 0);

    // An inactive root keeps the effects under it inactive too, so the end of the dark world can't
    // wait for an update of the effect's own. The first round ends it through StopEffectById, the
    // second by destroying its object.
    generator->positionRoot->gameObject().SetActive(false);
    for (const bool isDestroyed : {false, true}) {
        const auto hidden = Start(EffectDescription("meadow/eclipse", Mount::FollowPosition)
                                      .Set(Slot::hasModelScript, 1)
                                      .Set(Slot::casterMainPlayer, 1));
        Play(0.5);
        EXPECT_FLOAT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0.8f);
        isDestroyed ? DestroyNow(&hidden->effectTrans->gameObject()) : generator->StopEffectById(hidden->effectId, true);
        Play(FRAME);
        EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0) << "a hidden skill has ended";
    }
}

TEST_ALONE(CameraEffects, WhomASkillSparesDarkensAgainWhenNoSkillSparesHim)
{
    Run("rawset(_G, 'nell', require('game.actors').Actor('Nell', Vector4(0, 0, -13, 180), 1))");
    ASSERT_TRUE(PlayUntil("nell.entity and nell.entity:GetBone('villager')"));
    const auto target = AppFacade::entityManager->GetEntity(Lua<uint32_t>("nell.entity.id"));
    const auto skin = target->modelView->gameObject().InChildren<Renderer>(true);
    const auto own = me->modelView->gameObject().InChildren<Renderer>(true);
    const auto isDarkened = [&] { return skin->sharedMaterial()->GetFloat("_DarkCharacterCtrl") == 1; };
    ASSERT_TRUE(isDarkened());

    EffectDescription locked("");
    me->RegLockIdAccess(locked.info->shareMem.Get());
    // The skill reads whom it is locked on from slot 1 of this shared memory, and spares him along
    // with its caster.
    locked.Set(Slot(1), target->id);
    const auto model = GameObject::Create("skill")->AddComponent<ParticleEffect::ParticleEffectModel>();
    model->isDarkWorldEnabled = model->forceEnableDarkWorld = true;
    model->PlayEffect(me.Get(), true);
    EXPECT_FALSE(isDarkened());
    // The lock is cleared before the stop, so StopEffect has to remember whom it spared when it
    // began; reading the slot again would leave him bright.
    locked.Set(Slot(1), 0);
    model->StopEffect();
    EXPECT_TRUE(isDarkened());
    EXPECT_EQ(own->sharedMaterial()->GetFloat("_DarkCharacterCtrl"), 0) << "the player is spared as before";
    me->RegLockIdAccess(nullptr);

    const auto next = GameObject::Create("next")->AddComponent<ParticleEffect::ParticleEffectModel>();
    const auto bright = GameObject::Create("bright")->AddComponent<ParticleEffect::ParticleEffectModel>();
    next->isDarkWorldEnabled = next->forceEnableDarkWorld = true;
    // The target now casts these himself and is spared as the caster. model and next darken the
    // world but bright does not, so the end of bright must change nothing, and he stays spared
    // until both others have let him go.
    for (const auto& skill : {model, next, bright}) skill->PlayEffect(target.Get(), true);
    bright->StopEffect();
    EXPECT_FALSE(isDarkened());
    model->StopEffect();
    EXPECT_FALSE(isDarkened()) << "another skill of the same caster still spares him";
    next->darkWorldCurve = {{0, 0.5f}};
    // Playing next again for another caster has to release the old one first, with no StopEffect
    // between.
    next->PlayEffect(me.Get(), true);
    EXPECT_TRUE(isDarkened()) << "it has another caster now";

    Play(FRAME);
    EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0.5f);
    // The component that drives the global from the camera is gone now, so StopEffect must set it
    // back to 0 without it.
    DestroyNow(camera().GetComponent<ParticleEffect::ParticleEffectBehaviour>().Get());
    next->StopEffect();
    EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0) << "the camera went first, as in a change of scene";
}

TEST_ALONE(CameraEffects, TheLastStarterOwnsAnAccompanimentAndAnAnimationWinsOverTheManager)
{
    const auto player = camera().GetComponent<ParticleEffect::ParticleEffectBehaviour>();
    const auto first = GameObject::Create("first"), second = GameObject::Create("second");
    // Both start a blur on the same camera, with strengths 1 and 2. The second takes it over, so
    // the stop from the first is ignored and strength 2 remains.
    player->PlayRadialBlur(first.Get(), {{0, 1}}, {}, 1, 0.2f, 1, nullptr);
    player->PlayRadialBlur(second.Get(), {{0, 2}}, {}, 1, 0.2f, 1, nullptr);
    player->StopRadialBlur(first.Get());
    Play(FRAME);
    EXPECT_EQ(Shown<RadialBlur>().blurStrength.value, 2);
    player->StopRadialBlur(second.Get());

    const auto yaw = [] { return AppFacade::cameraManager->GetCameraView()->targetRotation.EulerAngles().y; };
    const float before = yaw();
    player->StopCameraRotate();
    EXPECT_EQ(yaw(), before) << "nothing was turning";
    // 40 degrees in 2 seconds is 20 a second, so 1.5 seconds give 30. At 2.1 seconds the curve is
    // over and the camera has turned back.
    player->PlayCameraRotate({}, AnimationCurve::Linear(0, 0, 2, 40), {});
    Play(1.5);
    EXPECT_NEAR(Mathx::DeltaAngle(before, yaw()), 30, 2);
    Play(0.6);
    EXPECT_NEAR(Mathx::DeltaAngle(before, yaw()), 0, 0.1f);

    const auto turner = first->AddComponent<ParticleEffect::ParticleEffectModel>();
    const auto next = second->AddComponent<ParticleEffect::ParticleEffectModel>();
    // The models start half a second apart on curves of 40 degrees a second. After the loop turner
    // is 1 second old and next half a second, so the yaw of 20 comes from next alone.
    for (const auto& model : {turner, next}) {
        model->isCameraRotateEnabled = true;
        model->rotateCurveY = AnimationCurve::Linear(0, 0, 1, 40);
        model->PlayEffect();
        Play(0.5);
    }
    turner->StopEffect();
    EXPECT_NEAR(Mathx::DeltaAngle(before, yaw()), 20, 2) << "the next one turns the camera now";
    Play(0.6);
    EXPECT_NEAR(Mathx::DeltaAngle(before, yaw()), 0, 0.1f);
    DestroyNow(next.Get());

    Run("dz.me.entity:RefreshSkillSpecialEffSetting(1) Draxen.AppFacade.cameraManager:SetShakeRatio(1, false)");
    const auto model = second->AddComponent<ParticleEffect::ParticleEffectModel>();
    model->isCameraShakeEnabled = model->isLutBlendToEnabled = true;
    model->YAxisShakeCurve = AnimationCurve::Linear(0, 0.5f, 1, 0.5f);
    model->lutTex = Texture2D::gray();
    model->lutBlendStrength = {{0, 0.6f}};
    model->PlayEffect();
    Play(0.2);
    EXPECT_NEAR(camera().transform().localPosition().y, 0.5f, 0.1f);
    EXPECT_EQ(Shown<Lut>().blend.value, 0.6f);
    model->StopEffect();
    Play(0.1);
    EXPECT_NEAR(camera().transform().localPosition().y, 0, 0.01f);
    EXPECT_FALSE(Shown<Lut>().enabled);

    looks().PlayChromaticAberration(true, 1, 2);
    const auto animation = first->AddComponent<ParticleEffect::ParticleEffectAnimation>();
    // Note records the object as it is now, before waveEnabled and darkWorld are set. Shelve
    // returns to this state, which is why waveEnabled is set once more after it.
    PooledCopy::Note(*first);
    animation->waveEnabled = true;
    animation->darkWorld = 0.25f;
    for (const bool on : {false, true}) player->SetEnabled(on);  // so that it comes after the animation in each frame
    // A dark world of 0 from the player competes with 0.25 from the animation, and the animation
    // wins. It also suppresses the manager's aberration, which comes back when the animation is
    // destroyed.
    player->PlayGlobalDarkWorld(second.Get(), {{0, 0}});
    Play(FRAME);
    EXPECT_TRUE(Shown<Wave>().enabled && !Shown<ChromaticAberration>().enabled && !Shown<RadialBlur>().enabled);
    EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0.25f);
    PooledCopy::Shelve(*first, nullptr, true);
    animation->waveEnabled = true;
    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    clip->SetCurve("", "ParticleEffectAnimation", "waveSettings.progress", {{0, 7}});
    first->AddComponent<ClipPlayer>()->defaultClip = clip;
    // By BeforeLateUpdate the frame's clips have played, so the object wakes too late for its own
    // clip. Showing the wave in this frame would show the old progress, so it has to wait for the
    // next one.
    const int hook = FrameLoop::AddHook(FramePoint::BeforeLateUpdate, 0, [&] { first->SetActive(true); });
    Play(FRAME);
    FrameLoop::RemoveHook(hook);
    EXPECT_FALSE(Shown<Wave>().enabled) << "a timeline shows it when the frame's clips have played";
    Play(FRAME);
    EXPECT_TRUE(Shown<Wave>().enabled);
    EXPECT_EQ(Shown<Wave>().progress, 7) << "its next use begins with its clip, not with the end of the last one";
    DestroyNow(first.Get());
    Play(FRAME);
    EXPECT_TRUE(!Shown<Wave>().enabled && Shown<ChromaticAberration>().enabled);
    EXPECT_EQ(ShaderGlobals::GetVector("_DarkWorldScale").x, 0);
}

TEST_ALONE(CameraEffects, ScriptsSetEachLook)
{
    // Contrast and saturation are built on what the getters return: brightness 0.5, then 0.5 + 0.5
    // = 1, then 1 + 0.5 = 1.5. A getter that doesn't give back what was set would spoil the 1.5
    // checked below.
    Run(R"(
        local looks = Draxen.AppFacade.cameraEffectManager
        looks:SetColorFilter("MEMORIES", Color(0, 0, 0, 0))
        looks:SetBrightness(0.5)
        looks:SetContrast(looks:GetBrightness() + 0.5)
        looks:SetSaturation(looks:GetContrast() + 0.5)
        looks:SetVignette(true, 0.75, 0.5, 0.25)
        looks:SetVignetteColor(Color(1, 0, 0, 1), 2)
        looks:SetSimpleBlindness(true)
        looks:PlayBlindness(dz.me.entity)
        looks:GetScreenCrushData()
        looks:GetWaterWaveData()
        looks:PlayRadialBlurStatic(true, 2, 0.125, 0.5, 0.25, Vector2(0.5, 0.25))
        looks:SetDialogDofParams(dz.me.entity, 6, 4.9, 30)
        looks:SetCameraDOFAutoFocus(true, 3)
        looks:SetCameraDOFDensity(0.5)
        looks:SetHuaweiSRState(true)
        looks.HuaweiSRSharpness = looks.HuaweiSRSharpness + 0.25)");
    looks().SetGlitchEnabled(true);
    looks().SetGlitchIntensity(7);
    Play(FRAME);
    EXPECT_EQ(Shown<Lut>().userLut.value->name, "Memory");
    EXPECT_EQ(Shown<ColorFilter>().saturation.value, 1.5f);
    EXPECT_EQ(Shown<Vignette>().smoothness.value, 0.5f);
    EXPECT_EQ(Shown<Vignette>().color.value, Color::Red);
    EXPECT_TRUE(Shown<Blindness>().useLowVersion.value);
    EXPECT_EQ(Shown<RadialBlur>().sampleDistance.value, 0.125f);
    EXPECT_EQ(Shown<DepthOfField>().autoFocusMode.value, AutoFocusMode::Far);
    EXPECT_EQ(Shown<DepthOfField>().nearFieldDensity.value, 0.5f);
    // The 7 asked for above is limited to 1.
    EXPECT_EQ(Shown<Glitch>().intensity.value, 1);
    EXPECT_TRUE(looks().GetHuaweiSRState());
    EXPECT_FLOAT_EQ(Lua<float>("Draxen.AppFacade.cameraEffectManager.HuaweiSRSharpness"), 0.85f);

    EXPECT_EQ(Lua<int>("Draxen.AppFacade.cameraEffectManager:GetCameraDOFAperture()"), 4);
    looks().SetCameraDOFAperture(2);
    Play(FRAME);
    EXPECT_EQ(Shown<DepthOfField>().aperture.value, 2);
    looks().SetDialogDofParams(nullptr, 1, 1, 1);
    looks().PauseRender(false);
    // A camera that is switched off makes no new picture, so the end of the dialog's focus can be
    // read only after ResumeRender and another frame.
    Play(FRAME);
    EXPECT_FALSE(camera().GetComponent<Camera>()->enabled());
    looks().ResumeRender();
    Play(FRAME);
    EXPECT_FALSE(Shown<DepthOfField>().enabled);

    const std::vector<Ref<PostProcessEffectSettings>> own{New<DepthOfField>(), New<Lut>(), New<ColorFilter>(), New<Glitch>()};
    for (const auto& effect : own) effect->enabled.Override(true);
    // This volume plays the part of a scene with looks of its own. Once the manager asks nothing
    // of an effect, it must leave the scene's setting alone, both in the current view and in the
    // one InitializeView makes. The water is the manager's own look and has to survive the new
    // view.
    PostProcessManager::instance().QuickVolume(PostProcessPriority::GLOBAL, own);
    looks().SetColorFilter("NORMAL", 0, 0);
    looks().SetGlitchEnabled(false);
    looks().SetUnderWater(true);
    for (const char* view : {"used", "new"}) {
        Play(FRAME);
        EXPECT_TRUE(Shown<DepthOfField>().enabled && Shown<Lut>().enabled && Shown<ColorFilter>().enabled &&
                    Shown<Glitch>().enabled)
            << "those of the scene, in a view that is " << view;
        EXPECT_TRUE(Shown<UnderWater>().enabled) << view;
        looks().InitializeView();
    }
}

TEST_ALONE(CameraEffects, StylesCrossFadeAndReturnAfterTheDeathLook)
{
    const ColorFilter& filter = Shown<ColorFilter>();
    looks().SetColorFilter("GRAY", 0, 0);
    // A change of style takes the given time twice: GRAY fades out for 1 second, then CLASSIC
    // fades in for 1. At 0.5 seconds half of GRAY is left, and at 1.3 CLASSIC has reached 0.3.
    looks().SetColorFilter("CLASSIC", 1, 0);
    Play(0.5);
    EXPECT_EQ(filter.filterMode.value, ColorFilterMode::GRAY);
    EXPECT_NEAR(filter.strength, 0.5f, 0.05f);
    Play(0.8);
    EXPECT_EQ(filter.filterMode.value, ColorFilterMode::CLASSIC);
    EXPECT_NEAR(filter.strength, 0.3f, 0.08f);

    // The death look borrows the filter, grows over 1 second, and hands it back to CLASSIC when it
    // ends.
    looks().SetPlayerDeadMode(true);
    Play(0.5);
    EXPECT_EQ(filter.filterMode.value, ColorFilterMode::NORMAL);
    EXPECT_NEAR(filter.color.value.a, 0.5f, 0.05f);
    looks().SetPlayerDeadMode(false);
    Play(FRAME);
    EXPECT_EQ(filter.filterMode.value, ColorFilterMode::CLASSIC);
    looks().SetColorFilter("NORMAL", 0.2f, 0);
    Play(0.3);
    EXPECT_FALSE(filter.enabled);
    looks().SetPlayerDeadMode(true);
    // The styles change underneath the death look. NORMAL comes last and its 0.2 seconds are over,
    // so no filter is left to return to.
    for (const char* style : {"GRAY", "NORMAL"}) {
        looks().SetColorFilter(style, 0.2f, 0);
        Play(0.3);
        EXPECT_TRUE(filter.enabled && filter.strength == 1) << "the death look stays while styles change";
    }
    looks().SetPlayerDeadMode(false);
    Play(FRAME);
    EXPECT_FALSE(filter.enabled) << "a style that has ended meanwhile doesn't return";

    looks().PlayColorFilterMaskAnim("CLASSIC", 0, 1, 2);
    looks().ColorBlendTo(Texture2D::gray().Get(), 0);
    Play(0.5);
    // A quarter of the 2 seconds has passed, which takes the mask from 1 down to 0.75.
    EXPECT_NEAR(filter.mask, 0.75f, 0.03f);
    EXPECT_TRUE(Shown<Lut>().enabled);
    looks().SetStencilPost(false, "");
    Play(FRAME);
    EXPECT_FALSE(filter.enabled || Shown<Lut>().enabled);

    // EnableColorFilter cuts across a fade that starts from GRAY. What counts afterwards is the
    // style the fade was heading for: CLASSIC shows, while NORMAL leaves the filter off once the
    // photograph is over.
    for (const char* next : {"NORMAL", "CLASSIC"}) {
        looks().SetColorFilter("GRAY", 0, 0);
        looks().SetColorFilter(next, 1, 0);
        looks().EnableColorFilter(true);  // a photograph in the middle of the fade
        Play(1.2);
        EXPECT_EQ(filter.filterMode.value == ColorFilterMode::CLASSIC, next == std::string("CLASSIC"));
        looks().EnableColorFilter(false);
        Play(FRAME);
        EXPECT_EQ(filter.enabled, next == std::string("CLASSIC"));
    }
    looks().SetStencilPost(true, "GRAY");
    looks().SetStencilPost(false, "");
    Play(FRAME);
    EXPECT_FALSE(filter.enabled);

    looks().SetColorFilter("GRAY", 0, 0);
    looks().SetPlayerDeadMode(true);
    // Ending the death look would bring back the style from before it. Neither a restart nor a new
    // view may keep that style, so GRAY must stay away in both cases.
    looks().Destroy();
    looks().InitializeView();
    looks().SetPlayerDeadMode(false);
    Play(FRAME);
    EXPECT_FALSE(filter.enabled) << "a restart forgets the style";

    looks().SetColorFilter("GRAY", 0, 0);
    looks().InitializeView();
    looks().SetPlayerDeadMode(true);
    looks().SetPlayerDeadMode(false);
    Play(FRAME);
    EXPECT_FALSE(filter.enabled) << "and so does the next scene's view";
}

TEST_ALONE(CameraEffects, OverlaysEndByThemselvesAndANewViewLeavesNoVolume)
{
    std::vector<Ref<PostProcessVolume>> before, after;
    // The true takes in inactive volumes as well, so one that was merely switched off would be
    // counted too.
    FindAll(before, true);
    looks().InitializeView();
    Play(FRAME);
    FindAll(after, true);
    EXPECT_EQ(after.size(), before.size());

    looks().PlayWaterWaveLoop();
    looks().PlayScreenCrushLoop();
    looks().PlayBlindness(me.Get());
    looks().SetCameraDof({.enabled = true, .aperture = 0.5f, .distance = 7});
    Play(1);
    // Half of the sweep takes 1 second, so at 2.3 seconds it is past its end and the wave must be
    // gone.
    EXPECT_NEAR(Shown<Wave>().progress, 0.5f, 0.05f);
    EXPECT_GT(Shown<Blindness>().maskScale.value, 0);
    EXPECT_EQ(Shown<DepthOfField>().aperture.value, 1);
    EXPECT_EQ(Shown<DepthOfField>().nearFieldDensity.value, 0.5f);
    EXPECT_TRUE(camera().transform().parent()->gameObject().InChildren<MeshRenderer>()) << "the crack has its picture";
    looks().StopBlindness(me.Get());
    looks().SetCameraDOFTapFocus(true, {960, 100});
    looks().SetUnderWater(true);
    Play(1.3);
    EXPECT_FALSE(Shown<Wave>().enabled || Shown<Blindness>().enabled);
    // Here the search includes inactive objects, so the crack has to be destroyed and not just
    // hidden.
    EXPECT_FALSE(camera().transform().parent()->gameObject().InChildren<MeshRenderer>(true));
    EXPECT_LT(Shown<DepthOfField>().focusDistance.value, 20) << "the ground";

    // A long frame carries the sweep beyond its end, and short ones must bring it back.
    looks().PlayChromaticAberration(true, 5, 1);
    FrameLoop::Step(0.3f);
    for (int i = 0; i < 20; ++i) FrameLoop::Step(0.01f);
    EXPECT_LT(Shown<ChromaticAberration>().progress.value, 0.9f);
}

TEST_ALONE(CameraEffects, AStaticBlurExcludesATimedOne)
{
    const auto clip = New<AnimationClip>();
    clip->SetCurve("", "RadialBlurFX", "blurStrength", AnimationCurve::Linear(0, 0, 1, 1));
    camera().GetComponent<ClipPlayer>()->AddClip(clip.Get(), "dash");
    looks().InitializeView();
    const auto blur = camera().GetComponent<RadialBlurFX>();
    // At speed 2 the clip of 1 second lasts 0.5, so the blur is on at 0.4 and off at 0.6.
    looks().PlayRadialBlur("dash", 2);
    Play(0.4);
    EXPECT_TRUE(blur->enabled());
    Play(0.2);
    EXPECT_FALSE(blur->enabled());

    looks().PlayRadialBlur("dash", 2);
    looks().PlayRadialBlurLoop("dash");
    Play(0.6);
    EXPECT_TRUE(blur->enabled()) << "the end of the timed one leaves the loop alone";
    looks().KillRadialBlurLoop();

    looks().PlayRadialBlur("dash", 2);
    // The static blur begins while a timed one runs, and another is requested after it. Neither
    // may end it, so the component is still on a second later.
    looks().PlayRadialBlurStatic(true, 4, {0.5f, 0.5f});
    looks().PlayRadialBlur("dash", 2);
    Play(1);
    EXPECT_TRUE(blur->enabled());
    AppFacade::cameraManager->shakeLimitFovAndBlur = true;
    looks().PlayRadialBlurStatic(false, 0, 0, 0, 0, {});
    EXPECT_FALSE(blur->enabled()) << "the limit refuses only what begins";
    AppFacade::cameraManager->shakeLimitFovAndBlur = false;
    looks().PlayRadialBlurStatic(true, 4, {0.5f, 0.5f});
    looks().InitializeView();
    looks().PlayRadialBlur("dash", 2);
    EXPECT_TRUE(blur->enabled()) << "a new view has no static blur";
    const auto player = camera().GetComponent<ClipPlayer>();
    looks().LoadCameraClip("Character/10004/ani/10004_idle.FBX", "10004_idle");
    EXPECT_TRUE(player->State("10004_idle"));
    looks().RemoveCameraClip("10004_idle");
    EXPECT_FALSE(player->State("10004_idle"));
    looks().SetRadialBlurAvailable(false);
    looks().PlayRadialBlurLoop("dash");
    EXPECT_FALSE(blur->enabled());
}

TEST_ALONE(CameraEffects, OnlyTheFirstRainDrawsAndShaftsComeLast)
{
    const auto first = GameObject::Create("rain")->AddComponent<ScreenSpaceRain>();
    const auto values = first->gameObject().AddComponent<ScreenSpaceRainAnim>();
    const auto second = GameObject::Create("more rain")->AddComponent<ScreenSpaceRain>();
    // Being enabled again must not let the second rain take over while the first is alive. The
    // Range of 0.4 comes from the first's own animation, so finding it in the last draw tells
    // whose rain was drawn.
    second->SetEnabled(false);
    second->SetEnabled(true);
    values->Range = 0.4f;
    const auto draws = DrawsOfAFrame({.buffer = "Screen Space Rain"});
    ASSERT_EQ(draws.size(), 6u) << "three levels down, two up, and the rain";
    EXPECT_EQ(draws.back().values.Vector("_RainMaskParams").z, 0.4f);
    const Ref<Material> made = first->screenSpaceRainMaterial();
    DestroyNow(&first->gameObject());
    EXPECT_TRUE(DrawsOfAFrame({.buffer = "Screen Space Rain"}).empty());
    EXPECT_FALSE(made);

    const auto shafts = GameObject::CreatePrimitive(Primitive::Quad);
    shafts->GetComponent<Renderer>()->SetSharedMaterial(second->screenSpaceRainMaterial().Get());
    shafts->AddComponent<FakeGodRayDrawer>();
    // A single record means that the quad is left out of the ordinary pass and drawn once, after
    // the image effects.
    const auto rays = DrawsOfAFrame({.renderer = shafts->GetComponent<Renderer>().Get()});
    ASSERT_EQ(rays.size(), 1u);
    EXPECT_EQ(rays[0].stage, CameraEvent::AfterImageEffects);
    shafts->SetActive(false);
    EXPECT_TRUE(DrawsOfAFrame({.renderer = shafts->GetComponent<Renderer>().Get()}).empty());
}

TEST_ALONE(CameraEffects, SceneryLoadsItsAssetsAndGivesThemBack)
{
    const auto prop = GameObject::CreatePrimitive(Primitive::Cube), light = GameObject::Create("light");
    // The object stays inactive while its loader is filled in, so activation finds the lightmap,
    // the renderer and its parameters ready.
    light->SetActive(false);
    const auto loader = light->AddComponent<Utility::LightmapLoaderNoStream>();
    loader->lightmaps = {"Level/valley/valley/Daytime/Lightmap-0_comp_light.png"};
    loader->renderers = {prop->GetComponent<Renderer>()};
    loader->parameters.resize(1);
    // The warm-up loads ahead of time. That is why the index can be checked right after SetActive,
    // with no frame in between.
    loader->StartWarmUpLightmaps(loader->lightmapMode());
    Play(0.5);
    light->SetActive(true);
    const int index = loader->renderers[0]->lightmapIndex;
    EXPECT_TRUE(LightmapUtils::GetLightMapData(index));
    light->SetActive(false);
    EXPECT_EQ(loader->renderers[0]->lightmapIndex, -1);
    loader->EndWarmUpLightmaps();

    const auto dolphin = GameObject::Create("dolphin");
    dolphin->SetActive(false);
    const auto animator = dolphin->AddComponent<Animator>();
    // The path has to be set before the object is activated, since activation is what loads the
    // controller.
    dolphin->AddComponent<RandomDolphin>()->dolphinAni = "Character/10004/ani/10004_simple.controller";
    dolphin->SetActive(true);
    EXPECT_TRUE(animator->controller());
    DestroyNow(dolphin.Get());
}

TEST_ALONE(CameraEffects, TheBattlefieldChangesBehindAFullColour)
{
    Scenes::SetActive(*Scenes::Create("battlefield"));
    const auto ground = GameObject::CreatePrimitive(Primitive::Plane), fence = GameObject::CreatePrimitive(Primitive::Cube);
    ground->tag = "MainField";
    fence->tag = "Fence";
    Run("BattlefieldChange.ChangeBattlefield(nil, nil, nil, nil, Color(1, 0, 0, 1), true)");
    // This starts when the first change, which has no material, has just begun. At 1.3 seconds
    // only the colour and the hidden interface show; by 2.8 the field has changed behind them and
    // both are undone.
    Run("BattlefieldChange.ChangeBattlefield('effect/materials/glow.mat', 'Fence', nil, nil, Color(1, 0, 0, 1), false)");
    Play(1.3);
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isHidden()"));
    EXPECT_EQ(Shown<ColorFilter>().filterSpecularColor.value, Color::Red);
    EXPECT_TRUE(fence->GetComponent<Renderer>()->enabled());
    Play(1.5);
    EXPECT_FALSE(fence->GetComponent<Renderer>()->enabled());
    EXPECT_EQ(ground->GetComponent<Renderer>()->sharedMaterial()->name, "glow");
    EXPECT_FALSE(Shown<ColorFilter>().enabled);
    EXPECT_FALSE(Lua<bool>("dz.global.ui:isHidden()"));
    BattlefieldChange::StopChangeBattlefield();
    const Ref<Material> shown = ground->GetComponent<Renderer>()->sharedMaterial();
    EXPECT_EQ(shown->name, "glow") << "the change is over, the field stays";
    Scenes::Unload(*ground->scene());
    EXPECT_FALSE(shown);

    // The wrapper runs once: it calls the real restore, puts it back in place and then starts a
    // second change from inside the end of the first. StopChangeBattlefield must find that second
    // change, although the first was still finishing when it began.
    Run(R"(
        local ui, restore = dz.global.ui, dz.global.ui.restoreAllUIByUid
        local function change() BattlefieldChange.ChangeBattlefield(nil, nil, nil, nil, Color(0, 1, 0, 1), false) end
        function ui.restoreAllUIByUid(...) restore(...) ui.restoreAllUIByUid = restore change() end
        change())");
    Play(3);
    BattlefieldChange::StopChangeBattlefield();
    // A copy, not a reference, because the shown settings could go on changing under a reference.
    const Color stopped = Shown<ColorFilter>().filterSpecularColor;
    Play(0.2);
    EXPECT_EQ(Shown<ColorFilter>().filterSpecularColor.value, stopped) << "also one that began as the last one ended";
}

TEST_ALONE(CameraEffects, ShadersWarmUpInBatchesAndGoOnWhereTheyStopped)
{
    const auto asset = New<Utility::ShaderVariantsCollectionAsset>();
    // The second shader doesn't exist and has one variant. Skipping it makes the final count 11,
    // not 12.
    asset->shaders = {{"Effect/ParticleAddHDR", {}}, {"No/Such Shader", {{}}}};
    for (int i = 0; i < 11; ++i) asset->shaders[0].variants.push_back({0, {std::to_string(i)}, 99});
    const int before = ShaderVariantCollection::warmedUp;
    EXPECT_THROW(asset->SyncWarmUpWithPergressIndex(1, -1), std::out_of_range);
    EXPECT_EQ(asset->SyncWarmUpWithPergressIndex(0, 0), 0);
    // The return value is the index to pass to the next call. The three calls go from 0 to 5, 5 to
    // 6 and 6 to 10, the last of the 11 variants, and the total at the end shows that the seams
    // aren't counted twice.
    EXPECT_EQ(asset->SyncWarmUpWithPergressIndex(0.05f, 0), 5);
    EXPECT_FALSE(asset->warmedUpDone);
    // With a limit of 0 a call still has to get one variant further, or a loader that repeats it
    // would not finish.
    asset->patchWarmLevelLimit = 0;
    EXPECT_EQ(asset->SyncWarmUpWithPergressIndex(0.05f, 5), 6) << "one at least";
    asset->patchWarmLevelLimit = 500;
    EXPECT_EQ(asset->SyncWarmUpWithPergressIndex(0.05f, 6), 10) << "all";
    EXPECT_TRUE(asset->warmedUpDone);
    EXPECT_EQ(ShaderVariantCollection::warmedUp - before, 11);

    std::vector<float> progress;
    AppFacade::coroutineManager->BeginCoroutine(Utility::ShaderVariantsCollectionAsset::WarmUp(
        "Shader/Assets/DZShaderCollection.asset", [&](bool, float done) { progress.push_back(done); }));
    Play(0.2);
    EXPECT_EQ(progress, (std::vector<float>{0.5f, 1, 1}));
}

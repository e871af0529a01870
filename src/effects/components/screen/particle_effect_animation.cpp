/*
 * Carries animated fields of a component into a post-processing volume of its own. Update creates
 * the volume on first use and switches it on; LateUpdate copies the settings, by which time the
 * frame's animation has written them. Disabling only switches the volume off, so it can be used
 * again, and OnDestroy removes it. Apart from the volume, the component drives a global dark-world
 * value, which has to be put back to 1 when it is done.
 */
#include "effects/components/screen/particle_effect_animation.h"

#include "app/app_facade.h"
#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/effects/masking_effects.h"
#include "render/postprocess/effects/sun_shafts.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/runtime_utilities.h"
#include "render/quality/quality_manager.h"

namespace Draxen::ParticleEffect
{

using namespace PostProcessing;
using Game::ShaderView;

// Copies a model into the volume's settings of the given type and returns them for further
// overrides. The result of GetSettings is used unchecked, so every type passed here must be in the
// list that Update gives to QuickVolume. The settings stay active even with `enabled` false, which
// makes the volume override the effect with off rather than leave it to others.
template <class Settings, class Model>
static Settings& Apply(PostProcessVolume& volume, const Model& model, bool enabled)
{
    Settings& settings = *volume.profile()->GetSettings<Settings>();
    settings.active = true;
    settings.OverrideWithAnimation(model);
    settings.enabled.Override(enabled);
    return settings;
}

void ParticleEffectAnimation::Update()
{
    // Made once and kept. An effect that never gets an Update creates no volume.
    if (!ppv) {
        ppv = PostProcessManager::instance().QuickVolume(
            PostProcessPriority::PARTICLE_EFFECT,
            {New<DepthOfField>(), New<Lut>(), New<Wave>(), New<ChromaticAberration>(), New<Outline>(), New<RadialBlur>(),
             New<Bloom>(), New<SunShafts>(), New<DissolveConvert>(), New<ColorFilter>()});
    }
    ppv->SetEnabled(true);
}

void ParticleEffectAnimation::LateUpdate()
{
    // Runs once for each value of the game time: after a run at 12.5, another call at 12.5 returns
    // and one at 12.52 goes on. While the game time stands still, nothing is copied.
    if (!ppv || !ppv->enabled() || Time::time <= nextUpdateTime) return;
    Apply<DepthOfField>(*ppv, depthOfFieldSettings, depthOfFieldEnabled);
    Apply<Outline>(*ppv, outlineSettings, outlineEnabled);
    Apply<Wave>(*ppv, waveSettings, waveEnabled);
    Apply<RadialBlur>(*ppv, radialBlurSettings, radialBlurEnabled);
    // The reference is kept because the two offsets are overridden separately, after the shared
    // part.
    auto& aberration = Apply<ChromaticAberration>(*ppv, chromaticAberrationSettings, chromaticAbberationEnabled);
    aberration.offsetR.Override(chromaticAberrationSettings.offsetR);
    aberration.offsetG.Override(chromaticAberrationSettings.offsetG);
    Apply<Lut>(*ppv, lutSettings, userLutEnabled);
    Apply<Bloom>(*ppv, bloomSettings, bloomSettings.enabled).active = bloomSettings.enabled;  // the weather's goes on
    // As with the bloom, `active` follows the switch, so when it is off this volume has no say in
    // the sun shafts.
    Apply<SunShafts>(*ppv, sunShaftsSettings, sunShaftsSettings.enabled).active = sunShaftsSettings.enabled;
    ApplyDissolveConvert();
    Apply<ColorFilter>(*ppv, colorFilterSettings, colorFilterSettings.enabled);
    // `darkens` remembers the last run, so that one more value is sent after the darkness ends.
    // With `darkWorld` going 0.3, 0, 0 this sends 0.7, then 1 to restore the light, then nothing.
    const bool darkened = std::exchange(darkens, darkWorld > 0);
    if (darkens || darkened) ShaderView::ChangeGlobalDarkWorldValue(1 - darkWorld, ShaderView::SKILL);
    nextUpdateTime = Time::time;
}

void ParticleEffectAnimation::ApplyDissolveConvert()
{
    // Without a quality manager the flag keeps its last value.
    if (AppFacade::qualityManager)
        dissolveConvertDepthOn = AppFacade::qualityManager->settings().postProcess.dissolveConvertDepthOn;
    const Models::DissolveConvertModel& model = dissolveConvertSettings;
    // Read anew on each run, so the dissolve follows this object through the world.
    const Vector3 position = transform().position();
    DissolveConvert& settings = Apply<DissolveConvert>(*ppv, model, model.enabled);
    settings.maskUV.Override(model.maskUV);
    settings.edgeColor.Override(model.edgeColor);
    settings.masklength.Override(model.masklength);
    // The names differ between the two sides: `maskledge` feeds `maskedge`, and `edgeNoiseTex`
    // below feeds `maskNoise`.
    settings.maskedge.Override(model.maskledge);
    settings.maskedgeStrength.Override(model.maskedgeStrength);
    settings.maskNoise.Override(model.edgeNoiseTex);
    settings.position.Override({position.x, position.y, position.z, 1});
    settings.depthOn.Override(dissolveConvertDepthOn ? 1 : 0);
}

void ParticleEffectAnimation::OnDisable()
{
    if (ppv) ppv->SetEnabled(false);
    // LateUpdate no longer runs to restore the light, so it is done here, whether or not this
    // component had darkened the world.
    ShaderView::ChangeGlobalDarkWorldValue(1, ShaderView::SKILL);
}

void ParticleEffectAnimation::OnDestroy()
{
    // The volume was made for this component alone, so its profile and its object are destroyed
    // along with it.
    RuntimeUtilities::DestroyVolume(ppv, true, true);
}

void ParticleEffectAnimation::Describe(TypeBuilder<ParticleEffectAnimation>& t)
{
    using T = ParticleEffectAnimation;
    t.Name("Draxen.ParticleEffect.ParticleEffectAnimation").Base<Component>();
    t.Saved("depthOfFieldEnabled", &T::depthOfFieldEnabled);
    t.Saved("depthOfFieldSettings", &T::depthOfFieldSettings);
    t.Saved("outlineEnabled", &T::outlineEnabled);
    t.Saved("outlineSettings", &T::outlineSettings);
    t.Saved("waveEnabled", &T::waveEnabled);
    t.Saved("waveSettings", &T::waveSettings);
    t.Saved("radialBlurEnabled", &T::radialBlurEnabled);
    t.Saved("radialBlurSettings", &T::radialBlurSettings);
    t.Saved("chromaticAbberationEnabled", &T::chromaticAbberationEnabled);
    t.Saved("chromaticAberrationSettings", &T::chromaticAberrationSettings);
    t.Saved("userLutEnabled", &T::userLutEnabled);
    t.Saved("lutSettings", &T::lutSettings);
    t.Saved("stencilEnabled", &T::stencilEnabled);
    t.Saved("stencilSettings", &T::stencilSettings);
    t.Saved("bloomSettings", &T::bloomSettings);
    t.Saved("sunShaftsSettings", &T::sunShaftsSettings);
    t.Saved("dissolveConvertSettings", &T::dissolveConvertSettings);
    t.Saved("colorFilterSettings", &T::colorFilterSettings);
    t.Saved("darkWorld", &T::darkWorld);
    // -1 lies below any game time, so the next LateUpdate copies the settings even if the clock
    // has not moved since the last run.
    t.Method<Access::None>("OnShelved", [](T& a) { a.nextUpdateTime = -1; });
}

static const Registered<ParticleEffectAnimation> registered;

}

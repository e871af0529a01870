/*
 * Copies animated records into the settings of a volume of its own and into a stencil. `Update`
 * makes both at the first use and shows the volume, `LateUpdate` copies the values once the clips
 * have written them, `OnDisable` switches both off, and `OnDestroy` destroys them. The stencil is
 * handled beside the volume because it isn't one of the volume's settings.
 */
#include "render/postprocess/post_process_animation.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/postprocess/effects/all_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PostProcessing
{

// `active` decides whether a layer blends the settings at all, whereas the model's own `enabled`
// is one of the values. An active record with `enabled` off can thus hold an effect off, where an
// inactive one has no say. `Stencil` fits this template because it has the same two members.
template <class T, class Model>
static void Apply(const Ref<T>& settings, bool active, const Model& model)
{
    settings->active = active;
    settings->OverrideWithAnimation(model);
}

void PostProcessAnimation::Update()
{
    if (!stencil) stencil = New<Stencil>();
    if (!ppv) {
        // Holds one settings object for each effect that `LateUpdate` looks up in the profile. An
        // effect added there has to be added here too, or `Apply` has no object to write to.
        ppv = PostProcessManager::instance().QuickVolume(
            PostProcessPriority::ANIMATION, {New<DepthOfField>(), New<Lut>(), New<Wave>(), New<ChromaticAberration>(),
                                             New<Outline>(), New<RadialBlur>(), New<Bloom>(), New<SunShafts>()});
    }
    // `OnDisable` hides the volume, so it has to be shown again after the component is enabled
    // anew.
    ppv->SetEnabled(true);
}

void PostProcessAnimation::LateUpdate()
{
    // Holds the time of the last copy, so a second call at the same time, as while time stands
    // still, does nothing. The start value of -1 lets time 0 through.
    if (!ppv || !ppv->enabled() || Time::time <= nextUpdateTime) return;
    const PostProcessProfile& profile = *ppv->profile();
    Apply(profile.GetSettings<DepthOfField>(), depthOfFieldActive, depthOfFieldSettings);
    Apply(profile.GetSettings<Outline>(), outlineActive, outlineSettings);
    Apply(profile.GetSettings<Wave>(), waveActive, waveSettings);
    Apply(profile.GetSettings<RadialBlur>(), radialBlurActive, radialBlurSettings);
    Apply(profile.GetSettings<ChromaticAberration>(), chromaticAbberationActive, chromaticAberrationSettings);
    Apply(profile.GetSettings<Lut>(), userLutActive, lutSettings);
    Apply(stencil, stencilActive, stencilSettings);
    Apply(profile.GetSettings<Bloom>(), bloomActive, bloomSettings);
    Apply(profile.GetSettings<SunShafts>(), sunShaftsActive, sunShaftsSettings);
    nextUpdateTime = Time::time;
}

void PostProcessAnimation::OnDisable()
{
    if (ppv) ppv->SetEnabled(false);
    if (stencil) stencil->SwitchOff();
}

void PostProcessAnimation::OnDestroy()
{
    RuntimeUtilities::DestroyVolume(ppv, true, true);
    DestroyLater(stencil.Get());
}

void PostProcessAnimation::Describe(TypeBuilder<PostProcessAnimation>& t)
{
    using T = PostProcessAnimation;
    t.Name("Host.PostProcessing.PostProcessAnimation").Base<Component>();
    t.Saved("depthOfFieldActive", &T::depthOfFieldActive);
    t.Saved("depthOfFieldSettings", &T::depthOfFieldSettings);
    t.Saved("outlineActive", &T::outlineActive);
    t.Saved("outlineSettings", &T::outlineSettings);
    t.Saved("waveActive", &T::waveActive);
    t.Saved("waveSettings", &T::waveSettings);
    t.Saved("radialBlurActive", &T::radialBlurActive);
    t.Saved("radialBlurSettings", &T::radialBlurSettings);
    t.Saved("chromaticAbberationActive", &T::chromaticAbberationActive);
    t.Saved("chromaticAberrationSettings", &T::chromaticAberrationSettings);
    t.Saved("userLutActive", &T::userLutActive);
    t.Saved("lutSettings", &T::lutSettings);
    t.Saved("stencilActive", &T::stencilActive);
    t.Saved("stencilSettings", &T::stencilSettings);
    t.Saved("bloomActive", &T::bloomActive);
    t.Saved("bloomSettings", &T::bloomSettings);
    t.Saved("sunShaftsActive", &T::sunShaftsActive);
    t.Saved("sunShaftsSettings", &T::sunShaftsSettings);
    // Forgets the time of the last copy, so that the next `LateUpdate` isn't held back by it.
    t.Method<Access::None>("OnShelved", [](T& a) { a.nextUpdateTime = -1; });
}

static const Registered<PostProcessAnimation> registered;

}

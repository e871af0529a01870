#include "render/postprocess/post_process_animation.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/postprocess/effects/all_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PostProcessing
{

template <class T, class Model>
static void Apply(const Ref<T>& settings, bool active, const Model& model)
{
    settings->active = active;
    settings->OverrideWithAnimation(model);
}

void PostProcessAnimation::OnEnable()
{
    if (!stencil) stencil = New<Stencil>();
    if (!ppv) {
        ppv = PostProcessManager::instance().QuickVolume(
            PostProcessPriority::ANIMATION, {New<DepthOfField>(), New<Lut>(), New<Wave>(), New<ChromaticAberration>(),
                                             New<Outline>(), New<RadialBlur>(), New<Bloom>(), New<SunShafts>()});
        // Until the first copy they would switch off what the volumes below ask for.
        for (const Ref<PostProcessEffectSettings>& effect : ppv->profile()->settings) effect->active = false;
    }
    ppv->SetEnabled(true);
}

void PostProcessAnimation::Update()
{
    if (!ppv || Time::time <= nextUpdateTime) return;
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
    @SAVED T depthOfFieldActive depthOfFieldSettings outlineActive outlineSettings waveActive waveSettings radialBlurActive radialBlurSettings chromaticAbberationActive chromaticAberrationSettings userLutActive lutSettings stencilActive stencilSettings bloomActive bloomSettings sunShaftsActive sunShaftsSettings
}

static const Registered<PostProcessAnimation> registered;

}

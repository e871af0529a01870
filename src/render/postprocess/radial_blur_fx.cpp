/*
 * Turns the fields of a component into overrides on a radial blur that lives in a volume of its
 * own. The volume is made at the first enabling and kept through later disabling, which only
 * switches the effect off. Each update copies the fields into the settings while activeFX is on.
 */
#include "render/postprocess/radial_blur_fx.h"

#include "host/object/describe.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PostProcessing
{

void RadialBlurFX::OnEnable()
{
    // Enabled again, the component reuses its volume; the effect stays off until the next update.
    if (radialBlurVolume) return;
    radialBlurVolume = PostProcessManager::instance().QuickVolume(PostProcessPriority::CAMERA_EFFECT);
    radialBlurSettings = radialBlurVolume->profile()->GetOrAddSettings<RadialBlur>();
    radialBlurSettings->active = false;  // new settings are on, and a picture may come before the first update
}

void RadialBlurFX::Update()
{
    if (!radialBlurSettings) return;
    // Written at every update, so a clip can switch the effect by animating activeFX alone. While
    // it is off, the other values are not copied.
    radialBlurSettings->active = activeFX;
    if (activeFX)
        radialBlurSettings->OverrideWithAnimation({true, blurStrength, sampleDistance, ColorImpact, radiusMask, movingCenter});
}

void RadialBlurFX::OnDisable()
{
    if (radialBlurSettings) radialBlurSettings->active = false;
}

void RadialBlurFX::OnDestroy()
{
    // The volume sits on a separate object that outlives scenes, so it has to be destroyed here
    // with its profile and object. It is null if the component was never enabled, which
    // DestroyVolume accepts.
    RuntimeUtilities::DestroyVolume(radialBlurVolume, true, true);
}

void RadialBlurFX::Describe(TypeBuilder<RadialBlurFX>& t)
{
    t.Name("Host.PostProcessing.RadialBlurFX").Base<Component>();
    t.Saved("activeFX", &RadialBlurFX::activeFX);
    t.Saved("blurStrength", &RadialBlurFX::blurStrength);
    t.Saved("sampleDistance", &RadialBlurFX::sampleDistance);
    t.Saved("ColorImpact", &RadialBlurFX::ColorImpact);
    t.Saved("radiusMask", &RadialBlurFX::radiusMask);
    t.Saved("movingCenter", &RadialBlurFX::movingCenter);
}

static const Registered<RadialBlurFX> registered;

}

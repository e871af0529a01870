#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// Rays from the sun while it is in the picture.
class SunShafts : public PostProcessEffectSettings
{
public:
    IntParameter radialBlurIterations{2};  // kept in profiles: there are always two
    ColorParameter sunColor{{0.97f, 0.95f, 0.78f, 1}};
    ColorParameter sunThreshold{Color::White};  // what is brighter casts rays
    FloatParameter sunShaftBlurRadius{7.5f};
    FloatParameter sunShaftIntensity{0.9f};
    FloatParameter maxRadius{0.15f};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;
    void OverrideWithAnimation(const PostProcessAnimationAdapter::SunShaftsModel& model);

    static void Describe(TypeBuilder<SunShafts>& t);
};

}

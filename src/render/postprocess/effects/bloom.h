#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// Lets bright parts glow, with a threshold of its own for the distance.
class Bloom : public PostProcessEffectSettings
{
public:
    FloatParameter intensity{0.5f};
    FloatParameter threshold{1.1f}, thresholdFar{1.1f};  // in gamma space
    FloatParameter startMultiBloom{100};                 // the distance at which the far threshold begins
    FloatParameter thresholdFarScale{10};
    FloatParameter softKnee{0.5f};  // 0 is a hard threshold, 1 a soft one
    FloatParameter radius{4};       // 1 to 7, whatever the resolution
    BoolParameter antiFlicker{false};
    FloatParameter hackBrightness{1}, hackRadius{1};
    FloatParameter autoExposureIntensity{0};

    float thresholdLinear() const;
    void SetThresholdLinear(float value);
    float thresholdLinearFar() const;
    void SetThresholdLinearFar(float value);

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;
    void OverrideWithAnimation(const PostProcessAnimationAdapter::BloomModel& model);

    static void Describe(TypeBuilder<Bloom>& t);
};

/// A second bloom, with a fixed pyramid and a composite of its own.
class SOGBloom : public PostProcessEffectSettings
{
public:
    ColorParameter bloomThreshold{{0.8f, 0.8f, 0.8f, 1}};
    FloatParameter bloomDownsampleScale{2}, bloomUpsampleScaleLower{2}, bloomUpsampleScaleUpper{2};
    FloatParameter bloomIntensity{1.2f};

    static void Describe(TypeBuilder<SOGBloom>& t);
};

}

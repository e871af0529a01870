#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

enum class AmbientOcclusionSampleCount : int { Lowest = 3, Low = 6, Medium = 10, High = 16 };
using SampleCountParameter = ParameterOverride<AmbientOcclusionSampleCount>;

/// Darkens corners by the distances between nearby pixels.
class AmbientOcclusion : public PostProcessEffectSettings
{
public:
    FloatParameter intensity{1};
    FloatParameter radius{0.3f};
    SampleCountParameter sampleCount{AmbientOcclusionSampleCount::Medium};
    BoolParameter downsampling{true};
    BoolParameter forceForwardCompatibility{false}, ambientOnly{false}, highPrecision{false};  // kept in profiles, not applied

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override { return enabled && intensity > 0; }

    static void Describe(TypeBuilder<AmbientOcclusion>& t);
};

/// Occlusion by the horizon in two directions, drawn onto the picture in place.
class GTAO : public PostProcessEffectSettings
{
public:
    FloatParameter intensity{0.6f};
    FloatParameter radius{1.5f};  // metres
    FloatParameter powerExponent{1.8f};
    FloatParameter bias{0.05f};
    FloatParameter thickness{0.5f};
    FloatParameter maxDistance{100}, distanceFalloff{80};  // it fades over the last metres before the maximum
    FloatParameter blurSharpness{15};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;

    static void Describe(TypeBuilder<GTAO>& t);
};

/// Horizon-based occlusion, with bounced light and a filter over time if wanted.
class HBAO : public PostProcessEffectSettings
{
public:
    BoolParameter downsample{true};
    FloatParameter radius{0.8f};          // metres
    FloatParameter maxRadiusPixels{128};  // at 1920 x 1080
    FloatParameter bias{0.05f};
    FloatParameter intensity{1};
    BoolParameter useMultiBounce{false};
    FloatParameter multiBounceInfluence{1};
    FloatParameter offscreenSamplesContribution{0};
    FloatParameter maxDistance{150}, distanceFalloff{50};
    ColorParameter baseColor{Color::Black};  // of full occlusion
    BoolParameter temporalEnabled{false};
    FloatParameter sharpness{8};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;

    static void Describe(TypeBuilder<HBAO>& t);
};

}

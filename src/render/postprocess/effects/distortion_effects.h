#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

// Effects of the uber pass that move pixels.

/// Pulls the colour channels apart.
class ChromaticAberration : public PostProcessEffectSettings
{
public:
    FloatParameter progress{0}, strength{1};                       // they are multiplied
    Vector4Parameter rgbOffset{{0.001f, 0.001f, 0.001f, 0.001f}};  // kept in profiles, not applied
    FloatParameter offsetR{1}, offsetG{0};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override { return enabled && strength > 0; }
    void OverrideWithAnimation(const PostProcessAnimationAdapter::ChromaticAberrationModel& model);

    static void Describe(TypeBuilder<ChromaticAberration>& t);
};

/// Blurs outwards from a centre. The dynamic resolution is lowered meanwhile.
class RadialBlur : public PostProcessEffectSettings
{
public:
    FloatParameter blurStrength{2}, sampleDistance{0.25f}, colorImpact{1};
    FloatParameter radiusMask{0};  // stays sharp
    Vector2Parameter movingCenter{{0.5f, 0.5f}};

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;
    void OverrideWithAnimation(const PostProcessAnimationAdapter::RadialBlurModel& model);

    static void Describe(TypeBuilder<RadialBlur>& t);
};

/// A ripple that spreads over the screen.
class Wave : public PostProcessEffectSettings
{
public:
    FloatParameter distanceFactor{30}, timeFactor{30}, totalFactor{0.5f};
    FloatParameter waveWidth{0.5f}, waveSpeed{0.5f};
    FloatParameter progress{0};

    void OverrideWithAnimation(const PostProcessAnimationAdapter::WaveModel& model);

    static void Describe(TypeBuilder<Wave>& t);
};

/// Shifts blocks of the picture, like a broken signal.
class Glitch : public PostProcessEffectSettings
{
public:
    FloatParameter intensity{1}, speed{0.5f};
    FloatParameter blockLayerU{2}, blockLayerV{16};

    static void Describe(TypeBuilder<Glitch>& t);
};

/// Makes the picture waver, as if seen under water.
class UnderWater : public PostProcessEffectSettings
{
public:
    TextureParameter fogNoise;  // the game's own noise without one
    FloatParameter NoiseAmount{1};
    FloatParameter NoiseXSpeed{0.04f}, NoiseYSpeed{0.04f};

    static void Describe(TypeBuilder<UnderWater>& t);
};

}

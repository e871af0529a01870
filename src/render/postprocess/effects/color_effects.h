#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

// Effects of the uber pass that change colours.

/// Maps all colours through a lookup texture.
class Lut : public PostProcessEffectSettings
{
public:
    TextureParameter userLut;  // a strip such as 256 x 16
    FloatParameter blend{1};
    FloatParameter mask{0};  // kept in profiles, not applied

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override { return enabled && userLut.value; }
    void OverrideWithAnimation(const PostProcessAnimationAdapter::LutModel& model);

    static void Describe(TypeBuilder<Lut>& t);
};

enum class ColorFilterMode : int { NORMAL, GRAY, BRIGHT, CLASSIC, MEMORIES, COLORPENCIL, LUT = 7 };
using FilterModeParameter = ParameterOverride<ColorFilterMode>;

/// The filters of the photograph mode.
class ColorFilter : public PostProcessEffectSettings
{
public:
    ColorParameter color{{0.5f, 0.5f, 0.5f, 0}};  // its alpha is the amount
    ColorParameter filterSpecularColor{Color::Clear};
    FilterModeParameter filterMode{ColorFilterMode::NORMAL};
    FloatParameter brightness{1}, contrast{1}, saturation{1}, strength{1};
    FloatParameter mask{0};  // 0 to 1

    void OverrideWithAnimation(const PostProcessAnimationAdapter::ColorFilterModel& model);

    static void Describe(TypeBuilder<ColorFilter>& t);
};

/// Tints what the clear-colour mask marks.
class ClearColorFilter : public PostProcessEffectSettings
{
public:
    ColorParameter clearColor{Color::White};  // its alpha is the amount
    FloatParameter brightness{1}, contrast{1};

    static void Describe(TypeBuilder<ClearColorFilter>& t);
};

enum class VignetteMode : int { Classic, Masked, Eye };
using VignetteModeParameter = ParameterOverride<VignetteMode>;

/// Darkens the border: round, by a mask, or like closing eyelids.
class Vignette : public PostProcessEffectSettings
{
public:
    VignetteModeParameter mode{VignetteMode::Classic};
    ColorParameter color{Color::Black};
    FloatParameter colorIntensity{1};
    Vector2Parameter center{{0.5f, 0.5f}};
    FloatParameter intensity{0.45f}, smoothness{0.2f}, roundness{1};
    TextureParameter mask;
    FloatParameter opacity{1};               // of the mask
    BoolParameter rounded{false};            // a circle, whatever the aspect
    FloatParameter yIntensity{1}, width{1};  // of the eye

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;

    static void Describe(TypeBuilder<Vignette>& t);
};

/// Darkens all but a small area.
class Blindness : public PostProcessEffectSettings
{
public:
    BoolParameter useLowVersion{false};           // read only by those who request the effect
    Vector4Parameter center{{0.5f, 0.5f, 2, 1}};  // x and y: the centre of the visible area; z and w: its shape
    FloatParameter colorImpact{1};
    FloatParameter maskScale{0.9f}, cameraDistance{0};  // they are multiplied
    TextureParameter maskTex;

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override { return enabled && maskTex.value; }

    static void Describe(TypeBuilder<Blindness>& t);
};

}

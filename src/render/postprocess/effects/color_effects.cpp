/*
 * Turns the settings of five colour effects into inputs of the uber shader. The render functions
 * draw nothing: they put properties and, for most effects, keywords on the sheet in the context,
 * which they share, so the result shows when that sheet is drawn. Describe ties each function to
 * its settings type and pairs saved names with members. Some functions also write clamped or
 * derived values back into the settings, so those objects change during rendering.
 */
#include "render/postprocess/effects/color_effects.h"

#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

// Stores the limited value in the parameter itself, so later readers of the same settings see it
// too. It assigns value directly and does not call Override. With limits 0 and 1, a brightness of
// 1.4 is stored as 1.
static void ClampValue(FloatParameter& parameter, float low, float high)
{
    parameter.value = Mathx::Clamp(parameter, low, high);
}

// ---- Lut

static void RenderLut(Lut& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    // Dereferenced without a test, so this may run only for settings that passed
    // Lut::IsEnabledAndSupported, which demands a texture.
    Texture& lut = *settings.userLut.value;
    const Vector2 size = ToVector({lut.width(), lut.height()});
    uber.EnableKeyword("USER_LUT");
    uber.properties.SetTexture("_UserLut"_id, &lut);
    // For a 256 x 16 strip this is 1/256, 1/16, 15 and the blend: the texel size, then the index
    // of the last of 16 slices.
    uber.properties.SetVector("_UserLut_Params"_id, {1 / size.x, 1 / size.y, size.y - 1, settings.blend});
}

void Lut::OverrideWithAnimation(const PostProcessAnimationAdapter::LutModel& model)
{
    enabled.Override(model.enabled);
    userLut.Override(model.userLut);
    blend.Override(model.blend);
}

void Lut::Describe(TypeBuilder<Lut>& t)
{
    DescribeEffect<StatelessRenderer<Lut, RenderLut>>(t, "Host.PostProcessing.Lut", "LUT");
    t.Saved("userLut", &Lut::userLut);
    t.Saved("blend", &Lut::blend);
    t.Saved("mask", &Lut::mask);
}

// ---- ColorFilter

static void RenderColorFilter(ColorFilter& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    switch (settings.filterMode.value) {
        case ColorFilterMode::NORMAL:
        case ColorFilterMode::GRAY:
        case ColorFilterMode::BRIGHT:
            uber.EnableKeyword("COLOR_FILTER");
            uber.properties.SetColor("_FilterColor"_id, settings.color);
            break;
        case ColorFilterMode::CLASSIC: uber.EnableKeyword("COLOR_FILTER_CLASSIC"); break;
        case ColorFilterMode::COLORPENCIL: uber.EnableKeyword("COLOR_FILTER_COLORPENCIL"); break;
        // MEMORIES and LUT end here. They set no keyword, yet the colours and adjustments below
        // are still sent.
        default: break;
    }
    uber.properties.SetColor("_FilterSpecularColor"_id, settings.filterSpecularColor);

    // Clamped before packing, because OverrideWithAnimation and loaded profiles set no limits of
    // their own.
    ClampValue(settings.brightness, 0, 1);
    ClampValue(settings.contrast, -1, 2);
    ClampValue(settings.saturation, 0, 2);
    ClampValue(settings.strength, 0, 1);
    uber.properties.SetVector("_AdjustParams"_id,
                              {settings.brightness, settings.saturation, settings.contrast, settings.strength});

    const Vector2 size = context.sizeAsVector();
    // Half the diagonal in picture heights: at 1920 x 1080, half of sqrt(1.778 * 1.778 + 1), about
    // 1.02. A mask of 0 then sends about 1.03, just beyond the corners, and a mask of 1 sends 0.
    const float toCorner = 0.5f * Vector2{size.x / size.y, 1}.Length();
    uber.properties.SetVector("_FilterExtraParams"_id, {(1 - settings.mask) * (toCorner + 0.01f), 0, 0, 0});
}

// Leaves filterMode, filterSpecularColor and mask as they were, so an animation plays on top of
// the filter chosen before.
void ColorFilter::OverrideWithAnimation(const PostProcessAnimationAdapter::ColorFilterModel& model)
{
    enabled.Override(model.enabled);
    color.Override(model.color);
    brightness.Override(model.brightness);
    contrast.Override(model.contrast);
    saturation.Override(model.saturation);
    strength.Override(model.strength);
}

void ColorFilter::Describe(TypeBuilder<ColorFilter>& t)
{
    DescribeEffect<StatelessRenderer<ColorFilter, RenderColorFilter>>(t, "Host.PostProcessing.ColorFilter", "ColorFilter");
    t.Saved("color", &ColorFilter::color);
    t.Saved("filterSpecularColor", &ColorFilter::filterSpecularColor);
    t.Saved("filterMode", &ColorFilter::filterMode);
    t.Saved("brightness", &ColorFilter::brightness);
    t.Saved("contrast", &ColorFilter::contrast);
    t.Saved("saturation", &ColorFilter::saturation);
    t.Saved("strength", &ColorFilter::strength);
    t.Saved("mask", &ColorFilter::mask);
}

// ---- ClearColorFilter

static void RenderClearColorFilter(ClearColorFilter& settings, PostProcessRenderContext& context)
{
    PropertyValues& uber = context.uberSheet->properties;
    ClampValue(settings.brightness, 0, 1);
    ClampValue(settings.contrast, -1, 2);
    uber.SetColor("_ClearColor"_id, settings.clearColor);
    // Same layout as _AdjustParams of ColorFilter, with 0 in the places of saturation and
    // strength. No keyword is set for this effect.
    uber.SetVector("_ClearAdjustParams"_id, {settings.brightness, 0, settings.contrast, 0});
}

void ClearColorFilter::Describe(TypeBuilder<ClearColorFilter>& t)
{
    DescribeEffect<StatelessRenderer<ClearColorFilter, RenderClearColorFilter>>(t, "Host.PostProcessing.ClearColorFilter",
                                                                                "ClearColorFilter");
    t.Saved("clearColor", &ClearColorFilter::clearColor);
    t.Saved("brightness", &ClearColorFilter::brightness);
    t.Saved("contrast", &ClearColorFilter::contrast);
}

// ---- Vignette

static void RenderVignette(Vignette& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    uber.properties.SetColor("_Vignette_Color"_id, settings.color);
    uber.properties.SetFloat("_Vignette_Color_Intensity"_id, settings.colorIntensity);
    // Returns before the classic keyword is set, so one call never sets both vignette keywords.
    if (settings.mode == VignetteMode::Masked) {
        uber.EnableKeyword("VIGNETTE_MASKED");
        uber.properties.SetTexture("_Vignette_Mask"_id, settings.mask.value.Get());
        uber.properties.SetFloat("_Vignette_Opacity"_id, settings.opacity);
        return;
    }

    const bool isEye = settings.mode == VignetteMode::Eye;
    if (isEye) {
        // Eye mode takes the classic shader path with derived values, which replace those in the
        // settings and must be in place before the packing below. A yIntensity of 0.2 gives a
        // roundness of 0.7; from 0.5 upwards it is 1.
        settings.roundness.value = std::min(settings.yIntensity + 0.5f, 1.0f);
        settings.intensity.value = settings.smoothness.value = 1;
        settings.rounded.value = false;
    }
    uber.EnableKeyword("VIGNETTE_CLASSIC");
    uber.properties.SetVector("_Vignette_Center"_id, {settings.center.value.x, settings.center.value.y, 0, 0});
    // Roundness is remapped so that 1 stays 1 and 0 becomes 6; 0.7 gives 0.7 + 0.3 * 6 = 2.5. The
    // default intensity 0.45 and smoothness 0.2 become 1.35 and 1.
    uber.properties.SetVector("_Vignette_Settings"_id,
                              {settings.intensity * 3, settings.smoothness * 5, settings.roundness + (1 - settings.roundness) * 6,
                               settings.rounded ? 1.0f : 0.0f});
    // Classic mode sends 1 for both values, whatever the settings hold. In eye mode the width is
    // inverted, so 0.75 sends 0.25, and yIntensity is held at 0.5 or more.
    uber.properties.SetFloat("_Vignette_Width"_id, isEye ? 1 - settings.width : 1);
    uber.properties.SetFloat("_Vignette_YIntensity"_id, isEye ? std::max(settings.yIntensity.value, 0.5f) : 1);
}

bool Vignette::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    if (mode == VignetteMode::Masked) return enabled && opacity > 0 && mask.value;
    // Naming both modes makes a stored number outside the enum count as disabled.
    return enabled && (mode == VignetteMode::Classic || mode == VignetteMode::Eye);
}

void Vignette::Describe(TypeBuilder<Vignette>& t)
{
    DescribeEffect<StatelessRenderer<Vignette, RenderVignette>>(t, "Host.PostProcessing.Vignette", "Vignette");
    t.Saved("mode", &Vignette::mode);
    t.Saved("color", &Vignette::color);
    t.Saved("colorIntensity", &Vignette::colorIntensity);
    t.Saved("center", &Vignette::center);
    t.Saved("intensity", &Vignette::intensity);
    t.Saved("smoothness", &Vignette::smoothness);
    t.Saved("roundness", &Vignette::roundness);
    t.Saved("mask", &Vignette::mask);
    t.Saved("opacity", &Vignette::opacity);
    t.Saved("rounded", &Vignette::rounded);
    t.Saved("yIntensity", &Vignette::yIntensity);
    t.Saved("width", &Vignette::width);
}

// ---- Blindness

static void RenderBlindness(Blindness& settings, PostProcessRenderContext& context)
{
    PropertySheet& uber = *context.uberSheet;
    uber.EnableKeyword("BLINDNESS");
    uber.properties.SetTexture("_BlindnessMaskTex"_id, settings.maskTex.value.Get());
    uber.properties.SetVector("_BlindnessCenter"_id, settings.center);
    uber.properties.SetFloat("_BlindnessColorImpact"_id, settings.colorImpact);
    // With the default cameraDistance of 0 the product is 0, whatever the maskScale; 0.9 at a
    // distance of 10 gives 9.
    uber.properties.SetFloat("_BlindnessMaskScale"_id, settings.maskScale * settings.cameraDistance);
}

void Blindness::Describe(TypeBuilder<Blindness>& t)
{
    DescribeEffect<StatelessRenderer<Blindness, RenderBlindness>>(t, "Host.PostProcessing.Blindness", "Blindness");
    t.Saved("useLowVersion", &Blindness::useLowVersion);
    t.Saved("center", &Blindness::center);
    t.Saved("colorImpact", &Blindness::colorImpact);
    t.Saved("maskScale", &Blindness::maskScale);
    t.Saved("cameraDistance", &Blindness::cameraDistance);
    t.Saved("maskTex", &Blindness::maskTex);
}

// These specialisations must stay above the registration, since a template has to be specialised
// before the first use that would instantiate it.
template <>
constexpr const char* parameterName<FilterModeParameter> = "Host.PostProcessing.FilterModeParameter";
template <>
constexpr const char* parameterName<VignetteModeParameter> = "Host.PostProcessing.VignetteModeParameter";

static const Registered<Lut, ColorFilter, ClearColorFilter, Vignette, Blindness, FilterModeParameter, VignetteModeParameter>
    registered;

}

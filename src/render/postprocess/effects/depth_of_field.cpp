/*
 * Prepares a blurred, reduced picture and leaves the blend with the sharp one to the uber pass.
 * The circle of confusion is drawn first; then the source is shrunk, spread by a kernel and
 * filtered, moving between two temporaries. The uber shader receives the blur, the circles and the
 * focus values. With auto focus on, the lens values are computed before all this and written into
 * the settings, from which the later steps read them.
 */
#include "render/postprocess/effects/depth_of_field.h"

#include "host/render/device_caps.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

void CalculateLensParams(DepthOfField& settings, const Camera& camera)
{
    if (!settings.autoFocus) return;
    struct Lens {
        float power, distanceShare;
    };
    static constexpr Lens lenses[] = {{3.5f, 0.5f}, {3.8f, 0.7f}, {4, 0.9f}};
    // A mode outside 1 to 3 takes the nearest of the three lenses instead of reading past the
    // table.
    const int mode = std::clamp(static_cast<int>(settings.autoFocusMode.value), 1, 3);
    const Lens& lens = lenses[mode - 1];
    // Must come before the next statement, which moves the focusDistance read here. With a field
    // of view of 60, a distance of 10 and mode 1, 0.000035 * 60^3.5 is about 58.6, plus 5 makes
    // 63.6; the distance then grows by 63.6 * 0.05 to about 13.2.
    settings.focalLength.Override(
        std::min(0.000035f * std::pow(camera.fieldOfView, lens.power) + lens.distanceShare * settings.focusDistance, 100.0f));
    settings.focusDistance.Override(settings.focusDistance + settings.focalLength * 0.05f * static_cast<float>(mode));
}

// One channel is enough for the circle of confusion, so the small R8 comes first and Default is
// the last resort.
RenderTextureFormat CocFormat()
{
    using enum RenderTextureFormat;
    const DeviceCaps& caps = DeviceCaps::current();
    return caps.Supports(R8) ? R8 : caps.Supports(RFloat) ? RFloat : Default;
}

void RenderDepthOfField(DepthOfField& settings, PostProcessRenderContext& context)
{
    // Passes 3 to 6 belong to the four kernel sizes and are reached by adding kernel to
    // SmallestBokeh, hence the gap before PostFilter.
    enum Pass { CircleOfConfusion = 0, Prefilter = 2, SmallestBokeh = 3, PostFilter = 7 };
    // Leaves before any keyword is set or texture published, so the uber pass gets no depth of
    // field from this call.
    if (settings.aperture == 0) return;
    CalculateLensParams(settings, context.camera());
    const Vector2 size = context.sizeAsVector();
    const int kernel = std::clamp(static_cast<int>(settings.kernelSize.value), 0, 3);
    // A radius as a share of the picture height: kernel 2 at 720 lines gives 14 / 720, about
    // 0.019. With that kernel the limit of 0.05 takes over below 280 lines.
    const float maxCoC = std::min(static_cast<float>(kernel * 4 + 6) / size.y, 0.05f);

    PropertySheet& sheet = context.Sheet(PostProcessResources::depthOfField);
    sheet.properties.SetFloat("_AutoFocus"_id, 0);
    sheet.properties.SetFloat("_Distance"_id, settings.focusDistance);
    sheet.properties.SetFloat("_LensCoeff"_id, settings.focalLength);
    sheet.properties.SetFloat("_MaxCoC"_id, maxCoC);
    sheet.properties.SetFloat("_RcpMaxCoC"_id, 1 / maxCoC);
    sheet.properties.SetFloat("_RcpAspect"_id, size.y / size.x);
    // Derived from the aperture alone; the blurStrength setting instead decides the size of the
    // reduced textures below.
    sheet.properties.SetFloat("_BlurStrength"_id, settings.aperture < 2 ? 1 : 6);

    const ScopedSample sample(context, "Depth Of Field");
    const PropertyId coc = "_CoCTex"_id, blurred = "_DOFTempRT1"_id, spare = "_DOFTempRT2"_id;
    context.DrawToTemporary(context.source, coc, {.format = CocFormat(), .linear = true, .dynamicScale = true}, sheet,
                            CircleOfConfusion);

    // The constant stands first in std::max because a comparison with NaN is false, and max then
    // returns its first argument. The result is the divisor below: 1920 x 1080 shrinks to 960 x
    // 540 at 2 and to 640 x 360 at 3.
    settings.blurStrength.value = std::min(std::max(2.0f, settings.blurStrength.value), 3.0f);  // 2 for 0/0, too
    const ScreenTemporary reduced{
        .size = context.Truncated(size / settings.blurStrength), .format = context.sourceFormat, .dynamicScale = true};
    context.DrawToTemporary(context.source, blurred, reduced, sheet, Prefilter);
    // A pass should not read the texture it writes, so the kernel goes from blurred to spare and
    // the filter back again. The finished picture is therefore in blurred.
    context.DrawToTemporary(blurred, spare, reduced, sheet, SmallestBokeh + kernel);
    context.Draw(spare, blurred, sheet, PostFilter);

    PropertySheet& uber = *context.uberSheet;
    uber.properties.SetVector("_DepthOfFieldParams"_id, {settings.focusDistance, settings.focalLength, maxCoC, 0});
    uber.properties.SetVector("_DepthOfFieldDensity"_id, {settings.nearFieldDensity, settings.farFieldDensity, 0, 0});
    if (settings.viewCoc) uber.EnableKeyword("_DEBUG_COC_VIEW");
    uber.EnableKeyword("DEPTH_OF_FIELD");
    context.PublishTemporary("_DepthOfFieldTex"_id, blurred);
    context.PublishTemporary("_DepthOfFieldCoCTex"_id, coc);
    // Only spare is done with; the uber pass has yet to read the other two.
    context.ReleaseTemporaries({spare});
}

}

void DepthOfField::SetBlurDensity(float density)
{
    nearFieldDensity.Override(density);
    farFieldDensity.Override(density);
}

bool DepthOfField::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    using Allowed = PostProcessQuality::DepthOfFieldModel;
    // Either of the last two flags is enough, but depth has to be available in both cases.
    return enabled && PostProcessQuality::MainModel::depthAvaliable && (Allowed::avaliable || Allowed::captureEnable);
}

// Leaves autoFocus, autoFocusMode and kernelSize alone. If autoFocus is on, CalculateLensParams
// later replaces the animated focalLength with one derived from the animated focusDistance.
void DepthOfField::OverrideWithAnimation(const PostProcessAnimationAdapter::DepthOfFieldModel& model)
{
    enabled.Override(model.enabled);
    focusDistance.Override(model.focusDistance);
    aperture.Override(model.aperture);
    focalLength.Override(model.focalLength);
    nearFieldDensity.Override(model.nearFieldDensity);
    farFieldDensity.Override(model.farFieldDensity);
    blurStrength.Override(model.blurStrength);
    exEffect.Override(model.exEffect);
    viewCoc.Override(model.viewCOC);
}

void DepthOfField::Describe(TypeBuilder<DepthOfField>& t)
{
    DescribeEffect<StatelessRenderer<DepthOfField, RenderDepthOfField, DepthTexture>>(t, "Host.PostProcessing.DepthOfField",
                                                                                      "Depth of Field");
    t.Saved("exEffect", &DepthOfField::exEffect);
    t.Saved("viewCoc", &DepthOfField::viewCoc);
    t.Saved("focusDistance", &DepthOfField::focusDistance);
    t.Saved("lensAperture", &DepthOfField::lensAperture);
    t.Saved("autoFocusMode", &DepthOfField::autoFocusMode);
    t.Saved("aperture", &DepthOfField::aperture);
    t.Saved("focalLength", &DepthOfField::focalLength);
    t.Saved("nearFieldDensity", &DepthOfField::nearFieldDensity);
    t.Saved("farFieldDensity", &DepthOfField::farFieldDensity);
    t.Saved("autoFocus", &DepthOfField::autoFocus);
    t.Saved("kernelSize", &DepthOfField::kernelSize);
    t.Saved("blurStrength", &DepthOfField::blurStrength);
}

template <>
constexpr const char* parameterName<AutoFocusModeParameter> = "Host.PostProcessing.AutoFocusModeParameter";
template <>
constexpr const char* parameterName<KernelSizeParameter> = "Host.PostProcessing.KernelSizeParameter";

static const Registered<DepthOfField, AutoFocusModeParameter, KernelSizeParameter> registered;

}

/*
 * Draws light shafts around the sun while it is in view. `FindSun` decides whether there is
 * anything to draw, `DrawShafts` fills a buffer with the bright area and smears it, and
 * `RenderSunShafts` gets the result onto the picture. On the Mobile level the adding is left to
 * the uber sheet, which receives the buffer and the sun colour; on the other levels the effect
 * draws into its own destination. Both ways hand the shafts over as `_ColorBuffer`.
 */
#include "render/postprocess/effects/sun_shafts.h"

#include "host/render/light.h"
#include "host/render/render_settings.h"
#include "host/scene/transform.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

enum ShaftPass { FragScreen, RadialBlurPass, FragDepth, FragAdd };

/// The sun's viewport point, or none while it is outside the picture.
std::optional<Vector3> FindSun(const Camera& camera)
{
    if (!RenderSettings::sun) return {};
    // A light shines along its forward axis, so this point lies one unit from the camera on the
    // side away from the sun. In a perspective view it projects to the same x and y as the sun
    // itself, and a negative z, behind the camera, means that the sun is in front.
    const Vector3 point = camera.WorldToViewportPoint(camera.transform().position() + RenderSettings::sun->transform().forward());
    const bool isSeen = point.z < 0 && point.x > 0 && point.x < 1 && point.y > 0 && point.y < 1;
    return isSeen ? std::optional(point) : std::nullopt;
}

/// Draws what is bright around the sun and smears it outwards. Returns the temporary with the result.
PropertyId DrawShafts(SunShafts& settings, PostProcessRenderContext& context, PropertySheet& sheet, int divider)
{
    const PropertyId shafts = "SunShafts TempBufferA"_id, spare = "SunShafts TempBufferB"_id;
    const ScreenTemporary target{
        .size = context.SizeDividedBy(divider), .format = context.sourceFormat, .linear = true, .dynamicScale = true};
    const float radius = settings.sunShaftBlurRadius;
    const auto setBlur = [&](float blur) { sheet.properties.SetVector("_BlurRadius4"_id, {blur, blur, 0, 0}); };

    setBlur(radius);
    context.DrawToTemporary(context.source, shafts, target, sheet, FragDepth);

    // Overwrites the blended setting itself, so two rounds of two passes are drawn whatever a
    // profile holds.
    settings.radialBlurIterations.value = 2;
    // The radius grows from pass to pass. With the default of 7.5 the four passes use about 0.010,
    // 0.059, 0.117 and 0.176: the factors are 1, 6, 12 and 18, over 768.
    setBlur(radius / 768);
    context.GetScreenSpaceTemporaryRT(spare, target);
    for (int i = 0; i < settings.radialBlurIterations; ++i) {
        context.Draw(shafts, spare, sheet, RadialBlurPass);
        setBlur(radius * static_cast<float>(2 * i + 1) * 6 / 768);
        context.Draw(spare, shafts, sheet, RadialBlurPass);
        setBlur(radius * static_cast<float>(2 * i + 2) * 6 / 768);
    }
    context.ReleaseTemporaries({spare});
    // Still allocated: the caller has to release or publish it.
    return shafts;
}

void RenderSunShafts(SunShafts& settings, PostProcessRenderContext& context)
{
    const ScopedSample sample(context, "Sun Shafts");
    const SunShaftsQualityLevel level = PostProcessQuality::SunShaftsModel::sunShaftsLevel;
    const bool isForUber = level == SunShaftsQualityLevel::Mobile;  // else the effect has a destination of its own
    const std::optional<Vector3> sun = FindSun(context.camera());
    if (!sun) {
        // An effect with its own destination must fill it even when there is nothing to add.
        if (!isForUber) context.Copy(context.source, context.destination);
        // Replaces what the last picture with a sun left behind, so that no old shafts are added.
        context.command->SetGlobalTexture("_ColorBuffer"_id, RuntimeUtilities::blackTexture());
        context.uberSheet->properties.SetColor("_SunColor"_id, Color::Clear);
        return;
    }

    PropertySheet& sheet = context.ClearedSheet(PostProcessResources::sunShafts);
    const Color color = settings.sunColor.value * (settings.sunShaftIntensity * 0.5f);
    sheet.properties.SetVector("_SunPosition"_id, {sun->x, sun->y, sun->z, settings.maxRadius});
    sheet.properties.SetColor("_SunThreshold"_id, settings.sunThreshold);
    sheet.properties.SetColor("_SunColor"_id, color);
    const int divider = level == SunShaftsQualityLevel::Extreme ? 1 : isForUber ? 8 : 2;
    const PropertyId shafts = DrawShafts(settings, context, sheet, divider);

    if (isForUber) {
        context.uberSheet->properties.SetColor("_SunColor"_id, color);
        // Not released here, since the uber sheet's draw needs it after this effect has returned.
        context.PublishTemporary("_ColorBuffer"_id, shafts);
    } else {
        context.command->SetGlobalTexture("_ColorBuffer"_id, shafts);
        context.Draw(context.source, context.destination, sheet, FragAdd);
        context.ReleaseTemporaries({shafts});
    }
}

}

bool SunShafts::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    // The sun isn't checked here: without one the effect still runs, passes the picture on and
    // clears the old shafts.
    return enabled && PostProcessQuality::SunShaftsModel::avaliable;
}

// `radialBlurIterations` isn't part of the model and is left as it was.
void SunShafts::OverrideWithAnimation(const PostProcessAnimationAdapter::SunShaftsModel& model)
{
    enabled.Override(model.enabled);
    sunColor.Override(model.sunColor);
    sunThreshold.Override(model.sunThreshold);
    sunShaftBlurRadius.Override(model.sunShaftBlurRadius);
    sunShaftIntensity.Override(model.sunShaftIntensity);
    maxRadius.Override(model.maxRadius);
}

void SunShafts::Describe(TypeBuilder<SunShafts>& t)
{
    DescribeEffect<StatelessRenderer<SunShafts, RenderSunShafts, DepthTexture>>(t, "Host.PostProcessing.SunShafts", "SunShafts");
    t.Saved("radialBlurIterations", &SunShafts::radialBlurIterations);
    t.Saved("sunColor", &SunShafts::sunColor);
    t.Saved("sunThreshold", &SunShafts::sunThreshold);
    t.Saved("sunShaftBlurRadius", &SunShafts::sunShaftBlurRadius);
    t.Saved("sunShaftIntensity", &SunShafts::sunShaftIntensity);
    t.Saved("maxRadius", &SunShafts::maxRadius);
}

static const Registered<SunShafts> registered;

}

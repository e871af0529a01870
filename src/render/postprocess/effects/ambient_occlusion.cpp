/*
 * Draws ambient occlusion in four passes of one shader: an estimate at half or full size, a blur
 * in each direction, and a composite with the picture. The estimate and the blurs alternate
 * between two temporary targets, and the last result reaches the composite as a global texture.
 * `Describe` ties the drawing function to the settings through a stateless renderer that asks for
 * the depth texture.
 */
#include "render/postprocess/effects/ambient_occlusion.h"

#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

static void RenderAmbientOcclusion(AmbientOcclusion& settings, PostProcessRenderContext& context)
{
    // The values go to the shader as pass numbers, so their order must match its passes.
    enum Pass { Estimate, BlurHorizontal, BlurVertical, Composite };
    PropertySheet& sheet = context.Sheet(PostProcessResources::ambientOcclusion);
    sheet.properties.SetFloat("_Intensity"_id, settings.intensity);
    sheet.properties.SetFloat("_Radius"_id, settings.radius);
    // Must agree with the divisor of 2 or 1 that sizes the estimate's target below.
    sheet.properties.SetFloat("_Downsample"_id, settings.downsampling ? 0.5f : 1);
    sheet.properties.SetInt("_SampleCount"_id, static_cast<int>(settings.sampleCount.value));
    sheet.EnableKeyword("FOG_OFF");

    const ScopedSample sample(context, "Distance AO");
    const PropertyId occlusion = "_OcclusionTempRT"_id, blur = "_OcclusionBlur"_id;
    const auto targetOf = [](Vector2Int size) {
        return ScreenTemporary{.size = size, .format = RenderTextureFormat::ARGB32, .linear = true, .dynamicScale = true};
    };
    context.DrawToTemporary(context.source, occlusion, targetOf(context.SizeDividedBy(settings.downsampling ? 2 : 1)), sheet,
                            Estimate);
    context.DrawToTemporary(occlusion, blur, targetOf(context.size()), sheet, BlurHorizontal);
    // The first target may be half size, so its name is given back here and taken again at full
    // size for the vertical blur.
    context.ReleaseTemporaries({occlusion});
    context.DrawToTemporary(blur, occlusion, targetOf(context.size()), sheet, BlurVertical);
    context.command->SetGlobalTexture("_OcclusionTexture"_id, occlusion);
    context.Draw(context.source, context.destination, sheet, Composite);
    context.ReleaseTemporaries({blur, occlusion});
}

void AmbientOcclusion::Describe(TypeBuilder<AmbientOcclusion>& t)
{
    DescribeEffect<StatelessRenderer<AmbientOcclusion, RenderAmbientOcclusion, DepthTexture>>(
        t, "Host.PostProcessing.AmbientOcclusion", "Ambient Occlusion", PostProcessEvent::BeforeForwardAlpha);
    t.Saved("intensity", &AmbientOcclusion::intensity);
    t.Saved("radius", &AmbientOcclusion::radius);
    t.Saved("sampleCount", &AmbientOcclusion::sampleCount);
    t.Saved("downsampling", &AmbientOcclusion::downsampling);
    t.Saved("forceForwardCompatibility", &AmbientOcclusion::forceForwardCompatibility);
    t.Saved("ambientOnly", &AmbientOcclusion::ambientOnly);
    t.Saved("highPrecision", &AmbientOcclusion::highPrecision);
}

template <>
constexpr const char* parameterName<SampleCountParameter> = "Host.PostProcessing.SampleCountParameter";

static const Registered<AmbientOcclusion, SampleCountParameter> registered;

}

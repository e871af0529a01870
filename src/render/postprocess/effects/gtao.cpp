/*
 * Darkens the picture by an ambient occlusion factor computed from the camera's depth. One render
 * function fills a cleared property sheet, draws the occlusion into a temporary target, blurs it
 * in two passes and combines it with the picture already in the source. The quality level chooses
 * the shader keyword, the resolution and the combining pass, and it can switch the effect off. The
 * renderer keeps nothing between frames.
 */
#include "render/postprocess/effects/ambient_occlusion.h"

#include "host/render/device_caps.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/depth_reconstruction.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

void UpdateProperty(const GTAO& settings, const PostProcessRenderContext& context, PropertyValues& properties, bool downsample)
{
    using RuntimeUtilities::Square;
    constexpr float directions = 2, depthScale = 65504;  // the largest half float
    const Camera& camera = context.camera();
    const Vector2 size = context.sizeAsVector();
    properties.SetVector("_UVToView"_id, UVToView(camera));
    // Pixels that a length of one covers at depth one, times a half. At 1080 rows and a tangent of
    // 0.5 that is 540, or 270 when downsampled, because the target then has half as many rows.
    properties.SetFloat("_HalfProjScale"_id, size.y / (2 * TanOfHalfView(camera)) * (downsample ? 0.25f : 0.5f));
    properties.SetVector("_TargetScale"_id, TargetScale(size, downsample));
    // The sharpness grows with the far plane: 1000 units and a setting of 0.2 give about 0.31.
    properties.SetFloat("_BlurSharpness"_id, camera.farClip * (1 / depthScale) * (settings.blurSharpness * 100));
    // Two directions share half a turn, so the step is 90 degrees: a sine of 1 and a cosine of 0.
    properties.SetFloat("_SinDeltaAngle"_id, std::sin(Mathx::Pi / directions));
    properties.SetFloat("_CosDeltaAngle"_id, std::cos(Mathx::Pi / directions));
    properties.SetFloat("_Radius"_id, settings.radius);
    properties.SetFloat("_PowExponent"_id, settings.powerExponent);
    properties.SetFloat("_Bias"_id, Square(settings.bias));
    properties.SetFloat("_Intensity"_id, settings.intensity);
    // Squared and inverted: a thickness of 0 gives 0.98, 0.5 gives 0.735 and 1 gives 0.
    properties.SetFloat("_Thickness"_id, (1 - Square(settings.thickness)) * 0.98f);
    properties.SetFloat("_MaxDistance"_id, settings.maxDistance);
    properties.SetFloat("_DistanceFalloff"_id, settings.distanceFalloff);
}

void RenderGTAO(GTAO& settings, PostProcessRenderContext& context)
{
    // The values are handed to the draw calls as pass indices, so their order has to match the
    // shader's passes.
    enum Pass { ComputeGTAO, BlurHorizontal, BlurVertical, CombineDownsampled, Composite };
    const GTAOQualityLevel level = PostProcessQuality::GTAOModel::gtaoLevel;
    PropertySheet& sheet = context.ClearedSheet(PostProcessResources::GTAO);
    if (level == GTAOQualityLevel::High) sheet.EnableKeyword("HIGH_QUALITY");
    if (level == GTAOQualityLevel::Normal) sheet.EnableKeyword("NORMAL_QUALITY");
    // Anything below High runs at half size, and a level other than High and Normal runs with no
    // quality keyword.
    const bool downsample = level != GTAOQualityLevel::High;

    const ScopedSample sample(context, "GTAO");
    const Vector2 size = context.sizeAsVector() * (downsample ? 0.5f : 1);
    sheet.properties.SetVector("_Target_TexelSize"_id, TexelSize(size));
    UpdateProperty(settings, context, sheet.properties, downsample);

    const PropertyId occlusion = "_OcclusionTempRT"_id, blur = "_OcclusionBlur"_id;
    const bool hasHalf = DeviceCaps::current().Supports(RenderTextureFormat::RGHalf);
    const ScreenTemporary target{.size = context.Truncated(size),
                                 .format = hasHalf ? RenderTextureFormat::RGHalf : RenderTextureFormat::ARGB32,
                                 .dynamicScale = true};
    // The two temporaries take turns: the horizontal pass leaves its result in the blur target, so
    // the vertical one can overwrite the first. The final occlusion ends up there, and the blur
    // target can be released.
    context.DrawToTemporary(context.source, occlusion, target, sheet, ComputeGTAO);
    context.DrawToTemporary(occlusion, blur, target, sheet, BlurHorizontal);
    context.Draw(blur, occlusion, sheet, BlurVertical);
    context.ReleaseTemporaries({blur});

    // The result is drawn onto the source itself, not to a destination. Its colours have to be
    // loaded, or there would be no picture left to darken.
    context.command->SetRenderTarget(context.source, context.depth, LoadAction::Load, StoreAction::Store);
    RuntimeUtilities::DrawFullscreenTriangle(*context.command, occlusion, sheet, downsample ? CombineDownsampled : Composite);
    // Not released here: the context's list keeps the texture alive after this effect.
    context.preserveTempRT.push_back(occlusion);
}

}

bool GTAO::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    return enabled && PostProcessQuality::MainModel::depthAvaliable &&
           PostProcessQuality::GTAOModel::gtaoLevel != GTAOQualityLevel::None;
}

void GTAO::Describe(TypeBuilder<GTAO>& t)
{
    DescribeEffect<StatelessRenderer<GTAO, RenderGTAO, DepthTexture>>(t, "Host.PostProcessing.GTAO", "GTAO");
    t.Saved("intensity", &GTAO::intensity);
    t.Saved("radius", &GTAO::radius);
    t.Saved("powerExponent", &GTAO::powerExponent);
    t.Saved("bias", &GTAO::bias);
    t.Saved("thickness", &GTAO::thickness);
    t.Saved("maxDistance", &GTAO::maxDistance);
    t.Saved("distanceFalloff", &GTAO::distanceFalloff);
    t.Saved("blurSharpness", &GTAO::blurSharpness);
}

static const Registered<GTAO> registered;

}

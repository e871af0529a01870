/*
 * Computes horizon-based ambient occlusion from depth and composites it over the picture. Each
 * render updates the sheet, draws the occlusion at full or half size, blurs it along one axis and
 * then the other, optionally runs a temporal filter, and writes the combined picture to the
 * destination. The passes find the occlusion through one global texture name, so the order of
 * draws and releases matters.
 */
#include "render/postprocess/effects/ambient_occlusion.h"

#include "render/owned_resources.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/depth_reconstruction.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

class HBAORenderer final : public EffectRenderer<HBAO>
{
public:
    using EffectRenderer::EffectRenderer;

    void Render(PostProcessRenderContext& context) override
    {
        CommandBuffer& cmd = *context.command;
        // Halves are rounded up, so an odd size still covers the last row and column: 1081 rows
        // become 541.
        const Vector2Int aoSize =
            settings.downsample ? Vector2Int{(context.width + 1) / 2, (context.height + 1) / 2} : context.size();
        PropertySheet& sheet = context.Sheet(PostProcessResources::HBAO);
        UpdateMaterialProperties(context, sheet.properties, aoSize);
        // The keywords depend on the settings, so those of an earlier render are dropped first.
        // Otherwise a feature could stay on after its setting was switched off.
        sheet.ClearKeywords();
        sheet.EnableKeyword(settings.useMultiBounce ? "MULTIBOUNCE" : "__");
        sheet.EnableKeyword(settings.offscreenSamplesContribution > 0 ? "OFFSCREEN_SAMPLES_CONTRIBUTION" : "__");

        const ScopedSample sample(context, "HBAO");
        const PropertyId occlusion = "_HBAOTex"_id, spare = "_TempTex"_id;
        const ScreenTemporary target{.size = aoSize, .format = RenderTextureFormat::ARGB32, .linear = true, .dynamicScale = true};
        const Vector4 texel = TexelSize(context.sizeAsVector());
        context.DrawToTemporary(context.source, occlusion, target, sheet, AO);
        // Both blur draws share a pass and a sheet and differ only in direction. The direction is
        // recorded in the command buffer between them, so each draw sees the value set just before
        // it.
        cmd.SetGlobalVector("_BlurDeltaUV"_id, {texel.x, 0, 0, 0});
        context.DrawToTemporary(occlusion, spare, target, sheet, Blur);
        cmd.SetGlobalVector("_BlurDeltaUV"_id, {0, texel.y, 0, 0});
        // The second blur writes back into the occlusion texture, which frees the spare one for
        // the temporal step.
        context.Draw(spare, occlusion, sheet, Blur);
        cmd.ReleaseTemporary(spare);

        if (settings.temporalEnabled) {
            AllocateHistoryBuffers(context, aoSize);
            context.GetScreenSpaceTemporaryRT(spare, target);
            context.Copy(aoHistoryBuffer, spare);
            context.Draw(spare, aoHistoryBuffer, sheet, TemporalFilter);
            cmd.ReleaseTemporary(spare);
            // The composite pass samples this name, so pointing it at the history texture makes
            // the draw below use the filtered result.
            cmd.SetGlobalTexture(occlusion, aoHistoryBuffer);
        }
        // Source and destination are separate here, so the scene is read and the darkened picture
        // is written in one draw.
        context.Draw(context.source, context.destination, sheet, Composite);
        cmd.ReleaseTemporary(occlusion);
        ++frameCount;
    }

    // The history texture comes from a pool and belongs to this renderer until it is handed back.
    void OnDisable() override { ReturnToPool(aoHistoryBuffer); }

private:
    // Used as pass indices of the shader, so the order must match it.
    enum Pass { AO, Blur, TemporalFilter, Composite };

    void UpdateMaterialProperties(const PostProcessRenderContext& context, PropertyValues& properties, Vector2Int aoSize) const
    {
        const Vector2 size = context.sizeAsVector();
        const float tangent = TanOfHalfView(context.camera());
        const Vector2 halfView{tangent * size.x / size.y, tangent};
        properties.SetVector("_Input_TexelSize"_id, TexelSize(size));
        properties.SetVector("_AO_TexelSize"_id, TexelSize(ToVector(aoSize)));
        properties.SetVector("_TargetScale"_id, TargetScale(size, settings.downsample));
        // Scales in x and y, offsets in z and w. They take a screen coordinate from 0..1 to the
        // view plane at depth one: 0.5 lands on 0, and y is flipped, so 0 gives +halfView.y and 1
        // gives -halfView.y.
        properties.SetVector("_UVToView"_id, {2 * halfView.x, -2 * halfView.y, -halfView.x, halfView.y});
        properties.SetMatrix("_WorldToCameraMatrix"_id, context.camera().worldToCamera());
        // Half the radius in pixels, as seen at depth one. A radius of 0.8 with 1080 rows and a
        // tangent of 0.5 gives 0.4 * 1080 = 432.
        properties.SetFloat("_Radius"_id, settings.radius * 0.5f * (size.y / (2 * tangent)));
        // The limit is meant for 1920 x 1080 and follows the square root of the pixel count, so it
        // covers the same share of other screens. At 3840 x 2160 a limit of 128 becomes 256; at
        // 960 x 540 a limit of 20 would become 10 and is raised to 16.
        properties.SetFloat("_MaxRadiusPixels"_id,
                            std::max(16.0f, settings.maxRadiusPixels * std::sqrt(size.x * size.y / (1920 * 1080))));
        properties.SetFloat("_NegInvRadius2"_id, -1 / RuntimeUtilities::Square(settings.radius));
        properties.SetFloat("_AngleBias"_id, settings.bias);
        // Makes up for the range that the bias takes away: 0 gives 2 and 0.5 gives 4. The bias has
        // to stay below 1, where the divisor reaches zero.
        properties.SetFloat("_AOmultiplier"_id, 2 / (1 - settings.bias));
        properties.SetFloat("_Intensity"_id, settings.intensity);
        properties.SetColor("_BaseColor"_id, settings.baseColor);
        properties.SetFloat("_MultiBounceInfluence"_id, settings.multiBounceInfluence);
        properties.SetFloat("_OffscreenSamplesContrib"_id, settings.offscreenSamplesContribution);
        properties.SetFloat("_MaxDistance"_id, settings.maxDistance);
        properties.SetFloat("_DistanceFalloff"_id, settings.distanceFalloff);
        properties.SetFloat("_BlurSharpness"_id, settings.sharpness);

        static constexpr float rotations[] = {60, 300, 180, 240, 120, 0}, offsets[] = {0, 0.5f, 0.25f, 0.75f};
        const Vector4 temporal{rotations[frameCount % 6] / 360, offsets[frameCount % 4], 0, 0};
        properties.SetVector("_TemporalParams"_id, settings.temporalEnabled ? temporal : Vector4::Zero);
    }

    void AllocateHistoryBuffers(const PostProcessRenderContext& context, Vector2Int size)
    {
        ReturnToPool(aoHistoryBuffer);
        aoHistoryBuffer =
            context.GetScreenSpaceTemporaryRT({.size = size, .format = RenderTextureFormat::ARGB32, .linear = true});
        aoHistoryBuffer->Clear(Color::White);
        frameCount = 0;
    }

    uint32_t frameCount = 0;
    Ref<RenderTexture> aoHistoryBuffer;
};

}

bool HBAO::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    return enabled && PostProcessQuality::MainModel::depthAvaliable;
}

void HBAO::Describe(TypeBuilder<HBAO>& t)
{
    // The event is given explicitly: the occlusion belongs before the transparent objects, which
    // would otherwise be darkened too.
    DescribeEffect<HBAORenderer>(t, "Host.PostProcessing.HBAO", "HBAO", PostProcessEvent::BeforeForwardAlpha);
    t.Saved("downsample", &HBAO::downsample);
    t.Saved("radius", &HBAO::radius);
    t.Saved("maxRadiusPixels", &HBAO::maxRadiusPixels);
    t.Saved("bias", &HBAO::bias);
    t.Saved("intensity", &HBAO::intensity);
    t.Saved("useMultiBounce", &HBAO::useMultiBounce);
    t.Saved("multiBounceInfluence", &HBAO::multiBounceInfluence);
    t.Saved("offscreenSamplesContribution", &HBAO::offscreenSamplesContribution);
    t.Saved("maxDistance", &HBAO::maxDistance);
    t.Saved("distanceFalloff", &HBAO::distanceFalloff);
    t.Saved("baseColor", &HBAO::baseColor);
    t.Saved("temporalEnabled", &HBAO::temporalEnabled);
    t.Saved("sharpness", &HBAO::sharpness);
}

static const Registered<HBAO> registered;

}

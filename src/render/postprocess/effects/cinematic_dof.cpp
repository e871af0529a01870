/*
 * Blurs the picture by its distance from a focus plane, for the most part at half size. `Render`
 * turns the settings into slopes for the shader, captures colour and blur amount into one target,
 * and then filters, blurs and smooths that by drawing between two targets in turn. If a sprite
 * texture is set, points are first collected into a buffer, and they are drawn as sprites over the
 * merged picture at the end. The two buffers for this live from their first use until the effect
 * is disabled. `OverrideWithDOF` lets the settings of `DepthOfField` drive this effect.
 */
#include "render/postprocess/effects/cinematic_dof.h"

#include "host/render/materials/compute_buffer.h"
#include "host/render/mesh.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

enum Pass {
    BlurAlphaWeighted,
    BoxBlur,
    DilateFgCocFromColor,
    DilateFgCoc,
    CaptureCocExplicit,
    VisualizeCocExplicit,
    CocPrefilter,
    CircleBlur,
    CircleBlurWithDilatedFg,
    CircleBlurLowQuality,
    CircleBlowLowQualityWithDilatedFg,
    MergeExplicit,
    Median3X3,
    BokehApply,
    BokehCollect
};

/// Sets the slopes of the blur on both sides of the focus, over depths from 0 to 1.
void ComputeCocParameters(const CinematicDOF& s, float farClip, PropertyValues& properties)
{
    // The least distance left between depths where a slope divides by it, which limits the slope
    // to about a million.
    constexpr float Gap = 0.000001f;
    // The blur is full at these two depths and gone one falloff closer to the focus. Focus 20,
    // range 10, near falloff 5, far falloff 15 and a far clip of 100 give ends at 10 and 40, so
    // 0.1 and 0.4, with the middle at 0.25.
    const float farEnd = s.focusPlane + s.range * 0.5f + s.farFalloff;
    const float nearStart = s.focusPlane - s.range * 0.5f - s.nearFalloff;
    const float far = farEnd / farClip, near = nearStart / farClip;
    float middle = (nearStart + farEnd) * 0.5f / farClip;
    if (middle <= near) middle = near + Gap;
    if (far <= middle) middle = far - Gap;

    // The part of the half span that stays sharp. Without it each slope would stretch to the
    // middle; with it, it spans just the falloff. In the example it is 0 on the far side and 0.1
    // on the near side.
    const auto sharpPart = [&](float falloff) { return (1 - falloff * 2 / (farEnd - nearStart)) * ((far - near) * 0.5f); };
    const float farSharp = sharpPart(s.farFalloff), nearSharp = sharpPart(s.nearFalloff);
    // In the example the far slope is 1 / 0.15 = 6.67 and the near one 1 / -0.05 = -20. A falloff
    // of 0 would leave nothing to divide by, so `Gap` is left instead and the edge becomes almost
    // a step.
    const float farSlope = 1 / (far - middle - (far <= middle + farSharp ? far - middle - Gap : farSharp));
    const float nearSlope = 1 / (near - middle + (near >= middle - nearSharp ? middle - near - Gap : nearSharp));
    // These make each line reach 1 at its end: 6.67 * 0.4 - 1.67 and -20 * 0.1 + 3. The lines are
    // 0 at depths 0.25 and 0.15, the limits of the sharp range.
    const float farOffset = 1 - far * farSlope, nearOffset = 1 - near * nearSlope;
    properties.SetVector("_BlurParams"_id, {-nearSlope, -nearOffset, farSlope, farOffset});
    // The third value is the depth at which both lines meet, 4.67 / 26.67 = 0.175 in the example.
    properties.SetVector("_BlurCoe"_id, {0, 0, (farOffset - nearOffset) / (nearSlope - farSlope), 0});
}

/// What the steps of one frame share: two targets of half size that are drawn to in turn.
struct Chain {
    PostProcessRenderContext& context;
    PropertySheet& sheet;
    float heightScale, maxRadius;
    // After each `Advance`, `src` names the newest result and `dst` may be overwritten.
    PropertyId src = "_ColorAndCoc2"_id, dst = "_ColorAndCoc"_id;

    ScreenTemporary HalfSize(RenderTextureFormat format, int depthBits = 0, FilterMode filter = FilterMode::Bilinear) const
    {
        return {
            .size = context.SizeDividedBy(2), .format = format, .depthBits = depthBits, .filter = filter, .dynamicScale = true};
    }
    void SetOffsets(const Vector4& offsets) { sheet.properties.SetVector("_Offsets"_id, offsets); }
    void Advance(Pass pass)
    {
        context.Draw(src, dst, sheet, pass);
        std::swap(src, dst);
    }
};

class CinematicDOFRenderer final : public EffectRenderer<CinematicDOF>
{
public:
    using EffectRenderer::EffectRenderer;

    int GetCameraFlags() const override { return DepthTexture; }
    void OnDisable() override { drawArgs = points = nullptr; }

    void Render(PostProcessRenderContext& context) override
    {
        PropertySheet& sheet = context.ClearedSheet(PostProcessResources::cinematicDOF);
        ComputeCocParameters(settings, context.camera().farClip, sheet.properties);
        if (settings.visualizeFocus) return context.Draw(context.source, context.destination, sheet, VisualizeCocExplicit);

        // The radii are given for 720 rows: 10 becomes 15 at 1080. If both end up below half a
        // pixel, the picture is copied unchanged.
        const float heightScale = static_cast<float>(context.height) / 720;
        const float nearRadius = heightScale * settings.nearBlurRadius, farRadius = heightScale * settings.farBlurRadius;
        Chain chain{context, sheet, heightScale, std::max(nearRadius, farRadius)};
        if (chain.maxRadius < 0.5f) return context.Copy(context.source, context.destination);

        const ScreenTemporary colorAndCoc = chain.HalfSize(RenderTextureFormat::ARGBHalf, 24);
        context.GetScreenSpaceTemporaryRT(chain.dst, colorAndCoc);
        context.DrawToTemporary(context.source, chain.src, colorAndCoc, sheet, CaptureCocExplicit);
        if (settings.texture.value) CollectBokeh(chain);

        // Takes the place of the value from `ComputeCocParameters`, which was set for the capture
        // above. The radii are halved because the targets are half size.
        sheet.properties.SetVector("_BlurCoe"_id, {nearRadius * 0.5f, farRadius * 0.5f, 0, 0});
        const PropertyId foreground = settings.dilateNearBlur ? DilateForeground(chain, nearRadius * 0.75f) : 0;
        chain.Advance(CocPrefilter);
        DoCircularBlur(chain, foreground);
        chain.Advance(Median3X3);

        sheet.properties.SetVector("_Convolved_TexelSize"_id, SizeAndTexel(context.sizeAsVector()));
        // Which of the two names this is depends on the number of swaps, and collecting bokeh adds
        // one, so no fixed target can stand here.
        context.command->SetGlobalTexture("_SecondTex"_id, chain.src);
        if (settings.texture.value)
            MergeWithBokeh(chain);
        else
            context.Draw(context.source, context.destination, sheet, MergeExplicit);
        context.ReleaseTemporaries({foreground, chain.src, chain.dst});
    }

private:
    void CheckBuffers()
    {
        if (points) return;
        constexpr int MaxSprites = 90000, SpriteSize = 28;
        points = Make<ComputeBuffer>(MaxSprites, SpriteSize, BufferKind::Append);
        drawArgs = Make<ComputeBuffer>(1, 16, BufferKind::IndirectArguments);
        // Vertex count, instance count, first vertex and first instance. The vertex count is
        // filled in by `MergeWithBokeh`.
        drawArgs->SetData(std::array{0, 1, 0, 0});
    }

    void CollectBokeh(Chain& chain)
    {
        CheckBuffers();
        PostProcessRenderContext& context = chain.context;
        const PropertyId blurred = "_Blurred"_id;
        context.DrawToTemporary(chain.src, blurred, chain.HalfSize(RenderTextureFormat::ARGBHalf), chain.sheet, BoxBlur);
        chain.SetOffsets({0, 1.5f, 0, 1.5f});
        // `dst` serves as scratch between the two directions of the blur; its contents are not
        // needed, as the next `Advance` draws over it. `src` has to stay untouched for that step.
        context.Draw(blurred, chain.dst, chain.sheet, BlurAlphaWeighted);
        chain.SetOffsets({1.5f, 0, 0, 1.5f});
        context.Draw(chain.dst, blurred, chain.sheet, BlurAlphaWeighted);

        context.command->SetGlobalTexture("_BlurredColor"_id, blurred);
        chain.sheet.properties.SetFloat("_SpawnHeuristic"_id, settings.spawnHeuristic);
        chain.sheet.properties.SetVector("_BokehParams"_id, {chain.heightScale * settings.scale, settings.intensity,
                                                             settings.threshold, chain.maxRadius * 0.75f});
        // While this is bound, the pass can append points to the buffer besides drawing to `dst`.
        // The binding is removed right after, so that later draws do not write there.
        context.command->SetRandomWriteTarget(1, points.Get());
        chain.Advance(BokehCollect);
        context.command->ClearRandomWriteTargets();
        context.ReleaseTemporaries({blurred});
    }

    // Spreads the near blur amount in two steps, first vertically, then horizontally. The caller
    // has to release the returned target.
    static PropertyId DilateForeground(Chain& chain, float radius)
    {
        const PropertyId dilated = "_BlurredFgCoc"_id, halfway = "_BlurredFgCoc2"_id;
        chain.SetOffsets({0, radius, 0, 0});
        chain.context.DrawToTemporary(chain.src, halfway, chain.HalfSize(RenderTextureFormat::RGHalf), chain.sheet,
                                      DilateFgCocFromColor);
        chain.SetOffsets({radius, 0, 0, 0});
        chain.context.DrawToTemporary(halfway, dilated, chain.HalfSize(RenderTextureFormat::RGHalf, 0, FilterMode::Point),
                                      chain.sheet, DilateFgCoc);
        chain.context.ReleaseTemporaries({halfway});
        return dilated;
    }

    static void DoCircularBlur(Chain& chain, PropertyId foreground)
    {
        // Radii above 10 pixels, already scaled to the screen height, get the costlier blur.
        const bool isWide = chain.maxRadius > 10;
        if (!foreground) return chain.Advance(isWide ? CircleBlur : CircleBlurLowQuality);
        chain.context.command->SetGlobalTexture("_SecondTex"_id, foreground);
        chain.Advance(isWide ? CircleBlurWithDilatedFg : CircleBlowLowQualityWithDilatedFg);
    }

    void MergeWithBokeh(Chain& chain)
    {
        PostProcessRenderContext& context = chain.context;
        CommandBuffer& cmd = *context.command;
        const PropertyId merged = "_CDofTemp"_id;
        context.DrawToTemporary(context.source, merged, {.format = RenderTextureFormat::ARGBHalf, .dynamicScale = true},
                                chain.sheet, MergeExplicit);

        const Vector4 texel = TexelSize(context.sizeAsVector());
        cmd.SetRenderTarget(merged);
        // Writes the number of collected points over the vertex count in `drawArgs`, so the draw
        // below makes one vertex for each. It must come after the collecting pass and before that
        // draw.
        cmd.CopyCounter(points.Get(), drawArgs.Get(), 0);
        chain.sheet.properties.SetTexture("_MainTex"_id, settings.texture.value.Get());
        chain.sheet.properties.SetBuffer("pointBuffer"_id, points.Get());
        chain.sheet.properties.SetVector("_ScreenSize"_id, {texel.x, texel.y, chain.maxRadius * 0.75f, 0});
        cmd.DrawProceduralIndirect(Matrix4::Identity, chain.sheet.material.Get(), BokehApply, MeshTopology::Points,
                                   drawArgs.Get(), 0, &chain.sheet.properties);
        context.Copy(merged, context.destination);
        cmd.ReleaseTemporary(merged);
    }

    Held<ComputeBuffer> points, drawArgs;  // of the sprites
};

}

void CinematicDOF::OverrideWithDOF(const DepthOfField& mobileSettings)
{
    // An aperture value of 7 counts as 1, so a density of 0.5 then gives a radius of 7.5, which
    // `Render` still scales by the height. `texture`, `scale` and `intensity` are not overridden,
    // so sprites appear only if this effect has a texture of its own.
    const float opening = static_cast<float>(mobileSettings.aperture.value) / 7;
    enabled.Override(mobileSettings.enabled);
    focusPlane.Override(mobileSettings.focusDistance);
    range.Override(mobileSettings.focalLength);
    farBlurRadius.Override(mobileSettings.farFieldDensity * 15 * opening);
    nearBlurRadius.Override(mobileSettings.nearFieldDensity * 15 * opening);
    nearFalloff.Override(30);
    farFalloff.Override(40);
    spawnHeuristic.Override(0.15f);
    threshold.Override(0.25f);
    dilateNearBlur.Override(true);
}

void CinematicDOF::Describe(TypeBuilder<CinematicDOF>& t)
{
    DescribeEffect<CinematicDOFRenderer>(t, "Host.PostProcessing.CinematicDOF", "CinematicDOF");
    t.Saved("visualizeFocus", &CinematicDOF::visualizeFocus);
    t.Saved("dilateNearBlur", &CinematicDOF::dilateNearBlur);
    t.Saved("focusPlane", &CinematicDOF::focusPlane);
    t.Saved("range", &CinematicDOF::range);
    t.Saved("nearFalloff", &CinematicDOF::nearFalloff);
    t.Saved("farFalloff", &CinematicDOF::farFalloff);
    t.Saved("nearBlurRadius", &CinematicDOF::nearBlurRadius);
    t.Saved("farBlurRadius", &CinematicDOF::farBlurRadius);
    t.Saved("texture", &CinematicDOF::texture);
    t.Saved("scale", &CinematicDOF::scale);
    t.Saved("intensity", &CinematicDOF::intensity);
    t.Saved("threshold", &CinematicDOF::threshold);
    t.Saved("spawnHeuristic", &CinematicDOF::spawnHeuristic);
}

static const Registered<CinematicDOF> registered;

}

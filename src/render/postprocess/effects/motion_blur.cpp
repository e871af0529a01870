/*
 * Blurs moving parts of the picture along their motion vectors. A render packs the velocities into
 * a texture, reduces them step by step to the fastest one per tile and its neighbours, and then
 * gathers samples from the source along those directions. The blur radius follows the screen
 * height and fixes the tile size, so the two must be computed together.
 */
#include "render/postprocess/effects/motion_blur.h"

#include "host/render/device_caps.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

class MotionBlurRenderer final : public EffectRenderer<MotionBlur>
{
public:
    using EffectRenderer::EffectRenderer;

    int GetCameraFlags() const override { return MotionVectorTexture; }

    void Render(PostProcessRenderContext& context) override
    {
        // Reading the flag also clears it, so just one frame after a reset is copied unblurred.
        if (std::exchange(resetHistory, false)) return context.Copy(context.source, context.destination);

        const ScopedSample sample(context, "MotionBlur");
        PropertySheet& sheet = context.Sheet(PostProcessResources::motionBlur);
        // Five percent of the height: 1080 rows give 54 pixels. Below 20 rows the integer division
        // gives 0, and the minimum of 1 keeps the reciprocal finite.
        const int maxBlurPixels = std::max(5 * context.height / 100, 1);
        sheet.properties.SetFloat("_VelocityScale"_id, settings.shutterAngle / 360);
        sheet.properties.SetInt("_MaxBlurRadius"_id, maxBlurPixels);
        sheet.properties.SetFloat("_RcpMaxBlurRadius"_id, 1 / static_cast<float>(maxBlurPixels));

        const PropertyId velocity = "_VelocityTex"_id, neighborMax = "_NeighborMaxTex"_id;
        context.DrawToTemporary(context.source, velocity, TargetOf(context.size(), PackedFormat()), sheet, VelocitySetup);
        // The tile is rounded up to a multiple of 8, as the reduction goes through an eighth of
        // the size first: 54 becomes 56.
        FindFastestNeighbors(context, sheet, velocity, neighborMax, RuntimeUtilities::DivideAndRoundUp(maxBlurPixels, 8) * 8);

        // Halved, then limited: 10 samples give 5 loops, 0 or 1 still gives one, and 128 or more
        // give 64.
        sheet.properties.SetInt("_LoopCount"_id, std::clamp(settings.sampleCount / 2, 1, 64));
        context.Draw(context.source, context.destination, sheet, Reconstruction);
        context.ReleaseTemporaries({velocity, neighborMax});
    }

private:
    enum Pass { VelocitySetup, TileMax1, TileMax2, TileMaxV, NeighborMax, Reconstruction };

    static RenderTextureFormat PackedFormat()
    {
        return DeviceCaps::current().Supports(RenderTextureFormat::ARGB2101010) ? RenderTextureFormat::ARGB2101010
                                                                                : RenderTextureFormat::ARGB32;
    }

    static ScreenTemporary TargetOf(Vector2Int size, RenderTextureFormat format)
    {
        // Point filtering keeps neighbouring velocities from being mixed when a pass samples them.
        return {.size = size, .format = format, .linear = true, .filter = FilterMode::Point};
    }

    static void FindFastestNeighbors(PostProcessRenderContext& context, PropertySheet& sheet, PropertyId velocity,
                                     PropertyId result, int tileSize)
    {
        const bool hasHalf = DeviceCaps::current().Supports(RenderTextureFormat::RGHalf);
        PropertyId last = velocity;
        // Each step reads the last result and then releases it. The velocity texture is spared,
        // because the reconstruction still needs it; the caller releases it along with the final
        // result.
        const auto reduce = [&](PropertyId to, int divisor, Pass pass) {
            context.DrawToTemporary(
                last, to, TargetOf(context.SizeDividedBy(divisor), hasHalf ? RenderTextureFormat::RGHalf : PackedFormat()), sheet,
                pass);
            if (last != velocity) context.command->ReleaseTemporary(last);
            last = to;
        };
        reduce("_Tile2RT"_id, 2, TileMax1);
        reduce("_Tile4RT"_id, 4, TileMax2);
        reduce("_Tile8RT"_id, 8, TileMax2);

        // Centres the loop on the tile: 56 pixels are 7 texels at an eighth of the size, so the
        // offset is -3 and the samples run from -3 to 3.
        const float offset = static_cast<float>(tileSize / 8 - 1) * -0.5f;
        sheet.properties.SetVector("_TileMaxOffs"_id, {offset, offset, 0, 0});
        sheet.properties.SetInt("_TileMaxLoop"_id, tileSize / 8);
        reduce("_TileVRT"_id, tileSize, TileMaxV);
        // Same divisor as the step before: this pass looks at neighbouring tiles and shrinks
        // nothing.
        reduce(result, tileSize, NeighborMax);
    }
};

}

bool MotionBlur::IsEnabledAndSupported(const PostProcessRenderContext& context) const
{
    // A shutter angle of 0 would scale the velocities to zero, so the passes are skipped.
    return enabled && shutterAngle > 0 && DeviceCaps::current().motionVectors && context.HasScreenSize();
}

void MotionBlur::Describe(TypeBuilder<MotionBlur>& t)
{
    DescribeEffect<MotionBlurRenderer>(t, "Host.PostProcessing.MotionBlur", "Motion Blur");
    t.Saved("shutterAngle", &MotionBlur::shutterAngle);
    t.Saved("sampleCount", &MotionBlur::sampleCount);
}

static const Registered<MotionBlur> registered;

}

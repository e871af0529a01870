/*
 * Draws the three morphological passes: edges are found in the source, turned into blend weights,
 * and the weights then steer a last draw of the source into the destination. The two results in
 * between are temporaries of the picture's size, taken and released within one call. The look-up
 * textures stay with the object between frames, while the sheet is shared by shader name and set
 * up afresh in each call.
 */
#include "host/object/describe.h"
#include "render/postprocess/antialiasing/antialiasing.h"
#include "render/postprocess/drawing/post_process_render_context.h"

namespace Draxen::PostProcessing
{

bool SubpixelMorphologicalAntialiasing::IsSupported(const PostProcessRenderContext& context)
{
    return TemporalAntialiasing::IsSupported(context);
}

static std::string_view PresetOf(SMAAQualityLevel level)
{
    switch (level) {
        case SMAAQualityLevel::Low: return "SMAA_PRESET_LOW";
        case SMAAQualityLevel::Medium: return "SMAA_PRESET_MEDIUM";
        // Anything but the two lower levels, a number out of range included, gets the high preset.
        default: return "SMAA_PRESET_HIGH";
    }
}

void SubpixelMorphologicalAntialiasing::Render(PostProcessRenderContext& context)
{
    enum Pass { EdgeDetection, BlendWeights, NeighborhoodBlending };
    // The sheet keeps its keywords between calls, so without the clearing a preset enabled at an
    // earlier quality would stay on beside the new one.
    PropertySheet& sheet = context.ClearedSheet(PostProcessResources::subpixelMorphologicalAntialiasing);
    if (!areaTex) areaTex = PostProcessResources::LoadResources<Texture2D>(PostProcessResources::SMAA_AREA_TEXTURE);
    if (!searchTex) searchTex = PostProcessResources::LoadResources<Texture2D>(PostProcessResources::SMAA_SEARCH_TEXTURE);
    sheet.properties.SetVector("_SMAARTMetrics"_id, TexelSize(context.sizeAsVector()));
    sheet.properties.SetTexture("_AreaTex"_id, areaTex.Get());
    sheet.properties.SetTexture("_SearchTex"_id, searchTex.Get());
    sheet.EnableKeyword(PresetOf(qualityLevel));

    const PropertyId edges = "_SMAAEdgeTex"_id, weights = "_SMAABlendTex"_id;
    const ScreenTemporary target{.format = RenderTextureFormat::ARGB32};
    context.DrawToTemporary(context.source, edges, target, sheet, EdgeDetection, true);
    context.DrawToTemporary(edges, weights, target, sheet, BlendWeights, true);
    // The last pass already takes the source as its input, and the weights are known just by an id
    // in the buffer, so they reach the shader as a global.
    context.command->SetGlobalTexture("_BlendTex"_id, weights);
    context.Draw(context.source, context.destination, sheet, NeighborhoodBlending);
    context.ReleaseTemporaries({edges, weights});
}

void SubpixelMorphologicalAntialiasing::Describe(TypeBuilder<SubpixelMorphologicalAntialiasing>& t)
{
    t.Name("Host.PostProcessing.SubpixelMorphologicalAntialiasing");
    t.Saved("qualityLevel", &SubpixelMorphologicalAntialiasing::qualityLevel);
}

void FastApproximateAntialiasing::Describe(TypeBuilder<FastApproximateAntialiasing>& t)
{
    using T = FastApproximateAntialiasing;
    t.Name("Host.PostProcessing.FastApproximateAntialiasing");
    t.Saved("highQuality", &T::highQuality);
    t.Saved("sharpen", &T::sharpen);
    t.Saved("supportAlpha", &T::supportAlpha);
    t.Saved("sharpness", &T::sharpness);
    t.Saved("rangeOffset", &T::rangeOffset);
}

static const Registered<FastApproximateAntialiasing, SubpixelMorphologicalAntialiasing> registered;

}

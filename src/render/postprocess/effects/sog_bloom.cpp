/*
 * Renders a bloom as a pyramid of passes over one shader. The Threshold pass makes a quarter-size
 * picture, which is shrunk in four steps to 1/64 of the size and then enlarged in three steps back
 * to 1/8. Each enlarging step also binds the shrunk picture of its own size, so that the pass can
 * read both. The last result is bound for the composite, which draws the source into the
 * destination.
 */
#include "render/postprocess/effects/bloom.h"

#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

static void RenderSOGBloom(SOGBloom& settings, PostProcessRenderContext& context)
{
    enum Pass { Downsample, Upsample, Composite, Threshold };
    CommandBuffer& cmd = *context.command;
    const ScopedSample sample(context, "SOGBloom");
    PropertySheet& sheet = context.Sheet("Hidden/SOGBloom");
    sheet.properties.SetColor("_BloomThreshold"_id, settings.bloomThreshold);
    sheet.properties.SetFloat("_BloomDownScale"_id, settings.bloomDownsampleScale);
    sheet.properties.SetFloat("_BloomUpScaleLower"_id, settings.bloomUpsampleScaleLower);
    sheet.properties.SetFloat("_BloomUpScaleUpper"_id, settings.bloomUpsampleScaleUpper);
    sheet.properties.SetFloat("_BloomIntensity"_id, settings.bloomIntensity);

    const PropertyId bright = "_Downsample4Texture"_id;
    const PropertyId down[] = {"_BloomDownSampled8"_id, "_BloomDownSampled16"_id, "_BloomDownSampled32"_id,
                               "_BloomDownSampled64"_id};
    const PropertyId up[] = {"_BloomUpSampled8"_id, "_BloomUpSampled16"_id, "_BloomUpSampled32"_id};
    // The shift doubles the divisor at each level: 8, 16, 32 and 64 for `i` from 0 to 3. `up[i]`
    // and `down[i]` therefore have the same size.
    const auto levelOf = [&](int i) { return ScreenTemporary{context.SizeDividedBy(8 << i), RenderTextureFormat::ARGBHalf}; };

    context.DrawToTemporary(context.source, bright, {context.SizeDividedBy(4)}, sheet, Threshold);
    PropertyId last = bright;
    // `std::exchange` hands over the previous result as the source and makes `down[i]` the next
    // one.
    for (int i = 0; i < 4; ++i) context.DrawToTemporary(std::exchange(last, down[i]), down[i], levelOf(i), sheet, Downsample);
    // Starts at 2 because `last` is still `down[3]`, the smallest picture: 1/64 goes into `up[2]`
    // at 1/32, and the loop ends with `up[0]` at 1/8.
    for (int i = 2; i >= 0; --i) {
        cmd.SetGlobalTexture("_UpsampleTex"_id, down[i]);
        context.DrawToTemporary(std::exchange(last, up[i]), up[i], levelOf(i), sheet, Upsample);
    }
    cmd.SetGlobalTexture("_BloomTex"_id, last);
    context.Draw(context.source, context.destination, sheet, Composite);
    context.ReleaseTemporaries({bright, down[0], down[1], down[2], down[3], up[0], up[1], up[2]});
}

void SOGBloom::Describe(TypeBuilder<SOGBloom>& t)
{
    DescribeEffect<StatelessRenderer<SOGBloom, RenderSOGBloom>>(t, "Host.PostProcessing.SOGBloom", "SOGBloom");
    t.Saved("bloomThreshold", &SOGBloom::bloomThreshold);
    t.Saved("bloomDownsampleScale", &SOGBloom::bloomDownsampleScale);
    t.Saved("bloomUpsampleScaleLower", &SOGBloom::bloomUpsampleScaleLower);
    t.Saved("bloomUpsampleScaleUpper", &SOGBloom::bloomUpsampleScaleUpper);
    t.Saved("bloomIntensity", &SOGBloom::bloomIntensity);
}

static const Registered<SOGBloom> registered;

}

/*
 * Turns the bright parts of the picture into a glow for the shared uber shader. `Render` derives
 * the number of pyramid levels, fills a prefiltered target, shrinks it level by level, enlarges it
 * back into that same target and publishes it as a global texture. With auto exposure on, the
 * smallest level is also reduced to a single pixel on the way. The settings hold their thresholds
 * in gamma space, and they are converted to linear when the shader values are set. The names of
 * the targets stay with the renderer between frames, while the pyramid is drawn anew in each.
 */
#include "render/postprocess/effects/bloom.h"

#include "core/text.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/color_utilities.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

using BloomQuality = PostProcessQuality::BloomModel;

class BloomRenderer final : public EffectRenderer<Bloom>
{
public:
    using EffectRenderer::EffectRenderer;

    void Render(PostProcessRenderContext& context) override
    {
        const ScopedSample sample(context, "Bloom");
        const Vector2Int size = context.SizeDividedBy(std::max(BloomQuality::scaleSize, 1));
        // One level per halving of the height, shifted by the radius. At 540 rows and radius 4
        // this is 9.08 + 4 - 8 = 5.08: five levels, while the fraction goes into the sample scale,
        // 0.58. Small sizes can end up below zero; the clamp then leaves one level.
        const float depth = std::log2(static_cast<float>(size.y)) + settings.radius - 8;
        const float sampleScale = 0.5f + depth - std::trunc(depth);
        GetBloomTex(context, SetUpSheet(context, sampleScale), size, std::clamp(Mathx::ToInt(depth), 1, k_MaxPyramidBlurLevel));

        PropertySheet& uber = *context.uberSheet;
        uber.properties.SetVector("_Bloom_Settings"_id,
                                  {sampleScale, settings.intensity, BloomQuality::fastMode ? 1.0f : 0.0f, 0});
        // One of the two keywords is set, by the same test that picks the target format and
        // decides whether the exposure is measured.
        uber.EnableKeyword(MeasuresExposure() ? "AUTO_EXPOSURE" : "BLOOM");
    }

private:
    enum Pass { Prefilter, FirstDownsample, Downsample, Upsample, LastUpsample, FastPrefilter };
    static constexpr int k_MaxPyramidBlurLevel = 16;

    struct Level {
        PropertyId id = 0;  // named after the format and size of its first frame
        Vector2Int size;
    };

    bool MeasuresExposure() const { return settings.autoExposureIntensity > 0.001f; }

    ScreenTemporary TargetOf(const PostProcessRenderContext& context, Vector2Int size) const
    {
        return {.size = size,
                .format = MeasuresExposure() ? RenderTextureFormat::ARGBHalf : context.sourceFormat,
                .linear = true,
                .dynamicScale = true};
    }

    PropertySheet& SetUpSheet(PostProcessRenderContext& context, float sampleScale) const
    {
        PropertySheet& sheet = context.ClearedSheet(PostProcessResources::bloom);
        const float threshold = settings.thresholdLinear();
        // The small addition keeps `0.25f / knee` finite when `softKnee` is 0. With a linear
        // threshold of 1 and a soft knee of 0.5 the curve is about (0.5, 1, 0.5): the soft band
        // starts at 0.5 and is 1 wide.
        const float knee = threshold * settings.softKnee + 0.00001f;
        sheet.properties.SetFloat("_Threshold"_id, threshold);
        sheet.properties.SetFloat("_StartMultiBloom"_id, settings.startMultiBloom);
        sheet.properties.SetFloat("_ThresholdFar"_id, settings.thresholdLinearFar());
        sheet.properties.SetFloat("_ThresholdFarPow"_id, 1 / settings.thresholdFarScale);
        sheet.properties.SetVector("_Curve"_id, {threshold - knee, knee * 2, 0.25f / knee, 0});
        sheet.properties.SetFloat("_SampleScale"_id, sampleScale);
        sheet.properties.SetFloat("_HackRadius"_id, settings.hackRadius);
        sheet.properties.SetFloat("_HackBrightness"_id, settings.hackBrightness);
        if (settings.antiFlicker) sheet.EnableKeyword("ANTI_FLICKER");
        return sheet;
    }

    // `iterations` must be 1 to 16: with 0, `levels.size() - 1` would wrap around and there would
    // be no `levels[0]`, and more would run past `pyramid`. `Render` clamps it.
    void GetBloomTex(PostProcessRenderContext& context, PropertySheet& sheet, Vector2Int size, int iterations)
    {
        CommandBuffer& cmd = *context.command;
        const auto draw = [&](const TargetId& from, const Level& to, Pass pass) { context.Draw(from, to.id, sheet, pass); };

        Allocate(context, prefiltered, size, "[Bloom]prefiltered {0} {1}x{2}", 0);
        draw(context.source, prefiltered, BloomQuality::fastMode ? FastPrefilter : Prefilter);

        const std::span<Level> levels(pyramid, static_cast<size_t>(iterations));
        const Level* last = &prefiltered;
        // Each level is half the one before, rounded down: 960 x 540 gives 480 x 270, 240 x 135,
        // 120 x 67, 60 x 33 and 30 x 16.
        for (size_t i = 0; i < levels.size(); ++i) {
            Allocate(context, levels[i], {last->size.x / 2, last->size.y / 2}, "[Bloom]m_BlurBuffer1_{3} {0} {1}x{2}", i);
            draw(last->id, levels[i], i == 0 ? FirstDownsample : Downsample);
            last = &levels[i];
        }

        cmd.SetGlobalFloat("_AutoExposure_Intensity"_id, settings.autoExposureIntensity);
        if (MeasuresExposure()) MeasureExposure(context, last->id);

        // `Load` keeps what the way down left in the larger level, so the pass can build on it.
        // With a single level the loop does nothing.
        for (size_t i = levels.size() - 1; i > 0; --i) {
            RuntimeUtilities::BlitFullscreenTriangle(cmd, levels[i].id, levels[i - 1].id, sheet, Upsample, LoadAction::Load);
        }
        draw(levels[0].id, prefiltered, LastUpsample);

        context.PublishTemporary("_BloomTex"_id, prefiltered.id);
        cmd.SetGlobalTexture("_FirstBloomTex"_id, prefiltered.id);           // the uber shader's: SOGBloom replaces the other
        if (!std::ranges::count(context.preserveTempRT, "_ColorBuffer"_id))  // else the sun shafts are in it
            cmd.SetGlobalTexture("_ColorBuffer"_id, RuntimeUtilities::blackTexture());
        // The prefiltered target is not among these, since the uber shader still reads it after
        // this method.
        for (const Level& level : levels) cmd.ReleaseTemporary(level.id);
    }

    void Allocate(PostProcessRenderContext& context, Level& level, Vector2Int size, std::string_view namePattern,
                  size_t number) const
    {
        // Repeated halving can reach 0, so the size is raised to one pixel. The raised size is
        // stored because the next level is derived from it.
        level.size = PostProcessRenderContext::AtLeastOnePixel(size);
        const ScreenTemporary target = TargetOf(context, level.size);
        // The name is made once and kept, even if the size or format changes later; only the
        // target behind it follows.
        if (!level.id)
            level.id = PropertyKey(Format(namePattern, FormatName(target.format), level.size.x, level.size.y, number)).id;
        context.GetScreenSpaceTemporaryRT(level.id, target);
    }

    void MeasureExposure(PostProcessRenderContext& context, PropertyId smallestLevel) const
    {
        PropertySheet& sheet = context.ClearedSheet(PostProcessResources::AutoExposure);
        const PropertyId coarse = "[AutoExposure]_4x2"_id, mean = "[AutoExposure]_1x1"_id, previous = "[AutoExposure]_Pre_1x1"_id;
        ScreenTemporary target = TargetOf(context, {4, 2});
        target.dynamicScale = false;  // else the picture would get brighter with fewer pixels
        context.GetScreenSpaceTemporaryRT(coarse, target);
        context.GetScreenSpaceTemporaryRT(mean, TargetOf(context, {1, 1}));
        context.GetScreenSpaceTemporaryRT(previous, TargetOf(context, {1, 1}));
        context.Copy(smallestLevel, coarse);
        // Bound before the draw, so that the shader can read it; the copy of the new mean into it
        // must come after that draw.
        context.PublishTemporary("_AutoExposureTex1"_id, previous);
        context.Draw(coarse, mean, sheet, 0, true);
        context.Copy(mean, previous);
        context.PublishTemporary("_AutoExposureTex"_id, mean);
        context.PublishTemporary("_AutoExposureTex0"_id, coarse);
    }

    Level prefiltered, pyramid[k_MaxPyramidBlurLevel];
};

}

float Bloom::thresholdLinear() const
{
    return ColorUtilities::GammaToLinear(threshold);
}

void Bloom::SetThresholdLinear(float value)
{
    threshold.value = ColorUtilities::LinearToGamma(value);
}

float Bloom::thresholdLinearFar() const
{
    return ColorUtilities::GammaToLinear(thresholdFar);
}

void Bloom::SetThresholdLinearFar(float value)
{
    thresholdFar.value = ColorUtilities::LinearToGamma(value);
}

bool Bloom::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    return enabled && intensity > 0 && BloomQuality::avaliable;
}

// Covers each setting but `autoExposureIntensity`, which keeps its own value, so an animated bloom
// can still measure the exposure.
void Bloom::OverrideWithAnimation(const PostProcessAnimationAdapter::BloomModel& model)
{
    enabled.Override(model.enabled);
    intensity.Override(model.intensity);
    threshold.Override(model.threshold);
    thresholdFar.Override(model.thresholdFar);
    startMultiBloom.Override(model.startMultiBloom);
    thresholdFarScale.Override(model.thresholdFarScale);
    softKnee.Override(model.softKnee);
    radius.Override(model.radius);
    antiFlicker.Override(model.antiFlicker);
    hackRadius.Override(model.hackRadius);
    hackBrightness.Override(model.hackBrightness);
}

void Bloom::Describe(TypeBuilder<Bloom>& t)
{
    DescribeEffect<BloomRenderer>(t, "Host.PostProcessing.Bloom", "Bloom");
    t.Saved("intensity", &Bloom::intensity);
    t.Saved("threshold", &Bloom::threshold);
    t.Saved("thresholdFar", &Bloom::thresholdFar);
    t.Saved("startMultiBloom", &Bloom::startMultiBloom);
    t.Saved("thresholdFarScale", &Bloom::thresholdFarScale);
    t.Saved("softKnee", &Bloom::softKnee);
    t.Saved("radius", &Bloom::radius);
    t.Saved("antiFlicker", &Bloom::antiFlicker);
    t.Saved("hackBrightness", &Bloom::hackBrightness);
    t.Saved("hackRadius", &Bloom::hackRadius);
    t.Saved("autoExposureIntensity", &Bloom::autoExposureIntensity);
}

static const Registered<Bloom> registered;

}

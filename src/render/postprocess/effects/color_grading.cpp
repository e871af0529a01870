/*
 * Bakes the colour corrections into a 1024 x 32 strip, so that the uber shader can look the result
 * up instead of computing the whole chain for each pixel. Every render makes sure the strip
 * exists, fills the baker sheet, draws the strip and then binds it to the uber sheet. The eight
 * curves travel in a small texture of their own, which is uploaded again only after a change. The
 * renderer keeps both textures between renders and destroys them in Release.
 */
#include "render/postprocess/effects/color_grading.h"

#include "host/object/hide_flags.h"
#include "host/render/device_caps.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/color_utilities.h"
#include "render/postprocess/settings/describe_effect.h"
#include "render/shader_values.h"

#include <cstring>

namespace Draxen::PostProcessing
{

namespace
{

// Clamping keeps a lookup at one edge of the table from blending with the opposite edge; bilinear
// filtering blends neighbouring entries.
void SetUpLookup(Texture& texture, const char* name)
{
    texture.name = name;
    texture.hideFlags = HideFlags::NotSaved;
    texture.filterMode = FilterMode::Bilinear;
    texture.wrapMode = TextureWrap::Clamp;
    texture.anisoLevel = 0;
}

class ColorGradingRenderer final : public EffectRenderer<ColorGrading>
{
public:
    using EffectRenderer::EffectRenderer;

    void Render(PostProcessRenderContext& context) override
    {
        CheckStrip();
        PropertySheet& baker = context.Sheet(PostProcessResources::lut2DBaker);
        // The sheet comes from the context, so keywords of an earlier use could otherwise still be
        // set.
        baker.ClearKeywords();
        SetCorrections(baker.properties);
        Bake(context, baker);

        PropertySheet& uber = *context.uberSheet;
        uber.EnableKeyword("COLOR_GRADING");
        // For reading the strip: 1/1024, 1/32 and the last slice, 31. The baker gets a different
        // vector under the same name in SetCorrections.
        uber.properties.SetVector("_Lut2D_Params"_id, {1 / (Side * Side), 1 / Side, Side - 1, 0});
        uber.properties.SetTexture("_Lut2D"_id, strip.Get());
        context.command->SetGlobalFloat("_RenderViewportScaleFactor"_id, 1);
    }

    void Release() override
    {
        DestroyOwned(strip);
        DestroyOwned(gradingCurves);
    }

private:
    // Passed to Draw as pass numbers, so the order must match the passes of the baker shader.
    enum Pass { LutGenLDRFromScratch, LutGenLDR };
    static constexpr int k_Lut2DSize = 32;
    // A float, because 1 / (Side * Side) in integers would be 0.
    static constexpr float Side = k_Lut2DSize;

    void CheckStrip()
    {
        using enum RenderTextureFormat;
        // A render texture can lose its device resource while the object lives on, so a strip that
        // is no longer created is replaced.
        if (strip && strip->IsCreated()) return;
        DestroyOwned(strip);
        const DeviceCaps& caps = DeviceCaps::current();
        // Half floats are preferred, then ten bits a channel, then eight, each step storing the
        // graded colours more coarsely.
        const RenderTextureFormat format = caps.Supports(ARGBHalf) ? ARGBHalf : caps.Supports(ARGB2101010) ? ARGB2101010 : ARGB32;
        strip = New<RenderTexture>(k_Lut2DSize * k_Lut2DSize, k_Lut2DSize, 0, format, true);
        SetUpLookup(*strip, "Color Grading Strip Lut");
        strip->Create();
    }

    void SetCorrections(PropertyValues& baker)
    {
        using namespace ColorUtilities;
        const ColorGrading& s = settings;
        const auto mixer = [](float r, float g, float b) { return Vector4{r, g, b, 0} / 100; };
        // Half a texel in x and in y, then a stretch of 32/31. A texel centre at 31.5/32 less half
        // a texel is 31/32, and the stretch makes that exactly 1, so the last entry stands for
        // full intensity.
        baker.SetVector("_Lut2D_Params"_id, {Side, 0.5f / (Side * Side), 0.5f / Side, Side / (Side - 1)});
        baker.SetVector("_ColorBalance"_id, AsVector4(ComputeColorBalance(s.temperature, s.tint)));
        baker.SetColor("_ColorFilter"_id, s.colorFilter);
        // The settings are centred on 0 but the factors on 1: a saturation of -100 gives 0, 0
        // gives 1 and 100 gives 2. A hue shift of 180 degrees becomes 0.5.
        baker.SetVector("_HueSatCon"_id, {s.hueShift / 360, s.saturation / 100 + 1, s.contrast / 100 + 1, 0});
        baker.SetVector("_ChannelMixerRed"_id, mixer(s.mixerRedOutRedIn, s.mixerRedOutGreenIn, s.mixerRedOutBlueIn));
        baker.SetVector("_ChannelMixerGreen"_id, mixer(s.mixerGreenOutRedIn, s.mixerGreenOutGreenIn, s.mixerGreenOutBlueIn));
        baker.SetVector("_ChannelMixerBlue"_id, mixer(s.mixerBlueOutRedIn, s.mixerBlueOutGreenIn, s.mixerBlueOutBlueIn));
        // The default trackballs (1, 1, 1, 0) give a lift of 0, an inverse gamma of 1 and a gain
        // of 1.
        baker.SetVector("_Lift"_id, AsVector4(ColorToLift(s.lift)));
        baker.SetVector("_InvGamma"_id, AsVector4(ColorToInverseGamma(s.gamma)));
        baker.SetVector("_Gain"_id, AsVector4(ColorToGain(s.gain)));
        baker.SetFloat("_Brightness"_id, (s.brightness + 100) / 100);
        baker.SetTexture("_Curves"_id, GetCurveTexture().Get());
    }

    void Bake(PostProcessRenderContext& context, PropertySheet& baker)
    {
        const ScopedSample sample(context, "LdrColorGradingLut2D");
        const Ref<Texture> user = settings.ldrLut;
        // A user strip must be a row of square slices, as many as its height: 256 x 16 passes, 512
        // x 16 does not. Without a fitting one the strip is baked from scratch and
        // ldrLutContribution plays no part.
        if (!user || user->width() != user->height() * user->height())
            return context.Draw({}, strip, baker, LutGenLDRFromScratch);
        const Vector2 size = ToVector({user->width(), user->height()});
        baker.properties.SetVector("_UserLut2D_Params"_id, {1 / size.x, 1 / size.y, size.y - 1, settings.ldrLutContribution});
        context.Draw(user, strip, baker, LutGenLDR);
    }

    /// Four curves in the channels of each of its two rows. It is uploaded when they have changed.
    Ref<Texture2D> GetCurveTexture()
    {
        // A new texture must be filled even when every curve equals its copy in uploaded, which
        // Release does not reset.
        bool changed = !gradingCurves;
        if (!gradingCurves) {
            const bool hasHalf = DeviceCaps::current().Supports(TextureFormat::RGBAHalf);
            gradingCurves =
                New<Texture2D>(Spline::k_Precision, 2, hasHalf ? TextureFormat::RGBAHalf : TextureFormat::ARGB32, false, true);
            SetUpLookup(*gradingCurves, "Internal Curves Texture");
        }
        // The order is the layout: the first four curves fill red, green, blue and alpha of row 0,
        // the other four those of row 1. Whatever reads _Curves relies on it.
        const SplineParameter* const curves[] = {&settings.hueVsHueCurve, &settings.hueVsSatCurve, &settings.satVsSatCurve,
                                                 &settings.lumVsSatCurve, &settings.masterCurve,   &settings.redCurve,
                                                 &settings.greenCurve,    &settings.blueCurve};
        for (size_t i = 0; i < std::size(curves); ++i) {
            curves[i]->value.Cache(Time::frameCount);
            const Spline::Samples& samples = curves[i]->value.cachedData();
            // Compares bytes, so a NaN with unchanged bits does not force an upload each time. The
            // loop goes on after a change because Upload writes both rows from uploaded, which
            // must by then hold every current curve.
            if (std::memcmp(&samples, &uploaded[i], sizeof samples) == 0) continue;
            uploaded[i] = samples;
            changed = true;
        }
        if (changed) Upload();
        return gradingCurves;
    }

    void Upload()
    {
        std::array<Color, 2 * Spline::k_Precision> pixels;
        for (size_t i = 0; i < pixels.size(); ++i) {
            // The division picks the row, the product its first curve. For i = k_Precision + 5
            // this is &uploaded[4] with x = 5: the sixth sample of the master, red, green and blue
            // curves.
            const Spline::Samples* row = &uploaded[i / Spline::k_Precision * 4];
            const size_t x = i % Spline::k_Precision;
            pixels[i] = {row[0][x], row[1][x], row[2][x], row[3][x]};
        }
        gradingCurves->SetPixels(pixels);
        gradingCurves->Apply(false);
    }

    Ref<RenderTexture> strip;  // a cube of colours, its slices side by side
    Ref<Texture2D> gradingCurves;
    // The samples last sent to gradingCurves, in the order of the curves array in GetCurveTexture.
    Spline::Samples uploaded[8] = {};
};

}

void ColorGrading::Describe(TypeBuilder<ColorGrading>& t)
{
    DescribeEffect<ColorGradingRenderer>(t, "Host.PostProcessing.ColorGrading", "Color Grading");
    t.Saved("ldrLut", &ColorGrading::ldrLut);
    t.Saved("ldrLutContribution", &ColorGrading::ldrLutContribution);
    t.Saved("temperature", &ColorGrading::temperature);
    t.Saved("tint", &ColorGrading::tint);
    t.Saved("colorFilter", &ColorGrading::colorFilter);
    t.Saved("hueShift", &ColorGrading::hueShift);
    t.Saved("saturation", &ColorGrading::saturation);
    t.Saved("brightness", &ColorGrading::brightness);
    t.Saved("postExposure", &ColorGrading::postExposure);
    t.Saved("contrast", &ColorGrading::contrast);
    t.Saved("mixerRedOutRedIn", &ColorGrading::mixerRedOutRedIn);
    t.Saved("mixerRedOutGreenIn", &ColorGrading::mixerRedOutGreenIn);
    t.Saved("mixerRedOutBlueIn", &ColorGrading::mixerRedOutBlueIn);
    t.Saved("mixerGreenOutRedIn", &ColorGrading::mixerGreenOutRedIn);
    t.Saved("mixerGreenOutGreenIn", &ColorGrading::mixerGreenOutGreenIn);
    t.Saved("mixerGreenOutBlueIn", &ColorGrading::mixerGreenOutBlueIn);
    t.Saved("mixerBlueOutRedIn", &ColorGrading::mixerBlueOutRedIn);
    t.Saved("mixerBlueOutGreenIn", &ColorGrading::mixerBlueOutGreenIn);
    t.Saved("mixerBlueOutBlueIn", &ColorGrading::mixerBlueOutBlueIn);
    t.Saved("lift", &ColorGrading::lift);
    t.Saved("gamma", &ColorGrading::gamma);
    t.Saved("gain", &ColorGrading::gain);
    t.Saved("masterCurve", &ColorGrading::masterCurve);
    t.Saved("redCurve", &ColorGrading::redCurve);
    t.Saved("greenCurve", &ColorGrading::greenCurve);
    t.Saved("blueCurve", &ColorGrading::blueCurve);
    t.Saved("hueVsHueCurve", &ColorGrading::hueVsHueCurve);
    t.Saved("hueVsSatCurve", &ColorGrading::hueVsSatCurve);
    t.Saved("satVsSatCurve", &ColorGrading::satVsSatCurve);
    t.Saved("lumVsSatCurve", &ColorGrading::lumVsSatCurve);
}

static const Registered<ColorGrading> registered;

}

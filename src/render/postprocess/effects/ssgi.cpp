/*
 * Computes indirect light from the picture at a reduced size and composites it onto the picture in
 * place. `Render` draws normals and depth, then the light, optionally mixes it with a history
 * texture, blurs it and writes the result back into `context.source`. Two temporaries trade the
 * roles of input and output through these steps. The history is the one texture kept between
 * pictures; it goes back to the pool when the effect is disabled.
 */
#include "render/postprocess/effects/ssgi.h"

#include "character/face/separable_sss.h"
#include "render/owned_resources.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/effects/depth_reconstruction.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

class SSGIRenderer final : public EffectRenderer<SSGI>
{
public:
    using EffectRenderer::EffectRenderer;

    int GetCameraFlags() const override { return DepthTexture; }
    void OnDisable() override { ReturnToPool(history); }

    void Render(PostProcessRenderContext& context) override
    {
        PropertySheet& sheet = context.Sheet(PostProcessResources::SSGI);
        const ScopedSample sample(context, "SSGI");
        // The size stays fractional here: a width of 1918 divided by 4 gives 479.5, and the texel
        // size is taken from that, while the temporaries get the `Truncated` size.
        const Vector2 exactSize = context.sizeAsVector() / static_cast<float>(Divisor());
        sheet.properties.SetVector("_Target_TexelSize"_id, TexelSize(exactSize));
        sheet.properties.SetVector("_UVToView"_id, UVToView(context.camera()));
        sheet.properties.SetFloat("_Intensity"_id, settings.intensity);

        const Vector2Int size = context.Truncated(exactSize);
        PropertyId light = "_GlobalIllumination"_id, spare = "_NormalDepthTempRT"_id;
        context.DrawToTemporary(context.source, spare,
                                {.size = size, .format = RenderTextureFormat::ARGBHalf, .dynamicScale = true}, sheet,
                                NormalDepth);
        context.DrawToTemporary(context.source, light,
                                {.size = size, .format = RenderTextureFormat::ARGB32, .dynamicScale = true}, sheet,
                                IndirectLight);
        if (settings.taa) {
            CheckHistory(context, size);
            sheet.properties.SetTexture("_GIResultForTaaRT"_id, history.Get());
            context.Draw(light, spare, sheet, Accumulate);
            // The accumulated light is now in what was `spare`. Swapping the names lets the steps
            // below read `light` with or without `taa`.
            std::swap(light, spare);
            // Stored before the blur, so that the blur of one picture isn't fed into the next.
            context.Copy(light, history);
        }
        // The second pass of a round brings the result back to `light`, so it is there after any
        // number of rounds, also after none.
        for (int i = 0; settings.blur && i < std::min(settings.blurIterator.value, MaxBlurIterations); ++i) {
            context.Draw(light, spare, sheet, BlurHorizontal);
            context.Draw(spare, light, sheet, BlurVertical);
        }

        if (settings.onlyGlobalIllumination) {
            context.Copy(light, context.source);
        } else if (settings.taa) {
            // After the swap `spare` is `_GlobalIllumination`, so that temporary receives the
            // picture as it was before the composite draws over the source. `Load` keeps what the
            // source already holds.
            context.Copy(context.source, spare);
            RuntimeUtilities::BlitFullscreenTriangle(*context.command, light, context.source, sheet, Composite, LoadAction::Load);
        } else {
            context.Draw(light, context.source, sheet, Composite);
        }
        context.ReleaseTemporaries({light, spare});
    }

private:
    enum Pass { NormalDepth, IndirectLight, BlurHorizontal, BlurVertical, Composite, Accumulate };
    static constexpr int MaxBlurIterations = 16;

    int Divisor() const
    {
        // Levels 0 to 3 pick a component of `downsampleLevel`: with the defaults, level 2 divides
        // by 4. Another level gives 8. The lower bound of 1 keeps a zero or negative setting from
        // reaching the division.
        const int level = static_cast<int>(PostProcessQuality::ScreenSpaceGI::ssgiLevel);
        return level >= 0 && level < 4 ? std::max(Mathx::ToInt(settings.downsampleLevel.value[level]), 1) : 8;
    }

    /// The history keeps the size that it was created with.
    void CheckHistory(const PostProcessRenderContext& context, Vector2Int size)
    {
        // A texture that has lost its storage on the device is replaced like a missing one.
        if (history && history->IsCreated()) return;
        ReturnToPool(history);
        history = context.GetScreenSpaceTemporaryRT({.size = size, .format = RenderTextureFormat::ARGBHalf});
        history->name = "SSGI History RT";
    }

    Ref<RenderTexture> history;
};

}

bool SSGI::IsEnabledAndSupported(const PostProcessRenderContext&) const
{
    return enabled && PostProcessQuality::MainModel::depthAvaliable &&
           PostProcessQuality::ScreenSpaceGI::ssgiLevel != ssgiQualityLevel::None && !Face::SeparableSSS::SSSon;
}

void SSGI::Describe(TypeBuilder<SSGI>& t)
{
    DescribeEffect<SSGIRenderer>(t, "Host.PostProcessing.SSGI", "SSGI", PostProcessEvent::BeforeForwardAlpha);
    t.Saved("onlyGlobalIllumination", &SSGI::onlyGlobalIllumination);
    t.Saved("intensity", &SSGI::intensity);
    t.Saved("downsampleLevel", &SSGI::downsampleLevel);
    t.Saved("blur", &SSGI::blur);
    t.Saved("blurIterator", &SSGI::blurIterator);
    t.Saved("taa", &SSGI::taa);
}

static const Registered<SSGI> registered;

}

/*
 * Copies the picture for other shaders and materials to use. One renderer makes a blurred copy
 * whenever it is drawn and publishes it under a global name, with a pair of global keywords that
 * say whether it is there. The other takes a single copy for an object that is to shatter, puts it
 * into that object's material and then shows the object. The first works with temporary targets;
 * the second owns a render texture and destroys it when the effect is disabled.
 */
#include "render/postprocess/effects/capture_effects.h"

#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

namespace
{

class FrostGlassRenderer final : public EffectRenderer<FrostGlass>
{
public:
    using EffectRenderer::EffectRenderer;

    void OnDisable() override
    {
        SetKeywords(false);
        ShaderGlobals::SetTexture("_GrabUI", nullptr);
    }

    /// The blur comes from shrinking the picture step by step and enlarging it again.
    void Render(PostProcessRenderContext& context) override
    {
        if (context.antialiasing != Antialiasing::FastApproximateAntialiasing) return OnDisable();
        SetKeywords(true);
        PropertyId last = "frost2"_id, next = "frost1"_id;
        // Copies into `next` and then swaps, so `last` names the newest picture after each call.
        // The older target is released once it has been read; the camera's picture, the source of
        // the first call, is not.
        const auto copy = [&](const TargetId& from, Vector2 size) {
            context.GetScreenSpaceTemporaryRT(
                next, {.size = context.Truncated(size), .format = RenderTextureFormat::ARGB32, .linear = true});
            context.Copy(from, next);
            if (from == TargetId(last)) context.command->ReleaseTemporary(last);
            std::swap(last, next);
        };
        const Vector2 screen = ToVector({context.screenWidth, context.screenHeight});
        copy(context.source, screen);
        Vector2 size = screen;
        // With 4 steps a width of 1920 goes to 1440, 1080, 810 and 607. With 0 the picture is only
        // copied, without blur.
        for (int i = 0; i < std::min(settings.blurStep.value, MaxSteps); ++i) copy(last, size *= 0.75f);
        copy(last, screen);
        // Not released here, because the panels read it later.
        context.command->SetGlobalTexture("_GrabUI"_id, last);
    }

private:
    static constexpr int MaxSteps = 32;  // any screen is one pixel by then

    static void SetKeywords(bool on)
    {
        ShaderGlobals::keywords().Set("FROST_HIGH", on);
        ShaderGlobals::keywords().Set("FROST_LOW", !on);
    }
};

class ScreenCrushRenderer final : public EffectRenderer<ScreenCrush>
{
public:
    using EffectRenderer::EffectRenderer;

    void OnDisable() override { DestroyOwned(screenRT); }

    void Render(PostProcessRenderContext& context) override
    {
        const Ref<Transform> root = settings.screenEffectObjRoot;
        if (!root || !context.camera().cullingMask.Contains(root->gameObject().layer)) return;  // a portrait's
        // One capture per object: later frames stop here. After `OnDisable` the texture is gone,
        // so the same object gets a new picture although `shown` still names it.
        if (std::exchange(shown, root) == root && screenRT) return;
        DestroyOwned(screenRT);  // of a crack that ended in this very frame
        const Vector2Int size = context.Truncated(context.sizeAsVector() * renderRTSize);
        screenRT = New<RenderTexture>(size.x, size.y, 0);
        screenRT->name = "Screen Crush RT";
        context.Copy(context.source, screenRT);

        const Ref<Renderer> renderer = root->gameObject().InChildren<Renderer>(true);
        if (renderer && renderer->sharedMaterial()) renderer->sharedMaterial()->SetMainTexture(screenRT.Get());
        // Comes last, so that the object is not yet shown when the picture is taken and has its
        // texture when it appears. It is shown even if no renderer or material was found.
        root->gameObject().SetActive(true);
    }

private:
    static constexpr float renderRTSize = 0.75f;

    Ref<RenderTexture> screenRT;
    Ref<Transform> shown;
};

}

void FrostGlass::Describe(TypeBuilder<FrostGlass>& t)
{
    DescribeEffect<FrostGlassRenderer>(t, "Host.PostProcessing.FrostGlass", "FrostedGlass");
    t.Saved("blurSize", &FrostGlass::blurSize);
    t.Saved("blurStep", &FrostGlass::blurStep);
    t.Saved("glassColor", &FrostGlass::glassColor);
}

void ScreenCrush::Describe(TypeBuilder<ScreenCrush>& t)
{
    DescribeEffect<ScreenCrushRenderer>(t, "Host.PostProcessing.ScreenCrush", "ScreenCrush", PostProcessEvent::AfterImgEffect,
                                        false);
    t.Saved("screenEffectObjRoot", &ScreenCrush::screenEffectObjRoot);
}

static const Registered<FrostGlass, ScreenCrush> registered;

}

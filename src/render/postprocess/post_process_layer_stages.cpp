/*
 * Records the post-processing of one picture. BuildCommandBuffers empties the three buffers, then
 * fills them in order: early effects on the scene's target, the choice or copy of the first
 * source, and the image effects with the composition. The tables below fix the order of effects,
 * and the picture travels through them as context.source, which moves on whenever a step draws
 * into a temporary. The uber sheet is shared through the context and drawn once the table is done,
 * either straight to the output or into a temporary for the final pass.
 */
#include "host/render/graphics.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/effects/all_effects.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_quality.h"

namespace Draxen::PostProcessing
{

namespace
{

// Says whether a step draws into a fresh temporary that becomes the source of the next steps, or
// runs with the context's source and destination as they stand.
enum class TempTarget { No, Yes, AboveLowSunShafts };

struct Step {
    int effectIndex;
    TempTarget tempTarget;

    bool UsesTempTarget() const
    {
        // Asked for every picture, so a change of the quality level takes effect with the next
        // one.
        if (tempTarget != TempTarget::AboveLowSunShafts) return tempTarget == TempTarget::Yes;
        return PostProcessQuality::SunShaftsModel::sunShaftsLevel != SunShaftsQualityLevel::Mobile;
    }
};

// The index is looked up once, when the tables are initialised, and later used to address the
// layer's bundles.
template <class T>
Step StepOf(TempTarget tempTarget = TempTarget::No)
{
    return {RuntimeUtilities::EffectIndexOf(typeOf<T>), tempTarget};
}

const Step beforeForwardAlphaSteps[] = {
    StepOf<AmbientOcclusion>(TempTarget::Yes),
    StepOf<GTAO>(),
    StepOf<HBAO>(TempTarget::Yes),
    StepOf<SSGI>(),
};

// Order matters: with both enabled, what DiaphragmDOF draws is what CinematicDOF reads.
const Step afterImageSteps[] = {
    StepOf<OIT>(),
    StepOf<SunShafts>(TempTarget::AboveLowSunShafts),
    StepOf<DiaphragmDOF>(TempTarget::Yes),
    StepOf<DepthOfField>(),
    StepOf<CinematicDOF>(TempTarget::Yes),
    StepOf<MotionBlur>(TempTarget::Yes),
    StepOf<ScreenCrush>(),
    StepOf<Wave>(),
    StepOf<Outline>(),
    StepOf<ChromaticAberration>(),
    StepOf<Bloom>(),
    StepOf<SOGBloom>(TempTarget::Yes),
    StepOf<Glitch>(),
    StepOf<Vignette>(),
    StepOf<DissolveConvert>(),
    StepOf<ClearColorFilter>(),
    StepOf<ColorFilter>(),
    StepOf<ColorGrading>(),
    StepOf<Lut>(),
    StepOf<Blindness>(),
    StepOf<RadialBlur>(),
    StepOf<UnderWater>(),
};

constexpr ScreenTemporary composed{.format = RenderTextureFormat::ARGB32};

enum class StencilTest { NotEqual = 6, Always = 8 };

// Both ways of composing call this, so a stencil test set for an earlier picture doesn't stay in
// the material. With Always the reference and mask don't matter.
void SetStencil(Material& uber, StencilTest test, int reference = 255, int readMask = 255)
{
    uber.SetInt("_StencilRef"_id, reference);
    uber.SetInt("_ReadMask"_id, readMask);
    uber.SetInt("_Comp"_id, static_cast<int>(test));
}

}

void PostProcessLayer::BuildCommandBuffers()
{
    context.preserveTempRT.clear();
    beforeForwardAlpha->Clear();
    beforeImgEffect->Clear();
    afterImgEffect->Clear();
    if (!IsLensOverayRunning()) ReturnToPool(lensOverayTexture);  // only now has its last frame been drawn
    ShaderGlobals::keywords().Set("NO_POST_DYNAMIC_RESOLUTION", !context.dynamicResolution);
    // The other two buffers stay empty during a pause, and neither volumes nor effects are brought
    // up to date.
    if (pauseFinalBlit) return RenderPausedImage();

    UpdateVolumeSystem();
    CheckObservers();
    const bool forConverter = ConverterComposesInterface();
    ShaderGlobals::SetFloat("_FRCONPostProcess"_id, forConverter);

    RenderBeforeForwardAlpha();
    CopySceneImage();
    // Must follow RenderBeforeForwardAlpha, which points context.destination at the scene's
    // target, and precede the image effects, whose temporaries restore the destination set here.
    SetFinalDestination();

    context.command = afterImgEffect.Get();
    context.command->SetViewProjection(camera->worldToCamera(), camera->projectionMatrix());  // a pause runs it by itself
    if (UsesTemporalAntialiasing()) RenderTemporalAntialiasing();
    // Temporal anti-aliasing works with a jittered camera projection, so the plain one has to be
    // asked for.
    const Matrix4 projection =
        antialiasingMode == Antialiasing::TemporalAntialiasing ? camera->nonJitteredProjection() : camera->projectionMatrix();
    context.command->SetGlobalMatrix("_NonJitteredProj"_id, Graphics::GpuProjection(projection, true));

    // Each of these has to read the composed picture once more, so the uber sheet can't draw
    // straight to the output.
    const bool needFinalPass = antialiasingMode == Antialiasing::FastApproximateAntialiasing ||
                               antialiasingMode == Antialiasing::SubpixelMorphologicalAntiAliasing || stencilEffect ||
                               forConverter || IsLensOverayRunning();
    RenderImgEffect(needFinalPass);
    if (needFinalPass) RenderFinalPass();
    // Released only now because the final pass may still read from them.
    for (const PropertyId id : context.preserveTempRT) context.command->ReleaseTemporary(id);
    // A lens overlay may have taken this picture over as its own, in which case the member is
    // already null.
    ReturnToPool(pauseRenderTarget);
}

PropertyId PostProcessLayer::TakeTemporary(const ScreenTemporary& wanted)
{
    const PropertyId id = targetPool.Get();
    context.GetScreenSpaceTemporaryRT(id, wanted);
    return id;
}

void PostProcessLayer::RenderEffect(PostProcessBundle& bundle, bool useTempTarget)
{
    if (!bundle.settings->IsEnabledAndSupported(context) || (context.isSceneView && !bundle.attribute.allowInSceneView)) return;
    // Reached by effects that really run, so the others ask the camera for no textures.
    if (!gameObject().GetComponent<RenderPipeline::SceneRenderTarget>())
        camera->depthTextureMode |= bundle.renderer().GetCameraFlags();
    const auto render = [&] { bundle.renderer().Render(context); };
    if (useTempTarget)
        RenderToTemporary({.format = context.sourceFormat, .dynamicScale = true}, render);
    else
        render();
}

void PostProcessLayer::RenderBeforeForwardAlpha()
{
    context.command = beforeForwardAlpha.Get();
    // Source and destination start out equal. If AmbientOcclusion draws into temporary A and HBAO
    // from A into B, the source ends as B and the copy below brings it back to the scene; if no
    // step moves the source, no copy is needed.
    context.source = context.destination = UsesTargetBuffers() ? TargetId(colorTarget) : TargetId(TargetId::CameraTarget);
    if (UsesTargetBuffers()) context.depth = depthTarget;

    const ScopedSample sample(context, "PostProcess FwdAlpha");
    for (const Step& step : beforeForwardAlphaSteps) RenderEffect(bundles.at(step.effectIndex), step.UsesTempTarget());
    if (context.source != context.destination) context.Copy(context.source, context.destination);
}

/// Chooses the first source of the image effects. The colour target itself serves, unless the last draw would read and write it.
void PostProcessLayer::CopySceneImage()
{
    context.command = beforeImgEffect.Get();
    // With this anti-aliasing the uber sheet draws into a temporary, so the last draw can write
    // the colour target without reading it.
    if (UsesTargetBuffers() && (!finalBlitToCameraTarget || antialiasingMode == Antialiasing::FastApproximateAntialiasing)) {
        context.source = colorTarget;
        return;
    }
    if (!sceneTempRT || sceneTempRT->width() != context.width || sceneTempRT->height() != context.height) {
        DestroyOwned(sceneTempRT);
        sceneTempRT = New<RenderTexture>(context.width, context.height, 0, context.sourceFormat);
        sceneTempRT->name = "POST TempRT";
    }
    if (UsesTargetBuffers())
        context.Copy(colorTarget, sceneTempRT, true);
    else
        RuntimeUtilities::BuiltinBlit(*context.command, TargetId::CameraTarget, sceneTempRT);
    context.source = sceneTempRT;
}

void PostProcessLayer::RenderTemporalAntialiasing()
{
    RenderToTemporary({.format = context.sourceFormat, .dynamicScale = true}, [&] { temporalAntialiasing.Render(context); });
}

void PostProcessLayer::RenderImgEffect(bool needFinalPass)
{
    const ScopedSample sample(context, "PostProcess AfterImgEffect");
    // Cleared for each picture, so that nothing set by an effect since switched off carries over.
    PropertySheet& uber = context.ClearedSheet(PostProcessResources::uber);
    context.uberSheet = &uber;
    for (const Step& step : afterImageSteps) RenderEffect(bundles.at(step.effectIndex), step.UsesTempTarget());

    if (additionalBloomRT) context.Copy("_BloomTex"_id, additionalBloomRT);
    if (!rayTracingOn) {
        uber.properties.SetTexture("_RayTracingTex"_id, RuntimeUtilities::blackTexture().Get());
        uber.properties.SetTexture("_RayTracingDepthTex"_id, RuntimeUtilities::blackTexture().Get());
        uber.DisableKeyword("RAY_TRACING");
    }
    if (needFinalPass)
        ComposeForFinalPass(uber);
    else
        ComposeToOutput(uber);
    // With a final pass this is recorded before it; without one, after the picture has been drawn
    // to the output.
    RenderEffect(GetBundle(typeOf<FrostGlass>), false);
}

void PostProcessLayer::ComposeToOutput(PropertySheet& uber)
{
    ApplyFlip(uber.properties);
    SetStencil(*uber.material, StencilTest::Always);
    DrawToOutput(uber, 0, StoreAction::DontCare, false);
}

void PostProcessLayer::ComposeForFinalPass(PropertySheet& uber)
{
    ApplyDefaultFlip(uber.properties);
    // The temporary is bound together with the scene's depth target for the stencil test, so it
    // has to scale the way that target does.
    const bool shrinks = stencilEffect && depthTarget && depthTarget->description.dynamicScale;  // with the scene's stencil
    context.preserveTempRT.push_back(RenderToTemporary({.format = composed.format, .dynamicScale = shrinks}, [&] {
        if (stencilEffect) {
            // With reference 2 and read mask 3, a stencil value of 6 is left out, since 6 & 3 = 2,
            // while 0 passes.
            SetStencil(*uber.material, StencilTest::NotEqual, stencilRef, stencilReadMask);
            RuntimeUtilities::BlitFullscreenTriangle(*context.command, context.source, context.destination, context.depth, uber,
                                                     0);
            // Names no target, so it draws into the one bound by the call above.
            RuntimeUtilities::DrawFullscreenTriangle(*context.command, context.source, uber, 1);
        } else {
            SetStencil(*uber.material, StencilTest::Always);
            context.Draw(context.source, context.destination, uber, 0);
        }
    }));
    // Into a target of its own: the uber pass's source may be the target of the last draw.
    if (IsLensOverayRunning()) context.preserveTempRT.push_back(RenderToTemporary(composed, [&] { HandleLensOverayEffect(); }));
}

}

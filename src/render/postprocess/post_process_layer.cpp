/*
 * Runs the effects of one camera. It owns a bundle per registered settings type and three command
 * buffers that it attaches to the camera. For each picture `OnPreCull` resets the projection,
 * fills the shared context and may add jitter; `OnPreRender` then records the buffers from that
 * context and marks the settings for another blend. `UpdateVolumeSystem` answers that mark, and
 * `CheckObservers` tells the renderers about effects that went on or off.
 */
#include "render/postprocess/post_process_layer.h"

#include "host/object/describe.h"
#include "host/object/finally.h"
#include "host/render/device_caps.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/postprocess/post_process_manager.h"
#include "render/quality/frame_rate/frc_controller.h"

namespace Draxen::PostProcessing
{

void PostProcessLayer::OnEnable()
{
    InitBundles();
    Init();
}

void PostProcessLayer::InitBundles()
{
    if (haveBundlesBeenInited()) return;
    // The order matters: `GetBundle` and `BundleOf` use an effect index as the position in this
    // list.
    for (const auto& type : PostProcessManager::instance().settingsTypes()) bundles.emplace_back(*type.type, *type.attribute);
    propertySheets = Make<PropertySheetFactory>();
    beforeForwardAlpha = Make<CommandBuffer>("Before FwdAlpha PostProcessing");
    beforeImgEffect = Make<CommandBuffer>("Before ImgEffect PostProcessing");
    afterImgEffect = Make<CommandBuffer>("After ImgEffect PostProcessing");
}

void PostProcessLayer::Init()
{
    camera = gameObject().GetComponent<Camera>();
    if (!camera) return;  // `OnPreCull` attaches to a camera that is added later
    camera->AddCommandBuffer(CameraEvent::BeforeForwardAlpha, beforeForwardAlpha);
    camera->AddCommandBuffer(CameraEvent::BeforeImageEffects, beforeImgEffect);
    camera->AddCommandBuffer(CameraEvent::AfterImageEffects, afterImgEffect);
}

void PostProcessLayer::OnDisable()
{
    // Comes before the early return, since the effects and the buffers have to be stopped even
    // when no camera was found.
    DisableAllEffects();
    for (const auto& buffer : {beforeForwardAlpha, beforeImgEffect, afterImgEffect}) buffer->Clear();
    if (!camera) return;
    camera->RemoveCommandBuffer(CameraEvent::BeforeForwardAlpha, beforeForwardAlpha.Get());
    camera->RemoveCommandBuffer(CameraEvent::BeforeImageEffects, beforeImgEffect.Get());
    camera->RemoveCommandBuffer(CameraEvent::AfterImageEffects, afterImgEffect.Get());
    if (std::exchange(isJittered, false)) camera->ResetProjectionMatrix();
    camera->ResetNonJitteredProjection();
}

void PostProcessLayer::OnDestroy()
{
    DisableAllEffects();  // a pause may have switched some on while it was disabled
    DestroyOwned(sceneTempRT);
    ReturnToPool(lensOverayTexture);
    ReturnToPool(tarnLiveTexture);
    EndPause();
    ReturnToPool(pauseRenderTarget);
    // A layer that was never enabled has no bundles or sheets to release.
    if (!haveBundlesBeenInited()) return;
    for (PostProcessBundle& bundle : bundles) bundle.Release();
    bundles.clear();
    temporalAntialiasing.Release();
    propertySheets->Release();
    resources.ReleaseAllResources();
}

// ---- Each picture

void PostProcessLayer::OnPreCull()
{
    if (!camera) Init();
    // Takes away the jitter of the last picture first, or it would end up in the matrix that is
    // stored as the non-jittered one.
    camera->ResetProjectionMatrix();
    camera->SetNonJitteredProjection(camera->projectionMatrix());
    SetupContext();

    // Has to follow `SetupContext`, because `IsSupported` is asked about the context.
    isJittered = UsesTemporalAntialiasing();
    if (antialiasingMode != Antialiasing::TemporalAntialiasing) temporalAntialiasing.Release();  // its history ages
    if (!isJittered) return;
    camera->SetProjectionMatrix(temporalAntialiasing.GetJitteredProjectionMatrix(*camera, taaFrameIndex));
    camera->jitteredTransparents = true;
    // Moves on once per jittered picture and returns to 0 after `kMaxSampleCount` of them.
    taaFrameIndex = (taaFrameIndex + 1) % TemporalAntialiasing::kMaxSampleCount;
}

void PostProcessLayer::OnPreRender()
{
    // Also when recording fails: else the volumes would never be blended again, and the failing effect stay on for good.
    const Finally blendAgain([this] { settingsUpdateNeeded = true; });
    if (context.propertySheets) BuildCommandBuffers();  // else the layer was enabled after culling
}

void PostProcessLayer::SetupContext()
{
    context.Reset();
    context.SetCamera(*camera);
    context.isSceneView = camera->kind == CameraKind::SceneView;
    context.propertySheets = propertySheets.Get();
    context.resources = &resources;
    context.antialiasing = antialiasingMode;
    context.dynamicResolution = useDynamicResolution;

    // Buffers that were set on the layer come before the camera's own target, which a scene view
    // ignores. Without either, a float format that has no alpha channel is preferred where the
    // device supports it.
    if (UsesTargetBuffers())
        context.sourceFormat = colorTarget->format();
    else if (camera->targetTexture() && !context.isSceneView)
        context.sourceFormat = camera->targetTexture()->format();
    else if (DeviceCaps::current().Supports(RenderTextureFormat::RGB111110Float))
        context.sourceFormat = RenderTextureFormat::RGB111110Float;
    else
        context.sourceFormat = RenderTextureFormat::Default;
}

bool PostProcessLayer::UsesTemporalAntialiasing() const
{
    return antialiasingMode == Antialiasing::TemporalAntialiasing && camera->kind != CameraKind::SceneView &&
           TemporalAntialiasing::IsSupported(context);
}

// Leaves the camera's own matrix reset and doesn't advance `taaFrameIndex`. Called before culling,
// it uses the index that `OnPreCull` is about to use; called afterwards, the one for the next
// picture.
Matrix4 PostProcessLayer::GetProjectionMatrix()
{
    camera->ResetProjectionMatrix();
    return UsesTemporalAntialiasing() ? temporalAntialiasing.GetJitteredProjectionMatrix(*camera, taaFrameIndex)
                                      : camera->projectionMatrix();
}

// ---- Targets

void PostProcessLayer::SetTargetTexture(Ref<RenderTexture> texture)
{
    targetTexture_ = texture;
    if (!camera) return;
    // A height of 0 would mean a division by zero, so it is treated like no texture. A texture of
    // 1920 by 1080 gives about 1.78.
    if (texture && texture->height() != 0)
        camera->SetAspect(static_cast<float>(texture->width()) / static_cast<float>(texture->height()));
    else
        camera->ResetAspect();
}

void PostProcessLayer::SetTargetBuffers(Ref<RenderTexture> colorBuffer, Ref<RenderTexture> depthBuffer)
{
    colorTarget = colorBuffer;
    depthTarget = depthBuffer;
}

// ---- Effects

PostProcessBundle& PostProcessLayer::GetBundle(const Type& settingsType)
{
    // `at` throws for an index outside the list; a negative one turns into a huge `size_t` and is
    // caught in the same way.
    return bundles.at(static_cast<size_t>(RuntimeUtilities::EffectIndexOf(settingsType)));
}

PostProcessBundle& PostProcessLayer::BundleOf(const PostProcessEffectSettings& settings)
{
    return bundles.at(static_cast<size_t>(settings.effectIndex()));
}

// Blends on top of what the bundles already hold, so the order of calls counts. With linear
// blending and a factor of 0.25, a value of 1 moves towards 3 and becomes 1.5, and the next call
// starts from 1.5. Parameters without `overrideState` keep what is there.
void PostProcessLayer::OverrideSettings(std::span<const Ref<PostProcessEffectSettings>> baseSettings, float interpFactor)
{
    for (const Ref<PostProcessEffectSettings>& settings : baseSettings) {
        if (!settings || !settings->active) continue;
        const auto theirs = settings->parameters();
        const auto own = BundleOf(*settings).settings->parameters();
        for (size_t i = 0; i < own.size(); ++i) {
            if (theirs[i]->overrideState) own[i]->Interp(*own[i], *theirs[i], interpFactor);
        }
    }
}

void PostProcessLayer::UpdateVolumeSystem()
{
    // Several calls for one picture blend once; `OnPreRender` sets the flag again.
    if (!settingsUpdateNeeded) return;
    PostProcessManager::instance().UpdateSettings(*this);
    targetPool.Reset();
    settingsUpdateNeeded = false;
}

void PostProcessLayer::CheckObservers()
{
    for (PostProcessBundle& bundle : bundles) {
        // `observer` is what the renderer was last told, so it hears of changes alone. For an
        // effect that stays off, no renderer is made here.
        if (bundle.settings->enabled.value == bundle.observer) continue;
        bundle.observer = !bundle.observer;
        if (bundle.observer)
            bundle.renderer().OnEnable();
        else
            bundle.renderer().OnDisable();
    }
}

void PostProcessLayer::DisableAllEffects()
{
    for (PostProcessBundle& bundle : bundles) {
        // Clearing the flag while testing it keeps an effect from being told twice, and lets
        // `CheckObservers` switch it on again later. Effects that were off are skipped before
        // `renderer()` could make a renderer for them.
        if (std::exchange(bundle.observer, false)) bundle.renderer().OnDisable();
    }
}

void PostProcessLayer::AskForStencil(const Ref<Referable>& asker, const PostProcessAnimationAdapter::StencilModel& model)
{
    if (model.enabled)
        stencils.Ask(asker, model);
    else
        stencils.Withdraw(asker);
    // With no request left, the fallback is the model that came with the withdrawal. Its `enabled`
    // is false, so the stencil goes off. While others still ask, their request stays in force.
    const auto shown = stencils.value().value_or(model);
    stencilEffect = shown.enabled;
    stencilRef = shown.stencilRef;
    stencilReadMask = shown.stencilReadMask;
}

void PostProcessLayer::SetCameraFlags()
{
    int flags = antialiasingMode == Antialiasing::TemporalAntialiasing ? TemporalAntialiasing::GetCameraFlags() : 0;
    for (PostProcessBundle& bundle : bundles) {
        // Asked after the test, so that no renderer is made here for an effect that is off.
        if (bundle.settings->IsEnabledAndSupported(context)) flags |= bundle.renderer().GetCameraFlags();
    }
    if (!context.HasScreenSize()) flags &= ~MotionVectorTexture;
    if (UsesTargetBuffers()) flags &= ~DepthTexture;
    // Comes after the masks above, so that FRC gets motion vectors even when the size test has
    // just removed them.
    if (FRCController::GetFRCEnabled() && FRCController::CheckFRCSupport()) flags |= MotionVectorTexture;
    // Replaces the whole set, including flags that other code has put on the camera.
    camera->depthTextureMode = flags;
}

void PostProcessLayer::ResetHistory()
{
    for (PostProcessBundle& bundle : bundles) bundle.ResetHistory();
    temporalAntialiasing.ResetHistory();
}

void PostProcessLayer::Describe(TypeBuilder<PostProcessLayer>& t)
{
    using T = PostProcessLayer;
    t.Name("Host.PostProcessing.PostProcessLayer").Base<Component>();
    t.Saved("antialiasingMode", &T::antialiasingMode);
    t.Saved("fastApproximateAntialiasing", &T::fastApproximateAntialiasing);
    t.Saved("subpixelMorphologicalAntialiasing", &T::subpixelMorphologicalAntialiasing);
    t.Saved("temporalAntialiasing", &T::temporalAntialiasing);
    t.Saved("stencilEffect", &T::stencilEffect);
    t.Saved("stencilRef", &T::stencilRef);
    t.Saved("stencilReadMask", &T::stencilReadMask);
    t.Saved("finalBlitToCameraTarget", &T::finalBlitToCameraTarget);
    t.Saved("rayTracingOn", &T::rayTracingOn);
}

static const Registered<PostProcessLayer> registered;

}

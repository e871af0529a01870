/*
 * Builds the colour and depth targets of the camera on this object and hands them to their users.
 * The setters store their values and end in the parameterless ApplySceneRT, which detaches the
 * camera, swaps the pooled targets, carries the old picture over, and informs post-processing, the
 * interface scale and the Hi-Z drawer. It then remakes the optional depth copy, which needs the
 * new depth target to exist. OnPreRender publishes that copy, or the depth target itself, to
 * shaders.
 */
#include "render/pipeline/scene_render_target.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/owned_resources.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_quality.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::RenderPipeline
{

using namespace PostProcessing;

void SceneRenderTarget::ApplySceneRT(int newWidth, int newHeight, bool hdr, const Rect& newViewPort)
{
    // The converter's size replaces the requested one, but the viewport stays as requested.
    if (FRCController::CheckFRCSupportUI()) newWidth = FRCController::defaultWidth, newHeight = FRCController::defaultHeight;
    ApplySceneRTWithMSAA(newWidth, newHeight, msaa, hdr, newViewPort);
}

void SceneRenderTarget::ApplyConverterSize()
{
    ApplySceneRTWithMSAA(FRCController::defaultWidth, FRCController::defaultHeight, msaa, HDR, viewPort);
}

// Rebuilds even when no value differs, unlike ApplyMSAA.
void SceneRenderTarget::ApplySceneRTWithMSAA(int newWidth, int newHeight, int samples, bool hdr, const Rect& newViewPort)
{
    width = newWidth;
    height = newHeight;
    msaa = samples;
    HDR = hdr;
    viewPort = newViewPort;
    ApplySceneRT();
}

void SceneRenderTarget::ApplyMSAA(int samples)
{
    // The exchange stores the new count and yields the old one, so asking for 4 samples twice
    // rebuilds once.
    if (std::exchange(msaa, samples) != samples) ApplySceneRT();
}

void SceneRenderTarget::SetFallbackDepthResolveForced(uint32_t keys)
{
    // The ratios are compared, not the keys. With a quality ratio of 0, going from no key to
    // ByOcean (2) raises the ratio from 0 to 1 and rebuilds; adding ByClouds (2 | 8 = 10) leaves
    // it at 1 and doesn't. On a device that needs the copy anyway, no key makes a difference.
    const float before = FallbackRatio();
    fallbackForced = keys;
    if (FallbackRatio() != before) ApplySceneRT();
}

void SceneRenderTarget::SetEnableDepthSampling(bool enable)
{
    // Only the first line concerns this component; the rest is shared by the whole program, so the
    // last caller wins. Nothing is rebuilt here.
    depthSampling = enable;
    ShaderGlobals::keywords().Set("_DEPTH_RESOLVE_DISABLED", !enable);
    HizDepthDrawer::enableDepthSampling = enable;
    TopLogos::TopLogoManager::SetEnableSceneDepth(enable);
}

void SceneRenderTarget::DepthSamplingCheck()
{
    using namespace Quality;
    const Ref<QualityManager> quality = AppFacade::qualityManager;
    if (!quality) return;
    const WaterMatLevel water = quality->settings().sceneMat.waterMatLevel;
    // Depth sampling is switched off only if the water just blends and neither kind of decal needs
    // the depth.
    const bool sampling = water != WaterMatLevel::LV_4_BLEND || quality->GetUseShadowMapDecalPlane() ||
                          quality->GetLowShadowQuality() == LowShadowQuality::DEPTH_DECAL;
    const float ratio = water == WaterMatLevel::LV_0_PC_FULL_GRAB_DETPH ? 1 : 0;
    // Exact comparison works because the stored ratio is only ever 0 or 1.
    if (sampling == depthSampling && ratio == fallbackDepthResolveRatio) return;

    SetEnableDepthSampling(sampling);
    fallbackDepthResolveRatio = ratio;
    ApplySceneRT();
}

// ---- The rebuild

void SceneRenderTarget::ApplySceneRT()
{
    if (!targetCamera) targetCamera = gameObject().GetComponent<Camera>();
    SetEnableDepthSampling(depthSampling);  // the last world camera may have left it otherwise
    // Detached first, so that the camera no longer points at textures which the pool may hand to
    // someone else.
    targetCamera->SetTargetTexture(nullptr);
    // This reference outlasts the return to the pool, and the old picture can still be read for
    // the copy below. The pool may also hand back the very same texture, in which case there is
    // nothing to copy.
    const Ref<RenderTexture> shown = renderTarget;
    ReturnToPool(renderTarget);
    ReturnToPool(depthTarget);
    CreateTargets();
    if (shown && shown != renderTarget) {  // a pause may keep it before another picture is drawn
        // The blit changes the active target; the scope puts the former one back.
        const ActiveTargetScope restoreTarget;
        Graphics::Blit(shown.Get(), renderTarget.Get());
    }
    targetCamera->SetTargetBuffers(renderTarget->colorBuffer(), depthTarget->depthBuffer());
    AnnounceTargets();

    // Has to follow CreateTargets, as it throws without a depth target. It also drops the old
    // copy's commands, which still read the previous depth.
    SetDepthResolveFallback(FallbackRatio());
    if (const auto grab = grabCB()) grab->SetRendererListDirty();
    PostProcessQuality::MainModel::depthAvaliable = depthSampling;
}

void SceneRenderTarget::CreateTargets()
{
    using enum RenderTextureFormat;
    // The packed float format has no alpha channel. A device without it gets ARGB32 even when HDR
    // is asked for.
    colorFormat = HDR && DeviceCaps::current().Supports(RGB111110Float) ? RGB111110Float : ARGB32;
    RenderTextureDesc description{.width = width,
                                  .height = height,
                                  .format = colorFormat,
                                  .samples = std::max(msaa, 1),
                                  .dynamicScale = DynamicResolutionManager::Instance().IsEnabled()};
    renderTarget = RenderTexture::GetTemporary(description);
    renderTarget->name = Format("RenderTarget {0}x{1}", width, height);

    // The rest of the description is reused, since colour and depth bound together must agree in
    // size and sample count.
    description.format = Depth;
    description.depthBits = 24;
    // Shaders then see the individual samples, so the copy needs a resolving shader; see
    // CreateFallbackMaterial.
    description.bindMultisampled = msaa > 1;
    depthTarget = RenderTexture::GetTemporary(description);
    depthTarget->name = Format("DepthTarget {0}x{1}", width, height);
}

void SceneRenderTarget::AnnounceTargets()
{
    if (const auto layer = gameObject().GetComponent<PostProcessLayer>()) {
        layer->SetTargetBuffers(renderTarget, depthTarget);
        layer->SetTargetViewPort(viewPort);
        FRCController::SetRTScale(width, height);
    }
    // With a world camera 720 pixels high and an interface camera of 1080, the scale is about
    // 0.67. Without an interface camera the last value stays.
    if (const Ref<Camera> uiCamera = AppFacade::uiManager ? AppFacade::uiManager->uiCamera() : nullptr)
        scale_ = static_cast<float>(targetCamera->pixelHeight()) / static_cast<float>(uiCamera->pixelHeight());
    // The drawer is left alone when it serves another camera. Null tells it that there is no depth
    // to read.
    if (HizDepthDrawer::main && HizDepthDrawer::main->targetCamera == targetCamera)
        HizDepthDrawer::main->RefreshDepthTarget(depthSampling ? depthTarget.Get() : nullptr);
}

Ref<CommandBuf::GrabCommandBuffer> SceneRenderTarget::grabCB() const
{
    return gameObject().GetComponent<CommandBuf::GrabCommandBuffer>();
}

// ---- The copy of the depth

float SceneRenderTarget::FallbackRatio() const
{
    const DeviceCaps& caps = DeviceCaps::current();
    const auto isNamed = [&](std::string_view part) { return caps.deviceName.find(part) != std::string::npos; };
    const bool cannotReadBoundDepth = caps.api == GraphicsApi::Direct3D11 || isNamed("Mali") || isNamed("Maleoon");
    // Forcing raises the ratio to at least 1, so a quality ratio of 0 still gives a full-size
    // copy.
    return fallbackForced || cannotReadBoundDepth ? std::max(fallbackDepthResolveRatio, 1.0f) : fallbackDepthResolveRatio;
}

void SceneRenderTarget::SetDepthResolveFallback(float finalRatio)
{
    if (!depthTarget) throw MissingObject("Please set this option after the depth texture has initialized");
    // Done before the test for 0, so a ratio of 0 simply removes the existing copy.
    FallbackCleanUp();
    if (finalRatio <= 1e-5f) return;

    // At a ratio of 0.5, 1080 rows become 540; a tiny ratio still leaves one pixel.
    const auto reduced = [&](int side) { return std::max(Mathx::ToInt(static_cast<float>(side) * finalRatio), 1); };
    fallbackDepthTarget = New<RenderTexture>(RenderTextureDesc{
        .width = reduced(depthTarget->width()),
        .height = reduced(depthTarget->height()),
        .format = depthTarget->format(),
        .depthBits = 24,
        .dynamicScale = !depthTarget->description.bindMultisampled && DynamicResolutionManager::Instance().IsEnabled()});
    fallbackDepthTarget->name =
        Format("FallbackDepthTarget {0}x{1}", fallbackDepthTarget->width(), fallbackDepthTarget->height());
    // Blending neighbouring depths would give values that belong to no surface along edges.
    fallbackDepthTarget->filterMode = FilterMode::Point;
    CreateFallbackMaterial();

    fallbackCmdBuf = Make<CommandBuffer>("Depth Resolve Fallback Commandbuffer");
    fallbackCmdBuf->Blit(depthTarget, fallbackDepthTarget, fallbackBlitMaterial.Get());
    // FallbackCleanUp must name the same camera event to take the buffer off again.
    targetCamera->AddCommandBuffer(CameraEvent::AfterSkybox, fallbackCmdBuf);
    if (const auto grab = grabCB()) grab->OnAddDepthCommandBuffer();
}

void SceneRenderTarget::CreateFallbackMaterial()
{
    // Read from the depth target itself, so the shader fits the texture really in use, not a
    // sample count set since.
    const bool resolves = depthTarget->description.bindMultisampled;
    fallbackBlitMaterial =
        New<Material>(Manager::ResourcesManager::LoadShader(resolves ? "Hidden/CustomResolve" : "Custom/RenderDepth").Get());
    if (resolves) {
        fallbackBlitMaterial->EnableKeyword(depthTarget->samples() == 8 ? "MSAA_8X" : "MSAA_4X");
        fallbackBlitMaterial->SetTexture("_DepthBuffer"_id, depthTarget.Get());
    } else {
        fallbackBlitMaterial->EnableKeyword("DYNAMIC_RESOLUTION");
    }
}

void SceneRenderTarget::FallbackCleanUp()
{
    // Taken off the camera before the textures and the material it uses are destroyed. Calling
    // this with no copy present does nothing.
    if (targetCamera && fallbackCmdBuf) targetCamera->RemoveCommandBuffer(CameraEvent::AfterSkybox, fallbackCmdBuf.Get());
    fallbackCmdBuf = nullptr;
    DestroyOwned(fallbackDepthTarget);
    DestroyOwned(fallbackBlitMaterial);
}

// ---- Life cycle

void SceneRenderTarget::OnPreRender()
{
    // The texture slot is global, so it is set anew before each rendering of this camera. The
    // frame-rate converter keeps the depth bound even when sampling is off.
    const bool isRead = depthSampling || FRCController::CheckFRCSupportUI();
    ShaderGlobals::SetTexture("_CameraDepthTexture"_id, isRead ? GetDepthTargetForShaders().Get() : nullptr);
}

void SceneRenderTarget::OnDestroy()
{
    if (targetCamera) targetCamera->SetTargetTexture(nullptr);
    ReturnToPool(renderTarget);
    ReturnToPool(depthTarget);
    FallbackCleanUp();

    // The pool keeps the targets alive, so their other users would not notice.
    if (const auto layer = gameObject().GetComponent<PostProcessLayer>()) layer->SetTargetBuffers(nullptr, nullptr);
    if (const auto grab = grabCB()) grab->SetRendererListDirty();
}

void SceneRenderTarget::Describe(TypeBuilder<SceneRenderTarget>& t)
{
    // The sample count isn't among the saved fields; it starts at 0, which CreateTargets treats as
    // one sample.
    t.Name("Draxen.RenderPipeline.SceneRenderTarget").Base<Component>();
    t.Saved("width", &SceneRenderTarget::width);
    t.Saved("height", &SceneRenderTarget::height);
    t.Saved("viewPort", &SceneRenderTarget::viewPort);
    t.Saved("HDR", &SceneRenderTarget::HDR);
}

static const Registered<SceneRenderTarget> registered;

}

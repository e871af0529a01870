/*
 * Records the command buffers that a camera runs after the sky and before transparent geometry: a
 * grab of the scene color, effects drawn at low resolution with their composite, two masks, and
 * the return to the scene's targets. OnPreRender drives it. When isDirty is set, CleanUp detaches
 * and empties the buffers and Rebuild records and attaches them again. The masks are recorded anew
 * for each render while their global keywords are on, since they hold only what the camera sees.
 * The renderers to draw come from OffscreenRenderManager and UVnoiseManager, which the cameras
 * share.
 */
#include "render/pipeline/grab_command_buffer.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/ray_marching_cloud.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/utility/swim_wave.h"
#include "resources/resources_manager.h"

#include <ranges>

namespace Draxen::CommandBuf
{

using namespace CommandBufferConst;
using Quality::QualityManager;
using Quality::UVNoiseQualityLevel;
using RenderPipeline::SceneRenderTarget;

namespace
{

constexpr CameraEvent AfterSky = CameraEvent::AfterSkybox, BeforeTransparent = CameraEvent::BeforeForwardAlpha;

/// Null while the shader is missing.
Material* MaterialOf(Ref<Material>& material, std::string_view shaderName)
{
    // The material is cached in the caller's field. While the shader fails to load the field stays
    // null, so the next call tries again.
    if (!material) {
        if (const Ref<Shader> shader = Manager::ResourcesManager::LoadShader(shaderName)) material = New<Material>(shader.Get());
    }
    return material.Get();
}

Vector2Int ScaledSize(const Camera& camera, float ratio)
{
    // A side never drops below 1: a quarter of 1 pixel would convert to 0, which is no valid
    // texture size.
    const auto scaled = [ratio](int side) { return std::max(Mathx::ToInt(ratio * static_cast<float>(side)), 1); };
    return {scaled(camera.pixelWidth()), scaled(camera.pixelHeight())};
}

void Claim(CommandBuffer& cmd, PropertyId id, Vector2Int size, RenderTextureFormat format, int depthBits = 0, bool linear = false)
{
    cmd.GetTemporary(id, {.width = size.x, .height = size.y, .format = format, .depthBits = depthBits, .linear = linear},
                     FilterMode::Bilinear);
}

/// Later buffers of the camera still read it: a released temporary lasts until the camera has finished.
void PublishAndRelease(CommandBuffer& cmd, PropertyId id)
{
    cmd.SetGlobalTexture(id, id);
    cmd.ReleaseTemporary(id);
}

void DrawWithOwnMaterials(CommandBuffer& cmd, const std::vector<Held<RendererWithOrder>>& entries)
{
    // Entries whose renderer or material is gone are skipped, so the lists may hold stale ones.
    for (const Held<RendererWithOrder>& entry : entries) {
        if (entry && entry->renderer && entry->renderer->sharedMaterial())
            cmd.DrawRenderer(entry->renderer.Get(), entry->renderer->sharedMaterial().Get());
    }
}

auto SeenBy(const Camera& camera, const std::vector<UVnoiseManager::renderPart>& parts)
{
    // The frustum is computed once, when the view is made. The filter itself runs during the loop
    // and refers to the camera and the parts, so both must outlive it and the list must not change
    // meanwhile.
    return parts | std::views::filter([&camera, frustum = camera.FrustumPlanes()](const UVnoiseManager::renderPart& part) {
               return part.renderer && part.mat && part.renderer->IsWantedOn(camera.cullingMask) &&
                      UVnoiseManager::CheckinBox(frustum, *part.renderer);
           });
}

}

GrabCommandBuffer::GrabCommandBuffer()
    : preOffscreen(Make<CommandBuffer>(PRE_OFFSCREEN_COMMAND_BUFFER_NAME)),
      grabAndOffscreen(Make<CommandBuffer>(GRAB_OFFSCREEN_COMMAND_BUFFER_NAME)),
      offscreenBack(Make<CommandBuffer>(OFFSCREEN_BACK_COMMAND_BUFFER_NAME)),
      noise(Make<CommandBuffer>(NOISE_COMMAND_BUFFER_NAME)), clearColor(Make<CommandBuffer>(CLEAR_COLOR_COMMAND_BUFFER_NAME)),
      setSceneTarget(Make<CommandBuffer>(SET_SRT_COMMAND_BUFFER_NAME))
{}

void GrabCommandBuffer::SetActive(float size)
{
    // The value is kept twice so that SetForceGrab can return to it: after SetActive(0.5), forcing
    // 1 and letting go gives 0.5 again.
    qualitySizeRatio = sizeRatio = size;
    isDirty = true;
}

void GrabCommandBuffer::SetForceGrab(bool isForceGrab, float size)
{
    sizeRatio = isForceGrab ? size : qualitySizeRatio;
}

void GrabCommandBuffer::SetOffscreenUser(bool& user, bool enable)
{
    // The overall answer is compared before and after the write, so a change that leaves it the
    // same costs no rebuild.
    const bool wasEnabled = isOffscreenEnable();
    user = enable;
    if (isOffscreenEnable() != wasEnabled) isDirty = true;
}

void GrabCommandBuffer::OnAddDepthCommandBuffer()
{
    // This state is set only once offscreenBack is attached, so the camera is known here.
    if (state != CommandBufferState::GRAB_AND_OFFSCREEN) return;
    const auto moveToEnd = [&](CameraEvent event, const Held<CommandBuffer>& buffer) {
        targetCamera->RemoveCommandBuffer(event, buffer.Get());
        targetCamera->AddCommandBuffer(event, buffer);
    };
    // Buffers of one event run in the order they were added, so removing and adding one puts it
    // behind those that joined since. The grab is moved before the composite to keep their order.
    moveToEnd(AfterSky, grabAndOffscreen);
    moveToEnd(AfterSky, offscreenBack);
    moveToEnd(BeforeTransparent, setSceneTarget);
}

bool GrabCommandBuffer::SupportSeparateAlpha()
{
    return DeviceCaps::current().Supports(RenderTextureFormat::R8);
}

void GrabCommandBuffer::checkDepthClip(UVNoiseQualityLevel level, Material& material)
{
    // Levels other than the two clipping ones select _NOCLIP.
    const std::string_view wanted = level == UVNoiseQualityLevel::TwiceDeepClip ? "_DOUBLEDEEPCLIPON"
                                    : level == UVNoiseQualityLevel::OneDeepClip ? "_DEEPCLIPON"
                                                                                : "_NOCLIP";
    // Keywords stay on the material, so those of an earlier level must go: OneDeepClip turns
    // _DEEPCLIPON on and the other two off.
    for (const std::string_view keyword : {"_NOCLIP", "_DEEPCLIPON", "_DOUBLEDEEPCLIPON"}) {
        if (keyword != wanted) material.DisableKeyword(keyword);
    }
    material.EnableKeyword(wanted);
}

// ---- Life cycle

void GrabCommandBuffer::Register()
{
    OffscreenRenderManager::GetInstance().RegisterGrabCB(this);
    isDirty = true;
}

void GrabCommandBuffer::OnPreRender()
{
    UVnoiseManager& masks = UVnoiseManager::GetInstance();
    OffscreenRenderManager& passes = OffscreenRenderManager::GetInstance();
    // Tested before each render, so a camera that the manager does not know registers by itself.
    // Register also marks it dirty, and the rebuild follows in this same call.
    if (!passes.CheckGrabCBRegistered(this)) Register();
    masks.UpdateDistance();
    // Rebuild resets the shared dirty flag, so the first camera to rebuild would hide the change
    // from the others. Marking them all beforehand gives each its own reminder.
    if (masks.noiseSupported && masks.dirty) passes.setAllGrabCommandBufferDirty();  // all draw the masks
    // The flag is reset before the work, so a mark set during the rebuild survives until the next
    // render.
    if (std::exchange(isDirty, false)) {
        CleanUp();
        Rebuild();
    }
    // Rebuild sets these keywords, so they are read after it.
    if (ShaderGlobals::IsKeywordEnabled(KEYWORD_UV_NOISE)) RecordNoise();
    if (ShaderGlobals::IsKeywordEnabled(KEYWORD_CLEAR_COLOR)) RecordClearColor();
}

void GrabCommandBuffer::OnDestroy()
{
    // The buffers refer to the materials, so they are emptied and detached before those are
    // destroyed.
    CleanUp();
    DestroyOwned(offscreenMaterial);
    DestroyOwned(gaussianBlurMaterial);
    OffscreenRenderManager::GetInstance().UnRegisterGrabCB(this);
}

void GrabCommandBuffer::CleanUp()
{
    state = CommandBufferState::NONE;
    for (CommandBuffer* buffer :
         {preOffscreen.Get(), grabAndOffscreen.Get(), offscreenBack.Get(), noise.Get(), clearColor.Get(), setSceneTarget.Get()}) {
        buffer->Clear();
        if (!targetCamera) continue;
        // Which event holds a buffer is not recorded, so it is taken off both. Without a camera,
        // as before the first Rebuild, clearing is enough.
        targetCamera->RemoveCommandBuffer(AfterSky, buffer);
        targetCamera->RemoveCommandBuffer(BeforeTransparent, buffer);
    }
}

/// The buffers of one event run in this order.
void GrabCommandBuffer::Rebuild()
{
    if (!targetCamera) targetCamera = gameObject().GetComponent<Camera>();
    BuildPreOffscreen();
    BuildGrabAndOffscreen();
    BuildNoise();
    BuildClearColor();
    // Both masks redirect rendering to their own textures, so the scene's targets are set again
    // behind them and before transparent geometry is drawn.
    BuildSetSceneTarget();
    // Runs after BuildGrabAndOffscreen, which creates offscreenMaterial and fills the texture that
    // the composite reads.
    BuildOffscreenBack();
    UVnoiseManager::GetInstance().dirty = false;  // also where there was nothing to draw
}

// ---- After the sky

void GrabCommandBuffer::BuildPreOffscreen()
{
    if (!isOffscreenEnable()) return;
    DrawWithOwnMaterials(*preOffscreen, OffscreenRenderManager::GetInstance().activePreOffscreenRendererList);
    targetCamera->AddCommandBuffer(AfterSky, preOffscreen);
}

void GrabCommandBuffer::BuildGrabAndOffscreen()
{
    RecordGrab();
    // The flag is shared by the cameras. Taking it here means that only the first one to rebuild
    // records the simulation steps, so they do not advance once per camera.
    if (std::exchange(OffscreenRenderManager::GetInstance().specialGPUDrawUnrendered, false)) RecordSimulations();
    // Without the shader only the offscreen part is left out; the grab is still attached.
    if (isOffscreenEnable() && MaterialOf(offscreenMaterial, OFFSCREEN_SHADER)) RecordOffscreen(*offscreenMaterial);
    targetCamera->AddCommandBuffer(AfterSky, grabAndOffscreen);
}

void GrabCommandBuffer::RecordGrab()
{
    const Ref<SceneRenderTarget> srt = gameObject().GetComponent<SceneRenderTarget>();
    // Without a scene target the grab copies whatever the camera is drawing to, in a fixed float
    // format instead of the target's own HDR format.
    const bool hasTargets = srt && srt->GetColorTarget();
    const PropertyId grab = "_GrabWater"_id;
    const Vector2Int size = ScaledSize(*targetCamera, sizeRatio);
    grabAndOffscreen->GetTemporary(
        grab, {.width = size.x, .height = size.y, .format = hasTargets ? srt->HDRFormat() : RenderTextureFormat::RGB111110Float},
        FilterMode::Point);
    grabAndOffscreen->Blit(hasTargets ? TargetId(srt->GetColorTarget()) : TargetId(TargetId::Current), grab);
    grabAndOffscreen->SetGlobalTexture(grab, grab);
}

void GrabCommandBuffer::RecordSimulations()
{
    CommandBuffer& cmd = *grabAndOffscreen;
    if (const auto flowmap = FlowmapComponent::TryGetInstance(); flowmap && flowmap->calculateFlowmap) {
        // The old contents need no loading, as the next command clears them.
        cmd.SetRenderTarget(flowmap->flowmapDst(), LoadAction::DontCare, StoreAction::Store);
        cmd.ClearRenderTarget(false, true, Color::Clear);
        cmd.Blit(flowmap->flowmapSrc(), flowmap->flowmapDst(), flowmap->flowmapMaterial.Get());
    }
    if (const auto wave = GraphicUtility::SwimWave::SwimWave::TryGetInstance(); wave && wave->waveUpdating())
        wave->RecordStep(cmd);
}

Vector2Int GrabCommandBuffer::OffscreenSize()
{
    if (AppFacade::qualityManager) {
        // A ratio of 0 or less means one half. Without a quality manager the last ratio stays in
        // use.
        const float ratio = AppFacade::qualityManager->settings().sceneMat.screenSpaceReflectionRTSize;
        offscreenRatio = ratio > 0 ? ratio : 0.5f;
    }
    // Clouds force a quarter whatever the setting: 1920 by 1080 becomes 480 by 270, against 960 by
    // 540 at one half.
    return ScaledSize(*targetCamera, isRayMarchingCloudEnable ? 0.25f : offscreenRatio);
}

void GrabCommandBuffer::RecordOffscreen(Material& material)
{
    // The values are pass indices of the offscreen shader, so they must follow its pass order.
    // BuildOffscreenBack uses pass 0, the composite, as a plain number.
    enum Pass { Composite, CopyDepth, ReduceDepth };
    CommandBuffer& cmd = *grabAndOffscreen;
    const Vector2Int size = OffscreenSize();
    if (const auto srt = gameObject().GetComponent<SceneRenderTarget>())  // also where the quality keeps it from other shaders
        material.SetTexture("_CameraDepthTexture"_id, srt->GetDepthTargetForShaders().Get());
    if (useNearestDepthUpsample) {
        const PropertyId depth = "_LowResDepthTex"_id;
        material.EnableKeyword(KEYWORD_NEAREST_DEPTH_UPSAMPLE);
        material.SetFloat("_NearestDepthThreshold"_id, nearestDepthThreshold);
        // The size of one low-resolution pixel in texture coordinates: for 480 by 270 it is about
        // 0.0021 by 0.0037.
        material.SetVector("_LowResTexelSize"_id, {1 / static_cast<float>(size.x), 1 / static_cast<float>(size.y), 0, 0});
        Claim(cmd, depth, size, RenderTextureFormat::Default);
        cmd.Blit({}, depth, &material, ReduceDepth);
        cmd.SetGlobalTexture(depth, depth);
    } else {
        // The material outlives rebuilds, so the keyword has to be turned off when the option is.
        material.DisableKeyword(KEYWORD_NEAREST_DEPTH_UPSAMPLE);
    }

    const PropertyId offscreen = "_OffscreenTex"_id, halfBlurred = "_OffscreenGaussianBlurTex"_id;
    Claim(cmd, offscreen, size, RenderTextureFormat::DefaultHDR, 24);
    // Runs before the renderers are drawn, because they share this target and its 24-bit depth
    // buffer.
    cmd.Blit({}, offscreen, &material, CopyDepth);
    DrawWithOwnMaterials(cmd, OffscreenRenderManager::GetInstance().activeOffscreenRendererList);
    if (const auto cloud = isRayMarchingCloudEnable ? gameObject().GetComponent<RayMarchingCloud>() : nullptr)
        cmd.DrawMesh(cloud->GetCustomQuad().Get(), Matrix4::Identity, cloud->cloudMaterial().Get());

    Material* const blur = MaterialOf(gaussianBlurMaterial, GAUSSIAN_BLUR_SHADER);
    Claim(cmd, halfBlurred, size, RenderTextureFormat::DefaultHDR, 0, true);
    // The blur takes two passes, since a texture cannot be read while it is written: pass 0 goes
    // to the helper texture and pass 1 comes back. The result thus ends in _OffscreenTex, the one
    // that is published.
    cmd.Blit(offscreen, halfBlurred, blur, 0);
    cmd.Blit(halfBlurred, offscreen, blur, 1);
    PublishAndRelease(cmd, offscreen);
}

void GrabCommandBuffer::BuildOffscreenBack()
{
    // The lower state is the default, and is raised only after the composite is attached, which
    // OnAddDepthCommandBuffer relies on.
    state = CommandBufferState::GRAB_ONLY;
    if (!offscreenMaterial) return;
    // Turned off explicitly, as the cached material still carries the keyword from an earlier
    // rebuild.
    if (!isOffscreenEnable()) return offscreenMaterial->DisableKeyword(KEYWORD_OFFSCREEN);
    offscreenMaterial->EnableKeyword(KEYWORD_OFFSCREEN);
    offscreenBack->Blit({}, TargetId::Current, offscreenMaterial.Get(), 0);
    targetCamera->AddCommandBuffer(AfterSky, offscreenBack);
    state = CommandBufferState::GRAB_AND_OFFSCREEN;
}

// ---- Before the transparent geometry

void GrabCommandBuffer::BuildNoise()
{
    // The buffer is attached empty. The keyword set below tells OnPreRender to fill it before the
    // camera renders; when off, black replaces the last mask, which shaders could otherwise still
    // read.
    const bool isOn = QualityManager::GetIfUVnoiseOn() && !UVnoiseManager::GetInstance().noiseRenderParts.empty();
    if (isOn)
        targetCamera->AddCommandBuffer(BeforeTransparent, noise);
    else
        ShaderGlobals::SetTexture("_UVNoiseTex"_id, Texture2D::black().Get());
    ShaderGlobals::keywords().Set(KEYWORD_UV_NOISE, isOn);
}

void GrabCommandBuffer::RecordNoise()
{
    const PropertyId mask = "_UVNoiseTex"_id;
    // The attached buffer is reused for each render, so without this the commands would pile up.
    noise->Clear();
    // With a one-byte format the mask can be larger and still cost less: 1920 by 1080 gives 960 by
    // 540, or 518,400 bytes. In ARGB32 a third gives 640 by 360, which takes 921,600.
    Claim(*noise, mask, ScaledSize(*targetCamera, SupportSeparateAlpha() ? 1 / 2.0f : 1 / 3.0f),
          SupportSeparateAlpha() ? RenderTextureFormat::R8 : RenderTextureFormat::ARGB32);
    noise->SetRenderTarget(mask);
    noise->ClearRenderTarget(true, true, Color::Black);

    const UVNoiseQualityLevel level =
        AppFacade::qualityManager ? AppFacade::qualityManager->settings().postProcess.uvnoiseLevel : UVNoiseQualityLevel::None;
    for (const UVnoiseManager::renderPart& part : SeenBy(*targetCamera, UVnoiseManager::GetInstance().noiseRenderParts)) {
        // Changes the material itself, not the buffer. Parts may share a material, as they all get
        // the same level.
        checkDepthClip(level, *part.mat);
        noise->DrawRenderer(part.renderer.Get(), part.mat.Get());
    }
    PublishAndRelease(*noise, mask);
}

void GrabCommandBuffer::BuildClearColor()
{
    UVnoiseManager& masks = UVnoiseManager::GetInstance();
    const bool high = QualityManager::GetIfClearColorOn();
    masks.UpdateClearColorLOD(high);
    // Needs both the quality setting and something to draw; otherwise the mask is black and
    // RecordClearColor is not called.
    const bool isOn = high && !masks.clearColorRenderPartsList.empty();
    if (isOn)
        targetCamera->AddCommandBuffer(BeforeTransparent, clearColor);
    else
        ShaderGlobals::SetTexture("_ClearAndFresnelTex"_id, Texture2D::black().Get());
    ShaderGlobals::keywords().Set(KEYWORD_CLEAR_COLOR, isOn);
}

void GrabCommandBuffer::RecordClearColor()
{
    const PropertyId mask = "_ClearAndFresnelTex"_id, depth = "_ClearColorDepth"_id;
    const Vector2Int size = ScaledSize(*targetCamera, 0.75f);
    clearColor->Clear();
    Claim(*clearColor, mask, size, RenderTextureFormat::ARGB32);
    // A depth buffer of its own, cleared below, so it holds only these parts and not the scene.
    Claim(*clearColor, depth, size, RenderTextureFormat::Depth, 16);
    clearColor->SetRenderTarget(mask, depth);
    clearColor->ClearRenderTarget(true, true, BlackAlpha);
    for (const auto& part : SeenBy(*targetCamera, UVnoiseManager::GetInstance().clearColorRenderPartsList))
        clearColor->DrawRenderer(part.renderer.Get(), part.mat.Get());
    PublishAndRelease(*clearColor, mask);
    // No later buffer reads the depth, so it is released without being published.
    clearColor->ReleaseTemporary(depth);
}

void GrabCommandBuffer::BuildSetSceneTarget()
{
    const Ref<SceneRenderTarget> srt = gameObject().GetComponent<SceneRenderTarget>();
    // Without both targets nothing is attached, and the camera's own target handling stays
    // untouched.
    if (!srt || !srt->GetColorTarget() || !srt->GetDepthTarget()) return;
    // Both are loaded, so what is drawn so far stays. The color is stored for later use, while the
    // depth need not outlast this pass.
    setSceneTarget->SetRenderTarget(srt->GetColorTarget()->colorBuffer(), LoadAction::Load, StoreAction::Store,
                                    srt->GetDepthTarget()->depthBuffer(), LoadAction::Load, StoreAction::DontCare);
    targetCamera->AddCommandBuffer(BeforeTransparent, setSceneTarget);
}

void GrabCommandBuffer::Describe(TypeBuilder<GrabCommandBuffer>& t)
{
    t.Name("Draxen.CommandBuf.GrabCommandBuffer").Base<Component>();
    t.Saved("BlackAlpha", &GrabCommandBuffer::BlackAlpha);
    t.Saved("useNearestDepthUpsample", &GrabCommandBuffer::useNearestDepthUpsample);
    t.Saved("nearestDepthThreshold", &GrabCommandBuffer::nearestDepthThreshold);
}

static const Registered<GrabCommandBuffer> registered;

}

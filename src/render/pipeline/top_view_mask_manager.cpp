/*
 * Collects renderers, draws their depth from above into one square texture and hands that to the
 * weather shaders through global properties. EnableTopViewRendering creates the textures, camera
 * and material; AddRenderer then stores a caster in renderDic and queues its id. While it rains or
 * snows, CommonLateUpdate draws a batch from the queue each frame and blurs the result once the
 * queue is empty. Depth can be added to the mask but not taken out, so needRerendering makes the
 * next drawing frame clear it and queue every renderer again.
 */
#include "render/pipeline/top_view_mask_manager.h"

#include "app/const/res_const.h"
#include "app/const/shader_config_data.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "weather/weather_context.h"

namespace Draxen::Manager
{

using Shadows::DepthCaster;

namespace
{

constexpr char TOP_VIEW_CAMERA_NAME[] = "TopViewCamera";
constexpr char BLUR_SHADER_NAME[] = "Hidden/Velmara Shaders/Util/Offscreen Blur";
constexpr auto& NoisePath = ResSceneConst::WEATHER_TOP_VIEW_DISTORT_TEX_PATH;

constexpr int topViewRTResolution = 512;
// The mask spans 160 metres over 512 texels, about 0.31 metres each.
constexpr float areaHalfSize = 80, cameraFarClip = 200;  // metres
constexpr float rsSmoothParam1 = -0.03f, rsSmoothParam2 = 0.015f, distortStrength = 0.005f;

Ref<RenderTexture> NewSquare(std::string_view name, int depthBits, RenderTextureFormat format)
{
    const Ref<RenderTexture> texture = New<RenderTexture>(topViewRTResolution, topViewRTResolution, depthBits, format);
    texture->name = Format(name, topViewRTResolution, topViewRTResolution);
    // Points outside the area read the nearest edge texel instead of wrapping to the opposite
    // side.
    texture->wrapMode = TextureWrap::Clamp;
    return texture;
}

bool DrawsItself(const Material& material)
{
    constexpr int LastOpaqueQueue = 2500;
    // Chosen per material: it must have holes within the opaque queues, and its shader must not be
    // one of the top-view occlusion shaders. A material without a shader passes the second test.
    return DepthCaster::HasHoles(material, LastOpaqueQueue) &&
           !(material.shader() && ShaderConfigData::IsTopViewOcclutionShader(*material.shader()));
}

}

std::vector<const Type*> TopViewMaskManager::GetDeps()
{
    // LoadAssets and Blur load their shaders through it.
    return {&typeOf<ResourcesManager>};
}

void TopViewMaskManager::Destroy()
{
    DisableTopViewRendering();
    // Needed although DisableTopViewRendering does the same, since that returns early when the
    // mask is already off.
    SetShaderProps();
}

void TopViewMaskManager::SetQuality(int maxNumPerFrame, bool blur, bool distort)
{
    // Must be at least 1, or DrawFromQueue takes nothing and the queue never empties.
    maxNumOfRendererRenderedPerFrame = maxNumPerFrame;
    // Switching the blur on redraws the mask, but blurRT is made only in CreateTextures, so
    // without one the sharp mask stays until the next switching on.
    if (std::exchange(useBlur, blur) != blur) needRerendering = true;
    if (!blur && topViewOn) ShaderGlobals::SetTexture("_TopViewTex"_id, topViewRT.Get());
    useDistort = distort;
}

// ---- On and off

void TopViewMaskManager::EnableTopViewRendering()
{
    if (std::exchange(topViewOn, true)) return;
    needRerendering = true;  // which clears the new texture
    // The camera takes topViewRT as its target, and SetShaderProps publishes both that and the
    // distortion texture, so the order matters.
    CreateTextures();
    CreateCamera();
    LoadAssets();
    SetShaderProps();
}

void TopViewMaskManager::DisableTopViewRendering()
{
    if (!std::exchange(topViewOn, false)) return;
    Shadows::DestroyDepthCamera(topViewCamera);
    DestroyOwned(topViewRT);
    DestroyOwned(blurRT);
    DestroyOwned(depthMaterial);
    SharedAssets::Unload(std::exchange(distortTex, nullptr));
    renderDic.Clear();
    renderDataQueue.clear();
    // Has to follow the flag and the unloading: it then publishes the mask as off and black as the
    // distortion texture. The command buffer is kept for the next switching on.
    SetShaderProps();
}

void TopViewMaskManager::CreateTextures()
{
    topViewRT = NewSquare("Top View RT {0}x{1}", 8, RenderTextureFormat::Depth);
    if (useBlur) blurRT = NewSquare("Top View Blur RT {0}x{1}", 0, RenderTextureFormat::R8);
    if (!cb) cb = Make<CommandBuffer>("Top View Mask");
}

void TopViewMaskManager::CreateCamera()
{
    topViewCamera = Shadows::CreateDepthCamera(TOP_VIEW_CAMERA_NAME, topViewRT, areaHalfSize, cameraFarClip);
    // Pitched by 90 degrees to look straight down. From a height of 240 with a far clip of 200 it
    // reaches down to a height of 40.
    topViewCamera->transform().SetPositionAndRotation(cameraPosition, Quaternion::Euler(90, 0, 0));
}

void TopViewMaskManager::LoadAssets()
{
    if (const Ref<Shader> shader = ResourcesManager::LoadShader(Shadows::DEPTH_SHADER_NAME)) {
        depthMaterial = New<Material>(shader.Get());
        depthMaterial->name = "Top View Depth Material";
        depthMaterial->hideFlags = HideFlags::HiddenAndNotSaved;
    } else {
        // Not fatal: depthMaterial stays null and the mask is still switched on.
        GameLog::Error("TopViewMaskManager: the shader {0} is missing", Shadows::DEPTH_SHADER_NAME);
    }
    distortTex = SharedAssets::Load<Texture2D>(NoisePath);
    if (!distortTex) GameLog::DevError("TopViewMaskManager: the texture {0} is missing", NoisePath);
}

void TopViewMaskManager::SetShaderProps() const
{
    ShaderGlobals::SetFloat("_TopViewOffset"_id, 1);
    ShaderGlobals::SetFloat("_TopViewOn"_id, topViewOn);
    ShaderGlobals::SetTexture("_TopViewTex"_id, topViewRT.Get());
    // The area's lower corner, the camera height and the side length, for turning world positions
    // into mask coordinates. With the default position the corner is at x 429.68 and z 407.98, so
    // x 509.68 lies at (509.68 - 429.68) / 160 = 0.5.
    ShaderGlobals::SetVector("_TopViewAreaParams"_id, {cameraPosition.x - areaHalfSize, cameraPosition.y,
                                                       cameraPosition.z - areaHalfSize, 2 * areaHalfSize});
    ShaderGlobals::SetTexture("_RSDistortTex"_id, (useDistort && distortTex ? distortTex : Texture2D::black()).Get());
    ShaderGlobals::SetVector("_TopViewRSParams"_id,
                             {rsSmoothParam1, rsSmoothParam2, useDistort ? distortStrength : 0, cameraFarClip});
    ShaderGlobals::keywords().Set("_TOP_VIEW_MASK", topViewOn);
}

// ---- Renderers

bool TopViewMaskManager::AddRenderer(Renderer* renderer)
{
    // TryAdd comes last, so a refused renderer leaves no entry behind; it also fails for an id
    // already stored.
    if (!topViewOn || !renderer || renderer->materialCount() == 0 || !renderDic.TryAdd(renderer->Id(), DepthCaster(*renderer)))
        return false;
    // Before the blur, or without one, a newcomer is simply drawn on top of the depth already
    // there. After it, the whole mask is built again.
    if (useBlur && alreadyBlurred)
        needRerendering = true;
    else
        renderDataQueue.push_back(renderer->Id());
    return true;
}

bool TopViewMaskManager::RemoveRenderer(Renderer* renderer)
{
    if (!renderer || !renderDic.Remove(renderer->Id())) return false;
    // Its depth may already be in the mask, and only a clear and a full redraw get rid of it.
    needRerendering = true;
    return true;
}

bool TopViewMaskManager::ForAllRenderers(GameObject* object, bool (TopViewMaskManager::*change)(Renderer*), bool hidden)
{
    if (!topViewOn || !object) return false;
    bool all = true;
    // The &= doesn't short-circuit, so one failure doesn't keep the remaining renderers from being
    // changed. Failures on inactive objects don't count, and an object without renderers gives
    // true.
    for (const Ref<Renderer>& renderer : Shadows::RenderersOf(object, hidden))
        all &= (this->*change)(renderer.Get()) || !renderer->gameObject().activeInHierarchy();
    return all;
}

// ---- Drawing

void TopViewMaskManager::CommonLateUpdate()
{
    // Dry weather postpones the work without losing it: the queue and needRerendering wait until
    // something falls.
    if (!topViewOn || !(Weather::WeatherContext::isRaining() || Weather::WeatherContext::isSnowing())) return;
    const bool startsMask = std::exchange(needRerendering, false);
    if (startsMask) {
        renderDataQueue.clear();
        for (const auto& [id, caster] : renderDic) renderDataQueue.push_back(id);
        alreadyBlurred = false;
    }
    // A restart goes on even with no renderers left, because the old depth still has to be
    // cleared.
    if (renderDataQueue.empty() && !startsMask) return;
    DrawFromQueue(startsMask);
    // With 120 renderers and 50 a frame, three frames draw 50, 50 and 20, and the blur follows in
    // the third. Until then the shaders keep the texture published last.
    if (renderDataQueue.empty() && useBlur && blurRT) Blur();
}

void TopViewMaskManager::DrawFromQueue(bool startsMask)
{
    if (!topViewCamera) CreateCamera();  // it is destroyed with its scene
    Shadows::BeginDepthPass(*cb, *topViewCamera);
    // Clears depth only, and only for the first batch; later batches add to what is there.
    if (startsMask) cb->ClearRenderTarget(true, false, Color::Clear);

    batch.clear();
    for (; !renderDataQueue.empty() && std::ssize(batch) < maxNumOfRendererRenderedPerFrame; renderDataQueue.pop_front()) {
        DepthCaster* const caster = renderDic.Find(renderDataQueue.front());
        // The loop still pops the id, and as nothing joins the batch, skipped entries don't use up
        // the frame's allowance.
        if (!caster || !caster->render) continue;
        caster->Enable();
        caster->Record(*cb, depthMaterial.Get(), DrawsItself);
        batch.push_back(caster);
    }
    Graphics::Execute(*cb);
    // Recording draws nothing yet, so the casters must stay enabled until Execute is done. The
    // pointers hold because renderDic doesn't change in between.
    for (const DepthCaster* caster : batch) caster->Restore();
}

void TopViewMaskManager::Blur()
{
    // The blits change the active render target; this puts the former one back on leaving.
    const ActiveTargetScope restoreTarget;
    Ref<Material> material = New<Material>(ResourcesManager::LoadShader(BLUR_SHADER_NAME).Get());
    Ref<RenderTexture> halfway = NewSquare("Top View Temp RT", topViewRT->depthBits(), RenderTextureFormat::R8);
    // Pass 0 writes the intermediate texture and pass 1 the final one, since a blit can't read the
    // texture it writes.
    Graphics::Blit(topViewRT.Get(), halfway.Get(), material.Get(), 0);
    Graphics::Blit(halfway.Get(), blurRT.Get(), material.Get(), 1);
    DestroyOwned(halfway);
    DestroyOwned(material);
    alreadyBlurred = true;
    ShaderGlobals::SetTexture("_TopViewTex"_id, blurRT.Get());
}

void TopViewMaskManager::Describe(TypeBuilder<TopViewMaskManager>& t)
{
    using T = TopViewMaskManager;
    t.Name("Draxen.Manager.TopViewMaskManager").Base<DZ::Core::BaseManager>();
    // Scripts use these names as spelled, so they have to stay even where the spelling is odd.
    t.Field("cameraPosition", &T::cameraPosition);
    t.Field("dbgOverride", &T::dbgOverride);
    t.Field("dgbOverrideAllowTopView", &T::dgbOverrideAllowTopView);
    t.Field("dgbOverrideMaxNumOfRendererRenderedPerFrame", &T::dgbOverrideMaxNumOfRendererRenderedPerFrame);
    t.Field("dgbOverrideBlurOn", &T::dgbOverrideBlurOn);
    t.Field("dgbOverrideDistortOn", &T::dgbOverrideDistortOn);
    t.Method("EnableTopViewRendering", &T::EnableTopViewRendering);
    t.Method("DisableTopViewRendering", &T::DisableTopViewRendering);
    t.Method("SetQuality", &T::SetQuality);
    // AddRenderer and RemoveRenderer have two overloads each, so the signature must be given to
    // pick one.
    t.Method("AddRenderer", Overload<bool(Renderer*)>(&T::AddRenderer));
    t.Method("AddRenderer", Overload<bool(GameObject*)>(&T::AddRenderer));
    t.Method("RemoveRenderer", Overload<bool(Renderer*)>(&T::RemoveRenderer));
    t.Method("RemoveRenderer", Overload<bool(GameObject*)>(&T::RemoveRenderer));
}

static const Registered<TopViewMaskManager> registered;

}

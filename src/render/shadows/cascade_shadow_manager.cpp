/*
 * Builds the atlas for static shadows, keeps its settings and holds the register of renderers to
 * draw into it. Opening picks a cascade layout and creates the map, camera and depth material;
 * triggers and the late update then work through the registered renderers. A renderer's data lives
 * in a map by id, while a list of pointers into that map gives the drawing order, so both have to
 * change together. Closing releases the atlas but keeps the register, and clearing everything also
 * restores the renderers' own shadow casting.
 */
#include "render/shadows/cascade_shadow_manager.h"

#include "app/app_facade.h"
#include "character/lighting/light_manager.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shadows/shadow_manager.h"
#include "render/utility/texture_baking.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

namespace
{

constexpr int SmallestAtlas = 32;

int UsableCount(int count)
{
    // Layouts exist for 1, 2 and 4 cascades, so 3 falls back to 2, and 7 would be cut to 4.
    return count == 3 ? 2 : std::min(count, CascadeShadowManager::MAX_CASCADE_COUNT);
}

bool CheckAtlasSize(int size)
{
    // Tests the size that will really be allocated: a request for 0 or 20 is checked as 32, the
    // same floor that InitDepthTextureAndCamera applies to the width.
    return GraphicUtility::CheckTextureSize("CascadeShadowManager", std::max(size, SmallestAtlas), SmallestAtlas);
}

Renderer* FirstRendererOf(const GameObject* object)
{
    return object ? object->InChildren<Renderer>().Get() : nullptr;
}

}

std::vector<const Type*> CascadeShadowManager::GetDeps()
{
    return {&typeOf<LightSystem::LightManager>, &typeOf<ResourcesManager>};
}

// ---- The atlas

void CascadeShadowManager::OpenCascadeShadow(int cascadeCount, int size)
{
    // An atlas that is already open is left as it is; SetShadowCascadeCountAndSize is the way to
    // change it.
    if (isCascadeOpen || cascadeCount < 0 || cascadeCount > MAX_CASCADE_COUNT || size < 0 || !CheckAtlasSize(size)) return;
    isCascadeOpen = true;
    InitDepthTextureAndCamera(cascadeCount, size);
}

void CascadeShadowManager::SetShadowCascadeCountAndSize(int count, int size)
{
    // Compares the usable count, so asking for 3 while 2 are in place at the same size rebuilds
    // nothing and keeps the drawn shadows.
    if (count < 0 || (UsableCount(count) == curCascadeCount && size == shadowMapSize) || !CheckAtlasSize(size)) return;
    InitDepthTextureAndCamera(count, size);
}

void CascadeShadowManager::InitDepthTextureAndCamera(int count, int size)
{
    curCascadeCount = UsableCount(count);
    shadowMapSize = size;
    // Replaces the cascades outright, so a rebuild drops their views, queues and any percentages
    // set earlier. Percentages have to be set again and the cascades triggered again afterwards.
    LayOutCascades();
    shadowCommandBuffer = Make<CommandBuffer>("StaticShadowCommandBuffer");

    DestroyOwned(staticShadowMap);
    const int width = std::max(shadowMapSize, SmallestAtlas);
    // Two cascades lie side by side, so half the height keeps their tiles square: 2048 gives a
    // 2048 x 1024 map with two tiles of 1024. Four cascades share a 2048 x 2048 map in tiles of
    // 1024.
    staticShadowMap = New<RenderTexture>(width, curCascadeCount == 2 ? width / 2 : width, 8, RenderTextureFormat::Depth, true);
    staticShadowMap->name = SHADOW_MAP_NAME;
    staticShadowMap->wrapMode = TextureWrap::Clamp;
    staticShadowMap->filterMode = FilterMode::Point;

    if (!staticShadowCamera) staticShadowCamera = Shadows::CreateDepthCamera(SHADOW_CAMERA_NAME, staticShadowMap, 0.5f, 100);
    // A camera kept from an earlier size still targets the map destroyed above, so it is pointed
    // at the new one.
    staticShadowCamera->SetTargetTexture(staticShadowMap.Get());
    if (!shadowDepthMaterial) shadowDepthMaterial = New<Material>(ResourcesManager::LoadShader(Shadows::DEPTH_SHADER_NAME).Get());
}

void CascadeShadowManager::LayOutCascades()
{
    // The first number is what a cascade adds to the reach, and each layout sums to 1. At a shadow
    // distance of 100, four cascades get radii of 10, 40, 70 and 100. A count of 0 leaves no
    // cascades.
    switch (curCascadeCount) {
        case 1: cascades = {{1, {0, 0, 1, 1}}}; break;
        case 2: cascades = {{0.1f, {0, 0, 0.5f, 1}}, {0.9f, {0.5f, 0, 0.5f, 1}}}; break;
        case 4:
            cascades = {{0.1f, {0, 0, 0.5f, 0.5f}},
                        {0.3f, {0.5f, 0, 0.5f, 0.5f}},
                        {0.3f, {0, 0.5f, 0.5f, 0.5f}},
                        {0.3f, {0.5f, 0.5f, 0.5f, 0.5f}}};
            break;
        default: cascades.clear();
    }
}

void CascadeShadowManager::CloseCascadeShadow()
{
    // Stops the late update from drawing. Renderers stay registered with their own casting off, so
    // a reopened atlas can draw them once it is triggered.
    isCascadeOpen = false;
    if (!staticShadowMap) return;
    Shadows::DestroyDepthCamera(staticShadowCamera);
    DestroyOwned(staticShadowMap);
    DestroyOwned(shadowDepthMaterial);
    cascades.clear();
    curCascadeCount = 0;
    // Shader globals outlive the atlas, so the texture, bias and spheres are reset here. The
    // shadowBias member keeps its value, and Publish sends it again after the next drawing.
    ShaderGlobals::SetTexture("_StaticShadowTex"_id, nullptr);
    ShaderGlobals::SetVector("_StaticShadowBias"_id, Vector4::Zero);
    ShaderGlobals::SetVectorArray("_StaticShadowSplitSpheres"_id, std::array<Vector4, MAX_CASCADE_COUNT>{});
}

void CascadeShadowManager::ClearAll()
{
    CloseCascadeShadow();
    for (const RenderData* data : renderDataList) {
        // Destroyed renderers can still be in the list, and they have no mode to give back.
        if (data->render) data->render->shadowCastingMode = data->preCastingMode;
    }
    renderDataList.clear();
    renderDic.clear();
}

CascadeShadowManager::Cascade* CascadeShadowManager::FindCascade(int level)
{
    return level >= 0 && level < std::ssize(cascades) ? &cascades[static_cast<size_t>(level)] : nullptr;
}

Vector3 CascadeShadowManager::GetShadowCenter(int cascadeLevel) const
{
    // A negative level turns into a huge unsigned number, so the one comparison below rejects both
    // ends. The centre is that of the view handed to the shaders, which can lag behind the latest
    // trigger.
    const size_t level = static_cast<size_t>(cascadeLevel);
    return level < cascades.size() ? cascades[level].shown.sphere.XYZ() : Vector3::Zero;
}

// ---- Settings

void CascadeShadowManager::SetRenderSetting(int objectsPerPass, int cascadesPerFrame, int groundPassesPerFrame)
{
    maxObjectsPerPass = objectsPerPass;
    maxCascadesPerFrame = cascadesPerFrame;
    maxGroundPassesPerFrame = groundPassesPerFrame;
}

void CascadeShadowManager::SetShadowSoftness(float softness)
{
    shadowSoftness = softness;
    // The member keeps the unscaled value. Publish calls this again with it, so the multiplier is
    // applied afresh and doesn't build up.
    ShaderGlobals::SetFloat("_StaticShadowSoftness"_id, ShadowManager::GetShadowSoftnessMul() * softness);
}

void CascadeShadowManager::SetShadowType(float type)
{
    ShaderGlobals::SetFloat("_StaticShadowType"_id, type);
}

void CascadeShadowManager::SetShadowBias(Vector4 bias)
{
    shadowBias = bias;
    ShaderGlobals::SetVector("_StaticShadowBias"_id, bias);
}

void CascadeShadowManager::SetShadowPercent(Vector3 percent)
{
    if (!isCascadeOpen) return;
    float rest = 1;
    int level = 0;
    for (Cascade& cascade : cascades) {
        // At most three cascades come before the last, so level stays within the vector's three
        // components. With four cascades, (0.1, 0.2, 0.3) leaves 0.4 for the last. Nothing is
        // triggered here, so finished cascades keep their drawing.
        cascade.percent = IsLast(cascade) ? rest : Mathx::Clamp01(percent[level++]);
        rest -= cascade.percent;
    }
}

void CascadeShadowManager::SetShadowPercentMeter(Vector3 meters)
{
    if (!isCascadeOpen) return;
    // At a distance of 200, (20, 40, 60) metres become shares of 0.1, 0.2 and 0.3. A distance of
    // zero can't be divided by, so the shares then stay as they were.
    if (shadowDistance > 0)
        SetShadowPercent(meters / shadowDistance);
    else
        GameLog::Error("SetShadowPercentMeter: the shadow distance is {0}; set it first", shadowDistance);
}

void CascadeShadowManager::SetCascadeLayerName(std::string_view layerName, std::string_view groundName)
{
    // The names are static, hence shared by all instances, and are looked up at each draw, so a
    // change counts from the next one. An empty ground name keeps later triggers from asking for a
    // ground pass.
    SHADOW_CASCADE_LAYER_NAME = layerName;
    SHADOW_CASCADE_GROUND_LAYER_NAME = groundName;
}

void CascadeShadowManager::SetDynamicCascadeShadowOpen(bool enable)
{
    ShaderGlobals::SetFloat("_DynamicCascadeShadowType"_id, enable);
    QualitySettings::stableCascades = enable;
}

void CascadeShadowManager::SetMainPlayerCascadeRenderMask(uint32_t renderMask)
{
    // The mask isn't stored: it reaches the renderers the player's model has now, and nothing
    // happens before that model is there.
    const auto me = AppFacade::me();
    if (!me || !me->modelView || !me->modelView->shaderView) return;
    for (const Ref<Renderer>& renderer : me->modelView->shaderView->GetRenderer()) {
        if (renderer) renderer->cascadeExcludeMask = renderMask;
    }
}

bool CascadeShadowManager::UpdateMainLightDir()
{
    // Without a light the direction stays zero, which puts the shadow camera on the focus point
    // itself, and the rotation keeps its last value. The late update doesn't call this, so a
    // turned light has to be reported by the caller.
    lightDir = {};
    const Ref<Light> light = AppFacade::lightManager ? AppFacade::lightManager->target : nullptr;
    if (light) SetMainLightDir(light->customShadowDirection);
    return static_cast<bool>(light);
}

void CascadeShadowManager::SetMainLightDir(Vector3 dir)
{
    lightDir = dir;
    // SetupCamera takes the position from lightDir and the view from this rotation, so the two
    // must be set together.
    cameraRotation = Quaternion::LookRotation(dir);
}

// ---- Renderers

CascadeShadowManager::RenderData* CascadeShadowManager::Find(const Renderer* renderer)
{
    const auto found = renderer ? renderDic.find(renderer->Id()) : renderDic.end();
    return found == renderDic.end() ? nullptr : &found->second;
}

bool CascadeShadowManager::AddRenderer(Renderer* renderer)
{
    if (!renderer || renderer->materialCount() == 0 || Find(renderer)) return false;
    // Constructing the data records the renderer's current casting mode, so this has to come
    // before the mode is set to Off. The list can hold pointers because unordered_map doesn't move
    // its elements when it grows. A new renderer goes to the end, where cascades still being drawn
    // will reach it; idle ones wait for a trigger.
    renderDataList.push_back(&renderDic.try_emplace(renderer->Id(), *renderer).first->second);
    renderer->shadowCastingMode = ShadowCasting::Off;
    return true;
}

bool CascadeShadowManager::RemoveRenderer(Renderer* renderer)
{
    if (!renderer) return RemoveEnded();
    RenderData* const data = Find(renderer);
    if (!data) return false;
    // Has to precede RemoveAt, which destroys data.
    renderer->shadowCastingMode = data->preCastingMode;
    RemoveAt(static_cast<size_t>(std::ranges::find(renderDataList, data) - renderDataList.begin()));
    return true;
}

void CascadeShadowManager::RemoveAt(size_t place)
{
    // Keeps each cascade's next renderer the same. With queueIndex 5, removing place 2 shifts that
    // renderer to 4; removing place 5 itself changes nothing, as the following one slides in.
    for (Cascade& cascade : cascades) {
        if (cascade.queueIndex > place) --cascade.queueIndex;
    }
    // Read before the list entry goes, and through the reference, because RemoveEnded comes here
    // with renderers that are already destroyed.
    const int32_t id = renderDataList[place]->render.Id();
    renderDataList.erase(renderDataList.begin() + static_cast<std::ptrdiff_t>(place));
    renderDic.erase(id);
}

bool CascadeShadowManager::RemoveEnded()
{
    const size_t before = renderDataList.size();
    // Goes backwards so that an erasure doesn't shift entries yet to be checked.
    for (size_t i = before; i-- > 0;) {
        if (!renderDataList[i]->render) RemoveAt(i);
    }
    return renderDataList.size() < before;
}

bool CascadeShadowManager::AddRenderer(GameObject* object)
{
    return AddRenderer(FirstRendererOf(object));
}

bool CascadeShadowManager::RemoveRenderer(GameObject* object)
{
    Renderer* const first = FirstRendererOf(object);
    // An object without renderers must not pass null on, since that would remove the destroyed
    // ones instead. Only a null object asks for that.
    return (first || !object) && RemoveRenderer(first);
}

bool CascadeShadowManager::AddRenderers(GameObject* object)
{
    if (!object) return false;
    object->Collect(offered);
    bool any = false;
    // Unlike ||, |= doesn't short-circuit, so the renderers after the first new one are added too.
    for (const Ref<Renderer>& renderer : offered) any |= AddRenderer(renderer.Get());
    return any;
}

bool CascadeShadowManager::RemoveRenderers(GameObject* object)
{
    bool any = false;
    for (const Ref<Renderer>& renderer : Shadows::RenderersOf(object)) any |= RemoveRenderer(renderer.Get());
    return any;
}

void CascadeShadowManager::SetEnableRenderCascade(Renderer* renderer, bool enable)
{
    // A disabled renderer stays registered and its own casting stays off; GatherBatch merely
    // passes over it. What is already drawn remains until the cascade is triggered again.
    if (RenderData* const data = Find(renderer)) data->isEnableRenderCascade = enable;
}

void CascadeShadowManager::SetEnableRenderCascade(GameObject* object, bool enable)
{
    for (const Ref<Renderer>& renderer : Shadows::RenderersOf(object)) SetEnableRenderCascade(renderer.Get(), enable);
}

void CascadeShadowManager::Describe(TypeBuilder<CascadeShadowManager>& t)
{
    using T = CascadeShadowManager;
    t.Name("Draxen.Manager.CascadeShadowManager").Base<DZ::Core::BaseManager>();
    t.Method("OpenCascadeShadow", &T::OpenCascadeShadow);
    t.Method("CloseCascadeShadow", &T::CloseCascadeShadow);
    t.Method("ClearAll", &T::ClearAll);
    t.Method("SetShadowCascadeCountAndSize", &T::SetShadowCascadeCountAndSize);
    t.Method("GetCurCascadeCount", &T::GetCurCascadeCount);

    t.Method("SetRenderSetting", &T::SetRenderSetting);
    t.Method("SetDynamicCascadeShadowOpen", &T::SetDynamicCascadeShadowOpen);
    t.Method("SetIsTriggerMainPlayerCascade", &T::SetIsTriggerMainPlayerCascade);
    t.Method("SetCascadeLayerName", &T::SetCascadeLayerName);
    t.Method("SetShadowDistance", &T::SetShadowDistance);
    t.Method("GetShadowDistance", &T::GetShadowDistance);
    t.Method("SetShadowSoftness", &T::SetShadowSoftness);
    t.Method("SetShadowType", &T::SetShadowType);
    t.Method("SetShadowPercentMeter", &T::SetShadowPercentMeter);
    t.Method("SetShadowBias", &T::SetShadowBias);
    t.Method("SetLightOffset", &T::SetLightOffset);
    t.Method("SetShadowAABBSphereTest", &T::SetShadowAABBSphereTest);
    t.Method("SetShadowAABBSphereTestMaxCount", &T::SetShadowAABBSphereTestMaxCount);
    t.Method("SetIsUseCommandBuffer", &T::SetIsUseCommandBuffer);
    t.Method("UpdateMainLightDir", &T::UpdateMainLightDir);

    // The overloads share one name, and Overload picks the signature, since the bare member
    // address would be ambiguous.
    t.Method("AddRenderer", Overload<bool(Renderer*)>(&T::AddRenderer));
    t.Method("AddRenderer", Overload<bool(GameObject*)>(&T::AddRenderer));
    t.Method("RemoveRenderer", Overload<bool(Renderer*)>(&T::RemoveRenderer));
    t.Method("RemoveRenderer", Overload<bool(GameObject*)>(&T::RemoveRenderer));
    t.Method("AddRenderers", &T::AddRenderers);
    t.Method("RemoveRenderers", &T::RemoveRenderers);
    t.Method("AddRenderersAndRender", &T::AddRenderersAndRender);
    t.Method("RendererSpecificGO", &T::RendererSpecificGO);
    t.Method("TriggerMainPlayerCascadeRender", &T::TriggerMainPlayerCascadeRender);
    t.Method("TriggerRenderCascadeShadow", &T::TriggerRenderCascadeShadow);
}

static const Registered<CascadeShadowManager> registered;

}

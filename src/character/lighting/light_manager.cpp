/*
 * Chooses one main light among the loaded scenes and manages the fill light rig of the photo
 * stage. A scene load gathers the lights that pass IsRuntimeLight, leaves the first one on as
 * target, reports it to the quality manager and then makes sure of the rig. The stage state is
 * kept in inStageMode apart from the rig, so that it holds before the rig exists. Close mode is
 * handed on to CharacterLightController.
 */
#include "character/lighting/light_manager.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/scene_objects.h"
#include "character/lighting/character_light_controller.h"
#include "character/lighting/temporal_light_controller.h"
#include "host/object/describe.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/render_settings.h"
#include "host/render/textures/cubemap.h"
#include "host/scene/scenes.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen::LightSystem
{

// ---- The main light

bool LightManager::IsRuntimeLight(const Light& light)
{
    // Only an enabled directional light counts. Its own tag is enough; otherwise the parent's tag
    // decides, and for a light without a parent isBaked does. An untagged child of an untagged
    // parent is therefore refused even if it is baked.
    if (light.type != LightType::Directional || !light.enabled()) return false;
    if (light.gameObject().tag == GameConst::TAG_MAINLIGHT) return true;
    const Transform* parent = light.transform().parent();
    return parent ? parent->gameObject().tag == GameConst::TAG_MAINLIGHT : light.isBaked;
}

std::vector<Ref<Light>> LightManager::GetLightList(const Scene& scene)
{
    std::vector<Ref<GameObject>> roots;
    scene.Roots(roots);
    std::vector<Ref<Light>> lights;
    for (const Ref<GameObject>& root : roots) root->Visit(true, [&](GameObject& object) { object.AddComponentsTo(lights); });
    std::erase_if(lights, [](const Ref<Light>& light) { return !IsRuntimeLight(*light); });
    return lights;
}

void LightManager::OnNewSceneLoaded()
{
    std::vector<Ref<Light>> lights;
    for (int i = 0; i < Scenes::count(); ++i) {
        if (const Ref<Scene> scene = Scenes::At(i); scene->isLoaded)
            std::ranges::copy(GetLightList(*scene), std::back_inserter(lights));
    }
    target = nullptr;
    if (!lights.empty()) SetTargetLight(*lights.front());
    for (const Ref<Light>& light : lights) {
        if (light) light->gameObject().SetActive(false);
    }
    // The target went off with the others and comes on last, so a second light on the same object
    // can't leave it dark.
    if (target) target->gameObject().SetActive(true);
    if (AppFacade::qualityManager) AppFacade::qualityManager->OnMainLightChanged(target.Get());
    LoadFillLight();
}

void LightManager::SetTargetLight(Light& light)
{
    using namespace LayerDefine;
    // Clears these layers from the mask and leaves its other bits, so running it again on the same
    // light changes nothing more.
    light.cullingMask =
        light.cullingMask & ~MaskOf(LAYER_UI, LAYER_UI_3D_MODEL, LAYER_NO_LIGHT, LAYER_UI_TOPLOGO, LAYER_UI_3D_MODEL_EYE);
    RenderSettings::sun = target = &light;
}

// ---- The fill lights

void LightManager::LoadFillLight()
{
    // Called on each scene load and from fillLightRoot, so it does nothing once the rig or its
    // prefab is there.
    if (rig || fillLightPrefab || !SharedAssets::LoadOnce(fillLightPrefab, "Adapter/Actors/FillLight.prefab")) return;
    rig = Manager::ResourcesManager::ResInstantiate(fillLightPrefab);
    Scenes::KeepAcrossLoads(rig.Get());
    std::vector<Ref<Light>> lights;
    rig->Collect(lights, true);
    for (const Ref<Light>& light : lights) {
        if (light->type == LightType::Directional) mainFillLight = light;
    }
    // A stage mode switched on before the rig existed takes effect here.
    rig->SetActive(inStageMode);
}

Ref<Transform> LightManager::fillLightRoot()
{
    LoadFillLight();
    return rig ? &rig->transform() : nullptr;
}

/// Only the rig's other lights shine: its directional one is off in both modes.
void LightManager::SetStageMode(bool on)
{
    inStageMode = on;
    if (rig) rig->SetActive(on);
    if (!mainFillLight) return;
    mainFillLight->SetEnabled(false);
    CharacterLightController::instance().SetNearModeLight(on ? mainFillLight.Get() : nullptr);
}

void LightManager::OnBackToLogin()
{
    inStageMode = false;  // a return to the login doesn't leave the photo mode first
    if (rig) DestroyNow(rig.Get());
    // The rig goes before the prefab it was made from. Emptying the member lets LoadFillLight load
    // it afresh at a later call.
    SharedAssets::Unload(std::exchange(fillLightPrefab, nullptr));
}

/// Scripts may have left the photo mode, the close mode or lights of their own on.
void LightManager::Destroy()
{
    OnBackToLogin();
    if (TemporalLightController::ready()) TemporalLightController::instance()->DestroyTemperalLighting();
    CharacterLightController::DestroyInstance();
    target = nullptr;
}

// ---- Close mode and the display stage

void LightManager::ShowCloseLight()
{
    CharacterLightController::instance().SetCloseModeLight(true);
}

void LightManager::HideCloseLight()
{
    CharacterLightController::instance().SetCloseModeLight(false);
}

Ref<Material> LightManager::envLightSetting()
{
    return SharedAssets::LoadOnce(envLightSetting_, "Shader/Materials/EnvLightSetting.mat");
}

void LightManager::SetEnvLight()
{
    // The mode changes even if the material can't be loaded; the colours and the reflection then
    // stay as they were.
    RenderSettings::ambientMode = AmbientMode::ThreeColors;
    const Ref<Material> setting = envLightSetting();
    if (!setting) return;
    RenderSettings::ambientSky = setting->GetColor("_AmbientSkyColor");
    RenderSettings::ambientEquator = setting->GetColor("_AmbientEquatorColor");
    RenderSettings::ambientGround = setting->GetColor("_AmbientGroundColor");
    RenderSettings::reflectionMode = ReflectionMode::Custom;
    RenderSettings::customReflection = setting->GetTexture("_ReflectionCubemap").As<Cubemap>();
    RenderSettings::reflectionIntensity = 1;
    // The settings have been filled by now, so the material can go. The next call asks for it
    // again.
    SharedAssets::Unload(std::exchange(envLightSetting_, nullptr));
}

void LightManager::Describe(TypeBuilder<LightManager>& t)
{
    t.Name("Draxen.LightSystem.LightManager").Base<DZ::Core::BaseManager>();
    t.Field("target", &LightManager::target);
    t.Method("ShowCloseLight", &LightManager::ShowCloseLight);
    t.Method("HideCloseLight", &LightManager::HideCloseLight);
}

static const Registered<LightManager> registered;

}

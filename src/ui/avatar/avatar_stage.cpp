#include "ui/avatar/avatar_stage.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/res_const.h"
#include "app/const/scene_objects.h"
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "character/face/separable_sss.h"
#include "character/lighting/character_light_controller.h"
#include "character/model/model_nodes.h"
#include "core/engine/transform_ex.h"
#include "host/render/light.h"
#include "host/scene/scenes.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"

namespace Draxen::GUIs
{

using Manager::ResourcesManager;

namespace
{

struct LightTemplate {
    std::string path;
    Ref<GameObject> prefab;
    Ref<Transform> root;
    DisplayPrefabLight lights;
    std::vector<const UIAvatar*> users;  // only compared
};

struct {
    Ref<GameObject> rootPrefab, shadowReceiverPlane, reflectionPlane, lensFlarePrefab;
    Ref<Material> softEdgeMaterial, bloomMaterial;
    Ref<Transform> root, mainLightRoot;
    Ref<Light> light;
    DisplayLightTransfer lightTransfer;
    std::vector<std::unique_ptr<LightTemplate>> lightTemplates;
} stage;

template <class T>
void DestroyAllBelow(const Transform& node)
{
    for (const Ref<T>& component : Game::ComponentsBelow<T>(node.gameObject(), Game::Search::All)) DestroyLater(component.Get());
}

template <class... T>
void Unload(Ref<T>&... assets)
{
    (SharedAssets::Unload(std::exchange(assets, nullptr)), ...);
}

void DestroyLights(LightTemplate& lights)
{
    if (lights.root) lights.root->gameObject().SetActive(false);  // it must not shine on this frame's other renders
    DestroyNode(lights.root);
    Unload(lights.prefab);
}

void CreateRoot()
{
    SharedAssets::LoadOnce(stage.rootPrefab, GameConst::ROOT_UI_3D_MODEL_PREFAB);
    GameObject& root = *ResourcesManager::ResInstantiate(stage.rootPrefab);
    stage.root = &root.transform();
    TransformEx::ResetValue(*stage.root);

    stage.mainLightRoot = stage.root->Find("DisplayMainLightRoot");
    DestroyAllBelow<CharacterLight>(*stage.mainLightRoot);
    DestroyAllBelow<Face::CharacterSSSLight>(*stage.mainLightRoot);
    for (const Ref<Light>& light : Game::ComponentsBelow<Light>(stage.mainLightRoot->gameObject(), Game::Search::All))
        light->cullingMask = 1 << LayerDefine::LAYER_UI_3D_MODEL;
    Scenes::KeepAcrossLoads(&root);

    stage.light = root.InChildren<Light>();
    AvatarStage::SetCustomShadowResolution(stage.light.Get());
    if (stage.light) stage.light->SetEnabled(false);

    DisplayLightTransfer& rig = stage.lightTransfer = {};
    rig.Init(*stage.mainLightRoot, true);
    rig.SetEyeLightEnabled(true);
    rig.SetEyeLightCullingMask(1 << LayerDefine::LAYER_UI_3D_MODEL_EYE);
    rig.SetAllowedEyeLightNumber(1);
    rig.SetActive(false);
}

}

Transform& AvatarStage::ui3DModelRoot()
{
    if (!stage.root) CreateRoot();
    return *stage.root;
}

Ref<Transform> AvatarStage::mainLightRoot()
{
    ui3DModelRoot();
    return stage.mainLightRoot;
}

Ref<Light> AvatarStage::ui3DModelLight()
{
    ui3DModelRoot();
    return stage.light;
}

DisplayLightTransfer& AvatarStage::lightTransfer()
{
    ui3DModelRoot();
    return stage.lightTransfer;
}

void AvatarStage::SwitchLightsOff()
{
    if (stage.root) stage.lightTransfer.SetActive(false);
    if (stage.light) stage.light->SetEnabled(false);
}

static LightTemplate* FindOrLoadLights(std::string_view path)
{
    auto& templates = stage.lightTemplates;
    std::erase_if(templates, [](const auto& lights) { return !lights->root; });
    const auto found = std::ranges::find(templates, path, [](const auto& lights) { return std::string_view(lights->path); });
    if (found != templates.end()) return found->get();

    const Ref<GameObject> prefab = SharedAssets::Load<GameObject>(path);
    if (!prefab) return nullptr;
    const Ref<Transform> root = &ResourcesManager::ResInstantiate(prefab)->transform();
    LightTemplate& made = *templates.emplace_back(std::make_unique<LightTemplate>(std::string(path), prefab, root));
    made.lights.Init(*root, true);
    Game::PlaceUnder(*root, &AvatarStage::ui3DModelRoot());
    AvatarStage::SetCustomShadowResolution(made.lights.dirlight().Get());
    return &made;
}

AvatarStage::TemplateLights AvatarStage::LightsOf(const UIAvatar& avatar)
{
    const auto isOwn = [&](const auto& lights) {
        return lights->root && std::ranges::find(lights->users, &avatar) != lights->users.end();
    };
    auto own = std::ranges::find_if(stage.lightTemplates, isOwn);
    if (own == stage.lightTemplates.end()) {
        ChooseLights(avatar, GameConst::ROOT_UI_PREFAB_PREFAB);
        own = std::ranges::find_if(stage.lightTemplates, isOwn);
    }
    if (own == stage.lightTemplates.end()) throw MissingObject("the standard lights of the interface are missing");
    return {(*own)->root, (*own)->lights};
}

void AvatarStage::ChooseLights(const UIAvatar& avatar, std::string_view path)
{
    ReleaseLights(avatar);
    if (LightTemplate* const lights = FindOrLoadLights(path)) lights->users.push_back(&avatar);
}

void AvatarStage::ReleaseLights(const UIAvatar& avatar)
{
    std::erase_if(stage.lightTemplates, [&](const auto& lights) {
        if (std::erase(lights->users, &avatar) == 0 || !lights->users.empty()) return false;
        DestroyLights(*lights);
        return true;
    });
}

void AvatarStage::SwitchTemplateLightsOff()
{
    const auto people = CharacterLightController::LightValues::Now();
    for (const auto& lights : stage.lightTemplates) {
        lights->lights.SetActive(false);
        lights->lights.DisplayEditorLight(false);
    }
    people.Apply();  // else the last light that went off would light them
}

void AvatarStage::SetCustomShadowResolution(Light* light)
{
    using enum Quality::ShadowQualityLevel;
    if (!light) return;
    const auto level = AppFacade::qualityManager ? AppFacade::qualityManager->settings().resolutionShadow.uiAvatarShadowResolution
                                                 : LEVEL_1_2048;
    if (level == LEVEL_6_NO)
        light->shadows = LightShadows::None;
    else
        light->customShadowResolution = Quality::QualityManager::GetShadowResolutionByLevel(
            level > LEVEL_1_2048 && level < LEVEL_6_NO ? level : LEVEL_1_2048);
}

Ref<Material> AvatarStage::softEdgeMaterialTemplate()
{
    if (!stage.softEdgeMaterial && SharedAssets::LoadOnce(stage.softEdgeMaterial, "Shader/Materials/UIAvatarSoftEdge.mat"))
        stage.softEdgeMaterial->SetShaderPassEnabled("grabPass", false);
    return stage.softEdgeMaterial;
}

Ref<Material> AvatarStage::additionalBloomMaterial()
{
    return SharedAssets::LoadOnce(stage.bloomMaterial, "Shader/Materials/UIAvatarAdditionalBloom.mat");
}

Ref<GameObject> AvatarStage::shadowReceiverPlane()
{
    return SharedAssets::LoadOnce(stage.shadowReceiverPlane, "Adapter/Prefabs/ShadowReceiver.prefab");
}

Ref<GameObject> AvatarStage::reflectionPlane()
{
    return SharedAssets::LoadOnce(stage.reflectionPlane, "Adapter/Prefabs/UI_Mirror.prefab");
}

Ref<GameObject> AvatarStage::uiLensFlarePrefab()
{
    return SharedAssets::LoadOnce(stage.lensFlarePrefab, ResUIConst::UI_LENS_FLARE_PREFAB);
}

void AvatarStage::Clear()
{
    Unload(stage.rootPrefab);
    DestroyNode(stage.root);
    Unload(stage.softEdgeMaterial, stage.shadowReceiverPlane, stage.reflectionPlane, stage.bloomMaterial, stage.lensFlarePrefab);
    for (const auto& lights : std::exchange(stage.lightTemplates, {})) DestroyLights(*lights);
    stage.light = nullptr;
    stage.mainLightRoot = nullptr;
    stage.lightTransfer = {};
}

}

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

struct {
    Ref<GameObject> rootPrefab, lightRootPrefab, shadowReceiverPlane, reflectionPlane, lensFlarePrefab;
    Ref<Material> softEdgeMaterial, bloomMaterial;
    Ref<Transform> root, mainLightRoot, lightRoot;
    Ref<Light> light;
    DisplayLightTransfer lightTransfer;
    DisplayPrefabLight prefabLight;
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

bool AvatarStage::hasLightRoot()
{
    return static_cast<bool>(stage.lightRoot);
}

Ref<Transform> AvatarStage::LightRoot()
{
    if (!stage.lightRoot) LoadLightRoot(GameConst::ROOT_UI_PREFAB_PREFAB);
    return stage.lightRoot;
}

DisplayPrefabLight& AvatarStage::prefabLight()
{
    LightRoot();
    return stage.prefabLight;
}

void AvatarStage::LoadLightRoot(std::string_view path)
{
    ReleaseLightRoot();
    if (!SharedAssets::LoadOnce(stage.lightRootPrefab, path)) return;
    stage.lightRoot = &ResourcesManager::ResInstantiate(stage.lightRootPrefab)->transform();
    stage.prefabLight.Init(*stage.lightRoot, true);
    Game::PlaceUnder(*stage.lightRoot, &ui3DModelRoot());
    SetCustomShadowResolution(stage.prefabLight.dirlight().Get());
}

void AvatarStage::ReleaseLightRoot()
{
    if (stage.lightRoot) stage.lightRoot->gameObject().SetActive(false);  // it must not shine on this frame's other renders
    DestroyNode(stage.lightRoot);
    Unload(stage.lightRootPrefab);
    stage.prefabLight = {};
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
    ReleaseLightRoot();
    stage.light = nullptr;
    stage.mainLightRoot = nullptr;
    stage.lightTransfer = {};
}

}

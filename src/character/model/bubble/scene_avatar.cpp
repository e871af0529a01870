/*
 * Builds a stage from a prefab, puts a model on it and films it into a temporary render texture.
 * Init has to come first, because CreateRenderTexture and Show use the camera and the model root
 * it finds. Show makes the model view on its first call and afterwards only changes the model,
 * while RenderOnce draws one picture whenever there is a texture. The default action is stored
 * apart from the model, so it can be set before a skeleton exists. Destroy gives back the model,
 * effects, texture, stage and index.
 */
#include "character/model/bubble/scene_avatar.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/scene_objects.h"
#include "character/animation/view/animator_view.h"
#include "character/lighting/character_light_controller.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/render_texture.h"
#include "resources/resources_manager.h"
#include "ui/avatar/model_slot.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::Game
{

using Manager::LoadSessionKey;

// ---- The stage

void SceneAvatar::Init()
{
    if (rootPrefab) return;
    rootPrefab = AppFacade::resManager->LoadAsset<GameObject>(modelRootPath, LoadSessionKey::InvalidKey);
    rootTransform = &Manager::ResourcesManager::ResInstantiate(rootPrefab)->transform();
    TransformEx::ResetValue(*rootTransform);
    // The stage's position is derived from this index, which Destroy hands back to the manager.
    modelRootIndex = AppFacade::uiAvatarManager->AssignModelRootIndex();
    rootTransform->SetPosition(AppFacade::uiAvatarManager->GenModelPosition(modelRootIndex));

    cam = rootTransform->Find("camera")->gameObject().GetComponent<Camera>();
    cam->clearFlags = CameraClear::SolidColor;
    modelsRoot = rootTransform->Find("models");
    Transform& place = *rootTransform->Find("models/model1");
    TransformEx::ResetValue(place);
    modelRootTransform = &GameObject::Create(GameConst::MODEL_ROOT)->transform();
    // The new root takes over the layer of the prefab's placeholder, under which it is hung.
    modelRootTransform->gameObject().layer = place.gameObject().layer;
    PlaceUnder(*modelRootTransform, &place);

    ui3DModelLight = rootTransform->gameObject().InChildren<Light>(true);
    ui3DModelLight->SetEnabled(false);
}

void SceneAvatar::Destroy()
{
    // The null tests let this run on a half-built stage, as when Init has thrown. The model goes
    // before the stage it stands on.
    if (const Ref<ModelView> model = std::exchange(modelView, nullptr)) model->DestroyAllModel(true);
    // Uses the id copied in CreateModelView, since the model view has been let go by now.
    if (effectGeneratorId != 0 && AppFacade::effectManager)
        AppFacade::effectManager->OnOwnerDestroy(std::exchange(effectGeneratorId, 0), true);
    ReleaseRenderTexture();
    if (rootTransform) DestroyLater(&std::exchange(rootTransform, nullptr)->gameObject());
    if (rootPrefab && AppFacade::resManager) AppFacade::resManager->UnloadAsset(rootPrefab, LoadSessionKey::InvalidKey);
    if (AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(std::exchange(modelRootIndex, -1));
}

void SceneAvatar::SetModelPosition(Vector3 position)
{
    // Moves a node above the model root but beside the camera, so the character shifts within the
    // picture.
    if (modelsRoot) modelsRoot->SetLocalPosition(position);
}

// ---- The model

void SceneAvatar::Show(Entites::ViewInfoEntity* viewInfo)
{
    // A model view that is already there is reused, and the effects of the character shown before
    // are removed first.
    if (!modelView)
        CreateModelView();
    else if (const auto generator = modelView->GetEffectGenerator())
        generator->DestroyAllEffect(false);
    modelView->ChangeModel(viewInfo);
}

void SceneAvatar::CreateModelView()
{
    modelView = WireModelSlot(*modelRootTransform, modelRootTransform.Get(), nullptr);
    effectGeneratorId = modelView->effectGeneratorId;
    // Subscribed before Show calls ChangeModel, so that the events of the first load are heard
    // too.
    modelView->eventSkeletonLoaded.Add(this, &SceneAvatar::OnSkeletonLoaded);
    modelView->eventFinishTask.Add(this, &SceneAvatar::OnModelLoaded);
}

void SceneAvatar::OnSkeletonLoaded()
{
    PlayDefaultOuterAction();
    modelView->SetAllDynamicBoneGlobalWindEnable(false);
}

void SceneAvatar::OnModelLoaded()
{
    modelView->SetEyeballLayer(LayerDefine::LAYER_EYEBALL);
}

void SceneAvatar::SetDefaultOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop)
{
    defaultAction = {std::string(path), std::string(actionName), quitLoop, forceLoop};
    PlayDefaultOuterAction();
}

void SceneAvatar::PlayDefaultOuterAction()
{
    const OuterAction& action = defaultAction;
    // Without a model or animator view the action just stays stored, and OnSkeletonLoaded plays it
    // later.
    if (action.actionName.empty() || !modelView || !modelView->animatorView()) return;
    modelView->animatorView()->PlayOuterAction(action.path, action.actionName, action.quitLoop, action.forceLoop, 0, false);
}

// ---- The picture

void SceneAvatar::CreateRenderTexture(int width, int height)
{
    constexpr int DepthBits = 24, LargestSide = 16384;
    // Tested before the old texture is released, so a refused size leaves the present picture
    // alone. 0x512 and 20000x10 throw, 16384x16384 passes.
    if (std::min(width, height) < 1 || std::max(width, height) > LargestSide)
        throw std::out_of_range(Format("a scene avatar can't be {0}x{1}", width, height));
    ReleaseRenderTexture();
    texture = RenderTexture::GetTemporary(width, height, DepthBits, RenderTextureFormat::ARGB32);
    texture->name = Format("SceneAvatar {0}x{1}", width, height);
    // A temporary texture comes from a pool and may still hold an earlier picture.
    texture->Clear(Color::Clear);
    cam->SetTargetTexture(texture.Get());
}

void SceneAvatar::ReleaseRenderTexture()
{
    if (!texture) return;
    // The camera lets go first, or it would go on pointing at a texture that the pool may hand to
    // someone else.
    if (cam) cam->SetTargetTexture(nullptr);
    texture->DiscardContents();
    RenderTexture::ReleaseTemporary(std::exchange(texture, nullptr).Get());
}

void SceneAvatar::RenderOnce()
{
    static const PropertyKey SssLightDir("_SSSLightDir");
    if (!cam || !texture) return;
    CharacterLightController& lighting = CharacterLightController::instance();
    ui3DModelLight->SetEnabled(true);
    // Saved before the avatar lighting is set and written back after it has ended, so that this
    // picture doesn't change the light direction for the rest of the scene.
    const Vector4 worldLightDir = ShaderGlobals::GetVector(SssLightDir);
    // The direction is the reverse of the camera's view, so it points from the stage back to the
    // camera.
    lighting.SetUIAvatarModeLight(ui3DModelLight.Get(), -cam->transform().forward(), true, true, false);

    cam->customShadowEnabled = true;
    // The shadow is centred half a unit above the model's root: with the root at y 100, at 100.5.
    cam->customShadowCenter = modelRootTransform->position() + Vector3{0, 0.5f, 0};
    cam->Render();

    lighting.SetUIAvatarModeLight(nullptr, Vector3::Zero, true, true, false);
    ShaderGlobals::SetVector(SssLightDir, worldLightDir);
    ui3DModelLight->SetEnabled(false);
}

}

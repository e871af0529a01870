/*
 * Runs the life of an avatar widget, from finding its stage nodes to giving back what it holds.
 * `Awake` moves the stage out of the widget, wires the model slot and prepares the camera, but
 * stops early if a node is missing. Enabling and disabling the widget switch the detached stage
 * along with it, and `Update` moves the camera and renders while `isLive` holds. `OnDestroy` drops
 * the callbacks before it takes down the models, routines, textures and assets, and ends with the
 * stage itself.
 */
#include "ui/avatar/ui_avatar.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "entities/records/view_info_entity.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/ui/image.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "render/utility/separate_alpha_utility.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/model_slot.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::GUIs
{

UIAvatar::UIAvatar() : viewInfo_(Make<Entites::ViewInfoEntity>()) {}
UIAvatar::~UIAvatar() = default;

void UIAvatar::Awake()
{
    modelRoot_ = transform().Find("ModelRoot");
    if (!modelRoot_) return;
    Game::PlaceUnder(*modelRoot_, &AvatarStage::ui3DModelRoot());
    // Kept in an optional, so that `OnDestroy` gives back an index only if `Awake` came this far.
    modelRootIndex = AppFacade::uiAvatarManager->AssignModelRootIndex();
    SetModelRootPosition(AppFacade::uiAvatarManager->GenModelPosition(*modelRootIndex));

    curMaterial = uiGammaMaterial();
    avatarImage_ = gameObject().GetComponent<RawImage>();
    if (avatarImage_) avatarImage_->SetMaterial(curMaterial.Get());

    model_ = modelRoot_->Find("Model/Body");
    // Stopping here leaves no camera from this method, and without one `isLive` is false.
    if (!model_) return;
    cameraSetting = modelRoot_->Find("CameraSetting");
    if (!cameraSetting) return;
    cameraSetting->gameObject().SetActive(false);
    CreateModelView();

    if (const Ref<Transform> cameraNode = modelRoot_->Find("Camera"))
        avatarCamera_ = cameraNode->gameObject().GetComponent<Camera>();
    if (!avatarCamera_) return;
    avatarCamera_->SetEnabled(false);  // it renders only when it is told to
    avatarCamera_->customShadowEnabled = true;
    avatarCamera_->streamsTextures = true;
    UpdateCameraPosition();

    AvatarStage::SetCustomShadowResolution(AvatarStage::lightTransfer().liveLights()[0].Get());
    const DisplayPrefabLight& lights = AvatarStage::LightsOf(*this).lights;
    for (const int physique : modelID) AvatarStage::SetCustomShadowResolution(lights.getPhysicDirlight(physique).Get());
    isDisplayMode = true;
    ShaderGlobals::SetTexture("_UVNoiseTex"_id, Texture2D::black().Get());
}

void UIAvatar::CreateModelView()
{
    // Passing itself as the ride handler makes this an interface slot, with synchronous loading
    // and a level of detail for the interface.
    modelView_ = Game::WireModelSlot(*model_, model_->parent(), this);
    modelView_->eventFinishTask.Add(this, &UIAvatar::EventFinishTask);
    modelView_->skeletonView->eventSkeletonChanged.Add(this, &UIAvatar::OnSkeletonChanged);
    modelView_->eventSkeletonLoaded.Add(this, &UIAvatar::OnSkeletonLoaded);
}

void UIAvatar::OnEnable()
{
    CaculateUVRect();
    // A still that is already taken needs no stage, so the stage that `OnDisable` switched off
    // stays off.
    if (!isStillTaken()) {
        SetStageActive(true);
        BeginSnapshot();
    }
    if (bloom.image) bloom.image->gameObject().SetActive(true);
    GraphicUtility::SeparateAlphaUtility::ResetMaterialErrorRecords();
}

void UIAvatar::OnDisable()
{
    if (bloom.image) bloom.image->gameObject().SetActive(false);
    SetStageActive(false);
}

bool UIAvatar::isLive() const
{
    // The stage no longer hangs under the widget, so the camera's node needs a test of its own.
    // The camera component's enabled flag is no use here, as `Awake` turns it off.
    return IsActiveAndEnabled() && isAvatarCameraActive && avatarCamera_ && avatarCamera_->gameObject().activeInHierarchy() &&
           !useStaticAvatar && !isStillTaken() && isCreatedRenderTexture && !isInHideMode;
}

void UIAvatar::Update()
{
    if (!isLive()) return;
    // The camera moves before the render, so the picture shows this frame's pose. It also moves
    // when the render is left to the end of the frame.
    StepCamera();
    if (!renderAtEndOfFrame && !useBakedHeadIcon) RenderOnce();
}

void UIAvatar::OnClear()
{
    actionSkeletonLoaded = nullptr;
    actionOnModelLoaded = nullptr;
    OnCameraMoving = nullptr;
}

void UIAvatar::OnDestroy()
{
    if (avatarCamera_ && CloudRenderPipeline::UIAvatarTargetCamera == avatarCamera_)
        HideUIAvatarCloud();  // else another has them
    // The callbacks are dropped before the models go, so the steps below can't reach them through
    // these members.
    OnClear();
    getRideFootBottomOffset = nullptr;
    if (modelView_) modelView_->eventPlayFootstepsInUI = nullptr;
    DestroyUnits();
    Game::CloseModelSlot(modelView_.Get());
    CreateOrDestroyBodyRayCastView(false);

    // `Begin` starts routines with this object as their owner, and the manager is told of its end
    // by the same pointer.
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
    renderAtEndOfFrameCoroutine = {};
    if (AppFacade::qualityManager) AppFacade::qualityManager->onTriangleSortChanged.Remove(this);

    ReleaseExtras();
    ReleaseRenderTexture();
    UnloadStaticModel();
    DestroyUsedPlayGraph();
    UnloadUsedAnimationClip();
    // These materials are the avatar's own and are destroyed; the assets in the two loops below go
    // back through `SharedAssets`.
    for (Ref<Material>* material : {&uiGammaMaterial_, &softEdgeMaterial, &merge.material, &ShadowPlaneMat})
        DestroyOwned(*material);
    // The exchange empties the list before the loop starts, so no entry stays behind to be
    // unloaded again.
    for (const Ref<Object>& asset : std::exchange(heldAssets, {})) SharedAssets::Unload(asset);
    for (Ref<Texture>* texture : {&bakedHeadIconTex, &bkgTex, &cubeTex}) SharedAssets::Unload(std::exchange(*texture, nullptr));

    AvatarStage::ReleaseLights(*this);
    AvatarStage::SwitchLightsOff();
    DestroyNode(modelRoot_);
    // Comes after `DestroyNode`, so the index is not given back before the stage at its position
    // has been told to go.
    if (modelRootIndex && AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(*modelRootIndex);
}

void UIAvatar::ClearStaticAssets()
{
    AvatarStage::Clear();
}

void UIAvatar::SetModelRootPosition(Vector3 position)
{
    if (modelRoot_) modelRoot_->SetPosition(position);
}

void UIAvatar::SetStageActive(bool active)
{
    if (modelRoot_) modelRoot_->gameObject().SetActive(active);
}

Game::ShaderView* UIAvatar::shaderView() const
{
    // Null without a model view, for example when `Awake` stopped early, so callers have to test
    // the result.
    return modelView_ ? modelView_->shaderView.Get() : nullptr;
}

RoutineRef UIAvatar::Begin(Routine routine)
{
    return AppFacade::coroutineManager->BeginMonoCoroutine(std::move(routine), this);
}

}

#include "ui/avatar/ui_avatar.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "character/face/picking/skinned_mesh_ray_cast_view.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "entities/records/view_info_entity.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "render/utility/separate_alpha_utility.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/model_slot.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::GUIs
{

UIAvatar::UIAvatar() : _viewInfo(Make<Entites::ViewInfoEntity>()) {}
UIAvatar::~UIAvatar() = default;

void UIAvatar::Awake()
{
    _modelRoot = transform().Find("ModelRoot");
    if (!_modelRoot) return;
    Game::PlaceUnder(*_modelRoot, &AvatarStage::ui3DModelRoot());
    modelRootIndex = AppFacade::uiAvatarManager->AssignModelRootIndex();
    SetModelRootPosition(AppFacade::uiAvatarManager->GenModelPosition(*modelRootIndex));

    curMaterial = uiGammaMaterial();
    _avatarImage = gameObject().GetComponent<RawImage>();
    if (_avatarImage) _avatarImage->SetMaterial(curMaterial.Get());

    _model = _modelRoot->Find("Model/Body");
    if (!_model) return;
    _cameraSetting = _modelRoot->Find("CameraSetting");
    if (!_cameraSetting) return;
    _cameraSetting->gameObject().SetActive(false);
    CreateModelView();

    if (const Ref<Transform> cameraNode = _modelRoot->Find("Camera"))
        _avatarCamera = cameraNode->gameObject().GetComponent<Camera>();
    if (!_avatarCamera) return;
    SetUpCamera();

    AvatarStage::SetCustomShadowResolution(AvatarStage::lightTransfer().liveLights()[0].Get());
    const DisplayPrefabLight& lights = AvatarStage::LightsOf(*this).lights;
    for (const int physique : modelID) AvatarStage::SetCustomShadowResolution(lights.getPhysicDirlight(physique).Get());
    isDisplayMode = true;
    ShaderGlobals::SetTexture("_UVNoiseTex"_id, Texture2D::black().Get());
}

void UIAvatar::CreateModelView()
{
    _modelView = Game::WireModelSlot(*_model, _model->parent(), this);
    _modelView->eventFinishTask.Add(this, &UIAvatar::EventFinishTask);
    _modelView->skeletonView->eventSkeletonChanged.Add(this, &UIAvatar::OnSkeletonChanged);
    _modelView->eventSkeletonLoaded.Add(this, &UIAvatar::OnSkeletonLoaded);
}

void UIAvatar::SetUpCamera()
{
    _avatarCamera->SetEnabled(false);  // it renders only when it is told to
    _avatarCamera->customShadowEnabled = true;
    _avatarCamera->streamsTextures = true;
    UpdateCameraPosition();
}

void UIAvatar::OnEnable()
{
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

void UIAvatar::Update()
{
    if (!isAvatarCameraActive || !_avatarCamera || useStaticAvatar || isStillTaken() || !isCreatedRenderTexture || isInHideMode)
        return;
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
    if (needResetCloud) HideUIAvatarCloud();
    OnClear();
    getRideFootBottomOffset = nullptr;
    if (_modelView) _modelView->eventPlayFootstepsInUI = nullptr;
    DestroyUnits();
    Game::EmptyModelSlot(_modelView.Get());
    CreateOrDestroyBodyRayCastView(false);

    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
    renderAtEndOfFrameCoroutine = {};
    if (AppFacade::qualityManager) AppFacade::qualityManager->onTriangleSortChanged.Remove(this);

    ReleaseExtras();
    ReleaseRenderTexture();
    UnloadStaticModel();
    DestroyUsedPlayGraph();
    UnloadUsedAnimationClip();
    for (Ref<Material>* material : {&_uiGammaMaterial, &_softEdgeMaterial, &merge.material, &ShadowPlaneMat})
        DestroyOwned(*material);
    for (const Ref<Object>& asset : std::exchange(heldAssets, {})) SharedAssets::Unload(asset);
    for (Ref<Texture>* texture : {&bakedHeadIconTex, &bkgTex, &cubeTex}) SharedAssets::Unload(std::exchange(*texture, nullptr));

    AvatarStage::ReleaseLights(*this);
    AvatarStage::SwitchLightsOff();
    DestroyNode(_modelRoot);
    if (modelRootIndex && AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(*modelRootIndex);
}

void UIAvatar::ClearStaticAssets()
{
    AvatarStage::Clear();
}

void UIAvatar::SetModelRootPosition(Vector3 position)
{
    if (_modelRoot) _modelRoot->SetPosition(position);
}

void UIAvatar::SetStageActive(bool active)
{
    if (_modelRoot) _modelRoot->gameObject().SetActive(active);
}

Game::ShaderView* UIAvatar::shaderView() const
{
    return _modelView ? _modelView->shaderView.Get() : nullptr;
}

RoutineRef UIAvatar::Begin(Routine routine)
{
    return AppFacade::coroutineManager->BeginMonoCoroutine(std::move(routine), this);
}

}

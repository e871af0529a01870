/*
 * Sets up, positions and tears down a stage that shows one character with its own camera, lights
 * and surroundings. Init loads the three props and finds the camera; SetOffLineOnlineMode then
 * claims what the stage shares with the world, builds the camera and light helpers and prepares
 * the model for one of two modes. HoldWorld is the single place where shared state is claimed and
 * given back, and disabling the stage goes through it. The static `shown` settles which of several
 * stages owns the show mode, so teardown checks it before touching global settings. Easing is
 * requested through SetCameraChangeState or `haveChange`.
 */
#include "camera/display/display_controller.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "audio/studio_event_emitter.h"
#include "camera/camera_manager.h"
#include "camera/display/display_camera_transfer.h"
#include "camera/display/display_layers.h"
#include "camera/display/display_light_transfer.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "character/appearance/character_util.h"
#include "character/lighting/light_manager.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "core/frame_rate.h"
#include "effects/manager/effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/scenes.h"
#include "movement/areas/area_component.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/shadow_manager.h"
#include "resources/resources_manager.h"
#include "ui/framework/input_manager.h"
#include "weather/weather_markers.h"

namespace Draxen
{

using Manager::LoadSessionKey;

DisplayController::DisplayController() : viewInfo_(Make<Entites::ViewInfoEntity>()) {}
// Defined here, not in the header, because the unique_ptr to DisplayLightTransfer needs the
// complete type to delete it, and the header only declares that class.
DisplayController::~DisplayController() = default;

void DisplayController::Prop::Load(std::string_view path)
{
    // Without a resource manager both references stay empty, so users of a prop have to test
    // `instance` first.
    if (AppFacade::resManager) source = AppFacade::resManager->LoadAsset<GameObject>(path, LoadSessionKey::InvalidKey);
    if (source) instance = Manager::ResourcesManager::ResInstantiate(source);
    Scenes::KeepAcrossLoads(instance.Get());  // as the stage is
}

// Ends the copy in the scene and the asset behind it, then empties the prop, so that neither
// reference outlives what it points to.
void DisplayController::Prop::Unload()
{
    DestroyLater(instance.Get());
    // The session key has to match the one used in Load.
    Game::CharacterUtil::ForceUnloadAsset(source, LoadSessionKey::InvalidKey);
    *this = {};
}

// False also when Init found no camera, so callers can ask at any time.
bool DisplayController::isOpen() const
{
    return displayCamera && displayCamera->IsActiveAndEnabled();
}

/// What the world shares with the stage is the stage's while its picture shows, and no longer.
void DisplayController::HoldWorld(bool hold)
{
    // Claims are made in the name of `this`, which lets the second half withdraw exactly this
    // stage's claims and leave those of others standing.
    const auto cameras = AppFacade::cameraManager;
    if (hold) {
        if (cameras) cameras->AskForPlayerMode(this);
        Manager::DynamicPhysicManager::AskForWind(this, {});
        AnimatorLod::center = avatarTransform;
        Area::AreaComponent::target = &transform();
        // `shown` is shared by all stages. Stopping here keeps the holder from entering twice, and
        // keeps a stage that has been replaced from taking the show mode back. Beyond this line no
        // stage holds it.
        if (shown) return;
        EnterShowMode();
        // A share of 1 covers the whole way in one go. On the first opening the camera helper
        // doesn't exist yet, so this is skipped.
        if (cameraTransfer) EaseShadows(GetCurCamIndex(), 1);
        SetCameraChangeState(true, cameraMoveTimer);  // the world's people have had their own light since
        return;
    }
    // Another stage may have opened since and taken the show mode; leaving it then would end that
    // stage's picture. The area target and the animator centre below are likewise reset only if
    // they are still this stage's.
    if (shown == this) LeaveShowMode();
    FrameRate::Withdraw(this);
    ReturnVirtualCameras();
    if (cameras) cameras->WithdrawPlayerMode(this);
    Manager::DynamicPhysicManager::WithdrawWind(this);
    if (Area::AreaComponent::target == &transform()) Area::AreaComponent::target = nullptr;
    if (AnimatorLod::center != avatarTransform) return;
    // Detail levels are measured from the player again. Each link may be absent, for instance when
    // there is no player or its model has no animator, and then the centre becomes null.
    const auto me = AppFacade::me();
    const Ref<Animator> player = me && me->modelView ? me->modelView->animator() : nullptr;
    AnimatorLod::center = player ? &player->transform() : nullptr;
}

void DisplayController::OnEnable()
{
    SetCameraChangeState(true, cameraMoveTimer);  // it may have been put aside
}

// Gives back the shared state only. The props stay loaded until OnDestroy, so the stage can be
// enabled again without loading.
void DisplayController::OnDisable()
{
    HoldWorld(false);
}

void DisplayController::Init()
{
    // Awake calls this and outside callers may too; the flag is set before any work, so only the
    // first call loads, even if that call ends early for want of a camera.
    if (std::exchange(isInit, true)) return;
    mainLightRoot.Load(PlayerSceneConst::MAIN_LIGHT_DATA_PATH);
    environment.Load(PlayerSceneConst::SCENE_EFFECT_DATA_PATH);
    cameraSetting.Load(PlayerSceneConst::CAMERA_SETTING_DATA_PATH);
    if (environment.instance) zoviFmodEmitter = environment.instance->InChildren<Audio::StudioEventEmitter>();
    // The plane is looked for inside the surroundings first, and by name in the whole scene if
    // they failed to load or have none.
    const Ref<Transform> plane =
        environment.instance ? TransformEx::FindRecursive(&environment.instance->transform(), "ShadowMapPlane") : nullptr;
    shadowMapPlaneGO = plane ? &plane->gameObject() : GameObject::Find("ShadowMapPlane").Get();

    avatarTransform = transform().Find("PlayerBody/CharSelAvatar");
    if (const Ref<Transform> cameraNode = transform().Find("MainCamera"))
        displayCamera = cameraNode->gameObject().InChildren<Camera>();
    // Leaves the post-processing references empty as well, since they sit on the camera's object.
    if (!displayCamera) return;
    ComponentEx::GetOrAddComponent<Weather::WeatherTarget>(*displayCamera);
    ppl = displayCamera->gameObject().GetComponent<PostProcessing::PostProcessLayer>();
    ppv = displayCamera->gameObject().GetComponent<PostProcessing::PostProcessVolume>();
}

// Opens the stage. Init must have found the camera and the avatar node, as both are used here
// without a test. The helpers are created on the first call and kept for later ones.
void DisplayController::SetOffLineOnlineMode(bool isOffLineMode)
{
    isOfflineMode = isOffLineMode;
    isRefreshFacialTexCounter = REFRESH_FACIAL_COUNTER;
    displayCamera->customShadowEnabled = true;
    curSoftShadowLevel = Quality::CharacterSoftShadowLevel::SAMPLE_36;
    QualitySettings::shadowProjection = ShadowProjection::StableFit;
    HoldWorld(true);
    // The first entry belongs to framing 0, the close-up; 0.8 stands in when none are authored.
    Manager::ShadowManager::UpdateShadowDistance(shadowDis.empty() ? 0.8f : shadowDis.front(), false);

    if (!cameraTransfer) {
        CreateCameraTransfer();
        cameraTransfer->SetMaxDragCameraY(maxDragCameraY);
    }
    // Stays null when the light asset didn't load, which is why the other methods test it before
    // use.
    if (!lightTransfer && mainLightRoot.instance) {
        lightTransfer = std::make_unique<DisplayLightTransfer>();
        lightTransfer->Init(mainLightRoot.instance->transform(), false);
        if (const Ref<Light> mainLight = lightTransfer->GetMainLight()) mainLight->customShadowResolution = 2048;
    }
    modelView = ComponentEx::GetOrAddComponent<Game::ModelView>(*avatarTransform);
    isOfflineMode ? PrepareOffline() : PrepareOnline();
    // HoldWorld enters the show mode only if no stage has it. This call is made regardless, so a
    // stage opened while an earlier one still holds the mode gets it too.
    EnterShowMode();

    if (const auto grab = displayCamera->gameObject().GetComponent<CommandBuf::GrabCommandBuffer>()) grab->SetForceGrab(true, 1);
}

void DisplayController::CreateCameraTransfer()
{
    cameraTransfer = Make<DisplayCameraTransfer>();
    // The framings are passed as null when their asset didn't load.
    cameraTransfer->Init(displayCamera.Get(), avatarTransform.Get(),
                         cameraSetting.instance ? &cameraSetting.instance->transform() : nullptr);
}

void DisplayController::PrepareOffline()
{
    // Has to come first, as the shader view is used on the next line.
    modelView->CreateDependencyView(avatarTransform.Get(), 0, false);
    modelView->shaderView->InitShaderView(nullptr);
    if (const Ref<GameObject> root = GameObject::Find("root")) root->SetActive(false);
    ShaderGlobals::SetFloat("isNotUnderWater", 1);
    SetupPostProcessStencil(false, 0, 0);
}

void DisplayController::PrepareOnline()
{
    // Adds the two layers to those the camera already draws, and does so before the mask is lent
    // out.
    if (useUILayersForCharacter) SetCameraCullingMask(displayCamera->cullingMask | DisplayLayers::Body | DisplayLayers::Eyes);
    AppFacade::cameraManager->LendCameraMask(displayCamera);
    if (AppFacade::inputManager) {
        // Both handlers are bound to this object and must be removed in LeaveOnline, because the
        // input manager isn't owned by the stage.
        AppFacade::inputManager->eventInGameAvaterDrag.Add(this, &DisplayController::OnMouseDrag);
        AppFacade::inputManager->eventInGameCameraZoom.Add(this, &DisplayController::ScaleCamera);
    }
    AppFacade::qualityManager->SetCharacterScreenResolution();
    CreateOnlineModel();
    ApplyOnlineQuality();
}

void DisplayController::SetControlEnable(bool value)
{
    enableControl = value;
    SetCameraChangeState(value, 0);
    if (AppFacade::shadowManager) AppFacade::shadowManager->UpdateDefaultShadow();
    if (isOpen()) UpdateShaderDefaultProperty();
    if (environment.instance) {
        // Only the child named "environment" is switched when there is one, so whatever else the
        // prop contains stays active; otherwise the whole copy is switched.
        const Ref<Transform> scenery = environment.instance->transform().Find("environment");
        (scenery ? scenery->gameObject() : *environment.instance).SetActive(value);
    }
    GameObjectEx::CustomSetActive(shadowMapPlaneGO.Get(), value);
    if (const Ref<Light> mainLight = lightTransfer ? lightTransfer->GetMainLight() : nullptr)
        ComponentEx::GetOrAddComponent<Weather::WeatherLight>(*mainLight)->SetEnabled(!value);  // the weather takes it over
}

void DisplayController::SetRoot(Vector3 position, float yRotation)
{
    // The camera helper holds the current root, so before SetOffLineOnlineMode has created it a
    // call changes nothing, not even the lights.
    if (!cameraTransfer) return;
    const Quaternion rotation = Quaternion::AngleAxis(yRotation, Vector3::Up);
    // Must be read before the helper takes the new root, or it would always be about zero. Going
    // from 30 to 90 degrees gives 60. Going from 350 to 10 gives -340, which ends in the same
    // place as 20, so a full turn of difference does no harm.
    const float turn = yRotation - cameraTransfer->GetRootRotation().EulerAngles().y;
    cameraTransfer->SetRoot(position, rotation);
    if (lightTransfer) lightTransfer->SetRoot(position, rotation, "1", isOpen());
    haveChange = true;  // back to the chosen lights
    if (!shadowMapPlaneGO) return;
    Transform& plane = shadowMapPlaneGO->transform();
    // Three units along the root's own negative Z. At a yaw of 0 that is position + (0, 0, -3), at
    // 180 degrees position + (0, 0, 3).
    plane.SetPosition(position + rotation * Vector3{0, 0, -3});
    // Turning by the difference, instead of setting a rotation, keeps whatever tilt the plane was
    // authored with.
    plane.Rotate(Vector3::Up, turn, Space::World);
}

void DisplayController::SetEnvFmodEnable(bool enable)
{
    if (zoviFmodEmitter) zoviFmodEmitter->SetEnabled(enable);
}

void DisplayController::OnDestroy()
{
    for (Prop* prop : {&mainLightRoot, &cameraSetting, &environment}) prop->Unload();
    // The flag starts as false, so a stage destroyed before it was ever opened also takes this
    // path; hence the null tests in LeaveOnline.
    if (!isOfflineMode) LeaveOnline();
    EnableOITModel(false);
    EnableOITPostProcess(false);
    // The shadow distance is global, so it is left alone while another stage is the one shown.
    if (!IsReplaced()) QualitySettings::shadowDistance = 5;
    cameraTransfer = nullptr;
    DZBehaviour::OnDestroy();
}

void DisplayController::LeaveOnline()
{
    if (modelView) {
        // Unsubscribed before the models go, so their destruction can't call back into a stage
        // that is ending.
        modelView->eventFinishTask.Remove(this);
        modelView->DestroyAllModel(true);
    }
    if (AppFacade::effectManager) AppFacade::effectManager->OnOwnerDestroy(Id(), true);
    if (AppFacade::inputManager) {
        AppFacade::inputManager->eventInGameAvaterDrag.Remove(this);
        AppFacade::inputManager->eventInGameCameraZoom.Remove(this);
    }
    if (AppFacade::cameraManager) AppFacade::cameraManager->WithdrawCameraMask(displayCamera);
    // These settings are shared too. A stage that has been replaced must not hand the world's main
    // light back while its successor is showing.
    if (AppFacade::qualityManager && !IsReplaced()) {
        if (AppFacade::lightManager) AppFacade::qualityManager->OnMainLightChanged(AppFacade::lightManager->target.Get());
        AppFacade::qualityManager->SetInZOVIShadow(false);
    }
    if (Game::ShaderView* const shaders = shaderView()) {
        shaders->DisableTriangleSort();
        shaders->EnableEntitySubQueueSort(false);
    }
}

// Registers members under string names that are independent of the C++ ones: renaming a member in
// the class leaves its registered name as it is. Some public methods, such as Init,
// SetOffLineOnlineMode and OnMouseDrag, are not in the list.
void DisplayController::Describe(TypeBuilder<DisplayController>& t)
{
    using Self = DisplayController;
    t.Name("DisplayController").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("movingCameraFps", &Self::movingCameraFps);
    t.Saved<Access::None>("maxDragCameraY", &Self::maxDragCameraY);
    t.Saved<Access::None>("minSimulateStep", &Self::minSimulateStep);
    t.Saved("needAddUpDelta", &Self::needAddUpDelta);
    t.Saved("sensitivityScale", &Self::sensitivityScale);
    t.Saved<Access::None>("rotateSensitivityH", &Self::rotateSensitivityH);
    t.Saved<Access::None>("cameraLerpCurve", &Self::cameraLerpCurve);
    t.Saved<Access::None>("isAlwaysRefresh", &Self::isAlwaysRefresh);
    t.Saved<Access::None>("freeCamera", &Self::freeCamera);
    t.Saved<Access::None>("useUILayersForCharacter", &Self::useUILayersForCharacter);
    t.Saved<Access::None>("shadowCenterForwardOffset", &Self::shadowCenterForwardOffset);
    t.Saved<Access::None>("shadowDis", &Self::shadowDis);
    t.Saved<Access::None>("shadowBias", &Self::shadowBias);
    t.Saved<Access::None>("shadowSoftness36", &Self::shadowSoftness36);
    t.Saved<Access::None>("shadowSoftness8", &Self::shadowSoftness8);
    t.Field("modelView", &Self::modelView);
    t.Field<Access::Write>("OnCamIndexChange", &Self::OnCamIndexChange);
    t.Property("viewInfo", &Self::viewInfo, nullptr);

    t.Method("SetControlEnable", &Self::SetControlEnable);
    t.Method("SetRoot", &Self::SetRoot);
    t.Method("SetEnvFmodEnable", &Self::SetEnvFmodEnable);

    t.Method("DestroyModel", &Self::DestroyModel);
    t.Method("SetModelVisible", &Self::SetModelVisible);
    t.Method("PlayGameFacial", &Self::PlayGameFacial);
    t.Method("ResetReplaceClipInfo", &Self::ResetReplaceClipInfo);
    t.Method("PlayOuterAction", &Self::PlayOuterAction);
    t.Method("SetOuterActionFade", &Self::SetOuterActionFade);
    t.Method("InitLookat", &Self::InitLookat);
    t.Method("OpenLookat", &Self::OpenLookat);
    t.Method("CloseLookat", &Self::CloseLookat);
    t.Method("SetFullHeadImage", &Self::SetFullHeadImage);
    t.Method("RefreshFullHead", &Self::RefreshFullHead);

    t.Method("ReInitCameAndLight", &Self::ReInitCameAndLight);
    t.Method("ResetPlayerModel", &Self::ResetPlayerModel);
    t.Method("SetCurClosestCameraOffset", &Self::SetCurClosestCameraOffset);
    t.Method("SetCurFarCameraOffset", &Self::SetCurFarCameraOffset);
    t.Method("SetCameraYOffset", &Self::SetCameraYOffset);
    t.Method("SetCameraPositionOffset", &Self::SetCameraPositionOffset);
    t.Method("SetTargetPosAndFOV", &Self::SetTargetPosAndFOV);

    t.Method("SetLightID", &Self::SetLightID);
    t.Method("SetLightsCullingMask", &Self::SetLightsCullingMask);
    t.Method("SetEyeLightsCullingMask", &Self::SetEyeLightsCullingMask);
    t.Method("SetCameraCullingMaskSpecificLayer", &Self::SetCameraCullingMaskSpecificLayer);
    t.Method("SetupPostProcessStencil", &Self::SetupPostProcessStencil);
    t.Method("EnableOITModel", &Self::EnableOITModel);
    t.Method("EnableOITPostProcess", &Self::EnableOITPostProcess);
}

// Nothing refers to this object by name; it exists for what its construction does during static
// initialisation.
static const Registered<DisplayController> registered;

}

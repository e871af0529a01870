/*
 * Loads the main camera and ties it to the player, prepares his looks for close shots and
 * photographs, and plays the shot at a boss's death. The camera manager owns the view's behaviour;
 * the code here gives it the player's nodes and gives the motor view the camera's parent. Close
 * shot and photograph mode are pairs of enter and exit that change state shared with the model,
 * the shader view and the quality settings, so an enter needs its exit. At most one boss shot is
 * kept, and a new one ends the earlier.
 */
#include "app/app_facade.h"
#include "app/const/assets.h"
#include "app/const/layer_define.h"
#include "app/const/scene_objects.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "camera/camera_skill_curve.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/camera_view.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/face/facial_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/player/boss_dead_camera.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/shadows/shadow_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Entites
{

using Game::SkeletonView;
using Manager::CameraManager;
using Manager::LoadSessionKey;
using Quality::AAQualityLevel;

// ---- The camera's life

void EntityMainPlayer::LoadMainCamera()
{
    // The prefab doubles as the mark that the camera is loaded, so a second call makes no second
    // body.
    if (cameraPrefab) return;
    const auto resources = AppFacade::resManager;
    const auto cameras = AppFacade::cameraManager;
    cameraPrefab = resources->LoadAsset<GameObject>(GameConst::MAIN_CAMERA_PATH, LoadSessionKey::InvalidKey);
    cameraBody = resources->ResInstantiate(cameraPrefab);
    // The body has to outlive a change of scene, since the test above keeps it from being made
    // again while the prefab is held.
    Scenes::KeepAcrossLoads(cameraBody.Get());
    cameras->SetCameraView(cameraBody->GetComponent<Game::CameraView>().Get());
    // Both nodes are looked up by name under the position agent, which must therefore exist before
    // the camera is loaded.
    cameras->InitCameraLootTopAndBottom(positionAgent->Find(SkeletonView::CAMERA_TOP_NAME).Get(),
                                        positionAgent->Find(SkeletonView::CAMERA_BOTTOM_NAME).Get());

    // The path depends on the school in the shared memory, so that must be filled by now. Without
    // such an asset the manager simply gets no curve from here.
    curvePrefab = resources->LoadAsset<GameObject>(Format(GameConst::CAMERA_SHAKE_CURVE_PATH, shareMem.school()),
                                                   LoadSessionKey::InvalidKey);
    if (curvePrefab) cameras->SetCameraShakeCurve(curvePrefab->GetComponent<Game::CameraSkillCurve>().Get());
}

void EntityMainPlayer::OnCameraViewCreated()
{
    // The exchange sets the flag and returns its old value, so only the first call gets past this
    // line.
    if (std::exchange(cameraViewInit, true)) return;
    AppFacade::cameraManager->InitCameraDelegate(shareMem.height(), cameraTarget.Get(), positionAgent.Get());
    if (playerMotorView) playerMotorView->cameraViewTrans = AppFacade::cameraManager->GetCameraParentTrans();
    cameraHitCheck = std::make_unique<Game::CameraHitCheck>();
    if (const Ref<Camera> camera = CameraManager::worldCamera()) cameraHitCheck->Init(camera.Get());
}

void EntityMainPlayer::OnDestroyCameraView()
{
    if (cameraPrefab) AppFacade::cameraManager->UninitCameraView();
    // The close shot asks this flag before it touches the camera effects, so from here on it
    // leaves them alone.
    if (AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->InitView = false;
    // Takes back what OnCameraViewCreated gave, so the motor view doesn't hold on to the transform
    // of a camera that is gone.
    if (playerMotorView) playerMotorView->cameraViewTrans = nullptr;
}

void EntityMainPlayer::SetCameraHitCheckEnable(bool isEnable)
{
    cameraHitCheckEnable = isEnable;
    // Switching off restores the entities at once, while switching on only sets the flag.
    if (!isEnable && cameraHitCheck) cameraHitCheck->RestoreAllEntity();
}

void EntityMainPlayer::SetCameraHitCheckDistance(float distance)
{
    // A distance set before the check is created is dropped, and the check starts with its own.
    if (cameraHitCheck) cameraHitCheck->hideDistance = distance;
}

// ---- Close shot and photograph mode

void EntityMainPlayer::OnEnterCloseShot()
{
    const auto quality = AppFacade::qualityManager;
    inCameraCloseShot = true;
    if (AppFacade::cameraEffectManager->InitView) AppFacade::cameraEffectManager->SetCloseShotCameraEffect(this, true);
    if (modelView) AppFacade::entityLodMgr->SetNearMode(modelView.Get(), true);
    EnableCloseShotLookAt(true);
    quality->SetCharacterScreenResolution();
    // Only the level CLOSE is raised to FXAA_100, and only if the settings allow it; other levels
    // stay as they are. The exit applies CLOSE again under the same level.
    if (quality->settings().aaQuality == AAQualityLevel::CLOSE && quality->settings().postProcess.specialFXAA)
        quality->OnApplyAAQuality(AAQualityLevel::FXAA_100);
    OpenSelfShadowCaster(false);
    if (modelView) modelView->eventFinishTask.Add(this, &Entity::OpenSelfShadowCaster, false);  // for what he wears from then on
    SetSkinScattering(true);
    AppFacade::instance().CallLuaFunc("dz.cmd.onEnterNearModeAnim");
    Huawei::HuaweiRTCore::enterCloseShot = true;
    SortTrianglesForCloseUp();
}

void EntityMainPlayer::OnExitCloseShot()
{
    const auto quality = AppFacade::qualityManager;
    inCameraCloseShot = false;
    // Used instead of EnableCloseShotLookAt(false) because it accepts a missing look-at view
    // without an error and also brings the default shadows back.
    ExitCloseShotLookAt();
    SetSkinScattering(false);
    if (modelView) AppFacade::entityLodMgr->SetNearMode(modelView.Get(), false);
    quality->InitResolutionLevel();
    if (quality->settings().aaQuality == AAQualityLevel::CLOSE) quality->OnApplyAAQuality(AAQualityLevel::CLOSE);
    if (modelView && modelView->facialView) modelView->facialView->SetPupilIrisByScale(1);
    // Must go before the caster is closed, or the model's next finished task would open it again.
    if (modelView) modelView->eventFinishTask.Remove(this);
    CloseSelfShadowCaster();
    if (AppFacade::cameraEffectManager->InitView) AppFacade::cameraEffectManager->SetCloseShotCameraEffect(this, false);
    AppFacade::instance().CallLuaFunc("dz.cmd.onOutNearModeAnim");
    Huawei::HuaweiRTCore::enterCloseShot = false;
    // Doesn't ask the quality setting, so the sorting ends even if the setting was switched off
    // during the close shot.
    if (const auto view = shaderView()) view->DisableTriangleSort();
}

void EntityMainPlayer::OnEnterPhotographMode()
{
    SortTrianglesForCloseUp();
    // Photograph mode adds this sort to what it shares with the close shot, and its exit has to
    // switch off both.
    if (const auto view = shaderView()) view->EnableEntitySubQueueSort(true);
    SetSkinScattering(true);
}

void EntityMainPlayer::OnExitPhotographMode()
{
    if (const auto view = shaderView()) {
        view->DisableTriangleSort();
        view->EnableEntitySubQueueSort(false);
    }
    SetSkinScattering(false);
}

void EntityMainPlayer::SetSkinScattering(bool on)
{
    if (!modelView) return;
    // The pass and the component are switched together, so that neither is left on without the
    // other.
    modelView->SetSSSStencilPassEnabled(on);
    modelView->SetSSSComponentEnabled(on);
}

void EntityMainPlayer::SortTrianglesForCloseUp()
{
    // Sorting needs the quality setting, a shader view and a world camera, whose transform it is
    // given. If one is missing nothing changes, and the exits may still disable the sort.
    if (!AppFacade::qualityManager->settings().charMeshTex.closeShotTriangleSortOn || !shaderView()) return;
    if (const Ref<Camera> camera = CameraManager::worldCamera()) shaderView()->EnableTriangleSort(&camera->transform());
}

Ref<IK::ILookatView> EntityMainPlayer::lookAtView() const
{
    return modelView ? modelView->lookAtView.Get() : nullptr;
}

void EntityMainPlayer::EnableCloseShotLookAt(bool enable)
{
    const auto lookAt = lookAtView();
    if (!lookAt) return GameLog::DevError("EnableCloseShotLookAt When LookAtView Not Created");

    // The model view can't be null here, since the look-at view was taken from it.
    const Callback<void(bool)> disableEyeballZWrite = Call(modelView.Get(), &Game::ModelView::DisableEyeballZWrite);
    if (enable) {
        modelView->SetZhayanAnimation(0.2f);
        lookAt->EnableLookat();
    } else {
        lookAt->DisableLookat(0);
        // Reset by hand, because the callback is removed below and no later change of the look-at
        // state would do it.
        disableEyeballZWrite(false);
    }
    lookAt->lookCamera = enable;
    // Removed on both paths and added back only when enabling, so enabling twice doesn't register
    // it twice. This relies on callbacks to the same object and method comparing equal.
    lookAt->onLookAtStateChanged.Remove(disableEyeballZWrite);
    if (enable) lookAt->onLookAtStateChanged.Add(disableEyeballZWrite);
}

void EntityMainPlayer::ExitCloseShotLookAt()
{
    if (const auto lookAt = lookAtView()) {
        lookAt->lookCamera = false;
        lookAt->DisableLookat(0);
    }
    AppFacade::shadowManager->SetNotCustomSoftShadowSampleByLevel(true);
    AppFacade::shadowManager->UpdateDefaultShadow();
}

Ref<GameObject> EntityMainPlayer::NearCameraCollider() const
{
    // Null without a model, without a mount or when the mount has no such node; both callers take
    // that as nothing to do.
    const Ref<Transform> node = modelView && modelView->horseAnim
                                    ? modelView->horseAnim->transform().Find(GameConst::NEAR_MODEL_HORSE_COLLIDER)
                                    : nullptr;
    return node ? &node->gameObject() : nullptr;
}

bool EntityMainPlayer::EnterCloseShotWithRide()
{
    // Riding is asked only on entry. The exit goes by the collider alone, so it is put back even
    // if he no longer counts as riding while the mount's model is still there.
    const Ref<GameObject> collider = isInRide() ? NearCameraCollider() : nullptr;
    if (!collider) return false;
    collider->SetActive(true);
    collider->layer = LayerDefine::LAYER_CAMERA_COLLISION;
    return true;
}

void EntityMainPlayer::ExitCloseShotWithRide()
{
    const Ref<GameObject> collider = NearCameraCollider();
    if (!collider) return;
    collider->SetActive(false);
    // Puts back the player's own layer in place of the camera's collision layer set on entry.
    collider->layer = LayerDefine::LAYER_MAIN_PLAYER;
}

// ---- Steering by the camera

bool EntityMainPlayer::ForwardToCamera() const
{
    const Ref<Transform> camera = AppFacade::cameraManager->GetCameraParentTrans();
    // Without a camera he counts as facing its way, so callers get true.
    if (!camera) return true;
    const auto heading = [](const Transform& node) { return Vector3::ProjectOnPlane(node.forward(), Vector3::Up).Normalized(); };
    // Both directions are flattened first, so the camera's pitch has no say. A camera at a right
    // angle still counts, with a degree to spare: 90 gives true, 91 gives false.
    return Vector3::Angle(heading(*camera), heading(*positionAgent)) < 91;  // 0 when one has no heading
}

bool EntityMainPlayer::HasRotateStartCamera() const
{
    return playerMotorView && playerMotorView->HasRotateStartCamera();
}

void EntityMainPlayer::ResetRotateStartCamera()
{
    if (playerMotorView) playerMotorView->ResetRotateStartCamera();
}

// ---- The shot at a boss's death

void EntityMainPlayer::SetCameraShow(Entity* monster, LuaJitArrAccess* luaParams)
{
    // The monster must still be alive as an entity and have its position agent when the shot is
    // made.
    if (isTornDown() || !monster || !monster->IsLive() || !monster->positionAgent) return;
    const auto shot = Make<BossDeadCamera>(monster, luaParams);
    // The exchange empties the list before the loop, so a script that an abort sets off can call
    // this method again without changing the list being walked. Each routine is ended before its
    // abort, so it can't go on afterwards.
    for (const Held<BossDeadCamera>& earlier : std::exchange(bossShots, {})) {  // or its end would fall into the new one
        AppFacade::coroutineManager->EndEntityCoroutine(earlier->routine, Id());
        earlier->Abort();
    }
    if (isTornDown()) return;  // by a script that heard of the interface
    // Stored before the routine begins, so the shot is held while its routine runs and the next
    // call can find and end it.
    bossShots.push_back(shot);
    shot->routine = AppFacade::coroutineManager->BeginEntityCoroutine(shot->Show(), Id());
}

}

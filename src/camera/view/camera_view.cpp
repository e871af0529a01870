/*
 * Sets the camera up, runs its frame and works out whether it still counts as moving. A frame runs
 * the active mode, compares the new pose with the one before and then lets virtual cameras
 * override it. Init has to come first, because it stores the transforms and the first pose that
 * these steps rely on. PlaceBehindTarget builds the follow view from the target point and the
 * pose's rotation. Show puts a shot from elsewhere on the same pose and first saves the player's
 * own view, so that a move can lead back to it.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/camera_math.h"
#include "camera/view/camera_hit_check.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "character/lighting/light_manager.h"
#include "core/math_util.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/device/device_input.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Utility::MathUtil;

static constexpr float FixedRecoverSpeed = 10;  // metres a second, for an asset without a recovery curve
static constexpr float JumpDistance = 2;

void CameraView::Init(Transform* cameraLookAt, Transform* positionAgent, float height)
{
    originLookAtTransform = lookAtTransform = cameraLookAt;
    if (lookAtTopTransform) lookAtTopTransform->SetLocalPosition({0, height, 0});
    cachedTransform = &transform();
    playerBody = positionAgent;

    targetCamera = gameObject().InChildren<Camera>();
    targetCamera->transparencySort = TransparencySort::Depth;
    cameraTransform = &targetCamera->transform();
    shakeAni = gameObject().InChildren<ClipPlayer>();
    shakeTarget = transform().Find("ShakeTarget");
    displayCameraSetting = transform().Find("NearModeDisplayCameraSetting");

    // The order from here on matters: PlaceBehindTarget reads the rotation and the target point,
    // and the last pose is saved after it, so that the first comparison doesn't take the set-up
    // for a movement.
    lastCameraDistance = currentDistance = currentSavedDistance();
    defaultRotation = targetRotation = Quaternion::Euler(defaultAngle);
    pose.SetRotation(targetRotation);
    targetPosition = LookAtPosition();
    PlaceBehindTarget(currentDistance);
    lastCameraPos = pose.position();
    lastCameraRot = pose.rotation();

    inFixCameraMode = changeViewMode = timeScaleMode = false;
    maxTimeInCVM = GetMaxTimeInChangeViewMode();

    // A fresh solver drops the state of an earlier Init, so its recovery speed and outline
    // settings have to be given again. Without a body or a capsule it gets a null collider.
    obstacleAvoidanceSolver = {};
    obstacleAvoidanceSolver.SetRecoverParam(cameraAdjustRecoverSpeed, FixedRecoverSpeed);
    const Ref<CapsuleCollider> capsule = playerBody ? playerBody->gameObject().GetComponent<CapsuleCollider>() : nullptr;
    obstacleAvoidanceSolver.SetVisibleCheckParam(capsule.Get(), coaRayCount);

    DeviceInput::gyro().enabled = true;
    InitFOVCurve();
}

// The input manager's events drop a destroyed listener by themselves.
void CameraView::OnDestroy()
{
    if (timeScaleMode) Time::timeScale = 1;  // nobody else would end the slow motion
    // The exchange clears the static flag in the same step, so the effects are switched off here
    // only if it was still set.
    if (std::exchange(Huawei::HuaweiRTCore::enterPhotographMode, false)) OpenBloomAndSuperResolution(false);
    if (isInPhotographMode && AppFacade::lightManager) AppFacade::lightManager->HideFillLight();
    RestoreCameraLookAt();
    if (AppFacade::resManager) {
        for (Ref<AnimationClip>& clip : loadedClips)
            AppFacade::resManager->UnloadAsset(clip, Manager::LoadSessionKey::InvalidKey);
    }
    DZBehaviour::OnDestroy();
}

void CameraView::InnerUpdate()
{
    ResetCameraViewResult();
    // The override is looked up anew each frame. If the object isn't found its owner serves, and
    // failing that the player's own point, so a lost target doesn't leave the camera without one.
    if (otherLookAt && lookAtTransform != Ref<Transform>()) {
        lookAtTransform = otherLookAt->Find();
        if (!lookAtTransform) lookAtTransform = otherLookAt->FindOwner();
        if (!lookAtTransform) lookAtTransform = originLookAtTransform;
    }
    if (cameraShaking && !forbidChangeCamera) ResetCameraTransform();  // only the follow camera shakes
    UpdateActiveMode();
    // Shifting both ends by the frame time freezes the progress: a blend from 10 to 12 seen at 11
    // is half done, and after half a second of waiting it runs from 10.5 to 12.5 and is still half
    // done at 11.5.
    if (!isFollowing) flyCombatLerpingStartTime += Time::deltaTime, flyCombatLerpingEndTime += Time::deltaTime;  // it waits
    UpdateDodgeCameraLerp();
    const bool isHeld =
        !isFollowing || forbidManual || dodgeLerpChanged || (forbidChangeCamera && dodgeCameraResetStartTime == 0);
    // Once the pitch has come within 0.1 degrees this stays true, even if the pitch leaves again,
    // until a held frame clears it. DeltaAngle wraps, so 359.95 and 0.02 count as 0.07 apart.
    hasReturned = !isHeld && (hasReturned || std::abs(Mathx::DeltaAngle(pitch(), WantedRotation().EulerAngles().x)) < 0.1f);
    if (inFixCameraMode) return VirtualCameraProcessor::master().SetFront(0);  // virtual cameras and all else wait for its end
    if (AppFacade::qualityManager)
        AppFacade::qualityManager->UpdateShadowDistanceWithCameraDistance(lastCameraDistance, nearModeDist2, defaultDistance);
    // This has to run before the virtual cameras, so that it compares the camera's own pose and
    // not one of theirs.
    CheckCameraMoving();
    if (AppFacade::cameraManager->isStageOpen()) return PopVirtualCamera();  // they tick and show there
    VirtualCameraProcessor::master().ProcessVirtualCamera(this);
    PostUpdateVirtualCamera();
}

void CameraView::CheckCameraMoving()
{
    if (!cachedTransform || !lookAtTransform) return;
    const Vector3 position = pose.position();
    const Quaternion rotation = pose.rotation();
    cameraMoving = needMovingCamera || !MathUtil::Approximately(position, lastCameraPos) ||
                   !MathUtil::Approximately(rotation.EulerAngles(), lastCameraRot.EulerAngles());
    needMovingCamera = false;
    // HasWorkLeft compares the goals with those saved below, so it must run before they are
    // overwritten. While the camera rests they aren't saved, and a slow drift adds up against the
    // old values until it passes the tolerance.
    cameraWillMoving = cameraMoving || HasWorkLeft();
    if (cameraWillMoving) {
        lastTargetDistance = targetDistance;
        lastTargetRot = targetRotation;
        lastLookAtPosition = LookAtPosition();
        lastTargetY = targetY;
        lastCameraYOffsetAngle = cameraYOffsetAngle;
        lastCameraYOffsetHeight = cameraYOffsetHeight;
    }
    lastCameraPos = position;
    lastCameraRot = rotation;
}

bool CameraView::HasWorkLeft() const
{
    // These states can change the view while the goals stay equal, so each of them counts as work
    // by itself. The last one means that the camera stands nearer than the distance it is meant to
    // have.
    if (!isFollowing || !followBoneName.empty() || tempTraget.Find() || cameraShaking || fovShaking || enterFOVLerp ||
        exitFOVLerp || inFlyCombat || inFlyCombatLerping || monsterScalingCamera || isFadingToAreaRecommand ||
        configScaleCameraSpeed > 0 || inDodgeCameraLerp || lastCameraDistance < currentDistance - 0.001f)
        return true;
    const bool goalsStayed =
        MathUtil::Approximately(lastLookAtPosition, targetPosition) && MathUtil::Approximately(lastTargetRot, targetRotation) &&
        Mathx::Approximately(lastTargetDistance, targetDistance) && Mathx::Approximately(lastTargetY, targetY) &&
        MathUtil::Approximately(lastCameraYOffsetHeight, cameraYOffsetHeight) &&
        MathUtil::Approximately(lastCameraYOffsetAngle, cameraYOffsetAngle);
    const Quaternion rotation = RotationInMovableWorld();
    const bool hasArrived = SameRotation(rotation, targetRotation) && MathUtil::Approximately(LookAtPosition(), targetPosition) &&
                            MathUtil::Approximately(SignedDegrees(targetRotateZ - rotation.EulerAngles().z), 0) &&
                            std::abs(currentDistance - targetDistance) <= 0.0001f && curScaleSpeed <= 0.01f;
    return !goalsStayed || !hasArrived;
}

Transform* CameraView::PoseNode() const
{
    return cachedTransform.Get();
}

Camera* CameraView::PoseCamera() const
{
    return targetCamera.Get();
}

// Compares the points one step ahead of each camera, so that moving and turning count together.
// With a unit forward a turn on the spot shifts that point by 2 at most, which doesn't exceed
// JumpDistance; a quarter turn gives 1.41 and needs some movement as well.
bool CameraView::IsCameraStateJumpy(const CameraState& s1, const CameraState& s2)
{
    return Vector3::Distance(s1.position + s1.forward(), s2.position + s2.forward()) > JumpDistance;
}

void CameraView::PushVirtualCamera(const CameraState& state)
{
    // Decided before the base class takes the new state, while the previous one is still there to
    // compare with. The first state after the camera's own view counts as a jump at any distance.
    const bool jumps = !processByVCam || IsCameraStateJumpy(processVcam, state);
    OverridableCamera::PushVirtualCamera(state);
    if (jumps) AppFacade::cameraManager->InvokeCameraJumpEvent();
}

void CameraView::PostUpdateVirtualCamera()
{
    if (!processByVCam) return;
    CameraHitCheck::ShowMainPlayer();
    // CheckCameraMoving has judged the camera's own pose, which may rest while a virtual camera
    // moves the view.
    cameraMoving = true;
}

Vector3 CameraView::forward() const
{
    return Level(transform().forward()).Normalized();
}

float CameraView::ShownFov() const
{
    return targetCamera ? targetCamera->fieldOfView : targetFOV;
}

// Another's whole body is looked at as high above its feet as the player, a single node where it is.
Vector3 CameraView::LookAtPosition() const
{
    if (!lookAtTransform) return targetPosition;
    // With the player's point 1.5 above its parent, another entity standing at height 10 is looked
    // at from 11.5. An object that isn't an entity gets no such addition.
    const bool isBody = originLookAtTransform && lookAtTransform != originLookAtTransform &&
                        AppFacade::entityManager->GetEntityByInstanceId(lookAtTransform->gameObject().Id());
    return lookAtTransform->position() + Vector3::Up * (isBody ? originLookAtTransform->localPosition().y : 0);
}

void CameraView::PlaceBehindTarget(float distance)
{
    TakeOwnFov();
    const Vector3 direction = Quaternion::AngleAxis(-cameraYOffsetAngle, pose.up()) * pose.forward();
    // At distance 5 with no offset angle and an offset height of 1, the camera stands 5 behind the
    // target along its view and 1 higher. The rotation isn't changed, so the target then lies
    // below the centre.
    pose.SetPosition(targetPosition - direction * distance + Vector3::Up * cameraYOffsetHeight);
}

// The holder has no parent, so its local pose is also that in the world.
EulerShot CameraView::CurrentEulerShot() const
{
    return {transform().localPosition(), NormalizeRot(transform().localEulerAngles()), ShownFov()};
}

QuaternionShot CameraView::CurrentShot() const
{
    return {transform().position(), transform().rotation(), ShownFov()};
}

QuaternionShot CameraView::ShotBeforeOthers() const
{
    // A positive fovAfterShot marks that a foreign shot is showing, and then the pose is no longer
    // the player's own. The shot made from the pose is given no field of view.
    return fovAfterShot > 0 ? shotBeforeOthers : QuaternionShot{pose.position(), pose.rotation()};
}

// The follow camera hides the player when it is too near. These shots are taken from elsewhere.
void CameraView::Show(const EulerShot& shot)
{
    Show(QuaternionShot{shot.position, Quaternion::Euler(shot.rotation), shot.fov});
}

void CameraView::Show(const QuaternionShot& shot)
{
    // Both saves come before the pose is overwritten, and in this order: a positive fovAfterShot
    // would make ShotBeforeOthers return an old shot. Further calls keep the first saved view, so
    // a move of many frames still leads back to where it began.
    shotBeforeOthers = ShotBeforeOthers();
    if (fovAfterShot <= 0) fovAfterShot = pose.fov();
    CameraHitCheck::ShowMainPlayer();
    pose.SetPositionAndRotation(shot.position, shot.rotation);
    pose.SetFov(shot.fov);
}

}

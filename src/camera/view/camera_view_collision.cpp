#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/raycast_util.h"
#include "host/physics/collision_scene.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

using namespace LayerDefine;

static constexpr int CameraColliders = MaskOf(LAYER_WATER, LAYER_GROUND, LAYER_HOME, LAYER_CAMERA_COLLISION);

static bool IsObstacle(const RayHit& hit)
{
    return hit.collider->gameObject().tag != "MainCamera";
}

static void SetMainPlayerHidden(bool hidden)
{
    hidden ? CameraHitCheck::HideMainPlayer() : CameraHitCheck::ShowMainPlayer();
}

int CameraView::GetCameraColliderLayer()
{
    return CameraColliders;
}

void CameraView::SetCOASubFunctionEnable(bool violenceModel, bool smoothCross, bool multiCheck, bool slowRecover)
{
    coaViolenceModel = violenceModel;
    enableSmoothCross = smoothCross;
    enableMultiCheck = multiCheck;
    coaSlowRecover = slowRecover;
}

void CameraView::SetCOAParam(float recoverSpeedMulti, float crossSpeed, float pasteOutSpeed, int rayCount)
{
    adjustRecoverSpeedMulti = recoverSpeedMulti;
    crossObstacleSpeed = crossSpeed;
    coaPasteOutSpeed = pasteOutSpeed;
    coaRayCount = rayCount;
    obstacleAvoidanceSolver.SetcheckBoxSingleLinePointCount(rayCount);
}

void CameraView::AdjustCameraPositionWithCollider()
{
    if (enableCOASovler && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION))
        AdjustCameraPositionWithCOASovler();
    else
        AdjustCameraPositionWithSingleLineCheck();
    CheckCameraUnderWater(false);
}

void CameraView::AdjustCameraPositionWithCOASovler()
{
    const COAEnvonment env{.position = transform().position(),
                           .rotate = transform().rotation(),
                           .target = targetPosition,
                           .cameraRadius = cameraRadius,
                           .layer = CameraColliders,
                           .isViolenceModel = coaViolenceModel,
                           .enableSmoothCross = enableSmoothCross,
                           .enableMultiCheck = enableMultiCheck,
                           .coaSlowRecover = coaSlowRecover,
                           .pasteOutSpeed = coaPasteOutSpeed,
                           .crossObstacleSpeed = crossObstacleSpeed,
                           .adjustRecoverSpeedMulti = adjustRecoverSpeedMulti};
    const Vector3 position = obstacleAvoidanceSolver.Calculate(env, Time::deltaTime);
    transform().SetPosition(position);
    NoteCameraDistance(Vector3::Distance(position, LookAtPosition()));
    SetMainPlayerHidden(lastCameraDistance < minDistanceMoveCamera);
}

void CameraView::AdjustCameraPositionWithSingleLineCheck()
{
    if (NeedAdjustCameraPositionWithCollider()) return NoteCameraDistance(PullInFrontOfObstacle());
    CameraHitCheck::ShowMainPlayer();
    lastCameraDistance = currentDistance;
}

bool CameraView::NeedAdjustCameraPositionWithCollider() const
{
    if (CollisionScene::TouchesSphere(transform().position(), cameraRadius, CameraColliders)) return true;
    if (!CheckRaycastToCamera(LookAtPosition())) return false;
    return !lookAtTopTransform || CheckRaycastToCamera((lookAtTopTransform->position() + LookAtPosition()) / 2);
}

bool CameraView::CheckRaycastToCamera(Vector3 pos) const
{
    RayHit hit;
    return RaycastUtil::Linecast(pos, transform().position(), hit, CameraColliders) && IsObstacle(hit);
}

// Returns the camera's distance from the look-at point afterwards.
float CameraView::PullInFrontOfObstacle()
{
    const Vector3 lookAt = LookAtPosition(), toCamera = transform().position() - lookAt;
    const Ray ray(lookAt, toCamera);
    RayHit hit;
    if (nearModeRideCollider) {
        CameraHitCheck::ShowMainPlayer();
        if (!RaycastUtil::Linecast(lookAt, transform().position(), hit, CameraColliders)) return currentDistance;
    } else if (CollisionScene::TouchesSphere(lookAt, cameraRadius, CameraColliders)) {
        CameraHitCheck::HideMainPlayer();
        transform().SetPosition(lookAt);
        return 0;
    } else if (ray.direction != Vector3::Zero &&
               CollisionScene::CastSphere(ray, cameraRadius, hit, toCamera.Length(), CameraColliders)) {
        if (!IsObstacle(hit)) return currentDistance;
        SetMainPlayerHidden(hit.distance < minDistanceMoveCamera);
    } else {
        CameraHitCheck::ShowMainPlayer();
        return currentDistance;
    }
    transform().SetPosition(ray.At(hit.distance));
    return hit.distance;
}

void CameraView::NoteCameraDistance(float distance)
{
    if (lastCameraDistance - distance > cameraDistanceJumpThreshold) AppFacade::cameraManager->InvokeCameraJumpEvent();
    lastCameraDistance = distance;
}

}

/*
 * Moves the camera when colliders on the water, ground, home or camera collision layers are in its
 * way, and hides the main player when the camera ends up too near. Each adjustment goes either
 * through obstacleAvoidanceSolver or through a simpler line and sphere test. Either way the
 * distance reached is kept in lastCameraDistance, which later adjustments compare against to
 * notice a sudden jump inwards.
 */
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

static bool IsObstacleBetween(Vector3 from, Vector3 to)
{
    RayHit hit;
    // Only the hit that Linecast reports is judged, so a hit on the main camera's own collider
    // counts as a free line.
    return RaycastUtil::Linecast(from, to, hit, CameraColliders) && IsObstacle(hit);
}

static void SetMainPlayerHidden(bool hidden)
{
    hidden ? CameraHitCheck::HideMainPlayer() : CameraHitCheck::ShowMainPlayer();
}

int CameraView::GetCameraColliderLayer()
{
    // A bit mask of several layers, not a layer number.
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
    // COAEnvonment is given no ray count, so this setting is pushed to the solver here; the others
    // are read from the members at each adjustment.
    obstacleAvoidanceSolver.SetcheckBoxSingleLinePointCount(rayCount);
}

void CameraView::AdjustCameraPositionWithCollider()
{
    if (enableCOASovler && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION))
        AdjustCameraPositionWithCOASovler();
    else
        AdjustCameraPositionWithSingleLineCheck();
    if (!inFixCameraMode) CheckCameraUnderWater(false);  // a fixed shot shows another place
}

void CameraView::AdjustCameraPositionWithCOASovler()
{
    const COAEnvonment env{.position = pose.position(),
                           .rotate = pose.rotation(),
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
    pose.SetPosition(position);
    NoteCameraDistance(Vector3::Distance(position, LookAtPosition()));
    // Relies on NoteCameraDistance having just stored the new distance.
    SetMainPlayerHidden(lastCameraDistance < minDistanceMoveCamera);
}

void CameraView::AdjustCameraPositionWithSingleLineCheck()
{
    if (NeedAdjustCameraPositionWithCollider()) return NoteCameraDistance(PullInFrontOfObstacle());
    CameraHitCheck::ShowMainPlayer();
    // Stored directly, so zooming in with a free view raises no jump event.
    lastCameraDistance = currentDistance;
}

bool CameraView::NeedAdjustCameraPositionWithCollider() const
{
    if (CollisionScene::TouchesSphere(pose.position(), cameraRadius, CameraColliders)) return true;
    if (!IsObstacleBetween(LookAtPosition(), pose.position())) return false;
    // With a top transform, a second line from halfway up to it must be blocked too, so an
    // obstacle that covers just one of the lines doesn't pull the camera in.
    return !lookAtTopTransform || IsObstacleBetween((lookAtTopTransform->position() + LookAtPosition()) / 2, pose.position());
}

bool CameraView::CheckRaycastToCamera(Vector3 pos) const
{
    return IsObstacleBetween(pos, transform().position());
}

// Returns the camera's distance from the look-at point afterwards.
float CameraView::PullInFrontOfObstacle()
{
    const Vector3 lookAt = LookAtPosition(), toCamera = pose.position() - lookAt;
    const Ray ray(lookAt, toCamera);
    RayHit hit;
    // In this mode a thin line replaces the sphere, and the player stays visible however near the
    // camera comes.
    if (nearModeRideCollider) {
        CameraHitCheck::ShowMainPlayer();
        if (!RaycastUtil::Linecast(lookAt, pose.position(), hit, CameraColliders)) return currentDistance;
    } else if (CollisionScene::TouchesSphere(lookAt, cameraRadius, CameraColliders)) {
        // The look-at point itself has no room for the camera's sphere, so nothing is cast from it
        // and the camera goes right there.
        CameraHitCheck::HideMainPlayer();
        pose.SetPosition(lookAt);
        return 0;
    } else if (ray.direction != Vector3::Zero &&
               CollisionScene::CastSphere(ray, cameraRadius, hit, toCamera.Length(), CameraColliders)) {
        if (!IsObstacle(hit)) return currentDistance;
        SetMainPlayerHidden(hit.distance < minDistanceMoveCamera);
    } else {
        CameraHitCheck::ShowMainPlayer();
        return currentDistance;
    }
    pose.SetPosition(ray.At(hit.distance));
    return hit.distance;
}

void CameraView::NoteCameraDistance(float distance)
{
    // With a threshold of 2, going from 8 to 5 raises the event and going from 5 to 8 doesn't.
    // It's raised before lastCameraDistance is replaced.
    if (lastCameraDistance - distance > cameraDistanceJumpThreshold) AppFacade::cameraManager->InvokeCameraJumpEvent();
    lastCameraDistance = distance;
}

}

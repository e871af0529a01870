/*
 * Puts the camera on fixed shots and changes what it looks at. A fixed shot is cut to or blended
 * to, and UpdateFixCamera advances the blend while popping virtual cameras. Changes of look-at
 * keep the player's own target in originLookAtTransform, which StopBite and RestoreCameraLookAt go
 * back to.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

void CameraView::SetFixCamera(const LuaTable* cameraData)
{
    if (!cameraData) return;
    Quaternion rotation = Quaternion::Euler(cameraData->Get("angle", transform().eulerAngles()));
    if (cameraData->Get("relative", false) && playerBody) rotation = playerBody->rotation() * rotation;
    const Vector3 focus = cameraData->Get("focus", LookAtPosition());
    const float distance = cameraData->Get("distance", currentDistance);
    // Steps back from the focus along the shot's own forward, so a distance of 4 puts the camera 4
    // behind it.
    const QuaternionShot shot{focus - rotation * Vector3::Forward * distance, rotation, cameraData->Get("fov", ShownFov())};
    const bool smooth = cameraData->Get("smooth", false);

    // Filled before BeginFixCamera is called, because a smooth start shows fixBlend.from.
    fixBlend = {CurrentShot(), shot, cameraData->Get("smoothTime", 1.0f)};
    fixSmoothStartTime = Time::time;
    BeginFixCamera(smooth ? fixBlend.from : shot);
    // BeginFixCamera clears this flag, so it has to be set afterwards.
    fixCameraSmooth = smooth;
}

void CameraView::SetFixCameraParams(float px, float py, float pz, float ax, float ay, float az, float fov)
{
    BeginFixCamera({{px, py, pz}, Quaternion::Euler(ax, ay, az), fov});
}

// No virtual camera runs behind a fixed shot.
void CameraView::BeginFixCamera(const QuaternionShot& shot)
{
    PopVirtualCamera();
    inFixCameraMode = true;
    fixCameraSmooth = false;
    Show(shot);
}

void CameraView::TakeOwnFov()
{
    // Zero means that no field of view is waiting. The exchange leaves zero behind, so the value
    // is put back once.
    if (fovAfterShot > 0) pose.SetFov(std::exchange(fovAfterShot, 0.0f));
}

void CameraView::UpdateFixCamera()
{
    PopVirtualCamera();  // one that scripts have forced since shows for that frame only
    if (timeScaleMode) UpdateTimeScale();
    if (!fixCameraSmooth) return;
    const float elapsed = Time::time - fixSmoothStartTime;
    fixCameraSmooth = !fixBlend.IsOver(elapsed);
    Show(fixBlend.At(elapsed));
}

// The new point is looked at straight away unless the camera is looking elsewhere. In that case it
// only becomes the target to come back to.
void CameraView::SetPlayersLookAt(Transform& point)
{
    const bool looksElsewhere = lookAtTransform && lookAtTransform != originLookAtTransform;
    if (!looksElsewhere) lookAtTransform = &point;
    originLookAtTransform = &point;
}

void CameraView::ChangeCameraLookAt(Transform* trans)
{
    if (!originLookAtTransform) originLookAtTransform = lookAtTransform;
    lookAtTransform = trans;
    otherLookAt = trans;
}

void CameraView::RestoreCameraLookAt()
{
    // Comes first, so that lookAtTransform has left the temporary node before the node is
    // destroyed.
    StopBite();
    if (tempLookAtTransform) DestroyLater(&tempLookAtTransform->gameObject());
    tempLookAtTransform = nullptr;
}

// The node is an empty one at the feet of the bitten body, and is there for the camera only.
void CameraView::StartBite(Transform* trans)
{
    if (trans) trans->SetLocalPosition(Vector3::Up * targetY);
    ChangeCameraLookAt(trans);
}

void CameraView::StopBite()
{
    otherLookAt.reset();
    lookAtTransform = originLookAtTransform;
}

// Copies the target's position and rotation once, so the look-at does not follow later movement.
// Further calls reuse the node until RestoreCameraLookAt removes it.
void CameraView::StopCameraLookAt()
{
    const auto me = AppFacade::me();
    const Ref<Transform> target =
        me ? TransformEx::FindRecursive(me->transform.Get(), Game::SkeletonView::CAMERA_TARGET_NAME) : nullptr;
    if (!target) return;
    if (!tempLookAtTransform) tempLookAtTransform = &GameObject::Create("TempCamLookAtObj")->transform();
    tempLookAtTransform->SetPositionAndRotation(target->position(), target->rotation());
    ChangeCameraLookAt(tempLookAtTransform.Get());
}

Vector3 CameraView::GetCameraRotationAngle() const
{
    return cachedTransform ? cachedTransform->localEulerAngles() : Vector3::Zero;
}

}

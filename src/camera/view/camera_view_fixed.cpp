#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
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
    if (showsOther) ResetCameraViewResult();  // it replaces a virtual camera at once
    Quaternion rotation = Quaternion::Euler(cameraData->Get("angle", transform().eulerAngles()));
    if (cameraData->Get("relative", false) && playerBody) rotation = playerBody->rotation() * rotation;
    const Vector3 focus = cameraData->Get("focus", LookAtPosition());
    const float distance = cameraData->Get("distance", currentDistance);
    const QuaternionShot shot{focus - rotation * Vector3::Forward * distance, rotation, cameraData->Get("fov", CameraFov())};
    const float smoothTime = cameraData->Get("smoothTime", 1.0f);

    fixCameraSmooth = cameraData->Get("smooth", false);
    inFixCameraMode = true;
    if (!fixCameraSmooth) return ShowFixed(shot);
    fixBlend = {CurrentShot(), shot, smoothTime};
    fixSmoothStartTime = Time::time;
}

void CameraView::SetFixCameraParams(float px, float py, float pz, float ax, float ay, float az, float fov)
{
    if (showsOther) ResetCameraViewResult();
    inFixCameraMode = true;
    fixCameraSmooth = false;
    ShowFixed({{px, py, pz}, Quaternion::Euler(ax, ay, az), fov});
}

void CameraView::UpdateFixCamera()
{
    if (!fixCameraSmooth) return;
    const float elapsed = Time::time - fixSmoothStartTime;
    fixCameraSmooth = !fixBlend.IsOver(elapsed);
    ShowFixed(fixBlend.At(elapsed));
}

// Under a virtual camera each frame begins by restoring the recorded pose, and fixed frames record none.
void CameraView::ShowFixed(const QuaternionShot& shot)
{
    Show(shot);
    if (processByVCam) RecordCameraViewResult();
}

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
}

void CameraView::RestoreCameraLookAt()
{
    lookAtTransform = originLookAtTransform;
    if (tempLookAtTransform) DestroyLater(&tempLookAtTransform->gameObject());
    tempLookAtTransform = nullptr;
}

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

void CameraView::ShowCameraStatus() const
{
    const auto me = AppFacade::me();
    if (!me) return;
    const std::pair<std::string_view, bool> lines[] = {
        {"inFixCameraMode:", inFixCameraMode},
        {"timeScaleMode:", timeScaleMode},
        {"changeViewMode:", changeViewMode},
        {"isInDialogue:", me->isInDialogue},
        {"isInNpcInteract:", me->isInNpcInteract},
        {"qteTimelineCameraMode:", qteTimelineCameraMode},
        {"qteClipCameraMode:", qteClipCameraMode},
        {"isPlayingCameraAnim:", isPlayingCameraAnim},
        {"isPlayingMinigame:", isPlayingMinigame},
        {"lookAtTransform == null:", !lookAtTransform},
        {"forbidChangeCamera :", forbidChangeCamera},
        {"!cameraWillMoving:", !cameraWillMoving},
        {"Rotate:  forbidManual ", forbidManual},
        {"Rotate:  followBone ", static_cast<bool>(followBone)},
        {"Rotate:  !InAutoRotate() ", !InAutoRotate()},
        {"Rotate:  movableWorldActive && !inNearMode ", TurnsWithMovableWorld()},
        {"Rotate:  p.positionAgent && !p.HasRotateStartCamera ", me->positionAgent && !me->HasRotateStartCamera()},
        {"Position:  forbidManual  ", forbidManual},
        {"Position:  followBone ", static_cast<bool>(followBone)},
        {"Position:  !InAutoRotate() ", !InAutoRotate()},
        {"Photograph:  isInPhotographMode  ", isInPhotographMode},
        {"Photograph:  isInPhotographShow  ", isInPhotographShow},
    };
    for (const auto& [label, value] : lines) GameLog::Debug("{0}{1}", label, value);
    GameLog::Debug("Photograph:  curCameraView   {0}", curCameraView);
}

// Only the flags: time scale, clipping plane, lights and quality stay as the modes left them.
void CameraView::ResetCameraStatus()
{
    if (const auto me = AppFacade::me()) me->isInDialogue = me->isInNpcInteract = false;
    StopTimeScale();
    inFixCameraMode = timeScaleMode = changeViewMode = false;
    qteTimelineCameraMode = qteClipCameraMode = isPlayingCameraAnim = isPlayingMinigame = false;
    forbidChangeCamera = forbidManual = movableWorldActive = false;
    inNearMode = isInPhotographMode = false;
    cameraWillMoving = true;
    curCameraView = CameraViewType::None;
}

}

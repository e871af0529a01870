#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- Fixed shots, dialogues and scripted moves

void CameraManager::SetFixCameraParams(float px, float py, float pz, float ax, float ay, float az, float fov)
{
    Tell(cameraView, &V::SetFixCameraParams, px, py, pz, ax, ay, az, fov);
}

void CameraManager::SetFixCamera(const LuaTable* cameraData)
{
    Tell(cameraView, &V::SetFixCamera, cameraData);
}

void CameraManager::SetCameraUnFix()
{
    Tell(cameraView, &V::SetCameraUnFix);
}

void CameraManager::SetFaceToCamera(float dis)
{
    Tell(cameraView, &V::SetFaceToCamera, dis);
}

void CameraManager::ChangeCameraLookAt(Transform* trans)
{
    Tell(cameraView, &V::ChangeCameraLookAt, trans);
}

void CameraManager::RestoreCameraLookAt()
{
    Tell(cameraView, &V::RestoreCameraLookAt);
}

void CameraManager::StopCameraLookAt()
{
    Tell(cameraView, &V::StopCameraLookAt);
}

void CameraManager::SetQuestDialogCamera(float x, float y, float z, float yawLimit, float pitchLimit, float sensitivity)
{
    Tell(cameraView, &V::SetQuestDialogCamera, x, y, z, yawLimit, pitchLimit, sensitivity);
}

void CameraManager::SetEnableQuestGyro(bool isEnable)
{
    Tell(cameraView, &V::SetEnableQuestGyro, isEnable);
}

void CameraManager::InitQuestCameraParams(float fov, float px, float py, float pz, float ax, float ay, float az, float duration)
{
    Tell(cameraView, &V::InitQuestCameraParams, fov, px, py, pz, ax, ay, az, duration);
}

void CameraManager::ExitQuestCamera()
{
    Tell(cameraView, &V::ExitQuestCamera);
}

void CameraManager::AdjustCameraRot(float angles, float duration, float dir)
{
    Tell(cameraView, &V::AdjustCameraRot, angles, duration, dir);
}

void CameraManager::StopAdjustRot()
{
    Tell(cameraView, &V::StopAdjustCameraRot);
}

void CameraManager::SetQteTimelineCameraMode(bool inMode)
{
    Tell(cameraView, &V::SetQteTimelineCameraMode, inMode);
}

void CameraManager::InitQteClipParam(bool quit, float fov, float px, float py, float pz, float ax, float ay, float az,
                                     float duration)
{
    Tell(cameraView, &V::InitQteClipParam, quit, fov, px, py, pz, ax, ay, az, duration);
}

void CameraManager::SetTimeScale(Vector4 position, float dutation, float timeScale, float angle, bool tween)
{
    Tell(cameraView, &V::SetTimeScale, position, dutation, timeScale, angle, tween);
}

void CameraManager::StopTimeScale()
{
    Tell(cameraView, &V::StopTimeScale);
}

void CameraManager::PlayCameraAnim(std::string_view clipName, float enterTime)
{
    Tell(cameraView, &V::PlayCameraAnim, clipName, enterTime);
}

void CameraManager::ResetCameraAnim(float exitTime)
{
    Tell(cameraView, &V::ResetCameraAnim, exitTime);
}

void CameraManager::PlayMinigameCameraMove(const LuaTable* fromConfig, const LuaTable* targetConfig, float transferTime)
{
    Tell(cameraView, &V::PlayMinigameCameraMove, fromConfig, targetConfig, transferTime);
}

void CameraManager::ResetMinigameCamera(float transferTime)
{
    Tell(cameraView, &V::ResetMinigameCameraMove, transferTime);
}

void CameraManager::ShowCameraStatus() const
{
    Tell(cameraView, &V::ShowCameraStatus);
}

void CameraManager::ResetCameraStatus()
{
    Tell(cameraView, &V::ResetCameraStatus);
}

void CameraManager::SetCameraDebugMode(bool isEnable)
{
    if (!cameraView) return;
    V::EnableDebug = isEnable;
    cameraView->ShowCameraStatus();
}

void CameraManager::SetCameraUnderWaterEffectStatus(bool showUnderWaterEffect)
{
    forceUnderWaterEffect = showUnderWaterEffect;
    Tell(cameraView, &V::ForceCheckCameraUnderWater);
}

// ---- Photographs, near mode and stick move

void CameraManager::EnterPhotographMode(const LuaJitArrAccess* value)
{
    Tell(cameraView, &V::EnterPhotographMode, value);
}

void CameraManager::OutPhotographMode()
{
    Tell(cameraView, &V::OutPhotographMode);
}

void CameraManager::ResetPhotographCamera()
{
    Tell(cameraView, &V::ResetPhotographCamera);
}

void CameraManager::ClearFreeCamera()
{
    Tell(cameraView, &V::ClearFreeCamera);
}

void CameraManager::SwitchCameraView(Game::CameraViewType cameraViewType)
{
    Tell(cameraView, &V::SwitchCameraView, cameraViewType);
}

void CameraManager::OnCapturePictureShow(bool value)
{
    Tell(cameraView, &V::OnCapturePictureShow, value);
}

void CameraManager::UpdatePhotographCameraFoucus(float cameraFoucsVlua)
{
    Tell(cameraView, &V::UpdatePhotographCameraDistance, cameraFoucsVlua);
}

void CameraManager::UpdatePhotographCamerFOV(float max, float min, float defaultValue)
{
    Tell(cameraView, &V::UpdatePhotographCameraFOV, max, min, defaultValue);
}

void CameraManager::UpdatePhotographCameraFreeOffset(float cameraYOffAngle, float cameraYOffHeight, float scaleDir,
                                                     float targetRotZ)
{
    Tell(cameraView, &V::UpdatePhotographCameraFreeOffset, cameraYOffAngle, cameraYOffHeight, scaleDir, targetRotZ);
}

Vector4 CameraManager::GetPhotographCameraFreeOffset() const
{
    return Ask(cameraView, Vector4{0, 0, 1, 0}, &V::GetPhotographCameraFreeOffset);
}

bool CameraManager::IsInFPD() const
{
    return Ask(cameraView, false, &V::IsInFPD);
}

void CameraManager::OutNearMode()
{
    Tell(cameraView, &V::NewOutNearMode, true);
}

void CameraManager::EnableOutNearMode(bool enable)
{
    if (cameraView) cameraView->isOutNearModeEnable = enable;
}

void CameraManager::StartCameraStickMove(float dampFactor)
{
    Tell(cameraView, &V::StartCameraStickMove, dampFactor);
}

void CameraManager::HandleCameraStickMove(Vector2 pan)
{
    Tell(cameraView, &V::HandleCameraStickMove, pan);
}

void CameraManager::EndCameraStickMove()
{
    Tell(cameraView, &V::EndCameraStickMove);
}

// ---- The strategy map

void CameraManager::StartSlgMode(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed)
{
    if (!cameraView) return;
    isSlgMode = true;
    cameraView->StartSlgMode(lookAtPos, angle, defaultDis, minDis, maxDis, moveSpeed);
}

void CameraManager::EndSlgMode()
{
    if (!cameraView) return;
    isSlgMode = false;
    cameraView->EndSlgMode();
}

void CameraManager::ForceSetSlgMoveConfig(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis,
                                          float moveSpeed)
{
    Tell(cameraView, &V::ForceSetSlgMoveConfig, lookAtPos, angle, defaultDis, minDis, maxDis, moveSpeed);
}

void CameraManager::ForceSetSlgCameraPos(Vector3 pos)
{
    Tell(cameraView, &V::ForceSetSlgCameraPos, pos);
}

Vector3 CameraManager::GetSlgClickPositionInGround(Vector2 screenPos) const
{
    return Ask(cameraView, V::NoGroundHit, &V::GetSlgClickPositionInGround, screenPos);
}

Vector3 CameraManager::GetSlgLookAtPosition() const
{
    return Ask(cameraView, Vector3::Zero, &V::slgLookAtPosition);
}

void CameraManager::DescribeModesOperations(TypeBuilder<CameraManager>& t)
{
    t.Method("SetFixCameraParams", &CameraManager::SetFixCameraParams);
    t.Method("SetFixCamera", &CameraManager::SetFixCamera);
    t.Method("SetCameraUnFix", &CameraManager::SetCameraUnFix);
    t.Method("SetFaceToCamera", &CameraManager::SetFaceToCamera);
    t.Method("ChangeCameraLookAt", &CameraManager::ChangeCameraLookAt);
    t.Method("RestoreCameraLookAt", &CameraManager::RestoreCameraLookAt);
    t.Method("StopCameraLookAt", &CameraManager::StopCameraLookAt);
    t.Method("SetQuestDialogCamera", &CameraManager::SetQuestDialogCamera);
    t.Method("SetEnableQuestGyro", &CameraManager::SetEnableQuestGyro);
    t.Method("AdjustCameraRot", &CameraManager::AdjustCameraRot);
    t.Method("StopAdjustRot", &CameraManager::StopAdjustRot);
    t.Method("InitQteClipParam", &CameraManager::InitQteClipParam);
    t.Method("SetTimeScale", &CameraManager::SetTimeScale);
    t.Method("StopTimeScale", &CameraManager::StopTimeScale);
    t.Method("PlayCameraAnim", &CameraManager::PlayCameraAnim);
    t.Method("ResetCameraAnim", &CameraManager::ResetCameraAnim);
    t.Method("ResetCameraStatus", &CameraManager::ResetCameraStatus);
    t.Method("SetCameraDebugMode", &CameraManager::SetCameraDebugMode);
    t.Method("SetCameraUnderWaterEffectStatus", &CameraManager::SetCameraUnderWaterEffectStatus);

    t.Method("EnterPhotographMode", &CameraManager::EnterPhotographMode);
    t.Method("OutPhotographMode", &CameraManager::OutPhotographMode);
    t.Method("ResetPhotographCamera", &CameraManager::ResetPhotographCamera);
    t.Method("SwitchCameraView", &CameraManager::SwitchCameraView);
    t.Method("OnCapturePictureShow", &CameraManager::OnCapturePictureShow);
    t.Method("UpdatePhotographCameraFoucus", &CameraManager::UpdatePhotographCameraFoucus);
    t.Method("UpdatePhotographCamerFOV", &CameraManager::UpdatePhotographCamerFOV);
    t.Method("UpdatePhotographCameraFreeOffset", &CameraManager::UpdatePhotographCameraFreeOffset);
    t.Method("GetPhotographCameraFreeOffset", &CameraManager::GetPhotographCameraFreeOffset);
    t.Method("OutNearMode", &CameraManager::OutNearMode);
    t.Method("EnableOutNearMode", &CameraManager::EnableOutNearMode);
    t.Method("StartCameraStickMove", &CameraManager::StartCameraStickMove);
    t.Method("HandleCameraStickMove", &CameraManager::HandleCameraStickMove);
    t.Method("EndCameraStickMove", &CameraManager::EndCameraStickMove);

    t.Method("StartSlgMode", &CameraManager::StartSlgMode);
    t.Method("EndSlgMode", &CameraManager::EndSlgMode);
    t.Method("ForceSetSlgCameraPos", &CameraManager::ForceSetSlgCameraPos);
    t.Method("GetSlgClickPositionInGround", &CameraManager::GetSlgClickPositionInGround);
}

}

#include "camera/camera_manager.h"

#include "app/app_facade.h"
#include "camera/view_calls.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- Placement, distance and target

void CameraManager::SetCameraPosition(bool cameraPos, float x, float y, float z, float w, bool immediate)
{
    if (!cameraView) return;
    constexpr float Unchanged = -999;
    const Vector4 given{x, y, z, w};
    Vector4 goal = cameraView->GetCameraTargetPosition();
    for (int i = 0; i < 4; ++i) {
        if (cameraPos && given[i] != Unchanged) goal[i] = given[i];
    }
    immediate ? cameraView->SetCameraPositionImmediately(goal.XYZ(), goal.w) : cameraView->SetCameraPosition(goal.XYZ(), goal.w);
}

void CameraManager::SetCameraConfig(bool changeCameraConfigImmediate, bool cameraPos, float x, float y, float z, float w)
{
    SetCameraPosition(cameraPos, x, y, z, w, changeCameraConfigImmediate);
}

void CameraManager::SetRotAndDist(float x, float y, float z, float dist, bool forbid, bool relative, float moveSpeed)
{
    Tell(cameraView, &V::SetRotAndDist, x, y, z, dist, forbid, relative, moveSpeed);
}

void CameraManager::ResetRotAndDist()
{
    Tell(cameraView, &V::ResetRotAndDist);
}

void CameraManager::ResetCamera(bool immediate, bool defaultDis)
{
    Tell(cameraView, &V::ResetCamera, immediate, defaultDis);
}

void CameraManager::ResetToCurrent()
{
    Tell(cameraView, &V::ResetToCurrent);
}

void CameraManager::ResetToMainPlayerForward(float y)
{
    Tell(cameraView, &V::ResetToMainPlayerForward, y);
}

void CameraManager::SetFollowBone(std::string_view bone)
{
    Tell(cameraView, &V::SetFollowBone, bone);
}

void CameraManager::ResetCameraTarget()
{
    Tell(cameraView, &V::ResetCameraTarget);
}

void CameraManager::SetCameraDelay(float speed)
{
    Tell(cameraView, &V::SetCameraDelay, speed);
}

void CameraManager::ResetCameraDelay()
{
    Tell(cameraView, &V::ResetCameraDelay);
}

void CameraManager::ScaleCamera(float delta)
{
    Tell(cameraView, &V::ScaleCamera, delta);
}

void CameraManager::ResetCameraViewPosition()
{
    Tell(cameraView, &V::ForceUpdateCamera);
}

void CameraManager::SetEffectRotate(Vector3 euler, float z)
{
    Tell(cameraView, &V::SetEffectTargetRotation, euler, z);
}

void CameraManager::MenualRecordCameraViewResult()
{
    Tell(cameraView, &V::RecordCameraViewResult);
}

void CameraManager::ResetVehicleCameraDist(float dist)
{
    if (dist > 0) Tell(cameraView, &V::ResetDistance, dist);
}

void CameraManager::SetDistanceScale(float minScale, float maxScale)
{
    if (!cameraView) return;
    cameraView->minDistanceScale = minScale;
    cameraView->maxDistanceScale = maxScale;
    cameraView->refreshDistance();
}

void CameraManager::ChangeCameraTarget(std::string_view bone)
{
    const auto me = AppFacade::me();
    if (const Ref<Transform> target = me ? me->GetBone(bone) : nullptr) Tell(cameraView, &V::ChangeCameraTarget, target.Get());
}

void CameraManager::SetSocketSpeed(float x, float y, float z)
{
    Tell(cameraView, &V::SetSocketSpeed, x, y, z);
}

void CameraManager::SetEnableSocketForceSpeed(bool enable)
{
    Tell(cameraView, &V::SetEnableSocketForceSpeed, enable);
}

void CameraManager::SetSocketSpeedMulti(float multi)
{
    Tell(cameraView, &V::SetSocketSpeedMulti, multi);
}

void CameraManager::SetCOAEnable(bool enable)
{
    Tell(cameraView, &V::SetCOAEnable, enable);
}

void CameraManager::SetCOASubFunctionEnable(bool violenceModel, bool smoothCross, bool multiCheck, bool slowRecover)
{
    Tell(cameraView, &V::SetCOASubFunctionEnable, violenceModel, smoothCross, multiCheck, slowRecover);
}

void CameraManager::SetCOAParam(float recoverSpeedMulti, float crossSpeed, float pasteOutSpeed, int rayCount)
{
    Tell(cameraView, &V::SetCOAParam, recoverSpeedMulti, crossSpeed, pasteOutSpeed, rayCount);
}

// ---- Drags and automatic rotation

void CameraManager::SetForbidDragTime(double time)
{
    if (cameraView) cameraView->forbidDragTime = time;
}

void CameraManager::LockCameraX(bool lockX)
{
    if (cameraView) cameraView->lockXMode = lockX;
}

bool CameraManager::IsCameraDragging() const
{
    return Ask(cameraView, false, &V::IsCameraDragging);
}

void CameraManager::BeginFloatScaleCamera()
{
    Tell(cameraView, &V::BeginFloatScaleCamera);
}

void CameraManager::ExitFloatScaleCamera()
{
    Tell(cameraView, &V::ExitFloatScaleCamera);
}

float CameraManager::FloatRotateCamera(float x, float y)
{
    return Ask(cameraView, 0.0f, &V::FloatRotateCamera, x, y);
}

void CameraManager::StartCameraAutoRotate(float x, float y, float z)
{
    Tell(cameraView, &V::SetCameraAutoRatate, x, y, z);
}

void CameraManager::StopCameraAutoRatate()
{
    Tell(cameraView, &V::StopCameraAutoRatate);
}

void CameraManager::OnNaviStart()
{
    Tell(cameraView, &V::OnNaviStart);
}

void CameraManager::OnNaviStop()
{
    Tell(cameraView, &V::OnNaviStop);
}

void CameraManager::SetAutoRotateSpeedScale(float multi)
{
    if (cameraView && multi > 0) cameraView->autoRotateSpeedScale = multi;
}

void CameraManager::DescribeFollowOperations(TypeBuilder<CameraManager>& t)
{
    t.Method("SetCameraConfig", &CameraManager::SetCameraConfig);
    t.Method("SetRotAndDist", &CameraManager::SetRotAndDist);
    t.Method("ResetRotAndDist", &CameraManager::ResetRotAndDist);
    t.Method("ResetCamera", &CameraManager::ResetCamera);
    t.Method("ResetToCurrent", &CameraManager::ResetToCurrent);
    t.Method("SetFollowBone", &CameraManager::SetFollowBone);
    t.Method("ResetCameraTarget", &CameraManager::ResetCameraTarget);
    t.Method("SetCameraDelay", &CameraManager::SetCameraDelay);
    t.Method("ResetCameraDelay", &CameraManager::ResetCameraDelay);
    t.Method("ScaleCamera", &CameraManager::ScaleCamera);
    t.Method("ResetCameraViewPosition", &CameraManager::ResetCameraViewPosition);
    t.Method("SetEffectRotate", &CameraManager::SetEffectRotate);
    t.Method("MenualRecordCameraViewResult", &CameraManager::MenualRecordCameraViewResult);
    t.Method("ResetVehicleCameraDist", &CameraManager::ResetVehicleCameraDist);
    t.Method("SetDistanceScale", &CameraManager::SetDistanceScale);
    t.Method("ChangeCameraTarget", &CameraManager::ChangeCameraTarget);
    t.Method("SetSocketSpeed", &CameraManager::SetSocketSpeed);
    t.Method("SetEnableSocketForceSpeed", &CameraManager::SetEnableSocketForceSpeed);
    t.Method("SetSocketSpeedMulti", &CameraManager::SetSocketSpeedMulti);
    t.Method("SetCOAEnable", &CameraManager::SetCOAEnable);
    t.Method("SetCOASubFunctionEnable", &CameraManager::SetCOASubFunctionEnable);
    t.Method("SetCOAParam", &CameraManager::SetCOAParam);

    t.Method("BeginFloatScaleCamera", &CameraManager::BeginFloatScaleCamera);
    t.Method("ExitFloatScaleCamera", &CameraManager::ExitFloatScaleCamera);
    t.Method("FloatRotateCamera", &CameraManager::FloatRotateCamera);
    t.Method("StartCameraAutoRotate", &CameraManager::StartCameraAutoRotate);
    t.Method("StopCameraAutoRatate", &CameraManager::StopCameraAutoRatate);
    t.Method("OnNaviStart", &CameraManager::OnNaviStart);
    t.Method("SetAutoRotateSpeedScale", &CameraManager::SetAutoRotateSpeedScale);
}

}

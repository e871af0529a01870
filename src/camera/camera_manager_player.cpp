#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- What the main player does

void CameraManager::OnChangeViewMode(const LuaJitArrAccess* luaParams)
{
    Tell(cameraView, &V::OnChangeViewMode, luaParams);
}

void CameraManager::OnChangeRideState()
{
    Tell(cameraView, &V::OnChangeRideState);
}

void CameraManager::OnChangeSwimState()
{
    Tell(cameraView, &V::OnChangeSwimState);
}

void CameraManager::OnChangeDivingState()
{
    Tell(cameraView, &V::OnChangeDivingState);
}

void CameraManager::OnChangeVehicle(bool inVehicle, float tgtY)
{
    Tell(cameraView, &V::OnChangeVehicle, inVehicle, tgtY);
}

void CameraManager::SetInteractiveActionCameraY(float cameraY)
{
    Tell(cameraView, &V::InteractiveActionFixing, cameraY);
}

void CameraManager::SetInstrumentCameraOffset(bool reset, float offsetY)
{
    Tell(cameraView, &V::OnChangeInstrumentOffset, reset, offsetY);
}

void CameraManager::SetCameraFootIKOffset(float offsetY, int type)
{
    Tell(cameraView, &V::SetIKOffsetY, offsetY, type);
}

void CameraManager::OnPlayJump(bool jump)
{
    Tell(cameraView, &V::OnPlayJump, jump);
}

void CameraManager::OnStartDodgeDash()
{
    Tell(cameraView, &V::OnStartDodgeDash);
}

void CameraManager::OnStopDodgeDash(float time)
{
    Tell(cameraView, &V::OnStopDodgeDash, time);
}

void CameraManager::onStartDodgeJumpCamera(float dodgeTargetY, float degree, float time)
{
    Tell(cameraView, &V::onStartDodgeJumpCamera, dodgeTargetY, degree, time);
}

void CameraManager::onResetDodgeJumpCamera(float time)
{
    Tell(cameraView, &V::onResetDodgeJumpCamera, time);
}

void CameraManager::BeginMonsterScaleCamera(float cameraDisScale, float angleX)
{
    Tell(cameraView, &V::BeginMonsterScaleCamera, cameraDisScale, angleX);
}

void CameraManager::ExitMonsterScaleCamera()
{
    Tell(cameraView, &V::ExitMonsterScaleCamera);
}

void CameraManager::EnterInsightCamera(float yOffsetAngle, float yOffsetHeight, float distance, float duration)
{
    Tell(cameraView, &V::EnterInsightCamera, yOffsetAngle, yOffsetHeight, distance, duration);
}

void CameraManager::QuitInsightCamera(float duration)
{
    Tell(cameraView, &V::QuitInsightCamera, duration);
}

void CameraManager::EnterSocialPlatform(float dist)
{
    Tell(cameraView, &V::EnterSocialPlatform, dist);
}

void CameraManager::ExitSocialPlatform()
{
    Tell(cameraView, &V::ExitSocialPlatform);
}

void CameraManager::InitFlyParams(const LuaJitArrAccess* luaParams, int& index)
{
    Tell(cameraView, &V::InitFlyParams, luaParams, index);
}

void CameraManager::OnFlyStart()
{
    Tell(cameraView, &V::OnFlyStart);
}

void CameraManager::OnFlyEnd()
{
    Tell(cameraView, &V::OnFlyEnd);
}

void CameraManager::EnterFlyBoostMove()
{
    Tell(cameraView, &V::EnterFlyBoostMove);
}

void CameraManager::ExitFlyBoostMove()
{
    Tell(cameraView, &V::ExitFlyBoostMove);
}

void CameraManager::ChangeFlyCombat(bool state, float lerpDuration, float offsetX, float offsetY, float rotateSpeed,
                                    float distance, float nearest, float farthest)
{
    Tell(cameraView, &V::ChangeFlyCombat, state, lerpDuration, offsetX, offsetY, rotateSpeed, distance, nearest, farthest);
}

void CameraManager::StartBite(Transform* trans)
{
    Tell(cameraView, &V::StartBite, trans);
}

void CameraManager::StopBite()
{
    Tell(cameraView, &V::StopBite);
}

// ---- Shakes and field of view

void CameraManager::SetShakeRatio(float ratio, bool limit)
{
    shakeRatio = ratio;
    shakeLimitFovAndBlur = limit;
}

void CameraManager::PlayCameraShake(std::string_view clip, float speed, float reduction)
{
    if (cameraView) cameraView->PlayCameraShake(clip, speed, shakeRatio * reduction);
}

void CameraManager::PlayCameraShake(AnimationClip* shakeClip)
{
    if (cameraView) cameraView->PlayCameraShake(shakeClip, shakeRatio);
}

void CameraManager::StopCameraShake()
{
    Tell(cameraView, &V::StopCameraShake);
}

void CameraManager::LoadCameraAnim(std::string_view clipPath, std::string_view clipName)
{
    Tell(cameraView, &V::LoadCameraShakeClip, clipPath, clipName);
}

void CameraManager::StartCameraShakeCurve(int curveId, float time)
{
    Tell(cameraView, &V::StartCurveShake, curveId, time);
}

void CameraManager::StartCameraFovCurve(int curveId, float time)
{
    Tell(cameraView, &V::StartFovShake, curveId, time);
}

void CameraManager::StopCameraFovCurve()
{
    Tell(cameraView, &V::StopFovShake);
}

void CameraManager::SetCameraFov(float fov)
{
    Tell(cameraView, &V::SetCameraFov, fov);
}

void CameraManager::SetSceneCameraFov(float fov)
{
    Tell(cameraView, &V::SetSceneCameraFov, fov);
}

void CameraManager::ResetCameraFov()
{
    Tell(cameraView, &V::ResetCameraFov);
}

void CameraManager::StopAdjustCameraFov(float tempTargetFOV)
{
    Tell(cameraView, &V::StopAdjustCameraFov, tempTargetFOV);
}

void CameraManager::SetEvaluateFovByDistanceOn(bool on)
{
    Tell(cameraView, &V::SetEvaluateFovByDistanceOn, on);
}

void CameraManager::SetIsOrthograhicCamera(bool orthographic, float size)
{
    Tell(cameraView, &V::SetIsOrthograhicCamera, orthographic, size);
}

void CameraManager::SetFOVCurveParam(const LuaTable* curveParam)
{
    if (curveParam) Tell(cameraView, &V::ApplyFOVCurveParam, curveParam, false);
}

float CameraManager::GetCurrentFOV() const
{
    return cameraView && cameraView->targetCamera ? cameraView->targetCamera->fieldOfView : 0;
}

void CameraManager::DescribePlayerOperations(TypeBuilder<CameraManager>& t)
{
    t.Method("OnChangeViewMode", &CameraManager::OnChangeViewMode);
    t.Method("OnChangeDivingState", &CameraManager::OnChangeDivingState);
    t.Method("SetInteractiveActionCameraY", &CameraManager::SetInteractiveActionCameraY);
    t.Method("SetInstrumentCameraOffset", &CameraManager::SetInstrumentCameraOffset);
    t.Method("BeginMonsterScaleCamera", &CameraManager::BeginMonsterScaleCamera);
    t.Method("ExitMonsterScaleCamera", &CameraManager::ExitMonsterScaleCamera);
    t.Method("EnterInsightCamera", &CameraManager::EnterInsightCamera);
    t.Method("QuitInsightCamera", &CameraManager::QuitInsightCamera);
    t.Method("ChangeFlyCombat", &CameraManager::ChangeFlyCombat);

    t.Method("SetShakeRatio", &CameraManager::SetShakeRatio);
    t.Method("PlayCameraShake", Overload<void(std::string_view, float, float)>(&CameraManager::PlayCameraShake));
    t.Method("StopCameraShake", &CameraManager::StopCameraShake);
    t.Method("LoadCameraAnim", &CameraManager::LoadCameraAnim);
    t.Method("StartCameraShakeCurve", &CameraManager::StartCameraShakeCurve);
    t.Method("StartCameraFovCurve", &CameraManager::StartCameraFovCurve);
    t.Method("StopCameraFovCurve", &CameraManager::StopCameraFovCurve);
    t.Method("SetSceneCameraFov", &CameraManager::SetSceneCameraFov);
    t.Method("StopAdjustCameraFov", &CameraManager::StopAdjustCameraFov);
    t.Method("SetEvaluateFovByDistanceOn", &CameraManager::SetEvaluateFovByDistanceOn);
    t.Method("SetIsOrthograhicCamera", &CameraManager::SetIsOrthograhicCamera);
    t.Method("SetFOVCurveParam", &CameraManager::SetFOVCurveParam);
    t.Method("GetCurrentFOV", &CameraManager::GetCurrentFOV);
}

}

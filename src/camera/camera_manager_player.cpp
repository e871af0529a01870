/*
 * Passes changes in the main player's state, camera shakes and field-of-view requests on to the
 * camera view that the manager holds. Most of the methods keep nothing and forward their arguments
 * through Tell. The shake strength is different: the manager stores it and multiplies it into each
 * shake that it starts. The function at the end binds operations to names, some to the manager's
 * own methods and some straight to the view's.
 */
#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/render/camera.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- What the main player does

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

void CameraManager::SetCameraFootIKOffset(float offsetY, int type)
{
    Tell(cameraView, &V::SetIKOffsetY, offsetY, type);
}

void CameraManager::OnPlayJump(bool jump)
{
    Tell(cameraView, &V::OnPlayJump, jump);
}

void CameraManager::onStartDodgeJumpCamera(float dodgeTargetY, float degree, float time)
{
    Tell(cameraView, &V::onStartDodgeJumpCamera, dodgeTargetY, degree, time);
}

void CameraManager::onResetDodgeJumpCamera(float time)
{
    Tell(cameraView, &V::onResetDodgeJumpCamera, time);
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
    // Read again on every update of a skill's shake curve, so a curve that is already running
    // changes strength at once. Shakes started through PlayCameraShake take the ratio only at
    // their start.
    shakeRatio = ratio;
    // Tested when a skill's field-of-view curve is started: while it is set, new ones are refused,
    // but one already running goes on.
    shakeLimitFovAndBlur = limit;
}

// The view gets one combined strength: a shakeRatio of 0.5 with a reduction of 0.8 plays at 0.4.
void CameraManager::PlayCameraShake(std::string_view clip, float speed, float reduction)
{
    if (cameraView) cameraView->PlayCameraShake(clip, speed, shakeRatio * reduction);
}

// A clip passed directly has no reduction of its own, so it plays at the full shakeRatio.
void CameraManager::PlayCameraShake(AnimationClip* shakeClip)
{
    if (cameraView) cameraView->PlayCameraShake(shakeClip, shakeRatio);
}

void CameraManager::StopCameraShake()
{
    Tell(cameraView, &V::StopCameraShake);
}

void CameraManager::SetCameraFov(float fov)
{
    Tell(cameraView, &V::SetCameraFov, fov);
}

void CameraManager::ResetCameraFov()
{
    Tell(cameraView, &V::ResetCameraFov);
}

// A null table is dropped here and leaves the view's present curve settings alone.
void CameraManager::SetFOVCurveParam(const LuaTable* curveParam)
{
    if (curveParam) Tell(cameraView, &V::ApplyFOVCurveParam, curveParam, false);
}

// Reads the value from the target camera itself, so running effects are included. 0 means that
// there is no view or no camera and must not be used as an angle.
float CameraManager::GetCurrentFOV() const
{
    return cameraView && cameraView->targetCamera ? cameraView->targetCamera->fieldOfView : 0;
}

// Callers find these operations by the quoted names, so a name must stay when the method behind it
// is renamed. Several differ already: "LoadCameraAnim" leads to LoadCameraShakeClip and
// "StartCameraFovCurve" to StartFovShake.
void CameraManager::DescribePlayerOperations(TypeBuilder<CameraManager>& t)
{
    constexpr auto View = &CameraManager::cameraView;
    t.Method("OnChangeViewMode", Through<View, &V::OnChangeViewMode>());
    t.Method("OnChangeDivingState", &CameraManager::OnChangeDivingState);
    t.Method("SetInteractiveActionCameraY", Through<View, &V::InteractiveActionFixing>());
    t.Method("SetInstrumentCameraOffset", Through<View, &V::OnChangeInstrumentOffset>());
    t.Method("BeginMonsterScaleCamera", Through<View, &V::BeginMonsterScaleCamera>());
    t.Method("ExitMonsterScaleCamera", Through<View, &V::ExitMonsterScaleCamera>());
    t.Method("EnterInsightCamera", Through<View, &V::EnterInsightCamera>());
    t.Method("QuitInsightCamera", Through<View, &V::QuitInsightCamera>());
    t.Method("ChangeFlyCombat", Through<View, &V::ChangeFlyCombat>());

    t.Method("SetShakeRatio", &CameraManager::SetShakeRatio);
    // The signature picks the overload that takes a clip name. The one that takes an AnimationClip
    // is not bound here.
    t.Method("PlayCameraShake", Overload<void(std::string_view, float, float)>(&CameraManager::PlayCameraShake));
    t.Method("StopCameraShake", &CameraManager::StopCameraShake);
    t.Method("LoadCameraAnim", Through<View, &V::LoadCameraShakeClip>());
    // Goes straight to the view, so the manager does not multiply shakeRatio in on this path.
    t.Method("StartCameraShakeCurve", Through<View, &V::StartCurveShake>());
    t.Method("StartCameraFovCurve", Through<View, &V::StartFovShake>());
    t.Method("StopCameraFovCurve", Through<View, &V::StopFovShake>());
    t.Method("SetSceneCameraFov", Through<View, &V::SetSceneCameraFov>());
    t.Method("StopAdjustCameraFov", Through<View, &V::StopAdjustCameraFov>());
    t.Method("SetEvaluateFovByDistanceOn", Through<View, &V::SetEvaluateFovByDistanceOn>());
    t.Method("SetIsOrthograhicCamera", Through<View, &V::SetIsOrthograhicCamera>());
    t.Method("SetFOVCurveParam", &CameraManager::SetFOVCurveParam);
    t.Method("GetCurrentFOV", &CameraManager::GetCurrentFOV);
}

}

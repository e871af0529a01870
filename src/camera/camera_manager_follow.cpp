/*
 * Passes requests about placement, distance, target and rotation on to the player's view. Methods
 * written out here check a value, look something up, set fields or offer a C++ entry; many others
 * are bound straight to the view in DescribeFollowOperations. Scripts see both kinds as methods of
 * the manager. Without a view the written-out methods do nothing, and a request made then isn't
 * kept for a later view.
 */
#include "camera/camera_manager.h"

#include "app/app_facade.h"
#include "camera/view_calls.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/object/through.h"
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
    // Starting from the view's target values means that a component left out keeps the value
    // already set as its goal.
    Vector4 goal = cameraView->GetCameraTargetPosition();
    for (int i = 0; i < 4; ++i) {
        // With a goal of (10, 20, 0, 8), the input (-999, 90, -999, 5) gives (10, 90, 0, 5). When
        // cameraPos is false all four inputs are ignored and the present goal is applied again.
        // The exact comparison works because -999 has an exact float value, so callers must pass
        // precisely that number.
        if (cameraPos && given[i] != Unchanged) goal[i] = given[i];
    }
    immediate ? cameraView->SetCameraPositionImmediately(goal.XYZ(), goal.w) : cameraView->SetCameraPosition(goal.XYZ(), goal.w);
}

void CameraManager::SetCameraConfig(bool changeCameraConfigImmediate, bool cameraPos, float x, float y, float z, float w)
{
    // The flag for an immediate change comes first here but last in SetCameraPosition. Bools and
    // floats convert into each other silently, so a mistaken order would still compile.
    SetCameraPosition(cameraPos, x, y, z, w, changeCameraConfigImmediate);
}

void CameraManager::ResetCamera(bool immediate, bool defaultDis)
{
    Tell(cameraView, &V::ResetCamera, immediate, defaultDis);
}

void CameraManager::SetCameraDelay(float speed)
{
    Tell(cameraView, &V::SetCameraDelay, speed);
}

void CameraManager::ResetCameraDelay()
{
    Tell(cameraView, &V::ResetCameraDelay);
}

void CameraManager::ResetCameraViewPosition()
{
    Tell(cameraView, &V::ForceUpdateCamera);
}

void CameraManager::ResetVehicleCameraDist(float dist)
{
    // Zero and negative distances are ignored, and the view keeps the distance it has.
    if (dist > 0) Tell(cameraView, &V::ResetDistance, dist);
}

void CameraManager::SetDistanceScale(float minScale, float maxScale)
{
    if (!cameraView) return;
    // Both scales are stored before the refresh, so that it works with the new pair and never with
    // one new and one old value.
    cameraView->minDistanceScale = minScale;
    cameraView->maxDistanceScale = maxScale;
    cameraView->refreshDistance();
}

void CameraManager::ChangeCameraTarget(std::string_view bone)
{
    const auto me = AppFacade::me();
    // If there is no player, or the bone lookup gives nothing, the view keeps its present target
    // instead of receiving null.
    if (const Ref<Transform> target = me ? me->GetBone(bone) : nullptr) Tell(cameraView, &V::ChangeCameraTarget, target.Get());
}

// ---- Drags and automatic rotation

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
    // A multiplier of zero or below is dropped, and the earlier scale stays in force.
    if (cameraView && multi > 0) cameraView->autoRotateSpeedScale = multi;
}

void CameraManager::DescribeFollowOperations(TypeBuilder<CameraManager>& t)
{
    // A pointer to member names the field, not the view in it at the moment, so these bindings
    // don't tie the scripts to one view; it is constexpr because Through takes it as a template
    // argument.
    constexpr auto View = &CameraManager::cameraView;
    // The strings are what scripts call, and several differ from the method behind them:
    // SetEffectRotate runs SetEffectTargetRotation, and StartCameraAutoRotate runs
    // SetCameraAutoRatate. Correcting the spelling of a string would break the scripts that use
    // it, while a C++ method can be renamed freely as long as its string stays.
    t.Method("SetCameraConfig", &CameraManager::SetCameraConfig);
    t.Method("SetRotAndDist", Through<View, &V::SetRotAndDist>());
    t.Method("ResetRotAndDist", Through<View, &V::ResetRotAndDist>());
    t.Method("ResetCamera", &CameraManager::ResetCamera);
    t.Method("ResetToCurrent", Through<View, &V::ResetToCurrent>());
    t.Method("SetFollowBone", Through<View, &V::SetFollowBone>());
    t.Method("ResetCameraTarget", Through<View, &V::ResetCameraTarget>());
    t.Method("SetCameraDelay", &CameraManager::SetCameraDelay);
    t.Method("ResetCameraDelay", &CameraManager::ResetCameraDelay);
    t.Method("ScaleCamera", Through<View, &V::ScaleCamera>());
    t.Method("ResetCameraViewPosition", &CameraManager::ResetCameraViewPosition);
    t.Method("SetEffectRotate", Through<View, &V::SetEffectTargetRotation>());
    t.Method("MenualRecordCameraViewResult", Through<View, &V::RecordCameraViewResult>());
    t.Method("ResetVehicleCameraDist", &CameraManager::ResetVehicleCameraDist);
    t.Method("SetDistanceScale", &CameraManager::SetDistanceScale);
    t.Method("ChangeCameraTarget", &CameraManager::ChangeCameraTarget);
    t.Method("SetSocketSpeed", Through<View, &V::SetSocketSpeed>());
    t.Method("SetEnableSocketForceSpeed", Through<View, &V::SetEnableSocketForceSpeed>());
    t.Method("SetSocketSpeedMulti", Through<View, &V::SetSocketSpeedMulti>());
    t.Method("SetCOAEnable", Through<View, &V::SetCOAEnable>());
    t.Method("SetCOASubFunctionEnable", Through<View, &V::SetCOASubFunctionEnable>());
    t.Method("SetCOAParam", Through<View, &V::SetCOAParam>());

    t.Method("BeginFloatScaleCamera", Through<View, &V::BeginFloatScaleCamera>());
    t.Method("ExitFloatScaleCamera", Through<View, &V::ExitFloatScaleCamera>());
    t.Method("FloatRotateCamera", Through<View, &V::FloatRotateCamera>());
    t.Method("StartCameraAutoRotate", Through<View, &V::SetCameraAutoRatate>());
    t.Method("StopCameraAutoRatate", Through<View, &V::StopCameraAutoRatate>());
    t.Method("OnNaviStart", &CameraManager::OnNaviStart);
    t.Method("SetAutoRotateSpeedScale", &CameraManager::SetAutoRotateSpeedScale);
}

}

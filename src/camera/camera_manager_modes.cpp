/*
 * Passes requests for special modes of the view on to it: fixed shots, dialogues, photographs,
 * near mode and the strategy map. Tell does nothing without a view, and Ask then returns the
 * fallback given as its second argument. Two states are also kept on the manager itself, isSlgMode
 * and forceUnderWaterEffect. Operations that need no extra step are bound to the view directly in
 * DescribeModesOperations.
 */
#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "host/object/describe.h"
#include "host/object/through.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- Fixed shots, dialogues and scripted moves

void CameraManager::SetCameraDebugMode(bool isEnable)
{
    if (!cameraView) return;
    // The switch is a static member of the view's class, so it outlasts this view and holds for
    // the next one too. It is set before ShowCameraStatus, so that the call finds the new value.
    V::EnableDebug = isEnable;
    cameraView->ShowCameraStatus();
}

void CameraManager::SetCameraUnderWaterEffectStatus(bool showUnderWaterEffect)
{
    // The flag is stored before the view is told, so a check that reads it finds the new value. It
    // is stored even without a view and stays until the next call or OnBackToLogin.
    forceUnderWaterEffect = showUnderWaterEffect;
    Tell(cameraView, &V::ForceCheckCameraUnderWater);
}

// ---- Photographs, near mode and stick move

Vector4 CameraManager::GetPhotographCameraFreeOffset() const
{
    // Without a view the result is (0, 0, 1, 0), so a caller can't recognise a missing view by
    // testing for a zero vector.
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

// ---- The strategy map

void CameraManager::StartSlgMode(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed)
{
    if (!cameraView) return;
    // The flag is raised only when there is a view to enter the mode, and before the view's own
    // call, so code running inside that call already sees the mode as on. EndSlgMode lowers it in
    // the same order; UninitCameraView and OnBackToLogin lower it too.
    isSlgMode = true;
    cameraView->StartSlgMode(lookAtPos, angle, defaultDis, minDis, maxDis, moveSpeed);
}

void CameraManager::EndSlgMode()
{
    if (!cameraView) return;
    isSlgMode = false;
    cameraView->EndSlgMode();
}

void CameraManager::ForceSetSlgCameraPos(Vector3 pos)
{
    Tell(cameraView, &V::ForceSetSlgCameraPos, pos);
}

Vector3 CameraManager::GetSlgClickPositionInGround(Vector2 screenPos) const
{
    // The fallback is the view's own NoGroundHit value and not zero, because zero could be a real
    // point on the ground. Callers should compare with that constant before using the position.
    return Ask(cameraView, V::NoGroundHit, &V::GetSlgClickPositionInGround, screenPos);
}

Vector3 CameraManager::GetSlgLookAtPosition() const
{
    // Here the fallback is zero, which can't be told from a look-at point at the origin, so a
    // caller that cares must first make sure that there is a view.
    return Ask(cameraView, Vector3::Zero, &V::slgLookAtPosition);
}

void CameraManager::DescribeModesOperations(TypeBuilder<CameraManager>& t)
{
    // The bindings below go through this field, so a view attached after registration is reached
    // as well. Their strings are the scripts' interface and must stay as spelt, even where the
    // method is named otherwise: UpdatePhotographCameraFoucus runs UpdatePhotographCameraDistance,
    // and StopAdjustRot runs StopAdjustCameraRot.
    constexpr auto View = &CameraManager::cameraView;
    t.Method("SetFixCameraParams", Through<View, &V::SetFixCameraParams>());
    t.Method("SetFixCamera", Through<View, &V::SetFixCamera>());
    t.Method("SetCameraUnFix", Through<View, &V::SetCameraUnFix>());
    t.Method("SetFaceToCamera", Through<View, &V::SetFaceToCamera>());
    t.Method("ChangeCameraLookAt", Through<View, &V::ChangeCameraLookAt>());
    t.Method("RestoreCameraLookAt", Through<View, &V::RestoreCameraLookAt>());
    t.Method("StopCameraLookAt", Through<View, &V::StopCameraLookAt>());
    t.Method("SetQuestDialogCamera", Through<View, &V::SetQuestDialogCamera>());
    t.Method("SetEnableQuestGyro", Through<View, &V::SetEnableQuestGyro>());
    t.Method("AdjustCameraRot", Through<View, &V::AdjustCameraRot>());
    t.Method("StopAdjustRot", Through<View, &V::StopAdjustCameraRot>());
    t.Method("InitQteClipParam", Through<View, &V::InitQteClipParam>());
    t.Method("SetTimeScale", Through<View, &V::SetTimeScale>());
    t.Method("StopTimeScale", Through<View, &V::StopTimeScale>());
    t.Method("PlayCameraAnim", Through<View, &V::PlayCameraAnim>());
    t.Method("ResetCameraAnim", Through<View, &V::ResetCameraAnim>());
    t.Method("ResetCameraStatus", Through<View, &V::ResetCameraStatus>());
    t.Method("SetCameraDebugMode", &CameraManager::SetCameraDebugMode);
    t.Method("SetCameraUnderWaterEffectStatus", &CameraManager::SetCameraUnderWaterEffectStatus);

    t.Method("EnterPhotographMode", Through<View, &V::EnterPhotographMode>());
    t.Method("OutPhotographMode", Through<View, &V::OutPhotographMode>());
    t.Method("ResetPhotographCamera", Through<View, &V::ResetPhotographCamera>());
    t.Method("SwitchCameraView", Through<View, &V::SwitchCameraView>());
    t.Method("OnCapturePictureShow", Through<View, &V::OnCapturePictureShow>());
    t.Method("UpdatePhotographCameraFoucus", Through<View, &V::UpdatePhotographCameraDistance>());
    t.Method("UpdatePhotographCamerFOV", Through<View, &V::UpdatePhotographCameraFOV>());
    t.Method("UpdatePhotographCameraFreeOffset", Through<View, &V::UpdatePhotographCameraFreeOffset>());
    t.Method("GetPhotographCameraFreeOffset", &CameraManager::GetPhotographCameraFreeOffset);
    t.Method("OutNearMode", &CameraManager::OutNearMode);
    // This one sets a field of the view instead of calling a method, so it is a lambda and has to
    // test for a missing view itself.
    t.Method("EnableOutNearMode", [](CameraManager& cameras, bool enable) {
        if (cameras.cameraView) cameras.cameraView->isOutNearModeEnable = enable;
    });
    t.Method("StartCameraStickMove", Through<View, &V::StartCameraStickMove>());
    t.Method("HandleCameraStickMove", Through<View, &V::HandleCameraStickMove>());
    t.Method("EndCameraStickMove", Through<View, &V::EndCameraStickMove>());

    t.Method("StartSlgMode", &CameraManager::StartSlgMode);
    t.Method("EndSlgMode", &CameraManager::EndSlgMode);
    t.Method("ForceSetSlgCameraPos", &CameraManager::ForceSetSlgCameraPos);
    t.Method("GetSlgClickPositionInGround", &CameraManager::GetSlgClickPositionInGround);
}

}

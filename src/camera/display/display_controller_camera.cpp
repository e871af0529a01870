/*
 * Drives the display camera frame by frame and turns framing requests into eased or immediate
 * moves. Requests such as a zoom, a drag or a new offset go to `cameraTransfer`, and those that
 * need easing raise `haveChange`. LateUpdate then runs Ease until lights, shadows and camera have
 * arrived, which clears the flag again. `cameraMoveTimer` is the position on the easing curve and
 * is set anew by SetCameraChangeState. LateUpdate creates the camera transfer if it is still
 * missing, so requests that can come earlier check for it.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/display/display_camera_transfer.h"
#include "camera/display/display_controller.h"
#include "camera/display/display_light_transfer.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/frame_rate.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen
{

void DisplayController::LateUpdate()
{
    RefreshFace();
    HoldWorld(isOpen());
    if (!cameraTransfer) CreateCameraTransfer();
    cameraTransfer->sensitivityScale = sensitivityScale;
    cameraTransfer->needAddUpDelta = needAddUpDelta;
    cameraTransfer->ResetCameraViewResult();
    if ((haveChange || isAlwaysRefresh) && enableControl) Ease();
    if (!isOpen()) return;

    // Runs after Ease, so that the processor gets this frame's eased result, and before
    // PlaceShadowCentre, which reads the display camera's pose.
    Game::VirtualCameraProcessor::master().ProcessVirtualCamera(cameraTransfer.Get());
    PlaceShadowCentre();
}

void DisplayController::ReturnVirtualCameras()
{
    if (cameraTransfer) cameraTransfer->PopVirtualCamera();
    auto& processor = Game::VirtualCameraProcessor::master();
    if (!AppFacade::cameraManager || !processor.Serves(cameraTransfer.Get())) return;
    const Ref<Game::CameraView> world = AppFacade::cameraManager->GetCameraView();
    processor.OwnCameraView(world.Get());
    if (world && !world->inFixCameraMode) processor.ForceProcess();  // the view may have had its turn in this frame
}

void DisplayController::Ease()
{
    bool moving = lightTransfer && lightTransfer->Update(isOpen());
    // `minSimulateStep` works as an upper limit: with 0.03, a frame of 0.5 s counts as 0.03 and
    // cannot make the camera leap. If the curve then gives 5, `share` is 0.15 of the way that
    // remains.
    const float step = std::min(Time::unscaledDeltaTime, minSimulateStep);
    cameraMoveTimer += step;
    const float share = Mathx::Clamp01(cameraLerpCurve.Evaluate(cameraMoveTimer) * step);
    // `|=` evaluates its right side even when `moving` is already true, so lights, shadows and
    // camera advance in the same frame. An `||` chain would hold the later ones back.
    moving |= isOpen() && EaseShadows(GetCurCamIndex(), share);
    if (!freeCamera) moving |= cameraTransfer->UpdateCameraPosition(share);
    if (moving) return;
    SetCameraChangeState(false, 0);
    // In an eased change the weapons wait for this point, so they switch once the new framing is
    // reached.
    RefreshWeaponState();
}

void DisplayController::SetCameraChangeState(bool change, float initCameraTime)
{
    cameraMoveTimer = initCameraTime;
    haveChange = change;
    if (change && enableControl && isOpen())  // else nobody sees it, and nothing would lower it again
        FrameRate::Ask(this, movingCameraFps);
    else
        FrameRate::Withdraw(this);
}

// Callers must have checked `cameraTransfer`, which is used here without a test.
void DisplayController::StartFramingChange()
{
    cameraTransfer->SetResetCameraDragY(true);
    SetCameraChangeState(true, 0);
}

void DisplayController::ReInitCameAndLight(int physiqueID)
{
    // Stores the new id and compares the old one in a single step, so a repeated id returns before
    // lights and camera are reset.
    if (std::exchange(curPhysiqueID, physiqueID) == physiqueID) return;
    if (lightTransfer) {
        lightTransfer->SetPhysicID(physiqueID, false);
        if (enableControl) lightTransfer->SetLightImediate("1", isOpen());
    }
    if (cameraTransfer) {
        cameraTransfer->SetResetCameraDragY(true);
        cameraTransfer->ReIntCameraData(physiqueID);
        cameraTransfer->SetClosestCameraName("Face");
        cameraTransfer->SetFarCameraType(static_cast<int>(FAR_CAMERA_TYPE::NONE));
    }
    SetCameraChangeState(true, 0);
}

void DisplayController::ResetPlayerModel(int index, bool changeImmediate, bool isTriggerRotation)
{
    if (!cameraTransfer) return;
    cameraTransfer->SetResetCameraDragY(true);
    cameraTransfer->SetCameraIndex(index, changeImmediate, isTriggerRotation);
    OnCamIndexChange(GetCurCamIndex());
    UpdateAAState();
    UpdateDOFState();
    // An immediate change settles shadows and weapons here, because no Ease follows to do it. The
    // animator state below is refreshed at once either way.
    if (changeImmediate) {
        if (isOpen()) JumpShadows(GetCurCamIndex());
        RefreshWeaponState();
    } else {
        SetCameraChangeState(true, 0);
    }
    RefreshAnimatorState();
}

void DisplayController::ScaleCamera(float delta)
{
    if (!cameraTransfer || !isOpen()) return;
    const int before = GetCurCamIndex();
    cameraTransfer->ScaleCamera(delta);
    // Easing starts here only if the zoom crossed into another framing.
    if (GetCurCamIndex() != before) {
        SetCameraChangeState(true, 0);
        OnCamIndexChange(GetCurCamIndex());
    }
    UpdateAAState();
    UpdateDOFState();
    RefreshAnimatorState();
}

void DisplayController::OnMouseDrag(Vector2 delta)
{
    if (!cameraTransfer || !isOpen()) return;
    cameraTransfer->SetResetCameraDragY(false);
    // The larger axis wins, and equal deltas, zero included, do nothing. With `rotateSensitivityH`
    // 0.5, a drag of (10, 3) turns the avatar by 0.5 * -10 * 2 = -10.
    if (std::abs(delta.x) > std::abs(delta.y)) {
        avatarTransform->RotateAround(cameraTransfer->GetCurRotateCenter(), Vector3::Up, rotateSensitivityH * -delta.x * 2);
        cameraTransfer->SetBeginRotate(false);
    } else if (std::abs(delta.x) < std::abs(delta.y) && cameraTransfer->DragCameraY(-delta.y)) {
        SetCameraChangeState(true, 1);  // late on the curve, to keep up with the finger
    }
}

void DisplayController::SetCurClosestCameraOffset(std::string_view name)
{
    if (cameraTransfer && cameraTransfer->SetClosestCameraName(name)) StartFramingChange();
}

void DisplayController::SetCurFarCameraOffset(int id)
{
    if (cameraTransfer && cameraTransfer->SetFarCameraType(id)) StartFramingChange();
}

void DisplayController::SetCameraYOffset(float offset)
{
    if (!cameraTransfer) return;
    cameraTransfer->SetCameraYOffset(offset);
    SetCameraChangeState(true, 0);
}

void DisplayController::SetCameraPositionOffset(Vector3 offset)
{
    if (!cameraTransfer) return;
    cameraTransfer->SetCameraPositionOffset(offset);
    SetCameraChangeState(true, 0);
}

void DisplayController::SetTargetPosAndFOV(float distanceX, float fov)
{
    if (cameraTransfer) cameraTransfer->SetTargetPosAndFOV(distanceX, fov);
}

void DisplayController::ResetCameraTransferTranLocalPosition()
{
    if (cameraTransfer) cameraTransfer->ResetCameraSettingTranLocalPosition();
}

int DisplayController::GetCurCamIndex() const
{
    // Without a transfer the answer is framing 0, which callers treat as a close view: weapons
    // hidden and the character idle.
    return cameraTransfer ? cameraTransfer->curCamIndex() : 0;
}

}

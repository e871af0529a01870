/*
 * Moves the world camera directly, keeps track of who wants player mode, and passes virtual
 * cameras to their processor. The world camera is fetched anew for each call and may be absent, in
 * which case reads give zero and writes do nothing. Player mode is settled among several askers,
 * and the result is copied to the shader view after each change. The function at the end binds
 * these operations to names, some of them straight to the processor.
 */
#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "camera/virtual/camera_input_module.h"
#include "camera/virtual/input_solver_camera.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "script/lua_state.h"

namespace Draxen::Manager
{

// ---- The world camera itself

Vector3 CameraManager::GetMainCameraLocalPosition() const
{
    const Ref<Camera> camera = worldCamera();
    return camera ? camera->transform().localPosition() : Vector3::Zero;
}

void CameraManager::SetMainCameraLocalPosition(Vector3 position)
{
    if (const Ref<Camera> camera = worldCamera()) camera->transform().SetLocalPosition(position);
}

// Afterwards the local position lies within -1 to 1 on x and z and -1 to 0.2 on y: a move that
// would bring y to 0.3 ends at 0.2.
void CameraManager::MoveMainCamera(Vector3 translate)
{
    const Ref<Camera> camera = worldCamera();
    if (!camera) return;
    constexpr Vector3 Lowest{-1, -1, -1}, Highest{1, 0.2f, 1};
    Transform& node = camera->transform();
    node.Translate(translate);
    // The whole position is clamped, not just the move. A camera that SetMainCameraLocalPosition
    // put outside the box is pulled back by the next move, even a zero one.
    node.SetLocalPosition(Vector3::Min(Vector3::Max(node.localPosition(), Lowest), Highest));
}

// Switches off the object of the camera view, not the one that worldCamera gives.
void CameraManager::DisableMainCamera()
{
    if (cameraView) cameraView->gameObject().SetActive(false);
}

// All callers in one Lua state count as a single asker, so a second call replaces the first
// instead of adding to it.
void CameraManager::SetPlayerMode(bool val)
{
    const Ref<Referable> scripts = LuaState::current();
    playerMode.Withdraw(scripts);  // their latest word comes last
    AskForPlayerMode(scripts, val);
}

void CameraManager::AskForPlayerMode(const Ref<Referable>& asker, bool on)
{
    playerMode.Ask(asker, on);
    // The shader view holds a copy, so each change to the askers has to be followed by this line,
    // or shading keeps the old mode.
    Game::ShaderView::isInPlayer = playerMode.value();
}

// Does not simply switch the mode off: the remaining askers decide the new value.
void CameraManager::WithdrawPlayerMode(const Ref<Referable>& asker)
{
    playerMode.Withdraw(asker);
    Game::ShaderView::isInPlayer = playerMode.value();
}

// ---- Virtual cameras

int CameraManager::PushVirtualCamera(Game::IVirtualCamera* vcam, float blendTime, Orbit mode, Easing easing)
{
    // -1 means that nothing was pushed, because the camera was null or there is no view.
    return vcam && cameraView ? vcProcessor().PushVirtualCamera(vcam, blendTime, mode, easing) : -1;
}

// Unlike pushing, popping does not need a view, so a camera can still be taken off after the view
// has gone.
void CameraManager::PopVirtualCamera(Game::IVirtualCamera* vcam, float blendTime, Orbit mode, Easing easing)
{
    vcProcessor().PopVirtualCamera(vcam, blendTime, mode, easing);
}

void CameraManager::PopVirtualCamera(int id, float blendTime)
{
    vcProcessor().PopVirtualCamera(id, blendTime);
}

// The first two components of sensity belong to dragging and the last two to the gyro: (0.2, 0, 0,
// 0) enables dragging only. A negative value enables its input as well, since only zero counts as
// off. Each call binds a new input module.
void CameraManager::VirtualCameraBindInput(Game::InputSolverCamera* vc, Vector4 sensity, float zoom)
{
    if (!vc) return;
    const auto input = Make<Game::CameraInputModule>();
    input->ControlSensity(sensity, zoom);
    input->enableDrag = sensity.x != 0 || sensity.y != 0;
    input->enableGyro = sensity.z != 0 || sensity.w != 0;
    vc->BindInput(input.Get());
}

// Turns the view to face where the current virtual camera faces, within the range the view allows,
// and keeps the view's distance.
void CameraManager::CopyVCRotation2CV()
{
    if (!cameraView) return;
    // Rebuilding the rotation from the forward direction alone drops any roll of the virtual
    // camera.
    const Quaternion shown = Quaternion::LookRotation(vcProcessor().GetCurrentCameraState().forward());
    cameraView->SetCameraPositionImmediately(cameraView->WithinMovableWorld(shown).EulerAngles(),
                                             cameraView->GetCurrentDistance());
}

void CameraManager::DescribeVirtualOperations(TypeBuilder<CameraManager>& t)
{
    t.Method("GetMainCameraLocalPosition", &CameraManager::GetMainCameraLocalPosition);
    t.Method("SetMainCameraLocalPosition", &CameraManager::SetMainCameraLocalPosition);
    t.Method("MoveMainCamera", &CameraManager::MoveMainCamera);
    // Written in place because it touches only the world camera and needs nothing from the
    // manager.
    t.Method("SetMainCameraFarClipPlane", [](CameraManager&, float farClipPlane) {
        if (const Ref<Camera> camera = worldCamera()) camera->farClip = farClipPlane;
    });
    t.Method("DisableMainCamera", &CameraManager::DisableMainCamera);
    t.Method("SetPlayerMode", &CameraManager::SetPlayerMode);

    using P = Game::VirtualCameraProcessor;
    constexpr auto Processor = &CameraManager::vcProcessor;
    t.Method("PushVirtualCamera", &CameraManager::PushVirtualCamera);
    t.Method("PopVirtualCamera", Overload<void(Game::IVirtualCamera*, float, Orbit, Easing)>(&CameraManager::PopVirtualCamera));
    t.Method("PopVirtualCamera", Overload<void(int, float)>(&CameraManager::PopVirtualCamera));
    t.Method("ForceProcessVirtualCamera", Through<Processor, &P::ForceProcess>());
    t.Method("ImproveImportanceOfCamera", Through<Processor, &P::ImproveImportanceOfVirtualCamera>());
    t.Method("ResetImportanceOfCamera", Through<Processor, &P::ResetImportanceOfVirtualCamera>());
    t.Method("CopyVCRotation2CV", &CameraManager::CopyVCRotation2CV);
}

}

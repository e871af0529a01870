#include "camera/virtual/override_camera.h"

#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void OverridableCamera::RecordCameraViewResult(const Camera* targetCamera, const Transform* t)
{
    if (!targetCamera || !t) return;
    stateBeforeProcessVcam_ = {t->position(), t->rotation(), targetCamera->fieldOfView, CameraState::All, 1};
    cameraLens_ = {targetCamera->fieldOfView, targetCamera->aspect(), targetCamera->nearClip, targetCamera->farClip};
}

void OverridableCamera::ResetCameraViewResult()
{
    if (std::exchange(showsOther, false)) Show(stateBeforeProcessVcam_);
}

void OverridableCamera::SetProcessVCamState()
{
    Show(processVcam);
    showsOther = true;
}

void OverridableCamera::PushVirtualCamera(const CameraState& state)
{
    processByVCam = true;
    processVcam = state;
    SetProcessVCamState();
}

void OverridableCamera::PopVirtualCamera()
{
    ResetCameraViewResult();
    processByVCam = false;
}

void OverridableCamera::Show(const CameraState& state)
{
    Transform* const node = PoseNode();
    if (!node) return;
    if (state.controlPosition()) node->SetPosition(state.position);
    if (state.controlRotation()) node->SetRotation(state.rotation);
    if (state.controlFov()) ShowFov(state.fov);
}

}

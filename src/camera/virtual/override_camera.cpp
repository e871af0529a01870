/*
 * Lets a pushed pose replace the own pose of a node and its lens, and puts the own one back later.
 * `showsOther` tells where the own pose is: in `stateBeforeProcessVcam_` while it is set,
 * otherwise in the scene itself.
 */
#include "camera/virtual/override_camera.h"

#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

CameraState OverridableCamera::stateBeforeProcessVcam() const
{
    if (showsOther || !PoseNode() || !PoseCamera()) return stateBeforeProcessVcam_;
    return {PoseNode()->position(), PoseNode()->rotation(), PoseCamera()->fieldOfView, CameraState::All, 1};
}

CameraLens OverridableCamera::cameraLens() const
{
    const Camera* const camera = PoseCamera();
    if (!camera) return CameraLens::zero;
    return {stateBeforeProcessVcam().fov, camera->aspect(), camera->nearClip, camera->farClip};
}

void OverridableCamera::ResetCameraViewResult()
{
    // Restoring happens once for each override; doing it again would undo what the own camera has
    // moved since.
    if (std::exchange(showsOther, false)) Show(stateBeforeProcessVcam_);
}

void OverridableCamera::SetProcessVCamState()
{
    // The own pose must be saved before the flag is set, since the getter then returns the saved
    // copy instead of reading the scene.
    stateBeforeProcessVcam_ = stateBeforeProcessVcam();
    showsOther = true;
    Show(processVcam);
}

void OverridableCamera::PushVirtualCamera(const CameraState& state)
{
    ResetCameraViewResult();  // an earlier pass of this frame may have shown more than this pose controls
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
    // Components that the state does not control keep the own pose's values.
    if (state.controlPosition()) node->SetPosition(state.position);
    if (state.controlRotation()) node->SetRotation(state.rotation);
    if (state.controlFov()) ShowFov(state.fov);
}

void OverridableCamera::ShowFov(float fov)
{
    if (Camera* const camera = PoseCamera()) camera->fieldOfView = fov;
}

}

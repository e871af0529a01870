#pragma once

#include "camera/virtual/camera_state.h"

namespace Draxen::Game
{

/// A view that virtual cameras can override. It must also be an `Object` or a `Shared`.
class IOverrideCamera
{
public:
    virtual ~IOverrideCamera() = default;

    virtual CameraState stateBeforeProcessVcam() const = 0;  // its own pose of this frame
    virtual CameraState shownState() const = 0;              // that of the picture: its own, or the last one pushed
    virtual CameraLens cameraLens() const = 0;

    // Each pass of the processor ends with one of these.
    virtual void PopVirtualCamera() = 0;                           // show your own pose
    virtual void PushVirtualCamera(const CameraState& state) = 0;  // show this one
};

/// The usual way to be overridden. A frame restores the own pose, moves it, and then lets the processor run.
class OverridableCamera : public IOverrideCamera
{
public:
    bool processByVCam = false;  // the camera shows a virtual camera's pose

    CameraState stateBeforeProcessVcam() const override;
    CameraState shownState() const override { return processByVCam ? processVcam : stateBeforeProcessVcam(); }
    CameraLens cameraLens() const override;
    void PopVirtualCamera() override;
    void PushVirtualCamera(const CameraState& state) override;

    void ResetCameraViewResult();  // its own pose shows again, until the next pass
    void SetProcessVCamState();

protected:
    virtual Transform* PoseNode() const = 0;  // what carries the pose; null when it is gone
    virtual Camera* PoseCamera() const = 0;   // likewise, the lens
    void ShowFov(float fov);

    CameraState processVcam;  // pushed last

    bool showsOther = false;  // the node carries a virtual camera's pose, and this is the own one
    CameraState stateBeforeProcessVcam_;

private:
    void Show(const CameraState& state);
};

}

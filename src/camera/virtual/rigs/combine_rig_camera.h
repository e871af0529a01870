#pragma once

#include "camera/virtual/blend_state.h"
#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// The bridge to the camera rigs. It owns their brain, and offers the brain's pose to the processor as a stacked camera
/// would, blended in and out. Its weight is 0 while no rig camera is live.
class CombineRigCamera : public IVirtualCamera
{
public:
    CombineRigCamera();
    ~CombineRigCamera() override;

    void Active() override;  // may be called again: it listens once, to the present input manager
    void Disactive() override;
    void Tick() override;
    int GetPriority() const { return priority; }

    void RefreshRigTarget(const Camera* camera);  // the rigs frame their shots for its lens
    void StoreRigVCam(GameObject* vcam);
    void RefreshRigBlendTime(float time);

    float GetInputAxis(std::string_view axisName);
    void OnDrag(Vector2 delta);
    void OnZoom(float delta);
    void ClearInput() { dragDelta = Vector2::Zero, zoomDelta = 0; }

private:
    void NewBrain();
    void PushFromRigBrain(const RigCameraState& rig);
    void PopFromRigBrain();

    Ref<RigBrain> rigBrain;
    int priority = 0;
    bool isContrilCamera = false;  // a rig camera is live
    BlendState blendState;

    Vector2 dragDelta;  // in sizes of the canvas
    float zoomDelta = 0;
    bool useInput = false;  // a rig has read the input
};

}

#pragma once

#include "camera/virtual/blend_state.h"
#include "camera/virtual/override_camera.h"
#include "camera/virtual/virtual_camera.h"
#include "host/object/event.h"

#include <vector>

namespace Draxen::Game
{

/// How often the stack ticks a camera. One that isn't ticked goes on offering its last pose.
enum class CameraUpdateMode : int { Never, Once, Usual };

/// A place on the stack. It keeps its id when it is freed and used again.
struct OverrideStackFrame {
    int id = 0;
    int priority = 0;
    double stamp = 0;  // unscaled time of the push
    CameraUpdateMode updateMode = CameraUpdateMode::Usual;
    Held<IVirtualCamera> camera;

    bool isValid() const { return static_cast<bool>(camera); }
    std::string name() const;  // for diagnostics
};

/// The stack of virtual cameras. Each frame it ticks them, takes the pose of the highest priority (among equals that of the
/// latest push), blends, and hands the result to the view. A tick may push, pop and clear.
class VirtualCameraProcessor : public Shared
{
public:
    using Orbit = BlendState::Orbit;
    using Easing = Utility::Easing;
    static constexpr float defaultFov = 45;

    static VirtualCameraProcessor& master();  // the game's, for the whole process

    Held<CombineRigCamera> rigCamera;
    Event<const CameraState&, const CameraState&> postProcessingVCam;  // the poses of this pass and of the one before

    VirtualCameraProcessor();
    ~VirtualCameraProcessor() override;

    void CombineRig();  // creates the bridge once, and lets it hear the present input manager

    // ---- The frame
    void OwnCameraView(IOverrideCamera* overrideCam);
    bool Serves(const IOverrideCamera* view) const { return overrideCamera && view == lastOwner; }
    void ProcessVirtualCamera(IOverrideCamera* cameraView);
    void ForceProcess();
    void SetFront(int id);  // shows the projection of this frame's camera; 0 for the view's own
    void RenewProjection() { SetFront(std::exchange(front, -1)); }
    bool isProcessing() const { return isProcessing_ && overrideCamera; }  // the last pass produced a pose for the view

    // ---- The stack. Unknown cameras and ids are ignored.
    /// Returns the frame's id, which is never -1.
    int PushVirtualCamera(IVirtualCamera* vcam, float blendTime, Orbit orbit = Orbit::Linear, Easing easing = Easing::Linear);
    void PopVirtualCamera(const IVirtualCamera* vcam, float blendTime, Orbit orbit = Orbit::Linear,
                          Easing easing = Easing::Linear);
    void PopVirtualCamera(int id, float blendTime, Orbit orbit = Orbit::Linear, Easing easing = Easing::Linear);
    void ClearStack();  // a running blend goes on
    void ImproveImportanceOfVirtualCamera(int id, int upvalue);
    void ResetImportanceOfVirtualCamera(int id);
    void CameraUpdateMode(int id, int mode);
    bool Contains(const IVirtualCamera* vCam) const;
    const std::vector<OverrideStackFrame>& frames() const { return overrideList; }

    // ---- What cameras ask
    void BindVirtualCameraEvent(IVirtualCamera* vcam);
    CameraState GetCurrentCameraState() const;
    CameraState GetCertainCameraState() const;
    CameraLens GetCertainCameraLens() const;

private:
    struct Choice {
        CameraState state;
        int priority = 0;
        double stamp = 0;
        int id = 0;
    };

    int PushVirtualCameraToList(const Held<IVirtualCamera>& vcam);
    void Pop(OverrideStackFrame* frame, float blendTime, Orbit orbit, Easing easing);
    OverrideStackFrame* FindFrame(int id);
    CameraState ShownState() const;
    int TakeRigPose();
    bool ProcessVCamList(int priority);
    bool ProcessFrame(size_t place, Choice& best);

    Ref<IOverrideCamera> overrideCamera;
    IOverrideCamera* lastOwner = nullptr;  // the same, only to compare with
    std::vector<OverrideStackFrame> overrideList;
    int lastFrameId = 0;
    int front = 0;  // whose projection shows
    CameraState processCameraState, lastCameraState;
    bool isProcessing_ = false;
    bool isInPass = false;
    BlendState blendState;
};

}

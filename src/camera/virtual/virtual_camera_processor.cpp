/*
 * Chooses one pose per pass out of the rig bridge and a stack of cameras, and hands it to the
 * view. The bridge is ticked first and sets the priority to reach; then the stacked cameras are
 * ticked and compared, and the winner is blended. Pushes and pops start a blend from the pose now
 * shown, which the following passes carry on. Since ticks may change the stack, the code goes by
 * index and id instead of keeping references, and isInPass blocks nested passes.
 */
#include "camera/virtual/virtual_camera_processor.h"

#include "camera/virtual/rigs/combine_rig_camera.h"
#include "host/object/finally.h"
#include "host/scene/time.h"

#include <algorithm>

namespace Draxen::Game
{

std::string OverrideStackFrame::name() const
{
    if (!camera) return {};
    return camera->name.empty() ? std::string(camera->Class()->name) : camera->name;
}

VirtualCameraProcessor& VirtualCameraProcessor::master()
{
    static const auto* const instance = new Held(Make<VirtualCameraProcessor>());  // never ends: no camera runs at exit
    return **instance;
}

VirtualCameraProcessor::VirtualCameraProcessor() = default;
VirtualCameraProcessor::~VirtualCameraProcessor() = default;

void VirtualCameraProcessor::CombineRig()
{
    if (!rigCamera) rigCamera = Make<CombineRigCamera>();
    // Bound before it is activated, so the rigs' first push already finds a pose to blend from.
    BindVirtualCameraEvent(rigCamera.Get());
    rigCamera->Active();
}

// This is a full pass: it ticks the bridge and the cameras and updates the blend once more.
void VirtualCameraProcessor::ForceProcess()
{
    if (overrideCamera) ProcessVirtualCamera(overrideCamera.Get());
}

// Setting a reference to an interface takes a dynamic cast, and the same view comes every frame.
void VirtualCameraProcessor::OwnCameraView(IOverrideCamera* overrideCam)
{
    if (Serves(overrideCam)) return;
    // The plain pointer is only compared, and Serves also asks for a live reference, so an old
    // address alone doesn't match.
    overrideCamera = lastOwner = overrideCam;
}

void VirtualCameraProcessor::ProcessVirtualCamera(IOverrideCamera* cameraView)
{
    if (isInPass) return;  // a tick has forced a pass, which would tick it again without end
    OwnCameraView(cameraView);
    if (rigCamera) rigCamera->Tick();  // before the pass, as rigs blend in and out from what is shown

    isInPass = true;
    // Clears the flag on each way out, the early returns included.
    const Finally ended([this] { isInPass = false; });
    isProcessing_ = false;
    const int rigPriority = TakeRigPose();
    // The result isn't simply assigned, as false would wipe out the true that TakeRigPose may have
    // set.
    if (ProcessVCamList(rigPriority)) isProcessing_ = true;
    // The ticks may have cost the view its reference, so cameraView isn't touched before this
    // check.
    if (!overrideCamera) return;
    if (!isProcessing_) return cameraView->PopVirtualCamera();

    cameraView->PushVirtualCamera(processCameraState);
    postProcessingVCam.Raise(processCameraState, lastCameraState);
    // Comes after the event, whose listeners need the older pose. A pass without a pose leaves it
    // alone.
    lastCameraState = processCameraState;
}

/// Takes the bridge's pose when it offers one. Returns the priority that a stacked camera must reach.
int VirtualCameraProcessor::TakeRigPose()
{
    if (!rigCamera) return 0;
    const CameraState state = rigCamera->GetCameraState();
    if (state.weight <= 0) return 0;
    isProcessing_ = true;
    // Stored before the stack runs, so that a ticking camera that asks for the current pose gets
    // the rig's.
    processCameraState = state;
    return rigCamera->GetPriority();
}

bool VirtualCameraProcessor::ProcessVCamList(int priority)
{
    // The stamp starts at 0, so a later stamp wins a tie with the rig: against rig priority 5 a
    // frame of 5 wins and one of 4 loses.
    Choice best{.priority = priority};
    bool any = false;
    // The size is read again on each round, as a tick may push or clear.
    for (size_t place = 0; place < overrideList.size(); ++place) any |= ProcessFrame(place, best);
    if (best.state.weight > 0) processCameraState = best.state;
    SetFront(best.id);

    blendState.Update();
    if (!any && !blendState.isBlending()) return false;
    const bool hasGoal = any || isProcessing_;  // a live rig offers one too
    // With no camera left and a blend still running, the goal is the view's own pose, which is how
    // the last pop fades out.
    processCameraState = blendState.ProcessBlend(hasGoal ? processCameraState : GetCertainCameraState());
    return true;
}

/// Returns whether the frame takes part, even if it loses.
bool VirtualCameraProcessor::ProcessFrame(size_t place, Choice& best)
{
    using enum Game::CameraUpdateMode;
    // This copy keeps the camera alive if its own tick pops it.
    const Held<IVirtualCamera> camera = overrideList[place].camera;
    if (!camera) return false;
    const auto mode = overrideList[place].updateMode;
    // Changed before the tick, so that a mode set during the tick isn't overwritten.
    if (mode == Once) overrideList[place].updateMode = Never;
    if (mode == Once || mode == Usual) camera->Tick();
    if (place >= overrideList.size() || overrideList[place].camera != camera) return false;  // its tick has popped it

    // Taken only after the tick, as a push in it can move the whole vector.
    const OverrideStackFrame& frame = overrideList[place];
    const CameraState state = camera->GetCameraState();
    // Written this way round it also turns away a weight that isn't a number.
    if (!(state.weight > 0)) return false;
    // Of two frames of priority 0 with stamps 10 and 12, the second wins; with equal stamps the
    // earlier place stays.
    if (best.priority < frame.priority || (best.priority == frame.priority && best.stamp < frame.stamp))
        best = {state, frame.priority, frame.stamp, frame.id};
    return true;
}

/// Whoever comes to the front is seen in its own projection.
void VirtualCameraProcessor::SetFront(int id)
{
    // Does nothing while the same frame stays in front, so the projection is set on changes only.
    if (std::exchange(front, id) == id) return;
    const OverrideStackFrame* const frame = FindFrame(id);
    if (frame && frame->camera)
        frame->camera->ShowProjection();
    else
        CameraProjection::ShowViewsOwn();
}

int VirtualCameraProcessor::PushVirtualCamera(IVirtualCamera* vcam, float blendTime, Orbit orbit, Easing easing)
{
    // Recorded before the camera becomes active, so the blend starts from what was visible until
    // now. The camera must not be null.
    blendState.RecordCamera(ShownState());
    blendState.BlendIn(blendTime);
    blendState.ChangeBlendBehavior(orbit, easing);
    return PushVirtualCameraToList(vcam);
}

int VirtualCameraProcessor::PushVirtualCameraToList(const Held<IVirtualCamera>& vcam)
{
    BindVirtualCameraEvent(vcam.Get());
    vcam->Active();
    // Searched after Active, which may itself push or pop.
    const auto free = std::ranges::find(overrideList, false, &OverrideStackFrame::isValid);
    OverrideStackFrame& frame =
        free != overrideList.end() ? *free : overrideList.emplace_back(OverrideStackFrame{.id = ++lastFrameId});
    // A reused place keeps its id but goes back to priority 0 and ticking in every pass.
    frame = {.id = frame.id, .stamp = Time::unscaledTime, .camera = vcam};
    front = frame.id;  // until the next pass knows better
    // With front already set to this id, SetFront would return at once; renewing sets it to -1
    // first.
    RenewProjection();
    return frame.id;
}

void VirtualCameraProcessor::PopVirtualCamera(const IVirtualCamera* vcam, float blendTime, Orbit orbit, Easing easing)
{
    for (OverrideStackFrame& frame : overrideList) {
        // Frees the first place that holds the camera; if it was pushed twice, the other remains.
        if (frame.camera == vcam) return Pop(&frame, blendTime, orbit, easing);
    }
}

void VirtualCameraProcessor::PopVirtualCamera(int id, float blendTime, Orbit orbit, Easing easing)
{
    Pop(FindFrame(id), blendTime, orbit, easing);
}

void VirtualCameraProcessor::Pop(OverrideStackFrame* frame, float blendTime, Orbit orbit, Easing easing)
{
    if (!frame || !frame->isValid()) return;
    // The place is emptied before Disactive runs, so the camera already counts as gone there,
    // while the returned reference keeps it alive for the call.
    std::exchange(frame->camera, nullptr)->Disactive();
    if (frame->id == front) SetFront(0);  // at once, as no pass may follow
    if (blendTime > 0) blendState.RecordCamera(ShownState());
    blendState.BlendOut(blendTime);
    blendState.ChangeBlendBehavior(orbit, easing);
}

void VirtualCameraProcessor::ClearStack()
{
    SetFront(0);  // at once, as no pass may follow
    // The list is swapped out first, so a Disactive that changes the stack works on the new, empty
    // one. Ids go on counting, so an old id finds no later frame.
    for (const OverrideStackFrame& frame : std::exchange(overrideList, {})) {
        if (frame.camera) frame.camera->Disactive();
    }
}

OverrideStackFrame* VirtualCameraProcessor::FindFrame(int id)
{
    const auto found = std::ranges::find(overrideList, id, &OverrideStackFrame::id);
    return found != overrideList.end() ? &*found : nullptr;
}

void VirtualCameraProcessor::ImproveImportanceOfVirtualCamera(int id, int upvalue)
{
    // Added as double, because an int sum could overflow. Calls add up: raising by 5 twice gives
    // 10.
    if (OverrideStackFrame* const frame = FindFrame(id)) frame->priority = Mathx::ToInt(double(frame->priority) + upvalue);
}

void VirtualCameraProcessor::ResetImportanceOfVirtualCamera(int id)
{
    if (OverrideStackFrame* const frame = FindFrame(id)) frame->priority = 0;
}

void VirtualCameraProcessor::CameraUpdateMode(int id, int mode)
{
    // A number outside the enum is neither Once nor Usual, so the camera is no longer ticked and
    // offers its last pose.
    if (OverrideStackFrame* const frame = FindFrame(id)) frame->updateMode = static_cast<Game::CameraUpdateMode>(mode);
}

bool VirtualCameraProcessor::Contains(const IVirtualCamera* vCam) const
{
    return vCam && std::ranges::any_of(overrideList, [&](const OverrideStackFrame& frame) { return frame.camera == vCam; });
}

// The callbacks ask the view at each call, so a camera bound before there is a view gets default
// values first and real ones later.
void VirtualCameraProcessor::BindVirtualCameraEvent(IVirtualCamera* vcam)
{
    if (!vcam) return;
    vcam->syncCertainState = Call(this, &VirtualCameraProcessor::GetCertainCameraState);
    vcam->syncCurrentState = Call(this, &VirtualCameraProcessor::GetCurrentCameraState);
    vcam->syncCertainLens = Call(this, &VirtualCameraProcessor::GetCertainCameraLens);
}

CameraState VirtualCameraProcessor::GetCurrentCameraState() const
{
    if (!isInPass) return ShownState();  // a camera that ticks gets what this pass has so far
    // The winner is stored only after all frames have ticked, so a ticking camera sees the rig's
    // pose or the view's own, not that of another stacked camera.
    return isProcessing() ? processCameraState : GetCertainCameraState();
}

CameraState VirtualCameraProcessor::ShownState() const
{
    return overrideCamera ? overrideCamera->shownState() : CameraState();
}

CameraState VirtualCameraProcessor::GetCertainCameraState() const
{
    return overrideCamera ? overrideCamera->stateBeforeProcessVcam() : CameraState();
}

CameraLens VirtualCameraProcessor::GetCertainCameraLens() const
{
    return overrideCamera ? overrideCamera->cameraLens() : CameraLens::zero;
}

}

/*
 * Connects a rig brain to the camera stack. Tick updates the brain by hand, and the brain reports
 * through the push and pop callbacks, which set the pose, its priority and the start of a blend.
 * Tick then blends that pose, or blends back to the view's own, or sets the weight to 0 so that
 * the processor passes it over. Drags and zooms arrive as events between ticks and wait in two
 * fields until a rig reads them through the axis callback.
 */
#include "camera/virtual/rigs/combine_rig_camera.h"

#include "app/app_facade.h"
#include "host/animation/rigs/rig_axis.h"
#include "host/animation/rigs/rig_brain.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Game
{

CombineRigCamera::CombineRigCamera() : IVirtualCamera(CameraState{})
{
    name = "RigBrain";
}

CombineRigCamera::~CombineRigCamera()
{
    // The holder outlives scene loads, so it has to be destroyed here. As the root it takes the
    // brain and the stored rig cameras with it.
    if (rigBrain) DestroyLater(&rigBrain->transform().root()->gameObject());
}

void CombineRigCamera::NewBrain()
{
    blendState = {};
    const Ref<GameObject> holder = GameObject::Create("RigCameras");
    Scenes::KeepAcrossLoads(holder.Get());
    const Ref<GameObject> brain = GameObject::Create(name);
    brain->transform().SetParent(&holder->transform());

    rigBrain = brain->AddComponent<RigBrain>();
    rigBrain->outputCamera = brain->AddComponent<Camera>();
    // This camera only carries the lens that RefreshRigTarget fills in, so it stays disabled.
    rigBrain->outputCamera->SetEnabled(false);
    rigBrain->updatesItself = false;
    rigBrain->onPush = Call(this, &CombineRigCamera::PushFromRigBrain);
    rigBrain->onPop = Call(this, &CombineRigCamera::PopFromRigBrain);
    // The hook is static and shared by all axes, so the bridge that made a brain last answers
    // them.
    RigAxis::getInput = Call(this, &CombineRigCamera::GetInputAxis);
}

void CombineRigCamera::Active()
{
    if (!rigBrain) NewBrain();
    Disactive();
    if (!AppFacade::inputManager) return;
    AppFacade::inputManager->eventInGameCameraDrag.Add(this, &CombineRigCamera::OnDrag);
    AppFacade::inputManager->eventInGameAvaterDrag.Add(this, &CombineRigCamera::OnDrag);
    AppFacade::inputManager->eventInGameCameraZoom.Add(this, &CombineRigCamera::OnZoom);
}

void CombineRigCamera::Disactive()
{
    if (!AppFacade::inputManager) return;
    AppFacade::inputManager->eventInGameCameraDrag.Remove(this);
    AppFacade::inputManager->eventInGameAvaterDrag.Remove(this);
    AppFacade::inputManager->eventInGameCameraZoom.Remove(this);
}

void CombineRigCamera::Tick()
{
    // Input is dropped one tick after it was read, not on reading, so that several axes can read
    // the same drag within one update. A drag that no rig has read yet stays.
    if (useInput) ClearInput();
    if (rigBrain)
        rigBrain->ManualUpdate();
    else
        isContrilCamera = false;

    blendState.Update();
    if (isContrilCamera)
        pose = blendState.ProcessBlend(pose);
    else if (blendState.isBlending())
        pose = blendState.ProcessBlend(syncCertainState());
    else
        pose.weight = 0;
}

void CombineRigCamera::PushFromRigBrain(const RigCameraState& rig)
{
    // Only the first push after a pause starts a blend; the later ones just renew the pose.
    if (!isContrilCamera && syncCurrentState) {
        blendState.RecordCamera(syncCurrentState());
        blendState.BlendIn(rigBrain->defaultBlendTime);
    }
    isContrilCamera = true;
    pose.SetPose(rig.position(), rig.orientation(), rig.fieldOfView);
    pose.control = CameraState::All;
    // Stacked cameras must reach this number: at quality 1 a frame of priority 0 loses, while at
    // quality 0 it ties and wins by its time stamp.
    priority = Mathx::ToInt(rig.shotQuality);
}

void CombineRigCamera::PopFromRigBrain()
{
    if (isContrilCamera && syncCurrentState) {
        const CameraState shown = syncCurrentState();
        const bool showsOwn = shown == syncCertainState();  // after a fixed shot, behind which no rig runs
        blendState.RecordCamera(showsOwn ? shown : pose);
        blendState.BlendOut(rigBrain->defaultBlendTime);
    }
    isContrilCamera = false;
}

void CombineRigCamera::RefreshRigTarget(const Camera* camera)
{
    if (!camera || !rigBrain || !rigBrain->outputCamera) return;
    Camera& output = *rigBrain->outputCamera;
    output.orthographic = camera->orthographic;
    output.rect = camera->rect;
    output.SetAspect(camera->aspect());
    output.fieldOfView = camera->fieldOfView;
    output.nearClip = camera->nearClip;
    output.farClip = camera->farClip;
}

// Placed beside the brain, the rig camera survives scene loads and is destroyed together with the
// holder.
void CombineRigCamera::StoreRigVCam(GameObject* vcam)
{
    if (vcam && rigBrain) vcam->transform().SetParent(rigBrain->transform().parent());
}

void CombineRigCamera::RefreshRigBlendTime(float time)
{
    if (rigBrain) rigBrain->defaultBlendTime = time;
}

float CombineRigCamera::GetInputAxis(std::string_view axisName)
{
    const float* const value = axisName == "Mouse X"   ? &dragDelta.x
                               : axisName == "Mouse Y" ? &dragDelta.y
                               : axisName == "Scroll"  ? &zoomDelta
                                                       : nullptr;
    // An unknown axis doesn't count as a read, so it can't cause waiting input to be cleared.
    if (!value) return 0;
    useInput = true;
    return *value;
}

void CombineRigCamera::OnDrag(Vector2 delta)
{
    const Rect canvas = AppFacade::uiManager ? AppFacade::uiManager->uiRootCanvasRect() : Rect();
    if (canvas.width <= 0 || canvas.height <= 0) return;
    useInput = false;
    // A drag of (192, 108) on a canvas of 1920 by 1080 becomes (0.1, -0.1). It replaces an unread
    // one instead of adding to it.
    dragDelta = {delta.x / canvas.width, -delta.y / canvas.height};
}

void CombineRigCamera::OnZoom(float delta)
{
    useInput = false;
    zoomDelta = delta;
}

}

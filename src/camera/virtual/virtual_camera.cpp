/*
 * Passes a virtual camera's wish for a projection on to the player's view, and ties dragged
 * cameras to the drag event between push and pop. While the manager, view or input manager needed
 * for this is absent, the request is dropped without a sign.
 */
#include "camera/virtual/virtual_camera.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/camera_records.h"
#include "host/object/describe.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Game
{

// Looked up at each call, so a replaced view is found; null without a manager or a view.
static CameraView* PlayersView()
{
    return AppFacade::cameraManager ? AppFacade::cameraManager->GetCameraView().Get() : nullptr;
}

void CameraProjection::Apply() const
{
    if (CameraView* const view = PlayersView()) view->ShowProjection(isOrthographic, size);
}

void CameraProjection::ShowViewsOwn()
{
    if (CameraView* const view = PlayersView()) view->ShowOwnProjection();
}

void DraggedCamera::Active()
{
    // OnDrag is virtual, so the pointer to the base method reaches the subclass's override.
    if (AppFacade::inputManager) AppFacade::inputManager->eventInGameCameraDrag.Add(this, &DraggedCamera::OnDrag);
}

void DraggedCamera::Disactive()
{
    if (AppFacade::inputManager) AppFacade::inputManager->eventInGameCameraDrag.Remove(Call(this, &DraggedCamera::OnDrag));
}

void IVirtualCamera::Describe(TypeBuilder<IVirtualCamera>& t)
{
    t.Name("Draxen.Game.IVirtualCamera").Base<Shared>();
    t.Field("name", &IVirtualCamera::name);
    t.Method("Dispose", &IVirtualCamera::Dispose);
}

void SolverCamera::Describe(TypeBuilder<SolverCamera>& t)
{
    t.Name("Draxen.Game.SolverCamera").Base<IVirtualCamera>();
    t.Constructor<>();
    // Scripts get a new record at each call, made from the state of that moment.
    t.Method("GetCameraState", [](const SolverCamera& camera) { return Make<CameraStateRecord>(camera.GetCameraState()); });
}

static const Registered<IVirtualCamera, SolverCamera> registered;

}

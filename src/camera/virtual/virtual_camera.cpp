#include "camera/virtual/virtual_camera.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/virtual/camera_records.h"
#include "host/object/describe.h"

namespace Draxen::Game
{

void CameraProjection::Apply()
{
    isApplied = isOrthographic;
    if (AppFacade::cameraManager) AppFacade::cameraManager->SetIsOrthograhicCamera(isOrthographic, size);
}

void CameraProjection::Restore()
{
    if (isOrthographic) Apply();
}

void CameraProjection::Withdraw()
{
    if (std::exchange(isApplied, false) || isOrthographic) CameraProjection().Apply();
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
    t.Method("GetCameraState", [](const SolverCamera& camera) { return Make<CameraStateRecord>(camera.GetCameraState()); });
}

static const Registered<IVirtualCamera, SolverCamera> registered;

}

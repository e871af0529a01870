#include "camera/camera_manager.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"

namespace Draxen::Manager
{

Ref<Camera> CameraManager::worldCamera()
{
    if (!_worldCamera) _worldCamera = Camera::Main();
    return _worldCamera;
}

void CameraManager::SetWorldCamera(Camera* camera)
{
    _worldCamera = camera;
}

Ref<Transform> CameraManager::GetCameraParentTrans() const
{
    const Ref<Camera> camera = worldCamera();
    return camera ? camera->transform().parent() : nullptr;
}

Ray CameraManager::ScreenPointToRayWithScale(Vector2 pos) const
{
    return worldCamera()->ScreenPointToRay(pos);  // TODO(camera): scale the point to the render resolution
}

void CameraManager::Describe(TypeBuilder<CameraManager>& t)
{
    t.Name("Draxen.Manager.CameraManager").Base<DZ::Core::BaseManager>();
    t.Property("worldCamera", &CameraManager::worldCamera, &CameraManager::SetWorldCamera);
    t.Method("SetCameraViewEnable", &CameraManager::SetCameraViewEnable);
}

static const Registered<CameraManager> registered;

}

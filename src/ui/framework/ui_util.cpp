#include "ui/framework/ui_util.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

using Manager::CameraManager;

Vector4 UIUtil::WorldToUI(Vector3 point, const Camera* lookAtCamera, const Camera* uiCamera)
{
    if (!lookAtCamera || !uiCamera) return {};
    const Matrix4 look = lookAtCamera->projectionMatrix() * lookAtCamera->worldToCamera();
    const Matrix4 ui = uiCamera->projectionMatrix() * uiCamera->worldToCamera();
    return ui.Inverse() * (look * Vector4{point.x, point.y, point.z, 1});
}

Vector3 UIUtil::WorldToCanvasPosition(Vector3 point)
{
    const Vector4 place = WorldToUI(point, CameraManager::worldCamera().Get(), AppFacade::uiManager->uiCamera().Get());
    if (place.w == 0) return {};
    const float w = std::abs(place.w);  // what lies behind the camera stays on its mirrored side
    return AppFacade::uiManager->WorldPositionToCanvasPosition({place.x / w, place.y / w}).WithZ();
}

Vector2 UIUtil::WorldToUIPosition(Vector3 point)
{
    return WorldToCanvasPosition(point).XY() - AppFacade::uiManager->uiRootCanvasRect().size() * 0.5f;
}

}

/*
 * Converts points between the world, the screen and the canvas, and works out distances, bounds
 * and scroll offsets. A world point goes through WorldToUI into the interface camera's space, then
 * through the UI manager to canvas units. Scrolling chains GetBounds and GetOffset to find how far
 * the content must move. Nothing is stored here: results depend on the cameras, the canvas and the
 * transforms at the time of the call.
 */
#include "ui/framework/ui_util.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "host/maths/bounds_record.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Utility
{

using Manager::CameraManager;

Vector4 UIUtil::WorldToUI(Vector3 point, const Camera* lookAtCamera, const Camera* uiCamera)
{
    if (!lookAtCamera || !uiCamera) return {};
    const Matrix4 look = lookAtCamera->projectionMatrix() * lookAtCamera->worldToCamera();
    const Matrix4 ui = uiCamera->projectionMatrix() * uiCamera->worldToCamera();
    // The look camera takes the point to clip space, and the inverse of the interface camera's
    // matrices takes it from there to that camera's world. Both thus show it at the same spot on
    // the screen.
    return ui.Inverse() * (look * Vector4{point.x, point.y, point.z, 1});
}

Vector3 UIUtil::WorldToCanvasPosition(Vector3 point)
{
    const Vector4 place = WorldToUI(point, CameraManager::worldCamera().Get(), AppFacade::uiManager->uiCamera().Get());
    // Covers a missing camera, for which WorldToUI gives zeros, and a point that has no
    // projection. It must precede the division.
    if (place.w == 0) return {};
    const float w = std::abs(place.w);  // what lies behind the camera stays on its mirrored side
    // For x 4, y 2 and w -2 this gives (2, 1); dividing by w itself would give (-2, -1).
    return AppFacade::uiManager->WorldPositionToCanvasPosition({place.x / w, place.y / w}).WithZ();
}

Vector2 UIUtil::WorldToUIPosition(Vector3 point)
{
    // On a canvas of 1920 by 1080 the canvas point (960, 540) becomes (0, 0). The zero that stands
    // for no result becomes (-960, -540), the lower left corner.
    return WorldToCanvasPosition(point).XY() - AppFacade::uiManager->uiRootCanvasRect().size() * 0.5f;
}

float UIUtil::GetScreenX(float x, float y, float z)
{
    return WorldToUI({x, y, z}, CameraManager::worldCamera().Get(), AppFacade::uiManager->uiCamera().Get()).x;
}

Vector2 UIUtil::CanvasPositionToWorldPosition(Vector2 uiPos)
{
    return AppFacade::uiManager->CanvasPositionToWorldPosition(uiPos);
}

Vector3 UIUtil::ScreenPositionToScenePosition(Vector3 uiPos)
{
    // Needs a main camera.
    return ScreenPlaces::ToWorld(*Camera::Main(), uiPos);
}

Vector3 UIUtil::ScreenPointToScenePlanePoint(float screenX, float screenY, float distanceY)
{
    const Vector3 near = ScreenPositionToScenePosition({screenX, screenY, 1});
    const Vector3 far = ScreenPositionToScenePosition({screenX, screenY, 5});
    // Two points at different distances give the ray through the screen point, which is then
    // extended to the plane. With near.y 9, far.y 5 and a plane at 0 the factor is 1.25, and 5 +
    // 1.25 * -4 is 0. The ray must not run level with the plane.
    const Vector3 point = far + (far - near) * ((distanceY - far.y) / (far.y - near.y));
    return {point.x, distanceY, point.z};
}

Vector3 UIUtil::ClosestPointOnSegment(Vector3 point, Vector3 startPoint, Vector3 endPoint)
{
    const Vector3 segment = endPoint - startPoint;
    const float along = Vector3::Dot(point - startPoint, segment);
    // Also catches a segment of no length, whose product is 0, before the division below.
    if (along <= 0) return startPoint;
    const float whole = segment.SquaredLength();
    // From (0, 0, 0) to (4, 0, 0) with the point (1, 3, 0), `along` is 4 and `whole` 16, so the
    // result lies a quarter of the way, at (1, 0, 0).
    return along >= whole ? endPoint : startPoint + segment * (along / whole);
}

Vector3 UIUtil::ClosestPointOnSegment(Vector3 pos, Vector3 start, Vector3 end, float maxDis)
{
    const Vector3 closest = ClosestPointOnSegment(pos, start, end);
    const float distance = Vector3::Distance(pos, closest);
    // A limit of 0 or less means none. With the closest point 10 away and a limit of 4, the result
    // is 4 from `pos` on the way there, and so not on the segment.
    return maxDis > 0 && distance > maxDis ? pos + (closest - pos) / distance * maxDis : closest;
}

Bounds UIUtil::GetBounds(const RectTransform* rectTransform, const Matrix4& worldToLocalMatrix)
{
    if (!rectTransform) return {};
    Vector3 corners[4];
    rectTransform->GetWorldCorners(corners);
    // Starts at a corner and not at zero, or the box would always include the origin. All corners
    // are needed, since a rotation can make any of them the outermost.
    Bounds bounds{worldToLocalMatrix.TransformPoint(corners[0]), {}};
    for (const Vector3& corner : corners) bounds.Include(worldToLocalMatrix.TransformPoint(corner));
    return bounds;
}

Vector2 UIUtil::GetOffset(Vector2 minRect, Vector2 maxRect, Vector2 minArea, Vector2 maxArea)
{
    Vector2 offset;
    for (const int axis : {0, 1}) {
        // A rect larger than the area can't fit, so the limits widen by the surplus and it only
        // has to cover the area. Area 0 to 100 and rect -80 to 70 give a surplus of 50 and an
        // offset of 30, ending at -50 to 100. A small rect at 90 to 130 moves by -30.
        const float excess = std::max((maxRect - minRect)[axis] - (maxArea - minArea)[axis], 0.0f);
        const float low = minArea[axis] - excess, high = maxArea[axis] + excess;
        if (minRect[axis] < low) offset[axis] = low - minRect[axis];
        if (maxRect[axis] > high) offset[axis] -= maxRect[axis] - high;
    }
    return offset;
}

void UIUtil::ScrollInToView(Transform* transform, ScrollBase* scrollRect)
{
    if (!transform || !scrollRect) return;
    CanvasUpdates::RebuildNow(*scrollRect->content);  // new rows have no place yet
    scrollRect->StopMovement();                       // a fling would carry it on
    const RectTransform& viewport = scrollRect->viewRect();
    // Measured in the viewport's own space, so that the box can be compared with its rect.
    const Bounds bounds = GetBounds(transform->gameObject().rectTransform(), viewport.worldToLocal());
    const Rect area = viewport.rect();
    const Vector2 offset = GetOffset(bounds.min().XY(), bounds.max().XY(), area.position(), area.position() + area.size());
    // The offset is in the viewport's units, so the content's parent has to share its scale and
    // rotation.
    scrollRect->content->SetLocalPosition(scrollRect->content->localPosition() + offset.WithZ());
}

void UIUtil::DescribePlaces(TypeBuilder<UIUtil>& t)
{
    // The name has two overloads, so each must be picked by its signature; both go under one
    // script name.
    t.Method("ClosestPointOnSegment", Overload<Vector3(Vector3, Vector3, Vector3)>(&UIUtil::ClosestPointOnSegment));
    t.Method("ClosestPointOnSegment", Overload<Vector3(Vector3, Vector3, Vector3, float)>(&UIUtil::ClosestPointOnSegment));
    t.Method("WorldToUI", &UIUtil::WorldToUI);
    t.Method("WorldToCanvasPosition", &UIUtil::WorldToCanvasPosition);
    t.Method("WorldToUIPosition", &UIUtil::WorldToUIPosition);
    t.Method("GetScreenX", &UIUtil::GetScreenX);
    t.Method("CanvasPositionToWorldPosition", &UIUtil::CanvasPositionToWorldPosition);
    t.Method("ScreenPositionToScenePosition", &UIUtil::ScreenPositionToScenePosition);
    t.Method("ScreenPointToScenePlanePoint", &UIUtil::ScreenPointToScenePlanePoint);
    t.Method("GetBounds", [](const RectTransform* rectTransform, const Transform& space) {  // scripts have no matrices
        return Make<BoundsRecord>(GetBounds(rectTransform, space.worldToLocal()));
    });
    t.Method("GetOffset", &UIUtil::GetOffset);
    t.Method("ScrollInToView", &UIUtil::ScrollInToView);
}

}

/*
 * Shows a map from a fixed angle, with the camera set back from a look-at point on the ground.
 * Dragging and configuring only change the stored values; UpdateSlgCamera turns them into a pose.
 */
#include "camera/view/camera_view.h"

#include "camera/screen_places.h"
#include "camera/view/camera_hit_check.h"
#include "host/render/camera.h"

namespace Draxen::Game
{

static constexpr float MapHeight = 0.3f;  // above the point that the camera looks at

void CameraView::StartSlgMode(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed)
{
    isSlgMode = true;
    ForceSetSlgMoveConfig(lookAtPos, angle, defaultDis, minDis, maxDis, moveSpeed);
    UpdateSlgCamera();
}

void CameraView::ForceSetSlgMoveConfig(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis,
                                       float moveSpeed)
{
    // The height is dropped here, whereas ForceSetSlgCameraPos keeps the one it is given.
    slgLookAtPosition = {lookAtPos.x, 0, lookAtPos.z};
    slgAngle = angle;
    slgCurDis = defaultDis;
    slgMinDis = minDis;
    slgMaxDis = maxDis;
    slgMoveSpeed = moveSpeed;
}

void CameraView::ForceSetSlgCameraPos(Vector3 pos)
{
    slgLookAtPosition = pos;
    UpdateSlgCamera();
}

// The map follows the finger.
void CameraView::OnMoveSlgCamera(Vector2 delta)
{
    // Only the yaw counts, so the point stays at its height. At yaw 0 a drag of 10 to the right
    // moves it 10 to the left.
    slgLookAtPosition -= Quaternion::AngleAxis(slgAngle.y, Vector3::Up) * Vector3{delta.x, 0, delta.y};
}

void CameraView::UpdateSlgCamera()
{
    TakeOwnFov();
    CameraHitCheck::ShowMainPlayer();  // the follow camera may have hidden him
    pose.SetEulerAngles(slgAngle);
    // Needs the rotation set just before, since forward is read from the pose.
    pose.SetPosition(slgLookAtPosition - pose.forward() * slgCurDis);
}

Vector3 CameraView::GetSlgClickPositionInGround(Vector2 screenPos) const
{
    if (!targetCamera) return NoGroundHit;
    const Ray ray = ScreenPlaces::RayThrough(*targetCamera, screenPos);
    const Plane map = Plane::Through(slgLookAtPosition + Vector3::Up * MapHeight, Vector3::Up);
    float distance = 0;
    // A ray that runs along the map or meets it only behind its start counts as no hit.
    return ray.Hits(map, distance) && distance > 0 ? ray.At(distance) : NoGroundHit;
}

}

/*
 * Answers questions about what the camera view sees and where it stands. Each answer comes from
 * the view when there is one, and otherwise from a neutral fallback such as false, zero, an empty
 * ray or the forward axis. A caller therefore cannot tell a missing view from a real answer of the
 * same value. The overloads with three floats pack them into a vector and share the path of the
 * vector form.
 */
#include "camera/camera_manager.h"

#include "camera/view_calls.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/scene/transform.h"

namespace Draxen::Manager
{

using V = Game::CameraView;

// ---- What the view sees

bool CameraManager::IsInScreen(Vector3 pos) const
{
    return Ask(cameraView, false, &V::IsInScreen, pos);
}

bool CameraManager::IsInScreen(float posx, float posy, float posz) const
{
    return IsInScreen({posx, posy, posz});
}

// Without a view the result is an empty optional, not an empty string.
std::optional<std::string> CameraManager::CheckRaycast(Vector3 pos) const
{
    return Ask(cameraView, std::optional<std::string>(), &V::CheckRaycast, pos);
}

std::optional<std::string> CameraManager::CheckRaycast(float posx, float posy, float posz) const
{
    return CheckRaycast({posx, posy, posz});
}

Vector2 CameraManager::WorldToScreenPositon(Vector3 pos) const
{
    return Ask(cameraView, Vector2::Zero, &V::WorldToScreenPositon, pos);
}

Ray CameraManager::ScreenPointToRayWithScale(Vector2 pos) const
{
    return Ask(cameraView, Ray(), &V::ScreenPointToRayWithScale, pos);
}

// No field of view is passed in: the point goes to the view's GetDistanceInFirstModel, which works
// out the distance.
float CameraManager::GetDistanceAtFov(float posx, float posy, float posz) const
{
    return Ask(cameraView, 0.0f, &V::GetDistanceInFirstModel, Vector3{posx, posy, posz});
}

// ---- Where the view stands

Vector3 CameraManager::GetCameraRotationAngle() const
{
    return Ask(cameraView, Vector3::Zero, &V::GetCameraRotationAngle);
}

float CameraManager::GetMinDistance() const
{
    return Ask(cameraView, 0.0f, &V::minDistance);
}

// Gives the node of the view itself, not the parent of that node.
Ref<Transform> CameraManager::GetCameraParentTrans() const
{
    return cameraView ? &cameraView->transform() : nullptr;
}

Ref<Transform> CameraManager::GetCameraLootAtTrans() const
{
    return Ask(cameraView, Ref<Transform>(), &V::lookAtTransform);
}

// The heading alone, in degrees: the view's forward is made into a rotation and only its turn
// about the vertical axis is kept. The fallback axis gives 0.
float CameraManager::GetCameraForward() const
{
    return Quaternion::LookRotation(Ask(cameraView, Vector3::Forward, &V::forward)).EulerAngles().y;
}

Vector3 CameraManager::GetCameraForwardVec() const
{
    return cameraView ? cameraView->transform().forward() : Vector3::Forward;
}

// The point currentDistance ahead of the view's node: from (0, 2, 0), looking along (0, 0, 1) at
// distance 5, it is (0, 2, 5).
Vector3 CameraManager::GetCameraFocusPos() const
{
    // Not the origin: without a view the answer is the forward axis taken as a position.
    if (!cameraView) return Vector3::Forward;
    return cameraView->transform().position() + GetCameraForwardVec() * cameraView->currentDistance;
}

void CameraManager::DescribeQueries(TypeBuilder<CameraManager>& t)
{
    constexpr auto View = &CameraManager::cameraView;
    // Both forms share one name, so Overload has to spell out the signature for each of the two
    // bindings.
    t.Method("IsInScreen", Overload<bool(Vector3)>(&CameraManager::IsInScreen));
    t.Method("IsInScreen", Overload<bool(float, float, float)>(&CameraManager::IsInScreen));
    t.Method("CheckRaycast", Overload<std::optional<std::string>(Vector3)>(&CameraManager::CheckRaycast));
    t.Method("CheckRaycast", Overload<std::optional<std::string>(float, float, float)>(&CameraManager::CheckRaycast));
    t.Method("CheckScreenRaycastEntity", Through<View, &V::CheckScreenRaycastEntity>());
    t.Method("WorldToScreenPositon", &CameraManager::WorldToScreenPositon);
    t.Method("GetDistanceAtFov", &CameraManager::GetDistanceAtFov);

    t.Method("GetCameraRotationAngle", &CameraManager::GetCameraRotationAngle);
    t.Method("GetCameraDistance", Through<View, &V::GetCurrentDistance>());
    t.Method("GetCameraParentTrans", &CameraManager::GetCameraParentTrans);
    t.Method("GetNearModeDisplayCameraSettingTrans",
             [](CameraManager& cameras) { return Ask(cameras.cameraView, Ref<Transform>(), &V::displayCameraSetting); });
    t.Method("GetCameraForward", &CameraManager::GetCameraForward);
    t.Method("GetCameraForwardVec", &CameraManager::GetCameraForwardVec);
    t.Method("GetCameraFocusPos", &CameraManager::GetCameraFocusPos);
}

}

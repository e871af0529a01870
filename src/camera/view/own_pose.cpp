/*
 * Reads and moves the pose of the player's view, whether or not another camera is being shown.
 * While `view.showsOther` is set, the getters read `stateBeforeProcessVcam_` and each setter
 * writes there. A setter passes the value on to the transform or the shown field of view only if
 * `IsCovered` finds that the virtual camera leaves that component alone. Otherwise reads and
 * writes go straight to the view.
 */
#include "camera/view/own_pose.h"

#include "camera/view/camera_view.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

bool OwnPose::IsCovered(int part) const
{
    return view.showsOther && (view.processVcam.control & part);
}

Vector3 OwnPose::position() const
{
    return view.showsOther ? view.stateBeforeProcessVcam_.position : view.transform().position();
}

Quaternion OwnPose::rotation() const
{
    return view.showsOther ? view.stateBeforeProcessVcam_.rotation : view.transform().rotation();
}

float OwnPose::fov() const
{
    return view.showsOther ? view.stateBeforeProcessVcam_.fov : view.ShownFov();
}

void OwnPose::SetPosition(Vector3 position)
{
    if (view.showsOther) view.stateBeforeProcessVcam_.position = position;
    if (!IsCovered(CameraState::Position)) view.transform().SetPosition(position);
}

void OwnPose::SetRotation(const Quaternion& rotation)
{
    if (view.showsOther) view.stateBeforeProcessVcam_.rotation = rotation;
    if (!IsCovered(CameraState::Rotation)) view.transform().SetRotation(rotation);
}

void OwnPose::SetPositionAndRotation(Vector3 position, const Quaternion& rotation)
{
    SetPosition(position);
    SetRotation(rotation);
}

void OwnPose::RotateAround(Vector3 point, Vector3 axis, float degrees)
{
    const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    // Both arguments are worked out from the old pose before either setter runs, so the move can't
    // disturb the turn.
    SetPositionAndRotation(point + turn * (position() - point), turn * rotation());
}

void OwnPose::SetFov(float fov)
{
    if (view.showsOther) view.stateBeforeProcessVcam_.fov = fov;
    if (!IsCovered(CameraState::Fov)) view.ShowFov(fov);
}

}

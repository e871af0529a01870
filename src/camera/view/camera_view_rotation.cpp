/*
 * Eases the follow camera towards a wanted rotation and sets it behind its look-at point. The
 * wanted rotation is kept relative to the moving world while the view turns with one, so setters
 * convert world rotations on the way in and the frame step converts them back before it writes the
 * pose. Setters either change only the wanted values, which later frames approach, or also snap
 * the pose so that no way is left. A script can take over through forced angles or a followed
 * bone; the wanted pose from before is kept for the return.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "character/model/kept_bone.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

// ---- Each frame

Quaternion CameraView::WithinMovableWorld(const Quaternion& rotation) const
{
    // With the world at yaw 30, a camera at yaw 50 is stored as yaw 20. When the world turns on to
    // 40, WantedRotation gives 60, so the view turns along without a new target.
    return TurnsWithMovableWorld() ? movableWorldRotation_.Inverse() * rotation : rotation;
}

Quaternion CameraView::RotationInMovableWorld() const
{
    return WithinMovableWorld(pose.rotation());
}

Quaternion CameraView::WantedRotation() const
{
    return TurnsWithMovableWorld() ? movableWorldRotation_ * targetRotation : targetRotation;
}

void CameraView::UpdateCameraRotate()
{
    // A followed bone dictates the rotation in UpdateCameraPosition, so a step here would fight
    // it.
    if ((forbidManual && followBone) || InAutoRotate()) return;
    SetCameraRotate();
    // Works on the step that SetCameraRotate has just left in tmpLocalRotation, so it must come
    // between that and the write to the pose.
    UpdateCameraZ();
    const float yawBefore = yaw();
    pose.SetRotation(TurnsWithMovableWorld() ? movableWorldRotation_ * tmpLocalRotation : tmpLocalRotation);
    const float yawNow = yaw();
    cameraEulerYDiff = yawNow - yawBefore;
    if (const auto me = AppFacade::me(); me && inFlyCombat) me->actionUpdateFlyCombatCameraDir(yawNow);
}

void CameraView::SetCameraRotate()
{
    const Quaternion current = RotationInMovableWorld();
    const float angle = Quaternion::Angle(current, targetRotation);
    // Stays 1 when no angle is left or the speed isn't positive, and the target is then taken at
    // once.
    float share = 1;
    if (angle > 0 && configScaleCameraSpeed > 0) {
        // A share of the remaining angle, so the turn slows down as it nears the target: speed 5
        // over 0.02 s covers a tenth of what is left.
        share = configScaleCameraSpeed * Time::unscaledDeltaTime;
    } else if (angle > 0) {
        const AnimationCurve& speedCurve = monsterScalingCamera ? battleAngle2Time : dragCameraAngle2Time;
        const float speed = inFlyCombat ? flyCombatRotateSpeed : speedCurve.Evaluate(angle);
        // Here the speed is in degrees a second: 90 over 0.02 s is 1.8 degrees, which is a share
        // of 0.06 when 30 are left. Unscaled time keeps the pace in slow motion.
        if (speed > 0) share = speed * Time::unscaledDeltaTime / angle;
    }
    tmpLocalRotation = share >= 1 ? targetRotation : Quaternion::Lerp(current, targetRotation, share);
}

void CameraView::UpdateCameraZ()
{
    UpdateFlyCameraZ();
    if (isInPhotographMode) currentRotateZ = targetRotateZ;
    const Vector3 angles = tmpLocalRotation.EulerAngles();
    // The roll has its own course: whatever the step blended in is replaced by currentRotateZ.
    tmpLocalRotation = Quaternion::Euler(angles.x, angles.y, currentRotateZ);
}

void CameraView::UpdateCameraPosition()
{
    // The bone belongs to the player's present body, so it is looked up by name again in case that
    // has changed.
    if (const auto me = AppFacade::me(); me && !followBoneName.empty())
        Game::RefreshBone(me->skeletonView(), followBoneName, followBone);
    if (forbidManual && followBone) {
        targetPosition = LookAtPosition();  // obstacles count from there
        return pose.SetPositionAndRotation(followBone->position(), followBone->rotation());
    }
    if (InAutoRotate()) return;
    SetTargetPosition();
    PlaceBehindTarget(currentDistance);
}

// ---- The wanted pose

float CameraView::yaw() const
{
    return transform().eulerAngles().y;
}

void CameraView::SetYaw(float yaw)
{
    // Pitch and roll come from the wanted rotation, not the present one, so a turn under way isn't
    // left halfway in them.
    const Vector3 angles = WantedRotation().EulerAngles();
    FaceAtOnce(Quaternion::Euler(angles.x, yaw, angles.z));
}

float CameraView::pitch() const
{
    return transform().eulerAngles().x;
}

void CameraView::SetPitch(float pitch)
{
    // Euler angles may give an upward tilt as 350, which must become -10 before the clamp;
    // otherwise a limit of 60 would turn it into a look down.
    const float limited = Mathx::Clamp(pitch >= 180 ? pitch - 360 : pitch, minPitch, maxPitch);
    FaceAtOnce(Quaternion::Euler(limited, WantedRotation().EulerAngles().y, 0));
}

void CameraView::FaceAtOnce(const Quaternion& rotation)
{
    // Target and pose change together; with the pose alone, the next UpdateCameraRotate would turn
    // back to the old target.
    targetRotation = WithinMovableWorld(rotation);
    pose.SetRotation(rotation);
}

void CameraView::SetTargetPitch(float degrees)
{
    const Vector3 angles = targetRotation.EulerAngles();
    targetRotation = Quaternion::Euler(degrees, angles.y, angles.z);
}

Vector4 CameraView::GetCameraTargetPosition() const
{
    const Vector3 angles = targetRotation.EulerAngles();
    // The angles are in the frame of targetRotation, so they can go back into SetCameraPosition
    // with the distance unchanged.
    return {angles.x, angles.y, angles.z, targetDistance};
}

void CameraView::SetCameraPosition(Vector3 angle, float distance)
{
    targetRotation = Quaternion::Euler(angle);
    if (std::exchange(targetDistance, distance) != distance) curScaleSpeed = 0;  // a zoom that coasts would carry on from there
}

void CameraView::SetCameraPosition(Vector3 position, Vector3 angle)
{
    // World values for the pose alone. The wanted rotation and distance stay, so the follow steps
    // lead away from here once they run.
    pose.SetPositionAndRotation(position, Quaternion::Euler(angle));
}

void CameraView::SetCameraPositionImmediately(Vector3 angle, float distance)
{
    ResetCameraFov();
    SetCameraPosition(angle, distance);
    SnapToTarget(distance);
}

void CameraView::SnapToTarget(float distance)
{
    if (std::exchange(changeViewMode, false)) SetOwnFov(targetFOV);  // a glide there is over
    // The rotation comes first, since the camera is then placed behind the target at the given
    // distance. That distance becomes the present one and the one held during a jump, but
    // targetDistance is left to the caller.
    pose.SetRotation(WantedRotation());
    targetPosition = LookAtPosition();
    if (playerBody) lastPlayerPos = playerBody->position();  // he may have been moved, which is no walk
    currentDistance = forceCameraDistance = distance;
    PlaceBehindTarget(distance);
    AdjustCameraPositionWithCollider();  // this may be after the frame's own step
}

void CameraView::SetEffectTargetRotation(Vector3 euler, float z)
{
    targetRotation = Quaternion::Euler(euler);
    // The roll applies from the next step on, while pitch and yaw are still eased.
    currentRotateZ = z;
}

void CameraView::ResetCamera(bool immediate, bool defaultDis)
{
    StopCameraAutoRatate();
    if (defaultDis) {
        targetDistance = defaultDistance;
        if (immediate) ResetDistance(defaultDistance);
        SetCurrentSavedDistance(defaultDistance);
    }
    if (!playerBody) return;
    // The default rotation is applied in the player's own frame: a default pitch of 40 and a
    // player at yaw 90 give pitch 40, yaw 90.
    targetRotation = WithinMovableWorld(playerBody->rotation() * defaultRotation);
    if (immediate) SnapToTarget(currentDistance);  // which may be on its way
}

void CameraView::ResetToMainPlayerForward(float y)
{
    targetRotation = WithinMovableWorld(Quaternion::Euler(WantedRotation().EulerAngles().x, y, 0));
}

void CameraView::ResetToCurrent()
{
    // Makes the present place the wanted one, with the distance measured from the look-at point,
    // so that following has nothing to undo.
    targetRotation = WithinMovableWorld(transform().rotation());
    targetPosition = LookAtPosition();
    ResetDistance(Vector3::Distance(targetPosition, transform().position()));
}

void CameraView::ForceUpdateCamera()
{
    if (!cachedTransform || !lookAtTransform) return;
    SetCurrentSavedDistance(targetDistance);
    // Must be taken before SnapToTarget, which overwrites the pose that a fixed camera has to get
    // back.
    const QuaternionShot shot{pose.position(), pose.rotation(), pose.fov()};
    SnapToTarget(targetDistance);
    if (isSlgMode) UpdateSlgCamera();  // these stay, and what leads back to them ends there
    if (isInCameraStickMove) pose.SetPosition(StickMovePosition());
    if (inFixCameraMode) Show(shot);  // it stays, and what leads back from it ends at the new place
}

void CameraView::SetFaceToCamera(float dis)
{
    if (!lookAtTransform) return;
    // Looking against the forward direction puts the camera in front of the face.
    targetRotation = WithinMovableWorld(Quaternion::LookRotation(-lookAtTransform->forward()));
    ResetDistance(Mathx::Clamp(dis, minDistance, maxDistance));
    SnapToTarget(targetDistance);
}

// ---- A script in the player's place

void CameraView::SaveWantedPose()
{
    if (forbidManual && dungeonOriginDist >= 0) return;  // the pose before the first of several
    dungeonOriginEuler = targetRotation.EulerAngles();
    // A distance of zero or more also marks that a pose is saved.
    dungeonOriginDist = targetDistance;
}

void CameraView::SetFollowBone(std::string_view bone)
{
    SaveWantedPose();
    forbidManual = true;
    // Kept even without a player, so that UpdateCameraPosition can find the bone once there is
    // one.
    followBoneName = bone;
    if (const auto me = AppFacade::me()) followBone = me->GetBone(bone);
}

void CameraView::SetRotAndDist(float x, float y, float z, float dist, bool forbid, bool relative, float moveSpeed)
{
    SaveWantedPose();
    SetCameraPosition({x, y, z}, dist);
    // SetCameraPosition has just stored the angles, which now count as an offset from the player:
    // y 180 with a player at yaw 90 gives 270, a view of his front.
    if (relative && playerBody) targetRotation = WithinMovableWorld(playerBody->rotation() * targetRotation);
    forbidManual = forbid;
    configScaleCameraSpeed = moveSpeed;
    configScaleTime = Time::time;
}

void CameraView::ResetRotAndDist()
{
    if (dungeonOriginDist >= 0) SetCameraPosition(dungeonOriginEuler, dungeonOriginDist);
    dungeonOriginDist = -1;
    configScaleTime = configScaleCameraSpeed = 0;
    forbidManual = false;
    followBone = nullptr;
    // With the name left, UpdateCameraPosition would look the bone up again.
    followBoneName.clear();
}

}

/*
 * Changes the camera while the player flies: the height looked at, the roll, the field of view
 * during a boost, and the place and distance in flight combat. Calls such as the start of a
 * flight, a boost or combat set goals, flags and start times, and the update methods then move a
 * step towards them in each frame. The height is the exception, as its easing is done by
 * UpdateLerpTargetY from the flags set here. The combat blend is shared with the distance code,
 * which reads its flag and speed, so both have to end together.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/camera_math.h"
#include "camera/view/raycast_util.h"
#include "core/frame_share.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/slot_cursor.h"

namespace Draxen::Game
{

// False also without a player, so callers need no check of their own.
static bool IsPlayerFlying()
{
    const auto me = AppFacade::me();
    return me && me->isFly();
}

// The values are read in the order of this list, so it has to match the order in which the script
// fills the array.
void CameraView::InitFlyParams(const LuaJitArrAccess* luaParams, int& index)
{
    SlotCursor::Over(luaParams, index)
        .Read(flyDelay, revertBoostFOVSpeed, revertBoostMoveDelay, enterFlyTargetYWait, enterFlyTargetYLerp, exitFlyTargetYLerp,
              flyTargetYRatio, flyZRotate, flyZStartLerp, flyZStopLerp, minDragDegree);
}

// The height either jumps at once or eases after a wait, as the player's setting says.
void CameraView::OnFlyStart()
{
    if (const auto me = AppFacade::me(); me && me->immediatelyAdjustCameraOnFlyStart) {
        flyTargetY = luaTargetY * flyTargetYRatio;
        PlaceTargetY(flyTargetY);
    } else {
        AppFacade::coroutineManager->BeginCoroutine(AdjustCameraOnFlyStart(), this);
    }
}

Routine CameraView::AdjustCameraOnFlyStart()
{
    // He may land during the wait, so flight is checked again before the easing is switched on.
    co_await WaitSeconds{enterFlyTargetYWait};
    if (!IsPlayerFlying()) co_return;
    flyTargetY = luaTargetY * flyTargetYRatio;
    needUpdateEnterFlyTargetY = true;
}

void CameraView::OnFlyEnd()
{
    // UpdateLerpTargetY tests the entering flag before the leaving one, so a flag left on would
    // hold off the way back.
    needUpdateEnterFlyTargetY = false;
    needUpdateExitFlyTargetY = true;
    flyTargetY = luaTargetY;
    ResetCameraRotateZ();  // it only eases in flight
    ResetMoveCameraForward();
    ExitFlyBoostMove();
    // UpdateFov does nothing on the ground, so an ease back could not finish there and the value
    // is set in one go.
    if (GetLuaFov() > 0) SetOwnFov(GetLuaFov());
}

void CameraView::UpdateFlyCameraZ()
{
    // A roll towards a tilt uses the start rate and one back to zero the stop rate. Within 0.01 it
    // rests.
    if (std::abs(targetRotateZ - currentRotateZ) >= 0.01f && IsPlayerFlying())
        currentRotateZ =
            Mathx::Lerp(currentRotateZ, targetRotateZ, FrameShare(targetRotateZ != 0 ? flyZStartLerp : flyZStopLerp));
}

// ---- The boost

// The curve is scaled so that the boost ends at its last value, wherever the field of view starts.
void CameraView::EnterFlyBoostMove()
{
    // Any value but zero also keeps UpdateDefaultFOV from applying the curve over distance until
    // the boost is left.
    enterFOVTime = Time::realtimeSinceStartup();
    enterFOVVal = pose.fov();
    const float start = enterBoostFOVCurve.Evaluate(0), end = LastKey(enterBoostFOVCurve).value;
    // With a curve from 60 to 80 and a start at 70 the ratio is (80 - 70) / (80 - 60) = 0.5, so
    // the curve's rise of 20 adds 10 and ends at 80. A start within one degree of the curve takes
    // it unscaled. A curve with equal ends gives 0, which avoids a division by zero.
    lerpFOVRatio = std::abs(enterFOVVal - start) < 1 ? 1 : end == start ? 0 : (end - enterFOVVal) / (end - start);
    enterFOVLerp = true;
    exitFOVLerp = false;
}

void CameraView::ExitFlyBoostMove()
{
    enterFOVLerp = false;
    enterFOVTime = 0;  // no boost
    exitFOVLerp = IsPlayerFlying();
}

void CameraView::UpdateFov()
{
    if (isInPhotographMode || !IsPlayerFlying()) return;
    if (enterFOVLerp) {
        const float elapsed = Time::realtimeSinceStartup() - enterFOVTime;
        // The flag is settled before the value is set, so the frame that passes the end of the
        // curve still writes its field of view.
        enterFOVLerp = elapsed <= LastKey(enterBoostFOVCurve).time;
        SetCameraFov(enterFOVVal +
                     (EvaluateUpToEnd(enterBoostFOVCurve, elapsed) - enterBoostFOVCurve.Evaluate(0)) * lerpFOVRatio);
    } else if (exitFOVLerp) {
        SetCameraFov(Mathx::Lerp(pose.fov(), targetFOV, FrameShare(revertBoostFOVSpeed)));
        exitFOVLerp = std::abs(pose.fov() - targetFOV) >= 0.01f;
    }
}

// ---- Flight combat

void CameraView::ChangeFlyCombat(bool state, float lerpDuration, float offsetX, float offsetY, float rotateSpeed, float distance,
                                 float nearest, float farthest)
{
    if (!state && !inFlyCombat) return;  // there is no distance to return to
    if (state) {
        if (!inFlyCombat) flyCombatStartDistance = targetDistance;  // it may still be on its way back
        flyCombatOffset = {offsetX, offsetY};
        flyCombatRotateSpeed = rotateSpeed;
        flyCombatDistance = distance;
        flyCombatMinDistance = nearest;
        flyCombatMaxDistance = farthest;
    }
    inFlyCombat = state;
    if (lerpDuration > 0) {
        inFlyCombatLerping = true;
        flyCombatLerpingStartTime = Time::time;
        flyCombatLerpingEndTime = Time::time + lerpDuration;
    } else if (!state && originLookAtTransform) {
        // Without a blend the sideways shift is dropped at once. The height stays, as
        // SetLookAtHeight looks after it.
        originLookAtTransform->SetLocalPosition({0, originLookAtTransform->localPosition().y, 0});
    }
    // A blend from an earlier call may still run although this one asks for none. Its times are
    // then used below, and they lie apart because a blend starts with a positive duration.
    if (!inFlyCombatLerping) return;
    targetDistance = state ? flyCombatDistance : flyCombatStartDistance;  // others may change it during the blend
    // The distance is to arrive with the blend: from 6 to 10 in 2 seconds makes a speed of 2.
    flyCombatScaleCameraSpeed =
        std::abs(targetDistance - currentDistance) / (flyCombatLerpingEndTime - flyCombatLerpingStartTime);
    curScaleSpeed = configScaleCameraSpeed = 0;  // a speed that scripts have set for another move
}

// Aside of the player, and half that way off any wall. A wall is also met a little ahead or behind, a pole isn't.
Vector3 CameraView::GetTargetFlyCombatPos() const
{
    const Transform* owner = originLookAtTransform ? originLookAtTransform->parent() : nullptr;
    if (!owner) return LookAtPosition();
    const Vector3 above = owner->position() + Vector3::Up * flyCombatOffset.y;
    // The probe reaches half as far again as the offset, to leave room for the gap to a wall. The
    // side probes are shifted by half its length.
    const Vector3 way = Level(pose.right()).Normalized() * flyCombatOffset.x * 1.5f, ahead = Vector3::Cross(way, Vector3::Up) / 2;
    auto room = [&, wall = RayHit{}](Vector3 line) mutable {
        return RaycastUtil::Linecast(above, above + line, wall, GetCameraColliderLayer()) ? wall.distance / line.Length() : 1;
    };
    // A wall blocks the middle line and both outer ones, so the share falls. A pole blocks the
    // middle one alone, and the free outer ones keep the share at 1.
    const float share = std::max(room(way), std::min(room(way + ahead), room(way - ahead)));
    // With an offset of 2 the way is 3 long. If it is free, 1 - 1/3 of it gives the full 2. A wall
    // at 1.5 makes the share 0.5, and the point stands at 0.5, which is 1 off the wall. A wall
    // within the first third leaves it right above the owner.
    return above + way * std::max(share - 1 / 3.0f, 0.0f);
}

void CameraView::UpdateFlyCombatCamera()
{
    if ((!inFlyCombat && !inFlyCombatLerping) || !originLookAtTransform || !cameraTransform) return;
    Transform& lookAt = *originLookAtTransform;  // another object that is looked at stays where it is
    if (!inFlyCombatLerping) return lookAt.SetPosition(GetTargetFlyCombatPos());

    // The flag falls before the step, so the frame that passes the end still takes one.
    inFlyCombatLerping = Time::time <= flyCombatLerpingEndTime;
    const float progress =
        MoveProgress(Time::time - flyCombatLerpingStartTime, flyCombatLerpingEndTime - flyCombatLerpingStartTime);
    if (inFlyCombat) {
        // It starts from the present place, not from a stored one, so the blend can follow a goal
        // that moves with the player.
        lookAt.SetPosition(Vector3::Lerp(lookAt.position(), GetTargetFlyCombatPos(), progress));
    } else {
        const Vector3 place = lookAt.localPosition();
        lookAt.SetLocalPosition(Vector3::Lerp(place, {0, place.y, 0}, progress));
    }
}

}

/*
 * Applies a set of camera parameters from the scripts and carries the view over to them.
 * OnChangeViewMode reads the parameters through SetCameraParameter and then records the present
 * distance, position, rotation and field of view as starting values. Unless the change is to
 * happen at once, UpdateCameraPositionInChangeViewMode blends from those values along one curve
 * for each property, towards targets that may still move.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_math.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/slot_cursor.h"

namespace Draxen::Game
{

// A curve that ends below 1 could keep the camera outside the arrival tolerances for good, so the
// change is cut off after this time.
static constexpr float LongestViewChange = 2;  // seconds

void CameraView::OnChangeViewMode(const LuaJitArrAccess* luaParams)
{
    int index = 1;
    // The cursor moves the index on, so SetCameraParameter goes on with the slot after this one.
    const bool goesBehindPlayer = SlotCursor::Over(luaParams, index).Bool();
    SetCameraParameter(luaParams, index);
    startTimeInCVM = Time::time;
    startDisInCVM = currentDistance;
    startPosInCVM = targetPosition;
    if (const auto me = AppFacade::me()) {
        if (goesBehindPlayer && playerBody) targetRotation = WithinMovableWorld(playerBody->rotation() * defaultRotation);
        if (me->isInDiving() || me->isSwimming()) OnChangeDivingState();
        if (!me->isSwimming()) ReleaseTargetY();
    }
    // The rotation and field of view are taken from what is shown, so the blend starts without a
    // jump.
    startRotationInCVM = transform().rotation();
    startFOV = ShownFov();
}

void CameraView::SetCameraParameter(const LuaJitArrAccess* luaParams, int index)
{
    // The slots have no names, so the order of the reads is the contract with the scripts. A read
    // that is added, dropped or moved shifts the meaning of all later ones.
    SlotCursor slots = SlotCursor::Over(luaParams, index);
    gameViewMode = slots.Int();
    slots.Read(maxRotateAngle, pitchSensitivity, yawSensitivity, minPitch, maxPitch, moveSmoothTime);
    slots.Read(defaultDistance, originMinDistance, originMaxDistance, minDistanceMoveCamera);
    refreshDistance();
    const Vector3 angle = ReadCameraAngle(slots);
    // ReadCameraAngle has just set defaultAngle, so this can't move above it.
    defaultRotation = Quaternion::Euler(defaultAngle);

    const bool orthographic = slots.Int() == 1;
    SetIsOrthograhicCamera(orthographic, slots.Float());
    VirtualCameraProcessor::master().RenewProjection();  // a virtual camera in front keeps its own
    SetLuaFov(slots.Float());
    slots.Read(curveDistance, accelerationSpeed, accelerationMin, accelerationMax);
    slots.Read(naviRotateAngle, naviRotateStartAngle, naviRotateStartTime, dragDelayTime);
    slots.Read(flyNearModeTargetY, nearModeDist1, nearModeHeight1, flyNearModeHeight1, nearModeFov1, nearModeFov2);
    slots.Read(nearModeDist2, nearModeHeight2, flyNearModeHeight2, nearModeDist3);
    luaTargetY = slots.Float();
    PlaceTargetY(luaTargetY);
    threeDTargetY = slots.Float();
    enterNearModeDist = nearModeDist2;
    SetLookAtHeight(targetY);

    // Declarators are evaluated from left to right, so atOnce takes the earlier slot. As arguments
    // of one function call the order would not be fixed.
    const bool atOnce = slots.Bool(), keepsDistance = slots.Bool();
    // Either distance is held within the limits: a default of 8 with limits of 3 and 6 gives 6. A
    // kept distance isn't saved again.
    endDisInCVM = Mathx::Clamp(keepsDistance ? targetDistance : defaultDistance, minDistance, maxDistance);
    if (!keepsDistance) SetCurrentSavedDistance(endDisInCVM);
    slots.Read(disScaleTimeInCVM, posScaleTimeInCVM, rotateAngleScaleTimeInCVM);

    changeViewMode = !atOnce;
    atOnce ? SetCameraPositionImmediately(angle, endDisInCVM) : SetCameraPosition(angle, endDisInCVM);
    StopDodgeJumpCamera(false);
}

// The slots: whether the present angles stay; if not, the default angles, a count, and that many of pitch, yaw and roll.
Vector3 CameraView::ReadCameraAngle(SlotCursor& slots)
{
    Vector3 angle = targetRotation.EulerAngles();
    if (slots.Bool()) {
        defaultAngle = pose.eulerAngles();
    } else {
        defaultAngle = slots.Vector();
        const int count = slots.Int();
        if (count < 0 || count > 3) throw std::out_of_range(Format("The number of camera angles is out of range: {0}", count));
        // Angles beyond the count keep their present value. From (20, 90, 0), a count of 1 with
        // the value 35 gives (35, 90, 0).
        for (int i = 0; i < count; ++i) angle[i] = slots.Float();
    }
    originEulerX = angle.x;
    return angle;
}

float CameraView::GetMaxTimeInChangeViewMode() const
{
    // The result is the earliest end among the three curves, with maxTimeInCVM standing in for an
    // empty one. Ends at 0.5 and 0.8 and an empty curve with a maxTimeInCVM of 1 give 0.5.
    const auto end = [this](const AnimationCurve& curve) { return curve.length() > 0 ? LastKey(curve).time : maxTimeInCVM; };
    return std::min({end(dis2TimeInCVM), end(rotateAngle2TimeInCVM), end(pos2TimeInCVM)});
}

void CameraView::UpdateCameraPositionInChangeViewMode()
{
    if (!lookAtTransform) return;
    const float elapsed = Time::time - startTimeInCVM;
    // The scale stretches time and not the result: after 0.4 seconds, a scale of 2 reads the curve
    // at 0.8.
    const auto progress = [elapsed](const AnimationCurve& curve, float scale) { return EvaluateUpToEnd(curve, elapsed * scale); };

    SetCameraFov(Mathx::Lerp(startFOV, targetFOV, progress(fov2TimeInCVM, fovScaleTimeInCVM)));
    const float speed = scaleCameraDistance2Speed.Evaluate(std::abs(endDisInCVM - targetDistance));
    endDisInCVM = Mathx::MoveTowards(endDisInCVM, targetDistance, speed * Time::deltaTime);  // others may change it
    currentDistance = Mathx::Lerp(startDisInCVM, endDisInCVM, progress(dis2TimeInCVM, disScaleTimeInCVM));
    targetPosition = Vector3::Lerp(startPosInCVM, LookAtPosition(), progress(pos2TimeInCVM, posScaleTimeInCVM));
    SetCurveChange();
    const float turned = progress(rotateAngle2TimeInCVM, rotateAngleScaleTimeInCVM);
    const Vector3 angles = Quaternion::Lerp(startRotationInCVM, WantedRotation(), turned).EulerAngles();
    // The roll is dropped, because blending two rotations can bring in a tilt that neither has.
    pose.SetRotation(Quaternion::Euler(angles.x, angles.y, 0));
    PlaceBehindTarget(currentDistance);

    const bool hasArrived = std::abs(currentDistance - targetDistance) < 0.0001f &&
                            Vector3::Distance(targetPosition, LookAtPosition()) < 0.01f &&
                            Quaternion::Angle(pose.rotation(), WantedRotation()) < 0.1f;
    // The condition groups as (hasArrived or too late), and either one snaps to the target. The
    // collider check is left to the frames in between.
    hasArrived || elapsed > LongestViewChange ? SnapToTarget(targetDistance) : AdjustCameraPositionWithCollider();
}

}

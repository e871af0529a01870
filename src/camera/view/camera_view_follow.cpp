/*
 * Runs one frame of the follow camera and works out the two things the rest of it builds on, the
 * target point and the distance. The target point trails the look-at point, at a set speed or
 * through a spring solver. The distance has a current and a target value: as long as they differ,
 * the current one chases the target and other wishes wait. Once they agree, a manual zoom may
 * coast, and failing that the distance recommended for an area is faded in. Boss, social and
 * insight views set the target, and some keep the earlier one to return to.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/camera_math.h"
#include "camera/view/camera_socket_sping_solver.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

// Distances that differ by no more than this count as equal.
static constexpr float Tolerance = 0.0001f;
static constexpr float ScriptSpeedLifetime = 10, BossZoomLifetime = 2;  // seconds
static constexpr int UncheckedDiveState = 1;

// The order matters. The heights are eased before SetCurveChange reads them, and the distance is
// moved before it too, because height and pitch follow the distance. The combat shift comes after
// it and before the speed and position that use the look-at point.
void CameraView::UpdateMainPlayerCamera()
{
    isFollowing = true;
    // UpdateCameraInForbidChange is asked only under the ban, and its answer decides whether the
    // frame goes on.
    if (!lookAtTransform || (forbidChangeCamera && !UpdateCameraInForbidChange())) return;
    CheckEnterNearMode();
    UpdateCameraRotateInFPDMode();
    UpdateLerpTargetY();
    UpdateFootIKYOffset();
    UpdateInsightParams();
    UpdateAutoRotate();
    if (cameraWillMoving) {
        UpdateCameraDistance();
        UpdateTempTargetY();
        SetCurveChange();
        UpdateFlyCombatCamera();
        UpdateCameraSpeed();
        UpdateCameraRotate();
        UpdateCameraPosition();
        UpdateShake();
        UpdateFov();
        UpdateDefaultFOV();
    }
    AdjustCameraPositionWithCollider();
}

// ---- The target point

void CameraView::SetSocketSpeed(float x, float y, float z)
{
    socketSmoothSpeedX = x;
    socketSmoothSpeedY = y;
    socketSmoothSpeedZ = z;
}

void CameraView::SetCameraDelay(float speed)
{
    // UpdateCameraSpeed leaves this speed alone as long as the delay mode is on.
    cameraSpeed = speed;
    inCameraDelayMode = true;
}

void CameraView::UpdateCameraSpeed()
{
    if (inCameraDelayMode || !playerBody) return;
    const Vector3 lookAt = LookAtPosition(), playerPos = playerBody->position();
    cameraSpeed = EvaluateUpToEnd(cameraSpeedCurve, Vector3::Distance(lookAt, targetPosition));
    playerDown = lookAt.y < targetPosition.y;
    // The exchange hands back the place of the last call and stores the new one, so this is the
    // way walked since then.
    const float walked = Vector3::Distance(playerPos, std::exchange(lastPlayerPos, playerPos));
    // A frame without duration would divide by zero, so the ratio stays. Otherwise a way of 0.1 in
    // 0.02 seconds is looked up as a speed of 5, and slower walks than the curve's first key are
    // raised to it.
    if (Time::unscaledDeltaTime > 0)
        dragSpeedRatio =
            EvaluateUpToEnd(speedDragCurve, std::max(walked / Time::unscaledDeltaTime, FirstKey(speedDragCurve).time));
}

void CameraView::SetTargetPosition()
{
    const Vector3 lookAt = LookAtPosition();
    // The first call after the flag was cleared jumps to the look-at point, since a lag from an
    // outdated place would sweep the camera across the scene.
    if (!std::exchange(cameraSpeedInit, true)) {
        targetPosition = lookAt;
        return;
    }
    const Vector3 lag = lookAt - targetPosition;
    CheckDivingCameraHeight(lag);
    if (inCameraDelayMode) {
        targetPosition = Vector3::MoveTowards(targetPosition, lookAt, cameraSpeed * Time::deltaTime);
        // When he drops in a dodge the height is taken over at once, and the delay applies to the
        // level directions.
        if (const auto me = AppFacade::me(); lag.y < 0 && playerDown && me && me->isInDodge) targetPosition.y = lookAt.y;
    } else if (enableSocketForceSpeed) {
        // Forced speeds are fixed for each axis. Without them the solver gets a curve for each
        // axis instead.
        const Vector3 speeds{socketSmoothSpeedX, socketSmoothSpeedY, socketSmoothSpeedZ};
        targetPosition =
            CameraSocketSpingSolver::Calculate(targetPosition, lookAt, yaw(), speeds, socketSpeedMulti, Time::deltaTime);
    } else {
        targetPosition =
            CameraSocketSpingSolver::Calculate(targetPosition, lookAt, yaw(), socketSmoothSpeedCurveX, socketSmoothSpeedCurveY,
                                               socketSmoothSpeedCurveZ, socketSpeedMulti, Time::deltaTime);
    }
}

// A rising diver would lift the camera out of the water, so it tips as if it were dragged.
void CameraView::CheckDivingCameraHeight(Vector3 lag)
{
    const auto me = AppFacade::me();
    if (me && me->isInDiving() && me->diveActionState != UncheckedDiveState && lag.y > 0 && IsAtWaterSurface())
        DragCamera(divingOutOfWaterAvoidDragDelta);
}

// ---- The distance

float CameraView::currentSavedDistance() const
{
    // A value set through SetCurrentSavedDistance comes before the stored one, and the default
    // counts if neither exists.
    return preferredDistance ? *preferredDistance
                             : Utility::PrefsUtil::GetFloat(Utility::PrefsKey::SETTING_CAMERA_DISTANCE, defaultDistance);
}

void CameraView::SetCurrentSavedDistance(float distance)
{
    preferredDistance = distance;
    Utility::PrefsUtil::SetFloat(Utility::PrefsKey::SETTING_CAMERA_DISTANCE, distance);
}

void CameraView::refreshDistance()
{
    // The limits are taken from the original values, so repeated calls don't add up: 2 at a scale
    // of 1.5 is 3 however often this runs.
    minDistance = originMinDistance * minDistanceScale;
    maxDistance = originMaxDistance * maxDistanceScale;
}

void CameraView::OnPlayJump(bool jump)
{
    // The distance is frozen for the jump. Afterwards it moves from there to the target distance,
    // which the jump leaves as it was.
    forceDistanceMode = jump;
    if (jump) forceCameraDistance = currentDistance = lastCameraDistance;
}

void CameraView::ScaleCamera(float delta)
{
    if (timeScaleMode || changeViewMode || forbidChangeCamera || forbidManual || insightMode || monsterScalingCamera || IsInFPD())
        return;
    if (isSlgMode) {
        // A single call moves by slgDisChangeSpeed at most: at a limit of 2 a delta of 5 counts as
        // 2. The sum is then held within the map's own range.
        slgCurDis = Mathx::Clamp(slgCurDis + Mathx::Clamp(delta, -slgDisChangeSpeed, slgDisChangeSpeed), slgMinDis, slgMaxDis);
        return;
    }
    StopDodgeJumpCamera(false);
    // Direction and speed are noted here, and UpdateCameraDistance does the moving. Near mode gets
    // no new speed.
    scaleDirection = delta > 0 ? 1 : -1;
    if (!inNearMode) curScaleSpeed = scaleCameraDistance2Speed.Evaluate(std::abs(delta));
}

void CameraView::OnZoom(float delta)
{
    if (!AppFacade::cameraManager->isStageOpen()) ScaleCamera(delta);
}

void CameraView::UpdateCameraDistance()
{
    if (forceDistanceMode) {  // the area's recommendation waits
        monsterScalingCamera = false;
        currentDistance = forceCameraDistance;
        return;
    }
    // The wish is taken out here and FadeToAreaDistance puts it back if some way is left. Any
    // other move of the distance in this frame therefore drops it.
    const bool fades = std::exchange(isFadingToAreaRecommand, false);
    if (Time::time - configScaleTime > ScriptSpeedLifetime) configScaleTime = configScaleCameraSpeed = 0;
    if (std::abs(currentDistance - targetDistance) > Tolerance) {
        UpdateCameraDistanceWithTargetDistance();
        // A chase of the target ends a coasting zoom, which would otherwise go on from the new
        // distance.
        curScaleSpeed = 0;
        return;
    }
    currentDistance = targetDistance;
    monsterScalingCamera = false;
    if (SameRotation(RotationInMovableWorld(), targetRotation)) configScaleTime = configScaleCameraSpeed = 0;  // it only turned
    if (curScaleSpeed > Tolerance)
        UpdateCameraDistanceWithSpeed();
    else if (fades && !isInPhotographMode)
        FadeToAreaDistance();
}

void CameraView::UpdateCameraDistanceWithTargetDistance()
{
    const AnimationCurve& speedCurve = monsterScalingCamera ? battleDistance2Speed : scaleCameraDistance2Speed;
    const float blendSpeed = inFlyCombatLerping ? flyCombatScaleCameraSpeed : 0;
    // The first speed above zero wins: script, insight, combat blend, then the curve. The blend
    // runs on scaled time but the step below on unscaled time, so its speed is multiplied by the
    // time scale to arrive together with it.
    const float speed = configScaleCameraSpeed > 0    ? configScaleCameraSpeed
                        : insightScaleCameraSpeed > 0 ? insightScaleCameraSpeed
                        : blendSpeed > 0              ? blendSpeed * Time::timeScale
                                                      : speedCurve.Evaluate(std::abs(currentDistance - targetDistance));
    currentDistance = Mathx::MoveTowards(currentDistance, targetDistance, speed * Time::unscaledDeltaTime);

    if (std::abs(currentDistance - targetDistance) <= Tolerance) configScaleTime = configScaleCameraSpeed = 0;
    // After this the boss no longer blocks a manual zoom, and what is left of the way uses the
    // usual speed curve.
    if (Time::time - monsterScalingCameraTime > BossZoomLifetime) monsterScalingCamera = false;
}

// The zoom coasts and slows down evenly.
void CameraView::UpdateCameraDistanceWithSpeed()
{
    const float timeToRest = scaleSpeed2DecTime.Evaluate(curScaleSpeed);
    if (timeToRest < Tolerance) return;
    const float seconds = std::min(Time::unscaledDeltaTime, timeToRest);  // a long frame doesn't turn it round
    const float speedLost = curScaleSpeed / timeToRest * seconds;
    // The mean speed of the frame counts. At a speed of 4 with 2 seconds to rest, a frame of 0.1
    // loses 0.2 and covers (4 - 0.1) * 0.1 = 0.39.
    const float distance = currentDistance + scaleDirection * (curScaleSpeed - 0.5f * speedLost) * seconds;
    // Both distances are set alike. If they differed, the next frame would take it for a chase and
    // stop the zoom. ExitMonsterScaleCamera sets the boss limit to -1, so that the usual maximum
    // wins again.
    targetDistance = currentDistance = inFlyCombat
                                           ? Mathx::Clamp(distance, flyCombatMinDistance, flyCombatMaxDistance)
                                           : Mathx::Clamp(distance, minDistance, std::max(monsterMaxDistance, maxDistance));
    curScaleSpeed -= speedLost;
    if (curScaleSpeed <= 0.01f) curScaleSpeed = 0;  // at rest: nobody zooms any more
    UpdateTPDCameraSlider();
}

void CameraView::SetAreaRecommandDistance(float dist)
{
    if (!isFadingToAreaRecommand) areaFadingVelocity = 0;  // of a way that was broken off
    areaRecommandDistance = dist;
    isFadingToAreaRecommand = true;
}

void CameraView::FadeToAreaDistance()
{
    const float distance = Mathx::SmoothDamp(targetDistance, areaRecommandDistance, areaFadingVelocity, areaFadingSmoothTime,
                                             Mathx::Infinity, Time::deltaTime);
    // UpdateCameraDistance has taken the flag, so it has to be set again for the fade to go on in
    // the next frame.
    isFadingToAreaRecommand = std::abs(distance - areaRecommandDistance) > Tolerance;
    ResetDistance(distance);
}

void CameraView::EnterSocialPlatform(float dist)
{
    socialBackDistance = std::exchange(targetDistance, dist);
}

void CameraView::BeginMonsterScaleCamera(float cameraDisScale, float angleX)
{
    // Flight combat steers the distance itself and has its own one to return to.
    if (inFlyCombat) return;
    targetDistance = cameraDisScale;
    // Without the raised limit a zoom by hand would clamp the camera back to the usual maximum.
    if (cameraDisScale > maxDistance) monsterMaxDistance = cameraDisScale;
    SetTargetPitch(angleX);
    monsterScalingCamera = cameraWillMoving = true;  // it may have come to rest
    monsterScalingCameraTime = Time::time;
}

void CameraView::ExitMonsterScaleCamera()
{
    monsterMaxDistance = -1;
    monsterScalingCamera = false;
    targetDistance = std::min(targetDistance, maxDistance);
    LimitDistancesToReturnTo(0);
}

/// For whoever steers the view now: a close-up, photograph or boss in which he began may have ended meanwhile.
void CameraView::LimitDistancesToReturnTo(float least)
{
    // Negative values are left alone. With a least of 2, a maximum of 10 and a default of 6, a
    // saved 1 becomes 6 and a saved 12 becomes 10.
    for (float* saved :
         {&lastTPDDistance, &dungeonOriginDist, &socialBackDistance, &insightRecoverDistance, &flyCombatStartDistance})
        if (*saved >= 0) *saved = *saved < least ? defaultDistance : std::min(*saved, maxDistance);
}

// ---- The insight camera

void CameraView::EnterInsightCamera(float yOffsetAngle, float yOffsetHeight, float distance, float duration)
{
    insightMode = true;
    insightRecoverDistance = targetDistance;  // it may still be on its way back
    insightYOffsetAngle = yOffsetAngle;
    insightYOffsetHeight = yOffsetHeight;
    insightMovingDuration = duration;
    insightMovedTime = 0;
    targetDistance = distance;
    if (duration <= 0) {  // the offsets stay
        currentDistance = distance;
        insightScaleCameraSpeed = 0;
        return;
    }
    // Offsets and distance get even speeds that end together: an angle from 0 to 10 in 2 seconds
    // turns by 5 a second.
    insightYAngleSpeed = (yOffsetAngle - cameraYOffsetAngle) / duration;
    insightYHeightSpeed = (yOffsetHeight - cameraYOffsetHeight) / duration;
    insightScaleCameraSpeed = std::abs(distance - currentDistance) / duration;
}

void CameraView::QuitInsightCamera(float duration)
{
    if (!insightMode) return;  // there is no distance to return to
    // Read before the call below, which overwrites the saved distance and switches the mode on.
    // That is why both are cleared after it.
    const float before = insightRecoverDistance != fpdCameraDisatnce ? insightRecoverDistance : defaultDistance;
    EnterInsightCamera(0, 0, IsInFPD() ? fpdCameraDisatnce : before, duration);  // a photograph may begin or end meanwhile
    if (duration <= 0) cameraYOffsetAngle = cameraYOffsetHeight = 0;
    insightRecoverDistance = 0;
    insightMode = false;
}

void CameraView::UpdateInsightParams()
{
    // The duration decides, not insightMode, so the way back still runs after QuitInsightCamera
    // has cleared the mode.
    if (insightMovingDuration <= 0) return;
    insightMovedTime += Time::unscaledDeltaTime;  // as the distance
    if (insightMovedTime < insightMovingDuration) {
        cameraYOffsetAngle += Time::unscaledDeltaTime * insightYAngleSpeed;
        cameraYOffsetHeight += Time::unscaledDeltaTime * insightYHeightSpeed;
        return;
    }
    // The last step sets the goals themselves, so the sum of uneven frames leaves no remainder.
    // Clearing the speed below gives the distance back to the usual curve.
    cameraYOffsetAngle = std::exchange(insightYOffsetAngle, 0.0f);
    cameraYOffsetHeight = std::exchange(insightYOffsetHeight, 0.0f);
    insightMovedTime = insightMovingDuration = insightScaleCameraSpeed = 0;
}

}

/*
 * Describes the members of CameraView and the values of CameraViewType to a TypeBuilder, each
 * under a name given as text. CameraView::Describe runs through one function per group of members,
 * and the object at the very end ties both types to their registration. A plain member goes in by
 * its pointer with Field or Saved. A value nested in a blend, or one whose read or write takes
 * more than a plain access, goes in as a Property with a getter and a setter. The nested ones
 * share Reach, so reading and writing follow the same path.
 */
#include "camera/view/camera_view.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

using V = CameraView;

/// Follows a path of members from an object.
template <auto First, auto... Rest>
static auto& Reach(auto& owner)
{
    // Each call uses up one step, so the path fixBlend, to, fov ends at view.fixBlend.to.fov. With
    // an ordinary if, the last call would still try to instantiate Reach without a member and fail
    // to compile. The result is a reference, which lets a setter assign through it.
    if constexpr (sizeof...(Rest) == 0)
        return owner.*First;
    else
        return Reach<Rest...>(owner.*First);
}

/// A member of a member, under a name of its own.
template <auto... Path>
static void DescribeNested(TypeBuilder<V>& t, const char* name)
{
    using Member = std::remove_reference_t<decltype(Reach<Path...>(std::declval<V&>()))>;
    // A pointer to member can't name a member of a member, hence the getter and setter pair. The
    // getter's deduced return type drops the reference, so it hands out a copy, and changing that
    // copy leaves the view alone. The path is part of the template, so neither lambda needs to
    // capture anything.
    t.Property(name, [](V& view) { return Reach<Path...>(view); }, [](V& view, Member value) { Reach<Path...>(view) = value; });
}

// The expression yields a reference to the blend. It has to be stripped because the result is used
// as a class name further down, to form pointers to from, to and duration.
template <auto Blend>
using BlendOf = std::remove_reference_t<decltype(std::declval<V&>().*Blend)>;

// Registers one end of a blend under three names. They come in whole, not built from a prefix,
// because they follow no single pattern: the dialogue's end is questPos where the fixed shot's is
// fixEndPos, and the animation writes FOV in capitals.
template <auto Blend, bool IsStart>
static void DescribeShot(TypeBuilder<V>& t, const char* position, const char* rotation, const char* fov)
{
    using ShotType = decltype(BlendOf<Blend>::from);
    // Used as a template argument, so it must be a constant. Both ends need the same type: the
    // choice has to yield one pointer type, and ShotType is taken from the start alone.
    constexpr auto End = IsStart ? &BlendOf<Blend>::from : &BlendOf<Blend>::to;
    DescribeNested<Blend, End, &ShotType::position>(t, position);
    DescribeNested<Blend, End, &ShotType::rotation>(t, rotation);
    DescribeNested<Blend, End, &ShotType::fov>(t, fov);
}

// Kept apart from DescribeShot, which is called twice for a blend while the blend has one
// duration.
template <auto Blend>
static void DescribeDuration(TypeBuilder<V>& t, const char* name)
{
    DescribeNested<Blend, &BlendOf<Blend>::duration>(t, name);
}

// One function for each record of camera_view_state.h.

static void DescribeNodes(TypeBuilder<V>& t)
{
    t.Field("targetCamera", &V::targetCamera);
    t.Field("cachedTransform", &V::cachedTransform);
    t.Field("cameraTransform", &V::cameraTransform);
    t.Field("displayCameraSetting", &V::displayCameraSetting);
    // May be null: UpdateAutoRotate then leaves the camera as it is, and SetCameraAutoRatate falls
    // back to the zero position. The navigation step uses it unchecked and relies on that earlier
    // test.
    t.Field("playerBody", &V::playerBody);
    // A read gives the member as it stands, but a write goes through ChangeCameraLookAt, so
    // setting it by name runs the same code as a direct call. A plain Field would skip that.
    t.Property("lookAtTransform", [](const V& view) { return view.lookAtTransform; }, &V::ChangeCameraLookAt);
    t.Field("originLookAtTransform", &V::originLookAtTransform);
    t.Field("tempLookAtTransform", &V::tempLookAtTransform);
    t.Field("lookAtHeadTransform", &V::lookAtHeadTransform);
    // Optional for the collision test: when it's null, one blocked line from the look-at point is
    // enough to move the camera.
    t.Field("lookAtTopTransform", &V::lookAtTopTransform);
    t.Field("lookAtBottomTransform", &V::lookAtBottomTransform);
}

static void DescribeFollow(TypeBuilder<V>& t)
{
    t.Field("gameViewMode", &V::gameViewMode);
    t.Saved("defaultAngle", &V::defaultAngle);
    t.Field("defaultRotation", &V::defaultRotation);
    // An automatic turn writes this after moving the pose. Unless the turn tilts or hasReturned is
    // set, it combines the wanted pitch with the pose's yaw, so it can differ from the rotation on
    // screen.
    t.Field("targetRotation", &V::targetRotation);
    t.Field("tmpLocalRotation", &V::tmpLocalRotation);
    t.Field("cameraEulerYDiff", &V::cameraEulerYDiff);
    t.Field("currentRotateZ", &V::currentRotateZ);
    t.Field("targetRotateZ", &V::targetRotateZ);
    t.Field("cameraYOffsetAngle", &V::cameraYOffsetAngle);
    t.Field("cameraYOffsetHeight", &V::cameraYOffsetHeight);
    t.Saved("dragCameraAngle2Time", &V::dragCameraAngle2Time);
    t.Saved("battleAngle2Time", &V::battleAngle2Time);
    t.Field("targetPosition", &V::targetPosition);
    t.Field("cameraSpeedInit", &V::cameraSpeedInit);
    t.Saved("socketSmoothSpeedCurveX", &V::socketSmoothSpeedCurveX);
    t.Saved("socketSmoothSpeedCurveY", &V::socketSmoothSpeedCurveY);
    t.Saved("socketSmoothSpeedCurveZ", &V::socketSmoothSpeedCurveZ);
    t.Saved("enableSocketForceSpeed", &V::enableSocketForceSpeed);
    t.Saved("socketSmoothSpeedX", &V::socketSmoothSpeedX);
    t.Saved("socketSmoothSpeedY", &V::socketSmoothSpeedY);
    t.Saved("socketSmoothSpeedZ", &V::socketSmoothSpeedZ);
    t.Saved("socketSpeedMulti", &V::socketSpeedMulti);
    t.Field("inCameraDelayMode", &V::inCameraDelayMode);
    t.Saved("cameraSpeed", &V::cameraSpeed);
    t.Saved("cameraSpeedCurve", &V::cameraSpeedCurve);
    t.Field("lastPlayerPos", &V::lastPlayerPos);
    t.Field("playerDown", &V::playerDown);
}

static void DescribeDistance(TypeBuilder<V>& t)
{
    t.Saved("defaultDistance", &V::defaultDistance);
    // The collision code reads this but doesn't shorten it, so the camera can go back out once an
    // obstacle is gone. The shortened distance is kept in lastCameraDistance.
    t.Field("currentDistance", &V::currentDistance);
    t.Field("targetDistance", &V::targetDistance);
    t.Saved("minDistance", &V::minDistance);
    t.Saved("maxDistance", &V::maxDistance);
    t.Saved("originMinDistance", &V::originMinDistance);
    t.Saved("originMaxDistance", &V::originMaxDistance);
    t.Saved("minDistanceScale", &V::minDistanceScale);
    t.Saved("maxDistanceScale", &V::maxDistanceScale);
    t.Saved("scaleCameraDistance2Speed", &V::scaleCameraDistance2Speed);
    t.Saved("battleDistance2Speed", &V::battleDistance2Speed);
    t.Saved("scaleSpeed2DecTime", &V::scaleSpeed2DecTime);
    t.Field("curScaleSpeed", &V::curScaleSpeed);
    t.Field("scaleDirection", &V::scaleDirection);
    t.Field("forceDistanceMode", &V::forceDistanceMode);
    t.Field("forceCameraDistance", &V::forceCameraDistance);
    t.Field("socialBackDistance", &V::socialBackDistance);
    t.Field("monsterScalingCamera", &V::monsterScalingCamera);
    t.Field("monsterScalingCameraTime", &V::monsterScalingCameraTime);
    t.Field("monsterMaxDistance", &V::monsterMaxDistance);
    t.Field("areaRecommandDistance", &V::areaRecommandDistance);
    t.Field("areaFadingVelocity", &V::areaFadingVelocity);
    // This name and the next reach the same member, so a write through one shows up in the other.
    t.Field("lastFadingToAreaRecommand", &V::isFadingToAreaRecommand);
    t.Field("isFadingToAreaRecommand", &V::isFadingToAreaRecommand);
}

static void DescribeHeight(TypeBuilder<V>& t)
{
    t.Field("targetY", &V::targetY);
    t.Field("luaTargetY", &V::luaTargetY);
    t.Field("threeDTargetY", &V::threeDTargetY);
    t.Saved("curveDistance", &V::curveDistance);
    t.Saved("threeDYCurve", &V::threeDYCurve);
    t.Saved("twoPFiveYCurve", &V::twoPFiveYCurve);
    t.Saved("twoPFiveEulerCurve", &V::twoPFiveEulerCurve);
    t.Field("originEulerX", &V::originEulerX);
    // The member has to be resolved with Find, so a read returns what Find gives and not the
    // member itself. A write goes through ChangeCameraTarget.
    t.Property("tempTraget", [](const V& view) { return view.tempTraget.Find(); }, &V::ChangeCameraTarget);
    t.Field("footIKActiveTargetY", &V::footIKActiveTargetY);
    t.Field("footIKOffsetY", &V::footIKOffsetY);
    t.Field("swimTargetY", &V::swimTargetY);
    t.Field("divingTargetY", &V::divingTargetY);
    t.Field("flyTargetY", &V::flyTargetY);
    t.Field("needUpdateSwimTargetY", &V::needUpdateSwimTargetY);
    t.Field("needUpdateDivingTargetY", &V::needUpdateDivingTargetY);
    t.Field("needUpdateEnterFlyTargetY", &V::needUpdateEnterFlyTargetY);
    t.Field("needUpdateExitFlyTargetY", &V::needUpdateExitFlyTargetY);
}

static void DescribeMotion(TypeBuilder<V>& t)
{
    t.Field("cameraMoving", &V::cameraMoving);
    t.Field("cameraWillMoving", &V::cameraWillMoving);
    t.Field("needMovingCamera", &V::needMovingCamera);
    t.Field("lastCameraPos", &V::lastCameraPos);
    t.Field("lastLookAtPosition", &V::lastLookAtPosition);
    t.Field("lastCameraRot", &V::lastCameraRot);
    t.Field("lastTargetRot", &V::lastTargetRot);
    t.Field("lastTargetDistance", &V::lastTargetDistance);
    t.Field("lastTargetY", &V::lastTargetY);
    t.Field("lastCameraYOffsetAngle", &V::lastCameraYOffsetAngle);
    t.Field("lastCameraYOffsetHeight", &V::lastCameraYOffsetHeight);
}

static void DescribeScriptControl(TypeBuilder<V>& t)
{
    // Makes UpdateAutoRotate return at once without cancelling anything: needAutoRotate and
    // needNaviRotate keep their values, so an armed turn can go on when this is cleared.
    t.Field("forbidManual", &V::forbidManual);
    t.Field("followBone", &V::followBone);
    t.Field("dungeonOriginEuler", &V::dungeonOriginEuler);
    t.Field("dungeonOriginDist", &V::dungeonOriginDist);
    t.Field("configScaleCameraSpeed", &V::configScaleCameraSpeed);
    t.Field("configScaleTime", &V::configScaleTime);
}

static void DescribeDrag(TypeBuilder<V>& t)
{
    t.Saved("pitchSensitivity", &V::pitchSensitivity);
    t.Saved("yawSensitivity", &V::yawSensitivity);
    t.Saved("nearYawSensitivity", &V::nearYawSensitivity);
    // Signed degrees: a pitch of 350 has to become -10 before it's compared with this limit or the
    // next. An automatic turn clamps its goal to them only when it tilts, in flight or diving.
    t.Saved("minPitch", &V::minPitch);
    t.Saved("maxPitch", &V::maxPitch);
    t.Saved("minDragDegree", &V::minDragDegree);
    t.Saved("dragDelayTime", &V::dragDelayTime);
    t.Saved("speedDragCurve", &V::speedDragCurve);
    t.Field("dragSpeedRatio", &V::dragSpeedRatio);
    t.Saved("divingWaterSurfaceOffset", &V::divingWaterSurfaceOffset);
    t.Saved("divingOutOfWaterAvoidDragDelta", &V::divingOutOfWaterAvoidDragDelta);
    t.Field("lockXMode", &V::lockXMode);
    t.Field("cameraDragging", &V::cameraDragging);
    t.Field("lastDragDir", &V::lastDragDir);
    t.Field("lastDragStartTime", &V::lastDragStartTime);
    t.Field("forbidDragTime", &V::forbidDragTime);
    t.Field("floatCameraRotating", &V::floatCameraRotating);
    t.Field("floatBackUpRot", &V::floatBackUpRot);
}

static void DescribeLens(TypeBuilder<V>& t)
{
    t.Field("isOrthographic", &V::isOrthographic);
    t.Field("targetFOV", &V::targetFOV);
    t.Field("luaInitFOV", &V::luaInitFOV);
    t.Field("luaSceneFov", &V::luaSceneFov);
    t.Field("FOVCurve", &V::FOVCurve);
    t.Field("FOVCurveOrigin", &V::FOVCurveOrigin);
    t.Saved("evaluateFovByDistanceOn", &V::evaluateFovByDistanceOn);
}

static void DescribeShake(TypeBuilder<V>& t)
{
    t.Saved("shakeScaleCurve", &V::shakeScaleCurve);
    t.Field("shakeAni", &V::shakeAni);
    t.Field("shakeTarget", &V::shakeTarget);
    t.Field("shakeCurve", &V::shakeCurve);
    t.Field("shakeReduction", &V::shakeReduction);
    t.Field("playerEuler", &V::playerEuler);
    t.Field("cameraShaking", &V::cameraShaking);
    t.Field("fovShaking", &V::fovShaking);
    t.Field("forbidShake", &V::forbidShake);
}

static void DescribeCollision(TypeBuilder<V>& t)
{
    // Used for the sphere at the camera, at the look-at point and along the way between them, and
    // handed to the solver as well. In the simpler test, a larger value also makes the look-at
    // point itself count as blocked sooner, which puts the camera on it with the player hidden.
    t.Saved("cameraRadius", &V::cameraRadius);
    t.Saved("minDistanceMoveCamera", &V::minDistanceMoveCamera);
    t.Saved("cameraDistanceJumpThreshold", &V::cameraDistanceJumpThreshold);
    t.Field("lastCameraDistance", &V::lastCameraDistance);
    t.Field("lastCheckInWaterPos", &V::lastCheckInWaterPos);
    // Not enough by itself: the solver runs only if the game config also switches on
    // CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION. Otherwise the single line check does the work,
    // and the settings from here down to crossObstacleSpeed don't affect it.
    t.Saved("enableCOASovler", &V::enableCOASovler);
    t.Saved("coaViolenceModel", &V::coaViolenceModel);
    t.Saved("enableSmoothCross", &V::enableSmoothCross);
    t.Saved("enableMultiCheck", &V::enableMultiCheck);
    t.Saved("coaSlowRecover", &V::coaSlowRecover);
    t.Saved("coaPasteOutSpeed", &V::coaPasteOutSpeed);
    t.Saved("adjustRecoverSpeedMulti", &V::adjustRecoverSpeedMulti);
    t.Saved("crossObstacleSpeed", &V::crossObstacleSpeed);
    // A write through this name changes the member alone; SetCOAParam is what also passes the
    // number to the solver.
    t.Saved("coaRayCount", &V::coaRayCount);
    t.Saved("cameraAdjustRecoverSpeed", &V::cameraAdjustRecoverSpeed);
}

static void DescribeAutoRotation(TypeBuilder<V>& t)
{
    // In degrees. The left limits apply when the target appears left of the player on screen, the
    // right ones otherwise. With a start of 40 and a stop of 10, a target 25 to the side at a
    // fitting height starts no turn, yet keeps a running one going.
    t.Saved("autoRotateLeftStartAngle", &V::autoRotateLeftStartAngle);
    t.Saved("autoRotateRightStartAngle", &V::autoRotateRightStartAngle);
    t.Saved("autoRotateLeftStopAngle", &V::autoRotateLeftStopAngle);
    t.Saved("autoRotateRightStopAngle", &V::autoRotateRightStopAngle);
    t.Saved("autoRotateStartDistance", &V::autoRotateStartDistance);
    // A fraction of the viewport's height, not a percentage: 0.2 accepts heights from 0.3 to 0.7,
    // and 0.5 reaches the edges of the screen.
    t.Saved("autoRotateStartUpPercent", &V::autoRotateStartUpPercent);
    t.Saved("autoRotateStopUpPercent", &V::autoRotateStopUpPercent);
    t.Saved("rotateSpeedUpTime", &V::rotateSpeedUpTime);
    t.Saved("autoRotateSpeedScale", &V::autoRotateSpeedScale);
    // Read at the angle between the camera's forward and the wanted direction, then multiplied by
    // autoRotateSpeedScale and the ramp. That result times the frame time is the share of the
    // remaining turn made in one frame: 3 at 0.02 seconds gives 6 percent.
    t.Saved("autoRotateSpeedCurve", &V::autoRotateSpeedCurve);
    // The band that KeepSideOfBand gets in the new flying combat mode. It's applied with both
    // signs, so it has to be positive to form a band around level.
    t.Saved("newFlyCombatAngleXDivider", &V::newFlyCombatAngleXDivider);
    t.Field("needAutoRotate", &V::needAutoRotate);
    t.Field("selfPos", &V::selfPos);
    t.Field("targetPos", &V::targetPos);
    t.Field("rotateStartTime", &V::rotateStartTime);
    t.Saved("naviRotateAngle", &V::naviRotateAngle);
    t.Saved("naviRotateStartAngle", &V::naviRotateStartAngle);
    t.Saved("naviRotateStartTime", &V::naviRotateStartTime);
    t.Field("needNaviRotate", &V::needNaviRotate);
    t.Field("naviRotateStart", &V::naviRotateStart);
    t.Field("naviRotating", &V::naviRotating);
    t.Field("naviW", &V::naviW);
    // Doubles as a flag: 0 means that no wait is running, and the next navigation step then notes
    // the heading and the time anew.
    t.Field("naviWTime", &V::naviWTime);
    t.Field("pausedW", &V::pausedW);
}

static void DescribeViewChange(TypeBuilder<V>& t)
{
    t.Saved("dis2TimeInCVM", &V::dis2TimeInCVM);
    t.Saved("pos2TimeInCVM", &V::pos2TimeInCVM);
    t.Saved("rotateAngle2TimeInCVM", &V::rotateAngle2TimeInCVM);
    t.Saved("fov2TimeInCVM", &V::fov2TimeInCVM);
    t.Saved("disScaleTimeInCVM", &V::disScaleTimeInCVM);
    t.Saved("posScaleTimeInCVM", &V::posScaleTimeInCVM);
    t.Saved("rotateAngleScaleTimeInCVM", &V::rotateAngleScaleTimeInCVM);
    t.Saved("fovScaleTimeInCVM", &V::fovScaleTimeInCVM);
    t.Saved("maxTimeInCVM", &V::maxTimeInCVM);
    t.Field("changeViewMode", &V::changeViewMode);
    t.Field("startTimeInCVM", &V::startTimeInCVM);
    t.Field("startDisInCVM", &V::startDisInCVM);
    t.Field("startFOV", &V::startFOV);
    t.Field("startPosInCVM", &V::startPosInCVM);
    t.Field("startRotationInCVM", &V::startRotationInCVM);
}

static void DescribeDodge(TypeBuilder<V>& t)
{
    t.Field("forbidChangeCamera", &V::forbidChangeCamera);
    t.Field("dodgeCameraResetStartTime", &V::dodgeCameraResetStartTime);
    t.Field("dodgeCameraResetTime", &V::dodgeCameraResetTime);
    t.Field("dodgeLerpChanged", &V::dodgeLerpChanged);
    t.Field("inDodgeCameraLerp", &V::inDodgeCameraLerp);
    t.Field("dodgeCameraLerpReset", &V::dodgeCameraLerpReset);
    t.Field("dodgeLerpDegree", &V::dodgeLerpDegree);
    t.Field("dodgeLerpTime", &V::dodgeLerpTime);
    t.Field("dodgeLerpStartTime", &V::dodgeLerpStartTime);
}

static void DescribeInsight(TypeBuilder<V>& t)
{
    t.Field("insightMode", &V::insightMode);
    t.Field("insightMovedTime", &V::insightMovedTime);
    t.Field("insightMovingDuration", &V::insightMovingDuration);
    t.Field("insightRecoverDistance", &V::insightRecoverDistance);
    t.Field("insightYOffsetAngle", &V::insightYOffsetAngle);
    t.Field("insightYOffsetHeight", &V::insightYOffsetHeight);
    t.Field("insightScaleCameraSpeed", &V::insightScaleCameraSpeed);
    t.Field("insightYAngleSpeed", &V::insightYAngleSpeed);
    t.Field("insightYHeightSpeed", &V::insightYHeightSpeed);
}

static void DescribeFlight(TypeBuilder<V>& t)
{
    t.Saved("flyTargetYRatio", &V::flyTargetYRatio);
    t.Saved("enterFlyTargetYWait", &V::enterFlyTargetYWait);
    t.Saved("enterFlyTargetYLerp", &V::enterFlyTargetYLerp);
    t.Saved("exitFlyTargetYLerp", &V::exitFlyTargetYLerp);
    t.Saved("flyZStartLerp", &V::flyZStartLerp);
    t.Saved("flyZStopLerp", &V::flyZStopLerp);
    t.Saved("revertBoostFOVSpeed", &V::revertBoostFOVSpeed);
    t.Saved("enterBoostFOVCurve", &V::enterBoostFOVCurve);
    t.Field("enterFOVLerp", &V::enterFOVLerp);
    t.Field("exitFOVLerp", &V::exitFOVLerp);
    t.Field("enterFOVTime", &V::enterFOVTime);
    t.Field("enterFOVVal", &V::enterFOVVal);
    t.Field("lerpFOVRatio", &V::lerpFOVRatio);
    t.Field("inFlyCombat", &V::inFlyCombat);
    t.Field("inFlyCombatLerping", &V::inFlyCombatLerping);
    t.Field("flyCombatLerpingStartTime", &V::flyCombatLerpingStartTime);
    t.Field("flyCombatLerpingEndTime", &V::flyCombatLerpingEndTime);
    t.Field("flyCombatOffset", &V::flyCombatOffset);
    t.Field("flyCombatRotateSpeed", &V::flyCombatRotateSpeed);
    t.Field("flyCombatStartDistance", &V::flyCombatStartDistance);
    t.Field("flyCombatDistance", &V::flyCombatDistance);
    t.Field("flyCombatMinDistance", &V::flyCombatMinDistance);
    t.Field("flyCombatMaxDistance", &V::flyCombatMaxDistance);
}

static void DescribeFixed(TypeBuilder<V>& t)
{
    t.Field("inFixCameraMode", &V::inFixCameraMode);
    t.Field("fixCameraSmooth", &V::fixCameraSmooth);
    t.Field("fovAfterShot", &V::fovAfterShot);
    t.Field("fixSmoothStartTime", &V::fixSmoothStartTime);
    // The flag picks the end of the blend, so fixStartPos stands for fixBlend.from.position and
    // fixEndPos for fixBlend.to.position. Swapping the flags would still compile and exchange the
    // two ends.
    DescribeShot<&V::fixBlend, true>(t, "fixStartPos", "fixStartRot", "fixStartFov");
    DescribeShot<&V::fixBlend, false>(t, "fixEndPos", "fixEndRot", "fixEndFov");
    DescribeDuration<&V::fixBlend>(t, "fixSmoothTime");
}

static void DescribeStrategyMap(TypeBuilder<V>& t)
{
    t.Field("isSlgMode", &V::isSlgMode);
    t.Field("slgLookAtPosition", &V::slgLookAtPosition);
    t.Field("slgAngle", &V::slgAngle);
    t.Saved("slgCurDis", &V::slgCurDis);
    t.Saved("slgMinDis", &V::slgMinDis);
    t.Saved("slgMaxDis", &V::slgMaxDis);
    t.Saved("slgMoveSpeed", &V::slgMoveSpeed);
    t.Saved("slgDisChangeSpeed", &V::slgDisChangeSpeed);
}

static void DescribeDialogue(TypeBuilder<V>& t)
{
    t.Field("questCameraMode", &V::questCameraMode);
    t.Field("questStartTime", &V::questStartTime);
    DescribeShot<&V::questBlend, true>(t, "questStartPos", "questStartRot", "questStartFov");
    // The names of this end have no End in them: questPos is where the blend leads, not the
    // current position.
    DescribeShot<&V::questBlend, false>(t, "questPos", "questRot", "questFov");
    DescribeDuration<&V::questBlend>(t, "questDuration");
    t.Field("isAdjustRot", &V::isAdjustRot);
    t.Field("rotStartTime", &V::rotStartTime);
    t.Field("rotDuration", &V::rotDuration);
    t.Field("rotDir", &V::rotDir);
    t.Field("startYawX", &V::startYawX);
    t.Field("startYaw", &V::startYaw);
    t.Field("deltaYaw", &V::deltaYaw);
    t.Field("isEnableQuestGyro", &V::isEnableQuestGyro);
    t.Field("rotateCenter", &V::rotateCenter);
    t.Saved("gyroSensitive", &V::gyroSensitive);
    t.Saved("yawRestraint", &V::yawRestraint);
    t.Saved("pitchRestraint", &V::pitchRestraint);
    t.Field("gyroRotation", &V::gyroRotation);
    t.Field("lastPitch", &V::lastPitch);
    t.Field("lastYaw", &V::lastYaw);
    t.Field("deltaX", &V::deltaX);
    t.Field("deltaY", &V::deltaY);
}

static void DescribeGyroFrame(TypeBuilder<V>& t)
{
    t.Field("cameraBase", &V::cameraBase);
    t.Field("calibration", &V::calibration);
    t.Field("referanceRotation", &V::referanceRotation);
}

static void DescribeQte(TypeBuilder<V>& t)
{
    t.Field("qteTimelineCameraMode", &V::qteTimelineCameraMode);
    t.Field("qteClipCameraMode", &V::qteClipCameraMode);
    t.Field("qteAutoQuitClip", &V::qteAutoQuitClip);
    t.Field("qteLerpCamera", &V::qteLerpCamera);
    t.Field("qteLerpStartTime", &V::qteLerpStartTime);
    DescribeShot<&V::qteBlend, true>(t, "qteStartPos", "qteStartRot", "qteStartFov");
    DescribeShot<&V::qteBlend, false>(t, "qteTargetPos", "qteTargetRot", "qteTargetFov");
    DescribeDuration<&V::qteBlend>(t, "qteLerpDuration");
}

static void DescribeTimeScale(TypeBuilder<V>& t)
{
    t.Field("timeScaleMode", &V::timeScaleMode);
    t.Field("timeScaleStartTime", &V::timeScaleStartTime);
    t.Field("timeScaleDutation", &V::timeScaleDutation);
    t.Field("timeScaleStartY", &V::timeScaleStartY);
    t.Saved("timeScaleAngle", &V::timeScaleAngle);
    t.Field("timeScaleModelTargetMonsterPosition", &V::timeScaleModelTargetMonsterPosition);
    t.Field("timeScaleTween", &V::timeScaleTween);
    t.Field("targetTimeScale", &V::targetTimeScale);
    t.Field("readTimeScaleStartTime", &V::readTimeScaleStartTime);
    t.Field("realTimeDuration", &V::realTimeDuration);
}

static void DescribeScriptedMoves(TypeBuilder<V>& t)
{
    // One name covers two flags. A read is true if either is set, and a write sets both: with only
    // resettingMinigame set it reads true, and writing that true back sets resettingCamera too.
    // Reading the value and restoring it later therefore needn't bring back the same pair.
    t.Property(
        "resettingCamera", [](const V& view) { return view.resettingCamera || view.resettingMinigame; },
        [](V& view, bool resetting) { view.resettingCamera = view.resettingMinigame = resetting; });
    t.Field("isPlayingCameraAnim", &V::isPlayingCameraAnim);
    t.Field("playingClip", &V::playingClip);
    t.Field("animTimer", &V::animTimer);
    DescribeShot<&V::animBlend, true>(t, "animOrigPos", "animOrigRot", "animOrigFOV");
    DescribeShot<&V::animBlend, false>(t, "animTargetPos", "animTargetRot", "animTargetFOV");
    // This name and animExitTime both stand for animBlend.duration, so whichever is written last
    // decides both and they can't hold different times.
    DescribeDuration<&V::animBlend>(t, "animEnterTime");
    DescribeDuration<&V::animBlend>(t, "animExitTime");
    t.Field("isPlayingMinigame", &V::isPlayingMinigame);
    t.Field("minigameTimer", &V::minigameTimer);
    DescribeShot<&V::minigameBlend, true>(t, "minigameOrigPos", "minigameOrigRot", "minigameOrigFOV");
    DescribeShot<&V::minigameBlend, false>(t, "minigameTargetPos", "minigameTargetRot", "minigameTargetFOV");
    DescribeDuration<&V::minigameBlend>(t, "minigameTransferTime");
    // This member is a single shot and not a blend, so DescribeShot doesn't fit and the path has
    // one step less. The shot's type is therefore named outright here instead of being taken from
    // a blend.
    DescribeNested<&V::shotBeforeOthers, &QuaternionShot::position>(t, "minigameSavedPos");
    DescribeNested<&V::shotBeforeOthers, &QuaternionShot::rotation>(t, "minigameSavedRot");
}

static void DescribePhotograph(TypeBuilder<V>& t)
{
    t.Saved("baseFOV", &V::baseFOV);
    t.Saved("defaultFOV", &V::defaultFOV);
    t.Saved("minFov", &V::minFov);
    t.Saved("maxFov", &V::maxFov);
    t.Saved("defaultEnterDistance", &V::defaultEnterDistance);
    t.Saved("enterAnimationDistance", &V::enterAnimationDistance);
    t.Saved("resetDistance", &V::resetDistance);
    t.Field("fpdCameraDisatnce", &V::fpdCameraDisatnce);
    t.Field("lastTPDDistance", &V::lastTPDDistance);
    t.Field("cameraDiscernMin", &V::cameraDiscernMin);
    t.Field("cameraDiscernMax", &V::cameraDiscernMax);
    t.Field("questDiscernMin", &V::questDiscernMin);
    t.Field("questDiscernMax", &V::questDiscernMax);
    t.Saved("boundRatio", &V::boundRatio);
    t.Saved("gyroMaxPatch", &V::gyroMaxPatch);
    t.Saved("angleWarningLimit", &V::angleWarningLimit);
    t.Saved("cameraDragSensitivity", &V::cameraDragSensitivity);
    t.Saved("cameraYOffsetAngleSensitivity", &V::cameraYOffsetAngleSensitivity);
    t.Saved("cameraYOffsetHeightSensitivity", &V::cameraYOffsetHeightSensitivity);
    t.Field("isInPhotographMode", &V::isInPhotographMode);
    t.Field("curCameraView", &V::curCameraView);
    t.Field("isInPhotographShow", &V::isInPhotographShow);
    t.Field("photoGraphPatchWaring", &V::photoGraphPatchWaring);
}

static void DescribeNear(TypeBuilder<V>& t)
{
    t.Saved("enterNearModeDist", &V::enterNearModeDist);
    t.Saved("nearModeDist2", &V::nearModeDist2);
    t.Saved("outNearResetSpeed", &V::outNearResetSpeed);
    // Neither SetCameraAutoRatate nor OnNaviStart arms a turn while this is set, but
    // UpdateAutoRotate doesn't check it, so it doesn't hold back a turn armed before.
    t.Field("inNearMode", &V::inNearMode);
    // PullInFrontOfObstacle then ignores cameraRadius, though NeedAdjustCameraPositionWithCollider
    // still uses the radius to decide whether anything is in the way.
    t.Field("nearModeRideCollider", &V::nearModeRideCollider);
}

static void DescribeStickMove(TypeBuilder<V>& t)
{
    t.Field("isInCameraStickMove", &V::isInCameraStickMove);
    t.Saved("stickMoveDampFactor", &V::stickMoveDampFactor);
    t.Field("stickMoveLastPos", &V::stickMoveLastPos);
    t.Field("stickMoveLastFov", &V::stickMoveLastFov);
    t.Field("stickMoveLastDistance", &V::stickMoveLastDistance);
}

// Some of these have close relatives in other groups: nearModeDist2 is in DescribeNear, and
// flyZStartLerp is in DescribeFlight. Look there too before adding a name.
static void DescribeKept(TypeBuilder<V>& t)
{
    t.Saved("maxRotateAngle", &V::maxRotateAngle);
    t.Saved("moveSmoothTime", &V::moveSmoothTime);
    t.Saved("maxScaleSpeed", &V::maxScaleSpeed);
    t.Saved("closeShotDistance", &V::closeShotDistance);
    t.Field("accelerationSpeed", &V::accelerationSpeed);
    t.Field("accelerationMin", &V::accelerationMin);
    t.Field("accelerationMax", &V::accelerationMax);
    t.Saved("portaitYCurve", &V::portaitYCurve);
    t.Saved("portaitEulerCurve", &V::portaitEulerCurve);
    t.Saved("zoomSpeedCurve", &V::zoomSpeedCurve);
    t.Saved("xOffset", &V::xOffset);
    t.Saved("maxLerpRangeForCamera", &V::maxLerpRangeForCamera);
    t.Saved("minLerpRangeForCamera", &V::minLerpRangeForCamera);
    t.Saved("flyDelay", &V::flyDelay);
    t.Saved("revertBoostMoveDelay", &V::revertBoostMoveDelay);
    t.Saved("flyZRotate", &V::flyZRotate);
    t.Saved("flyNearModeTargetY", &V::flyNearModeTargetY);
    t.Saved("nearModeDist1", &V::nearModeDist1);
    t.Saved("nearModeDist3", &V::nearModeDist3);
    t.Saved("nearModeHeight1", &V::nearModeHeight1);
    t.Saved("nearModeHeight2", &V::nearModeHeight2);
    t.Saved("flyNearModeHeight1", &V::flyNearModeHeight1);
    t.Saved("flyNearModeHeight2", &V::flyNearModeHeight2);
    t.Saved("nearModeFov1", &V::nearModeFov1);
    t.Saved("nearModeFov2", &V::nearModeFov2);
    t.Saved("isOutNearModeEnable", &V::isOutNearModeEnable);
}

// A new group function has no effect until it's called here. The registered text is separate from
// the C++ name, so renaming a member in the class doesn't change what it's registered as.
void CameraView::Describe(TypeBuilder<CameraView>& t)
{
    t.Name("Draxen.Game.CameraView").Base<DZBehaviour>();
    DescribeNodes(t);
    DescribeFollow(t);
    DescribeDistance(t);
    DescribeHeight(t);
    DescribeMotion(t);
    DescribeScriptControl(t);
    DescribeDrag(t);
    DescribeLens(t);
    DescribeShake(t);
    DescribeCollision(t);
    DescribeAutoRotation(t);
    DescribeViewChange(t);
    DescribeDodge(t);
    DescribeInsight(t);
    DescribeFlight(t);
    DescribeFixed(t);
    DescribeStrategyMap(t);
    DescribeDialogue(t);
    DescribeGyroFrame(t);
    DescribeQte(t);
    DescribeTimeScale(t);
    DescribeScriptedMoves(t);
    DescribePhotograph(t);
    DescribeNear(t);
    DescribeStickMove(t);
    DescribeKept(t);
    DescribeOperations(t);
}

// An enum can't have a member function, so a free function describes it, told apart by the
// builder's type. A value added to the enum isn't picked up by itself; it needs its own line.
static void Describe(TypeBuilder<CameraViewType>& t)
{
    t.Name("Draxen.Game.CameraViewType");
    t.Constant("None", CameraViewType::None);
    t.Constant("FPD", CameraViewType::FPD);
    t.Constant("TPD", CameraViewType::TPD);
}

// Nothing here refers to this object by name; it's there for what its construction does with the
// two types. That happens during static initialization, where the language fixes no order relative
// to ordinary globals in other source files, so their initializers can't count on these
// descriptions being there.
static const Registered<CameraView, CameraViewType> registered;

}

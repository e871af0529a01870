/*
 * Registers the camera view's fields, properties, events and methods with a TypeBuilder under
 * string names. DescribeOperations passes one builder through seven static helpers, each of which
 * adds one group. Members are bound by pointer, and a lambda stands in where a state has to be
 * wrapped in or taken out of a record, or where the caller is to pass no arguments. The string is
 * what gets registered and is separate from the C++ name, so renaming a member leaves the
 * registered name as it was.
 */
#include "camera/view/camera_view.h"

#include "camera/virtual/camera_records.h"
#include "host/object/describe.h"

namespace Draxen::Game
{

using V = CameraView;

// The third argument of Property is the setter. A nullptr there registers the value without one,
// as for forward and IsInFPD, while yaw and pitch can also be assigned.
static void DescribeFrame(TypeBuilder<V>& t)
{
    // While this is set, AttachGyro logs the device's attitude and its angles at each calibration.
    t.Field("EnableDebug", &V::EnableDebug);
    t.Field("movableWorldActive", &V::movableWorldActive);
    t.Property("movableWorldRotation", &V::movableWorldRotation, &V::SetMovableWorldRotation);
    t.Event("OnEnterCloseShot", &V::OnEnterCloseShot);
    t.Event("OnLeaveCloseShot", &V::OnLeaveCloseShot);
    t.Property("forward", &V::forward, nullptr);
    t.Property("yaw", &V::yaw, &V::SetYaw);
    t.Property("pitch", &V::pitch, &V::SetPitch);
    t.Property("currentSavedDistance", &V::currentSavedDistance, &V::SetCurrentSavedDistance);
    t.Property("IsInFPD", &V::IsInFPD, nullptr);
    t.Property("IsInNearMode", &V::IsInNearMode, nullptr);
    t.Field("IsOutNearModeEnable", &V::isOutNearModeEnable);
    // This read and the next call Make for a record around what the view returns. Each read asks
    // for another record, so a caller that needs several values from one moment should keep the
    // one it got.
    t.Property("stateBeforeProcessVcam", [](V& view) { return Make<CameraStateRecord>(view.stateBeforeProcessVcam()); }, nullptr);
    t.Property("cameraLens", [](V& view) { return Make<CameraLensRecord>(view.cameraLens()); }, nullptr);

    t.Method("Init", &V::Init);
    t.Method("CommonUpdate", &V::CommonUpdate);
    t.Method("CheckCameraMoving", &V::CheckCameraMoving);
    t.Method("RecordCameraViewResult", &V::RecordCameraViewResult);
    t.Method("PostUpdateVirtualCamera", &V::PostUpdateVirtualCamera);
    // This lambda and the next take the view alone and return nothing, so the registered call has
    // no arguments and no result whatever the member's own signature offers.
    t.Method("ResetCameraViewResult", [](V& view) { view.ResetCameraViewResult(); });
    t.Method("SetProcessVCamState", [](V& view) { view.SetProcessVCamState(); });
    // Callers hold a state through a Ref to a record, while the member takes the state itself. The
    // record is dereferenced here, so it must not be null. A fixed shot does not keep a pushed
    // camera: BeginFixCamera and UpdateFixCamera both pop it.
    t.Method("PushVirtualCamera", [](V& view, Ref<CameraStateRecord> state) { view.PushVirtualCamera(*state); });
    t.Method("PopVirtualCamera", [](V& view) { view.PopVirtualCamera(); });
    // No view is passed, because the check is static and compares just the two states. Both
    // records are dereferenced, so both must be given.
    t.Method("IsCameraStateJumpy",
             [](Ref<CameraStateRecord> s1, Ref<CameraStateRecord> s2) { return V::IsCameraStateJumpy(*s1, *s2); });
}

// A member bound by plain pointer brings its own parameters and result along. Changing its
// signature in the class therefore changes what callers must pass, without an edit here.
static void DescribeFollowing(TypeBuilder<V>& t)
{
    t.Method("GetCurrentDistance", &V::GetCurrentDistance);
    t.Method("ResetDistance", &V::ResetDistance);
    t.Method("refreshDistance", &V::refreshDistance);
    t.Method("ScaleCamera", &V::ScaleCamera);
    t.Method("OnPlayJump", &V::OnPlayJump);
    t.Method("SetIKOffsetY", &V::SetIKOffsetY);
    t.Method("SetSocketSpeed", &V::SetSocketSpeed);
    t.Method("SetEnableSocketForceSpeed", &V::SetEnableSocketForceSpeed);
    t.Method("SetSocketSpeedMulti", &V::SetSocketSpeedMulti);

    t.Method("GetCameraTargetPosition", &V::GetCameraTargetPosition);
    // The member is overloaded, so its plain address would be ambiguous, and Overload picks one by
    // signature. Both go under the same name and differ in the second argument: a float here, a
    // Vector3 in the next line.
    t.Method("SetCameraPosition", Overload<void(Vector3, float)>(&V::SetCameraPosition));
    t.Method("SetCameraPosition", Overload<void(Vector3, Vector3)>(&V::SetCameraPosition));
    t.Method("SetCameraPositionImmediately", &V::SetCameraPositionImmediately);
    t.Method("SetEffectTargetRotation", &V::SetEffectTargetRotation);
    t.Method("ResetCamera", &V::ResetCamera);
    t.Method("ResetToMainPlayerForward", &V::ResetToMainPlayerForward);
    t.Method("ResetToCurrent", &V::ResetToCurrent);
    t.Method("ForceUpdateCamera", &V::ForceUpdateCamera);
    t.Method("SetFaceToCamera", &V::SetFaceToCamera);
    t.Method("SetFollowBone", &V::SetFollowBone);
    t.Method("SetRotAndDist", &V::SetRotAndDist);
    t.Method("ResetRotAndDist", &V::ResetRotAndDist);

    t.Method("OnChangeViewMode", &V::OnChangeViewMode);
    t.Method("SetCameraParameter", &V::SetCameraParameter);
    t.Method("GetMaxTimeInChangeViewMode", &V::GetMaxTimeInChangeViewMode);
}

static void DescribeLensAndCollision(TypeBuilder<V>& t)
{
    // The return from a dash calls this as well: in each frame that blends back, and once more
    // with targetFOV when the time is up.
    t.Method("SetCameraFov", &V::SetCameraFov);
    t.Method("GetLuaFov", &V::GetLuaFov);
    t.Method("SetSceneCameraFov", &V::SetSceneCameraFov);
    t.Method("ResetCameraFov", &V::ResetCameraFov);
    t.Method("StopAdjustCameraFov", &V::StopAdjustCameraFov);
    t.Method("SetIsOrthograhicCamera", &V::SetIsOrthograhicCamera);
    t.Method("InitFOVCurve", &V::InitFOVCurve);
    t.Method("ApplyFOVCurveParam", &V::ApplyFOVCurveParam);
    t.Method("SetEvaluateFovByDistanceOn", &V::SetEvaluateFovByDistanceOn);
    t.Method("SetCameraShakeCurve", &V::SetCameraShakeCurve);
    t.Method("StartCurveShake", &V::StartCurveShake);
    t.Method("StopCurveShake", &V::StopCurveShake);
    t.Method("StartFovShake", &V::StartFovShake);
    t.Method("StopFovShake", &V::StopFovShake);
    // Again two overloads under one name. The first takes a string and two floats, the second a
    // clip and one float, so they differ in the number of arguments as well as in their types.
    t.Method("PlayCameraShake", Overload<void(std::string_view, float, float)>(&V::PlayCameraShake));
    t.Method("PlayCameraShake", Overload<void(AnimationClip*, float)>(&V::PlayCameraShake));
    t.Method("StopCameraShake", &V::StopCameraShake);
    t.Method("StopShake", &V::StopShake);
    t.Method("ResumeShake", &V::ResumeShake);
    t.Method("SetPlayerEuler", &V::SetPlayerEuler);

    t.Method("AdjustCameraPositionWithCollider", &V::AdjustCameraPositionWithCollider);
    t.Method("NeedAdjustCameraPositionWithCollider", &V::NeedAdjustCameraPositionWithCollider);
    t.Method("GetCameraColliderLayer", &V::GetCameraColliderLayer);
    t.Method("SetCOAEnable", &V::SetCOAEnable);
    t.Method("SetCOASubFunctionEnable", &V::SetCOASubFunctionEnable);
    t.Method("SetCOAParam", &V::SetCOAParam);
    t.Method("CheckCameraUnderWater", &V::CheckCameraUnderWater);
    t.Method("ForceCheckCameraUnderWater", &V::ForceCheckCameraUnderWater);
    t.Method("CheckRaycastToCamera", &V::CheckRaycastToCamera);
    t.Method("CheckRaycast", &V::CheckRaycast);
    t.Method("CheckScreenRaycastEntity", &V::CheckScreenRaycastEntity);
    t.Method("WorldToScreenPositon", &V::WorldToScreenPositon);
}

// A drag is a sequence. OnDragCameraStart stamps the time, and OnDragCamera drops input until more
// than dragDelayTime has passed since then and forbidDragTime is over. With a delay of 0.5 and a
// start at 5, a move at 5.5 is dropped and one at 5.75 gets through.
static void DescribeTurning(TypeBuilder<V>& t)
{
    t.Method("OnDragCameraStart", &V::OnDragCameraStart);
    t.Method("OnDragCamera", &V::OnDragCamera);
    t.Method("OnDragCameraEnd", &V::OnDragCameraEnd);
    // Called directly, this skips the delay, the choice of handler by mode and the pausing of
    // navigation that OnDragCamera adds. It still does nothing under timeScaleMode, changeViewMode
    // or forbidManual.
    t.Method("DragCamera", &V::DragCamera);
    // More than a query: when it returns true it has also replaced the wanted rotation with the
    // one under the drag.
    t.Method("CheckDivingCameraDrag", &V::CheckDivingCameraDrag);
    // Answers from the angle between the shown and the wanted rotation, not from the flag that
    // OnDragCameraStart sets. With minDragDegree at 1, a camera still 3 degrees short of its goal
    // counts as dragging even if no drag is going on.
    t.Method("IsCameraDragging", &V::IsCameraDragging);
    t.Method("ResetMoveCameraForward", &V::ResetMoveCameraForward);
    t.Method("BeginFloatScaleCamera", &V::BeginFloatScaleCamera);
    t.Method("ExitFloatScaleCamera", &V::ExitFloatScaleCamera);
    // Raises floatCameraRotating for a single DragCamera call, which then starts from
    // floatBackUpRot and leaves out dragSpeedRatio and the pitch limits. The result is the wanted
    // yaw, so a refused drag returns the old one.
    t.Method("FloatRotateCamera", &V::FloatRotateCamera);

    t.Method("SetCameraAutoRatate", &V::SetCameraAutoRatate);
    // A drag that OnDragCamera lets through calls this and OnNaviPause itself, except in slg mode,
    // where it returns before either.
    t.Method("StopCameraAutoRatate", &V::StopCameraAutoRatate);
    t.Method("InAutoRotate", &V::InAutoRotate);
    t.Method("OnNaviStart", &V::OnNaviStart);
    t.Method("OnNaviStop", &V::OnNaviStop);
    t.Method("OnNaviPause", &V::OnNaviPause);
}

static void DescribePlayer(TypeBuilder<V>& t)
{
    t.Method("OnChangeSwimState", &V::OnChangeSwimState);
    t.Method("OnChangeRideState", &V::OnChangeRideState);
    t.Method("OnChangeDivingState", &V::OnChangeDivingState);
    t.Method("OnChangeVehicle", &V::OnChangeVehicle);
    t.Method("InteractiveActionFixing", &V::InteractiveActionFixing);
    t.Method("OnChangeInstrumentOffset", &V::OnChangeInstrumentOffset);
    t.Method("ChangeCameraTarget", &V::ChangeCameraTarget);
    t.Method("ResetCameraTarget", &V::ResetCameraTarget);
    t.Method("GetTargetY", &V::GetTargetY);
    // The start holds the camera on the player until OnStopDodgeDash is called, because the reset
    // start time stays 0 until then. A stop with 0.5 allows half a second of real time for the
    // return, after which forbidChangeCamera is cleared.
    t.Method("OnStartDodgeDash", &V::OnStartDodgeDash);
    t.Method("OnStopDodgeDash", &V::OnStopDodgeDash);
    // A second start while the first is still turning keeps the first one's degree and time,
    // though it may move the target height. A start during the reset takes over.
    t.Method("onStartDodgeJumpCamera", &V::onStartDodgeJumpCamera);
    // Turns the pitch back to the default over the given time if a start is still in effect. If
    // none is, it changes the target height at most.
    t.Method("onResetDodgeJumpCamera", &V::onResetDodgeJumpCamera);
    // The argument says whether a drag is asking. In LANDSCAPE_25D a drag leaves the lerp running,
    // while false ends it in any view mode. The pitch reached so far stays.
    t.Method("StopDodgeJumpCamera", &V::StopDodgeJumpCamera);
    t.Method("EnterSocialPlatform", &V::EnterSocialPlatform);
    t.Method("ExitSocialPlatform", &V::ExitSocialPlatform);
    t.Method("BeginMonsterScaleCamera", &V::BeginMonsterScaleCamera);
    t.Method("ExitMonsterScaleCamera", &V::ExitMonsterScaleCamera);
    t.Method("SetAreaRecommandDistance", &V::SetAreaRecommandDistance);
    t.Method("EnterInsightCamera", &V::EnterInsightCamera);
    t.Method("QuitInsightCamera", &V::QuitInsightCamera);
    t.Method("SetCameraDelay", &V::SetCameraDelay);
    t.Method("ResetCameraDelay", &V::ResetCameraDelay);

    t.Method("InitFlyParams", &V::InitFlyParams);
    t.Method("OnFlyStart", &V::OnFlyStart);
    t.Method("OnFlyEnd", &V::OnFlyEnd);
    t.Method("BreakUpdateFlyTargetY", &V::BreakUpdateFlyTargetY);
    t.Method("EnterFlyBoostMove", &V::EnterFlyBoostMove);
    t.Method("ExitFlyBoostMove", &V::ExitFlyBoostMove);
    t.Method("ChangeFlyCombat", &V::ChangeFlyCombat);
    t.Method("GetTargetFlyCombatPos", &V::GetTargetFlyCombatPos);
}

static void DescribeScriptedShots(TypeBuilder<V>& t)
{
    // This one reads its shot from a table, with defaults for absent keys, and can blend to it.
    // SetFixCameraParams takes seven numbers and cuts at once.
    t.Method("SetFixCamera", &V::SetFixCamera);
    t.Method("SetFixCameraParams", &V::SetFixCameraParams);
    t.Method("SetCameraUnFix", &V::SetCameraUnFix);
    t.Method("ChangeCameraLookAt", &V::ChangeCameraLookAt);
    t.Method("RestoreCameraLookAt", &V::RestoreCameraLookAt);
    // Does not go back to the player's own target: it moves the look-at to a node placed where the
    // camera target is now. RestoreCameraLookAt is the call that goes back and removes the node.
    t.Method("StopCameraLookAt", &V::StopCameraLookAt);
    t.Method("StartBite", &V::StartBite);
    t.Method("StopBite", &V::StopBite);
    t.Method("GetCameraRotationAngle", &V::GetCameraRotationAngle);
    t.Method("ShowCameraStatus", &V::ShowCameraStatus);
    t.Method("ResetCameraStatus", &V::ResetCameraStatus);

    t.Method("StartSlgMode", &V::StartSlgMode);
    t.Method("ForceSetSlgMoveConfig", &V::ForceSetSlgMoveConfig);
    t.Method("EndSlgMode", &V::EndSlgMode);
    t.Method("ForceSetSlgCameraPos", &V::ForceSetSlgCameraPos);
    // OnDragCamera forwards here in slg mode once its time checks have passed. A direct call goes
    // round those checks.
    t.Method("OnDragSlgCamera", &V::OnDragSlgCamera);
    t.Method("OnMoveSlgCamera", &V::OnMoveSlgCamera);
    t.Method("GetSlgClickPositionInGround", &V::GetSlgClickPositionInGround);

    t.Method("InitQuestCameraParams", &V::InitQuestCameraParams);
    t.Method("ExitQuestCamera", &V::ExitQuestCamera);
    t.Method("AdjustCameraRot", &V::AdjustCameraRot);
    t.Method("StopAdjustCameraRot", &V::StopAdjustCameraRot);
    t.Method("SetQuestDialogCamera", &V::SetQuestDialogCamera);
    t.Method("SetEnableQuestGyro", &V::SetEnableQuestGyro);
    // SetQuestDialogCamera already calls this. A separate call takes the device's heading and the
    // view's forward anew, and leaves the centre, the limits and the counted angles as they are.
    t.Method("AttachGyro", &V::AttachGyro);

    t.Method("LoadCameraShakeClip", &V::LoadCameraShakeClip);
    t.Method("PlayCameraAnim", &V::PlayCameraAnim);
    t.Method("ResetCameraAnim", &V::ResetCameraAnim);
    t.Method("SetTimeScale", &V::SetTimeScale);
    t.Method("StopTimeScale", &V::StopTimeScale);
    t.Method("SetQteTimelineCameraMode", &V::SetQteTimelineCameraMode);
    t.Method("InitQteClipParam", &V::InitQteClipParam);
    t.Method("PlayMinigameCameraMove", &V::PlayMinigameCameraMove);
    t.Method("ResetMinigameCameraMove", &V::ResetMinigameCameraMove);
}

static void DescribePhotographing(TypeBuilder<V>& t)
{
    t.Method("EnterPhotographMode", &V::EnterPhotographMode);
    t.Method("InitPhotographCameraParams", &V::InitPhotographCameraParams);
    t.Method("OutPhotographMode", &V::OutPhotographMode);
    t.Method("OpenBloomAndSuperResolution", &V::OpenBloomAndSuperResolution);
    t.Method("SwitchCameraView", &V::SwitchCameraView);
    t.Method("OnCapturePictureShow", &V::OnCapturePictureShow);
    t.Method("UpdatePhotographCameraDistance", &V::UpdatePhotographCameraDistance);
    t.Method("UpdatePhotographCameraFOV", &V::UpdatePhotographCameraFOV);
    t.Method("GetPhotographCameraFreeOffset", &V::GetPhotographCameraFreeOffset);
    t.Method("UpdatePhotographCameraFreeOffset", &V::UpdatePhotographCameraFreeOffset);
    t.Method("ResetCameraRotateZ", &V::ResetCameraRotateZ);
    t.Method("ClearFreeCamera", &V::ClearFreeCamera);
    t.Method("ResetPhotographCamera", &V::ResetPhotographCamera);
    // OnDragCamera picks this over DragCamera while isInPhotographMode is set. The vertical step
    // is subtracted from the pitch: from 80, a step of -20 gives 100, which is cut to 89, or to
    // maxPitch if that is lower.
    t.Method("OnDragCameraInPhotograph", &V::OnDragCameraInPhotograph);
    t.Method("OnDragCameraPhotographYAxis", &V::OnDragCameraPhotographYAxis);
    t.Method("OnDragCameraPhotographRightZAxis", &V::OnDragCameraPhotographRightZAxis);
    t.Method("OnDragCameraPhotographLeftZAxis", &V::OnDragCameraPhotographLeftZAxis);
    t.Method("UpdatePlayerDirection", &V::UpdatePlayerDirection);
    t.Method("GetDistanceInFirstModel", &V::GetDistanceInFirstModel);
    t.Method("IsInScreen", &V::IsInScreen);
    t.Method("IsTooFarOrNearAtCameraDiscern", &V::IsTooFarOrNearAtCameraDiscern);
    t.Method("IsTooFarOrNearAtQuestDiscern", &V::IsTooFarOrNearAtQuestDiscern);

    t.Method("NewEnterNearMode", &V::NewEnterNearMode);
    t.Method("NewOutNearMode", &V::NewOutNearMode);
    t.Method("NewOutNearModeAnimation", &V::NewOutNearModeAnimation);
    t.Method("StartCameraStickMove", &V::StartCameraStickMove);
    t.Method("HandleCameraStickMove", &V::HandleCameraStickMove);
    t.Method("EndCameraStickMove", &V::EndCameraStickMove);
}

// A new operation needs a line in one of the groups, and a new group needs a call here, since a
// helper that is not called registers nothing.
void CameraView::DescribeOperations(TypeBuilder<CameraView>& t)
{
    DescribeFrame(t);
    DescribeFollowing(t);
    DescribeLensAndCollision(t);
    DescribeTurning(t);
    DescribePlayer(t);
    DescribeScriptedShots(t);
    DescribePhotographing(t);
}

}

/*
 * Builds the table through which EntityMainPlayer is reached by name, pairing strings with
 * constructors, fields and functions on a single TypeBuilder. Describe sets the type's identity
 * and base, then passes the same builder to three helpers, so the split into hooks, movement and
 * queries is only grouping and all entries land on one type. An entry leads to a member of the
 * entity, to a small lambda that sets a flag, or by way of Through to a method of the motor view
 * held in playerMotorView. The static object at the end ties the type to program start.
 */
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/scene/game_object.h"
#include "movement/motor/player_motor_view.h"
#include "world/boids/boids_group.h"

namespace Draxen::Entites
{

using Game::PlayerMotorView;

// A pointer to member, not a motor: it says which field of an entity holds the motor, and the
// entity itself is supplied at the call. It has to be a compile-time constant because Through
// takes it as a template argument.
static constexpr auto motor = &EntityMainPlayer::playerMotorView;

void EntityMainPlayer::Describe(TypeBuilder<EntityMainPlayer>& t)
{
    // The registered name is a plain string, so renaming the class or the namespace in C++ doesn't
    // change it, and code that looks the type up by name depends on this exact spelling. The same
    // goes for the entry names below: after a member is renamed, its string stays as it was until
    // someone edits it too.
    t.Name("Draxen.Entites.EntityMainPlayer").Base<EntityPlayer>();
    t.Constructor<GameObject*>();
    DescribeHooks(t);
    DescribeMovement(t);
    DescribeQueries(t);

    // Life and looks
    t.Field<Access::Read>("playerMotorView", &EntityMainPlayer::playerMotorView);
    // Entries without an Access argument take the builder's default, while playerMotorView above
    // asks for Read and deformed below asks for Write. Keep the argument when moving a line, since
    // it is part of what the entry offers.
    t.Field("physiqueId", &EntityMainPlayer::physiqueId);
    t.Field("triangleSortBitMask", &EntityMainPlayer::triangleSortBitMask);
    t.Field<Access::Write>("deformed", &EntityMainPlayer::deformed);
    // The address is taken by name alone, so a second overload of one of these functions would
    // make its line ambiguous until a cast picks the one meant.
    t.Method("RegisterMainPlayer", &EntityMainPlayer::RegisterMainPlayer);
    t.Method("SetPreloadAnim", &EntityMainPlayer::SetPreloadAnim);
    t.Method("SetTriangleSortBitMask", &EntityMainPlayer::SetTriangleSortBitMask);
    t.Method("SetReplayState", &EntityMainPlayer::SetReplayState);
    t.Method("NotifyReplaySpeed", &EntityMainPlayer::NotifyReplaySpeed);
    // The lambda gets the entity as its first parameter and so stands in for a member function. It
    // only stores the flag. OnJumpEnd reads isInSurfing later: while it is set, the end of a jump
    // leaves the head node alone and schedules no camera reset.
    t.Method("SetSurfState", [](EntityMainPlayer& me, bool on) { me.isInSurfing = on; });
    t.Method("SetSkiState", [](EntityMainPlayer& me, bool on) { me.isInSkiing = on; });
    t.Method("SetSkateState", [](EntityMainPlayer& me, bool on) { me.isInSkating = on; });
    // The entity parameter has no name because the flag doesn't belong to one entity: it is
    // reached without an object, so a call through one player changes the value for all code that
    // reads it. The number becomes a bool by comparison with zero, so 0 turns it off and both 1
    // and -1 turn it on.
    t.Method("RefreshSkillSpecialEffSetting", [](EntityMainPlayer&, int value) { enableSkillSpecialEff = value != 0; });

    // The camera
    t.Field("cameraTarget", &EntityMainPlayer::cameraTarget);
    t.Field("forbidCameraAutoRotate", &EntityMainPlayer::forbidCameraAutoRotate);
    t.Field("forbidCameraAutoInFight", &EntityMainPlayer::forbidCameraAutoInFight);
    t.Field("isInDialogue", &EntityMainPlayer::isInDialogue);
    t.Field("isInNpcInteract", &EntityMainPlayer::isInNpcInteract);
    t.Method("SetNavSmartCamera", [](EntityMainPlayer& me, bool on) { me.navSmartCamera = on; });
    // The same flag is also registered as a field above, and this is a bare assignment. Work added
    // to the lambda would not run for code that goes to the field directly; the same holds for
    // isInNpcInteract.
    t.Method("SetInDialogue", [](EntityMainPlayer& me, bool on) { me.isInDialogue = on; });
    t.Method("SetInNpcInteract", [](EntityMainPlayer& me, bool on) { me.isInNpcInteract = on; });
    t.Method("SetCameraShow", &EntityMainPlayer::SetCameraShow);
    t.Method("SetCameraHitCheckEnable", &EntityMainPlayer::SetCameraHitCheckEnable);
    t.Method("SetCameraHitCheckDistance", &EntityMainPlayer::SetCameraHitCheckDistance);
    t.Method("ResetCameraHitCheckDistance", &EntityMainPlayer::ResetCameraHitCheckDistance);
    t.Method("EnableCloseShotLookAt", &EntityMainPlayer::EnableCloseShotLookAt);
}

// These members are callbacks that the entity calls at certain moments, which is why each is
// registered with Access::Write: the other side puts a function in and the entity uses it. The
// jump code calls four of them, for entering and leaving a platform, for free fall and for the end
// of a special jump.
void EntityMainPlayer::DescribeHooks(TypeBuilder<EntityMainPlayer>& t)
{
    t.Field<Access::Write>("actionPosReset", &EntityMainPlayer::actionPosReset);
    // Called with the platform's id and the offset from it once both are stored, but before the
    // check for a gap under the feet, so actionSpecialFreeFall(true) can follow right after it.
    t.Field<Access::Write>("actionEnterMobilePlatform", &EntityMainPlayer::actionEnterMobilePlatform);
    // Gets the id of the platform just left as its argument. The entity's own platformEntId is
    // already 0 by then, so a handler must use the argument.
    t.Field<Access::Write>("actionExitMobilePlatform", &EntityMainPlayer::actionExitMobilePlatform);
    // Gets true when a fall starts on foot and false on landing. A fall while riding sets the mode
    // without this call, yet its landing still sends false, so a handler has to accept false
    // without an earlier true.
    t.Field<Access::Write>("actionSpecialFreeFall", &EntityMainPlayer::actionSpecialFreeFall);
    // Runs after OnJumpEnd, whether the jump ended by landing, by a change to flying or by leaving
    // the mobile area. ForceJumpEnd doesn't call it.
    t.Field<Access::Write>("actionEndSpecialJump", &EntityMainPlayer::actionEndSpecialJump);
    t.Field<Access::Write>("actionTriggerEnter", &EntityMainPlayer::actionTriggerEnter);
    t.Field<Access::Write>("actionTriggerExit", &EntityMainPlayer::actionTriggerExit);
    t.Field<Access::Write>("actionNearWaterArea", &EntityMainPlayer::actionNearWaterArea);
    t.Field<Access::Write>("actionUpdateNavDest", &EntityMainPlayer::actionUpdateNavDest);
    t.Field<Access::Write>("actionStopSpaceNavi", &EntityMainPlayer::actionStopSpaceNavi);
    t.Field<Access::Write>("getSpaceNaviMaxDistance", &EntityMainPlayer::getSpaceNaviMaxDistance);
    t.Field<Access::Write>("checkSpaceNaviExtendDirect", &EntityMainPlayer::checkSpaceNaviExtendDirect);
    t.Field<Access::Write>("actionClickMove", &EntityMainPlayer::actionClickMove);
    t.Field<Access::Write>("actionClickHomeObject", &EntityMainPlayer::actionClickHomeObject);
    t.Field<Access::Write>("actionClickInteractive", &EntityMainPlayer::actionClickInteractive);
    t.Field<Access::Write>("actionShowInteractive", &EntityMainPlayer::actionShowInteractive);
    t.Field<Access::Write>("actionKeyDown", &EntityMainPlayer::actionKeyDown);
    t.Field<Access::Write>("actionPanelKeyDown", &EntityMainPlayer::actionPanelKeyDown);
    t.Field<Access::Write>("actionPanelKeyUp", &EntityMainPlayer::actionPanelKeyUp);
    t.Field<Access::Write>("getRideCameraOffset", &EntityMainPlayer::getRideCameraOffset);
    t.Field<Access::Write>("checkNearModeAvailable", &EntityMainPlayer::checkNearModeAvailable);
    t.Field<Access::Write>("checkRotateBossTarget", &EntityMainPlayer::checkRotateBossTarget);
    t.Field<Access::Write>("actionUpdateFlyCombatCameraDir", &EntityMainPlayer::actionUpdateFlyCombatCameraDir);
    t.Field<Access::Write>("getEnableCharacterShadowAlwaysOn", &EntityMainPlayer::getEnableCharacterShadowAlwaysOn);
    t.Field<Access::Write>("actionFlyShowModelVisible", &EntityMainPlayer::actionFlyShowModelVisible);
    t.Field<Access::Write>("actionFlyShowWingVisible", &EntityMainPlayer::actionFlyShowWingVisible);
    t.Field<Access::Write>("getFlyShowWhaleClipName", &EntityMainPlayer::getFlyShowWhaleClipName);
    t.Field<Access::Write>("actionFlyShowCameraEnd", &EntityMainPlayer::actionFlyShowCameraEnd);
    t.Field<Access::Write>("actionWindLevelChanged", &EntityMainPlayer::actionWindLevelChanged);
    t.Field<Access::Write>("actionBaseWindLevelChanged", &EntityMainPlayer::actionBaseWindLevelChanged);
    t.Field<Access::Write>("actionWindDirectionChanged", &EntityMainPlayer::actionWindDirectionChanged);
    t.Field<Access::Write>("actionInShelterChanged", &EntityMainPlayer::actionInShelterChanged);
    t.Field<Access::Write>("actionCoverSnow", &EntityMainPlayer::actionCoverSnow);
    t.Field<Access::Write>("actionRegBoidsGroup", &EntityMainPlayer::actionRegBoidsGroup);
    t.Field<Access::Write>("actionUnRegBoidsGroup", &EntityMainPlayer::actionUnRegBoidsGroup);
    t.Field<Access::Write>("actionPlayWhaleEffect", &EntityMainPlayer::actionPlayWhaleEffect);
    t.Field<Access::Write>("actionGMBridgeFunc1", &EntityMainPlayer::actionGMBridgeFunc1);
    t.Field<Access::Write>("actionGMBridgeFunc2", &EntityMainPlayer::actionGMBridgeFunc2);
    t.Field<Access::Write>("underWaterEffectPostCheck", &EntityMainPlayer::underWaterEffectPostCheck);
    t.Field<Access::Write>("getPrefabLanguageData", &EntityMainPlayer::getPrefabLanguageData);
    t.Field<Access::Write>("getAnimEffectInfo", &EntityMainPlayer::getAnimEffectInfo);
}

// Entries point at the entity where it has work of its own and go Through the motor where it would
// only pass the call on. When such a motor method later needs entity state as well, add an entity
// method and change the entry here, keeping its name.
void EntityMainPlayer::DescribeMovement(TypeBuilder<EntityMainPlayer>& t)
{
    // The logic's position, and skills
    t.Field("inLoadingFlag", &EntityMainPlayer::inLoadingFlag);
    t.Method("DetectGround", &EntityMainPlayer::DetectGround);
    t.Method("onBornInNewSpace", &EntityMainPlayer::onBornInNewSpace);
    t.Method("OnLeaveSpace", &EntityMainPlayer::OnLeaveSpace);
    t.Method("SetRotateBeforeRoll", &EntityMainPlayer::SetRotateBeforeRoll);
    t.Method("GetJoyStickRotation", &EntityMainPlayer::GetJoyStickRotation);
    t.Method("HasRotateStartCamera", &EntityMainPlayer::HasRotateStartCamera);
    t.Method("ResetRotateStartCamera", &EntityMainPlayer::ResetRotateStartCamera);
    // The name leads straight to the motor's method, with no function of the entity in between, so
    // the motor's parameter list is what callers of this entry see.
    t.Method("ResetLogicPosReport", Through<motor, &PlayerMotorView::ResetLogicPosReport>());
    t.Method("ChangeBulletTime", &EntityMainPlayer::ChangeBulletTime);
    t.Method("RegLockIdAccess", &EntityMainPlayer::RegLockIdAccess);
    t.Method("CheckCanMoveTo", &EntityMainPlayer::CheckCanMoveTo);
    t.Method("NavAgentActive", &EntityMainPlayer::NavAgentActive);

    // Jumps and falls
    t.Field<Access::Write>("jumpToplogoOffset", &EntityMainPlayer::jumpToplogoOffset);
    // Ends the jump in the base class only: the head node, the delayed camera reset and
    // actionEndSpecialJump are left out, unlike in a landing.
    t.Method("ForceJumpEnd", &EntityMainPlayer::ForceJumpEnd);
    t.Method("SetInMobileArea", &EntityMainPlayer::SetInMobileArea);
    // Stores the start speed and gravity that UpdateJump works with; it doesn't begin a jump
    // itself.
    t.Method("SetSpecialJump", &EntityMainPlayer::SetSpecialJump);
    t.Method("SetMobileAreaFreeFallParam", &EntityMainPlayer::SetMobileAreaFreeFallParam);
    t.Method("CheckMobileFreeFall", &EntityMainPlayer::CheckMobileFreeFall);

    // Air and water
    t.Field("flyMoving", &EntityMainPlayer::flyMoving);
    t.Field("inUnderWaterScene", &EntityMainPlayer::inUnderWaterScene);
    t.Field<Access::Write>("diveActionState", &EntityMainPlayer::diveActionState);
    t.Field<Access::Write>("diveYBtnValue", &EntityMainPlayer::diveYBtnValue);
    t.Field<Access::Write>("diveYOffset", &EntityMainPlayer::diveYOffset);
    t.Method("SetFlyShow", [](EntityMainPlayer& me, bool on) { me.flyShow = on; });
    t.Method("OnFlyUpDown", Through<motor, &PlayerMotorView::OnFlyUpDown>());
    t.Method("OnFloatUpDown", Through<motor, &PlayerMotorView::OnFloatUpDown>());
    t.Method("InitFlyParams", &EntityMainPlayer::InitFlyParams);
    t.Method("InitFlyLimitY", Through<motor, &PlayerMotorView::InitFlyLimitY>());
    t.Method("SetFlyProperty", &EntityMainPlayer::SetFlyProperty);
    t.Method("SetFlySound", &EntityMainPlayer::SetFlySound);
    t.Method("SetForbidHighFly", &EntityMainPlayer::SetForbidHighFly);
    t.Method("InRideFlyMoving", &EntityMainPlayer::InRideFlyMoving);
    t.Method("InitDivingParams", &EntityMainPlayer::InitDivingParams);
    t.Method("ChangeDivingSpeed", Through<motor, &PlayerMotorView::ChangeDivingSpeed>());
    t.Method("ClearLastDivingDir", Through<motor, &PlayerMotorView::ClearLastDivingDir>());
    t.Method("SetDivingDirAniWeight", &EntityMainPlayer::SetDivingDirAniWeight);
    t.Method("SetDivingGoAniWeight", &EntityMainPlayer::SetDivingGoAniWeight);
    t.Method("InitVehicleDivingParams", Through<motor, &PlayerMotorView::InitVehicleDivingParams>());
    t.Method("GetCurrentWaterSurface", &EntityMainPlayer::GetCurrentWaterSurface);

    // Mounts, dodges and currents
    t.Field("rideMoving", &EntityMainPlayer::rideMoving);
    t.Method("ChangeRideFlyAnimCache", &EntityMainPlayer::ChangeRideFlyAnimCache);
    t.Method("InitRideFootBones", &EntityMainPlayer::InitRideFootBones);
    t.Method("SetVehicleCamel", Through<motor, &PlayerMotorView::SetVehicleCamel>());
    t.Method("SetCamelSlowDown", Through<motor, &PlayerMotorView::SetCamelSlowDown>());
    // Has to run before DodgeJump and ResetDodge are of use, as the camera values that both pass
    // on are read here.
    t.Method("InitDodgeParams", &EntityMainPlayer::InitDodgeParams);
    t.Method("ResetDodge", &EntityMainPlayer::ResetDodge);
    t.Method("SprintJump", &EntityMainPlayer::SprintJump);
    t.Method("DodgeJump", &EntityMainPlayer::DodgeJump);
    t.Method("DodgeCrash", &EntityMainPlayer::DodgeCrash);
    t.Method("SetForceFieldOffset", Through<motor, &PlayerMotorView::SetForceFieldOffset>());
    // This and the next entry use entity methods because the speed type arrives as a plain int and
    // must become the motor's enum. Leaving needs no conversion and goes Through.
    t.Method("EnterEnvMechanism", &EntityMainPlayer::EnterEnvMechanism);
    t.Method("ChangeEnvMechanismPara", &EntityMainPlayer::ChangeEnvMechanismPara);
    t.Method("ExitAllEnvMechanism", Through<motor, &PlayerMotorView::ExitAllEnvMechanism>());
}

// All entries here are bound to the entity's own functions, none to the motor. Despite the
// method's name they aren't limited to questions: starting and stopping routes or following are
// registered here as well.
void EntityMainPlayer::DescribeQueries(TypeBuilder<EntityMainPlayer>& t)
{
    // Picking
    t.Method("OnClickToplogo", &EntityMainPlayer::OnClickToplogo);
    t.Method("OnClickHomeObject", &EntityMainPlayer::OnClickHomeObject);
    t.Method("OnClickGameGround", &EntityMainPlayer::OnClickGameGround);
    t.Method("OnClickLockTarget", &EntityMainPlayer::OnClickLockTarget);
    t.Method("CheckClickGameNpc", &EntityMainPlayer::CheckClickGameNpc);
    t.Method("SetHitIdsArray", &EntityMainPlayer::SetHitIdsArray);
    t.Method("GetFloatSkillPos", &EntityMainPlayer::GetFloatSkillPos);
    t.Method("GetFlySkillEmptyPos", &EntityMainPlayer::GetFlySkillEmptyPos);
    t.Method("OnCheckSceneBoids", &EntityMainPlayer::OnCheckSceneBoids);
    t.Method("OnCheckBoidsCullingInfo", &EntityMainPlayer::OnCheckBoidsCullingInfo);
    // Registered beside the entry without the suffix, under its own name and with its own
    // function, so the caller's choice of name decides which one runs.
    t.Method("OnCheckBoidsCullingInfoNew", &EntityMainPlayer::OnCheckBoidsCullingInfoNew);

    // Ways and following
    t.Field("inDungeon", &EntityMainPlayer::inDungeon);
    t.Method("HasPathTo", &EntityMainPlayer::HasPathTo);
    t.Method("GetNaviDist", &EntityMainPlayer::GetNaviDist);
    t.Method("CalcTargetNavDist", &EntityMainPlayer::CalcTargetNavDist);
    t.Method("RegNaviPathAccess", &EntityMainPlayer::RegNaviPathAccess);
    t.Method("RefreshNaviPathData", &EntityMainPlayer::RefreshNaviPathData);
    t.Method("SetupPathPoint", &EntityMainPlayer::SetupPathPoint);
    t.Method("UpdatePathPoint", &EntityMainPlayer::UpdatePathPoint);
    t.Method("PlayRouteSteps", &EntityMainPlayer::PlayRouteSteps);
    t.Method("StopRouteSteps", &EntityMainPlayer::StopRouteSteps);
    t.Method("AddNavLink", &EntityMainPlayer::AddNavLink);
    t.Method("RemoveAllNavLink", &EntityMainPlayer::RemoveAllNavLink);
    t.Method("StartFollowEntity", &EntityMainPlayer::StartFollowEntity);
    t.Method("StopFollowEntity", &EntityMainPlayer::StopFollowEntity);
    t.Method("ChangeNpcFollow", &EntityMainPlayer::ChangeNpcFollow);
    t.Method("CanNpcFollowNear", &EntityMainPlayer::CanNpcFollowNear);
    t.Method("GetNpcFollowNear", &EntityMainPlayer::GetNpcFollowNear);
    t.Method("ForceSyncFollowNpc", &EntityMainPlayer::ForceSyncFollowNpc);
    t.Method("SetNpcFollowWalk", &EntityMainPlayer::SetNpcFollowWalk);
    t.Method("InSkillRange", &EntityMainPlayer::InSkillRange);
    t.Method("InSkillChaseRange", &EntityMainPlayer::InSkillChaseRange);
}

// Nothing else in this file refers to this object; it exists for its constructor, which runs
// during static initialisation. The order across source files isn't fixed at that stage, so
// Describe shouldn't rely on other files' static objects being ready.
static const Registered<EntityMainPlayer> registered;

}

/*
 * Registers MovableEntity with the host's type description: its name, base and constructor, then
 * the fields, properties and methods to be offered under a name. MovableEntity::Describe fills in
 * the head of the type and hands the same builder to four helpers, split by movement, navigation,
 * modes and body. Nothing here runs game logic; each entry pairs a string with a member pointer.
 * The string is separate from the C++ identifier, so renaming a member leaves its registered name
 * as it was.
 */
#include "entities/movable/movable_entity.h"
#include "host/object/describe.h"

namespace Draxen::Entites
{

// These helpers are free functions, so each member they list must be accessible from outside the
// class. The plain address of a method works only while its name has one signature; adding an
// overload would make it ambiguous and need a cast.
static void DescribeMovement(TypeBuilder<MovableEntity>& t)
{
    // This is the one field given Access::Read; the others take Access::Write or the builder's
    // default, so choose the access on purpose when adding one.
    t.Field<Access::Read>("moveSpeed", &MovableEntity::moveSpeed);
    t.Field("slideInField", &MovableEntity::slideInField);
    t.Field("isFollowLeader", &MovableEntity::isFollowLeader);
    t.Field<Access::Write>("stick", &MovableEntity::stick);
    t.Field<Access::Write>("isNpc", &MovableEntity::isNpc);
    t.Field<Access::Write>("isFollowNpc", &MovableEntity::isFollowNpc);
    t.Method("SetMoveSpeed", &MovableEntity::SetMoveSpeed);
    t.Method("SetRunAnimSpeed", &MovableEntity::SetRunAnimSpeed);
    t.Method("ChangeFollowLeader", &MovableEntity::ChangeFollowLeader);
    t.Method("ForbidPosSync", &MovableEntity::ForbidPosSync);
    t.Method("ForceSyncPosition", &MovableEntity::ForceSyncPosition);
    t.Method("FaceTo", &MovableEntity::FaceTo);
    t.Method("OnJumpEnd", &MovableEntity::OnJumpEnd);
    t.Method("InVisualField", &MovableEntity::InVisualField);

    // The two height queries also reset and write tempMaterialId, so a call from outside replaces
    // what an earlier one left there. GetPositionMaterial asks the voxels directly and leaves that
    // field alone.
    t.Method("GetPositionHeight", &MovableEntity::GetPositionHeight);
    t.Method("GetMapHeight", &MovableEntity::GetMapHeight);
    t.Method("GetPositionMaterial", &MovableEntity::GetPositionMaterial);
    t.Method("GetWaterDepth", &MovableEntity::GetWaterDepth);
}

static void DescribeNavigation(TypeBuilder<MovableEntity>& t)
{
    t.Method("NaviTo", &MovableEntity::NaviTo);
    t.Method("ChaseTo", &MovableEntity::ChaseTo);
    t.Method("DirectFlyTo", &MovableEntity::DirectFlyTo);
    t.Method("StopMove", &MovableEntity::StopMove);
    // ForceStopMove ends in the same motor call as MovableEntity::StopMove, with three false
    // flags; StopMoveOnNaviEnd passes three true ones.
    t.Method("ForceStopMove", &MovableEntity::ForceStopMove);
    t.Method("StopMoveOnNaviEnd", &MovableEntity::StopMoveOnNaviEnd);
    t.Method("SetStoryModeStopDistance", &MovableEntity::SetStoryModeStopDistance);
    t.Method("NaviAgentActive", &MovableEntity::NaviAgentActive);
    t.Method("IsInFlyNaving", &MovableEntity::IsInFlyNaving);
    t.Method("SameNavTarget", &MovableEntity::SameNavTarget);
    t.Method("Reachable", &MovableEntity::Reachable);
    t.Method("CheckTargetCanNaviTo", &MovableEntity::CheckTargetCanNaviTo);
    t.Method("AdsorbToNavMesh", &MovableEntity::AdsorbToNavMesh);
    t.Method("GetClosetPointOnNavMesh", &MovableEntity::GetClosetPointOnNavMesh);
    // These Vector4 results carry their success in w: 0 when a point was found, NO_NAV_POS when
    // none was. A caller has to test w before using x, y and z.
    t.Method("GetMapNavPos", &MovableEntity::GetMapNavPos);
    t.Method("GetValidMapNavPos", &MovableEntity::GetValidMapNavPos);
    t.Method("GetValidMapNavPosWithRemainDis", &MovableEntity::GetValidMapNavPosWithRemainDis);

    t.Field<Access::Write>("canSpaceNavMove", &MovableEntity::canSpaceNavMove);
    t.Field<Access::Write>("actionSpaceNaviFailed", &MovableEntity::actionSpaceNaviFailed);
    t.Method("SpaceNaviToPosition", &MovableEntity::SpaceNaviToPosition);
    t.Method("AsyncSpaceNaviToPosition", &MovableEntity::AsyncSpaceNaviToPosition);
    t.Method("StopSpaceNavi", &MovableEntity::StopSpaceNavi);
    t.Method("CheckSpaceNaviHasPath", &MovableEntity::CheckSpaceNaviHasPath);
    t.Method("GetSpaceFollowRouteType", &MovableEntity::GetSpaceFollowRouteType);
}

static void DescribeModes(TypeBuilder<MovableEntity>& t)
{
    t.Field<Access::Write>("actionChangeFlyMode", &MovableEntity::actionChangeFlyMode);
    t.Field<Access::Write>("actionChangeRideMode", &MovableEntity::actionChangeRideMode);
    t.Field<Access::Write>("eventVehicleTaskFinished", &MovableEntity::eventVehicleTaskFinished);
    // Changes of fly, ride, swim and diving state return at once when the mode is already as
    // asked. The two boost changes have no such test and pass their value on to the animation at
    // each call.
    t.Method("ChangeFlyState", &MovableEntity::ChangeFlyState);
    t.Method("ChangeBoostState", &MovableEntity::ChangeBoostState);
    t.Method("SetImmediatelyAdjustCameraOnFlyStart", &MovableEntity::SetImmediatelyAdjustCameraOnFlyStart);
    t.Method("CheckFlyCombatState", &MovableEntity::CheckFlyCombatState);
    t.Method("CheckFloatingState", &MovableEntity::CheckFloatingState);
    t.Method("ChangeRideState", &MovableEntity::ChangeRideState);
    t.Method("ChangeRideBoostState", &MovableEntity::ChangeRideBoostState);
    t.Method("ChangeSwimState", &MovableEntity::ChangeSwimState);
    t.Method("ChangeDivingState", &MovableEntity::ChangeDivingState);
    t.Method("SetDivingSprint", &MovableEntity::SetDivingSprint);
    t.Method("CheckDivingCombatState", &MovableEntity::CheckDivingCombatState);
    t.Method("SetFreeFall", &MovableEntity::SetFreeFall);

    t.Method("StartMoveAnim", &MovableEntity::StartMoveAnim);
    t.Method("StopMoveAnim", &MovableEntity::StopMoveAnim);
    t.Method("TryStopFlyMoveAnim", &MovableEntity::TryStopFlyMoveAnim);
    t.Method("ForceQuitDivingAni", &MovableEntity::ForceQuitDivingAni);
    t.Method("PlayIceSlideAnim", &MovableEntity::PlayIceSlideAnim);
    t.Method("BreakSkillAnim", &MovableEntity::BreakSkillAnim);
    t.Method("BreakSkillWithTransition", &MovableEntity::BreakSkillWithTransition);
    t.Method("ChangeAnimatorCullMode", &MovableEntity::ChangeAnimatorCullMode);
}

static void DescribeBody(TypeBuilder<MovableEntity>& t)
{
    // headNode picks between the skeleton's node and the entity's own at each call, and
    // footBottomNode reads the skeleton's, so neither has a field of its own to assign; hence the
    // null in place of a setter.
    t.Property("headNode", &MovableEntity::headNode, nullptr);
    t.Property("footBottomNode", &MovableEntity::footBottomNode, nullptr);
    t.Field<Access::Write>("defaultHeadHeight", &MovableEntity::defaultHeadHeight);
    t.Field<Access::Write>("toplogoFlyOffset", &MovableEntity::toplogoFlyOffset);
    t.Field<Access::Write>("getRideToplogoOffset", &MovableEntity::getRideToplogoOffset);
    t.Field<Access::Write>("getRideFootBottomOffset", &MovableEntity::getRideFootBottomOffset);
    t.Method("CreateHeadNode", &MovableEntity::CreateHeadNode);
    // MovableEntity's version is the one listed, since it goes on from Entity's to rescale the
    // head node.
    t.Method("UpdateModelScale", &MovableEntity::UpdateModelScale);
    t.Method("AddHeadNodeY", &MovableEntity::AddHeadNodeY);
    t.Method("ChangeHeadNodeToBone", &MovableEntity::ChangeHeadNodeToBone);
    t.Method("ResetSwimToplogo", &MovableEntity::ResetSwimToplogo);
    t.Method("SetMultiplayerHorseToplogo", &MovableEntity::SetMultiplayerHorseToplogo);
    t.Method("SetMultiplayerHorseFootBottom", &MovableEntity::SetMultiplayerHorseFootBottom);

    t.Field("forceFootstep", &MovableEntity::forceFootstep);
    t.Field<Access::Write>("getFootStepInfo", &MovableEntity::getFootStepInfo);
    t.Field<Access::Write>("getWeaponFollowArgs", &MovableEntity::getWeaponFollowArgs);
    t.Field<Access::Write>("actionSecondWeaponChanged", &MovableEntity::actionSecondWeaponChanged);
    t.Method("GetBone", &MovableEntity::GetBone);
    t.Method("GetHitBonePos", &MovableEntity::GetHitBonePos);
    t.Method("SetAttachActor", &MovableEntity::SetAttachActor);
    t.Method("SetAttachActorEx", &MovableEntity::SetAttachActorEx);
    t.Method("StartDamageShake", &MovableEntity::StartDamageShake);
    t.Method("StartKnockFlyEuler", &MovableEntity::StartKnockFlyEuler);
    t.Method("RestoreKnockFlyEuler", &MovableEntity::RestoreKnockFlyEuler);
    t.Method("SetColliderEnable", &MovableEntity::SetColliderEnable);
    t.Method("SetModelRootCollidersEnable", &MovableEntity::SetModelRootCollidersEnable);
}

void MovableEntity::Describe(TypeBuilder<MovableEntity>& t)
{
    t.Name("Draxen.Entites.MovableEntity").Base<Entity>();
    t.Constructor<GameObject*>();
    DescribeMovement(t);
    DescribeNavigation(t);
    DescribeModes(t);
    DescribeBody(t);
}

// Construction of this namespace-scope object belongs to static initialisation, whose order
// between source files is not fixed, so another static initialiser can't count on the type being
// registered yet.
static const Registered<MovableEntity> registered;

}

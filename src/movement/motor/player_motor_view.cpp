/*
 * Moves the main player each frame by stick, by mode or along a navigation. HandleStickMove stores
 * the stick's pan between frames; CommonUpdate then asks whether it may move him, lets MoveByMode
 * run the handler of one mode, reports a change of the move input and goes on with the navigation.
 * On the ground the client either takes the step itself or, when LogicMovesPlayer holds, only
 * reports where he should go. State shared between the handlers, such as moveInputStatus and
 * runStartTime, carries over from frame to frame, whereas moveDeltaTime is valid for one.
 */
#include "movement/motor/player_motor_view.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_names.h"
#include "core/math_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "movement/checks/move_util.h"
#include "movement/checks/rays.h"
#include "movement/freewalk/free_walk_manager.h"
#include "script/logic/core_dll.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Entites::ENTITY_STATE;
using Entites::EntityMainPlayer;
using FreeWalk::FreeWalkManager;
using Utility::MoveUtil;

static constexpr double RUN_END_TIME_LIMIT = 0.2;  // a shorter run ends without its animation
static constexpr float RUN_END_SPEED_LIMIT = 3;    // and so does a slower one
static constexpr float RIDE_BOOST_NAV_ANIM_DISTANCE = 0.6f, BOOST_NAV_STOP_SPEED = 257;

void PlayerMotorView::Init(Entites::MovableEntity* owner)
{
    MotorView::Init(owner);
    // Null for an owner that isn't the main player; the update and the stick handler then return
    // at once.
    p = mainPlayer();
    InitNaviAgent();
    if (!navAgent) return;
    navAgent->SetEnabled(false);
    navAgent->ActivateLink(true);
}

void PlayerMotorView::CommonUpdate()
{
    if (!p || !HasEntity()) return;
    const Held<MotorView> keep = this;
    // Asked only while there is input, so canStickMove keeps an old answer otherwise. Rising or
    // sinking in a dive or a hover counts as input too. For the dead the scripts aren't asked.
    if (StickInputing() || (p->isInDiving() && DivingInput() != LEVEL) || (FlyInput() != LEVEL && p->IsHovering()))
        canStickMove = !p->InDeadState() && checkStickMove();
    // The frame's time is worked out on first use and shared by whoever asks for it later in the
    // frame.
    moveDeltaTime.reset();
    newMoveInputStatus = false;

    if (HasEntity()) MoveByMode();
    // Until here moveInputStatus held the last frame's value, by which the handlers can tell that
    // he was just moving. It is stored even while luaControlling silences the call.
    if (std::exchange(moveInputStatus, newMoveInputStatus) != newMoveInputStatus && !luaControlling)
        actionMoveInputChanged(moveInputStatus);
    // Asked again before each step, since the one before may have torn the entity down.
    if (HasEntity()) UpdateEnvMechanism();
    if (HasEntity()) AppFacade::entityManager->UpdateMobilePlatformTriggers();
    HandleNavigation();
}

// The first mode that matches takes the whole frame, so the order is the priority: floating wins
// over riding, and riding over a dodge. CarryAlong stands before the ride so that a mounted player
// moves with his platform as well.
void PlayerMotorView::MoveByMode()
{
    if (p->IsHovering()) p->RebasePlatformOffset();
    if (p->CheckFloatingState()) return StickFloating();
    if (p->CheckFlyCombatState()) return StickFlyCombat();
    if (p->flyShow) return CheckFlyShowStop();
    if (p->InFreeFly()) return UpdateFreeFlight();
    if (!p->isInDiving()) CarryAlong();
    if (p->isInRide()) return UpdateRide();
    if (moveInputStatus && !p->StickMoving() && (p->isInDodge || p->IsJumping() || p->isFreeFall()))
        p->StopMoveAnim();  // he floated, and may let go of the stick before he lands
    if (p->isInDodge) return StickDodgeMove();
    if (p->isInSprint) return UpdateSprint();
    if (p->isInDiving()) return p->inVehicle ? StickVehicleDiving() : StickDiving();
    if (camel.ridden) return StickCamelMove();
    if (luaControlling) return actionStickMove();
    UpdateFlyMoveState();
    // A force field pushes him even when the stick is at rest.
    if (StickInputing() || forceFieldOffset != Vector3::Zero)
        StickMove();
    else
        StickStop();
}

bool PlayerMotorView::LogicMovesPlayer() const
{
    // In bullet time, or while he is carried, the client moves him even under logic control.
    return EntityMainPlayer::logicControl && !p->bulletTime && !p->IsCarried();
}

PlayerMotorView::Vertical PlayerMotorView::FlyInput() const
{
    return static_cast<Vertical>(p->flyVertSt());
}

PlayerMotorView::Vertical PlayerMotorView::FloatInput() const
{
    return static_cast<Vertical>(p->floatVertSt());
}

PlayerMotorView::Vertical PlayerMotorView::DivingInput() const
{
    return static_cast<Vertical>(p->divingVertSt());
}

Vector3 PlayerMotorView::SlowedDown(Vector3 velocity, float loss)
{
    // Stops at zero and never turns back: speed 5 with a loss of 2 gives 3, with a loss of 7 gives
    // 0.
    return velocity.Normalized() * std::max(0.0f, velocity.Length() - loss);
}

float PlayerMotorView::TimeSince(double& last)
{
    const double now = Time::realtimeSinceStartup();
    const double passed = now - std::exchange(last, now);
    // Real time since the last call, unless that was long ago: 0.03 seconds count as they are, but
    // after 2 seconds without a call the frame's own time is used, or he would leap ahead.
    return passed < 0.1 && Time::timeScale > 0 ? static_cast<float>(passed) : Time::deltaTime;  // in a pause 0
}

float PlayerMotorView::getDeltaTime()
{
    if (!moveDeltaTime) moveDeltaTime = TimeSince(lastStickMoveTime);
    return *moveDeltaTime;
}

void PlayerMotorView::HandleStickMove(Vector2 pan)
{
    if (!p || !HasEntity()) return;
    const Held<MotorView> keep = this;
    // Has to compare before the new pan is stored.
    if (EntityMainPlayer::logicControl && pan != stickPan) reportAtOnce = true;
    stickPan = pan;
    // Sent after the pan is stored, because SteeredDir reads it. A released stick gives -1.
    if (!FreeWalkManager::FREE_WALK_MODE) Core::CoreDll::setPlayerJoystickDirAndDirectlyMove(SteeredDir(), -1, 0, 0, 0, 0, 0, 0);
    if (!StickInputing()) RestartSteeringReports();  // the logic has dropped its target, but he may be on his way

    if (StickInputing()) {
        // Told once per press, however often the stick is handled while held.
        if (std::exchange(releaseStick, false)) actionStickMoveChanged(true);
    } else if (!p->isInDiving() && !releaseStick) {
        // A dive is left out here, so letting go of the stick under water isn't noted by this
        // method.
        ClearLean();
        NoteStickReleased();
    }
}

void PlayerMotorView::NoteStickReleased()
{
    // Safe to repeat: a release that was already noted isn't told again.
    if (!std::exchange(releaseStick, true)) actionStickMoveChanged(false);
}

Vector3 PlayerMotorView::GetMoveForward(Vector2 pan) const
{
    // Without a camera the stick follows the world's axes.
    Vector3 forward = Vector3::Forward, right = Vector3::Right;
    if (cameraViewTrans) {
        forward = cameraViewTrans->forward();
        right = cameraViewTrans->right();
        if (AppFacade::cameraManager->IsInFPD()) {
            // The camera's roll is turned back out of the right axis, and both axes are then
            // turned about the vertical by the same angle.
            const float unroll = -AppFacade::cameraManager->GetCameraRotationAngle().z;
            const Quaternion aboutUp = Quaternion::AngleAxis(unroll, Vector3::Up);
            right = aboutUp * (Quaternion::AngleAxis(unroll, forward) * right);
            forward = aboutUp * forward;
        }
    }
    // The result has length 1 however far the stick is pushed, or is zero for a stick at rest.
    return (Level(forward).Normalized() * pan.y + Level(right).Normalized() * pan.x).Normalized();
}

int PlayerMotorView::SectorOf(Vector3 direction)
{
    if (direction.Length() < 0.001f) return -1;
    // The factor is 256 / 360: 90 degrees give 64 and 180 give 128. 359.9 rounds to 256, which the
    // remainder brings back to 0.
    return Mathx::RoundToInt(Quaternion::LookRotation(direction).EulerAngles().y * 0.7111111f) % 256;
}

int PlayerMotorView::GetDir() const
{
    return SectorOf(StickDirection());
}

int PlayerMotorView::SteeredDir() const
{
    const Vector3 direction = StickDirection();
    if (direction == Vector3::Zero) return -1;
    if (p->InFreeFly()) return SectorOf(Damped(direction, 1));
    if (!camel.ridden) return SectorOf(direction);
    // The logic gets a direction only as far round as the mount can turn in that time. At a rate
    // of 120 and a frame of 0.02 seconds, the floor of 0.15 allows 18 degrees, even if the stick
    // points 90 degrees aside.
    const float ahead = CurrentTurn().rate * std::max(0.15f, Time::deltaTime);  // the body is that far behind the logic
    return SectorOf(Quaternion::RotateTowards(agent().rotation(), Quaternion::LookRotation(direction), ahead) * Vector3::Forward);
}

int PlayerMotorView::GetYDir() const
{
    Vertical input = LEVEL;
    if (p->CheckFloatingState())
        input = FloatInput();
    else if (p->CheckFlyCombatState() || p->InFreeFly() || p->flyShow)
        input = FlyInput();
    else if (p->isInDiving())
        input = DivingInput();
    // Down is 0, so only -1 may be read as no input.
    return input == UP ? 127 : input == DOWN ? 0 : -1;
}

float PlayerMotorView::GetSpeed() const
{
    // A sprint replaces half of the base speed: 6 with an addition of 4 gives 7.
    return p->isInSprint ? speed() * 0.5f + sprintAddSpeed : speed();
}

void PlayerMotorView::CarryAlong()
{
    const auto platform = p->inMobileArea ? AppFacade::entityManager->GetEntity(p->platformEntId) : nullptr;
    if (!platform) return;
    Vector3 carried = platform->GetPositionVec3() + p->platformOffset;
    // In a jump or a fall the platform takes him along sideways but leaves him his own height.
    if (p->IsJumping() || p->isFreeFall()) carried.y = position().y;
    p->SetAgentPosition(carried, false);
    TellLogicWhereHeIs();
}

bool PlayerMotorView::MayStickMove()
{
    // Free walk skips these refusals, but not the script's motor or the change of state below.
    if (!FreeWalkManager::FREE_WALK_MODE) {
        if ((p->IsJumping() || p->isFreeFall()) && !p->inMobileArea) {
            reportAtOnce = true;
            return false;
        }
        if (StickInputing() && !canStickMove) {
            reportAtOnce = true;
            StickStop();
            return false;
        }
        if (p->isFly() && p->flyForbidMove) return false;
    }
    // A registered script motor that returns true has moved him itself, and the ordinary step is
    // left out.
    if (hasRegisterLuaCommonMotor && actionCommonStickMove()) {
        reportAtOnce = true;
        return false;
    }
    // The stick takes over from a space navigation.
    if (StickInputing() && p->isSpaceNav) CancelNavigation();
    // In a move guide, or pushed without the stick, he needs no change of state. The entity is
    // looked up again afterwards, as the change may have torn it down.
    const bool may = HasEntity() && (p->InMoveGuide() || !StickInputing() || p->ChangeState(ENTITY_STATE::STICK_MOVE));
    if (!may && HasEntity()) StickStop();  // whoever falls while he runs stays there
    return may && HasEntity();
}

void PlayerMotorView::StickMove()
{
    // Taken before the refusals, so that the clock is set on refused frames too. Otherwise a short
    // refusal would be made up for in one longer step.
    const float deltaTime = getDeltaTime();
    if (!MayStickMove()) return;
    const bool held = StickInputing();
    if (held) {
        newMoveInputStatus = true;
        if (!p->InMoveGuide() || p->inMaskSkillAnim) p->StartMoveAnim();
    } else {
        p->StopMove();
    }
    if (LogicMovesPlayer()) {
        ReportGoDirection(held, false);
        if (held) ClearLean();
        return;
    }

    Vector3 velocity = SetDirection();
    float distance = deltaTime * velocity.Length();
    // May turn the velocity and shorten the distance, so both are used only after it.
    if (!CheckGroundStep(velocity, distance)) return;
    SetOrReportPos(position() + velocity.Normalized() * distance, distance, true);
    // The first step of a run notes its start and clears an end trigger left from the run before.
    if (!runStartTime) {
        runStartTime = Time::realtimeSinceStartup();
        p->SetAnimatorTrigger(AnimatorNames::RUN_P_END_HASH, false);
    }
    if (p->inMobileArea) p->CheckMobileFreeFall();
    AppFacade::voxelManager->NotifyMainPlayerMove(position());
}

Vector3 PlayerMotorView::SetDirection()
{
    if (p->isInRide()) {
        // The stick steers the ride at its present speed; without it the mount rolls on as it was
        // going.
        const Vector3 velocity = StickInputing() ? StickDirection() * p->rideSpeed.Length() : p->rideSpeed;
        LerpRotation(velocity);
        return velocity;
    }
    const Vector3 direction = p->isInSprint && !StickInputing() ? agent().forward() : StickDirection();
    LerpRotation(direction);
    // The offset is added after the turn, so a force field shifts him without changing where he
    // faces.
    return direction * GetSpeed() + forceFieldOffset;
}

bool PlayerMotorView::CheckGroundStep(Vector3& direction, float& distance)
{
    const float planned = distance;
    if (!MoveUtil::CheckCanMoveTo(p.Get(), planned, direction, distance)) return false;
    // A step whose length changed by 0.1 or more passes without the slope check: 0.5 cut to 0.3 is
    // accepted as it is, while 0.5 cut to 0.45 still has to pass it.
    return std::abs(distance - planned) >= 0.1f || MoveUtil::CheckSlope(p.Get(), direction);
}

void PlayerMotorView::DoMove(Vector3 direction, float moveDistance)
{
    if (LogicMovesPlayer()) {  // it may still be on the last frame's step: this one begins where that ends
        // With 0.3 left to the last target and a new step of 0.2 the same way, the target lies 0.5
        // from where he stands. An old report, or a rest longer than a second's way, is ignored.
        const Vector3 rest = Level(lastReportTgtPos - position());
        if (Time::realtimeSinceStartup() - lastReport.time < 0.1 + Time::deltaTime && rest.Length() < GetSpeed()) {
            direction = rest + direction.Normalized() * moveDistance;
            moveDistance = direction.Length();
        }
        reportAtOnce = true;
    }
    if (!CheckGroundStep(direction, moveDistance)) return;
    Vector3 target = position() + direction.Normalized() * moveDistance;
    target.y = p->GetPositionHeight(target.x, target.y, target.z, EntityMainPlayer::PLAYER_CHECK_HEIGHT_LENGTH);
    SetOrReportPos(target, moveDistance, true);
    if (p->inMobileArea) p->CheckMobileFreeFall();
}

void PlayerMotorView::StickStop()
{
    if (p->StickMoving()) {
        // When he can't go idle, no stop is reported either.
        if (!p->ChangeState(ENTITY_STATE::IDLE)) return;
        CheckRunPEnd();
    } else if ((p->inMaskSkillAnim || moveInputStatus) && !p->isInNaving) {
        p->StopMoveAnim();  // also after a mode that has ended under the stick
    }
    ReportGoDirection(false, false);
}

void PlayerMotorView::CheckRunPEnd()
{
    // The start is cleared whether or not the animation follows, so each run is judged once. At
    // speed 5, a run of 0.5 seconds ends with it and one of 0.15 doesn't.
    const std::optional<double> start = std::exchange(runStartTime, {});
    if (!start || p->inCombat || p->isInDodge || p->isSwimming() || p->interactiveActionEnt) return;
    if (Time::realtimeSinceStartup() - *start >= RUN_END_TIME_LIMIT && speed() >= RUN_END_SPEED_LIMIT)
        p->SetAnimatorTrigger(AnimatorNames::RUN_P_END_HASH, true);
}

void PlayerMotorView::ForceStopMove()
{
    // Cancelling calls the scripts, which may drop the entity and this object with it.
    const Held<MotorView> keep = this;
    CancelNavigation();
    if (p->isFly())
        p->ResetFlySpeed();
    else if (p->isInRide())
        p->rideSpeed = {};
    else if (p->isInSprint)
        PauseSprint();
}

bool PlayerMotorView::CanStateNaviState()
{
    return p->InMoveGuide() || MotorView::CanStateNaviState();
}

void PlayerMotorView::CheckRideOnNaviStart()
{
    // Measured to the agent's destination, so that has to be set before this is called.
    rideNavStopAnim = p->isInRide() && Vector3::Distance(navAgent->destination(), position()) > ride.rideBoostNavStopDistance;
    // Speed left over from riding by stick isn't carried into the navigation.
    if (p->isInRide()) p->rideSpeed = {};
}

float PlayerMotorView::GetNavStopDist() const
{
    if (!p->isFollowLeader) {
        // A boosted ride comes before a boosted flight; whoever follows a leader keeps the
        // ordinary distance.
        if (rideNavStopAnim && p->isRideBoost) return RIDE_BOOST_NAV_ANIM_DISTANCE;
        if (p->isFlyBoost && p->InFreeFly()) return FLY_BOOST_NAV_STOP_DISTANCE;
    }
    return MotorView::GetNavStopDist();
}

float PlayerMotorView::GetNavStopSpeed() const
{
    const bool boosted = (rideNavStopAnim && p->isRideBoost) || p->isFlyBoost;
    // Squared like the ordinary limit: 257 is a speed of about 16, against about 3.2 for the usual
    // 10.
    return boosted && !p->isFollowLeader ? BOOST_NAV_STOP_SPEED : MotorView::GetNavStopSpeed();
}

}

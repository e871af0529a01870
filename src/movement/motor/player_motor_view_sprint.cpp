/*
 * Runs the sprint's build-up and its coasting stop, and the movement during and just after a
 * dodge. UpdateSprint is the entry for a frame: it adjusts `sprintAddSpeed` first, then moves,
 * stops or leaves the way to navigation. An engaged `sprintStartTime` marks a running sprint and
 * an engaged `sprintStopTime` marks one that is slowing down, so PauseSprint clears both.
 * `dodgeCurve` tells which kind of motion is in force, and StopSprint resets it as well.
 */
#include "character/animation/view/animator_names.h"
#include "core/ease_util.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "entities/player/main_player_config.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"
#include "script/logic/core_dll.h"

namespace Draxen::Game
{

using Utility::EaseUtil;
using Utility::MoveUtil;

static constexpr float STANDSTILL = 0.001f;

// Runs from 0 to 1 and stays there. A duration of zero or less counts as finished, which avoids a
// division by zero.
static float Progress(float elapsed, float duration)
{
    return duration > 0 ? std::min(elapsed / duration, 1.0f) : 1;
}

static float SecondsSince(double start)
{
    return static_cast<float>(Time::realtimeSinceStartup() - start);
}

void PlayerMotorView::InitDodgeParams(SharedArray* array, int& index)
{
    SlotCursor slots = SlotCursor::Over(array, index);
    sprint.Read(slots);
    MoveUtil::sprintStopAngle = slots.Float();
}

void PlayerMotorView::StartSprint(bool fromInit)
{
    // From init, the start time and the added speed are left as they are.
    if (!fromInit) {
        sprintStartTime = Time::realtimeSinceStartup();
        sprintAddSpeed = std::max(GetSpeed() - speed(), 0.0f);
    }
    sprintStopTime.reset();
    dodgeCurve = DODGE_CURVE::SPRINT;
}

void PlayerMotorView::PauseSprint()
{
    sprintStopTime.reset();
    // Taking the start time and clearing it in one go makes repeated calls harmless: the added
    // speed and the agent's speed are touched only if a sprint was running.
    if (!std::exchange(sprintStartTime, {})) return;
    sprintAddSpeed = 0;
    if (navAgent) navAgent->speed = speed();
}

void PlayerMotorView::StopSprint()
{
    PauseSprint();
    dodgeCurve = DODGE_CURVE::NONE;
}

void PlayerMotorView::UpdateSprint()
{
    if (!p->IsJumping() && (StickInputing() || IsAgentActive()))
        SpeedUpSprint();
    else if (sprintStartTime)
        SlowDownSprint();
    if (!HasEntity()) return;

    if (IsAgentActive()) {
        if (StickInputing()) CancelNavigation();
    } else if (!StickInputing() && !sprintStartTime) {
        StickStop();
    } else {
        CheckDodgeEndRoll();
        StickMove();
        if (MoveUtil::CheckSprintStop(p.Get())) actionTryStopDodge();
    }
}

void PlayerMotorView::SpeedUpSprint()
{
    sprintSpeedDownType = 0;
    // Once the stop for a navigated sprint has begun, building speed up again would work against
    // it.
    if (sprintNaviStopAnim && IsAgentActive()) return;
    if (!checkSprintState()) return PauseSprint();
    // An engaged stop time means the slowdown was interrupted, so the build-up restarts its clock.
    if (!sprintStartTime || sprintStopTime) StartSprint(false);

    // The curve rises from half of speed() and the added speed is what lies above that half. With
    // speed() 6, a maximum of 9 and half the time gone, the cubic ease gives 3 + 6 * 0.875 = 8.25,
    // so 5.25 is added. Taking the larger of this and GetSpeed() keeps a faster start from being
    // braked.
    const float base = speed() * 0.5f;
    const float eased =
        EaseUtil::EaseOutCubic(base, sprint.sprintMaxSpeed, Progress(SecondsSince(*sprintStartTime), sprint.sprintSpeedUpTime));
    sprintAddSpeed = base > sprint.sprintMaxSpeed ? 0 : std::max(eased, GetSpeed()) - base;
    if (IsAgentActive()) navAgent->speed = base + sprintAddSpeed;
}

void PlayerMotorView::SlowDownSprint()
{
    // The first slowing frame fixes the moment and the speed the curves start from. Below the
    // limit there is no coasting and the sprint ends here.
    if (!sprintStopTime) {
        sprintStopTime = Time::realtimeSinceStartup();
        sprintStopSpeed = GetSpeed();
        if (sprintStopSpeed < sprint.sprintStopAnimLimit) return PauseSprint();
    }
    // Half of speed() is taken off because the build-up adds to the same half.
    if (GetSpeed() > STANDSTILL) sprintAddSpeed = SlowedSprintSpeed(SecondsSince(*sprintStopTime)) - speed() * 0.5f;
    if (GetSpeed() < STANDSTILL) PauseSprint();
}

// Types 0 and 1 scale the stop speed by a curve from the config, while other types ease it to
// zero. From 8, halfway through, the ease leaves 1. Without a config the result is 0 for the first
// two types.
float PlayerMotorView::SlowedSprintSpeed(float elapsed) const
{
    if (sprintSpeedDownType != 0 && sprintSpeedDownType != 1)
        return EaseUtil::EaseOutCubic(sprintStopSpeed, 0, Progress(elapsed, sprint.dodgeSpeedDownTime));
    if (!p->config) return 0;
    return sprintStopSpeed * (sprintSpeedDownType == 0
                                  ? p->config->sprintSpeedDownCurve.Evaluate(Progress(elapsed, sprint.sprintSpeedDownTime))
                                  : p->config->sprintJumpDownCurve.Evaluate(Progress(elapsed, sprint.sprintJumpDownTime)));
}

void PlayerMotorView::CheckSprintStopAnim()
{
    // Braking evenly from v to rest in t seconds covers v * t / 2, so 8 over 0.5 s needs 2 units.
    const float brakingDistance = 0.5f * GetSpeed() * sprint.sprintSpeedDownTime;
    if (sprintNaviStopAnim || !navAgent->onMesh() || navAgent->remainingDistance() >= brakingDistance) return;
    if (NeedSprintStopAnim()) p->StopMoveAnim();
    // Set even if no animation was needed, so the question is settled once and SpeedUpSprint stops
    // raising the agent's speed.
    sprintNaviStopAnim = true;
}

void PlayerMotorView::StickDodgeMove()
{
    // After a crash the turning and the roll are left out, since DodgeCrash has just levelled the
    // agent.
    if (dodgeCurve != DODGE_CURVE::CRASH) {
        const Vector3 direction = StickDirection();
        LerpRotation(direction);
        if (const Vector3 euler = agent().eulerAngles(); direction == Vector3::Zero && euler.z != 0 && p->config) {
            // DeltaAngle makes the roll signed, so 350 degrees becomes -10 and eases back the
            // short way.
            const float roll = Mathx::Lerp(Mathx::DeltaAngle(0, euler.z), 0, Time::deltaTime * p->config->dodgeEulerRevertRatio);
            p->SetAgentEulerAngles(Vector3{0, euler.y, roll});
        }
        p->specialRotZ = agent().localEulerAngles().z;
    }
    rotateCameraInDodge = false;
    Core::CoreDll::PlayerGoDirection(StickInputing() ? GetDir() : p->GetLogicDir(), GO_FRAMES);
    reportGoDirection = true;  // at rest the logic has to hear of it
    if (p->IsCarried()) DoMove(StickInputing() ? StickDirection() : agent().forward(), GetSpeed() * getDeltaTime());
}

void PlayerMotorView::DodgeCrash()
{
    dodgeCurve = DODGE_CURVE::CRASH;
    p->specialRotZ = 0;  // or the entity would keep the dodge's roll
    ResetRotateZ();
}

void PlayerMotorView::SetDodgeEnd()
{
    ResetRotateZ();
    p->SetAnimatorInt(AnimatorNames::DODGE_FALL_MOVE_HASH, StickInputing() ? 1 : 0);
    dodgeEndRollVec = stickPan;
    dodgeCurve = DODGE_CURVE::NONE;
    rotateCameraInDodge = false;
}

void PlayerMotorView::CheckDodgeEndRoll()
{
    // A zero vector means nothing is pending. Otherwise the animator's value from SetDodgeEnd
    // holds while the stick stays within 0.1 of where it was when the dodge ended, and the first
    // larger change clears both.
    if (dodgeEndRollVec == Vector2::Zero || Utility::MathUtil::Approximately(dodgeEndRollVec, stickPan, 0.1f)) return;
    dodgeEndRollVec = {};
    p->SetAnimatorInt(AnimatorNames::DODGE_FALL_MOVE_HASH, 0);
}

}

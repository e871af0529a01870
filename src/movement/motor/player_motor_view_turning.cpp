/*
 * Turns the player towards a direction and makes the body lean and bank on the way. LerpRotation
 * leads: it takes a rate from CurrentTurn, sets the run lean, rotates the agent, and then restores
 * or changes the roll for dodges and flight. The bank aimed at is shared through
 * `p->flySpeedAngle`, while `lastRunAngle` and `lastRotZ` carry the smoothing from one call to the
 * next. The steps inside LerpRotation depend on their order.
 */
#include "character/animation/view/animator_names.h"
#include "character/model/model_view.h"
#include "entities/player/entity_main_player.h"
#include "entities/player/main_player_config.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Game
{

static constexpr float RUN_ANGLE_RATIO = 8;  // of the lean to the turn still to go
static constexpr float RUN_ANGLE_LERP_RATIO = 0.1f, SMALLEST_LEAN = 5;
static constexpr float SWIM_ANGLE_SPEED = 150;
static constexpr float FLY_EULER_DECREASE = 1.3f;  // degrees a frame, while the bank's target shrinks

void PlayerMotorView::SetRotate()
{
    if (StickInputing()) p->SetAgentRotation(Quaternion::LookRotation(StickDirection()));
}

float PlayerMotorView::GetRotate() const
{
    return StickInputing() ? Quaternion::LookRotation(StickDirection()).EulerAngles().y : MotorView::GetRotate();
}

// The first match wins, so the order is the priority: a dodge beats a camel, and diving in a
// vehicle must be asked before plain diving. The second value tells whether the body leans into
// the turn.
PlayerMotorView::Turn PlayerMotorView::CurrentTurn() const
{
    if (p->InFreeFly()) return {flyAngularSpeed, p->isFlyBoost};
    if (p->isInDodge && !rotateCameraInDodge) return {sprint.dodgeAngularSpeed, false};
    if (camel.ridden) return {camel.slow ? camel.angleSlow : camel.angleHigh, false};
    if (p->isInDiving() && p->inVehicle) return {diving.vehicleDivingAngleSpeed, false};
    if (p->isInDiving())
        return {isInDivingIdle2Down ? diving.divingIdle2DownDirChangeSpeed : diving.divingDirectionChangeSpeed, false};
    if (luaControlling) return {actionGetTurnSpeed(), actionCheckNeedRotate()};
    if (p->isSwimming()) return {SWIM_ANGLE_SPEED, false};
    if (p->isInRide()) return {p->isRideBoost ? ride.rideBoostAngular : ride.rideAngular, true};
    return {angularSpeed, true};
}

void PlayerMotorView::LerpRotation(Vector3 direction)
{
    if (direction == Vector3::Zero || !p) return;
    const Turn turn = CurrentTurn();
    // Taken before the turn, because turning towards a look rotation also wears the roll away. The
    // old yaw measures how far the agent turned and the old roll is what the bank continues from.
    const Vector3 before = agent().eulerAngles();
    const Quaternion look = Quaternion::LookRotation(direction);
    // The lean has to come before the rotation, since it is measured from the angle still to go.
    if (turn.leans && !p->inCombat && !p->inVehicle)
        SetRunAngle(look);
    else
        ClearLean();
    p->SetAgentRotation(Quaternion::RotateTowards(agent().rotation(), look, turn.rate * Time::deltaTime));

    if (p->isInDodge) {
        // The difference is old yaw minus new yaw, so turning from 10 to 14 degrees gives -4.
        BankIntoDodge(Mathx::DeltaAngle(agent().eulerAngles().y, before.y));
        LerpEulerZ(before.z, false);
    } else if (IsInFlyNaving()) {
        lastRotZ = 0;
        ResetRotateZ();
    } else if (p->InFreeFly()) {
        LerpEulerZ(before.z, false);
        TurnWithCoast(before.y);
    }
}

// Replaces the yaw just set by one that starts from the yaw before the turn and heads for the
// coasting direction, keeping pitch and roll. It needs a released stick and some speed left, and
// the zero check guards the division.
void PlayerMotorView::TurnWithCoast(float yaw)
{
    if (StickInputing() || p->forwardFlySpeed == Vector3::Zero || flySpeedDownTime == 0) return;
    const Vector3 euler = agent().eulerAngles();
    const auto degrees = static_cast<float>((Time::realtimeSinceStartup() - flySpeedDownStart) / flySpeedDownTime);
    const Quaternion turned = Quaternion::RotateTowards(Quaternion::Euler(euler.x, yaw, euler.z),
                                                        Quaternion::LookRotation(p->forwardFlySpeed), degrees);
    p->SetAgentEulerAngles(Vector3{euler.x, turned.EulerAngles().y, euler.z});
}

void PlayerMotorView::ClearLean()
{
    p->SetAnimatorFloat(AnimatorNames::RUN_TYPE_HASH, 0);
}

void PlayerMotorView::SetRunAngle(const Quaternion& rotation)
{
    const float remaining = Mathx::DeltaAngle(rotation.EulerAngles().y, agent().localEulerAngles().y);
    lastRunAngle = Mathx::Lerp(lastRunAngle, Mathx::Clamp(remaining * RUN_ANGLE_RATIO, -180, 180), RUN_ANGLE_LERP_RATIO);
    if (std::abs(lastRunAngle) < SMALLEST_LEAN) lastRunAngle = 0;
    p->SetAnimatorFloat(AnimatorNames::RUN_TYPE_HASH, lastRunAngle);
    if (p->modelView && (p->isInRide() || p->isFly()))
        p->modelView->SetVehicleAnimFloat(AnimatorNames::RUN_TYPE_HASH, lastRunAngle,
                                          p->isInRide() ? ANIM_TYPE::HORSE : ANIM_TYPE::WING);
}

void PlayerMotorView::BankIntoDodge(float turned)
{
    if (!p->config) return;
    const float wanted = turned * p->config->dodgeEulerZRatio;
    // Small differences are ignored so that the bank doesn't tremble, and larger ones are closed
    // by a limited amount each call.
    if (std::abs(wanted - p->flySpeedAngle) > p->config->dodgeEulerMinDiffZ)
        p->flySpeedAngle = Mathx::MoveTowards(p->flySpeedAngle, wanted, p->config->dodgeEulerMaxDiffZ);
}

void PlayerMotorView::LerpEulerZ(float eulerZ, bool toZero)
{
    const auto limited = [this](float angle) { return Mathx::Clamp(angle, -flySpeedChangeAngleMax, flySpeedChangeAngleMax); };
    // Brings the roll into the signed range, so that 350 counts as -10 and the limits work on both
    // sides.
    const float roll = Mathx::DeltaAngle(0, eulerZ);
    const float target = limited(toZero ? roll * flySpeedChangeZeroRevert : p->flySpeedAngle);
    if (std::abs(roll - target) < 0.001f) return;

    float bank = limited(Mathx::Lerp(roll, target, flySpeedChangeRevert * Time::deltaTime));
    // While the wanted bank shrinks, the roll goes towards level by a fixed amount each call
    // instead of following the blend. `lastRotZ` holds the bank wanted last time, not the roll
    // reached.
    if (std::abs(p->flySpeedAngle) < std::abs(lastRotZ))
        bank = Mathx::MoveTowards(roll, 0, p->isFly() || !p->config ? FLY_EULER_DECREASE : p->config->dodgeEulerDecrease);
    lastRotZ = p->flySpeedAngle;
    const Vector3 euler = agent().eulerAngles();
    p->SetAgentEulerAngles(Vector3{p->isInDodge ? 0 : euler.x, euler.y, bank});
}

void PlayerMotorView::ResetRotateZ()
{
    p->SetAgentEulerAngles(Vector3{0, agent().eulerAngles().y, 0});
}

void PlayerMotorView::ResetRotateStartCamera()
{
    rotateStartCameraForward = rotateStartCameraRight = {};
    // In a dodge this also makes CurrentTurn pass over the dodge's own rate.
    if (p->isInDodge) rotateCameraInDodge = true;
}

bool PlayerMotorView::HasRotateStartCamera() const
{
    // Zero vectors stand for no stored camera direction.
    return rotateStartCameraForward != Vector3::Zero || rotateStartCameraRight != Vector3::Zero;
}

}

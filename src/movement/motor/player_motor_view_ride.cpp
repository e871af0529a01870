/*
 * Moves the player on a mount, on a camel and under an outside push. UpdateRide updates the
 * velocity held in `p->rideSpeed` and then picks between moving and stopping. The camel keeps its
 * own state, from which StickCamelMove derives a pace by the clock. The push set by
 * EnterEnvMechanism is merged into steps by Push, and UpdateEnvMechanism applies it alone to a
 * resting diver or flyer.
 */
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"

namespace Draxen::Game
{

void PlayerMotorView::SetRideProperty(SharedArray* array, int& index)
{
    ride.Read(SlotCursor::Over(array, index));
}

// The speed is updated first because the stop test reads its new length. With the stick released,
// StickMove goes on until the coasting speed falls under 0.1.
void PlayerMotorView::UpdateRide()
{
    UpdateRideSpeed();
    p->rideMoving = StickInputing() || IsAgentActive();
    if (!StickInputing() && p->rideSpeed.Length() < 0.1f)
        StickStop();
    else
        StickMove();
}

void PlayerMotorView::UpdateRideSpeed()
{
    Vector3& velocity = p->rideSpeed;
    const float current = velocity.Length();
    const bool boost = p->isRideBoost;
    if (!StickInputing()) {
        if (current > 0.001f)
            velocity = SlowedDown(velocity, (boost ? ride.rideBoostSpeedDown : ride.rideSpeedDown) * Time::deltaTime);
    } else if (canStickMove) {
        const float gain = (boost ? ride.rideBoostSpeedUp : ride.rideSpeedUp) * Time::deltaTime;
        // Once a boost ends the speed is still above `rideSpeed`, and taking the minimum would
        // drop it to speed() in one frame. It sinks by the gain instead: at 10 with speed() 6, an
        // acceleration of 4 and a frame of 0.05 s, the next speed is 9.8, and never under 6.
        const bool afterBoost = !boost && current > ride.rideSpeed;
        velocity = StickDirection() * (afterBoost ? std::max(speed(), current - gain) : std::min(speed(), current + gain));
    }
}

void PlayerMotorView::SetVehicleCamel(float speedHigh, float speedSlow, float highAngle, float slowAngle)
{
    camel.speedHigh = speedHigh;
    camel.speedSlow = speedSlow;
    camel.angleHigh = highAngle;
    camel.angleSlow = slowAngle;
    camel.ridden = true;
}

void PlayerMotorView::SetCamelSlowDown(bool slowDown, float changeTime)
{
    camel.slow = slowDown;
    camel.changeTime = changeTime;
    camel.changeStart = Time::realtimeSinceStartup();
}

// The pace blends between the two speeds over `changeTime`. With 8 high, 4 slow and a change of 2
// s, half a second into slowing gives 7. A time of zero or less completes the change at once and
// avoids the division.
float PlayerMotorView::GetCamelSpeed() const
{
    const double elapsed = Time::realtimeSinceStartup() - camel.changeStart;
    const float progress = elapsed < camel.changeTime ? static_cast<float>(elapsed / camel.changeTime) : 1;
    return camel.slow ? Mathx::Lerp(camel.speedHigh, camel.speedSlow, progress)
                      : Mathx::Lerp(camel.speedSlow, camel.speedHigh, progress);
}

void PlayerMotorView::StickCamelMove()
{
    // The turn comes before the step because the camel walks along the agent's own forward, not
    // along the stick.
    LerpRotationByStickPan();
    Vector3 direction = agent().forward();
    const float pace = GetCamelSpeed();
    float length = pace * StepTime();
    if (!CheckGroundStep(direction, length)) return;
    const Vector3 target = position() + direction.Normalized() * length;
    LogicMovesPlayer() ? ReportTarget(target, pace) : SetOrReportPos(target, length, true);
}

void PlayerMotorView::EnterEnvMechanism(Vector3 dir, float pushSpeed, EnviromentMechanismSpeedType speedType, float maxSpeed,
                                        float minSpeed)
{
    pushSpeed = std::min(std::max(0.0f, pushSpeed), 1e9f);  // a step any larger couldn't be squared
    mechanism = Mechanism{dir.Normalized(), pushSpeed, speedType, maxSpeed, minSpeed};
}

void PlayerMotorView::ChangeEnvMechanismPara(Vector3 dir, float pushSpeed, EnviromentMechanismSpeedType speedType, float maxSpeed,
                                             float minSpeed)
{
    EnterEnvMechanism(dir, pushSpeed, speedType, maxSpeed, minSpeed);
}

bool PlayerMotorView::GetEnvMechanismProcessedSpeed(Vector3& vecDelta, float& delta) const
{
    return Push(vecDelta, delta, Time::deltaTime);
}

// Returns false and leaves both arguments alone when there is no mechanism. Otherwise `length`
// matches the changed step.
bool PlayerMotorView::Push(Vector3& step, float& length, float seconds) const
{
    using enum EnviromentMechanismSpeedType;
    if (!mechanism) return false;
    const float push = mechanism->speed * seconds;
    if (mechanism->type == VectorAdd) step += mechanism->direction * push;
    if (mechanism->type == ScalarAdd) step += step.Normalized() * push;
    if (mechanism->type == EnvOnly) step = mechanism->direction * push;

    length = step.Length();
    // The limits are speeds, so they are scaled by the same seconds, and a negative one means no
    // limit. The minimum is applied last and wins if the two conflict. A step of 0.2 in 0.05 s
    // under a maximum of 3 is cut to 0.15, keeping its direction.
    if (mechanism->maxSpeed >= 0) length = std::min(length, mechanism->maxSpeed * seconds);
    if (mechanism->minSpeed >= 0) length = std::max(length, mechanism->minSpeed * seconds);
    if (!Mathx::Approximately(length, step.Length())) step = step.Normalized() * length;
    return true;
}

void PlayerMotorView::UpdateEnvMechanism()
{
    // A released stick counts as rest even if input is still reported.
    const bool isResting = releaseStick || (!StickInputing() && FlyInput() == LEVEL && DivingInput() == LEVEL);
    if (!isResting || naviWay != NAVI_WAY::None || p->isSpaceNav) return;
    Vector3 push;
    float length = 0;
    if (!GetEnvMechanismProcessedSpeed(push, length)) return;
    if (p->isInDiving())
        CheckSetDivPos(push, length, 0);
    else if (p->isFly())
        FlyWithinHeights(push);
}

}

/*
 * Copies the scripts' values into the tuning structs. The order of the reads is the order in which
 * the scripts must send them, so a field moved, added or dropped here shifts the ones after it.
 * Each method gets its own SlotCursor by value.
 */
#include "movement/motor/motor_tuning.h"

#include "movement/slot_cursor.h"

namespace Draxen::Game
{

void SprintTuning::Read(SlotCursor slots)
{
    slots.Read(sprintMaxSpeed, sprintSpeedUpTime, sprintSpeedDownTime, sprintJumpDownTime, dodgeSpeedDownTime, dodgeAngularSpeed,
               sprintStopAnimLimit);
}

void RideTuning::Read(SlotCursor slots)
{
    slots.Read(rideSpeed, rideSpeedUp, rideSpeedDown, rideBoostSpeedUp, rideBoostSpeedDown, rideBoostNavStopDistance, rideAngular,
               rideBoostAngular);
}

void FlightTuning::ReadSteering(SlotCursor slots)
{
    slots.Read(flySpeedChangeAngleRatio, flySpeedChangeAngleMax, flySpeedChangeRevert, flySpeedChangeZeroRevert);
    slots.Read(flyRotateSpeedX, flyRotateSpeedY, flyAngularSpeed, flyRotateXMin, flyRotateXMax, flyRotateYMin, flyRotateYMax);
    slots.Read(autoFlyRotateSpeedX, autoFlyRotateSpeedY, autoFlyRotateXMin, autoFlyRotateXMax, autoFlyRotateYMin,
               autoFlyRotateYMax);
    // Follows 17 numbers. The two strings stand between floats, so these are read one statement at
    // a time, which fixes their order.
    boostStraightDegree = slots.Float();
    boostCameraShake = slots.String();
    boostCameraShakeStraight = slots.String();
    flyForwardShift = slots.Float();
}

// forwardBoostMax isn't among the values read and keeps its default of 10.
void FlightTuning::ReadSpeeds(SlotCursor slots)
{
    slots.Read(verticalFlyMax, verticalFlySpeedUp, verticalFlySpeedDown);
    slots.Read(verticalBoostMax, verticalBoostSpeedUp, verticalBoostSpeedDown);
    slots.Read(forwardFlyMax, forwardFlySpeedUp, forwardFlySpeedDown, forwardBoostSpeedUp, forwardBoostSpeedDown);
}

void DivingTuning::Read(SlotCursor slots)
{
    slots.Read(prepareDivingSpeedUp, prepareDivingDistance, prepareDivingTotalTime, chockingFloatMoveSpeed);
    slots.Read(sprintDivingSpeedUp, sprintDivingSpeedDown, sprintDivingTotalTime, sprintDivingPrepareTime,
               sprintDivingSpeedUpTime);
    slots.Read(maxChockingFloatTime, divingChockAniDuration);
    slots.Read(divingMoveSpeedDirForward, divingMoveSpeedDirUp, divingDirectionChangeSpeed, divingMinWaterDepth);
    slots.Read(divingStartMoveUpDelay, divingStartMoveForwardDelay, divingStartDelayMoveSpeed);
    // divingIdle2DownDirChangeSpeed is read last, though the struct declares it beside
    // divingDirectionChangeSpeed; the declaration order is no guide here.
    slots.Read(divingRoomCheckDistance, divingRoomCheckInterval, divingIdle2DownDirChangeSpeed);
}

}

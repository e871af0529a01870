#pragma once

#include <string>

// The numbers of the main player's modes, with the values that hold until the scripts send theirs.
// Speeds are world units a second, turn rates degrees a second, times seconds.

namespace Draxen
{
struct SlotCursor;
}

namespace Draxen::Game
{

struct SprintTuning {
    float sprintMaxSpeed = 8;
    float sprintSpeedUpTime = 0.5f, sprintSpeedDownTime = 0.5f;
    float sprintJumpDownTime = 0.9f, dodgeSpeedDownTime = 1;  // of the other ways to slow down
    float dodgeAngularSpeed = 100;
    float sprintStopAnimLimit = 6;  // a faster sprint ends with its stop animation

    void Read(SlotCursor slots);
};

struct RideTuning {
    float rideSpeed = 6;  // anything faster slows down without a boost
    float rideSpeedUp = 24, rideSpeedDown = 16;
    float rideBoostSpeedUp = 32, rideBoostSpeedDown = 32;
    float rideBoostNavStopDistance = 3;  // a longer navigation ends with the mount's stop
    float rideAngular = 800, rideBoostAngular = 800;

    void Read(SlotCursor slots);
};

struct FlightTuning {
    // the bank in turns
    float flySpeedChangeAngleRatio = 1.25f;  // degrees for each degree of the turn
    float flySpeedChangeAngleMax = 40;
    float flySpeedChangeRevert = 10;        // how fast it follows its target
    float flySpeedChangeZeroRevert = 0.6f;  // what is left of it as the target while levelling out

    float flyAngularSpeed = 800;
    float flyForwardShift = 12;      // degrees that the flight heads above the camera's forward
    float boostStraightDegree = 30;  // a boost this near the camera's forward is straight
    std::string boostCameraShake = "boostFly_camera", boostCameraShakeStraight = "boostFly_camera_straight";

    float verticalFlyMax = 5, verticalFlySpeedUp = 5, verticalFlySpeedDown = 5;
    float verticalBoostMax = 10, verticalBoostSpeedUp = 10, verticalBoostSpeedDown = 10;
    float forwardFlyMax = 5, forwardFlySpeedUp = 5, forwardFlySpeedDown = 5;
    float forwardBoostSpeedUp = 10, forwardBoostSpeedDown = 10;

    // Only the tuning panel reads these.
    float forwardBoostMax = 10;
    float flyRotateSpeedX = 1.15f, flyRotateSpeedY = 0.95f;
    float flyRotateXMin = 0, flyRotateXMax = 1.15f, flyRotateYMin = 0, flyRotateYMax = 0.95f;
    float autoFlyRotateSpeedX = 6, autoFlyRotateSpeedY = 5;
    float autoFlyRotateXMin = 0, autoFlyRotateXMax = 6, autoFlyRotateYMin = 0, autoFlyRotateYMax = 5;

    void ReadSteering(SlotCursor slots);
    void ReadSpeeds(SlotCursor slots);
};

struct DivingTuning {
    float prepareDivingSpeedUp = 2.349999f, prepareDivingDistance = 3.5f, prepareDivingTotalTime = 2;
    float chockingFloatMoveSpeed = 2, maxChockingFloatTime = 5, divingChockAniDuration = 3;
    float sprintDivingSpeedUp = 25, sprintDivingSpeedDown = 15.75f;
    float sprintDivingTotalTime = 2, sprintDivingPrepareTime = 0.5f, sprintDivingSpeedUpTime = 0.5f;
    float divingMoveSpeedDirForward = 4, divingMoveSpeedDirUp = 3;
    float divingDirectionChangeSpeed = 200, divingIdle2DownDirChangeSpeed = 50;
    float divingStartMoveUpDelay = 0.5f, divingStartMoveForwardDelay = 0.5f, divingStartDelayMoveSpeed = 1;
    float divingMinWaterDepth = 2;
    float divingRoomCheckDistance = 3, divingRoomCheckInterval = 0.3f;

    float vehicleDivingAddSpeed = 2;  // negative: no inertia
    float vehicleDivingDownSpeed = 2, vehicleDivingAngleSpeed = 30;

    void Read(SlotCursor slots);  // all but the vehicle's
};

}

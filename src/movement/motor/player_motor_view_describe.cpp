/*
 * Publishes the main player's motor under the names by which scripts and the tuning panel reach
 * it. Describe hands the builder three groups: methods and a flag to use, hooks to be filled in,
 * and the flight tuning. It moves nobody and keeps no state; the motor's own code calls the hooks,
 * for example when a dive step is checked. The static object at the end names the motor as its
 * template argument, and no function here calls Describe directly.
 */
#include "host/object/describe.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Game
{

// The strings stand apart from the members beside them: renaming a member in C++ leaves its string
// as it was, and a changed string breaks whoever looks it up although everything still compiles. A
// member without a line is not published here; StartSprint, for instance, is public in C++ but has
// none.
void PlayerMotorView::Describe(TypeBuilder<PlayerMotorView>& t)
{
    // Of the three bases only MotorView is passed on as a base. The members of PlayerMotorHooks
    // and FlightTuning are listed one by one below instead, which works because a pointer to a
    // base's member also applies to the motor.
    t.Name("Draxen.Game.PlayerMotorView").Base<MotorView>();
    t.Constructor<>();
    t.Method("HandleStickMove", &PlayerMotorView::HandleStickMove);
    t.Method("GetMoveForward", &PlayerMotorView::GetMoveForward);
    t.Method("LerpRotationByStickPan", &PlayerMotorView::LerpRotationByStickPan);
    t.Method("DoMove", &PlayerMotorView::DoMove);
    t.Method("ReportPos", &PlayerMotorView::ReportPos);
    t.Method("SetOrReportPos", &PlayerMotorView::SetOrReportPos);
    t.Method("UpdateLuaStateActived", &PlayerMotorView::UpdateLuaStateActived);
    t.Method("UpdateLuaHasRegisterCommonMotor", &PlayerMotorView::UpdateLuaHasRegisterCommonMotor);
    t.Method("SetDamplingFlyMode", &PlayerMotorView::SetDamplingFlyMode);
    t.Field("releaseStick", &PlayerMotorView::releaseStick);

    // ClearHooks assigns an empty PlayerMotorHooks over this base, so a hook declared there is
    // reset with the others. One declared on the motor itself would outlive that reset.
    t.Field<Access::Write>("checkStickMove", &PlayerMotorHooks::checkStickMove);
    t.Field<Access::Write>("checkStickFly", &PlayerMotorHooks::checkStickFly);
    t.Field<Access::Write>("checkSprintState", &PlayerMotorHooks::checkSprintState);
    t.Field<Access::Write>("actionMoveInputChanged", &PlayerMotorHooks::actionMoveInputChanged);
    t.Field<Access::Write>("actionStickMoveChanged", &PlayerMotorHooks::actionStickMoveChanged);
    t.Field<Access::Write>("actionTryStopDodge", &PlayerMotorHooks::actionTryStopDodge);
    t.Field<Access::Write>("actionNaviStopped", &PlayerMotorHooks::actionNaviStopped);
    t.Field<Access::Write>("actionNaviInvalid", &PlayerMotorHooks::actionNaviInvalid);
    t.Field<Access::Write>("actionNaviNotArrived", &PlayerMotorHooks::actionNaviNotArrived);
    t.Field<Access::Write>("actionFlyOverLimit", &PlayerMotorHooks::actionFlyOverLimit);
    t.Field<Access::Write>("actionEnvMechanismFlyBoost", &PlayerMotorHooks::actionEnvMechanismFlyBoost);
    t.Field<Access::Write>("actionStopFlyShow", &PlayerMotorHooks::actionStopFlyShow);
    t.Field<Access::Write>("postCheckDiving", &PlayerMotorHooks::postCheckDiving);
    t.Field<Access::Write>("checkInDivingRoom", &PlayerMotorHooks::checkInDivingRoom);
    t.Field<Access::Write>("actionEnterDivingRoom", &PlayerMotorHooks::actionEnterDivingRoom);
    t.Field<Access::Write>("actionDiveTo", &PlayerMotorHooks::actionDiveTo);
    t.Field<Access::Write>("actionDivingMoveEnd", &PlayerMotorHooks::actionDivingMoveEnd);
    t.Field<Access::Write>("actionDivingOutWater", &PlayerMotorHooks::actionDivingOutWater);
    t.Field<Access::Write>("actionVehicleForbidOutWater", &PlayerMotorHooks::actionVehicleForbidOutWater);
    t.Field<Access::Write>("actionStickMove", &PlayerMotorHooks::actionStickMove);
    t.Field<Access::Write>("actionCommonStickMove", &PlayerMotorHooks::actionCommonStickMove);
    t.Field<Access::Write>("actionCheckNeedRotate", &PlayerMotorHooks::actionCheckNeedRotate);
    t.Field<Access::Write>("actionGetTurnSpeed", &PlayerMotorHooks::actionGetTurnSpeed);

    // for the tuning panel
    t.Field<Access::None>("verticalFlyMax", &FlightTuning::verticalFlyMax);
    // These values are found on the motor itself because FlightTuning is a base. Moved into a
    // member, as sprint, ride and diving are, they would no longer be.
    t.Field<Access::None>("verticalFlySpeedUp", &FlightTuning::verticalFlySpeedUp);
    t.Field<Access::None>("verticalFlySpeedDown", &FlightTuning::verticalFlySpeedDown);
    t.Field<Access::None>("verticalBoostMax", &FlightTuning::verticalBoostMax);
    t.Field<Access::None>("verticalBoostSpeedUp", &FlightTuning::verticalBoostSpeedUp);
    t.Field<Access::None>("verticalBoostSpeedDown", &FlightTuning::verticalBoostSpeedDown);
    t.Field<Access::None>("forwardFlyMax", &FlightTuning::forwardFlyMax);
    t.Field<Access::None>("forwardFlySpeedUp", &FlightTuning::forwardFlySpeedUp);
    t.Field<Access::None>("forwardFlySpeedDown", &FlightTuning::forwardFlySpeedDown);
    t.Field<Access::None>("forwardBoostMax", &FlightTuning::forwardBoostMax);
    t.Field<Access::None>("forwardBoostSpeedUp", &FlightTuning::forwardBoostSpeedUp);
    t.Field<Access::None>("forwardBoostSpeedDown", &FlightTuning::forwardBoostSpeedDown);
    t.Field<Access::None>("flyRotateSpeedX", &FlightTuning::flyRotateSpeedX);
    t.Field<Access::None>("flyRotateSpeedY", &FlightTuning::flyRotateSpeedY);
    t.Field<Access::None>("flyAngularSpeed", &FlightTuning::flyAngularSpeed);
    t.Field<Access::None>("flyRotateXMin", &FlightTuning::flyRotateXMin);
    t.Field<Access::None>("flyRotateXMax", &FlightTuning::flyRotateXMax);
    t.Field<Access::None>("flyRotateYMin", &FlightTuning::flyRotateYMin);
    t.Field<Access::None>("flyRotateYMax", &FlightTuning::flyRotateYMax);
    // Automatic flight has its own pair of rotation speeds and its own limits, so tuning the
    // flyRotate values above leaves it unchanged.
    t.Field<Access::None>("autoFlyRotateSpeedX", &FlightTuning::autoFlyRotateSpeedX);
    t.Field<Access::None>("autoFlyRotateSpeedY", &FlightTuning::autoFlyRotateSpeedY);
    t.Field<Access::None>("autoFlyRotateXMin", &FlightTuning::autoFlyRotateXMin);
    t.Field<Access::None>("autoFlyRotateXMax", &FlightTuning::autoFlyRotateXMax);
    t.Field<Access::None>("autoFlyRotateYMin", &FlightTuning::autoFlyRotateYMin);
    t.Field<Access::None>("autoFlyRotateYMax", &FlightTuning::autoFlyRotateYMax);
}

// Constructing this object is its whole use. It has internal linkage, so other files can use the
// same name for their own types.
static const Registered<PlayerMotorView> registered;

}

#pragma once

#include "host/object/callback.h"
#include "host/scene/routine.h"
#include "movement/motor/motor_tuning.h"
#include "movement/motor/motor_view.h"
#include "script/names.h"

#include <optional>

namespace Draxen::Game
{

enum class DODGE_CURVE : int {
    NONE,
    SPRINT,
    SPRINT_JUMP,
    DODGE_JUMP_START,
    DODGE_JUMP,
    DODGE_JUMP_LAST,
    DODGE_DASH_READY,
    DODGE_DASH,
    DODGE_DASH_END,
    CRASH
};

/// What the scripts install on the main player's motor. A predicate that is missing returns false.
struct PlayerMotorHooks {
    Callback<bool()> checkStickMove, checkStickFly, checkSprintState;
    Callback<void(bool)> actionMoveInputChanged, actionStickMoveChanged;
    Callback<void()> actionTryStopDodge;

    Callback<void(bool)> actionNaviStopped;  // true at the destination
    Callback<void()> actionNaviInvalid;      // there is no way from here
    Callback<void()> actionNaviNotArrived;   // the way ends short of the destination

    Callback<void(bool)> actionFlyOverLimit;  // true for the upper one
    Callback<void(float)> actionEnvMechanismFlyBoost;
    Callback<void()> actionStopFlyShow;

    Callback<bool(Vector3)> postCheckDiving;  // may a dive step go there
    Callback<bool(int)> checkInDivingRoom;    // by the id of a trigger
    Callback<void(Vector3)> actionEnterDivingRoom;
    Callback<void(Vector3, Vector3)> actionDiveTo;
    Callback<void(int)> actionDivingMoveEnd;
    Callback<void()> actionDivingOutWater, actionVehicleForbidOutWater;

    // while the scripts drive
    Callback<void()> actionStickMove;
    Callback<bool()> actionCommonStickMove;  // true when they have moved the player in this frame
    Callback<bool()> actionCheckNeedRotate;
    Callback<float()> actionGetTurnSpeed;
};

/// Moves the main player by the stick as well. Every mode works in two ways: the client places the player itself, or, under
/// logic control, it reports where the player wants to go and the native logic moves it.
/// The flight tuning is a base because the tuning panel finds its fields on the motor by name.
class PlayerMotorView : public MotorView, public PlayerMotorHooks, public FlightTuning
{
public:
    enum class EnviromentMechanismSpeedType : int { VectorAdd = 1, ScalarAdd, EnvOnly };
    using SharedArray = LuaCSMemory::LuaJitArrAccess;

    void Init(Entites::MovableEntity* owner) override;
    void CommonUpdate() override;
    void ClearHooks() override { static_cast<PlayerMotorHooks&>(*this) = {}; }

    // ---- The stick
    void HandleStickMove(Vector2 pan);
    bool StickInputing() const override { return stickPan != Vector2::Zero; }
    Vector3 GetMoveForward(Vector2 pan) const;  // horizontal, as the camera sees it
    int GetDir() const;                         // the stick's sector of 256, clockwise from +z; -1 when released
    int GetYDir() const;                        // 0 down, 127 up, else -1
    float GetSpeed() const;
    void DoMove(Vector3 direction, float moveDistance);
    void ForceStopMove();
    void SetForceFieldOffset(float panx, float panz) { forceFieldOffset = {panx, 0, panz}; }
    void UpdateLuaStateActived(bool active) { luaControlling = active; }
    void UpdateLuaHasRegisterCommonMotor(bool isRegistered) { hasRegisterLuaCommonMotor = isRegistered; }
    bool CanStateNaviState() override;

    // ---- Reports to the logic
    void ReportGoDirection(bool move, bool force) override;
    void SetOrReportPos(Vector3 targetPos, float moveDistance, bool needCheck);
    void ReportPos(Vector3 pos, float moveDist);
    void StopReportPos();
    void ResetLogicPosReport() { reportAtOnce = true; }

    // ---- Sprint and dodge. Operations with an `index` read from that slot on and leave it behind their last.
    void InitDodgeParams(SharedArray* array, int& index);
    void StartSprint(bool fromInit);
    void PauseSprint() override;
    void StopSprint();
    bool NeedSprintStopAnim() const override { return GetSpeed() > sprint.sprintStopAnimLimit; }
    void SprintJump() { dodgeCurve = DODGE_CURVE::SPRINT_JUMP; }
    void DodgeJump() { dodgeCurve = DODGE_CURVE::DODGE_JUMP; }
    void DodgeCrash();
    void SetDodgeEnd();

    // ---- Turning
    void SetRotate() override;
    float GetRotate() const override;
    void LerpRotation(Vector3 direction) override;
    void LerpRotationByStickPan() { LerpRotation(StickDirection()); }
    void ResetRotateZ();
    void ResetRotateStartCamera();
    bool HasRotateStartCamera() const;

    // ---- Mounts, the camel, and currents and winds
    void SetRideProperty(SharedArray* array, int& index);
    void SetVehicleCamel(float speedHigh, float speedSlow, float highAngle, float slowAngle);
    void SetCamelSlowDown(bool slowDown, float changeTime);
    void OnRemoveVehicle()
    {
        if (std::exchange(camel.ridden, false)) StopReportPos();  // or the logic would go on
        vehicleDivingSpeed = {};
    }
    void EnterEnvMechanism(Vector3 dir, float pushSpeed, EnviromentMechanismSpeedType speedType, float maxSpeed, float minSpeed);
    void ChangeEnvMechanismPara(Vector3 dir, float pushSpeed, EnviromentMechanismSpeedType speedType, float maxSpeed,
                                float minSpeed);
    void ExitAllEnvMechanism() { mechanism.reset(); }
    bool GetEnvMechanismProcessedSpeed(Vector3& vecDelta, float& delta) const;  // of one frame; false without a mechanism

    // ---- Flight
    void InitFlyParams(SharedArray* array, int& index);
    void SetFlyProperty(SharedArray* array);
    void InitFlyLimitY(float maxY, float minY);
    void OnFlyUpDown(bool pressed, bool isUp);
    void OnFloatUpDown(bool pressed, bool isUp);
    void SetDamplingFlyMode(bool isModeOn, float damplingVal);
    void OnChangeForbidHighFly(bool forbid, float heightLimit, float lerp);
    void OnStopFly();
    void OnFlyBoostEnd() override { UpdateBoostFly(); }
    float GetFlyNaviSpeed() const override;

    // ---- Diving
    void InitDivingParams(SharedArray* array);
    void InitVehicleDivingParams(float addSpeed, float downSpeed, float angleSpeed);
    void ChangeDivingSpeed(float divingSpeed);
    float GetDivingSpeed() const { return diving.divingMoveSpeedDirForward; }
    float GetDivingNaviSpeed() const override { return GetDivingSpeed(); }
    void ClearLastDivingDir() { lastDivingFaceDir = {}; }
    void StartDivingPrepareMove();
    void StartDivingChockFloatMove(float rechableMaxHeight, float waterSurfaceHeight);
    void StartDivingSprintMove();
    void EndDive();  // on the surface, with the moves and the navigation that belong to it

    static void Describe(TypeBuilder<PlayerMotorView>& t);

    Ref<Transform> cameraViewTrans;
    Vector2 stickPan;
    bool releaseStick = false;  // the scripts have been told of the release
    DODGE_CURVE dodgeCurve = DODGE_CURVE::NONE;
    int sprintSpeedDownType = 0;                               // 0 after a sprint, 1 after a jump, else after a dodge
    Vector3 rotateStartCameraForward, rotateStartCameraRight;  // steer a flight in the camera's place while set
    SprintTuning sprint;
    RideTuning ride;
    DivingTuning diving;

protected:
    float GetNavStopDist() const override;
    float GetNavStopSpeed() const override;
    void NavAtInvalidPos() override { actionNaviInvalid(); }
    void NaviNotArrivePos() override { actionNaviNotArrived(); }
    void onNaviStopped(bool isNaviEnd) override { actionNaviStopped(isNaviEnd); }
    void CheckSprintStopAnim() override;
    void CheckRideOnNaviStart() override;
    void UpdateFlyNavi() override;
    void UpdateFlyMoveState() override;
    bool CheckForbidHighFlyLimit(Vector3 pos) const override;
    bool LogicMovesPlayer() const override;

private:
    enum Vertical : int { DOWN = -1, LEVEL, UP };
    enum DivingMove : int { PREPARE = 1, SPRINT, CHOKE };

    struct Report {
        Vector3 origin;  // zero without a segment
        double time = 0;
        int dir = -1, yDir = -1;
    };
    struct Turn {
        float rate;
        bool leans;
    };
    struct Camel {
        bool ridden = false, slow = false;
        float speedHigh = 6, speedSlow = 2, angleHigh = 0, angleSlow = 0;
        double changeStart = 0, changeTime = 1;
    };
    struct Mechanism {
        Vector3 direction;
        float speed;
        EnviromentMechanismSpeedType type;
        float maxSpeed, minSpeed;  // negative: no limit
    };
    struct DivingSprint {
        double speedUpFrom, slowDownFrom, end;
        float speed;
    };
    struct DivingBlend {
        float turn = 0, turnTarget = -10, turnRate = 0;
        float go = 0;
        double cycleEnd = 0;
    };

    static constexpr float FLY_BOOST_NAV_STOP_DISTANCE = 2;
    static constexpr int GO_FRAMES = 15;  // logic frames that a reported direction holds

    static Vector3 SlowedDown(Vector3 velocity, float loss);  // not past 0
    static int SectorOf(Vector3 direction);                   // in 256ths of a turn, -1 for none
    static float TimeSince(double& last);                     // the frame's after a pause; renews `last`
    Vector3 StickDirection() const { return GetMoveForward(stickPan); }
    Vertical FlyInput() const;
    Vertical FloatInput() const;
    Vertical DivingInput() const;
    float getDeltaTime();
    float StepTime() { return LogicMovesPlayer() ? 1 : getDeltaTime(); }  // the logic is sent a second ahead
    void NoteStickReleased();

    void MoveByMode();
    void CarryAlong();  // by the moving platform that he is on
    bool MayStickMove();
    void StickMove();
    void StickStop();
    Vector3 SetDirection();
    bool CheckGroundStep(Vector3& direction, float& distance);
    void CheckRunPEnd();

    void TakeStep(Vector3 step, Vector3 target, bool needCheck);  // of this frame
    void TellLogicWhereHeIs() const;
    void ReportTarget(Vector3 target, float pace);
    bool NeedReportPos(double now, int curDir, int curYDir, Vector3 tgtPos) const;
    void SendTarget(Vector3 target, int yDir, int speedFactor);

    void UpdateSprint();
    void SpeedUpSprint();
    void SlowDownSprint();
    float SlowedSprintSpeed(float elapsed) const;
    void StickDodgeMove();
    void CheckDodgeEndRoll();

    Turn CurrentTurn() const;
    void SetRunAngle(const Quaternion& rotation);  // the lean into a turn towards it
    void TurnWithCoast(float yaw);
    void BankIntoDodge(float turned);
    void LerpEulerZ(float eulerZ, bool toZero);
    void ClearLean();

    void UpdateRide();
    void UpdateRideSpeed();
    float GetCamelSpeed() const;
    void StickCamelMove();
    void UpdateEnvMechanism();
    bool Push(Vector3& step, float& length, float seconds) const;  // false without a mechanism

    Vector3 GetForwardWithCameraDir(Vector2 pan) const;
    Vector3 SteeredDirection() const;  // level in the new flight combat
    Vector3 Damped(Vector3 direction, float deltaTime) const;
    int SteeredDir() const;  // where the logic turns him: the stick's sector; damped in flight, the camel at its own pace
    void UpdateFreeFlight();
    void UpdateFlyVertSpeed();
    void UpdateFlyForwardSpeed();
    void Coast(float deltaTime);
    void AddFlyForwardSpeed(Vector3 dir, float deltaTime);
    float BankSide(Vector3 dir) const;
    void UpdateBoostFly();
    bool IsBoostFlyStraight() const;
    void StickFloating();
    void SendFreeStep(Vector3 direction, int yDir);
    void StickFlyCombat();
    void FlyCombatWithoutInput();
    void CheckFlyShowStop();
    bool MayStickFly();
    void StickFly();
    std::optional<Vector3> VerticalFlyStep(float deltaTime);
    std::optional<Vector3> ForwardFlyStep(Vector3 direction, float deltaTime);
    void PushFlyStep(Vector3& step, float deltaTime);
    std::optional<Vector3> PastColliders(Vector3 step);  // turned along them; none when they block it
    void SetVerticalFlyAnim(bool up);
    void CheckSetFlyPos(Vector3 delta);
    void FlyPastVoxels(Vector3 delta);
    std::optional<Vector3> CheckVoxelFly(float lookAhead, Vector3 probe);
    void FlyWithinHeights(Vector3 step);  // between the scene's lowest and highest
    float Ceiling(Vector3 place) const;
    void WarnFlyOverLimitY(bool over);  // at most once a second

    void StickDiving();
    void FollowDivingNavigation(float deltaTime);
    void RestUnderWater();
    void DiveVertically(Vector3 direction, float deltaTime);
    void DiveByStick(Vector3 direction, float deltaTime);
    void SetDivingVerticalAnim(Vertical input);
    Vector3 GetDivingForward(Vertical input);
    float HandleStickDivingStartMoveSpeed(bool isUp);
    float GetDivingForwardDirWeight() const;
    void UpdateDivingBlend(float turnTarget);
    void UpdateVehicleDivingSpeed();
    void StickVehicleDiving();
    bool UpdateDivingSprintMove();  // true when it has just ended
    void RestartRoutine(RoutineRef& running, host::Routine routine);
    host::Routine DivingPrepareMove();
    void EndDivingMove(RoutineRef& running, DivingMove move);
    host::Routine DivingChockFloatMove(float rechableMaxHeight, float waterSurfaceHeight);
    bool CheckSetDivPos(Vector3 delta, float checkDistance, float downReserved);
    bool CheckDiveStep(Vector3 delta, float checkDistance, float downReserved, Vector3& target);
    bool CheckDivPosOutWater(Vector3 targetPos) const;
    bool OnHandleDivingHitObstacle(Vector3 dir, int triggerId);

    Ref<Entites::EntityMainPlayer> p;
    bool canStickMove = true;
    bool moveInputStatus = false, newMoveInputStatus = false;  // as the scripts know it, and in this frame
    bool luaControlling = false, hasRegisterLuaCommonMotor = false;
    Vector3 forceFieldOffset;  // a velocity
    std::optional<float> moveDeltaTime;
    double lastStickMoveTime = 0;
    std::optional<double> runStartTime;

    Report lastReport;
    bool reportAtOnce = false;
    bool reportGoDirection = false;  // the logic walks on until it is told to stop

    std::optional<double> sprintStartTime, sprintStopTime;
    float sprintAddSpeed = 0;   // above half the base speed
    float sprintStopSpeed = 0;  // when the slowing began
    bool rotateCameraInDodge = false;
    Vector2 dodgeEndRollVec;
    float lastRunAngle = 0, lastRotZ = 0;

    Camel camel;
    std::optional<Mechanism> mechanism;

    double lastStickFlyVertTime = 0, lastStickFlyForwardTime = 0;
    double flySpeedDownStart = 0;
    float flySpeedDownTime = 0;  // of the coast; 0 while the stick is held
    bool flyStopInput = false;   // the scripts have been told of this stop
    bool sendBoostMoveStart = false;
    std::optional<float> flyDamping;
    float sceneMaxY = 100, sceneMinY = -100;
    float forbidHighFlyLimit = 0, forbidHighFlyLerp = 0.1f;
    double lastOverMaxYWarnTime = 0;

    std::optional<double> divingStartMoveTime;
    std::optional<DivingSprint> divingSprint;
    bool isInDivingIdle2Down = false;
    Vector3 lastDivingFaceDir, vehicleDivingSpeed;
    DivingBlend divingBlend;
    RoutineRef prepareDivingMoveCoroutine, chockDivingFloatMoveCoroutine;
};

}

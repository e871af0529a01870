/*
 * Moves the main player under water, swimming or in a vehicle. Each frame StickDiving or
 * StickVehicleDiving turns stick, buttons and currents into a displacement, and CheckSetDivPos
 * tests it against the scene, asks the scripts and then takes the step or stops the reports to the
 * logic. The sprint is advanced from StickDiving, while the prepare and choke moves are
 * coroutines; all three place their steps through the same check and tell the scripts when they
 * end. Hooks may take the entity away, which is why HasEntity is asked again after them. EndDive
 * closes whatever is still running.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/coroutine_manager.h"
#include "character/animation/view/animator_names.h"
#include "core/game_log.h"
#include "core/math_util.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/rays.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"
#include "script/voxels/voxel_data.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Utility::Raised;
using VoxelRuntime::VoxelCustomDataTools;

static constexpr uint32_t GROUND_LAYERS = LayerDefine::MaskOf(LayerDefine::LAYER_DEFAULT, LayerDefine::LAYER_GROUND);
// Air walls count for the free-walk ray but not for the downward ray that keeps him clear of the
// ground.
static constexpr uint32_t OBSTACLE_LAYERS = GROUND_LAYERS | LayerDefine::MaskOf(LayerDefine::LAYER_AIR_WALL);
static constexpr int ACTION_PREPARE = 1, ACTION_ASPHYXIA = 5;  // dive actions during which the surface doesn't count
static constexpr float LOOK_AHEAD = 1.2f;                      // in lengths of the step
static constexpr float RISE_LOOK_AHEAD = 0.05f;
// Below this length the velocity becomes exactly zero, the value by which StickVehicleDiving tells
// standing from moving.
static constexpr float VEHICLE_STANDSTILL = 0.001f;
static constexpr double GO_PHASE = 4;  // seconds; the last third of the swimming animation's cycle
static constexpr int MAX_ROOM_PROBES = 10000;

// Unlike the operations that take an index, it starts at slot 1 by itself and does not pass back
// where reading stopped.
void PlayerMotorView::InitDivingParams(SharedArray* array)
{
    int index = 1;
    diving.Read(SlotCursor::Over(array, index));
}

// A negative addSpeed switches inertia off: UpdateVehicleDivingSpeed then takes the full speed at
// once instead of building it up.
void PlayerMotorView::InitVehicleDivingParams(float addSpeed, float downSpeed, float angleSpeed)
{
    diving.vehicleDivingAddSpeed = addSpeed;
    diving.vehicleDivingDownSpeed = downSpeed;
    diving.vehicleDivingAngleSpeed = angleSpeed;
}

// Sets the forward and the upward speed alike, with negative values taken as 0. A sprint under way
// is not affected, since it copied the speed when it started.
void PlayerMotorView::ChangeDivingSpeed(float divingSpeed)
{
    diving.divingMoveSpeedDirForward = diving.divingMoveSpeedDirUp = std::max(0.0f, divingSpeed);
}

// ---- By the stick and the buttons

void PlayerMotorView::StickDiving()
{
    // A running sprint has the frame to itself. In the frame in which it ends the normal handling
    // goes on, unless the scripts took the entity away when they were told.
    if (divingSprint && (!UpdateDivingSprintMove() || !HasEntity())) return;
    const Vertical input = DivingInput();
    const bool held = StickInputing(), steered = held || input != LEVEL;
    // The ban concerns steering alone: without input, navigation and resting go on below.
    if (steered && !canStickMove) return StopReportPos();
    // Needed without input as well, because outside combat it also turns him back to level.
    const Vector3 direction = GetDivingForward(input);
    isInDivingIdle2Down = false;
    const float deltaTime = getDeltaTime();

    // Any input ends the navigation and uses up this frame; the first step by hand comes in the
    // next one.
    if (naviWay == NAVI_WAY::Water || p->NavAgentActive() || p->isSpaceNav)
        return steered ? CancelNavigation() : FollowDivingNavigation(deltaTime);
    // The up and down animations belong to the buttons alone. With the stick held both are
    // switched off, even if a button is pressed too.
    SetDivingVerticalAnim(held ? LEVEL : input);
    if (held)
        DiveByStick(direction, deltaTime);
    else if (steered)
        DiveVertically(direction, deltaTime);
    else
        RestUnderWater();
    UpdateDivingBlend(held ? GetDivingForwardDirWeight() : 0);
}

void PlayerMotorView::FollowDivingNavigation(float deltaTime)
{
    ClearLastDivingDir();  // he looks where he swims, also when he has arrived
    if (p->spaceNavCurDir == Vector3::Zero) return;
    // Without logic control no step is placed here; only the animation follows the navigation.
    if (LogicMovesPlayer()) {
        const float length = deltaTime * HandleStickDivingStartMoveSpeed(true);
        CheckSetDivPos(p->spaceNavCurDir.Normalized() * length, length, p->diveYOffset);
    }
    SetDivingVerticalAnim(LEVEL);
    p->StartMoveAnim();
}

void PlayerMotorView::RestUnderWater()
{
    p->StopMove();
    p->StopDivingMoveAni();
    // The next stroke has to begin with the slow start again.
    divingStartMoveTime.reset();
    NoteStickReleased();
    Vector3 push;
    // A current carries him along even when he does nothing.
    if (float length = 0; GetEnvMechanismProcessedSpeed(push, length)) CheckSetDivPos(push, length, p->diveYOffset);
}

void PlayerMotorView::DiveVertically(Vector3 direction, float deltaTime)
{
    isInDivingIdle2Down = DivingInput() == DOWN;
    float length = deltaTime * HandleStickDivingStartMoveSpeed(true);
    Vector3 step = direction * length;
    Push(step, length, deltaTime);
    // On the way up the probe is short, so that he can get close to what is above him; on the way
    // down it reaches as far as his clearance. A step longer than either is tested over its full
    // length.
    CheckSetDivPos(step, std::max(direction.y > 0 ? RISE_LOOK_AHEAD : p->diveYOffset, length), p->diveYOffset);
    releaseStick = false;
    newMoveInputStatus = true;
}

void PlayerMotorView::DiveByStick(Vector3 direction, float deltaTime)
{
    newMoveInputStatus = true;
    p->StartMoveAnim();
    float length = deltaTime * HandleStickDivingStartMoveSpeed(false);
    Vector3 step = direction * length;
    Push(step, length, deltaTime);
    // At the surface and on the ground he swims on along it, wherever he looks.
    float surface = 0, bottom = 0;
    if (AppFacade::voxelManager->GetWaterSurface(position(), surface, bottom)) {
        const float above = surface - position().y, below = bottom - position().y;
        // Example: 0.05 below the surface with a step of 0.1 upwards, 1.2 * 0.1 exceeds 0.05, and
        // the clamp makes the rise 0. If he is already 0.03 above the surface, the clamp gives
        // -0.03 and brings him back. The next line mirrors this for the bottom.
        if (LOOK_AHEAD * step.y > above) step.y = Mathx::Clamp(above, -length, 0);
        if (LOOK_AHEAD * step.y < below) step.y = Mathx::Clamp(below, 0, length);
    }
    CheckSetDivPos(step, LOOK_AHEAD * length, p->diveYOffset);
}

void PlayerMotorView::SetDivingVerticalAnim(Vertical input)
{
    p->SetDivingUpMoveAni(input == UP);
    p->SetDivingDownMoveAni(input == DOWN);
}

/// Outside combat it also turns the body.
Vector3 PlayerMotorView::GetDivingForward(Vertical input)
{
    const auto rise = static_cast<float>(input);
    if (p->isDivingCombat() || StickInputing()) {
        // The direction is remembered so that he keeps facing that way once the stick is released.
        // Normalizing the raised direction below keeps a slanting dive from being faster than a
        // level one.
        lastDivingFaceDir = SteeredDirection();
        const Vector3 direction = Raised(lastDivingFaceDir, rise);
        if (!p->isDivingCombat()) LerpRotation(direction);
        return direction.Normalized();
    }
    if (lastDivingFaceDir == Vector3::Zero) lastDivingFaceDir = agent().forward();
    // The -100 outweighs the rest: (1, 0, 0) becomes about (0.01, -1, 0), nose down, and the small
    // remainder keeps his heading.
    const float noseDown = input == DOWN ? -100 : 0;
    LerpRotation(Vector3{lastDivingFaceDir.x, noseDown, lastDivingFaceDir.z}.Normalized());
    return {0, rise, 0};
}

// Gives the slow start speed until the delay since the first stroke has passed, then the full one.
// `isUp` chooses only the delay, and changing between stick and buttons does not restart the
// clock. The comparison is strict, so even a delay of 0 gives one call at the start speed.
float PlayerMotorView::HandleStickDivingStartMoveSpeed(bool isUp)
{
    const double now = Time::realtimeSinceStartup();
    if (!divingStartMoveTime) divingStartMoveTime = now;
    const float delay = isUp ? diving.divingStartMoveUpDelay : diving.divingStartMoveForwardDelay;
    return now - *divingStartMoveTime > delay ? diving.divingMoveSpeedDirForward : diving.divingStartDelayMoveSpeed;
}

float PlayerMotorView::GetDivingForwardDirWeight() const
{
    if (!cameraViewTrans) return 0;
    const Vector3 wanted = GetForwardWithCameraDir(stickPan), forward = agent().forward();
    // Straight ahead gives 0, 60 degrees aside 0.5, and 90 degrees or more 1. The sign tells the
    // side: from +z towards +x is positive.
    const float weight = Mathx::Clamp01(1 - Vector3::Dot(forward, wanted));
    return Vector3::Dot(Vector3::Cross(forward, wanted), agent().up()) > 0 ? weight : -weight;
}

void PlayerMotorView::UpdateDivingBlend(float turnTarget)
{
    DivingBlend& blend = divingBlend;
    // The initial target of -10 lies outside the weights' range of -1 to 1, so the first call
    // counts as a change and sets a rate.
    if (!Mathx::Approximately(turnTarget, blend.turnTarget)) {
        blend.turnTarget = turnTarget;
        blend.turnRate = turnTarget - blend.turn;  // there in one second
    }
    const float turn = blend.turn + blend.turnRate * Time::deltaTime;
    // The product is positive once the blend has passed its target in the direction of travel.
    // From 0 towards 0.5, a value of 0.51 gives 0.01 * 0.5, and the blend stops there.
    if ((turn - turnTarget) * blend.turnRate > 0) blend.turnRate = 0;
    blend.turn = Mathx::Clamp(turn, -1, 1);

    const double now = Time::realtimeSinceStartup();
    // A cycle begun at second 100 ends at 112: the weight tends to 0 until 108 and to 1 after
    // that.
    if (now > blend.cycleEnd) blend.cycleEnd = now + 3 * GO_PHASE;
    blend.go = Mathx::Lerp(blend.go, blend.cycleEnd - now < GO_PHASE ? 1 : 0, 2 * Time::deltaTime);

    p->SetDivingDirAniWeight(blend.turn);
    p->SetDivingGoAniWeight(blend.go);
}

// ---- In a vehicle

void PlayerMotorView::UpdateVehicleDivingSpeed()
{
    const Vector3 direction = GetForwardWithCameraDir(stickPan);
    if (diving.vehicleDivingAddSpeed < 0)
        vehicleDivingSpeed = direction * speed();
    else if (StickInputing())
        vehicleDivingSpeed =
            (vehicleDivingSpeed + direction * (diving.vehicleDivingAddSpeed * getDeltaTime())).ClampLength(speed());
    else if (vehicleDivingSpeed.Length() > VEHICLE_STANDSTILL)
        vehicleDivingSpeed = SlowedDown(vehicleDivingSpeed, diving.vehicleDivingDownSpeed * getDeltaTime());
    else
        vehicleDivingSpeed = {};
}

void PlayerMotorView::StickVehicleDiving()
{
    // Comes before the check, so the velocity goes on changing while he may not move.
    UpdateVehicleDivingSpeed();
    if (!canStickMove) return StopReportPos();
    const Vertical input = DivingInput();
    const float rise = static_cast<float>(input) * diving.divingMoveSpeedDirUp;
    const auto vehicle = p->GetVehicleEntity();
    if (vehicle)
        vehicle->SetMoveDir(input);
    else
        p->SetMoveDir(input);

    if (vehicleDivingSpeed != Vector3::Zero || (vehicle && vehicle->hasRouteId)) {
        newMoveInputStatus = true;
        p->StartMoveAnim();
        const Vector3 direction = StickInputing() ? GetForwardWithCameraDir(stickPan) : agent().forward();
        if (StickInputing()) LerpRotation(direction);
        // Only the length of the velocity is used. The way comes from the stick, or from where the
        // body points once it is released, so he coasts straight ahead.
        CheckSetDivPos((direction * vehicleDivingSpeed.Length() + agent().up() * rise) * getDeltaTime(), 1, 0);
        return;
    }

    p->StopMove();
    // Also runs with a step of zero, which keeps the check for leaving the water going while he
    // stands.
    CheckSetDivPos(Vector3::Up * (rise * getDeltaTime()), input == UP ? RISE_LOOK_AHEAD : p->diveYOffset, 0);
    if (input == LEVEL) {
        p->StopMoveAnim();
        return NoteStickReleased();
    }
    releaseStick = false;
    newMoveInputStatus = true;
    p->StartMoveAnim();
}

// ---- Moves that run by themselves

void PlayerMotorView::StartDivingSprintMove()
{
    const Held<MotorView> keep = this;
    CancelNavigation();
    const float prepare = diving.sprintDivingPrepareTime, speedUp = diving.sprintDivingSpeedUpTime;
    // The speeding up must fit between the preparation and the end. With 0.2, 0.5 and 1.5 seconds,
    // a sprint begun at 10 holds its speed until 10.2, gains until 10.7 and loses until 11.5.
    // Times that do not fit start nothing.
    if (speedUp < 0 || speedUp > diving.sprintDivingTotalTime - prepare) return;
    const double now = Time::realtimeSinceStartup();
    divingSprint = DivingSprint{now + prepare, now + prepare + speedUp, now + diving.sprintDivingTotalTime, GetDivingSpeed()};
}

bool PlayerMotorView::UpdateDivingSprintMove()
{
    const double now = Time::realtimeSinceStartup();
    if (now > divingSprint->end || p->InDeadState()) {
        // Cleared before the scripts are told, so that a sprint they start from the hook is kept.
        divingSprint.reset();
        actionDivingMoveEnd(SPRINT);
        return true;
    }
    if (now > divingSprint->slowDownFrom)
        divingSprint->speed -= diving.sprintDivingSpeedDown * Time::deltaTime;
    else if (now > divingSprint->speedUpFrom)
        divingSprint->speed += diving.sprintDivingSpeedUp * Time::deltaTime;
    const Vector3 step = agent().forward() * (divingSprint->speed * Time::deltaTime);
    // position() is read after the step was placed, so the scripts get the place he has by then
    // and one further step ahead.
    if (CheckSetDivPos(step, std::max(1.1f * step.Length(), 1.0f), 0)) actionDiveTo(position() + step, position());
    return false;
}

// A move that is replaced ends without a report to the scripts, unlike in EndDivingMove.
void PlayerMotorView::RestartRoutine(RoutineRef& running, host::Routine routine)
{
    if (running) AppFacade::coroutineManager->EndEntityCoroutine(running, p->Id());
    running = AppFacade::coroutineManager->BeginEntityCoroutine(std::move(routine), p->Id());
}

void PlayerMotorView::EndDivingMove(RoutineRef& running, DivingMove move)
{
    // Emptied first, so that a move started from the hook is not lost. If none was running,
    // nothing is reported.
    const RoutineRef ended = std::exchange(running, {});
    if (!ended) return;
    AppFacade::coroutineManager->EndEntityCoroutine(ended, p->Id());
    actionDivingMoveEnd(move);
}

void PlayerMotorView::StartDivingPrepareMove()
{
    RestartRoutine(prepareDivingMoveCoroutine, DivingPrepareMove());
}

Routine PlayerMotorView::DivingPrepareMove()
{
    actionDiveTo(Raised(position(), -diving.prepareDivingDistance), position());
    const float duration = diving.prepareDivingTotalTime, acceleration = diving.prepareDivingSpeedUp;
    // The speed rises evenly from 0 and falls back to 0, so the distance is half the peak speed
    // times the duration. For 3 units in 2 seconds at an acceleration of 4, he speeds up for 0.75
    // seconds to a speed of 3, then slows by 2.4 per second.
    const float speedUpTime = 2 * diving.prepareDivingDistance / (acceleration * duration);
    // Values that do not fit, or a NaN from zeros, skip the sinking, yet the end is still
    // reported. If both times are equal the deceleration is infinite, but the loop ends before
    // using it.
    if (speedUpTime >= 0 && speedUpTime <= duration) {
        const float deceleration = acceleration * speedUpTime / (duration - speedUpTime);
        float sinking = 0;
        for (float elapsed = 0; elapsed < duration && HasEntity();) {
            sinking += (elapsed < speedUpTime ? acceleration : -deceleration) * Time::deltaTime;
            CheckSetDivPos(Vector3::Down * (sinking * Time::deltaTime), 1, 0);
            elapsed += Time::deltaTime;
            co_await NextFrame{};
        }
    }
    co_await NextFrame{};
    prepareDivingMoveCoroutine = {};
    actionDivingMoveEnd(PREPARE);
}

void PlayerMotorView::StartDivingChockFloatMove(float rechableMaxHeight, float waterSurfaceHeight)
{
    const Held<MotorView> keep = this;
    CancelNavigation();
    RestartRoutine(chockDivingFloatMoveCoroutine, DivingChockFloatMove(rechableMaxHeight, waterSurfaceHeight));
}

Routine PlayerMotorView::DivingChockFloatMove(float rechableMaxHeight, float waterSurfaceHeight)
{
    p->SetAnimatorTrigger(AnimatorNames::DIVING_AIR_CHOCK_DYING_HASH, true);
    co_await WaitSeconds{diving.divingChockAniDuration};
    if (!HasEntity()) co_return;

    // With the surface at 10 and a reachable height of 9.6 he floats to about 9.6 and is then set
    // on the surface. With equal heights he stays where the floating ends.
    bool placeOnSurface = waterSurfaceHeight - rechableMaxHeight >= 0.01f;
    actionDiveTo({position().x, rechableMaxHeight, position().z}, position());
    for (float elapsed = 0; HasEntity() && rechableMaxHeight - position().y > 0.05f;) {
        CheckSetDivPos(Vector3::Up * (diving.chockingFloatMoveSpeed * Time::deltaTime), 0.03f, 0);
        elapsed += Time::deltaTime;
        // Something above may hold him back for good; after this time he is put on the surface
        // regardless.
        if (elapsed > diving.maxChockingFloatTime) {
            placeOnSurface = true;
            break;
        }
        co_await NextFrame{};
    }
    if (placeOnSurface && HasEntity()) {
        const Vector3 surface{position().x, waterSurfaceHeight, position().z};
        SetOrReportPos(surface, waterSurfaceHeight - position().y, false);
        actionDiveTo(surface, surface);
    }
    chockDivingFloatMoveCoroutine = {};
    actionDivingMoveEnd(CHOKE);
}

void PlayerMotorView::EndDive()
{
    CancelNavigation();  // its target lies in the water
    vehicleDivingSpeed = {};
    lastDivingFaceDir = agent().forward();  // also on his way up
    divingStartMoveTime.reset();
    const Vector3 here = position();
    float reachable = 0;
    Vector3 surface = here;
    // Writes the surface height into the copy of his place, so x and z stay. Without such a height
    // he is left where he is.
    if (AppFacade::voxelManager->GetDiveFloatPos(here, reachable, surface.y)) {
        SetOrReportPos(surface, Vector3::Distance(here, surface), false);
        actionDiveTo(here, surface);  // the origin comes first here, unlike in the other moves
    }
    ClearLastDivingDir();
    if (std::exchange(divingSprint, {})) actionDivingMoveEnd(SPRINT);  // or the next dive would go on with it
    EndDivingMove(prepareDivingMoveCoroutine, PREPARE);
    EndDivingMove(chockDivingFloatMoveCoroutine, CHOKE);
}

// ---- Placing a step

bool PlayerMotorView::CheckSetDivPos(Vector3 delta, float checkDistance, float downReserved)
{
    // The result tells whether the way is free, not whether he went: a veto by postCheckDiving
    // still returns true. That predicate is false when not installed, so without it he takes no
    // step.
    Vector3 target = position() + delta;
    const bool leavesWater = p->InDivingVehicle() && CheckDivPosOutWater(target);
    if (leavesWater) actionVehicleForbidOutWater();
    const bool isFree = !leavesWater && CheckDiveStep(delta, checkDistance, downReserved, target);
    const bool mayGo = isFree && postCheckDiving(target);
    // The hooks above may have removed the entity, and what follows needs it.
    if (!HasEntity()) return isFree;
    if (mayGo)
        TakeStep(delta, target, false);
    else
        StopReportPos();  // or the logic would go on
    // In a long frame the logic takes him up between two steps.
    if (!leavesWater && CheckDivPosOutWater(isFree ? target : position())) actionDivingOutWater();
    return isFree;
}

/// Lifts the target to `downReserved` above the ground.
bool PlayerMotorView::CheckDiveStep(Vector3 delta, float checkDistance, float downReserved, Vector3& target)
{
    const Vector3 here = position();
    RayHit hit;
    // Walking freely relies on colliders alone: no voxels, no water depth and no lift off the
    // ground.
    if (FreeWalk::FreeWalkManager::FREE_WALK_MODE) return !Utility::FirstHit({here}, delta, checkDistance, OBSTACLE_LAYERS, hit);

    const VoxelManager& voxels = *AppFacade::voxelManager;
    // The probe can reach well past the target: a step of 0.1 checked over 1 is refused for a wall
    // 0.8 ahead.
    const Vector3 ahead = here + delta.Normalized() * checkDistance;
    float low = 0, high = 0, depth = 0;
    int customData = 0;
    if (!voxels.VoxelTestDive(here, ahead, low, high, customData)) {
        const auto obstacle = VoxelCustomDataTools::DecompressDataNoGC(customData);
        if (!VoxelManager::IsLayerWater(obstacle.layer, false)) OnHandleDivingHitObstacle(delta, obstacle.TriggerInfo);
        return false;
    }
    if (voxels.GetWaterDepth(ahead, depth) && depth < diving.divingMinWaterDepth) {
        // The logic may have carried him on into the shallows: he may leave them for deeper water.
        float depthHere = 0, depthBeyond = 0;  // unchanged in the ground
        voxels.GetWaterDepth(here, depthHere);
        voxels.GetWaterDepth(here + Level(delta).Normalized(), depthBeyond);
        // With a minimum of 1.5, he may go on from a depth of 1 if it is 1.2 one unit further, but
        // not from 2 into the shallows.
        if (depthHere >= diving.divingMinWaterDepth || depthBeyond <= depthHere) return false;
    }
    if (downReserved <= 0 || !Utility::FirstHit({target}, Vector3::Down, downReserved, GROUND_LAYERS, hit)) return true;

    // A target at 5 with 0.8 reserved and ground at 4.5 is lifted by 0.3 to 5.3. A lift of 2 or
    // more is refused. The lifted target is a new way, so it is tested once more.
    if (std::abs(hit.point.y - (target.y - downReserved)) >= 2) return false;
    target.y = hit.point.y + downReserved;
    if (voxels.VoxelTestDive(here, target, low, high, customData)) return true;
    OnHandleDivingHitObstacle(delta, VoxelCustomDataTools::DecompressDataNoGC(customData).TriggerInfo);
    return false;
}

bool PlayerMotorView::CheckDivPosOutWater(Vector3 targetPos) const
{
    if (p->inUnderWaterScene || !p->isInDiving() || p->diveActionState == ACTION_PREPARE || p->diveActionState == ACTION_ASPHYXIA)
        return false;
    float reachable = 0, surface = 0;
    // The last half unit already counts as out: with the surface at 10, a height of 9.6 does and
    // 9.4 does not.
    return AppFacade::voxelManager->GetDiveFloatPos(targetPos, reachable, surface) && targetPos.y > surface - 0.5f;
}

bool PlayerMotorView::OnHandleDivingHitObstacle(Vector3 dir, int triggerId)
{
    if (triggerId <= 0 || !checkInDivingRoom(triggerId)) return false;
    const float reach = diving.divingRoomCheckDistance, interval = diving.divingRoomCheckInterval;
    // Written as a negation so that a NaN interval is caught too. The second test bounds the loop:
    // a reach of 5 in steps of 0.5 makes ten probes, from his own place to 4.5 ahead.
    if (!(interval > 0) || reach / interval > MAX_ROOM_PROBES) {
        GameLog::Error("The step of the search for a diving room is too small: {0}", interval);
        return false;
    }
    for (int i = 0; static_cast<float>(i) * interval < reach; ++i) {
        Vector3 place = position() + dir.Normalized() * (static_cast<float>(i) * interval);
        // The search goes outwards, so the nearest place where he can stand is the one reported.
        if (!AppFacade::voxelManager->CheckCanStandAfterDiving(place, place.y)) continue;
        actionEnterDivingRoom(place);
        return true;
    }
    return false;
}

}

/*
 * Turns stick, button and camera input into flight for the main player: speeds, banking, one step
 * per frame and the tests that step must pass. UpdateFreeFlight either leaves the frame to
 * navigation or brings the vertical and forward speeds up to date and then builds a step from
 * them. That step meets the colliders, then the ceiling, then the voxels, before it is placed or
 * reported. Combat flight shares the speeds and the placing, but takes the length of its step from
 * GetSpeed(). The speeds live on the entity `p`, so they outlast a frame without input and let the
 * flight slow down gradually.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "core/frame_share.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/checks/rays.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Entites::ENTITY_STATE;
using FreeWalk::FreeWalkManager;
using Utility::MoveUtil;

static constexpr float MIN_DUMPLING_TURN_TIME = 0.5f;  // the time scale of damped steering
static constexpr float FLY_REVERT_SHARE = 0.15f;       // of the pitch, each frame without the stick; see `FrameShare`
static constexpr float FLY_MIN_DIFF = 2;               // the shortest look-ahead through the voxels
static constexpr int ANIM_LEVEL = 0, ANIM_UP = 1, ANIM_DOWN = 2;

void PlayerMotorView::InitFlyParams(SharedArray* array, int& index)
{
    ReadSteering(SlotCursor::Over(array, index));
}

void PlayerMotorView::SetFlyProperty(SharedArray* array)
{
    int index = 1;
    ReadSpeeds(SlotCursor::Over(array, index));
}

void PlayerMotorView::InitFlyLimitY(float maxY, float minY)
{
    sceneMaxY = maxY;
    sceneMinY = minY;
}

static Entites::VerticalBtnState ButtonState(bool pressed, bool isUp)
{
    using enum Entites::VerticalBtnState;
    return !pressed ? None : isUp ? Up : Down;
}

void PlayerMotorView::OnFlyUpDown(bool pressed, bool isUp)
{
    p->flyVertBtnSt = ButtonState(pressed, isUp);
}

void PlayerMotorView::OnFloatUpDown(bool pressed, bool isUp)
{
    p->floatVertBtnSt = ButtonState(pressed, isUp);
}

void PlayerMotorView::SetDamplingFlyMode(bool isModeOn, float damplingVal)
{
    // Off is stored as no value, not as 0: a damping of 0 still eases the turn over time, while no
    // value lets the flight take the stick's direction at once. The clamp keeps the share in
    // Damped from exceeding 1.
    flyDamping = isModeOn ? std::optional(Mathx::Clamp01(damplingVal)) : std::nullopt;
}

void PlayerMotorView::OnStopFly()
{
    // The flag is set inside the condition, so the callback goes out once for each stop, however
    // many frames call this. StickFly clears the flag when the flight moves again.
    if (!StickInputing() && !std::exchange(flyStopInput, true)) actionStickMoveChanged(false);
}

// ---- Direction and speed

Vector3 PlayerMotorView::GetForwardWithCameraDir(Vector2 pan) const
{
    // The stored camera axes go before the live camera, and the body's own axes serve when there
    // is no camera transform.
    if (HasRotateStartCamera()) return (rotateStartCameraForward * pan.y + rotateStartCameraRight * pan.x).Normalized();
    if (!cameraViewTrans) return (agent().forward() * pan.y + agent().right() * pan.x).Normalized();

    float raise = flyForwardShift;
    const float pitch = cameraViewTrans->eulerAngles().x;
    if (const auto view = AppFacade::cameraManager->GetCameraView(); view && pitch > 0)
        raise *= 1 - Mathx::Clamp01(pitch / view->maxPitch);
    const Vector3 right = cameraViewTrans->right();
    // Turning about the negative right axis tilts the heading upward before the stick is applied.
    // Normalizing drops how far the stick is pushed, so it decides the direction but not the
    // speed.
    return (Quaternion::AngleAxis(raise, -right) * cameraViewTrans->forward() * pan.y + right * pan.x).Normalized();
}

Vector3 PlayerMotorView::SteeredDirection() const
{
    // In the new combat mode the camera's tilt must not change the height, which is left to the
    // vertical speed.
    const Vector3 direction = GetForwardWithCameraDir(stickPan);
    return p->IsNewFlyCombatMode() ? Level(direction) : direction;
}

Vector3 PlayerMotorView::Damped(Vector3 direction, float deltaTime) const
{
    if (!flyDamping) return direction;
    // The share of the present heading that survives this frame. With a deltaTime of 0.05 and a
    // damping of 0.5 it is 1 - 0.1 * 0.5 = 0.95, so he turns 5 percent of the way to the stick; a
    // damping of 1 would not turn him at all.
    const float kept = 1 - deltaTime / MIN_DUMPLING_TURN_TIME * (1 - *flyDamping);
    const Vector3 ahead = LogicMovesPlayer() ? Level(p->GetClientForward()) : p->GetClientForward();
    return Quaternion::Slerp(Quaternion::LookRotation(direction), Quaternion::LookRotation(ahead), kept) * Vector3::Forward;
}

// The speed is signed, with up positive, so pressing the opposite button first brakes and then
// reverses. When a boost ends with the button held, the speed drops to the lower limit in one
// frame, unlike the forward speed, which eases down.
void PlayerMotorView::UpdateFlyVertSpeed()
{
    const float deltaTime = TimeSince(lastStickFlyVertTime);
    const bool boost = p->isFlyBoost;
    const float limit = boost ? verticalBoostMax : verticalFlyMax;
    const float gain = (boost ? verticalBoostSpeedUp : verticalFlySpeedUp) * deltaTime;
    float& velocity = p->verticalFlySpeed;
    if (FlyInput() == UP)
        velocity = std::min(velocity + gain, limit);
    else if (FlyInput() == DOWN)
        velocity = std::max(velocity - gain, -limit);
    else
        velocity = Mathx::MoveTowards(velocity, 0, (boost ? verticalBoostSpeedDown : verticalFlySpeedDown) * deltaTime);
}

void PlayerMotorView::UpdateFlyForwardSpeed()
{
    const float deltaTime = TimeSince(lastStickFlyForwardTime);
    if (!StickInputing()) return Coast(deltaTime);
    AddFlyForwardSpeed(Damped(GetForwardWithCameraDir(stickPan), deltaTime), deltaTime);
    // Zero means that no coast is under way, so the next one takes its start and duration afresh.
    flySpeedDownTime = 0;
}

void PlayerMotorView::Coast(float deltaTime)
{
    p->flySpeedAngle = 0;
    Vector3& velocity = p->forwardFlySpeed;
    if (velocity.Length() > 0.001f) {
        const float deceleration = p->isFlyBoost ? forwardBoostSpeedDown : forwardFlySpeedDown;
        // Taken in the first frame of a coast only: a speed of 12 with a deceleration of 4 gives 3
        // seconds. Taking it again in later frames would keep moving the start.
        if (flySpeedDownTime == 0) {
            flySpeedDownTime = velocity.Length() / deceleration;
            flySpeedDownStart = Time::realtimeSinceStartup();
        }
        velocity = SlowedDown(velocity, deceleration * deltaTime);
    } else {
        // Other code compares this speed with exact zero, so a tiny remainder has to go; otherwise
        // MayStickFly would not see that he has come to a standstill.
        velocity = {};
    }
    if (velocity == Vector3::Zero) LerpEulerZ(agent().eulerAngles().z, true);

    Vector3 euler = agent().eulerAngles();
    // DeltaAngle turns 350 degrees into -10, so the pitch returns the short way round. The lerp
    // only approaches 0, hence the snap below one degree.
    euler.x = Mathx::Lerp(Mathx::DeltaAngle(0, euler.x), 0, FrameShare(FLY_REVERT_SHARE));
    if (std::abs(euler.x) < 1) euler.x = 0;
    p->SetAgentEulerAngles(euler);
}

void PlayerMotorView::AddFlyForwardSpeed(Vector3 dir, float deltaTime)
{
    const Vector3 old = p->forwardFlySpeed;
    const float gain = (p->isFlyBoost ? forwardBoostSpeedUp : forwardFlySpeedUp) * deltaTime;
    const Vector3 pushed = old + dir * gain;
    const bool afterBoost = !p->isFlyBoost && old.Length() > forwardFlyMax;
    // A flight still faster than the normal maximum after a boost loses speed by the gain instead
    // of being cut. With a speed() of 10, an old speed of 20 and a gain of 1 the new length is 19,
    // while the direction still bends toward the stick.
    const float length = afterBoost ? std::max(speed(), old.Length() - gain) : std::min(speed(), pushed.Length());
    // At 0.1 or less the old direction is too weak to measure a turn against, so the last angle
    // stays.
    if (old.Length() > 0.1f) p->flySpeedAngle = BankSide(dir) * Vector3::Angle(dir, old) * flySpeedChangeAngleRatio;
    p->forwardFlySpeed = pushed.Normalized() * length;
}

/// A turning camera decides the side; else the side to which the stick turns the flight.
float PlayerMotorView::BankSide(Vector3 dir) const
{
    const auto view = AppFacade::cameraManager->GetCameraView();
    float cameraTurn = view ? view->cameraEulerYDiff : 0;
    if (cameraTurn < -180) cameraTurn += 360;
    if (std::abs(cameraTurn) >= 0.001f) return (cameraTurn < 0) == p->ForwardToCamera() ? 1 : -1;
    // The sign of the turn in the ground plane: flying along +z with the stick toward +x gives 0 -
    // 1, so the side is -1; toward -x it is 1.
    return dir.z * p->forwardFlySpeed.x - dir.x * p->forwardFlySpeed.z > 0 ? 1 : -1;
}

void PlayerMotorView::SetVerticalFlyAnim(bool up)
{
    const int dir = up ? ANIM_UP : ANIM_DOWN;
    // The last argument is the angle from straight up divided by 180, as for slanted flight: 0 for
    // up and 1 for down.
    p->ChangeFlyAnimDir(dir, dir, up ? 0 : 1);
}

// ---- Floating, combat and the show

void PlayerMotorView::StickFloating()
{
    if ((!StickInputing() && FloatInput() == LEVEL) || p->InDeadState()) {
        p->StopMove();
        return ReportGoDirection(false, true);
    }
    if (!canStickMove) {
        reportAtOnce = true;
        ReportGoDirection(false, false);
    }
    newMoveInputStatus = true;
    p->StartMoveAnim();
    // The button counts as height added to the stick's direction, so both together give a slant,
    // and normalizing keeps that slant from being a longer step.
    SendFreeStep(Utility::Raised(StickDirection(), static_cast<float>(FloatInput())).Normalized(), GetYDir());
}

void PlayerMotorView::SendFreeStep(Vector3 direction, int yDir)
{
    const Vector3 target = position() + direction;
    // Begins at his own place, so a blocked test that writes no free point sends him nowhere. The
    // target skips the throttling of ReportTarget and goes out at each call.
    Vector3 lastFree = position();
    SendTarget(AppFacade::voxelManager->VoxelTestFly(position(), target, lastFree) ? target : lastFree, yDir, 0);
}

void PlayerMotorView::StickFlyCombat()
{
    // Both speeds are updated before the early returns, so they also fall in frames that place no
    // step.
    UpdateFlyVertSpeed();
    UpdateFlyForwardSpeed();
    const Vertical input = FlyInput();
    if (!StickInputing() && input == LEVEL) return FlyCombatWithoutInput();
    if (!canStickMove) return StopReportPos();
    newMoveInputStatus = true;
    // The stick takes over from navigation, but only from the next frame on; a vertical button
    // alone does not cancel it.
    if (StickInputing() && IsInFlyNaving()) return CancelNavigation();

    float length = GetSpeed() * getDeltaTime();
    if (!StickInputing()) {
        SetVerticalFlyAnim(input == UP);
        if (!MoveUtil::CheckCanFlyUpDown(p.Get(), length, input == UP, length)) return StopReportPos();
        return CheckSetFlyPos(agent().up() * (length * static_cast<float>(input)));
    }
    // The two speeds only set the slant here: 4 forward and 3 up give a direction of 0.8 and 0.6,
    // which is then scaled to the length from GetSpeed().
    const Vector3 direction =
        (SteeredDirection() * p->forwardFlySpeed.Length() + agent().up() * p->verticalFlySpeed).Normalized();
    const int dir = input == UP ? ANIM_UP : input == DOWN ? ANIM_DOWN : ANIM_LEVEL;
    p->ChangeFlyAnimDir(dir, dir, input == LEVEL ? 0 : Vector3::Angle(direction, Vector3::Up) / 180);
    const std::optional<Vector3> step = PastColliders(direction * length);
    step ? CheckSetFlyPos(*step) : StopReportPos();
}

void PlayerMotorView::FlyCombatWithoutInput()
{
    // With nothing pressed, combat flight drives its own navigation from here, sending a target at
    // most one unit ahead.
    if (!IsInFlyNaving()) {
        StopReportPos();
        return p->StopFlyMove();
    }
    const Vector3 way = navDest - position(), direction = way.Normalized();
    if (way.Length() < 1) return StopNavigation(true, false, false);  // the next step would lead past it
    SendFreeStep(direction, -1);
    if (direction.y != 0) SetVerticalFlyAnim(direction.y > 0);
    p->StartFlyMove(direction);
}

void PlayerMotorView::CheckFlyShowStop()
{
    // The stick has to point within 20 degrees of straight back, so ordinary steering does not end
    // the show.
    if (StickInputing() && Vector3::Angle(StickDirection(), agent().forward()) > 160) actionStopFlyShow();
}

// ---- Free flight

void PlayerMotorView::UpdateFreeFlight()
{
    if (IsInFlyNaving() || p->NavAgentActive() || p->isSpaceNav) {
        UpdateFlyMoveState();
        return UpdateFlyNavi();
    }
    // The order matters: UpdateBoostFly reads the forward speed to pick the camera shake, and
    // StickFly needs both speeds and the flyMoving flag of this frame.
    UpdateFlyVertSpeed();
    UpdateFlyForwardSpeed();
    UpdateBoostFly();
    UpdateFlyMoveState();
    StickFly();
}

void PlayerMotorView::UpdateFlyMoveState()
{
    // Outside of flight the flag keeps its last value.
    if (p->isFly()) p->flyMoving = StickInputing() || FlyInput() != LEVEL || IsInFlyNaving();
}

void PlayerMotorView::UpdateBoostFly()
{
    const bool boosting = p->isFlyBoost && (StickInputing() || FlyInput() != LEVEL);
    // Goes on only in the frame in which boosting begins or ends; otherwise the camera would enter
    // its boost mode and shake in every frame.
    if (std::exchange(sendBoostMoveStart, boosting) == boosting) return;
    const auto view = AppFacade::cameraManager->GetCameraView();
    if (!view) return;
    if (!boosting) return view->ExitFlyBoostMove();
    view->EnterFlyBoostMove();
    AppFacade::cameraManager->PlayCameraShake(IsBoostFlyStraight() ? boostCameraShakeStraight : boostCameraShake, 1, 1);
}

bool PlayerMotorView::IsBoostFlyStraight() const
{
    if (p->forwardFlySpeed == Vector3::Zero || !cameraViewTrans || !StickInputing()) return false;
    // Both directions are levelled, so climbing or diving along the camera's heading still counts
    // as straight.
    return Vector3::Angle(Level(cameraViewTrans->forward()), Level(GetForwardWithCameraDir(stickPan))) < boostStraightDegree;
}

// The last test is also an action: ChangeState enters STICK_MOVE, and it is tried only after the
// other bars have passed. Free walk mode flies without that state.
bool PlayerMotorView::MayStickFly()
{
    if (p->ForceActorPos()) {
        StopReportPos();
    } else if (p->flyForbidMove) {
        StopReportPos();
        p->StopMoveAnim();
    } else if (!StickInputing() && p->forwardFlySpeed == Vector3::Zero && p->verticalFlySpeed == 0) {
        // Reached only when both speeds are exactly zero, so a released stick with speed left
        // still passes and can coast.
        StopReportPos();
        if (p->StickMoving()) p->ChangeState(ENTITY_STATE::IDLE);
        p->StopFlyMoveWithAll();
    } else if (FreeWalkManager::FREE_WALK_MODE) {
        return true;
    } else if (!checkStickFly() || !p->ChangeState(ENTITY_STATE::STICK_MOVE)) {
        StopReportPos();
        p->StopFlyMoveWithAll();
    } else {
        return true;
    }
    return false;
}

void PlayerMotorView::StickFly()
{
    const float deltaTime = getDeltaTime();
    if (!MayStickFly()) return OnStopFly();
    if (p->flyMoving) {
        newMoveInputStatus = true;
        flyStopInput = false;
    } else {
        // Letting go of the input counts as a stop at once, even while speed is left.
        OnStopFly();
    }
    if (!HasEntity()) return;
    if (StickInputing() || FlyInput() != LEVEL) p->PlayFlySound();

    const bool verticalOnly = p->forwardFlySpeed == Vector3::Zero && p->verticalFlySpeed != 0;
    std::optional<Vector3> step =
        verticalOnly ? VerticalFlyStep(deltaTime) : ForwardFlyStep(Damped(SteeredDirection(), StepTime()), deltaTime);
    if (!step) return StopReportPos();
    FlyWithinHeights(*step);
    AppFacade::voxelManager->NotifyMainPlayerMove(position());
}

std::optional<Vector3> PlayerMotorView::VerticalFlyStep(float deltaTime)
{
    if (StickInputing() || FlyInput() != LEVEL)
        SetVerticalFlyAnim(FlyInput() == UP);
    else
        p->StopFlyMoveWithAll();
    // The step follows the sign of the speed, not the button: with down pressed at a speed of +3
    // he still rises until the speed has passed zero, though the animation already shows down.
    const bool up = p->verticalFlySpeed > 0;
    float length = deltaTime * std::abs(p->verticalFlySpeed);
    if (!MoveUtil::CheckCanFlyUpDown(p.Get(), length, up, length)) return {};
    Vector3 step = agent().up() * (up ? length : -length);
    PushFlyStep(step, deltaTime);
    return step;
}

std::optional<Vector3> PlayerMotorView::ForwardFlyStep(Vector3 direction, float deltaTime)
{
    const bool held = StickInputing(), flying = p->forwardFlySpeed != Vector3::Zero;
    const Vertical input = FlyInput();
    // Without the stick, the flight keeps to the course its speed already has. At zero speed this
    // value goes unused, because the return below comes first.
    if (!held) direction = p->forwardFlySpeed.Normalized();
    if (flying) LerpRotation(direction);
    if (!flying || (!held && input == LEVEL)) {  // a coast only turns the body
        p->StopFlyMoveWithAll();
        return {};
    }

    // Only the length of the forward speed counts here; the course comes from the direction, so
    // damping bends the path as well.
    const Vector3 velocity = direction * p->forwardFlySpeed.Length() + agent().up() * p->verticalFlySpeed;
    if (input == LEVEL && p->verticalFlySpeed == 0) {
        p->ChangeFlyAnimDir(ANIM_LEVEL, ANIM_LEVEL, 0);
    } else {
        const int wings = p->isFlyBoost || input == UP ? ANIM_UP : input == DOWN ? ANIM_DOWN : ANIM_LEVEL;
        p->ChangeFlyAnimDir(wings, ANIM_UP, Vector3::Angle(velocity, Vector3::Up) / 180);
    }

    Vector3 step = velocity * deltaTime;
    PushFlyStep(step, deltaTime);
    return PastColliders(step);
}

std::optional<Vector3> PlayerMotorView::PastColliders(Vector3 step)
{
    constexpr float LogicLead = 0.3f;  // seconds that the logic is ahead of where he is drawn
    const float length = step.Length(), deltaTime = getDeltaTime();
    // A step of 0.2 in 0.02 seconds is a speed of 10, so the test reaches 3 further, 3.2 in all.
    // The result is cut back to the length of the step.
    const float lead = LogicMovesPlayer() && deltaTime > 0 ? length / deltaTime * LogicLead : 0;
    Vector3 turned = step;
    if (MoveUtil::CheckCanFlyForward(p.Get(), step.Normalized(), length + lead, turned)) return turned.ClampLength(length);
    const Vector3 level = Level(step);
    // The levelled step no longer goes down, so this calls itself once at most.
    return step.y < 0 && level != Vector3::Zero ? PastColliders(level) : std::nullopt;  // the ground hid a way along a wall
}

void PlayerMotorView::PushFlyStep(Vector3& step, float deltaTime)
{
    float length = 0;
    if (Push(step, length, deltaTime) && deltaTime > 0) actionEnvMechanismFlyBoost(length / deltaTime);
}

// ---- Navigation

float PlayerMotorView::GetFlyNaviSpeed() const
{
    if (!p->isFlyBoost || flyNaviState == FLY_NAVI_STATE::TO_NAVI_START_DOWN || p->isFollowLeader) return speed();
    const float remaining = Vector3::Distance(position(), navDest);
    // Slows a boosted approach in proportion to the distance left, but not below 6, or he would
    // creep ever slower toward the end. With a speed() of 30, half the stop distance gives 15, and
    // a tenth gives 3, raised to 6.
    return remaining < FLY_BOOST_NAV_STOP_DISTANCE ? std::max(6.0f, remaining * speed() / FLY_BOOST_NAV_STOP_DISTANCE) : speed();
}

void PlayerMotorView::UpdateFlyNavi()
{
    if (!StickInputing()) return MotorView::UpdateFlyNavi();
    CancelNavigation();
}

// ---- Placing a step, and the limits of height

void PlayerMotorView::CheckSetFlyPos(Vector3 delta)
{
    const Vector3 here = position();
    Vector3 target = here + delta;
    if (const float ceiling = Ceiling(target); target.y > ceiling) {
        // From below he is stopped at the ceiling; from above he is eased down to it. At a height
        // of 50 with a ceiling of 40 and a lerp of 0.1 he aims for 49.
        target.y = here.y < ceiling ? ceiling : Mathx::Lerp(here.y, ceiling, forbidHighFlyLerp);
        // The length and the voxel test have to fit the lowered target.
        delta = target - here;
    }
    FreeWalkManager::FREE_WALK_MODE ? SetOrReportPos(target, delta.Length(), false) : FlyPastVoxels(delta);
}

void PlayerMotorView::FlyPastVoxels(Vector3 delta)
{
    const Vector3 here = position();
    // The voxels are probed at least 2 ahead, but the step keeps its own length. If a step of 0.2
    // finds only the probe lifted by 0.5 free, he moves 0.2 toward that lifted point and so climbs
    // gradually.
    const float length = delta.Length(), lookAhead = std::max(length, FLY_MIN_DIFF);
    if (const std::optional<Vector3> free = CheckVoxelFly(lookAhead, here + delta.Normalized() * lookAhead)) {
        const Vector3 step = (*free - here).Normalized() * length;
        TakeStep(step, here + step, false);
    } else if (const Vector3 level = Level(delta); delta.y < 0 && level != Vector3::Zero) {
        FlyPastVoxels(level);  // along ground that has no colliders, or off a roof above the ceiling
    } else {
        StopReportPos();  // or the logic would go on
    }
}

/// Of a flight above this place. Where no collider lies below, the voxels know the ground, and beyond their end that below him.
float PlayerMotorView::Ceiling(Vector3 place) const
{
    // No height exceeds infinity, so callers need no separate case for a flight without the limit.
    if (!p->forbidHighFly) return Mathx::Infinity;
    const float ground = p->GetMapHeight(place.x, place.y, place.z, 100, false);
    const float own = AppFacade::voxelManager->GetVoxelHeight(position(), ground);
    // The exact comparison is meant: a ground equal to the height asked about stands for no ground
    // found.
    return (ground == place.y ? AppFacade::voxelManager->GetVoxelHeight(place, own) : ground) + forbidHighFlyLimit;
}

std::optional<Vector3> PlayerMotorView::CheckVoxelFly(float lookAhead, Vector3 probe)
{
    // Straight ahead is tried first, then half a unit higher, then half a unit lower, so he leaves
    // his course only when it is blocked.
    for (const float lift : {0.0f, 0.5f, -0.5f}) {
        const Vector3 candidate = Utility::Raised(probe, lift);
        // The test has to run before the distance is measured, since it writes lastTestHitPos. A
        // blocked probe still passes if that point is more than 1.2 times the look-ahead away,
        // which is 2.4 for a look-ahead of 2.
        if (AppFacade::voxelManager->VoxelTestFly(position(), candidate, lastTestHitPos) ||
            Vector3::Distance(lastTestHitPos, position()) > 1.2f * lookAhead)
            return candidate;
    }
    return {};
}

void PlayerMotorView::FlyWithinHeights(Vector3 step)
{
    // Taken before the step, which may change the position. When the logic moves him he has not
    // moved yet, so only this height shows that he wants to leave the range.
    const float wanted = position().y + step.y;
    CheckSetFlyPos(step);
    const Vector3 here = position();
    const float height = LogicMovesPlayer() ? wanted : here.y;
    const bool over = height > sceneMaxY;
    if (FreeWalkManager::FREE_WALK_MODE || (!over && height >= sceneMinY)) return;
    // He is put back only if he is outside himself; a mere wish to leave the range brings just the
    // warning.
    if (const float nearest = Mathx::Clamp(here.y, sceneMinY, sceneMaxY); nearest != here.y) {
        p->SetAgentPosition({here.x, nearest, here.z}, false);
        TellLogicWhereHeIs();
    }
    WarnFlyOverLimitY(over);
}

void PlayerMotorView::WarnFlyOverLimitY(bool over)
{
    const double now = Time::realtimeSinceStartup();
    // At most one warning a second, counted together for the upper and the lower limit.
    if (now - lastOverMaxYWarnTime < 1) return;
    lastOverMaxYWarnTime = now;
    actionFlyOverLimit(over);
}

void PlayerMotorView::OnChangeForbidHighFly(bool forbid, float heightLimit, float lerp)
{
    const Held<MotorView> keep = this;
    forbidHighFlyLimit = heightLimit;  // a flight that starts anew heeds it
    forbidHighFlyLerp = lerp;
    if (forbid) {
        p->ResetFlySpeed();
        ResetRotateZ();
        if (const auto view = AppFacade::cameraManager->GetCameraView(); view && HasRotateStartCamera())
            view->ResetToMainPlayerForward(agent().eulerAngles().y);
        // A route under way was planned before this change, so it is planned again to the same
        // destination under the new limit.
        if (IsInFlyNaving()) NaviToPosition(navDest, false, false);
    } else if (IsAgentActive() && p->isFly()) {
        naviWay = NAVI_WAY::Air;
    }
}

bool PlayerMotorView::CheckForbidHighFlyLimit(Vector3 pos) const
{
    const auto isTooHigh = [this](Vector3 point) {
        float ground = point.y;
        int customData = 0;
        // Where the voxels know no ground, a point does not count as too high.
        return AppFacade::voxelManager->GetVoxelHeightAndCustomData(point, ground, customData) &&
               point.y - ground > forbidHighFlyLimit;
    };
    return p->forbidHighFly && (isTooHigh(position()) || isTooHigh(pos));
}

}

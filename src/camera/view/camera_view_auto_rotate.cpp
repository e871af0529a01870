/*
 * Turns the camera by itself, either towards a target position or along the player's way during
 * navigation, and the target turn goes first. SetCameraAutoRatate or OnNaviStart arms a turn, and
 * UpdateAutoRotate then runs the matching step, which decides whether the angle still calls for
 * turning. Both steps go through DoAotuRotateCamera, which eases the pose and places the camera
 * behind its target. They share selfPos, which must be set before that call, and rotateStartTime,
 * where 0 means that the speed ramp has yet to begin.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_math.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Game
{

using Utility::MathUtil;

static bool ForbidsAutoRotation(const Entites::EntityMainPlayer& me)
{
    return me.forbidCameraAutoRotate || me.forbidCameraAutoInFight;
}

/// In flight combat the camera doesn't pitch across the level or the two edges of a band around it.
static float KeepSideOfBand(float goal, float pitch, float band)
{
    // With a band of 30, a goal of -20 becomes 0.1 from a pitch of 10, and a goal of 10 becomes
    // 30.1 from a pitch of 40. Goals further from level pass unchanged, and a pitch of exactly -30
    // still counts as inside the band.
    if (pitch >= 0) return std::max(goal, (pitch >= band ? band : 0) + 0.1f);
    return std::min(goal, (pitch < -band ? -band : 0) - 0.1f);
}

bool CameraView::InAutoRotate() const
{
    if (cameraDragging || !needAutoRotate || forbidManual) return false;
    const auto me = AppFacade::me();
    return me && !ForbidsAutoRotation(*me);
}

void CameraView::UpdateAutoRotate()
{
    if (forbidManual || (!needAutoRotate && !needNaviRotate)) return;
    if (cameraDragging) {
        // Makes the turn speed up afresh after the drag instead of resuming at full speed.
        rotateStartTime = 0;
        return;
    }
    const auto me = AppFacade::me();
    if (!me || ForbidsAutoRotation(*me) || !playerBody) return;
    needAutoRotate ? RotateWithTarget() : RotateInNavi(*me);
}

// One frame of turning, towards looking from `planePos` at the player.
void CameraView::DoAotuRotateCamera(Vector3 planePos, float angle)
{
    const Vector3 sight = selfPos - planePos;
    if (sight.Length() < 0.01f) return;
    const Vector3 look = Quaternion::LookRotation(sight).EulerAngles();
    const Vector3 shown = pose.eulerAngles();
    const Vector3 own = hasReturned ? shown : Vector3{WantedRotation().EulerAngles().x, shown.y, currentRotateZ};
    const Vector3 from{SignedDegrees(shown.x), shown.y, own.z};
    // Adding the shortest difference keeps the yaw from going the long way round: from 350 to 10
    // the goal is 370.
    Vector3 to{SignedDegrees(own.x), from.y + Mathx::DeltaAngle(from.y, look.y), own.z};
    // The two steps that call this run under UpdateAutoRotate, which has already checked that the
    // player exists.
    const auto me = AppFacade::me();
    const bool tilts = needAutoRotate && (me->isFly() || me->isInDiving());
    if (tilts) {
        to.x = SignedDegrees(look.x);
        if (me->IsNewFlyCombatMode()) to.x = KeepSideOfBand(to.x, from.x, newFlyCombatAngleXDivider);
        to.x = Mathx::Clamp(to.x, minPitch, maxPitch);
    }
    if (MathUtil::Approximately(from, to)) {
        needNaviRotate = false;
        return StopCameraAutoRatate();
    }

    if (rotateStartTime == 0) rotateStartTime = Time::realtimeSinceStartup();
    const float rampUp = MoveProgress(Time::realtimeSinceStartup() - rotateStartTime, rotateSpeedUpTime);
    const float speed = autoRotateSpeedCurve.Evaluate(angle) * autoRotateSpeedScale * rampUp;
    pose.SetEulerAngles(Vector3::Lerp(from, to, speed * Time::deltaTime));
    SetTargetPosition();
    PlaceBehindTarget(currentDistance);
    const bool showsTilt = hasReturned || tilts;
    // Without a tilt this keeps the wanted pitch, not the one reached in this frame; the yaw is
    // taken from the pose.
    targetRotation = showsTilt ? RotationInMovableWorld() : WithinMovableWorld(Quaternion::Euler(to.x, yaw(), to.z));
}

// ---- Towards a target

void CameraView::SetCameraAutoRatate(float x, float y, float z)
{
    if (inNearMode || needAutoRotate) return;
    targetPos = {x, y, z};
    selfPos = playerBody ? playerBody->position() : Vector3::Zero;
    float angle = 0;
    needAutoRotate = NeedAutoRotateAngle(true, angle);
    if (needAutoRotate) rotateStartTime = 0;
}

// Whether the target is badly framed. A turn starts at wider limits than it stops at.
bool CameraView::NeedAutoRotateAngle(bool start, float& angle) const
{
    if (!targetCamera) return false;
    const Vector3 target = targetCamera->WorldToViewportPoint(targetPos);
    if (target.z < 0) return true;
    const Vector2 apart = (target - targetCamera->WorldToViewportPoint(selfPos)).XY();
    if (apart.Length() < (start ? autoRotateStartDistance : 0.01f)) return false;

    const float nowPitch = SignedDegrees(pitch());
    // At a pitch limit, give or take 0.001, the side on which the target appears above or below
    // the player decides whether the turn is refused.
    const bool pitchCannotFollow = nowPitch - maxPitch > -0.001f ? apart.y > 0 : apart.y < 0 && nowPitch - minPitch < 0.001f;
    if (pitchCannotFollow) return false;

    const float leftLimit = start ? autoRotateLeftStartAngle : autoRotateLeftStopAngle;
    const float rightLimit = start ? autoRotateRightStartAngle : autoRotateRightStopAngle;
    const bool isAhead = Vector3::Angle(forward(), Level(targetPos - selfPos)) <= (apart.x < 0 ? leftLimit : rightLimit);
    // Sideways framing is judged by an angle in the world, but height by the place on screen,
    // where 0.5 is the middle.
    if (isAhead && std::abs(target.y - 0.5f) <= (start ? autoRotateStartUpPercent : autoRotateStopUpPercent)) return false;
    angle = Vector3::Angle(forward(), targetPos - selfPos);
    return true;
}

void CameraView::RotateWithTarget()
{
    float angle = 0;
    if (NeedAutoRotateAngle(false, angle)) {
        // With the player at 0, the target at z 10 and a distance of 5, this point is at z -5, so
        // looking from it at the player also looks at the target.
        DoAotuRotateCamera(selfPos + (selfPos - targetPos).Normalized() * currentDistance, angle);
        // The step may have ended the turn itself. If not, the new pose is tested, so that a
        // finished turn stops in this same frame.
        if (!needAutoRotate || NeedAutoRotateAngle(false, angle)) return;
    }
    StopCameraAutoRatate();
}

// ---- Along the path of a navigation

void CameraView::OnNaviStart()
{
    const auto me = AppFacade::me();
    if (needNaviRotate || inNearMode || !me || !me->navSmartCamera) return;
    // Clears what an earlier navigation left behind. It has to come first, since it also lowers
    // the flag raised next.
    OnNaviStop();
    needNaviRotate = true;
}

void CameraView::OnNaviStop()
{
    needNaviRotate = naviRotateStart = pausedW = false;
    naviWTime = 0;
}

void CameraView::OnNaviPause()
{
    if (!needNaviRotate) return;
    naviRotateStart = false;
    naviWTime = 0;
    pausedW = true;
}

// After a drag the wait only begins once the player has turned.
void CameraView::WaitForSteadyHeading()
{
    const float heading = playerBody->eulerAngles().y;
    const double now = Time::realtimeSinceStartup();
    if (naviWTime == 0) {
        naviW = heading;
        naviWTime = now;
        rotateStartTime = 0;
    }
    if (pausedW) {
        // The start moves along with the clock, so the full wait only runs once the heading is
        // more than 1 degree away from naviW.
        naviWTime = now;
        pausedW = std::abs(Mathx::DeltaAngle(naviW, heading)) <= 1;
    } else if (now - naviWTime > naviRotateStartTime) {
        naviRotateStart = true;
    }
}

void CameraView::RotateInNavi(const Entites::EntityMainPlayer& me)
{
    if (me.checkRotateBossTarget()) return;
    const Ref<MotorView> motor = me.motorView();
    if (motor && motor->StickInputing()) return OnNaviStop();
    WaitForSteadyHeading();
    if (!naviRotateStart) return;

    const Vector3 position = playerBody->position();
    const bool followsPath = me.isInNaving && motor && motor->navAgent;
    const Vector3 way = followsPath ? (motor->navAgent->steeringTarget() - position).Normalized() : playerBody->forward();
    const float angle = Vector3::Angle(forward(), way);
    if (angle < naviRotateAngle) {
        naviRotateStart = false;
        naviWTime = 0;
    }
    // Starting needs a wider angle than going on: with limits of 5 and 20, an angle of 12 keeps a
    // turn running but doesn't begin one.
    naviRotating = naviRotateStart && angle > (naviRotating ? naviRotateAngle : naviRotateStartAngle);
    if (!naviRotating) return;
    selfPos = position;
    DoAotuRotateCamera(selfPos - way * currentDistance, angle);
}

}

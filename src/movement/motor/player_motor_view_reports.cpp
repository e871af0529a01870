/*
 * Places the player himself or has the logic move him, depending on LogicMovesPlayer(). If the
 * logic moves him, a step becomes a target further ahead, which ReportTarget throttles and
 * SendTarget hands to CoreDll; otherwise SetOrReportPos moves the agent and then tells the logic
 * where he is. NeedReportPos compares each new target with the last report to leave out repeats,
 * and stopping resets that record.
 */
#include "app/app_facade.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "script/logic/core_dll.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Core::CoreDll;
using Entites::EntityMainPlayer;
using Utility::MathUtil;

static constexpr double REPORT_INTERVAL = 0.1;

void PlayerMotorView::ReportGoDirection(bool move, bool force)
{
    if (!EntityMainPlayer::logicControl) return;
    if (move) {
        CoreDll::PlayerGoDirection(GetDir(), GO_FRAMES);
    } else if (force || reportGoDirection) {
        CoreDll::PlayerGoDirection(p->GetLogicDir(), 0);
        RestartSteeringReports();  // the logic drops its target: who flies on or drifts has to send the next one at once
        reportAtOnce = true;
    }
    reportGoDirection = move;
}

void PlayerMotorView::SetOrReportPos(Vector3 targetPos, float moveDistance, bool needCheck)
{
    const VoxelManager& voxels = *AppFacade::voxelManager;
    const bool freeWalk = FreeWalk::FreeWalkManager::FREE_WALK_MODE;
    // In a mobile area the flight test runs even if the caller asked for no check.
    const bool free = p->inMobileArea ? voxels.VoxelTestFly(position(), targetPos, lastTestHitPos)
                                      : !needCheck || freeWalk || voxels.VoxelTestMove(p.Get(), targetPos, lastTestHitPos);
    // A target that the voxels refuse may still be reached over the nav mesh, but not while
    // swimming.
    if (!free && (p->isSwimming() || !p->CheckCanMoveOnNavMesh(targetPos))) return;
    if (!p->inMobileArea) {
        const float rayLength = freeWalk ? 200 : EntityMainPlayer::PLAYER_CHECK_HEIGHT_LENGTH;
        targetPos.y = p->GetPositionHeight(targetPos.x, targetPos.y, targetPos.z, rayLength);
    }
    if (LogicMovesPlayer()) return ReportPos(targetPos, moveDistance);
    p->SetAgentPosition(targetPos, true);
    p->RebasePlatformOffset();
    TellLogicWhereHeIs();
}

/// Once the logic moves him again, it begins there.
void PlayerMotorView::TellLogicWhereHeIs() const
{
    if (EntityMainPlayer::logicControl) p->SetLogicWorldPos(position(), agent().eulerAngles().y);
}

/// The logic gets the place a second ahead: it would be past the end of the frame's step already.
void PlayerMotorView::TakeStep(Vector3 step, Vector3 target, bool needCheck)
{
    const float length = step.Length(), seconds = getDeltaTime();
    if (!LogicMovesPlayer()) return SetOrReportPos(target, length, needCheck);
    if (seconds <= 0) return;
    const Vector3 here = position();
    // A step of 0.2 in 0.02 seconds is 10 a second; with a GetSpeed() of 6 the goal lies 6 ahead.
    Vector3 goal = AppFacade::voxelManager->InScene(here + step.Normalized() * std::min(length / seconds, GetSpeed()));
    // Measured before the height is adjusted below, so a lift or a clamp does not change the
    // reported speed.
    const float pace = Vector3::Distance(here, goal);
    if (target.y > here.y + step.y) goal.y = target.y;  // it was lifted off the ground
    // If the target is above the ceiling, as when he is being eased down, it sets the bound
    // instead, so the goal does not pull him down faster. The scene's limits still hold.
    if (p->InFreeFly()) goal.y = Mathx::Clamp(goal.y, sceneMinY, std::min(sceneMaxY, std::max(Ceiling(goal), target.y)));
    ReportTarget(goal, pace);
}

void PlayerMotorView::ReportPos(Vector3 pos, float moveDist)
{
    const Vector3 here = position();
    ReportTarget(here + (pos - here).Normalized() * std::min(moveDist, GetSpeed()), moveDist / Time::deltaTime);
}

void PlayerMotorView::ReportTarget(Vector3 target, float pace)
{
    const double now = Time::realtimeSinceStartup();
    const int dir = GetDir(), yDir = GetYDir();
    if (!NeedReportPos(now, dir, yDir, target)) return;
    // A pace of 2 at a GetSpeed() of 5 is sent as 102. Anything above 254.5 is sent as 0.
    const float share = pace / GetSpeed() * 255;  // the logic takes 0 for the full speed
    SendTarget(target, yDir, share > 0 && share <= 254.5f ? Mathx::RoundToInt(share) : 0);
    reportAtOnce = false;
    lastReport = {position(), now, dir, yDir};
}

void PlayerMotorView::SendTarget(Vector3 target, int yDir, int speedFactor)
{
    lastReportTgtPos = target;
    const auto voxel = AppFacade::voxelManager->ChangePos2VoxelPos(target);
    const bool rests = !StickInputing() && naviWay == NAVI_WAY::None && !p->isSpaceNav;
    const bool drifts = mechanism || p->isInDiving() || lastDivingFaceDir != Vector3::Zero;  // and looks where he did
    const int dir = !rests ? SteeredDir() : camel.ridden ? SectorOf(agent().forward()) : drifts ? p->GetLogicDir() : -1;
    CoreDll::setPlayerJoystickDirAndDirectlyMove(dir, yDir, voxel.x, voxel.y, voxel.z, speedFactor, 0, 1);
}

bool PlayerMotorView::NeedReportPos(double now, int curDir, int curYDir, Vector3 tgtPos) const
{
    if (reportAtOnce) return true;
    // StopReportPos clears the origin, so an origin at zero means there is no earlier target to
    // compare with.
    const bool hasSegment = lastReport.origin.SquaredLength() > 0.001f;
    if (hasSegment && MathUtil::Approximately(tgtPos, lastReportTgtPos)) return false;
    if (now - lastReport.time > REPORT_INTERVAL || curDir != lastReport.dir || curYDir != lastReport.yDir) return true;
    const Vector3 segment = lastReportTgtPos - lastReport.origin;
    // The next target goes out once he has passed 80 percent of the way, after 8 of 10 units, so
    // he doesn't run out of path.
    if (hasSegment && Vector3::Dot(position() - (lastReport.origin + segment * 0.8f), segment) > 0.001f) return true;
    return MathUtil::Approximately(position(), lastReportTgtPos, 0.1f);
}

void PlayerMotorView::StopReportPos()
{
    if (!LogicMovesPlayer()) return;
    CoreDll::setPlayerJoystickDirAndDirectlyMove(-1, -1, 0, 0, 0, 0, 0, 0);
    // The time is kept, so a stop does not by itself make the report interval count as over.
    lastReport = {{}, lastReport.time};
    ReportGoDirection(false, true);
}

}

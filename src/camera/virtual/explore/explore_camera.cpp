/*
 * Moves a camera between two poses over game time. SetAnimFromTo stores both ends and restarts the
 * clock, Tick passes on to ForceTick unless paused, and Animate blends until the move has arrived.
 * Enter and Quit are such moves too, with the earlier goal kept for the way back.
 */
#include "camera/virtual/explore/explore_camera.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void ExploreCamera::SetFixCamera(Vector3 pos, Quaternion rot, float fov)
{
    toState.SetPose(pos, rot, fov);
    pose = toState;
    arrived = true, hasQuit = false;
}

void ExploreCamera::UseCurrentAsBegin()
{
    if (!syncCertainState) return;
    // The goal is set as well, so no older move goes on.
    pose = toState = fromState = syncCertainState();
    arrived = true, hasQuit = false;
}

void ExploreCamera::SetAnimTo(Vector3 toPos, Quaternion toRot, float toFov, float duration)
{
    // Starts from the pose shown now, so a move that interrupts another does not jump.
    SetAnimFromTo(pose.position, pose.rotation, pose.fov, toPos, toRot, toFov, duration);
}

void ExploreCamera::SetAnimFromTo(Vector3 fromPos, Quaternion fromRot, float fromFov, Vector3 toPos, Quaternion toRot,
                                  float toFov, float duration)
{
    // Written this way round, the test also catches NaN along with 0 and negative values.
    if (!(duration > 0)) return SetFixCamera(toPos, toRot, toFov);
    fromState.SetPose(fromPos, fromRot, fromFov);
    toState.SetPose(toPos, toRot, toFov);
    // A duration of 0.05 becomes 0.1.
    this->duration = std::max(duration, ShortestMove);
    currentTime = 0;
    arrived = hasQuit = false;
}

void ExploreCamera::StepTo(float percent)
{
    currentTime = Mathx::Clamp01(percent) * duration;
    // Called directly, so it also works while paused.
    ForceTick();
}

void ExploreCamera::ControlCamera(bool position, bool rotation, bool fov)
{
    pose.Control(position, rotation, fov);
    // Animate replaces `pose` as a whole, so the goal has to carry the setting too.
    toState.Control(position, rotation, fov);
}

void ExploreCamera::Tick()
{
    if (!isPause) ForceTick();
}

void ExploreCamera::Animate()
{
    if (arrived) return;
    currentTime += Time::deltaTime;
    pose = CameraSolverUtility::Lerp(fromState, toState, Eased(currentTime / duration));
    // Set after the pose, so the last step is still shown. Its progress is above 1: 0.21 of 0.2
    // seconds gives 1.05.
    arrived = currentTime > duration;
}

void ExploreCamera::Enter(Vector3 pos, Vector3 rot, float fov, float enterTime)
{
    // Must be saved before SetAnimTo overwrites it. As this is the goal and not the shown pose,
    // entering during a move later leads back to where that move was going.
    cacheState = toState;
    cacheEnterTime = enterTime;
    SetAnimTo(pos, Quaternion::Euler(rot), fov, enterTime);
}

void ExploreCamera::Quit()
{
    SetAnimTo(cacheState.position, cacheState.rotation, cacheState.fov, cacheEnterTime);
    // Set last, because SetAnimTo clears it.
    hasQuit = true;
}

void ExploreCamera::Describe(TypeBuilder<ExploreCamera>& t)
{
    t.Name("Draxen.Game.ExploreCamera").Base<SolverCamera>();
    t.Method("SetPause", &ExploreCamera::SetPause);
    t.Method("StepTo", &ExploreCamera::StepTo);
    t.Method("ControlCamera", &ExploreCamera::ControlCamera);
    t.Method("UseCurrentAsBegin", &ExploreCamera::UseCurrentAsBegin);
    t.Method("SetFixCamera", &ExploreCamera::SetFixCamera);
    t.Method("SetAnimTo", &ExploreCamera::SetAnimTo);
    t.Method("SetAnimFromTo", &ExploreCamera::SetAnimFromTo);
    t.Method("Active", &ExploreCamera::Active);
    t.Method("Deactive", &ExploreCamera::Deactive);
    t.Method("Tick", &ExploreCamera::Tick);
    t.Method("ForceTick", &ExploreCamera::ForceTick);
}

static const Registered<ExploreCamera> registered;

}

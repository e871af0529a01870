/*
 * Blends between the view's own pose and a node's by a single factor that rises, holds at 1 and
 * falls again. `Active` restarts the clock, `Tick` advances it, and `ForceTick` recomputes the
 * pose for the time reached. The field of view is set once and takes no part in the blend.
 */
#include "camera/virtual/paths/npc_showup_camera.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void NpcShowupCamera::Configure(Transform* posTarget, Transform* aimTarget, float fov, float traceTime, float stayTime,
                                float returnTime)
{
    this->posTarget = posTarget;
    this->aimTarget = aimTarget;
    this->fov = fov;
    this->traceTime = traceTime;
    this->stayTime = stayTime;
    this->returnTime = returnTime;
}

void NpcShowupCamera::Active()
{
    const CameraState start = syncCertainState();  // it stays there when the first frame outlasts the whole flight
    pose.SetPose(start.position, start.rotation, fov);
    pose.control = CameraState::All;
    time = 0;
}

void NpcShowupCamera::Tick()
{
    if (stayTime < traceTime || returnTime < stayTime || !posTarget || !aimTarget) return;
    time += Time::unscaledDeltaTime;
    ForceTick();
}

void NpcShowupCamera::ForceTick()
{
    if (!posTarget) return;
    pose.weight = 1;
    if (time > returnTime) return;
    // The own pose is read each time, so the flight back ends at where the view is now.
    const CameraState start = syncCertainState();
    pose.position = Vector3::Lerp(start.position, posTarget->position(), Nearness());
    pose.rotation = Quaternion::Lerp(start.rotation, posTarget->rotation(), Nearness());
}

/// 0 at the view's own pose, 1 at the node's.
float NpcShowupCamera::Nearness() const
{
    // With a stay until 3 and a return until 4, a time of 3.5 gives 0.5. Equal times never divide
    // by zero here, because `ForceTick` has returned by then.
    if (time > stayTime) return (returnTime - time) / (returnTime - stayTime);
    // A `traceTime` of 0 skips the division and starts at the node.
    return time < traceTime ? time / traceTime : 1;
}

void NpcShowupCamera::Describe(TypeBuilder<NpcShowupCamera>& t)
{
    t.Name("Draxen.Game.NpcShowupCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Method("Configure", &NpcShowupCamera::Configure);
}

static const Registered<NpcShowupCamera> registered;

}

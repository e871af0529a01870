/*
 * Frames a cast from the angler's side. `Prepare` stores both points and the zoom, and each tick
 * turns the aim into a target point and steps the damped pose towards the solver's framing of it.
 * A drag is only stored until the next tick takes it in with the gyroscope's reading. The aim is a
 * pair of fractions of the allowed ranges, and without control the prepared target is used as it
 * is.
 */
#include "camera/virtual/framing/prepare_fishing_camera.h"

#include "core/math_util.h"
#include "host/object/describe.h"

namespace Draxen::Game
{

void PrepareFishingCamera::Prepare(Vector3 playerPos, Vector3 targetPos, Vector3 zoom)
{
    lookPos = playerPos;
    this->targetPos = targetPos;
    this->zoom = zoom;
    pose.fov = configuredFov();
    CentreAim();
    OnPrepared();
}

void PrepareFishingCamera::EnableControl(Vector4 moveRange, Vector4 moveSpeed)
{
    this->moveRange = moveRange;
    this->moveSpeed = moveSpeed;
    canControl = true;
    CentreAim();
}

void PrepareFishingCamera::OnDrag(Vector2 delta)
{
    dragDelta = Vector2::Scale(delta * InputSeconds, {moveSpeed.x, moveSpeed.y});
}

void PrepareFishingCamera::Tick()
{
    ControlOffset();
    ForceTick();
}

void PrepareFishingCamera::ControlOffset()
{
    if (!canControl) return;
    // Taking the drag also clears it, so one drag moves the aim once.
    const Vector2 aim = offset + gyro.Read({moveSpeed.z, moveSpeed.w}) + std::exchange(dragDelta, Vector2::Zero);
    // Input beyond a limit is dropped, not saved up: 0.95 plus 0.1 gives 1, and the way back
    // starts from there at once.
    offset = {Mathx::Clamp01(aim.x), Mathx::Clamp01(aim.y)};
}

void PrepareFishingCamera::ForceTick()
{
    damping.Step(pose, CameraSolverUtility::SLookThrough(lookPos, targetPosition(), zoom.x, zoom.y, configuredFov(),
                                                         syncCertainLens().aspect));
}

Vector3 PrepareFishingCamera::TargetPost(Vector3 target, Vector3 player) const
{
    if (!canControl) return target;
    const Vector3 away = Level(target - player);
    const Vector3 heading = Quaternion::LookRotation(away).EulerAngles();
    // With a yaw range of -30 to 30, an `offset.x` of 0.75 turns the heading by 15 degrees.
    const Quaternion aim = Quaternion::Euler(Mathx::Lerp(moveRange.z, moveRange.w, offset.y),
                                             heading.y + Mathx::Lerp(moveRange.x, moveRange.y, offset.x), heading.z);
    return Vector3{player.x, target.y, player.z} + aim * Vector3::Forward * away.Length();
}

void PrepareFishingCamera::Describe(TypeBuilder<PrepareFishingCamera>& t)
{
    t.Name("Draxen.Game.PrepareFishingCamera").Base<IVirtualCamera>();
    t.Constructor<>();
    t.Property("targetPosition", &PrepareFishingCamera::targetPosition, nullptr);
    t.Method("Prepare", &PrepareFishingCamera::Prepare);
    t.Method("EnableControl", &PrepareFishingCamera::EnableControl);
    t.Method("DisableControl", &PrepareFishingCamera::DisableControl);
    t.Method("Damping", &PrepareFishingCamera::Damping);
}

static const Registered<PrepareFishingCamera> registered;

}

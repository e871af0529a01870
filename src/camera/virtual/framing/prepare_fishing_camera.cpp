#include "camera/virtual/framing/prepare_fishing_camera.h"

#include "camera/camera_math.h"
#include "core/math_util.h"
#include "host/object/describe.h"

namespace Draxen::Game
{

void PrepareFishingCamera::Prepare(Vector3 playerPos, Vector3 targetPos, Vector3 zoom)
{
    _lookPos = playerPos;
    _targetPos = targetPos;
    _zoom = zoom;
    _state.fov = configuredFov();
    CentreAim();
    OnPrepared();
}

void PrepareFishingCamera::EnableControl(Vector4 moveRange, Vector4 moveSpeed)
{
    _moveRange = moveRange;
    _moveSpeed = moveSpeed;
    _canControl = true;
    CentreAim();
}

void PrepareFishingCamera::DisableControl()
{
    _canControl = false;
    CentreAim();
}

void PrepareFishingCamera::OnDrag(Vector2 delta)
{
    _dragDelta = Vector2::Scale(delta * InputSeconds, {_moveSpeed.x, _moveSpeed.y});
}

void PrepareFishingCamera::Tick()
{
    ControlOffset();
    ForceTick();
}

void PrepareFishingCamera::ControlOffset()
{
    if (!_canControl) return;
    const Vector2 aim = _offset + gyro.Read({_moveSpeed.z, _moveSpeed.w}) + std::exchange(_dragDelta, Vector2::Zero);
    _offset = {Mathx::Clamp01(aim.x), Mathx::Clamp01(aim.y)};
}

void PrepareFishingCamera::ForceTick()
{
    _damping.Step(_state, CameraSolverUtility::SLookThrough(_lookPos, targetPosition(), _zoom.x, _zoom.y, configuredFov(),
                                                            syncCertainLens().aspect));
}

Vector3 PrepareFishingCamera::TargetPost(Vector3 target, Vector3 player) const
{
    if (!_canControl) return target;
    const Vector3 away = Level(target - player);
    const Vector3 heading = Quaternion::LookRotation(away).EulerAngles();
    const Quaternion aim = Quaternion::Euler(Mathx::Lerp(_moveRange.z, _moveRange.w, _offset.y),
                                             heading.y + Mathx::Lerp(_moveRange.x, _moveRange.y, _offset.x), heading.z);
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

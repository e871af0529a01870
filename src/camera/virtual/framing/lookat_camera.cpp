#include "camera/virtual/framing/lookat_camera.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Game
{

void LookatCamera::Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov)
{
    BoneFramingCamera::Prepare(targetBone, composition, angle, distance, fov);
    _drag = {0.5f, 0.5f};
}

void LookatCamera::EnableControl(Vector2 pitchRange, Vector2 zoomRange, Vector2 moveSpeed, float zoomSpeed)
{
    _pitchRange = pitchRange;
    _zoomRange = zoomRange;
    _moveSpeed = moveSpeed;
    _zoomSpeed = zoomSpeed;
    _canControl = true;
}

void LookatCamera::Active()
{
    BoneFramingCamera::Active();
    if (AppFacade::inputManager) AppFacade::inputManager->eventInGameCameraZoom.Add(this, &LookatCamera::OnZoom);
}

void LookatCamera::Disactive()
{
    BoneFramingCamera::Disactive();
    if (AppFacade::inputManager) AppFacade::inputManager->eventInGameCameraZoom.Remove(Call(this, &LookatCamera::OnZoom));
}

BoneFramingCamera::Shot LookatCamera::Steer()
{
    if (!_canControl) return {_angle.x, _angle.y};
    return {Mathx::Clamp(_angle.x + _drag.x, _pitchRange.x, _pitchRange.y), _angle.y + _drag.y};
}

// The range is the player's. Scripts may ask for a distance outside it.
float LookatCamera::ShotDistance() const
{
    return _canControl && _zoom != 0 ? _distance + LimitZoom(_zoom) : _distance;
}

float LookatCamera::LimitZoom(float zoom) const
{
    const bool canZoom = _zoomRange.y > 0;
    return canZoom ? Mathx::Clamp(zoom, _zoomRange.x - _distance, _zoomRange.y - _distance) : 0;
}

void LookatCamera::LimitDrag()
{
    _drag.x = Mathx::Clamp(_drag.x, _pitchRange.x - _angle.x, _pitchRange.y - _angle.x);
}

void LookatCamera::OnZoom(float delta)
{
    _zoom = LimitZoom(_zoom + _zoomSpeed * InputSeconds * delta);
}

void LookatCamera::Describe(TypeBuilder<LookatCamera>& t)
{
    t.Name("Draxen.Game.LookatCamera").Base<BoneFramingCamera>();
    t.Constructor<>();
    t.Method("EnableControl", &LookatCamera::EnableControl);
}

static const Registered<LookatCamera> registered;

}

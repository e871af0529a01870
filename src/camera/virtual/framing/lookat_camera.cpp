/*
 * Circles a bone and zooms on it, with limits on the resulting pitch and distance rather than on
 * the offsets. Drags and zooms are stored as offsets to the prepared angle and distance, and only
 * count while canControl is set. Active and Disactive must pair up, as they add and remove the
 * zoom handler.
 */
#include "camera/virtual/framing/lookat_camera.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Game
{

void LookatCamera::Prepare(Transform* targetBone, Vector2 composition, Vector2 angle, float distance, float fov)
{
    BoneFramingCamera::Prepare(targetBone, composition, angle, distance, fov);
    // Has to follow the base call, which clears the drag. Under control, a prepared yaw of 10 thus
    // starts at 10.5.
    drag = {0.5f, 0.5f};
}

void LookatCamera::EnableControl(Vector2 pitchRange, Vector2 zoomRange, Vector2 moveSpeed, float zoomSpeed)
{
    this->pitchRange = pitchRange;
    this->zoomRange = zoomRange;
    this->moveSpeed = moveSpeed;
    this->zoomSpeed = zoomSpeed;
    canControl = true;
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
    if (!canControl) return {angle.x, angle.y};
    return {Mathx::Clamp(angle.x + drag.x, pitchRange.x, pitchRange.y), angle.y + drag.y};
}

// The range is the player's. Scripts may ask for a distance outside it.
float LookatCamera::ShotDistance() const
{
    // Limited again here, since the distance may have changed after the zoom was stored.
    return canControl && zoom != 0 ? distance + LimitZoom(zoom) : distance;
}

float LookatCamera::LimitZoom(float zoom) const
{
    const bool canZoom = zoomRange.y > 0;
    // At a distance of 5, a range of 2 to 8 allows a zoom from -3 to 3.
    return canZoom ? Mathx::Clamp(zoom, zoomRange.x - distance, zoomRange.y - distance) : 0;
}

// What he drags without control doesn't show, and would turn the view once he has it.
Vector2 LookatCamera::Limited(Vector2 wanted) const
{
    // With a prepared pitch of 20 and a range of -10 to 60, the offset may run from -30 to 40.
    return canControl ? Vector2{Mathx::Clamp(wanted.x, pitchRange.x - angle.x, pitchRange.y - angle.x), wanted.y} : drag;
}

void LookatCamera::OnZoom(float delta)
{
    if (canControl) zoom = LimitZoom(zoom + zoomSpeed * InputSeconds * delta);
}

void LookatCamera::Describe(TypeBuilder<LookatCamera>& t)
{
    t.Name("Draxen.Game.LookatCamera").Base<BoneFramingCamera>();
    t.Constructor<>();
    t.Method("EnableControl", &LookatCamera::EnableControl);
}

static const Registered<LookatCamera> registered;

}

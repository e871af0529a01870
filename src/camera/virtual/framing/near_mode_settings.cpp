/*
 * Registers two components that only hold data for PlayerDisplayerCamera. Its InitCameraData takes
 * the easing curve from a NearModeSetting on the root, and the framings from the
 * NearModeDisplayCameraSetting on the nodes two levels below, skipping nodes that have none.
 */
#include "camera/virtual/framing/near_mode_settings.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

void NearModeSetting::Describe(TypeBuilder<NearModeSetting>& t)
{
    t.Name("Draxen.Game.NearModeSetting").Base<Component>();
    t.Saved("cameraLerpCurve", &NearModeSetting::cameraLerpCurve);
}

void NearModeDisplayCameraSetting::Describe(TypeBuilder<NearModeDisplayCameraSetting>& t)
{
    t.Name("Draxen.Game.NearModeDisplayCameraSetting").Base<Component>();
    t.Saved("fov", &NearModeDisplayCameraSetting::fov);
    t.Saved("dis", &NearModeDisplayCameraSetting::dis);
    t.Saved("lookAtOffset", &NearModeDisplayCameraSetting::lookAtOffset);
    t.Saved("rotation", &NearModeDisplayCameraSetting::rotation);
    t.Saved("posDelta", &NearModeDisplayCameraSetting::posDelta);
}

static const Registered<NearModeSetting, NearModeDisplayCameraSetting> registered;

}

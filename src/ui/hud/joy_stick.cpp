/*
 * Registers the two joystick behaviours by name through one static object, each with `DZBehaviour`
 * as its base.
 */
#include "ui/hud/joy_stick.h"

#include "host/object/describe.h"

namespace Draxen::GUIs
{

void JoyStick::Describe(TypeBuilder<JoyStick>& t)
{
    t.Name("Draxen.GUIs.JoyStick").Base<DZBehaviour>();
}

void GuideJoystick::Describe(TypeBuilder<GuideJoystick>& t)
{
    t.Name("Draxen.GUIs.GuideJoystick").Base<DZBehaviour>();
}

static const Registered<JoyStick, GuideJoystick> registered;

}

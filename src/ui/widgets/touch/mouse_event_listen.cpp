/*
 * Polls button 0 in each late update and calls the instance's callback on release, without asking
 * what lies under the pointer.
 */
#include "ui/widgets/touch/mouse_event_listen.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"

namespace Draxen
{

void MouseEventListen::LateUpdate()
{
    if (DeviceInput::mouseUp(0)) actionClick();
}

void MouseEventListen::Describe(TypeBuilder<MouseEventListen>& t)
{
    t.Name("Host.UI.MouseEventListen").Base<Component>();
    t.Field("actionClick", &MouseEventListen::actionClick);
}

static const Registered<MouseEventListen> registered;

}

/*
 * Hands the event of a press, a drag or a release to ControlAction::RunAll, together with the
 * saved list for that phase. One shared Run serves the three handlers.
 */
#include "host/ui/controls/pointer_actions.h"

#include "host/object/describe.h"

namespace host
{

void PointerActions::Run(const std::vector<ControlAction>& actions, PointerEvent& event)
{
    ControlAction::RunAll(actions, Value::Of(&event));
}

void PointerActions::Describe(TypeBuilder<PointerActions>& t)
{
    t.Name("Host.UI.PointerActions").Base<UiComponent>();
    t.Saved<Access::None>("press", &PointerActions::press);
    t.Saved<Access::None>("drag", &PointerActions::drag);
    t.Saved<Access::None>("release", &PointerActions::release);
}

static const Registered<PointerActions> registered;

}

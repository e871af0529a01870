#include "host/ui/controls/pointer_actions.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"

namespace host
{

void PointerActions::Run(const std::vector<ControlAction>& actions, PointerEvent& event)
{
    for (size_t i = 0; i < actions.size(); ++i) {
        const ControlAction action = actions[i];
        if (action.object && !action.object->CallByName(action.method, Value::Of(&event)))
            Log::Write(LogType::Warning, "\"" + action.object->name + "\" has no method " + action.method + " for a pointer");
    }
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

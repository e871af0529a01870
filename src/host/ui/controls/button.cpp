#include "host/ui/controls/button.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"

namespace host
{

void ControlAction::RunAll(const std::vector<ControlAction>& actions, const Value& argument)
{
    for (size_t i = 0; i < actions.size(); ++i) {  // a method may change them
        const ControlAction action = actions[i];
        if (action.object && !action.object->CallByName(action.method, argument))
            Log::Write(LogType::Warning, "\"" + action.object->name + "\" has no method " + action.method + " for a control");
    }
}

void Button::Press()
{
    if (!IsActive() || !IsInteractable()) return;
    ControlAction::RunAll(actions, {});
    onClick.Raise();
}

void Button::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left) Press();
}

void Button::OnSubmit(PointerEvent&)
{
    Press();
}

void ControlAction::Describe(TypeBuilder<ControlAction>& t)
{
    t.Saved("object", &ControlAction::object);
    t.Saved("method", &ControlAction::method);
}

void Button::Describe(TypeBuilder<Button>& t)
{
    t.Name("Host.UI.Button").Base<Selectable>();
    t.Saved<Access::None>("actions", &Button::actions);
    t.Event("onClick", &Button::onClick);
}

static const Registered<ControlAction, Button> registered;

}

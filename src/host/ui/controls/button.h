#pragma once

#include "host/ui/controls/selectable.h"

namespace host
{

/// A method that its template binds to a control.
struct ControlAction {
    Ref<GameObject> object;  // whose components are searched for it
    std::string method;

    /// The methods may take the argument. A missing one is logged.
    static void RunAll(const std::vector<ControlAction>& actions, const Value& argument);
    static void Describe(TypeBuilder<ControlAction>& t);
};

class Button : public Selectable, public IPointerClick, public ISubmit
{
public:
    std::vector<ControlAction> actions;  // run before the listeners
    Event<> onClick;

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;
    static void Describe(TypeBuilder<Button>& t);

private:
    void Press();
};

}

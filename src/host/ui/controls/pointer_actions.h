#pragma once

#include "host/ui/controls/button.h"
#include "host/ui/events/event_handlers.h"

namespace host
{

/// Calls the methods that its template binds to a press, a drag and a release. A method may take the pointer's event.
class PointerActions : public UiComponent, public IPointerDown, public IDrag, public IPointerUp
{
public:
    std::vector<ControlAction> press, drag, release;

    void OnPointerDown(PointerEvent& event) override { Run(press, event); }
    void OnDrag(PointerEvent& event) override { Run(drag, event); }
    void OnPointerUp(PointerEvent& event) override { Run(release, event); }
    static void Describe(TypeBuilder<PointerActions>& t);

private:
    static void Run(const std::vector<ControlAction>& actions, PointerEvent& event);
};

}

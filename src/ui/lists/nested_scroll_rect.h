#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"

namespace Draxen
{

/// Lets the scroll view on its object share drags with one around it: only the one whose axis a drag follows moves.
class NestedScrollRect : public Component, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    Ref<ScrollView> parentScrollRect;  // the nearest above, unless the template names one
    bool childIsUpAndDown = false;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<NestedScrollRect>& t);

protected:
    void Awake() override;

private:
    void Enable(bool child, bool parent);

    Ref<ScrollView> childScrollRect;
};

}

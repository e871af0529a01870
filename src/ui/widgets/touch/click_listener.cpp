/*
 * Registers a component type whose one callback is static, so every instance shares the same one.
 */
#include "ui/widgets/touch/click_listener.h"

#include "host/object/describe.h"

namespace Draxen
{

void ClickListener::Describe(TypeBuilder<ClickListener>& t)
{
    t.Name("ClickListener").Base<Component>();
    t.Field("onValueChange", &ClickListener::onValueChange);
}

static const Registered<ClickListener> registered;

}

#include "ui/widgets/ui_button.h"

#include "host/object/describe.h"

namespace Draxen
{

void UIButton::Describe(TypeBuilder<UIButton>& t)
{
    t.Name("Host.UI.UIButton").Base<Selectable>();
    t.Field("actionClick", &UIButton::actionClick);
}

static const Registered<UIButton> registered;

}

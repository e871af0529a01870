/*
 * Registers a text type that adds no fields to its base.
 */
#include "ui/widgets/ui_text.h"

#include "host/object/describe.h"

namespace Draxen
{

void UIText::Describe(TypeBuilder<UIText>& t)
{
    t.Name("Host.UI.UIText").Base<Text>();
}

static const Registered<UIText> registered;

}

#include "ui/framework/ui_hud_custom_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void UIHudCustomManager::Describe(TypeBuilder<UIHudCustomManager>& t)
{
    t.Name("Host.UI.UIHudCustomManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIHudCustomManager> registered;

}

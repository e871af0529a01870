#include "ui/framework/ui_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> UIManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIManager::Describe(TypeBuilder<UIManager>& t)
{
    t.Name("Draxen.Manager.UIManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIManager> registered;

}

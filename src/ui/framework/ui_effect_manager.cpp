#include "ui/framework/ui_effect_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> UIEffectManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIEffectManager::Describe(TypeBuilder<UIEffectManager>& t)
{
    t.Name("Draxen.Manager.UIEffectManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIEffectManager> registered;

}

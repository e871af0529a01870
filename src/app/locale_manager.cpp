#include "app/locale_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> LocaleManager::GetDeps()
{
    return {&typeOf<LuaManager>};
}

void LocaleManager::Describe(TypeBuilder<LocaleManager>& t)
{
    t.Name("Draxen.Manager.LocaleManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LocaleManager> registered;

}

#include "effects/manager/screen_effect_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen
{

std::vector<const Type*> ScreenEffectManager::GetDeps()
{
    return {&typeOf<Manager::CoroutineManager>};
}

void ScreenEffectManager::Describe(TypeBuilder<ScreenEffectManager>& t)
{
    t.Name("ScreenEffectManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenEffectManager> registered;

}

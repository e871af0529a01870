#include "effects/manager/effect_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void EffectManager::Describe(TypeBuilder<EffectManager>& t)
{
    t.Name("Draxen.Manager.EffectManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EffectManager> registered;

}

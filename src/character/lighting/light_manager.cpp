#include "character/lighting/light_manager.h"

#include "host/object/describe.h"

namespace Draxen::LightSystem
{

void LightManager::Describe(TypeBuilder<LightManager>& t)
{
    t.Name("Draxen.LightSystem.LightManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LightManager> registered;

}

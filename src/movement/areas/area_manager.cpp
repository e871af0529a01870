#include "movement/areas/area_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void AreaManager::Describe(TypeBuilder<AreaManager>& t)
{
    t.Name("Draxen.Manager.AreaManager").Base<DZ::Core::BaseManager>();
}

static const Registered<AreaManager> registered;

}

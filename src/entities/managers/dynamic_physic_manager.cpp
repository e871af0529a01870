/*
 * Leaves its tasks to empty bodies in the class and here only settles the three managers it
 * depends on and the name it is described under.
 */
#include "entities/managers/dynamic_physic_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> DynamicPhysicManager::GetDeps()
{
    return {&typeOf<GameManager>, &typeOf<Quality::QualityManager>, &typeOf<InstanceSortManager>};
}

void DynamicPhysicManager::Describe(TypeBuilder<DynamicPhysicManager>& t)
{
    t.Name("Draxen.Manager.DynamicPhysicManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DynamicPhysicManager> registered;

}

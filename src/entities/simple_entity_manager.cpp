/*
 * Describes SimpleEntityManager under its registered name as a BaseManager, adding no fields or
 * methods.
 */
#include "entities/simple_entity_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void SimpleEntityManager::Describe(TypeBuilder<SimpleEntityManager>& t)
{
    t.Name("Draxen.Manager.SimpleEntityManager").Base<DZ::Core::BaseManager>();
}

static const Registered<SimpleEntityManager> registered;

}

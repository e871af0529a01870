/*
 * Registers the entity component manager under its type name, with the common manager base as
 * parent.
 */
#include "entities/entity_component_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void EntityComponentManager::Describe(TypeBuilder<EntityComponentManager>& t)
{
    t.Name("Draxen.Manager.EntityComponentManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityComponentManager> registered;

}

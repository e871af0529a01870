/*
 * Registers the manager type under its full name, with the base manager as its parent.
 */
#include "character/render/character_component_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void CharacterComponentManager::Describe(TypeBuilder<CharacterComponentManager>& t)
{
    t.Name("Draxen.Manager.CharacterComponentManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CharacterComponentManager> registered;

}

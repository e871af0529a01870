/*
 * Makes this manager known to the type system by name and by its base type.
 */
#include "character/animation/playable_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void PlayableManager::Describe(TypeBuilder<PlayableManager>& t)
{
    t.Name("Draxen.Manager.PlayableManager").Base<DZ::Core::BaseManager>();
}

static const Registered<PlayableManager> registered;

}

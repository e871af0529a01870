/*
 * Describes a manager type by name and base class, and registers it during static initialisation.
 */
#include "audio/music/singer_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void SingerManager::Describe(TypeBuilder<SingerManager>& t)
{
    t.Name("Draxen.Manager.SingerManager").Base<DZ::Core::BaseManager>();
}

static const Registered<SingerManager> registered;

}

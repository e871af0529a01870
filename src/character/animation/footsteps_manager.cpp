#include "character/animation/footsteps_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void FootstepsManager::Describe(TypeBuilder<FootstepsManager>& t)
{
    t.Name("Draxen.Manager.FootstepsManager").Base<DZ::Core::BaseManager>();
}

static const Registered<FootstepsManager> registered;

}

#include "character/animation/lookat_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void LookatManager::Describe(TypeBuilder<LookatManager>& t)
{
    t.Name("Draxen.Manager.LookatManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LookatManager> registered;

}

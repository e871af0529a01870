#include "movement/freewalk/free_walk_manager.h"

#include "host/object/describe.h"

namespace Draxen::FreeWalk
{

void FreeWalkManager::Describe(TypeBuilder<FreeWalkManager>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkManager").Base<DZ::Core::BaseManager>();
}

static const Registered<FreeWalkManager> registered;

}

/*
 * Makes CoreManager known to the type system under its dotted name and base.
 */
#include "script/core_manager.h"

#include "host/object/describe.h"

namespace Draxen::Core
{

void CoreManager::Describe(TypeBuilder<CoreManager>& t)
{
    t.Name("Draxen.Core.CoreManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CoreManager> registered;

}

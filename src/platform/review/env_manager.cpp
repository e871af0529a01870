#include "platform/review/env_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void EnvManager::Describe(TypeBuilder<EnvManager>& t)
{
    t.Name("Draxen.Manager.EnvManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EnvManager> registered;

}

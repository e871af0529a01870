#include "tools/log/tolvane_log_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TolvaneLogManager::Describe(TypeBuilder<TolvaneLogManager>& t)
{
    t.Name("Draxen.Manager.TolvaneLogManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TolvaneLogManager> registered;

}

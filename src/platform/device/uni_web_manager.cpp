#include "platform/device/uni_web_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void UniWebManager::Describe(TypeBuilder<UniWebManager>& t)
{
    t.Name("Draxen.Manager.UniWebManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UniWebManager> registered;

}

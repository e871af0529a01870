#include "render/pipeline/mow_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void MowManager::Describe(TypeBuilder<MowManager>& t)
{
    t.Name("Draxen.Manager.MowManager").Base<DZ::Core::BaseManager>();
}

static const Registered<MowManager> registered;

}

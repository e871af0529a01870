#include "tools/console/quillon_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void QuillonManager::Describe(TypeBuilder<QuillonManager>& t)
{
    t.Name("Draxen.Manager.QuillonManager").Base<DZ::Core::BaseManager>();
}

static const Registered<QuillonManager> registered;

}

/*
 * Describes the manager whose kit answers are empty by name and base alone, and registers it.
 */
#include "net/pic_edit_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void PicEditManager::Describe(TypeBuilder<PicEditManager>& t)
{
    t.Name("Draxen.Manager.PicEditManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<PicEditManager> registered;

}

#include "ui/framework/screen_ori_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void ScreenOriManager::Describe(TypeBuilder<ScreenOriManager>& t)
{
    t.Name("Draxen.Manager.ScreenOriManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenOriManager> registered;

}

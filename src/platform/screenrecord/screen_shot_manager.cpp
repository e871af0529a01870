#include "platform/screenrecord/screen_shot_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void ScreenShotManager::Describe(TypeBuilder<ScreenShotManager>& t)
{
    t.Name("Draxen.Manager.ScreenShotManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenShotManager> registered;

}

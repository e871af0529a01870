#include "platform/device/vibrate_manager.h"

#include "host/object/describe.h"

namespace Draxen::Vibrate
{

void VibrateManager::Describe(TypeBuilder<VibrateManager>& t)
{
    t.Name("Draxen.Vibrate.VibrateManager").Base<DZ::Core::BaseManager>();
}

static const Registered<VibrateManager> registered;

}

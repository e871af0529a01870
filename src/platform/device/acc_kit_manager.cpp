#include "platform/device/acc_kit_manager.h"

#include "host/object/describe.h"

namespace Draxen::AccKit
{

void AccKitManager::Describe(TypeBuilder<AccKitManager>& t)
{
    t.Name("Draxen.AccKit.AccKitManager").Base<DZ::Core::BaseManager>();
}

static const Registered<AccKitManager> registered;

}

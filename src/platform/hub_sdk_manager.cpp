#include "platform/hub_sdk_manager.h"

#include "host/object/describe.h"

namespace Draxen
{

void HubSdkManager::Describe(TypeBuilder<HubSdkManager>& t)
{
    t.Name("HubSdkManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<HubSdkManager> registered;

}

#include "audio/voice/kallix_sdk_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void KallixSdkManager::Describe(TypeBuilder<KallixSdkManager>& t)
{
    t.Name("Draxen.Manager.KallixSdkManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<KallixSdkManager> registered;

}

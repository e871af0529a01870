#include "platform/live/tarn_live_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TarnLiveManager::Describe(TypeBuilder<TarnLiveManager>& t)
{
    t.Name("Draxen.Manager.TarnLiveManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TarnLiveManager> registered;

}

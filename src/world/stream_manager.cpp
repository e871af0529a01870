#include "world/stream_manager.h"

#include "host/object/describe.h"

namespace Draxen::JobStream
{

void StreamManager::Describe(TypeBuilder<StreamManager>& t)
{
    t.Name("Draxen.JobStream.StreamManager").Base<DZ::Core::BaseManager>();
}

static const Registered<StreamManager> registered;

}

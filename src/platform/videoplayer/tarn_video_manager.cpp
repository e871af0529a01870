#include "platform/videoplayer/tarn_video_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TarnVideoManager::Describe(TypeBuilder<TarnVideoManager>& t)
{
    t.Name("Draxen.Manager.TarnVideoManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TarnVideoManager> registered;

}

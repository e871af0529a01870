#include "audio/bgm_manager.h"

#include "host/object/describe.h"

namespace Draxen::Audio
{

void BgmManager::Describe(TypeBuilder<BgmManager>& t)
{
    t.Name("Draxen.Audio.BgmManager").Base<DZ::Core::BaseManager>();
}

static const Registered<BgmManager> registered;

}

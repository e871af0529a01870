#include "audio/music/musician_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void MusicianManager::Describe(TypeBuilder<MusicianManager>& t)
{
    t.Name("Draxen.Manager.MusicianManager").Base<DZ::Core::BaseManager>();
}

static const Registered<MusicianManager> registered;

}

#include "audio/voice/kr_voice_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void KrVoiceManager::Describe(TypeBuilder<KrVoiceManager>& t)
{
    t.Name("Draxen.Manager.KrVoiceManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<KrVoiceManager> registered;

}

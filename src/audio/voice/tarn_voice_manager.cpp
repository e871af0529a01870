#include "audio/voice/tarn_voice_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TarnVoiceManager::Describe(TypeBuilder<TarnVoiceManager>& t)
{
    t.Name("Draxen.Manager.TarnVoiceManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TarnVoiceManager> registered;

}

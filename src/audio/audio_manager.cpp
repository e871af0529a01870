#include "audio/audio_manager.h"

#include "host/object/describe.h"

namespace Draxen::Audio
{

void AudioManager::Describe(TypeBuilder<AudioManager>& t)
{
    t.Name("Draxen.Audio.AudioManager").Base<DZ::Core::BaseManager>();
}

static const Registered<AudioManager> registered;

}

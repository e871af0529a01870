/*
 * Maps each bus name to one helper that owns the bus's spectrum. A caller starts a bus, then asks
 * for its values as often as it likes; the helper reads new ones only after CommonUpdate has
 * marked it, so without that call the values stand still.
 */
#include "audio/spectrum/audio_visualize_manager.h"

#include "core/text.h"
#include "host/object/describe.h"

namespace Draxen::Audio
{

AudioVisualizeManager& AudioVisualizeManager::Inst()
{
    static const auto& manager = *new Held(Make<AudioVisualizeManager>());  // must not end after the sound system
    return *manager;
}

bool AudioVisualizeManager::StartGrabFmodSpectrumFrame(const std::string& busName, int)
{
    // The helper is attached to the bus before the name is checked. For a bus that has one
    // already, the throw destroys the new helper, which detaches itself.
    auto grabber = SpectrumGrabHelper::CreateGrabHelper(busName, WindowSize);
    if (!grabber) return false;
    if (!spectrumGrabHelpers.try_emplace(busName, std::move(grabber)).second)
        throw std::invalid_argument(Format("the spectrum of {0} is being taken already", busName));
    return true;
}

// The pointer leads into the helper's own frame, so it must not be kept beyond a stop of that bus.
const std::vector<float>* AudioVisualizeManager::UpdateAndGetSpectrum(std::string_view busName)
{
    const auto found = spectrumGrabHelpers.find(busName);
    return found == spectrumGrabHelpers.end() ? nullptr : &found->second->UpdateSpectrumFrame();
}

void AudioVisualizeManager::CommonUpdate()
{
    for (const auto& [busName, grabber] : spectrumGrabHelpers) grabber->CommonUpdate();
}

void AudioVisualizeManager::Describe(TypeBuilder<AudioVisualizeManager>& t)
{
    t.Name("Draxen.Audio.AudioVisualizeManager").Base<Shared>();
    t.Property("Inst", +[] { return Ref(&Inst()); }, nullptr);
    t.Method("StartGrabFmodSpectrumFrame", &AudioVisualizeManager::StartGrabFmodSpectrumFrame);
    t.Method("StopGrabbFmodSpectrumFrame", &AudioVisualizeManager::StopGrabbFmodSpectrumFrame);
    t.Method("UpdateAndGetSpectrum", [](AudioVisualizeManager& self, std::string_view busName) {
        const std::vector<float>* const spectrum = self.UpdateAndGetSpectrum(busName);
        return spectrum ? Value::Of(*spectrum) : Value();
    });
}

static const Registered<AudioVisualizeManager> registered;

}

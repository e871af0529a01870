#pragma once

#include "audio/spectrum/spectrum_grab_helper.h"
#include "host/object/name_map.h"
#include "host/object/object.h"

namespace Draxen::Audio
{

/// Keeps the spectra of buses, for whatever moves with the music.
class AudioVisualizeManager : public Shared
{
public:
    static constexpr int WindowSize = 1024;  // values of a spectrum, whatever the caller asks for

    static AudioVisualizeManager& Inst();

    bool StartGrabFmodSpectrumFrame(const std::string& busName, int windowSize);  // throws for a bus that has one
    void StopGrabbFmodSpectrumFrame(const std::string& busName) { spectrumGrabHelpers.erase(busName); }
    void StopAll() { spectrumGrabHelpers.clear(); }
    const std::vector<float>* UpdateAndGetSpectrum(std::string_view busName);  // null for a bus that has none

    void CommonUpdate();

    static void Describe(TypeBuilder<AudioVisualizeManager>& t);

private:
    NameMap<std::unique_ptr<SpectrumGrabHelper>> spectrumGrabHelpers;
};

}

#pragma once

#include "core/names.h"
#include "host/sound/sound_handles.h"

#include <memory>

namespace Draxen::Audio
{

/// The spectrum of a bus's first channel, asked of the sound system once a frame at most.
class SpectrumGrabHelper
{
public:
    /// Null, with the reason logged, for a bus that is neither locked nor playing.
    static std::unique_ptr<SpectrumGrabHelper> CreateGrabHelper(std::string_view busName, int windowSize);

    SpectrumGrabHelper(ChannelGroup group, Dsp dsp, int windowSize) : group(group), dsp(dsp), frame(windowSize) {}
    SpectrumGrabHelper(const SpectrumGrabHelper&) = delete;
    ~SpectrumGrabHelper();

    const std::vector<float>& UpdateSpectrumFrame();
    void CommonUpdate() { isDirty = true; }

private:
    const ChannelGroup group;
    const Dsp dsp;
    std::vector<float> frame;
    bool isDirty = true;
};

}

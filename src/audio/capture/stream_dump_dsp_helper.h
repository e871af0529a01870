#pragma once

#include "audio/capture/dsp_capture.h"

namespace Draxen::Audio
{

/// Captures the game's mixed sound, or one bus, for recordings of the screen.
class StreamDumpDspHelper : public DspCapture
{
public:
    static StreamDumpDspHelper& Inst();

    // The mixer's thread reads these.
    static inline std::atomic<bool> forceDoubleSampleRateOutput = false;  // each sample is captured twice
    std::atomic<float> dumpStreamVolRatio = 1;                            // of the capture only

    void SetBus(std::string_view path) { busPath = path; }  // from the next start on; empty for the master

private:
    StreamDumpDspHelper();
    static SoundResult Read(const float* in, float* out, int frames, int inChannels, int outChannels);
};

}

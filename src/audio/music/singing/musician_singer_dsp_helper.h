#pragma once

#include "audio/capture/dsp_capture.h"

namespace Draxen::Musician
{

/// Captures what the instruments play, for those who sing to it.
class MusicianSingerDspHelper : public Audio::DspCapture
{
public:
    static MusicianSingerDspHelper& Inst();

    std::atomic<float> pushStreamVolRatio = 1;  // of the capture only; the mixer's thread reads it

private:
    MusicianSingerDspHelper();
    static SoundResult Read(const float* in, float* out, int frames, int inChannels, int outChannels);
};

}

#pragma once

namespace Draxen::Audio
{

/// Work on blocks of interleaved 16-bit samples. Counts are frames, rates are hertz.
class AudioStreamUtils
{
public:
    /// Brings the source's first channel to the destination's rate and adds it to every channel there, in place.
    /// Returns the frames that were mixed, or -1 without one of the blocks.
    static int MixAudioStreamByteArr(const void* src, int srcFrames, int srcRate, int srcChannels, void* dest, int destFrames,
                                     int destRate, int destChannels, float srcRatio, float destRatio);
};

}

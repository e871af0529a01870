/*
 * Mixes one block of samples into another of a different rate by linear interpolation. Each
 * destination frame is mapped to a fractional place in the source, the two neighbouring samples
 * are blended, and the scaled result is added to what the destination holds.
 */
#include "audio/capture/audio_stream_utils.h"

#include "host/maths/mathx.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace Draxen::Audio
{

// The blocks are bytes, and need not be aligned.

static int16_t SampleAt(const void* block, int64_t index)
{
    int16_t sample;
    std::memcpy(&sample, static_cast<const char*>(block) + index * 2, sizeof sample);
    return sample;
}

static void SetSampleAt(void* block, int64_t index, double value)
{
    // Clamped before the narrowing, so a loud sum such as 40000 stays at 32767 instead of wrapping
    // to a negative value.
    const auto sample = static_cast<int16_t>(std::clamp(host::Mathx::ToInt(std::nearbyint(value)), INT16_MIN, INT16_MAX));
    std::memcpy(static_cast<char*>(block) + index * 2, &sample, sizeof sample);
}

int AudioStreamUtils::MixAudioStreamByteArr(const void* src, int srcFrames, int srcRate, int srcChannels, void* dest,
                                            int destFrames, int destRate, int destChannels, float srcRatio, float destRatio)
{
    if (!src || !dest) return -1;
    if (std::min({srcFrames, srcRate, srcChannels, destFrames, destRate}) <= 0) return 0;

    const float step = static_cast<float>(srcRate) / static_cast<float>(destRate);
    // Frames past the end repeat the last one, so a short source holds its final sample through
    // the rest of the destination.
    const auto source = [&](int64_t frame) { return SampleAt(src, std::min<int64_t>(frame, srcFrames - 1) * srcChannels); };
    for (int64_t frame = 0; frame < destFrames; ++frame) {
        // From 24000 to 48000 hertz the step is 0.5, so frame 3 lies at 1.5 and takes half of
        // source frame 1 and half of frame 2.
        const double position = step * static_cast<double>(frame), beyond = position - std::floor(position);
        const auto before = static_cast<int64_t>(position);
        const double added = ((1 - beyond) * source(before) + beyond * source(before + 1)) * srcRatio;
        for (int64_t i = frame * destChannels; i < (frame + 1) * destChannels; ++i)
            SetSampleAt(dest, i, added + static_cast<float>(SampleAt(dest, i)) * destRatio);
    }
    return destFrames;
}

}

/*
 * Adds 16-bit sounds to a float stereo mix, with resampling, looping and a gain that may slide
 * over the block. AddTo cuts the block into runs that end where the sound ends, and gives each to
 * a plain loop or to an interpolating one.
 */
#include "host/sound/voice_mixer.h"

#include "host/sound/sound_data.h"

#include <algorithm>
#include <cmath>

namespace host
{

namespace
{

constexpr float Scale = 1 / 32768.0f;

/// Same rate, steady gain: plain rows that the compiler turns into vector code.
template <int Channels>
void AddRow(float* __restrict out, int frames, const int16_t* __restrict samples, StereoGain gain)
{
    const float left = gain.left * Scale, right = gain.right * Scale;
    for (int i = 0; i < frames; ++i) {
        out[i * 2] += static_cast<float>(samples[i * Channels]) * left;
        // With one channel the index is the same as on the left, so mono goes to both sides.
        out[i * 2 + 1] += static_cast<float>(samples[i * Channels + Channels - 1]) * right;
    }
}

/// Any rate, with positions as whole and 32-bit fraction.
template <int Channels>
void AddStretched(float* __restrict out, int frames, const int16_t* __restrict samples, double start, double step,
                  StereoGain gain, StereoGain change)
{
    constexpr double One = 4294967296.0;
    constexpr float Fraction = 1 / 16777216.0f;
    // The upper 32 bits count whole frames: a step of 1.5 becomes 0x180000000. Adding integers
    // keeps the loop free of rounding that would grow with each frame.
    const auto advance = static_cast<uint64_t>(step * One);
    auto position = static_cast<uint64_t>(start * One);
    gain = gain * Scale;
    change = change * Scale;
    for (int i = 0; i < frames; ++i, position += advance) {
        const int16_t* sample = samples + (position >> 32) * Channels;
        // The upper 24 bits of the fraction fit a float exactly, so `part` stays below 1.
        const float part = static_cast<float>(static_cast<int32_t>(position >> 8 & 0xFFFFFF)) * Fraction;
        const float moved = static_cast<float>(i);
        // Blends a frame with the one after it: 100 and 200 at a part of 0.25 give 125.
        const auto between = [&](int c) { return sample[c] + (sample[c + Channels] - sample[c]) * part; };
        out[i * 2] += between(0) * (gain.left + change.left * moved);
        out[i * 2 + 1] += between(Channels - 1) * (gain.right + change.right * moved);
    }
}

}

void VoiceBlock::AddTo(float* out, int frames, const SoundData& sound) const
{
    constexpr double LargestStep = 1e6;  // pitches come from scripts and banks
    // Written as a negation so that NaN fails too. A step of 0 would never reach the end of the
    // sound.
    if (!(step > 0 && step < LargestStep && position >= 0 && std::isfinite(position))) return;
    const auto length = static_cast<double>(sound.frames);
    const StereoGain change{(to.left - from.left) / frames, (to.right - from.right) / frames};
    double at = position;
    for (int done = 0; done < frames;) {
        if (at >= length) {
            if (!loops) return;
            // A large step can pass the end by several lengths, which one subtraction wouldn't
            // undo.
            at = std::fmod(at, length);
        }
        // Counts the mixed frames until the position reaches the end: from 8.5 in a sound of 10 by
        // steps of 0.5 there are 3, at 8.5, 9 and 9.5.
        const int run = static_cast<int>(std::min<double>(frames - done, std::ceil((length - at) / step)));
        const auto whole = static_cast<int64_t>(at);
        const int16_t* samples = sound.From(whole, static_cast<int64_t>(std::ceil(run * step)) + 1);
        // The slide is measured from the block's begin, so it goes on smoothly after a loop.
        const StereoGain gain{from.left + change.left * done, from.right + change.right * done};
        if (step == 1 && static_cast<double>(whole) == at && from == to)
            (sound.channels == 1 ? AddRow<1> : AddRow<2>)(out + done * 2, run, samples, gain);
        else
            (sound.channels == 1 ? AddStretched<1> : AddStretched<2>)(out + done * 2, run, samples,
                                                                      at - static_cast<double>(whole), step, gain, change);
        done += run;
        at += step * run;
    }
}

}

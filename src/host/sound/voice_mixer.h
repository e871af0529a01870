#pragma once

namespace host
{

class SoundData;

/// Gains of the left and the right side.
struct StereoGain {
    float left = 1, right = 1;

    StereoGain operator*(float by) const { return {left * by, right * by}; }
    friend bool operator==(const StereoGain&, const StereoGain&) = default;
};
constexpr StereoGain Silence{0, 0};

/// One voice's share of a block.
struct VoiceBlock {
    double position = 0;  // in frames of the sound
    double step = 1;      // frames of the sound for each one of the mix
    bool loops = false;
    StereoGain from, to;  // at the block's begin and end

    void AddTo(float* out, int frames, const SoundData& sound) const;  // interleaved stereo
};

}

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace host
{

/// Sound that arrives while it plays, such as that of a film. It goes past the game's buses, straight to the output.
class SoundStream
{
public:
    static constexpr int Rate = 48000, Channels = 2;

    SoundStream();
    ~SoundStream();
    SoundStream(const SoundStream&) = delete;

    static bool HasOutput();                     // nothing plays without a running sound system
    void Set(float volume, float speed);         // a speed of 0 is a pause
    void Add(std::span<const int16_t> samples);  // interleaved
    void Clear();
    double waiting() const;  // seconds of it that are still to come

    static void AddAll(float* out, int frames, int rate);  // for the mixer, which holds the lock

private:
    void AddTo(float* out, int frames, int rate);
    double Left() const;

    std::vector<int16_t> samples;
    double position = 0;  // in frames
    float volume = 1, speed = 0;
    std::optional<float> heard;  // the gain that the last block ended with; none before the first
};

}

#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace host
{

/// Samples of one sound, decoded and shared by all that play it.
class SoundData
{
public:
    ~SoundData();
    SoundData(const SoundData&) = delete;

    static std::shared_ptr<const SoundData> Decode(std::string_view file);  // none for what is no sound
    static const std::shared_ptr<const SoundData>& Sine();                  // one period; its rate is that of 1 Hz

    double Milliseconds() const { return 1000.0 * frames / rate; }

    static inline std::atomic<int64_t> bytes = 0, peakBytes = 0;  // of all samples

    double rate = 0;
    int channels = 0;  // 1 or 2
    int64_t frames = 0;
    std::vector<int16_t> samples;  // one frame more: the first again, to interpolate with

private:
    SoundData(double rate, int channels, std::vector<int16_t> samples);
};

}

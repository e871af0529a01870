#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

/// Samples of one sound, decoded and shared by all that play it. Long ones are decoded piece by piece, as they play.
class SoundData
{
public:
    ~SoundData();
    SoundData(const SoundData&) = delete;

    static std::shared_ptr<const SoundData> Decode(std::string_view content);  // the whole; none for what is no sound
    static std::shared_ptr<const SoundData> Open(std::string content);         // of any length, for one player at a time
    static const std::shared_ptr<const SoundData>& Sine();                     // one period; its rate is that of 1 Hz

    double Milliseconds() const { return 1000.0 * frames / rate; }
    const int16_t* From(int64_t frame, int64_t count) const;  // so many frames and one more, to interpolate with

    static inline std::atomic<int64_t> bytes = 0, peakBytes = 0;  // of all samples

    double rate = 0;
    int channels = 0;                      // 1 or 2
    mutable int64_t frames = 0;            // of a long sound, as its file says until its end has played
    mutable std::vector<int16_t> samples;  // one frame more: the first again. Of a long sound, those that play now.

private:
    class File;

    SoundData(double rate, int channels, std::vector<int16_t> samples);
    explicit SoundData(std::unique_ptr<File> longFile);
    static std::shared_ptr<const SoundData> Whole(File& file);
    void Reach(int64_t frame, size_t count) const;

    const std::unique_ptr<File> file;  // of a long sound
    mutable int64_t start = 0;         // the frame that `samples` begin with
    mutable std::vector<int16_t> opening;
};

}

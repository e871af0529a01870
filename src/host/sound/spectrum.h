#pragma once

#include <memory>
#include <span>
#include <vector>

namespace host
{

/// Keeps the latest samples of a stream and transforms them when asked.
class SpectrumAnalyzer
{
public:
    static constexpr int Channels = 2;
    static constexpr int LongestWindow = 32768;

    SpectrumAnalyzer();
    ~SpectrumAnalyzer();

    void SetWindow(int size, bool hanning);  // starts with silence
    int windowSize() const { return size; }
    bool hanning() const { return hanning_; }
    bool HasSound() const { return heard; }

    void Add(const float* interleaved, int frames);
    std::span<const float> Transform(int channel);  // half the window; a full-scale sine gives 1

private:
    struct Plan;

    int size = 0;
    bool hanning_ = true, heard = false;
    std::unique_ptr<Plan> plan;
    std::vector<float> weights, latest[Channels], values[Channels];
    std::vector<float> ordered;
    int next = 0;  // the oldest sample's place
};

}

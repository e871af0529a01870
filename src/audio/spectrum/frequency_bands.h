#pragma once

#include <span>
#include <vector>

namespace Draxen::Audio
{

/// A spectrum folded into bands. Each has its level, and a buffer that rises with the level and falls ever faster after it.
struct FrequencyBands {
    static constexpr int SPECTRUM_LEN = 512;

    static FrequencyBands Eight();
    static FrequencyBands SixtyFour();

    struct Band {
        int binCount;
        float level = 0, buffer = 0;
        float decrease = 0;  // what the buffer loses next
        float highest = 1;   // level so far
    };

    /// A buffer first falls by `firstDecrease` of the highest level, then by `decreaseSpeed` times as much in each call.
    void Update(std::span<const float, SPECTRUM_LEN> spectrum, float firstDecrease, float decreaseSpeed);

    float gain;
    std::vector<Band> bands;
    std::vector<float> audioBand, audioBandBuffer;  // levels and buffers as parts of the highest level
};

}

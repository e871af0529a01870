/*
 * Splits 512 bins into bands of growing width and keeps a normalised level and a slowly falling
 * buffer for each. Eight or SixtyFour sets the layout, and Update carries the state from call to
 * call.
 */
#include "audio/spectrum/frequency_bands.h"

#include <algorithm>

namespace Draxen::Audio
{

namespace
{

struct Run {
    int bands, binsEach;
};

FrequencyBands Of(float gain, std::initializer_list<Run> runs)
{
    FrequencyBands all{gain};
    for (const Run& run : runs) all.bands.insert(all.bands.end(), run.bands, {run.binsEach});
    all.audioBand = all.audioBandBuffer = std::vector<float>(all.bands.size());
    return all;
}

}

FrequencyBands FrequencyBands::Eight()
{
    // The bins of a layout must not exceed SPECTRUM_LEN, or Update reads past the span: 2 + 4 + 8
    // + 16 + 32 + 64 + 128 + 258 = 512.
    return Of(10, {{1, 2}, {1, 4}, {1, 8}, {1, 16}, {1, 32}, {1, 64}, {1, 128}, {1, 258}});
}

FrequencyBands FrequencyBands::SixtyFour()
{
    return Of(80, {{16, 1}, {16, 2}, {8, 4}, {8, 6}, {8, 16}, {8, 32}});
}

void FrequencyBands::Update(std::span<const float, SPECTRUM_LEN> spectrum, float firstDecrease, float decreaseSpeed)
{
    int bin = 0;
    for (size_t i = 0; i < bands.size(); ++i) {
        Band& band = bands[i];
        float sum = 0;
        for (const int end = bin + band.binCount; bin < end; ++bin) sum += spectrum[bin] * static_cast<float>(bin + 1);
        band.level = sum / static_cast<float>(bin) * gain;  // by all bins so far, not by its own

        if (band.level >= band.buffer) {
            band.buffer = band.level;
            // With a highest of 1 and the values 0.005 and 1.2, a buffer at 1 falls to 0.995, then
            // 0.989.
            band.decrease = firstDecrease * band.highest;
        } else {
            band.buffer = std::max(band.buffer - band.decrease, band.level);
            band.decrease *= decreaseSpeed;
        }
        band.highest = std::max(band.highest, band.level);
        audioBand[i] = band.highest > 0 ? band.level / band.highest : 0;
        audioBandBuffer[i] = band.highest > 0 ? band.buffer / band.highest : 0;
    }
}

}

/*
 * Keeps the last window of each channel in a ring and turns a channel into magnitudes by a real
 * FFT on request. Add merely stores, so the work falls to Transform, whose result lies in a buffer
 * that the next call for the same channel or a new window overwrites.
 */
#include "host/sound/spectrum.h"

#include <kissfft/kiss_fftr.h>
#include <algorithm>
#include <cmath>
#include <numbers>

namespace host
{

struct SpectrumAnalyzer::Plan {
    explicit Plan(int size) : state(kiss_fftr_alloc(size, 0, nullptr, nullptr)), bins(size / 2 + 1) {}
    ~Plan() { kiss_fftr_free(state); }

    kiss_fftr_cfg state;
    std::vector<kiss_fft_cpx> bins;
};

SpectrumAnalyzer::SpectrumAnalyzer()
{
    SetWindow(2048, true);
}
SpectrumAnalyzer::~SpectrumAnalyzer() = default;

void SpectrumAnalyzer::SetWindow(int newSize, bool hanning)
{
    size = newSize;
    hanning_ = hanning;
    heard = false;
    next = 0;
    plan = std::make_unique<Plan>(size);
    ordered.resize(size);
    for (int c = 0; c < Channels; ++c) {
        latest[c].assign(size, 0);
        values[c].assign(size / 2, 0);
    }

    weights.resize(size);
    double sum = 0;
    for (int i = 0; i < size; ++i) {
        weights[i] = hanning ? static_cast<float>(0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / size)) : 1.0f;
        sum += weights[i];
    }
    // A sine of amplitude 1 puts half the sum of the weights into its bin, hence 2 / sum: 1/1024
    // for a plain window of 2048, 1/512 for a Hann window, whose weights add up to 1024.
    for (float& weight : weights) weight *= static_cast<float>(2 / sum);
}

void SpectrumAnalyzer::Add(const float* interleaved, int frames)
{
    heard = true;
    for (int i = 0; i < frames; ++i) {
        for (int c = 0; c < Channels; ++c) latest[c][next] = interleaved[i * Channels + c];
        if (++next == size) next = 0;
    }
}

std::span<const float> SpectrumAnalyzer::Transform(int channel)
{
    const std::vector<float>& samples = latest[channel];
    // `next` is the oldest sample, so a ring of 4 with next = 1 is read as 1, 2, 3, 0.
    std::rotate_copy(samples.begin(), samples.begin() + next, samples.end(), ordered.begin());
    for (int i = 0; i < size; ++i) ordered[i] *= weights[i];
    kiss_fftr(plan->state, ordered.data(), plan->bins.data());
    // The last bin, at half the sample rate, is left out.
    for (int i = 0; i < size / 2; ++i) values[channel][i] = std::hypot(plan->bins[i].r, plan->bins[i].i);
    return values[channel];
}

}

/*
 * Times one frame of mixing 64 tones through the sound system, and next to it a bare loop that
 * mixes the same number of voices by hand. The first loads a bank from a string in memory, starts
 * one instance for each event in it and then alternates between advancing the clock and updating
 * the system. The second keeps a position for each voice and adds interpolated samples into a
 * stereo buffer. A Ratio names the two.
 */
#include "host/scene/time.h"
#include "host/sound/sound_sink.h"
#include "host/sound/sound_system.h"
#include "ratio.h"

#include <benchmark/benchmark.h>
#include <cmath>

using namespace host;

namespace
{

constexpr int Voices = 64, Rate = 48000;
constexpr double Frame = 0.02;

struct NoSink : SoundSink {
    // The pointer goes to DoNotOptimize, so the compiler must treat it as used; nothing is kept or
    // played.
    void Write(const float* samples, int frames) override { benchmark::DoNotOptimize(samples); }
};

/// 64 tones of different height on two buses, for one frame of the game.
void MixVoices(benchmark::State& state)
{
    // Paired with UseMachine at the end, so the frame clock doesn't stay behind for the next
    // benchmark.
    TimeSource::UseFrames(Clock::UnixEpoch);
    SoundSystem* sound;
    SoundSystem::Create(sound);
    sound->Initialize(0, 0, 0);
    sound->SetSink(std::make_unique<NoSink>());
    // The range 0 to 63 has to cover every i below Voices, because the loop below looks each event
    // up by its number.
    constexpr std::string_view text =
        R"({"name": "tones", "events": [{"series": "event:/Tone_{0}", "from": 0, "to": 63, "tone": 110, "bus": "bus:/Music",
            "flags": 0, "length": 1000, "gain": 0.01}]})";
    Bank bank;
    sound->LoadBankMemory(std::as_bytes(std::span(text)), false, bank);
    for (int i = 0; i < Voices; ++i) {
        Guid id;
        EventDescription event;
        EventInstance tone;
        sound->LookupId("event:/Tone_" + std::to_string(i), id);
        sound->GetEventById(id, event);
        event.CreateInstance(tone);
        tone.Start();
    }
    for (auto _ : state) {
        // Time moves before Update, so each update finds 0.02 more on the clock than the last.
        TimeSource::Advance(Frame);
        sound->Update();
    }
    sound->Release();
    TimeSource::UseMachine();
}

/// The plain loop: each voice a table of samples read at its own speed between two neighbours, added up.
void MixVoicesPlainly(benchmark::State& state)
{
    // One entry more than the 2048 of a period: at whole = 2047 the neighbour whole + 1 is still
    // inside.
    std::vector<int16_t> table(2049);
    for (size_t i = 0; i < table.size(); ++i)
        table[i] = static_cast<int16_t>(32767 * std::sin(6.2831853 * static_cast<double>(i) / 2048));
    std::vector<double> positions(Voices);
    // 48000 * 0.02 is 960 frames, times two channels makes 1920 floats.
    std::vector<float> out(static_cast<size_t>(Rate * Frame) * 2);
    for (auto _ : state) {
        std::fill(out.begin(), out.end(), 0.0f);
        for (int voice = 0; voice < Voices; ++voice) {
            // Twelve voices make an octave: voice 0 reads 110 * 2048 / 48000 = 4.69 entries per
            // sample, voice 12 twice that.
            const double step = 110 * std::exp2(voice / 12.0) * 2048 / Rate;
            for (size_t i = 0; i < out.size(); i += 2) {
                // A reference, so each voice goes on in the next iteration where it stopped in
                // this one.
                double& position = positions[voice];
                const auto whole = static_cast<size_t>(position);
                const auto part = static_cast<float>(position - static_cast<double>(whole));
                // Dividing by 32768 brings the samples to between -1 and 1. With a gain of 0.01,
                // 64 voices add up to 0.64 at most.
                const float sample = (table[whole] + (table[whole + 1] - table[whole]) * part) / 32768 * 0.01f;
                out[i] += sample;
                out[i + 1] += sample;
                position += step;
                while (position >= 2048) position -= 2048;
            }
        }
        benchmark::DoNotOptimize(out.data());
    }
}

}

BENCHMARK(MixVoices)->Unit(benchmark::kMicrosecond);
BENCHMARK(MixVoicesPlainly)->Unit(benchmark::kMicrosecond);

static const Ratio mixingRatio("MixVoices", "MixVoicesPlainly");

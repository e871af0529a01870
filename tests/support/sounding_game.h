#pragma once

#include "audio/runtime_manager.h"
#include "core/text.h"
#include "host/net/scripted_transport.h"
#include "host/scene/time.h"
#include "host/sound/sound_sink.h"
#include "support/sample_game.h"

#include <complex>
#include <numbers>

/// One side of a mix, to be asked for tones. Times are seconds from its start.
struct Heard {
    /// The amplitude of that tone around a moment.
    float Level(double hertz, double at, double window = 0.1) const
    {
        const auto count = static_cast<int64_t>(window * rate), first = static_cast<int64_t>(at * rate) - count / 2;
        std::complex<double> sum;
        for (int64_t i = std::max<int64_t>(-first, 0); i < count && first + i < std::ssize(samples); ++i) {
            const double hann = 1 - std::cos(2 * std::numbers::pi * double(i) / double(count));
            sum += std::polar(hann, 2 * std::numbers::pi * hertz * double(i) / rate) * double(samples[first + i]);
        }
        return static_cast<float>(2 * std::abs(sum) / double(count));
    }
    float LevelNow(double hertz) const { return Level(hertz, length() - 0.05); }
    float Loudest(double hertz) const
    {
        float loudest = 0;
        for (double at = 0; at < length(); at += 0.05) loudest = std::max(loudest, Level(hertz, at));
        return loudest;
    }
    /// When the first sound from that time on begins; -1 when there is none.
    double Onset(double from) const
    {
        for (auto i = static_cast<size_t>(from * rate); i < samples.size(); ++i) {
            if (std::fabs(samples[i]) > 0.001f) return double(i) / rate;
        }
        return -1;
    }
    double length() const { return double(samples.size()) / rate; }

    int rate = 48000;
    std::vector<float> samples;
};

/// The sample game with its mix in memory, and a network that answers as it is told.
class SoundingGame : public SampleGame
{
protected:
    using RuntimeManager = Draxen::Audio::RuntimeManager;

    void SetUp() override
    {
        SampleGame::SetUp();
        host::HttpTransport::Use(network);
        Run("dz.me:standAt(dz.me.position)");  // his steps would be heard
        Play(1);
        Listen();
    }
    void TearDown() override { RuntimeManager::StudioSystem()->SetSink(nullptr); }

    /// `heard` begins again.
    void Listen()
    {
        RuntimeManager::StudioSystem()->SetSink(std::make_unique<Ear>(heard));
        heard.samples.clear();
    }
    /// For answers that come from other threads. False after some twenty seconds of real time.
    static bool Await(auto isDone)
    {
        for (int frame = 0; frame < 10'000 && !isDone(); ++frame) {
            Play(FRAME);
            host::Clock::Sleep(1);
        }
        return isDone();
    }
    static int InstancesOf(std::string_view event)
    {
        int count = 0;
        for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) count += PathOf(instance).starts_with(event);
        return count;
    }
    static std::string PathOf(host::EventInstance instance)
    {
        host::EventDescription description;
        std::string_view path;
        instance.GetDescription(description);
        description.GetPath(path);
        return std::string(path);
    }
    int Requests(std::string_view method, std::string_view url) const
    {
        return static_cast<int>(std::ranges::count_if(network->requests(), [&](const host::HttpRequest& request) {
            return request.method == method && request.url == url;
        }));
    }

    Heard heard;
    const std::shared_ptr<host::ScriptedTransport> network = std::make_shared<host::ScriptedTransport>();

private:
    struct Ear : host::SoundSink {
        explicit Ear(Heard& heard) : heard(heard) {}
        void Begin(int rate, int) override { heard.rate = rate; }
        void Write(const float* block, int frames) override
        {
            for (int i = 0; i < frames; ++i) heard.samples.push_back(block[i * 2]);
        }
        Heard& heard;
    };
};

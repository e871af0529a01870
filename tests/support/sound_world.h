/*
 * Runs the sound system on a clock that the test moves, and collects its output in a vector
 * instead of playing it. `Load` and `Make` prepare banks and events, `Run` moves time on and
 * updates the system, and `Peak` measures what was written to `mix`.
 */
#pragma once

#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/sound/sound_sink.h"
#include "host/sound/sound_system.h"
#include "support/run_folder.h"

#include <cmath>
#include <span>

/// A running sound system whose mix stays in memory.
class SoundWorld : public testing::Test
{
public:
    static constexpr int Rate = 48000;
    static constexpr char MasterBank[] = R"({"name": "MasterBank", "vcas": ["vca:/Main"],
        "buses": ["bus:/", "bus:/Music", "bus:/Sound", "bus:/PlayMusic"]})";

    SoundWorld()
    {
        host::TimeSource::UseFrames(host::Clock::UnixEpoch);
        EXPECT_EQ(host::SoundSystem::Create(sound), host::SoundResult::OK);
        auto memory = std::make_unique<Memory>();
        // Taken before the sink is moved away. The object stays at its address, so the pointer
        // holds as long as the system keeps this sink.
        mix = &memory->samples;
        sound->SetSink(std::move(memory));
        EXPECT_EQ(sound->Initialize(256, 0, 0), host::SoundResult::OK);
        Load(MasterBank);
    }
    ~SoundWorld() override
    {
        // A test may have released the system itself.
        if (sound->IsValid()) sound->Release();
        host::TimeSource::UseMachine();
    }

    host::Bank Load(std::string_view text)
    {
        host::Bank bank;
        EXPECT_EQ(sound->LoadBankMemory(std::as_bytes(std::span(text)), false, bank), host::SoundResult::OK);
        return bank;
    }
    // Goes from path to id, to description, to instance. A failed step marks the test as failed
    // but doesn't stop it, so the later steps fail as well.
    host::EventInstance Make(std::string_view path)
    {
        host::Guid id;
        host::EventDescription event;
        host::EventInstance instance;
        EXPECT_EQ(sound->LookupId(path, id), host::SoundResult::OK);
        EXPECT_EQ(sound->GetEventById(id, event), host::SoundResult::OK);
        EXPECT_EQ(event.CreateInstance(instance), host::SoundResult::OK);
        return instance;
    }
    host::Bus Bus(std::string_view path)
    {
        host::Bus bus;
        EXPECT_EQ(sound->GetBus(path, bus), host::SoundResult::OK);
        return bus;
    }
    static host::PlaybackState State(host::EventInstance instance)
    {
        host::PlaybackState state;
        instance.GetPlaybackState(state);
        return state;
    }
    void Run(double seconds)
    {
        // Time moves first, so that the update sees the new moment.
        host::TimeSource::Advance(seconds);
        sound->Update();
    }
    /// The loudest sample of one side (0 left, 1 right) in a span of the mix.
    float Peak(double from, double to, int side = 0) const
    {
        float peak = 0;
        // The end is excluded: 0.5 to 1 covers frames 24000 to 47999. Left and right alternate, so
        // the right sample of frame 24000 is at 48001. `at` throws when the span goes beyond what
        // was mixed.
        for (auto i = static_cast<size_t>(std::lround(from * Rate)); i < static_cast<size_t>(std::lround(to * Rate)); ++i)
            peak = std::max(peak, std::fabs(mix->at(i * 2 + side)));
        return peak;
    }

    host::SoundSystem* sound = nullptr;
    std::vector<float>* mix = nullptr;

private:
    struct Memory : host::SoundSink {
        std::vector<float> samples;
        // A frame is two floats, so a block of 256 frames adds 512.
        void Write(const float* block, int frames) override { samples.insert(samples.end(), block, block + frames * 2); }
    };
};

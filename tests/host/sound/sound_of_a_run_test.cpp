/*
 * Renders a second of sound into a wave file, with time driven by frames and not by the machine's
 * clock. Two runs must give identical bytes, and the tone must begin and end where the frame count
 * puts it.
 */
#include "host/device/whole_file.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/sound/sound_data.h"
#include "host/sound/sound_system.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

/// One second of frames. A tone starts in the eleventh.
std::string Record(const std::string& path)
{
    // Time source and wave file are static settings: they are set before the system is created and
    // put back at the end.
    TimeSource::UseFrames(Clock::UnixEpoch);
    SoundOptions::wavFile = path;
    SoundSystem* sound;
    SoundSystem::Create(sound);
    EXPECT_EQ(sound->Initialize(0, 0, 0), SoundResult::OK);
    constexpr std::string_view text = R"({"name": "a", "events": [{"path": "event:/Tone", "tone": 1000, "length": 300}]})";
    Bank bank;
    Guid id;
    EventDescription event;
    EventInstance tone;
    sound->LoadBankMemory(std::as_bytes(std::span(text)), false, bank);
    sound->LookupId("event:/Tone", id);
    sound->GetEventById(id, event);
    event.CreateInstance(tone);
    for (int frame = 0; frame < 50; ++frame) {
        FrameLoop::Step(0.02f);
        sound->Update();
        // Started after the Update of frame 10, when eleven steps of 0.02 have passed, so the tone
        // is due at 0.22 seconds and, 300 milliseconds long, ends at 0.52.
        if (frame == 10) tone.Start();
    }
    // Released before the file is read back.
    sound->Release();
    SoundOptions::wavFile.clear();
    TimeSource::UseMachine();
    return ReadWholeFile(path).value();
}

}

TEST(SoundOfARun, HasEachSoundAtItsTimeAndRepeatsExactly)
{
    const RunFolder folder;
    const std::string first = Record(folder.path + "/first.wav");
    EXPECT_EQ(first, Record(folder.path + "/second.wav"));

    const auto run = SoundData::Decode(first);
    ASSERT_TRUE(run);
    EXPECT_EQ(run->frames, 48000);
    // Two interleaved channels, of which the first is looked at. A tone also passes through zero,
    // so the searches run inwards from both ends.
    const auto isHeard = [&](int64_t frame) { return run->samples[frame * 2] != 0; };
    int64_t begin = 0, end = run->frames;
    while (begin < run->frames && !isHeard(begin)) ++begin;
    while (end > begin && !isHeard(end - 1)) --end;
    EXPECT_NEAR(static_cast<double>(begin), 0.22 * 48000, 2);
    EXPECT_NEAR(static_cast<double>(end), 0.52 * 48000, 2);
}

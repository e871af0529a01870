/*
 * Checks that sound goes on by itself while the frame loop stands still. The first test lets SDL
 * write its output to a file and looks for gaps in it, the second names a driver that doesn't
 * exist and expects the position to advance with the clock. Both set the SDL environment before
 * Play, since the device is chosen when the sound system starts.
 */
#include "host/device/whole_file.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/sound/sound_system.h"
#include "support/own_process.h"
#include "support/run_folder.h"

#include <chrono>
#include <cstring>
#include <thread>

using namespace host;

namespace
{

class SpeakerTest : public testing::Test
{
protected:
    SpeakerTest() { SoundOptions::isHeard = true; }

    /// Starts a tone of a second and leaves the sound system alone.
    void Play()
    {
        SoundSystem::Create(sound);
        ASSERT_EQ(sound->Initialize(0, 0, 0), SoundResult::OK);
        constexpr std::string_view text = R"({"name": "a", "events": [{"path": "event:/Tone", "tone": 1000, "length": 1000}]})";
        Bank bank;
        Guid id;
        EventDescription event;
        sound->LoadBankMemory(std::as_bytes(std::span(text)), false, bank);
        sound->LookupId("event:/Tone", id);
        sound->GetEventById(id, event);
        event.CreateInstance(tone);
        tone.Start();
        sound->Update();
    }
    int Position()
    {
        int milliseconds = 0;
        tone.GetTimelinePosition(milliseconds);
        return milliseconds;
    }
    static void Stall() { std::this_thread::sleep_for(std::chrono::milliseconds(200)); }

    const RunFolder folder;
    SoundSystem* sound = nullptr;
    EventInstance tone;
};

}

TEST_ALONE(SpeakerTest, HearsEverythingWithoutGapsWhileTheFrameStalls)
{
    const std::string file = folder.path + "/heard.raw";
    setenv("SDL_AUDIODRIVER", "disk", true);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), true);
    Play();
    Stall();
    // No Update ran during the stall, so a position above 50 shows that mixing doesn't wait for
    // the frame. The range is wide because sleeps are inexact.
    const int position = Position();
    EXPECT_GT(position, 50);
    EXPECT_LT(position, 400);

    Application::SetPaused(true);
    // The pause is given a step to reach the sound system before the position is taken.
    FrameLoop::Step(0.02f);
    const int atPause = Position();
    Stall();
    EXPECT_EQ(Position(), atPause);
    Application::SetPaused(false);
    FrameLoop::Step(0.02f);
    Stall();
    sound->Release();

    const std::string bytes = ReadWholeFile(file).value();
    std::vector<float> samples(bytes.size() / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    // 1000 Hz at 48000 frames a second is 48 frames, times two channels.
    constexpr size_t Period = 48 * 2;  // of the tone
    size_t silence = 0, gaps = 0, heard = 0;
    for (const float sample : samples) {
        silence = sample == 0 ? silence + 1 : 0;
        // Equality counts a long silence once, however long it grows. The tone's own zero
        // crossings are far shorter than a period.
        gaps += silence == Period;
        heard += sample != 0;
    }
    EXPECT_GE(heard, 200 * Period);
    EXPECT_LE(gaps, 3u);  // before the tone, while paused, and after the end
}

TEST_ALONE(SpeakerTest, TheClockMixesWhereThereIsNoDevice)
{
    setenv("SDL_AUDIODRIVER", "none of these", true);
    Play();
    Stall();
    sound->Update();
    // The sleep takes at least 200 milliseconds, which leaves 10 for rounding.
    EXPECT_GE(Position(), 190);
    sound->Release();
}

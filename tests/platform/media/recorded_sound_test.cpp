/*
 * Records a steady tone with each of two recorders and compares the level in the finished file,
 * window by window, with the level heard in the game just before the recording stopped. The
 * fixture's constructor sets the processor count before a test body runs, and the two
 * instantiations expect rates of 24000 and 48000 from it. The last test restarts the game while
 * the voice kit mixes on a thread of its own.
 */
#include "audio/music/singing/singer_manager.h"
#include "host/device/system_info.h"
#include "host/kits/realtime_voice_peer.h"
#include "host/kits/recorder_peer.h"
#include "host/scene/frame_loop.h"
#include "platform/screenrecord/screen_recording_manager.h"
#include "platform/screenrecord/screen_shot_manager.h"
#include "support/sounding_game.h"

#include <fstream>

using namespace Draxen;

namespace
{

/// The number of processors decides the rate at which the game mixes.
template <int Processors>
struct RecordedSound : SoundingGame {
    static constexpr bool sharesStart = false;
    static constexpr double Tone = 220;

    RecordedSound() { SystemInfo::current().processorCount = Processors; }

    void ExpectTheTone(const std::vector<float>& frameTimes, auto start, auto stop)
    {
        auto recorder = RecorderPeer::Define();
        recorder->soundFile = folder.path + "/recorded.wav";
        start();
        // The frame times repeat in a cycle: a list of three goes round twenty times in sixty
        // steps, so 0.011, FRAME and 0.0557 last 1.334 seconds plus twenty FRAMEs.
        for (size_t i = 0; i < 60; ++i) FrameLoop::Step(frameTimes[i % frameTimes.size()]);
        const float level = heard.LevelNow(Tone);
        stop();

        // Rate and channel count must be read before the peer that holds them is replaced below.
        Heard recorded{recorder->sampleRate};
        const int channels = recorder->channels;
        recorder = RecorderPeer::Define();  // the end of the old one completes the file
        std::ifstream file(folder.path + "/recorded.wav", std::ios::binary);
        // The samples of a plain PCM WAV file begin after a header of 44 bytes.
        file.seekg(44);
        // Samples are interleaved, so this keeps the first channel: with two channels it reads 2
        // bytes and skips 2, with one it skips none.
        for (int16_t sample; file.read(reinterpret_cast<char*>(&sample), 2);) {
            recorded.samples.push_back(sample / 32767.0f);
            file.ignore(2 * (channels - 1));
        }
        // Without this, a silent game and a silent file would agree: level and tolerance would
        // both be 0.
        ASSERT_GT(level, 0.005);
        ASSERT_GT(recorded.length(), 1.7);
        // A gap or a lost block breaks the tone's phase, which lowers its level in the windows around it.
        for (double at = 0.1; at < 1.6; at += 0.05) EXPECT_NEAR(recorded.Level(Tone, at), level, level / 20) << at;
    }

    void ExpectBothRecorders(int rate)
    {
        ASSERT_EQ(heard.rate, rate);
        SoundSystem& sound = *RuntimeManager::StudioSystem();
        // The tone of 220 in this bank must equal Tone, the pitch at which the levels are
        // measured.
        const std::string_view bank = R"({"name": "Tone", "events": [
            {"path": "event:/Tone", "bus": "bus:/Music", "length": 60000, "tone": 220, "gain": 0.2}]})";
        Bank loaded;
        Guid id;
        EventDescription event;
        EventInstance tone;
        ASSERT_EQ(sound.LoadBankMemory(std::as_bytes(std::span(bank)), false, loaded), SoundResult::OK);
        sound.LookupId("event:/Tone", id);
        sound.GetEventById(id, event);
        event.CreateInstance(tone);
        tone.Start();
        Play(1);
        for (const auto& frameTimes : {std::vector{FRAME}, {0.011f, FRAME, 0.0557f}}) {
            const auto shots = AppFacade::screenShotManager;
            ExpectTheTone(frameTimes, [&] { shots->StartRecord("clips", "a", {}, false, false); }, [&] { shots->StopRecord(); });
            const auto kit = AppFacade::screenRecordingManager;
            ExpectTheTone(
                frameTimes, [&] { kit->InitGameVoice(), kit->StartPushGameVoice(); }, [&] { kit->StopPushGameVoice(); });
        }
        log.Take("vulkan record not release");
    }
};

using WeakPhone = RecordedSound<4>;
using StrongPhone = RecordedSound<8>;

TEST_ALONE(WeakPhone, RecordsAToneAtItsPitchWithoutGaps)
{
    ExpectBothRecorders(24000);
}

TEST_ALONE(StrongPhone, RecordsAToneAtItsPitchWithoutGaps)
{
    ExpectBothRecorders(48000);
}

TEST_ALONE(SampleGame, MayRestartWhileTheVoiceKitMixesOnItsThread)
{
    const auto kit = RealtimeVoicePeer::Define();
    kit->ownThread = true;
    Run(R"(local voice = Draxen.AppFacade.kallixSdkManager
           voice:InitSDK()
           voice:InitFrameCallbackModule()
           voice:JoinChannel("token", "stage", 7))");
    ASSERT_TRUE(PlayUntil("notedCalls['dz.cmd.onKallixSdkJoinChannel'].times > 0"));
    AppFacade::singerManager->AdjustFrameCallbackFomat();
    ASSERT_TRUE(AppFacade::singerManager->StartCaptureStreamToFrameCallback());
    Play(0.5);

    // The global marks the old Lua state. Only a new state lacks it, so the wait below can't be
    // satisfied by the game that is still closing.
    Run("hasRunBefore = true Draxen.CommonInterface.ChangeToGameClean()");
    Play(1);
    ASSERT_TRUE(PlayUntil("not hasRunBefore and dz and dz.me"));
    kit->FinishFrames();
    EXPECT_EQ(kit->connection, RealtimeVoicePeer::Disconnected);
}

}

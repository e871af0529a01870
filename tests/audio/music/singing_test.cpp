/*
 * Drives the singing code with short scores and measures what comes out at three places: the
 * game's own output, the voice peer's microphone and playback files, and its sub stream. Join
 * brings the voice SDK up from script, Perform starts a piano, and Play lets game time pass so
 * that onsets and levels can be compared with the configured delays and volume ratios. Stored
 * songs and vocals, the byte ring and the resampling mixer are checked as well. Tests that set
 * ownThread do so before joining, so the peer runs that way from the start.
 */
#include "audio/capture/audio_stream_utils.h"
#include "audio/music/singing/singer_manager.h"
#include "core/putil.h"
#include "host/kits/realtime_voice_peer.h"
#include "support/sounding_game.h"

#include <fstream>

using namespace Draxen;

namespace
{

class Singing : public SoundingGame
{
protected:
    static Manager::SingerManager& singers() { return *AppFacade::singerManager; }

    void Join()
    {
        RuntimeManager::SyncLoadBank("Piano");
        Run(R"(local voice = Draxen.AppFacade.kallixSdkManager
            voice:InitSDK()
            voice:InitFrameCallbackModule()
            voice:SetExternalSubStreamAudioSource(true, 1)
            assert(voice:JoinChannel("token", "stage", 7) == 0))");
        // A zero from JoinChannel only says that the request was accepted. The frame format is
        // adjusted after the join has been announced to the scripts.
        ASSERT_TRUE(PlayUntil("notedCalls['dz.cmd.onKallixSdkJoinChannel'].times > 0"));
        singers().AdjustFrameCallbackFomat();
    }
    static void Perform(const char* score = "a1")
    {
        Run(Format(R"(local piano = Draxen.AppFacade.musicianManager:CreateMusicianAt(1, "event:/Music/Piano", Vector3(0, 0, 0))
            piano:LoadMMLCode("{0}")
            piano:Play())",
                   score));
    }
    /// Of mono 16-bit samples behind a plain header.
    Heard Read(const char* name) const
    {
        std::ifstream file(folder.path + name, std::ios::binary);
        // The 44 bytes of the header are skipped, then samples are read until a read fails. The
        // rate comes from the mixer and not from the header, so times are right only for files
        // written at that rate.
        file.seekg(44);
        Heard sound{singers().GetFmodSampleRate()};
        for (int16_t sample; file.read(reinterpret_cast<char*>(&sample), 2);) sound.samples.push_back(sample / 32767.0f);
        return sound;
    }
    void ExpectMixedAfterDelay()
    {
        Join();
        // FinishFrames comes before each change of the sinks, here and after the performance.
        // Resetting the pointers later destroys the sinks, which closes the files before Read
        // opens them.
        peer->FinishFrames();
        peer->microphone.file = std::make_unique<WavSink>(folder.path + "/sent.wav");
        peer->playback.file = std::make_unique<WavSink>(folder.path + "/heard.wav");
        singers().SetRecordStreamMixBgmDelay(0.5f);
        singers().SetPlaybackStreamMixRatio(0.5f, 1);
        singers().SetMuteMusicianDspOutput(true);
        ASSERT_TRUE(singers().StartCaptureStreamToFrameCallback());
        Perform();
        Play(1);
        singers().StopCaptureStreamToFrameCallback();
        // Taken before the second Play, this is the moment at which capture ended in the recording
        // of the game's own output.
        const double stop = heard.length();
        Play(1);
        peer->FinishFrames();
        peer->microphone.file = nullptr;
        peer->playback.file = nullptr;

        const Heard sent = Read("/sent.wav"), played = Read("/heard.wav");
        // The microphone gets the music half a second late. One second is captured, so its sound
        // lies between about 0.5 and 1.5 s: 1.25 s still has the note although capture stopped at
        // 1 s, and nothing starts after 1.6 s.
        EXPECT_NEAR(sent.Onset(0), 0.53, 0.08);
        EXPECT_NEAR(sent.Level(440, 1.25), 0.067, 0.01);  // past the stop
        EXPECT_EQ(sent.Onset(1.6), -1);
        if (peer->ownThread)
            EXPECT_NE(played.Onset(0), -1);  // with gaps: the thread may take its sound before the frame brings it
        else
            EXPECT_NEAR(played.Level(440, 0.5), 0.033, 0.01);
        // Playback has no such delay, so it ends with the capture at 1 s. The ratio of 0.5 halves
        // 0.067 to about 0.033.
        EXPECT_EQ(played.Onset(1.1), -1);
        // The musician's own output is muted during capture and must be heard again as soon as it
        // stops.
        EXPECT_NEAR(heard.Onset(0), stop, 0.05);
    }

    // Created with the fixture, so it is in place before a test body can call Join.
    const std::shared_ptr<RealtimeVoicePeer> peer = RealtimeVoicePeer::Define();
};

}

TEST_ALONE(Singing, ThePerformanceIsMixedIntoTheVoice)
{
    ExpectMixedAfterDelay();

    // The helper leaves the musician output muted. Hearing the note after Destroy and Init proves
    // that the mute does not carry over.
    singers().Destroy();
    singers().Init();
    ASSERT_TRUE(singers().StartCaptureStreamToFrameCallback());
    Perform();
    Play(0.5);
    EXPECT_GT(heard.LevelNow(440), 0.05f) << "the last scripts have muted it";
}

TEST_ALONE(Singing, TheKitMayMixOnItsOwnThread)
{
    peer->ownThread = true;
    ExpectMixedAfterDelay();
    // Capture is started and its buffers released every three frames while the peer works on its
    // own thread. Nothing is measured; the point is to get through the repeated teardown, and
    // through Destroy before the last FinishFrames.
    for (int frame = 0; frame < 30; ++frame) {
        singers().SetRecordStreamMixBgmDelay(0);
        singers().StartCaptureStreamToFrameCallback();
        Play(3 * FRAME);
        singers().ReleaseFrameStreamBuffer();
    }
    singers().Destroy();
    peer->FinishFrames();
}

TEST_ALONE(Singing, AMixThatWasOffComesBackInTime)
{
    Join();
    peer->FinishFrames();
    peer->playback.file = std::make_unique<WavSink>(folder.path + "/heard.wav");
    ASSERT_TRUE(singers().StartCaptureStreamToFrameCallback());
    Perform("l2a>e");  // a second each
    // The mix is on for 0 to 0.5 s, off until 1 s and on again until 1.5 s. The second note begins
    // at 1 s, so hearing 659 Hz at 1.3 s shows that the mix resumes with the present sound and not
    // with what it missed.
    for (const bool isOn : {true, false, true}) {
        singers().SetEnableStreamToPlaybackCallback(isOn);
        Play(0.5);
    }
    singers().StopCaptureStreamToFrameCallback();
    peer->FinishFrames();
    peer->playback.file = nullptr;

    const Heard played = Read("/heard.wav");
    EXPECT_GT(played.Level(440, 0.35), 0.02f);
    EXPECT_LT(played.Level(440, 0.75), 0.001f);
    EXPECT_GT(played.Level(659.26, 1.3), 0.02f);
}

TEST_ALONE(Singing, TheSubStreamRunsTheDelayBehind)
{
    peer->ownThread = true;
    Join();
    peer->subStreamFile = std::make_unique<WavSink>(folder.path + "/sub.wav");
    singers().StopCaptureStreamToSubStream();  // must not end the next push
    // A delay of 3 is cut to 2, and the value in force is returned.
    EXPECT_EQ(singers().SetPushStreamToSubStreamDelay(3), 2);
    singers().SetPushStreamToSubStreamDelay(0.5f);
    singers().SetPushSubStreamVolRatio(100);
    singers().StartDumpStream();
    ASSERT_TRUE(singers().StartCaptureStreamToSubStream());
    Perform();
    // 0.45 s is still inside the delay of 0.5 s, so no sample may have been pushed yet.
    Play(0.45);
    EXPECT_EQ(peer->subStreamSamples, 0);
    Play(1);
    EXPECT_NEAR(double(peer->subStreamSamples) / singers().GetFmodSampleRate(), 1, 0.05);
    // The buffer cannot be released while the sub stream still captures; the same call succeeds
    // after the stop below.
    EXPECT_FALSE(singers().ReleaseMusicianDspOutputBuffer());
    singers().StopDumpStream();
    peer->subStreamFile = nullptr;
    // A ratio of 100 lifts 0.067 far beyond full scale. Clamping makes the sine nearly square, and
    // the fundamental of a full square wave is 4/π, about 1.27, hence a level above 1. The game's
    // own output keeps its 0.067.
    EXPECT_GT(Read("/sub.wav").Level(440, 0.5), 1);  // clamped, and without holes
    EXPECT_NEAR(heard.Level(440, 0.5), 0.067, 0.01);
    // Two bytes for each pushed sample: the dump is 16-bit mono without a header.
    for (const auto& dump : std::filesystem::directory_iterator(Utility::PUtil::persistentDataPath() + "/RemoteSound"))
        EXPECT_EQ(dump.file_size(), peer->subStreamSamples * 2);
    singers().StopCaptureStreamToSubStream();
    EXPECT_TRUE(singers().ReleaseMusicianDspOutputBuffer());
    peer->FinishFrames();
}

TEST_ALONE(Singing, SongsStayInTheirFoldersAndSurviveFailedDownloads)
{
    const std::string url = "https://files.example/abc";
    const auto load = [&](bool force, ScriptedTransport::Answer answer) {
        // The placeholder tells a callback that brought an empty text from one that has not come.
        // The callback writes to this local, so load must wait for it before returning.
        std::string song = "no answer";
        network->Set(url, answer);
        singers().LoadSongRemote(url, force, [&](const std::string& text) { song = text; }, nullptr);
        Await([&] { return song != "no answer"; });
        return song;
    };
    EXPECT_EQ(load(false, {.body = "la la"}), "la la");
    EXPECT_EQ(load(true, {.status = 500, .body = "sorry"}), "");
    EXPECT_EQ(load(true, {.body = "lu", .error = "reset"}), "");
    // Without force the stored song is returned, which also shows that neither failed forced
    // download overwrote it.
    EXPECT_EQ(load(false, {.body = "newer"}), "la la");

    // This name would lead out of the local folder to the song downloaded above, so both saving
    // and loading refuse it.
    EXPECT_FALSE(singers().SaveSongLocal("../SongRemote/abc", "overwritten"));
    EXPECT_EQ(singers().LoadSongLocal("../SongRemote/abc"), "");
    EXPECT_TRUE(singers().SaveSongLocal("mine", "do re"));
    EXPECT_EQ(singers().LoadSongLocal("mine"), "do re");
    singers().DeleteSongLocal("mine");
    EXPECT_EQ(singers().LoadSongLocal("mine"), "");
    EXPECT_TRUE(singers().SaveVocalLocal(folder.path + "/take", "AAEC"));
    // Text that cannot be decoded throws before the earlier take is damaged, as the load below
    // shows.
    EXPECT_ANY_THROW(singers().SaveVocalLocal(folder.path + "/take", "?"));
    EXPECT_EQ(singers().LoadVocalLocal(folder.path + "/take"), "AAEC");

    // There are no notes before a score is loaded. The second t90 adds no entry, so three tempo
    // marks give two tempos.
    Run(R"(local singers = Draxen.AppFacade.singerManager
        assert(singers:GetMMLNoteInfosWithBpm(0) == nil)
        local tempos, notes = singers:LoadMML("t90c t120d t90e"), singers:GetMMLNoteInfosWithBpm(0)
        assert(tempos.Count == 2 and tempos[1] == 120 and notes.Count == 3 and notes[0].pitch == 48))");
}

TEST(AudioStreamBuffer, GivesBytesInTheirOrderAcrossTheRingsEnd)
{
    Audio::AudioStreamBuffer ring(3), other(16);  // the smallest ring has 8 bytes
    std::string bytes;
    ring.WriteByteArr("abcdef");
    EXPECT_EQ(ring.ReadByteArr(bytes, 6), 6);
    // Six bytes were written and read, so "gh" fills the last two places and "ijk" wraps to the
    // front.
    ring.WriteByteArr("ghijk");
    EXPECT_EQ(ring.GetContentLen(), 5);
    // With true the bytes are copied but stay in the ring, so the next call can read "ghi" again
    // and leave "jk".
    ring.ReadAllToStreamBuffer(other, true);
    ring.ReadToBufferStream(3, other);
    EXPECT_EQ(ring.ReadAll(bytes), 2);
    EXPECT_EQ(bytes, "jkcdef") << "a longer block is kept";
    EXPECT_EQ(other.ReadAll(bytes), 8);
    EXPECT_EQ(bytes, "ghijkghi");
    ring.WriteByteArr("12345678");
    EXPECT_EQ(ring.GetContentLen(), 0) << "a full ring looks empty";
}

TEST(AudioStreamUtils, ResamplesIntoEveryChannelAndClamps)
{
    const int16_t source[] = {0, 1000, 30000};
    std::array<int16_t, 12> frame{1, -1, 0, 0, 0, 0, 0, 0, 20000, -20000, 0, 0};
    // Doubling the rate puts a midpoint between neighbours: 0, 500, 1000, 15500, 30000, and the
    // last sample is held. Each value is added to both channels: 20000 + 30000 is clamped to
    // 32767, while -20000 + 30000 gives 10000.
    EXPECT_EQ(Audio::AudioStreamUtils::MixAudioStreamByteArr(source, 3, 24000, 1, frame.data(), 6, 48000, 2, 1, 1), 6);
    EXPECT_EQ(frame, (std::array<int16_t, 12>{1, -1, 500, 500, 1000, 1000, 15500, 15500, 32767, 10000, 30000, 30000}));
}

/*
 * Plays the game's side against substitutes for its media kits: voice chat, recording, film
 * editing and video playback. A test typically defines a peer, calls its Java class as the game
 * would, lets simulated time pass with FrameLoop and checks what reached the receiver's callbacks,
 * the peer's state or the written files. Where work goes to Workers, it is finished first and a
 * few frames are run after that, because the answers arrive through the frame loop.
 */
#include "host/device/video_player.h"
#include "host/device/whole_file.h"
#include "host/films/film_encoder.h"
#include "host/films/film_pictures.h"
#include "host/jobs/workers.h"
#include "host/kits/native_libraries.h"
#include "host/kits/realtime_voice_peer.h"
#include "host/kits/recorder_peer.h"
#include "host/kits/sdk_media_peer.h"
#include "host/kits/sdk_peer.h"
#include "host/kits/video_editor_peer.h"
#include "host/kits/video_peer.h"
#include "host/kits/voice_chat_peer.h"
#include "host/object/describe.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/sound/sound_data.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

/// Writes down what the kits tell it.
struct MediaReceiver : Component {
    std::vector<std::string> heard;
    // Drops the first 21 characters of the key, so the tests compare only what follows them; a
    // shorter key would make substr throw.
    void OnChatRoomSDKCallBack(const std::string& text) { heard.push_back(Json::Parse(text).Text("key").substr(21)); }
    void OnExtendFuncCallback(const std::string& text)
    {
        // Joins an answer into one line to compare. A plain result is appended as text, and from
        // an object its voiceFilePath is taken, so a finished voice recording reads
        // "onRecordFinish /voice/a.amr". Missing parts add nothing: "transcodeVideo " keeps just
        // the space.
        const Json answer = Json::Parse(text);
        const Json* const result = answer.Find("result");
        heard.push_back(answer.Text("methodId") + ' ' + answer.Text("func") + answer.Text("result"));
        if (result && result->kind() == Json::Kind::Object) heard.back() += result->Text("voiceFilePath");
    }
    void OnErrorRecord(const std::string&) { heard.push_back("error"); }
    void OnStartRecord(const std::string&) { heard.push_back("start"); }
    void OnStopRecord(const std::string&) { heard.push_back("stop"); }
    void OnTranscodeCompleted(const std::string& code) { heard.push_back("transcoded " + code); }
    void OnTranscodeFailed(const std::string&) { heard.push_back("transcoding failed"); }
    static void Describe(TypeBuilder<MediaReceiver>& t)
    {
        t.Name("Test.MediaReceiver").Base<Component>();
        t.Method("OnChatRoomSDKCallBack", &MediaReceiver::OnChatRoomSDKCallBack);
        t.Method("OnExtendFuncCallback", &MediaReceiver::OnExtendFuncCallback);
        t.Method("OnErrorRecord", &MediaReceiver::OnErrorRecord);
        t.Method("OnStartRecord", &MediaReceiver::OnStartRecord);
        t.Method("OnStopRecord", &MediaReceiver::OnStopRecord);
        t.Method("OnTranscodeFailed", &MediaReceiver::OnTranscodeFailed);
        t.Method("OnTranscodeCompleted", &MediaReceiver::OnTranscodeCompleted);
    }
};
const Registered<MediaReceiver> registered;

// Gives a test a receiver under the object name that the kits are told to call back, and a clock
// that moves with the frames, so RunFor(0.2f) passes the same time on a slow machine as on a fast
// one. The destructor undoes the shared state: clips, Java definitions and the time source would
// otherwise reach the next test.
struct MediaPeers : testing::Test {
    MediaPeers()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        object = GameObject::Create("ScreenMonoObject");
        receiver = object->AddComponent<MediaReceiver>();
    }
    ~MediaPeers() override
    {
        DestroyNow(object.Get());
        VideoClip::RemoveAll();
        JavaHost::Reset();
        TimeSource::UseMachine();
    }
    using Texts = std::vector<std::string>;
    // Hands over the lines and leaves the list empty, so a check sees only what came since the
    // last one.
    Texts Heard() { return std::exchange(receiver->heard, {}); }

    Ref<GameObject> object;
    Ref<MediaReceiver> receiver;
};

}

TEST_F(MediaPeers, TheVoiceEngineReportsItsStartAndWhoSpeaks)
{
    const auto voice = VoiceChatPeer::Define();
    const JavaClass engine("com.kerrow.tarn.voice.TarnVoiceEngine");
    // Takes one waiting message, or an empty text when there is none, so the second call after a
    // report shows that it was the only one.
    const auto next = [&] { return engine.CallStatic<JavaObject>("GetJsonData").Get<std::string>("result"); };
    const auto control = [&](const char* command) {
        return engine.CallStatic<JavaObject>("ControlMini", command, 0).Get<std::string>("result");
    };

    engine.CallStatic<int>("StartTarnMini", JavaObject("android.app.Activity"), true);
    EXPECT_EQ(next(), "");
    FrameLoop::RunFor(0.2f);
    EXPECT_EQ(next(), R"({"type":"engine-state","result":-201})");
    EXPECT_EQ(next(), "");

    EXPECT_EQ(control(R"({"type":"login-session","session-id":3,"info":""})"), "");
    EXPECT_TRUE(voice->loggedIn.contains(3));
    // The pairs are split into two parallel lists: {7, 3} and {8, 9} become list [7,8] and energy
    // [3,9]. A session without speakers still gets result 1, with empty lists.
    voice->speakers[3] = {{7, 3}, {8, 9}};
    EXPECT_EQ(control(R"({"type":"get-speaking-list","session-id":3})"),
              R"({"type":"get-speaking-list","result":1,"list":[7,8],"energy":[3,9]})");
    EXPECT_EQ(control(R"({"type":"get-speaking-list","session-id":4})"),
              R"({"type":"get-speaking-list","result":1,"list":[],"energy":[]})");

    engine.CallStatic<int>("CloseTarnMini");
    // Closing within the start time must win over the start still under way; otherwise isRunning
    // would turn true during RunFor.
    engine.CallStatic<int>("StartTarnMini", JavaObject("android.app.Activity"), true);
    engine.CallStatic<int>("CloseTarnMini");
    FrameLoop::RunFor(0.2f);
    EXPECT_FALSE(voice->isRunning) << "it was closed while it started";
}

TEST_F(MediaPeers, VoiceFramesComeEveryTenMillisecondsAndTakeWhatIsMixedIn)
{
    const RunFolder folder;
    const auto voice = RealtimeVoicePeer::Define();
    voice->microphone.UseTone(1000);
    voice->playback.file = std::make_unique<WavSink>(folder.path + "/heard.wav");

    int recorded = 0, played = 0;
    JavaProxy observer("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioFrameObserver");
    observer
        .On("onRecordFrame",
            [&](const JavaObject& frame) {
                ++recorded;
                // 24000 samples a second for ten milliseconds make 240.
                EXPECT_EQ(frame.Call<JavaObject>("getFormat").Call<int>("getSamplesPerChannel"), 240);
            })
        .On("onPlaybackFrame", [&](const JavaObject& frame) {
            ++played;
            const auto buffer = frame.Call<JavaObject>("getData");
            auto* const samples = reinterpret_cast<int16_t*>(buffer.Get<int64_t>("address"));
            // limit counts bytes and a sample takes two, hence the half. Writing to the address
            // changes the frame in place, which is how 1234 gets into the playback below.
            std::fill_n(samples, buffer.Call<int>("limit") / 2, 1234);
        });

    const JavaClass sdk("com.kerrow.Morrin.chatroom.ChatRoomSDK");
    sdk.CallStatic("kallix_setCallbackModule", "ScreenMonoObject");
    EXPECT_EQ(sdk.CallStatic<int>("kallix_setAudioFrameObserver", observer), 0);
    sdk.CallStatic<int>("kallix_setRecordingAudioFrameParameters", 1, 24000, 1);
    EXPECT_NE(sdk.CallStatic<int>("kallix_setPlaybackAudioFrameParameters", 0, 24000, 1), 0);
    EXPECT_EQ(sdk.CallStatic<int>("kallix_setAudioProfile", 1, 2), 0);
    EXPECT_EQ(sdk.CallStatic<int>("kallix_joinChannel", "token", "room", int64_t(42)), 0);
    // After 0.04 seconds the channel isn't joined yet, so no frame has come; at 0.1 seconds it is
    // connected.
    FrameLoop::RunFor(0.04f);
    EXPECT_EQ(recorded, 0);
    FrameLoop::RunFor(0.06f);
    EXPECT_EQ(sdk.CallStatic<int>("kallix_getConnectionState"), RealtimeVoicePeer::Connected);
    EXPECT_EQ(Heard(), (Texts{"on_connection_state_changed", "on_connection_state_changed", "join_channel"}));

    // Frames may have come since the connection was made, so counting starts afresh: 0.2 seconds
    // hold 20 frames of ten milliseconds.
    recorded = played = 0;
    FrameLoop::RunFor(0.2f);
    EXPECT_EQ(recorded, 20);
    EXPECT_EQ(played, 20);
    EXPECT_GT(*std::max_element(voice->microphone.samples.begin(), voice->microphone.samples.end()), 32000);
    EXPECT_EQ(voice->playback.samples.back(), 1234);

    voice->AddUser(7);
    // Four mono samples of two bytes fill the 8 bytes exactly. Five would need 10, so that call is
    // refused and subStreamSamples stays at 4.
    EXPECT_EQ(sdk.CallStatic<int>("kallix_pushExternalSubStreamAudioFrame", std::string(8, 'x'), 24000, 1, 4, int64_t(0)), 0);
    EXPECT_NE(sdk.CallStatic<int>("kallix_pushExternalSubStreamAudioFrame", std::string(8, 'x'), 24000, 1, 5, int64_t(0)), 0);
    EXPECT_EQ(voice->subStreamSamples, 4);
    voice->RemoveUser(7);
    EXPECT_TRUE(voice->users.empty());
    sdk.CallStatic<int>("kallix_leaveChannel");
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(Heard(), (Texts{"on_user_joined", "on_user_audio_start", "on_user_audio_stop", "on_user_leave",
                              "on_connection_state_changed", "leave_channel"}));
    // Leaving may let one last frame through, but the 0.1 seconds run after it would have brought
    // ten more.
    EXPECT_LE(recorded, 21);

    // The sink is released before its file is read back. The 20 * 480 below stands for the 20
    // counted frames at 48000 samples a second; more may precede them.
    voice->playback.file = nullptr;
    const auto heard = SoundData::Decode(ReadWholeFile(folder.path + "/heard.wav").value());
    ASSERT_TRUE(heard);
    EXPECT_GE(heard->frames, 20 * 480);
    EXPECT_EQ(heard->samples[100], 1234);
}

/// The client mixes sound into the frames while its own frame goes on.
TEST_F(MediaPeers, VoiceFramesCanComeOnAThreadOfTheirOwn)
{
    const auto voice = RealtimeVoicePeer::Define();
    voice->ownThread = true;
    const JavaClass sdk("com.kerrow.Morrin.chatroom.ChatRoomSDK");
    sdk.CallStatic<int>("kallix_joinChannel", "token", "room", int64_t(42));
    FrameLoop::RunFor(0.1f);

    std::promise<void> game;
    const std::shared_future<void> goesOn = game.get_future();
    int samples = 0;
    JavaProxy observer("com.kerrow.lumex.kallix.sdk.audio.KALLIXAudioFrameObserver");
    observer
        .On("onRecordFrame",
            [&](const JavaObject& frame) {
                // Frames given on the game's own thread would block Step here, so set_value would
                // come too late and the wait would time out. The five seconds keep a failure from
                // hanging the run.
                EXPECT_EQ(goesOn.wait_for(std::chrono::seconds(5)), std::future_status::ready);
                samples += frame.Call<JavaObject>("getFormat").Call<int>("getSamplesPerChannel");
            })
        .On("onPlaybackFrame", [](const JavaObject&) {});
    sdk.CallStatic<int>("kallix_setAudioFrameObserver", observer);
    FrameLoop::Step(0.02f);
    // Must come before the next call, which waits for the frame under way. That wait, and
    // FinishFrames later, make samples ready to read, as it is a plain int written by the other
    // thread: first 2 * 480 = 960, then 2 * 240 more at the new rate.
    game.set_value();
    sdk.CallStatic<int>("kallix_setRecordingAudioFrameParameters", 1, 24000, 1);  // not amid a frame
    EXPECT_EQ(samples, 2 * 480);
    FrameLoop::Step(0.02f);
    voice->FinishFrames();
    EXPECT_EQ(samples, 2 * 480 + 2 * 240);
    EXPECT_LT(JavaHost::calls().size(), 10u);  // hundreds of calls a second would push all others out
}

TEST_F(MediaPeers, ThePlatformKitAnswersLiveAndVoiceCommands)
{
    const auto media = SdkMediaPeer::Define();
    media->voiceFolder = "/voice";
    const JavaClass sdk(SdkPeer::ClassName);
    // The kit answers later, through the frame loop, so a command is followed by 0.1 seconds of
    // frames before the answers are collected.
    const auto send = [&](const char* command) {
        sdk.Call("krExtendFunc", command);
        FrameLoop::RunFor(0.1f);
        return Heard();
    };
    sdk.Call("setCallbackModule", "ScreenMonoObject");
    EXPECT_EQ(send(R"({"methodId": "getUserTicket"})"), Texts{"getUserTicket ticket"});
    EXPECT_EQ(send(R"({"methodId":"tarnVideoLiveConvertor","func":"updateTicketInfo"})"), Texts{});
    EXPECT_EQ(send(R"({"methodId":"tarnVideoLiveConvertor","func":"openSDK"})"),
              (Texts{"tarnVideoLiveConvertor openSDK", "tarnVideoLiveConvertor openLiveEvent"}));
    // Its event is not collected until the next send, so it heads that list.
    media->ExpireTicket();
    EXPECT_EQ(send(R"({"methodId":"tarnVideoLiveConvertor","func":"closeSDK"})"),
              (Texts{"tarnVideoLiveConvertor ticketExpiredEvent", "tarnVideoLiveConvertor closeLiveEvent",
                     "tarnVideoLiveConvertor closeSDKEvent"}));
    EXPECT_EQ(send(R"({"methodId":"krVoiceStopRecord","fileName":"a.amr"})"), Texts{"onRecordFinish /voice/a.amr"});

    media->On("krVoiceStopRecord", "", 0, {});  // another script for the same command
    EXPECT_EQ(send(R"({"methodId":"krVoiceStopRecord","fileName":"a.amr"})"), Texts{});
}

TEST_F(MediaPeers, TheRecorderKeepsOrderAndWritesTheSound)
{
    const RunFolder folder;
    const auto recorder = RecorderPeer::Define();
    recorder->soundFile = folder.path + "/game.wav";
    const JavaObject screen("com.kerrow.QXV1.ScreenShot");
    // The calls depend on order, and the codes tell which step is wrong: StartCapture before Setup
    // gives -10, StartRecord before StartCapture -11, and a second StartRecord while one runs -12.
    const auto start = [&] { return screen.Call<int>("StartRecord", 0, 1280, 720, 0, 0, 0, 0, "RecordAll", "clip", 0, 0, 0); };

    EXPECT_EQ(screen.Call<int>("StartCapture"), -10);
    EXPECT_EQ(start(), -11);
    EXPECT_EQ(screen.Call<int>("Setup", true, "{}"), 0);
    JavaClass(SdkPeer::ClassName)
        .Call("krExtendFunc", R"({"methodId":"initGameVoice","channels":1,"bitsPerSample":16,"audioSampleRate":48000})");
    EXPECT_EQ(screen.Call<int>("StartCapture"), 0);
    EXPECT_EQ(start(), 0);
    EXPECT_EQ(start(), -12);

    const std::string bytes("\x34\x12\x34\x12junk", 8);  // only its first half is valid
    // The sound comes in by two routes, 4 bytes each. At 16 bits and one channel that is 2 + 2 = 4
    // frames, and the bytes 34 12, low byte first, read as 0x1234.
    screen.Call("PushGameVoiceData", bytes, 4);
    JavaClass(SdkPeer::PluginClass).CallStatic("krExtendFunc", R"({"methodId":"pushGameVoiceData","size":4})", bytes);
    EXPECT_EQ(screen.Call<int>("Stop", 0), 0);
    Workers::Finish();
    FrameLoop::RunFor(0.04f);
    EXPECT_EQ(Heard(), (Texts{"start", "stop"}));
    const auto sound = SoundData::Decode(ReadWholeFile(recorder->soundFile).value());
    ASSERT_TRUE(sound);
    EXPECT_EQ(sound->frames, 4);
    EXPECT_EQ(sound->samples[3], 0x1234);
}

TEST_F(MediaPeers, ARecorderFilmsTheScreenOrATexture)
{
    const RunFolder folder;
    const auto recorder = RecorderPeer::Define();
    const auto kit = SdkMediaPeer::Define();
    RecorderPeer::AnswerOn(*kit);
    const JavaObject screen("com.kerrow.QXV1.ScreenShot");
    const JavaClass sdk(SdkPeer::ClassName);
    sdk.Call("setCallbackModule", "ScreenMonoObject");
    const auto start = [&](const char* name) { return screen.Call<int>("StartRecord", 0, 0, 0, 0, 0, 0, 0, "", name, 0, 0, 0); };
    const auto end = [&] {
        Workers::Finish();
        FrameLoop::RunFor(0.04f);
        return Heard();
    };
    // Opens the film anew, draws the picture shown at that time into a small image and returns a
    // pixel from its middle.
    const auto shownAt = [](const std::string& path, double seconds) {
        const auto film = std::make_shared<FilmPictures>(path);
        PixelImage shown(TextureFormat::RGBA32, 16, 16);
        film->Show(seconds);
        film->Draw(shown);
        return shown.Get(8, 8);
    };
    screen.Call<int>("Setup", true, R"({"recordDir": ")" + folder.path + R"(/clips"})");
    screen.Call<int>("StartCapture");
    for (const char* impossible : {"../a", "/proc/a"}) EXPECT_EQ(start(impossible), -2) << impossible;
    EXPECT_EQ(end(), Texts{});

    const Ref<RenderTexture> scene = New<RenderTexture>(64, 32, 0);
    // Red in the texture and blue on the display tell which source a film was made from.
    scene->pixels().Fill({1, 0, 0, 1});
    RenderTexture::display().pixels().Fill({0, 0, 1, 1});
    screen.Call("SetTextureRecord", true, 64, 32, scene.Id(), false, false, 0);
    EXPECT_EQ(start("scene"), 0);
    sdk.Call("krExtendFunc", R"({"methodId":"startRecord","fileOutput":")" + folder.path + R"(/kit.mp4"})");
    FrameLoop::RunFor(0.5f);
    // The pause concerns only the first recording: it gets 0.5 + 0.5 = 1 second, while the kit's
    // film runs on for 0.5 + 1 + 0.5 = 2.
    screen.Call<int>("PauseRecord", true);
    FrameLoop::RunFor(1);
    screen.Call<int>("PauseRecord", false);
    // Recording must survive the loss of its texture; the half second after this is filmed without
    // red, which the check at 0.9 sees.
    DestroyNow(scene.Get());
    FrameLoop::RunFor(0.5f);
    screen.Call<int>("Stop", 0);
    sdk.Call("krExtendFunc", R"({"methodId":"stopRecord"})");
    EXPECT_EQ(end(), (Texts{"start", "startRecord ", "stop", "stopRecord "}));

    const std::string film = folder.path + "/clips/scene.mp4";
    EXPECT_NEAR(FilmReader(film).length(), 1, 0.1);
    EXPECT_GT(shownAt(film, 0.4).r, 0.9f);
    EXPECT_LT(shownAt(film, 0.9).r, 0.1f);  // the texture has ended
    EXPECT_NEAR(FilmReader(folder.path + "/kit.mp4").length(), 2, 0.1);
    EXPECT_GT(shownAt(folder.path + "/kit.mp4", 1).b, 0.9f);
}

TEST_F(MediaPeers, TheEditorMakesFilmsOfFilms)
{
    const RunFolder folder;
    const auto path = [&](const char* name) { return folder.path + '/' + name; };
    const auto write = [&](const char* name, const Color& color, double seconds) {
        FilmEncoder film(path(name), 64, 32);
        // Sound and pictures cover the same time: 2 seconds give 96000 samples and 60 pictures,
        // the last at 59 / 30.
        film.AddSound(std::vector<int16_t>(static_cast<size_t>(seconds * 48000), 1000), 48000, 1);
        for (int i = 0; i < seconds * 30; ++i) film.AddPicture(PixelImage(TextureFormat::RGBA32, 64, 32, color), i / 30.0);
        film.Finish();
    };
    write("red.mp4", {1, 0, 0, 1}, 2);
    write("blue.mp4", {0, 0, 1, 1}, 1);
    const JavaObject editor("com.kerrow.QXV1.VideoEditoUtils");
    using Files = std::vector<std::string>;
    EXPECT_EQ(editor.Call<int>("MergeVideoList", Files{path("red.mp4"), path("blue.mp4")}, path("both.mp4"), 0), 0);
    // The merged film is 2 seconds red and 1 second blue. Cutting from 1500 to 2500 milliseconds
    // leaves half a second of each, so 0.2 shows red (1.7 before) and 0.8 blue (2.3 before).
    EXPECT_EQ(editor.Call<int>("Trim", path("both.mp4"), path("both.mp4"), 1500, 2500), 0);  // in its own place
    const auto cut = std::make_shared<FilmPictures>(path("both.mp4"));
    EXPECT_NEAR(cut->length(), 1, 0.1);
    PixelImage shown(TextureFormat::RGBA32, 8, 8);
    for (const bool isLate : {false, true}) {
        cut->Show(isLate ? 0.8 : 0.2);
        cut->Draw(shown);
        EXPECT_GT(isLate ? shown.Get(4, 4).b : shown.Get(4, 4).r, 0.9f);
    }
    EXPECT_EQ(editor.Call<int>("AddAudio", path("red.mp4"), path("blue.mp4"), path("loud.mp4")), 0);
    EXPECT_EQ(editor.Call<int>("GetCover", path("red.mp4"), path("cover.png"), 0.5f, 0), 0);
    EXPECT_TRUE(std::filesystem::exists(path("cover.png")));
    // A missing source gives -1 and leaves the existing target alone, so both.mp4 is still one
    // second long.
    EXPECT_EQ(editor.Call<int>("Trim", path("missing.mp4"), path("both.mp4"), 0, 1000), -1);
    EXPECT_NEAR(FilmReader(path("both.mp4")).length(), 1, 0.1);  // as before

    for (const char* source : {"red.mp4", "missing.mp4"}) {
        editor.Call<int>("TransCodeVideoByMediaCodec", path("blue.mp4"), Files{path(source)}, Files{path("new.mp4")}, 0);
        // Finishing one job before the next is begun fixes the order of the callbacks compared
        // below.
        Workers::Finish();
        FrameLoop::RunFor(0.04f);
    }
    EXPECT_EQ(Heard(), (Texts{"transcoded 0", "transcoding failed"}));

    const auto kit = SdkMediaPeer::Define();
    VideoEditorPeer::AnswerOn(*kit);
    const JavaClass sdk(SdkPeer::ClassName);
    sdk.Call("setCallbackModule", "ScreenMonoObject");
    // blue.mp4 is only the reference; the output follows in_files, so it has the 2 seconds of
    // red.mp4 and not the 1 of blue.mp4.
    const Json job = Json::Object({{"ref_file", path("blue.mp4")},
                                   {"in_files", Json::List().Add(path("red.mp4"))},
                                   {"out_files", Json::List().Add(path("kit.mp4"))}});
    sdk.Call("krExtendFunc", Json::Object({{"methodId", "transcodeVideo"}, {"transcode_by_reference_video", job}}).Write());
    Workers::Finish();
    FrameLoop::RunFor(0.04f);
    EXPECT_EQ(Heard(), Texts{"transcodeVideo "});
    EXPECT_NEAR(FilmReader(path("kit.mp4")).length(), 2, 0.1);
}

TEST_F(MediaPeers, AFilePlaysItsOwnPictures)
{
    const RunFolder folder;
    FilmEncoder film(folder.path + "/film.mp4", 64, 32);
    // The colour changes at picture 30, that is at 1 second, so the checks at 0.5 and 1.5 seconds
    // fall on either side.
    for (int i = 0; i < 60; ++i)
        film.AddPicture(PixelImage(TextureFormat::RGBA32, 64, 32, i < 30 ? Color{1, 0, 0, 1} : Color{0, 0, 1, 1}), i / 30.0);
    film.Finish();
    const Ref<VideoPlayer> player = object->AddComponent<VideoPlayer>();
    player->targetTexture = New<RenderTexture>(64, 32, 0);
    player->url = folder.path + "/film.mp4";
    FrameLoop::RunFor(0.5f);
    EXPECT_EQ(player->clip.width(), 64);
    EXPECT_GT(player->targetTexture->Pixels()->Get(30, 10).r, 0.9f);
    FrameLoop::RunFor(1);
    EXPECT_GT(player->targetTexture->Pixels()->Get(30, 10).b, 0.9f);
    DestroyNow(player->targetTexture.Get());
}

TEST_F(MediaPeers, AVideoPlaysOnTheClockAndItsPictureLiesInMemory)
{
    VideoClip::Add("intro.mp4", {200, 100, 2});
    // The fourth number makes a clip fail: after one second of frames it reports an error, while
    // intro.mp4, which has none, goes on.
    VideoClip::Add("broken.mp4", {200, 100, 2, 0.5});
    const auto open = [](const char* url) {
        JavaObject player("com.kerrow.r38.tarn.TarnWrapperVulkan");
        player.Call("SetInfo", url, "", "", int64_t(0), "", "", "", false, "TarnSDK", false, true, true);
        player.Call<bool>("Load");
        return player;
    };
    // A clip is found by the file name at the end of the address; other.mp4 was not added, so it
    // is an error from the start.
    const JavaObject video = open("https://example.com/intro.mp4"), missing = open("other.mp4"), broken = open("broken.mp4");
    EXPECT_TRUE(video.Call<bool>("IsPlaying"));
    EXPECT_TRUE(missing.Call<bool>("IsError"));
    // Size and texture are 0 until a frame has run, even though the player already says it plays.
    EXPECT_EQ(video.Call<int>("GetVideoWidth"), 0);
    EXPECT_EQ(video.Call<int>("GetCurrentTexture"), 0);
    FrameLoop::RunFor(1);
    EXPECT_NE(video.Call<int>("GetCurrentTexture"), 0);
    EXPECT_TRUE(broken.Call<bool>("IsError"));
    EXPECT_FALSE(broken.Call<bool>("IsPlaying"));
    EXPECT_EQ(video.Call<int>("GetVideoWidth"), 200);
    EXPECT_NEAR(static_cast<double>(video.Call<int64_t>("GetCurrentTime")), 1000, 1);

    video.Call("SwapData");
    // Rows are padded: a width of 200 takes 224 bytes, 7 times 32. Row 99 therefore starts at 99 *
    // 224, and 99 * 200 would land in an earlier row.
    EXPECT_EQ(video.Call<int>("GetVideoYStride"), 224);
    constexpr NativeFunction<intptr_t(int)> GetY{"bufferAddress", "getYBuffer"}, GetV{"bufferAddress", "getVBuffer"};
    const auto* const y = reinterpret_cast<const uint8_t*>(GetY(video.Call<int>("GetCode")));
    ASSERT_TRUE(y);
    EXPECT_EQ(y[99 * 224], 235);  // the bar stands in the middle now
    EXPECT_NE(y[99 * 224 + 150], 235);
    EXPECT_EQ(GetV(missing.Call<int>("GetCode")), 0);

    // Seek takes a share of the length: 0.75 of 2 seconds is 1500 milliseconds, where the pause
    // holds it. At double speed 0.2 seconds then lead to 1.9, still playing, and 0.1 more to 2.1,
    // past the end.
    video.Call("Seek", 0.75f);
    video.Call("SetSpeed", 2.0f);
    video.Call("Pause");
    FrameLoop::RunFor(1);
    EXPECT_EQ(video.Call<int64_t>("GetCurrentTime"), 1500);
    video.Call("Resume");
    FrameLoop::RunFor(0.2f);
    EXPECT_TRUE(video.Call<bool>("IsPlaying"));
    FrameLoop::RunFor(0.1f);
    EXPECT_FALSE(video.Call<bool>("IsPlaying"));
}

/// The game draws nothing of them. Their classes are tried from the newest on.
TEST_F(MediaPeers, AVideoPlaysBehindTheGamesView)
{
    VideoClip::Add("intro.mp4", {200, 100, 2});
    // Without the newest class the constructor throws, which is what a search from the newest on
    // meets. The flag is static, so it is set to true again before the rest runs.
    VideoPeer::hasNewestBackground = false;
    EXPECT_THROW(JavaObject("com.kerrow.r38.tarn.TarnWrapperBackGroundV3"), JavaException);
    VideoPeer::hasNewestBackground = true;
    const JavaObject video("com.kerrow.r38.tarn.TarnWrapperBackGroundV3"), oldest("com.kerrow.r38.tarn.TarnWrapperBackGround");
    const JavaProxy fit("com.kerrow.Player.TarnPlayerUtilsInterface");
    for (const JavaObject& player : {video, oldest}) {
        player.Call("SetScreenSize", 1280, 720);
        player.Call("SetHardwareDecode", true);
        player.Call("SetInfo", "intro.mp4", "", "", int64_t(0), "", "", "", false, "TarnSDK", false, true, true);
    }
    video.Call("ShowPlayerBackGround", nullptr, true);
    oldest.Call("ShowPlayerBackGround", fit, true);
    FrameLoop::RunFor(0.5f);
    for (const JavaObject& player : {video, oldest}) {
        EXPECT_TRUE(player.Call<bool>("IsPlaying"));
        EXPECT_TRUE(player.Call<bool>("GetIsMediaCodec"));
        player.Call("Close");
        EXPECT_FALSE(player.Call<bool>("IsPlaying"));
    }
    EXPECT_EQ(video.Call<std::string>("GetOpenglVersion"), "OpenGL ES 3.2");
}

TEST_F(MediaPeers, AStreamTellsItsDefinitions)
{
    const auto play = [](const char* source, const char* definition) {
        const JavaObject player("com.kerrow.r38.tarn.TarnWrapperVulkan");
        player.Call("SetInfo", "a.flv", source, "", int64_t(0), "", definition, "", false, "", false, true, true);
        return player.Call<std::string>("GetVbrName") + ' ' + player.Call<std::string>("GetVbrList");
    };
    // Without a source, name and list are empty, leaving only the space put between them. With
    // one, high is chosen unless a definition is asked for.
    EXPECT_EQ(play("", ""), " ");
    EXPECT_EQ(play("vlmb", ""), "high blueray,ultra,high,standard,");
    EXPECT_EQ(play("vlmb", "ultra"), "ultra blueray,ultra,high,standard,");
}

TEST_F(MediaPeers, TheEnginesPlayerShowsAClipInATexture)
{
    VideoClip::Add("intro.mp4", {200, 100, 2});
    const Ref<VideoPlayer> player = object->AddComponent<VideoPlayer>();
    const Ref<RenderTexture> texture = New<RenderTexture>(64, 32, 0);
    player->url = "intro.mp4";
    player->targetTexture = texture;
    player->clip.SetLoop(true);
    FrameLoop::RunFor(1);
    EXPECT_EQ(player->clip.width(), 200);
    const PixelImage& picture = *texture->Pixels();
    // Halfway through the clip, 10 and 40 lie on either side of the middle column, 32, and only
    // the first shows full red.
    EXPECT_EQ(picture.Get(10, 5).r, 1);
    EXPECT_LT(picture.Get(40, 5).r, 0.9f);
    // 1 + 1.5 = 2.5 seconds of a 2 second clip: looping starts it again, so its time is 0.5.
    FrameLoop::RunFor(1.5f);
    EXPECT_TRUE(player->clip.playing());
    EXPECT_NEAR(player->clip.time(), 0.5, 0.05);
    DestroyNow(texture.Get());
}

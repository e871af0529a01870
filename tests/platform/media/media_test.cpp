/*
 * Runs broadcasts, voice chat and recorders against substituted kits that note the commands,
 * pictures and sound they receive. The tests send a kit's JSON messages into the game's own
 * callbacks, let some time pass, and then look at the commands that went back and at the state
 * that is left. Much of that state is static or belongs to singletons, such as the broadcast's
 * started flag and the capture of sound, so a recording or broadcast that is begun has to be ended
 * and its traces are checked. Broken messages, refused starts, a scene change and a restart come
 * in between, because these are the moments when such state could be left behind.
 */
#include "audio/capture/stream_dump_dsp_helper.h"
#include "audio/voice/kallix_sdk_manager.h"
#include "camera/camera_manager.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/kits/host_messages.h"
#include "host/kits/native_libraries.h"
#include "host/kits/realtime_voice_peer.h"
#include "host/kits/recorder_peer.h"
#include "host/object/json_fields.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/rer_e3d_callback_message.h"
#include "platform/kit/sdk_login_manager.h"
#include "platform/live/broadcast_manager.h"
#include "platform/live/event_manager.h"
#include "platform/live/game_to_live.h"
#include "platform/live/tarn_msg_sdk.h"
#include "platform/screenrecord/screen_recording_manager.h"
#include "platform/screenrecord/screen_shot_manager.h"
#include "platform/screenrecord/screen_shot_win.h"
#include "platform/voice/audio_frame_observer.h"
#include "platform/voice/kallix_sdk_callback_message.h"
#include "platform/voice/kallix_sdk_wrapper.h"
#include "support/sample_game.h"

using namespace Draxen;
using Audio::StreamDumpDspHelper;

namespace
{

// Counts over all calls noted so far, so an earlier command stays in the count. The method is
// compared first, and only krExtendFunc calls have their first argument read as text.
int CommandsWith(std::string_view part)
{
    return static_cast<int>(std::ranges::count_if(JavaHost::calls(), [&](const JavaHost::Call& call) {
        return call.method == "krExtendFunc" && call.args[0].AsText().find(part) != std::string_view::npos;
    }));
}

}

TEST_ALONE(SampleGame, ABroadcastRenewsItsTicketAndNeverLogsIt)
{
    using Live::Engine::Broadcast::BroadcastManager;
    auto& live = Live::Adapter::GameToLive::Inst();
    EXPECT_EQ(BroadcastManager::ShowBroadcastLive(1), BroadcastManager::TooSoon);
    // A start right after the game's begin is refused as too soon; the same call is accepted after
    // these 19 seconds.
    Play(19);
    EXPECT_EQ(BroadcastManager::ShowBroadcastLive(1), BroadcastManager::Accepted);
    Play(1);
    EXPECT_EQ(CommandsWith("setGameRoleInfo"), 1);
    EXPECT_EQ(BroadcastManager::ShowBroadcastLive(1), BroadcastManager::AlreadyStarted);

    // A message that can't be parsed must not keep the following ones from being handled.
    live.RERE3DMessageBack(1, "{broken");
    live.RERE3DMessageBack(1, R"({"methodId": "tarnVideoLiveConvertor", "func": "ticketExpiredEvent", "event": "1"})");
    // The ticket is delivered twice but may be passed on just once.
    for (int i = 0; i < 2; ++i) live.RERE3DMessageBack(1, R"({"methodId": "getUserTicket", "result": "top-secret"})");
    Play(1);
    EXPECT_EQ(CommandsWith("top-secret"), 1);

    constexpr char Expired[] = R"({"methodId": "tarnVideoLiveConvertor", "func": "ticketExpiredEvent", "event": 1})";
    live.RERE3DMessageBack(1, Expired);
    // The kit closes between the expiry and the arrival of the new ticket, so the ticket that was
    // asked for has to be dropped when it comes.
    live.RERE3DMessageBack(1, R"({"methodId": "tarnVideoLiveConvertor", "func": "closeSDKEvent", "event": 1})");
    live.RERE3DMessageBack(1, R"({"methodId": "getUserTicket", "result": "too-late"})");
    EXPECT_EQ(CommandsWith("too-late"), 0) << "it would open the closed kit again";

    // The whole log is searched, not only the last lines, since the ticket could be written at any
    // step above.
    for (const auto& line : log.lines) EXPECT_EQ(line.text.find("top-secret"), std::string::npos) << line.text;

    // From this call on an expiry must not lead to a new ticket for the kit, even before its
    // closing is confirmed. The started flag is looked at only after a second.
    live.CloseLiveAll();
    live.RERE3DMessageBack(1, Expired);
    live.RERE3DMessageBack(1, R"({"methodId": "getUserTicket", "result": "unwanted"})");
    EXPECT_EQ(CommandsWith("unwanted"), 0) << "the player has stopped it, though the kit is still closing";
    Play(1);
    EXPECT_FALSE(BroadcastManager::m_IsTarnBroadcastLiveStarted);

    // The flag is set by hand to stand for a broadcast left over from before a restart. The
    // closing message then arrives through the login kit's callback object, which has to clear the
    // flag as well.
    BroadcastManager::m_IsTarnBroadcastLiveStarted = true;
    SDK::HubSdk::SdkLoginManager::Instance().EnablePreLogin = true;
    AppFacade::hubSdkManager->gameObject().GetComponent<KrHubSdk::RerE3dCallbackMessage>()->OnExtendFuncCallback(
        R"({"methodId": "tarnVideoLiveConvertor", "func": "closeSDKEvent", "event": 1})");
    SDK::HubSdk::SdkLoginManager::Instance().EnablePreLogin = false;
    EXPECT_FALSE(BroadcastManager::m_IsTarnBroadcastLiveStarted) << "a broadcast outlives a restart, and may end in the launcher";
}

TEST_ALONE(SampleGame, LiveEventsAndChatSurviveBadInput)
{
    using namespace Live::Engine;
    constexpr auto type = Main::EnumEventType::OnPlayerSizeChange;
    int sum = 0;
    // The callback has a name because removing it takes the same object that was added; two equal
    // lambdas would be strangers to each other.
    const Callback<void(int)> add = [&](int size) { sum += size; };
    // A listener without a parameter is registered for the same event, but a broadcast with a
    // number must pass it over.
    Main::EventManager::AddListener(type, Callback<void()>([] { FAIL(); }));
    // This listener removes the next one in the middle of a broadcast. The broadcast under way
    // still reaches it and adds 1, the second one doesn't, so the sum is 1 and not 11.
    Main::EventManager::AddListener(type, Callback<void(int)>([&](int) { Main::EventManager::RemoveListener(type, add); }));
    Main::EventManager::AddListener(type, add);
    Main::EventManager::Broadcast(type, 1);
    Main::EventManager::Broadcast(type, 10);
    EXPECT_EQ(sum, 1);

    std::string sent;
    // The comma keeps the text and then returns 0 as the result.
    XTarnMsg::TarnMsgSDKInterface::Control = [&](std::string_view json, int) { return sent = json, 0; };
    XTarnMsg::TarnMsgSDKInterface::FetchMessage = [] { return std::string(R"([{"cmd": "pub"}])"); };
    XTarnMsg::TarnMsgSDKClient::Inst().MsgSDKSub(7);
    EXPECT_EQ(sent, R"({"cmd":"sub","groups":["roomchat_7","gamechat_7"]})");
    // The message has nothing but its cmd, and must still reach the scripts, once.
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onGetMsgFromTarnSDK'].times"), 1);
}

TEST_ALONE(SampleGame, VoiceEventsReachScriptsAndFramesTakeTheMix)
{
    using namespace KallixSdk;
    struct Mix : IAudioFrameMix {
        void onAudioFrameDidRecord(const AudioFrameInfo& frame) override
        {
            // Each sample of one channel becomes 77, a value that silence can't be mistaken for.
            std::fill_n(static_cast<int16_t*>(frame.dataPtr), frame.samplesPerChannel, 77);
        }
        void onAudioFrameWillPlayback(const AudioFrameInfo&) override {}
    } mix;
    const auto kit = RealtimeVoicePeer::Define();
    // Frames now come from the kit's own thread, which is why FinishFrames is called before the
    // microphone's samples are read.
    kit->ownThread = true;
    const auto voice = GameObject::Create("Voice")->AddComponent<KallixSdkCallbackMessage>();
    // The kit's messages are addressed to a game object by its name, so this must be the name
    // given to the object above.
    KallixSdkWrapper::SetCallbackModule("Voice");
    KallixSdkWrapper::SetFrameCallbackModule("Voice");
    AudioFrameObserver::SetMix(&mix);
    // The broken message comes before the join, which shows that it costs one line in the log and
    // that later events still arrive.
    HostMessages::Post("Voice", "OnChatRoomSDKCallBack", "{broken");
    KallixSdkWrapper::JoinChannel("token", "hall", 5);
    Play(0.5);
    kit->FinishFrames();
    EXPECT_EQ(log.Take("OnChatRoomSDKCallBack调用异常"), 1);
    EXPECT_EQ(Lua<std::string>("notedCalls['dz.cmd.onKallixSdkJoinChannel'].json"), R"({"channelName":"hall","uid":5})");
    EXPECT_EQ(kit->microphone.samples.back(), 77);

    int16_t samples[2] = {};
    // Off comes first because the samples aren't cleared between the rounds. The mix leaves
    // playback frames alone, so the 77 in the second sample can only come from the recorded frame.
    for (const bool isOn : {false, true}) {
        AppFacade::kallixSdkManager->SetEnableFrameCallback(isOn);
        for (const char* key : {"onAudioFrameWillPlayback", "onAudioFrameDidRecord"})
            voice->OnFrameCallback(key, {0, 1, 48000, 2, 2, samples}, 0);
        EXPECT_EQ(samples[1], isOn ? 77 : 0);
    }

    // The mix is a local object and has to be taken out before it ends. Recorded samples are
    // silent again from then on.
    AudioFrameObserver::SetMix(nullptr);
    Play(0.1);
    kit->FinishFrames();
    EXPECT_EQ(kit->microphone.samples.back(), 0);
    // A level outside the known ones is thrown out, not passed on.
    EXPECT_THROW(KallixSdkWrapper::GetPlatformLogLevel(8), std::out_of_range);
}

TEST_ALONE(SampleGame, BothRecordersGetAllOfTheSound)
{
    const auto recorder = RecorderPeer::Define();
    Time::timeScale = 0.25f;  // slow motion doesn't slow the sound down
    const auto expectTwoSeconds = [&] {
        for (int i = 0; i < 20; ++i) {
            // Uneven frames show that the sound follows real time and not a fixed amount per
            // frame. The three add up to about 0.1 seconds, so 20 rounds make the two seconds that
            // are expected, within 0.15.
            for (const float seconds : {0.011f, 1 / 30.0f, 0.0557f}) FrameLoop::Step(seconds);
        }
        EXPECT_GE(recorder->sampleRate, 44100);
        EXPECT_NEAR(static_cast<double>(recorder->soundFrames) / recorder->sampleRate, 2, 0.15);
    };
    AppFacade::screenShotManager->StartRecord("clips", "a", {}, false, false);
    expectTwoSeconds();
    EXPECT_TRUE(recorder->isRecording());
    AppFacade::screenShotManager->StopRecord();

    AppFacade::screenShotManager->StartRecord("clips", "c", {}, false, false);  // both at once: one stops, one goes on
    AppFacade::screenRecordingManager->StartPushGameVoice();
    Play(0.5);
    // Stopping one recorder must not end the capture that the other still needs. The half second
    // before InitGameVoice may not be counted below, for 2.5 seconds would be outside the
    // tolerance.
    AppFacade::screenShotManager->StopRecord();
    AppFacade::screenRecordingManager->InitGameVoice();
    expectTwoSeconds();
    AppFacade::screenRecordingManager->StopPushGameVoice();

    int answer = 0;
    // This recording is stopped before it has begun, so its callback must never be called. The
    // request after it is refused at once with a negative code.
    AppFacade::screenShotManager->StartRecord("clips", "b", [](int) { FAIL(); }, false, true);
    AppFacade::screenShotManager->StartRecord("clips", "d", [&](int code) { answer = code; }, false, true);
    EXPECT_LT(answer, 0) << "one is about to begin";
    AppFacade::screenShotManager->StopRecord();

    recorder->startResult = -5;  // the disk is full
    AppFacade::screenShotManager->StartRecord("clips", "e", [&](int code) { answer = code; }, false, true);
    Play(0.2);
    // The callback gets the recorder's own code, -5. The exchange also sets the result back to 0,
    // so that the next recordings can begin.
    EXPECT_EQ(answer, std::exchange(recorder->startResult, 0));
    log.Take("StartRecordAll, res:-5");
    // The muted recording begins first. The second request, with sound, is refused because one is
    // running, and must not switch on the sound of the first.
    for (const bool isMuted : {true, false}) {
        AppFacade::screenShotManager->StartRecord("clips", "f", [&](int code) { answer = code; }, false, isMuted);
        Play(0.2);
        EXPECT_EQ(answer == 0, isMuted) << "only the first";
        EXPECT_EQ(recorder->soundFrames, 0) << "it stays muted";
    }
    AppFacade::screenShotManager->StopRecord();
    Play(0.2);
    log.Take("vulkan record not release");
    EXPECT_FALSE(recorder->isCapturing);
    // Both belong to the whole game, so a recording that left them set would go on capturing or
    // change the output of later sound.
    EXPECT_FALSE(StreamDumpDspHelper::Inst().isCaptureStreaming());
    EXPECT_FALSE(StreamDumpDspHelper::forceDoubleSampleRateOutput);
}

TEST_ALONE(SampleGame, ARecordingOfTheGamesPictureGoesOnInTheNextScene)
{
    void* recorded = nullptr;
    // Keeps the last picture handed to the native recorder, to compare it with the one that the
    // camera effects render into.
    NativeLibraries::Find("ScreenShot").Function("SetEngineVulkanImage", [&](void* image) { recorded = image; });
    const auto expectThePicture = [&] {
        EXPECT_EQ(recorded, AppFacade::cameraEffectManager->StartTarnLiveRecord(true)->NativeHandle());
    };
    AppFacade::screenShotManager->StartRecord("clips", "a", {}, true, true);
    Play(0.5);
    expectThePicture();
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    Run("dz.cmd.changeScene(6)");
    // Waits up to 30 seconds until the old camera is destroyed and the scripts have a player
    // again. The scripts are only asked once the camera is gone.
    for (int second = 0; second < 30 && (camera || !Lua<bool>("dz.me ~= nil")); ++second) Play(1);
    // Without this the check below could pass with the picture of the old scene.
    ASSERT_FALSE(camera);
    Play(1);
    expectThePicture();
    AppFacade::screenShotManager->StopRecord();
    log.Take("vulkan record not release");
}

TEST_ALONE(SampleGame, ARestartEndsEachRecordingAndForgetsItsFolder)
{
    const auto recorder = RecorderPeer::Define();
    // Begins the screen recording, the pushing of game sound and the recording to a file, so that
    // the restart meets all three. InitPath comes before StartRecord, whose path is returned for
    // comparison.
    const auto record = [] {
        AppFacade::screenShotManager->StartRecord("clips", "a", {}, true, false);
        AppFacade::screenRecordingManager->StartPushGameVoice();
        AppFacade::screenRecordingManager->InitPath("clips", "");
        return AppFacade::screenRecordingManager->StartRecord("a.mp4", R"({"methodId": "startRecord"})");
    };
    const std::string path = record();
    Play(0.2);
    EXPECT_TRUE(recorder->isRecording());
    // The marker is a global of the running scripts. Once it is missing, the scripts have really
    // been started anew, which the wait below relies on.
    Run("hasRunBefore = true Draxen.CommonInterface.ChangeToGameClean()");
    Play(1);
    ASSERT_TRUE(PlayUntil("not hasRunBefore and dz and dz.me"));
    log.Take("vulkan record not release");
    EXPECT_FALSE(recorder->isCapturing || recorder->isRecording());
    EXPECT_FALSE(StreamDumpDspHelper::Inst().isCaptureStreaming());
    // The same calls give the same path only if nothing of the earlier folder is left over.
    EXPECT_EQ(record(), path);
}

TEST_ALONE(SampleGame, TheWindowsRecorderNeedsItsSettingsAndRemembersAFailedSetup)
{
    using namespace Kerrow::QXV1::ScreenShot;
    DeviceCaps::current().api = GraphicsApi::Direct3D11;
    NativeLibraries::Define("WinTarnRecord").AcceptAll();
    NativeLibrary& library = NativeLibraries::Define("TarnGameRecord64").AcceptAll();
    // The library reports 15 states during the call itself and then fails, so the reports are
    // there before Setup has returned.
    library.Function("InitGameRecord", [](const char*, void (*report)(const char*)) {
        for (int i = 0; i < 15; ++i) report("state");
        return -1;
    });
    int reports = 0;
    ScreenShot::Inst().onGameRecordStateCode.Add([&](std::string_view) { ++reports; });

    const auto recorder = Make<ScreenShotWin>();
    EXPECT_EQ(recorder->Setup("{}"), -1);
    // The second call returns the remembered failure. If it asked the library again, another 15
    // reports would come and the total at the end would not be 15.
    EXPECT_EQ(recorder->Setup("{}"), -1);
    FrameLoop::Step(FRAME);
    // One frame hands on ten reports at most, so five of the 15 are still waiting.
    EXPECT_EQ(reports, 10);
    // Without the settings of the sound a capture is refused with a code of its own, and the log
    // says why.
    EXPECT_EQ(recorder->StartCapture(), -2);
    EXPECT_EQ(log.Take("not set audioSample"), 1);

    recorder->InitGameVoice(48000, 1, 16, -1, -1);
    recorder->SetTexture(New<RenderTexture>(4, 4, 0), false, false, 0, false);
    EXPECT_EQ(recorder->StartCapture(), 0);
    // The text is compared as a whole, so the names, the order and the form of the values all
    // count. The width and height are 1920 and 1080 although the texture given is 4 by 4.
    EXPECT_EQ(library.calls.back().args[0].AsText(),
              R"({"audioSampleRate":48000,"audioChannelCount":1,"audioBitsPerSample":16,"recordQuality":1,"captureType":1,)"
              R"("sharedHandle":0,"inputWidth":1920,"inputHeight":1080,"canUseSoftEncode":1})");
    recorder->UnInit();
    Play(0.1);
    // The five waiting reports are still delivered after UnInit.
    EXPECT_EQ(reports, 15);
}

TEST_ALONE(SampleGame, VoiceCommandsKeepTheKitsNamesAndArguments)
{
    using Kit = KallixSdk::KallixSdkWrapper;
    // Each entry pairs a command with the kit's method and its arguments as JSON. Commands must
    // return 0, so answers of true are turned round and the connection state is taken relative to
    // Disconnected. Some entries pin down details: EnableEarback sends a volume of 100 that the
    // caller didn't give, an id of 5000000000 must not be cut to 32 bits, and the sub-stream frame
    // leaves out arguments that the Java method doesn't take.
    const std::pair<std::function<int()>, const char*> cases[] = {
        {[] { return Kit::SetAudioProfile(5, 3); }, "setAudioProfile[5,3]"},
        {[] { return Kit::EnableLocalAudio(true); }, "enableLocalAudio[true]"},
        {[] { return Kit::SetRecordDeviceMute(true); }, "setRecordDeviceMute[true]"},
        {[] { return Kit::SetPlayoutDeviceMute(true); }, "setPlayoutDeviceMute[true]"},
        {[] { return int{!Kit::IsRecordDeviceMute()}; }, "isRecordDeviceMute[]"},
        {[] { return int{!Kit::IsPlayoutDeviceMute()}; }, "isPlayoutDeviceMute[]"},
        {[] { return Kit::SetSpeakerphoneOn(true); }, "setSeakerphoneOn[true]"},  // spelled so
        {[] { return int{!Kit::IsSpeakerphoneOn()}; }, "isSpeakerphoneOn[]"},
        {[] { return Kit::AdjustRecordingSignalVolume(400); }, "adjustRecordingSignalVolume[400]"},
        {[] { return Kit::AdjustPlaybackSignalVolume(100); }, "adjustPlaybackSignalVolume[100]"},
        {[] { return Kit::EnableEarback(false); }, "enableEarback[false,100]"},
        {[] { return Kit::SetEarbackVolume(50); }, "setEarbackVolume[50]"},
        {[] { return Kit::EnableAudioVolumeIndication(true, 300); }, "enableAudioVolumeIndication[true,300]"},
        {[] { return Kit::SetBoolParameter("k", true); }, R"(setBooleanParameter["k",true])"},
        {[] { return Kit::SetIntParameter("k", 1); }, R"(setIntParameter["k",1])"},
        {[] { return Kit::SetStringParameter("k", "v"); }, R"(setStringParameter["k","v"])"},
        {[] { return Kit::SetChannelProfile(1); }, "setChannelProfile[1]"},
        {[] { return Kit::SetClientRole(1); }, "setClientRole[1]"},
        {[] { return Kit::MuteLocalAudioStream(true); }, "muteLocalAudioStream[true]"},
        {[] { return Kit::SubscribeRemoteAudioStream(5'000'000'000, true); }, "subscribeRemoteAudioStream[5000000000,true]"},
        {[] { return Kit::SubscribeAllRemoteAudioStreams(false); }, "subscribeAllRemoteAudioStreams[false]"},
        {[] { return Kit::SetExternalAudioSource(true, 48000, 1); }, "setExternalAudioSource[true,48000,1]"},
        {[] { return Kit::SetExternalSubStreamAudioSource(true, 48000, 2); }, "setExternalSubStreamAudioSource[true,48000,2]"},
        {[] { return Kit::EnableLocalSubStreamAudio(true); }, "enableLocalSubStreamAudio[true]"},
        {[] { return Kit::PushExternalSubStreamAudioFrame(0, 1, 48000, 2, 2, nullptr, "pcm!", 9); },
         R"(pushExternalSubStreamAudioFrame["pcm!",48000,1,2,9])"},
        {[] { return Kit::SetAudioEffectPreset(2); }, "setAudioEffectPreset[2]"},
        {[] { return Kit::SetVoiceBeautifierPreset(3); }, "setVoiceBeautifierPreset[3]"},
        {[] { return Kit::ResetRecordingAudioFrameParameters(); }, "resetRecordingAudioFrameParameters[]"},
        {[] { return Kit::ResetPlaybackAudioFrameParameters(); }, "resetPlaybackAudioFrameParameters[]"},
        {[] { return Kit::UploadSdkInfo(); }, "uploadSdkInfo[]"},
        {[] { return Kit::StartAudioDump(); }, "startAudioDump[]"},
        {[] { return Kit::StopAudioDump(); }, "stopAudioDump[]"},
        {[] { return Kit::GetConnectionState() - RealtimeVoicePeer::Disconnected; }, "getConnectionState[]"},
    };
    for (const auto& [command, expected] : cases) {
        EXPECT_EQ(command(), 0) << expected;
        // The last call is the one that the command has just made. SetAudioProfile(5, 3), for
        // example, must read "kallix_setAudioProfile[5,3]".
        const JavaHost::Call& call = JavaHost::calls().back();
        EXPECT_EQ(call.method + JsonFields::ToJson(Value::Of(call.args)).Write(), std::string("kallix_") + expected);
    }
    // Three billion is above 2147483647, the largest 32-bit int, and has to be refused instead of
    // reaching the kit as a negative number.
    EXPECT_THROW(Kit::SetRecordingAudioFrameParameters(1, 3'000'000'000, 1), std::overflow_error);
}

#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "audio/voice/kallix_sdk_manager.h"
#include "audio/voice/kr_voice_manager.h"
#include "audio/voice/tarn_voice_manager.h"
#include "core/file_util.h"
#include "core/text.h"
#include "host/kits/voice_chat_peer.h"
#include "platform/kit/kr_info.h"
#include "platform/kit/rer_e3d.h"
#include "support/sample_game.h"

using namespace Draxen;

namespace
{

/// That argument of every call of the method so far.
std::vector<Value> ArgumentsOf(std::string_view method, size_t index)
{
    std::vector<Value> all;
    for (const JavaHost::Call& call : JavaHost::calls()) {
        // The bounds-checked at() throws if a recorded call has fewer arguments, so a changed
        // signature fails the test.
        if (call.method == method) all.push_back(call.args.at(index));
    }
    return all;
}

}

TEST_ALONE(SampleGame, VoiceChatHoldsCommandsBackAndReportsSpeakers)
{
    const auto peer = VoiceChatPeer::Define();
    Manager::TarnVoiceManager& chat = *AppFacade::tarnVoiceManager;
    // There is no engine yet, so the session is refused with -1 and leaves no command in the text
    // compared below.
    EXPECT_EQ(chat.CreateSession(1), -1);
    // The commands wait until the engine runs and then go out in order. The quality of 9 is sent
    // as 4, and the quote in the login info arrives escaped.
    chat.SetTarnAudioQuality(9);
    chat.StartEngine();
    chat.LoginSession(3, "a\"b");
    Play(0.5);
    std::string sent;
    for (const Value& command : ArgumentsOf("ControlMini", 0)) sent += command.AsText();
    EXPECT_EQ(sent, R"({"type":"disable-logging","disable":1}{"type":"set-mono-quality","quality":4})"
                    R"({"type":"set-ns-level","level":3}{"type":"reset-engine","session-id":0})"
                    R"({"type":"login-session","session-id":3,"info":"a\"b"})");

    chat.SetSessionEnable(3, true);
    chat.SetSpeakListSessionEnable(3, true);
    // Speaker 7 with a value of 5 is left out of the report, while speaker 8 with 9 is named.
    peer->speakers[3] = {{7, 5}, {8, 9}};
    Play(0.25);
    EXPECT_EQ(Lua<std::string>("notedCalls['dz.cmd.onTarnVoiceGetSpeakList'].text"), "8=9,");
    // Silence is reported once, as an empty list: two reports in total after a whole second
    // without speakers.
    peer->speakers.clear();
    Play(1);
    EXPECT_EQ(Lua<std::string>("notedCalls['dz.cmd.onTarnVoiceGetSpeakList'].text"), "");
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onTarnVoiceGetSpeakList'].times"), 2);

    Run(R"(local chat = Draxen.AppFacade.tarnVoiceManager
        assert(chat:CheckSessionIsEnable(3) and not chat:CheckSessionIsEnable(4))
        chat:SetEnabledSessionsPlaybackVol(80)
        chat:StartCapture(3))");
    const std::vector<Value> commands = ArgumentsOf("ControlMini", 0);
    // The volume goes to the enabled session 3. With the engine running, both commands are out
    // without another Play().
    EXPECT_EQ(commands.end()[-2].AsText(), R"({"type":"set-playback-vol","session-id":3,"percent":80})");
    EXPECT_EQ(commands.back().AsText(), R"({"type":"start-capture","session-id":3,"stereo":1})");
    chat.LogoutEnabledSessions();
    EXPECT_TRUE(peer->loggedIn.empty());

    // After Destroy() the same manager has to be able to start its engine again.
    chat.Destroy();
    chat.StartEngine();
    Play(0.5);
    EXPECT_TRUE(peer->isRunning);
}

TEST_ALONE(SampleGame, TheVoiceKitStartsOnceAndItsFailuresAreNamed)
{
    // The second InitSDK must not reach the kit, so a single kallix_init call is recorded.
    Run("for _ = 1, 2 do Draxen.AppFacade.kallixSdkManager:InitSDK() end");
    ASSERT_EQ(ArgumentsOf("kallix_init", 1).size(), 1u);
    EXPECT_EQ(ArgumentsOf("kallix_init", 1)[0].AsText(), "e1f4a6b20c9d7e3f81b5d0a4c6f2e8b7");
    JavaHost::Define("com.kerrow.Morrin.chatroom.ChatRoomSDK").Method("kallix_adjustPlaybackSignalVolume", [](int v) {
        return v;
    });
    EXPECT_EQ(AppFacade::kallixSdkManager->AdjustPlaybackSignalVolume(500), 400);
    EXPECT_EQ(log.Count(LogType::Warning, "KallixSdkManager.AdjustPlaybackSignalVolume调用失败 400"), 1);
}

TEST_ALONE(SampleGame, VoiceMessagesStayInTheirFolder)
{
    Manager::KrVoiceManager& voice = *AppFacade::krVoiceManager;
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_SHARED_MEMORY, false);
    EXPECT_EQ(voice.GetFilePathByFileName("/any/a.amr"), "/any/a.amr");
    voice.StartRecord("greeting", R"({"methodId": "krVoiceStopRecord", "fileName": "a.amr"})");
    ASSERT_TRUE(PlayUntil("notedCalls['clientUtils.onRecordFinishedCallBack'].name == 'greeting'"));
    EXPECT_EQ(Lua<std::string>("notedCalls['clientUtils.onRecordFinishedCallBack'].info.duration"), "1");

    const std::string clips = voice.filePathWithoutFileName;
    EXPECT_EQ(voice.GetFilePathByFileName(clips + "/b.amr"), clips + "/b.amr");
    // Refused are a path that climbs out of the folder, a neighbour whose name merely begins like
    // it, which a plain comparison of prefixes would let pass, and a relative name that climbs
    // out.
    for (const std::string& name : {clips + "/../b.amr", clips + "2/b.amr", std::string("../b.amr")})
        EXPECT_FALSE(voice.GetFilePathByFileName(name)) << name;

    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_SHARED_MEMORY, true);
    std::string played;
    voice.onPlayFinishedCallBackAction = [&](std::string, Held<Manager::KrInfo> info) {
        played += Format("{0}:{1} ", info->status, info->fileName);
    };
    // The four results in order: the climbing name is refused with -1 and no file name, the path
    // from elsewhere is reported by its last part, the quote, backslash and line break survive the
    // JSON, and a template with doubled braces works like one with single braces.
    voice.StartPlayback("../b.amr", R"({"methodId": "krVoiceStartPlayback", "filePath": "{0}"})");
    voice.StartPlayback("/elsewhere/d.amr", R"({"methodId": "krVoiceStartPlayback", "filePath": "{0}"})");
    voice.StartPlayback("q\"\\\n.amr", R"({"methodId": "krVoiceStartPlayback", "filePath": "{0}"})");
    voice.StartPlayback("c.amr", R"({{"methodId": "krVoiceStartPlayback", "filePath": "{0}"}})");
    Play(1);
    EXPECT_EQ(played, "-1: 0:d.amr 0:q\"\\\n.amr 0:c.amr ");

    std::string results;
    const auto note = [&](std::string name, Held<Manager::KrInfo> info) {
        results += Format("{0}:{1}:{2}{3} ", name, info->key, info->fileName, info->message);
    };
    // One function notes all three kinds of result, so the text also shows their order. The upload
    // carries the name given to StartRecord, the other two their key.
    voice.onUploadFinishedCallBackAction = voice.onDownloadFinishedCallBackAction = voice.onTranslateFinishedCallBackAction =
        note;
    voice.UploadVoiceFile("a.amr", R"({"methodId": "krVoiceUpload", "filePath": "{0}"})");
    Play(1);
    KrHubSdk::RerE3d::krExtendFunc(R"({"methodId": "krVoiceDownload", "key": "voice-2"})");
    Play(1);
    KrHubSdk::RerE3d::krExtendFunc(R"({"methodId": "krVoiceTranslate", "key": "voice-2"})");
    Play(1);
    // The last entry ends in the translation's own message, so just the beginning is compared.
    EXPECT_TRUE(results.starts_with("greeting:voice-1:a.amr voice-2:voice-2:voice-2.amr voice-2:voice-2:")) << results;
    EXPECT_TRUE(voice.CheckAndRequestPermission());
    voice.WriteVoiceFileToLocal("received.amr", "clip");
    EXPECT_EQ(Utility::FileUtil::ReadFile(voice.filePathWithoutFileName + "/received.amr"), "clip");

    std::string uploads;
    for (const char* name : {"../received.amr", "lost.amr"}) {
        const auto note = [&](Held<DraXen::Http::WebResultBase> result) {
            uploads += result->isSuccess ? "stored " : "refused ";
        };
        // Both calls return 0 all the same; the refusal comes through the callback. The first name
        // leads out of the folder, and the second file was not written by this test.
        EXPECT_EQ(voice.UploadVoiceFileToFp(name, "token", note), 0);
    }
    EXPECT_EQ(uploads, "refused refused ");
}

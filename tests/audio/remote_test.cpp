/*
 * Plays sounds and banks that are fetched from a scripted network, and tells by pitch and loudness
 * which file was really heard. Each test sets the answer for a URL, starts an event and then
 * checks the recording, the files on disk and the number of requests. The fixture first makes the
 * scripts report remote sounds and banks as enabled. Other tests cover steering a sound that is
 * still loading, restarts of the sound system or the scripts, and the player for plain files.
 */
#include "audio/audio_manager.h"
#include "audio/audio_utils.h"
#include "audio/raw_type_audio_player.h"
#include "audio/remote/remote_banks.h"
#include "audio/remote/remote_sounds.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "host/codecs/crypto.h"
#include "programs/client/launcher_user.h"
#include "support/sounding_game.h"

using namespace Draxen;
using namespace Draxen::Audio;
using Utility::FileUtil;

namespace
{

class Remote : public SoundingGame
{
protected:
    void SetUp() override
    {
        SoundingGame::SetUp();
        // The script functions are replaced before the audio manager is told that the
        // configuration changed.
        Run(R"(clientUtils.checkEnableRemoteSound, clientUtils.checkEnableRemoteBank = always(true), always(true)
            clientUtils.getRemoteSoundUrl = always("https://cdn.example")
            clientUtils.getRemoteBankUrl = always("https://cdn.example")
            Draxen.AppFacade.audioManager:OnRemoteConfigChange())");
    }

    /// A file of half a second.
    std::string Tone(double hertz) const
    {
        const std::string path = folder.path + "/tone.wav";
        {
            // The inner block destroys the sink, and so closes the file, before it is read back.
            // Every call overwrites the same tone.wav, so tests that play that path get the tone
            // of the latest call.
            WavSink file(path);
            file.Begin(48000, 1);
            for (int i = 0; i < 24000; ++i) {
                const auto sample = static_cast<float>(0.1 * std::sin(2 * std::numbers::pi * hertz * i / 48000));
                file.Write(&sample, 1);
            }
        }
        return *FileUtil::ReadFile(path);
    }
    /// Plays it twice at once, until nothing waits or sounds. Returns how loud the tone was, in whole sounds.
    int PlayTwice(std::string_view event, double hertz)
    {
        Listen();
        const EventInst both[] = {RuntimeManager::CreateInstanceProxy(event), RuntimeManager::CreateInstanceProxy(event)};
        // Releasing right after the start lets each instance go once it has ended; the handles
        // still serve to ask whether it plays.
        for (const EventInst& sound : both) sound->start(), sound->release();
        EXPECT_TRUE(Await([&] { return !AudioUtils::IsPlaying(both[0]) && !AudioUtils::IsPlaying(both[1]); }));
        // One tone has an amplitude of 0.1. Two in step add up to 0.2, which times 10 gives 2; 0
        // means that the pitch was not heard.
        return Mathx::RoundToInt(heard.Loudest(hertz) * 10);
    }
};

}

TEST_ALONE(Remote, ASoundIsFetchedOnceAndOutlivesBadAnswers)
{
    const std::string event = "event:/remote/Dialog/Line01", url = "https://cdn.example/Line01.mp3";
    const std::string file = RemoteSounds::GetLocalResDir() + "Line01.mp3", first = Tone(500), second = Tone(900);
    const std::vector<HttpHeader> newer = {{"last-modified", "Fri, 01 Jan 2100 00:00:00 GMT"}};
    // The transfer breaks after 999 bytes. Nothing may sound, and the partial file must not stay
    // under the final name.
    network->Set(url, {.body = first.substr(0, 999), .error = "reset"});
    EXPECT_EQ(PlayTwice(event, 500), 0);
    EXPECT_FALSE(std::filesystem::exists(file));
    network->Set(url, {.body = first, .frames = 3});
    EXPECT_EQ(PlayTwice(event, 500), 2);
    // One request for the broken round and one for the good one: two instances started together
    // share a download.
    EXPECT_EQ(Requests("GET", url), 2);

    // A file is on disk from here on. An error status, an answer that never comes and an empty
    // body with a newer date must each leave it playing and unchanged.
    network->Set(url, {.status = 503});
    EXPECT_EQ(PlayTwice(event, 500), 2);
    network->Set(url, {.stalls = true});
    EXPECT_EQ(PlayTwice(event, 500), 2);
    network->Set(url, {.body = "", .headers = newer});
    EXPECT_EQ(PlayTwice(event, 500), 2);
    EXPECT_EQ(FileUtil::ReadFile(file), first);

    network->Set(url, {.body = second, .headers = newer});
    EXPECT_EQ(PlayTwice(event, 900), 2);
    EXPECT_EQ(PlayTwice(event, 900), 2);
    // Five rounds began with a file on disk, but there were only four HEAD requests, so not every
    // round asks. The GET count rose from 2 to 4 over the same rounds, which include two answers
    // with a newer date.
    EXPECT_EQ(Requests("HEAD", url), 4);
    EXPECT_EQ(Requests("GET", url), 4);

    // UI is listed as a remote bank. People is listed too, but its place in extPackBanks takes it
    // out again.
    Run(R"(clientUtils.getRemoteSoundConfig = always({banks = {"UI", "People"}, extPackBanks = {"People"}, persistentPattern = {"Theme", 330}}))");
    RuntimeManager::InitRemoteSoundCfg();
    Run(R"(local sounds = Host.Sound.RuntimeManager
        assert(sounds.IsRemoteEvent("event:/UI/ui_button_cancel") and not sounds.IsRemoteEvent("event:/People/hello"))
        sounds.FuncResTypeInt = 77
        assert(sounds.FuncResTypeInt == 8 and sounds.ENABLE_PLAY_REMOTE_AUDIO and not sounds.EnableLocalRemoteEvent))");
    const std::string click = Tone(700);
    network->Set("https://cdn.example/ui_button_cancel.mp3", {.body = click, .frames = 300});
    EXPECT_EQ(PlayTwice("event:/UI/ui_button_cancel", 700), 2);
    // Patterns match anywhere in the name, and a number works like text: "Theme" keeps
    // MainTheme.mp3 and 330 keeps 0330UE.mp3. Line01.mp3 matches neither and is deleted.
    for (const char* kept : {"MainTheme.mp3", "0330UE.mp3"}) FileUtil::WriteFile(RemoteSounds::GetLocalResDir() + kept, first);
    Run("Draxen.AppFacade.audioManager:ClearOldRemoteSoundRes(true)");
    Play(0.2);
    EXPECT_FALSE(std::filesystem::exists(file));
    for (const char* kept : {"MainTheme.mp3", "0330UE.mp3"})
        EXPECT_TRUE(std::filesystem::exists(RemoteSounds::GetLocalResDir() + kept));
}

TEST_ALONE(Remote, ALineCountsAsSpokenUnlessItsFileNeverComes)
{
    network->Set("https://cdn.example/Line05.mp3", {.status = 404});
    network->Set("https://cdn.example/Line06.mp3", {.body = Tone(500)});
    for (const auto& [line, expected] :
         {std::pair{"Line05", VoiceStopReason::WRONG_AUDIO_CONFIG}, {"Line06", VoiceStopReason::PLAY_TO_END}}) {
        // No stop reason is negative, so -1 shows that the callback has not come yet.
        int reason = -1;
        AppFacade::audioManager->PlayVoice(0, 1, 0, true, 1, std::string("event:/remote/Dialog/") + line, 0,
                                           [&](int why) { reason = why; });
        EXPECT_TRUE(Await([&] { return reason >= 0; }));
        EXPECT_EQ(reason, static_cast<int>(expected)) << line;
    }
}

TEST_ALONE(Remote, ADownloadedSoundIsSteeredLikeAnEvent)
{
    network->Set("https://cdn.example/Line02.mp3", {.body = Tone(500), .frames = 3});
    const EventInst line = RuntimeManager::CreateInstanceProxy("event:/remote/Dialog/Line02");
    const auto hear = [&](double seconds) {
        Play(seconds);
        return heard.LevelNow(500);
    };
    // Volume and pause are set before the file has arrived, and must be applied to the sound once
    // it has loaded.
    line->setVolume(0.5f);
    line->start();
    line->setPaused(true);
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::SUSTAINING);
    ASSERT_TRUE(Await([&] { return std::filesystem::exists(RemoteSounds::GetLocalResDir() + "Line02.mp3"); }));
    // The file is there by now, so the silence comes from the pause and not from the download.
    EXPECT_EQ(hear(0.3), 0);
    line->setPaused(false);
    // Half the volume of a tone of 0.1.
    EXPECT_NEAR(hear(0.2), 0.05, 0.01);
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::PLAYING);
    line->setVolume(1);
    EXPECT_NEAR(hear(0.2), 0.1, 0.01);
    line->stop(StopMode::ALLOWFADEOUT);
    // The sound is stopped at once, even though a fade-out was allowed.
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::STOPPED);
    EXPECT_EQ(hear(0.2), 0);

    // A position set while stopped holds for the next start. From 300 ms, only 200 ms of the half
    // second remain: the tone is heard after 0.15 s and has ended by 0.25 s.
    line->setTimelinePosition(300);
    line->start();
    EXPECT_NEAR(hear(0.15), 0.1, 0.01);
    hear(0.1);
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::STOPPED);
}

TEST_ALONE(Remote, SoundsOutliveARestartOfTheSoundSystem)
{
    Run("clientUtils.getRemoteSoundConfig = always({banks = {'UI'}}) Draxen.AppFacade.audioManager:SetSoundVolume(0.5)");
    RuntimeManager::InitRemoteSoundCfg();
    // Called for the file it writes; the returned bytes are not needed.
    Tone(700);
    const auto player = Make<RawTypeAudioPlayer>(folder.path + "/tone.wav");
    player->SetBus("bus:/Sound");
    network->Set("https://cdn.example/Line03.mp3", {.stalls = true});
    const EventInst line = RuntimeManager::CreateInstanceProxy("event:/remote/Dialog/Line03");
    line->start();
    Play(0.1);
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::STARTING);
    // Switching this off restarts the sound system. The line still waiting for its download ends
    // as stopped, while the list of remote banks and the player made earlier stay usable.
    Run("Host.Sound.RuntimeManager.EnableAsyncUpdate = false");
    Play(0.1);
    EXPECT_EQ(AudioUtils::StateOf(*line), PlaybackState::STOPPED);
    EXPECT_TRUE(RuntimeManager::remoteSounds().IsRemoteEvent("event:/UI/ui_button_cancel"));

    Listen();
    EXPECT_TRUE(player->Play());
    Play(0.2);
    // A sound volume of 0.5 acts as a gain of 0.25, its square.
    EXPECT_NEAR(heard.LevelNow(700), 0.1 * 0.25, 0.002) << "at the volume that the player has chosen";
}

TEST_ALONE(Remote, EachStartOfTheScriptsIsAskedWhatIsRemoteAndIsHeard)
{
    const auto isRemote = [] { return RuntimeManager::remoteSounds().IsRemoteEvent("event:/remote/Dialog/Line04"); };
    // True only through the functions replaced in SetUp. Fresh scripts lack them, so the answer
    // must turn false after each restart below.
    EXPECT_TRUE(isRemote());
    LauncherUser::ServeSiteBeside(getenv("GAME_APPLICATION"));
    for (const char* manager : {"the first manager", "one that was made later"}) {
        // Everything is paused and muted before the scripts go, so the click heard later proves
        // that the restart lifted both.
        RuntimeManager::PauseAllEvents(true);
        RuntimeManager::MuteAllEvents(true);
        // The global marks the old script state. It is missing in the new one, so the wait below
        // cannot be satisfied by scripts that are about to end.
        Run("hasRunBefore = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not hasRunBefore and dz and dz.me"));
        EXPECT_FALSE(isRemote());

        Listen();
        RuntimeManager::PlayOneShot("event:/UI/ui_button_confirm", {});
        Play(0.2);
        EXPECT_NE(heard.Onset(0), -1) << "nobody is left to take the silence back from " << manager;
        // Prepares the second round: the sound system is restarted, and remote sounds are enabled
        // so that the new scripts have something to turn off again.
        RuntimeManager::SetEnableAsyncUpdate(false);
        RuntimeManager::remoteSounds().SetEnabled(true);
    }
}

TEST_ALONE(Remote, ABankIsReplacedOnlyByAWholeNewOne)
{
    const std::string event = "event:/UI/ui_button_confirm", url = "https://cdn.example/UI_7.bank";
    const std::string bank =
        R"({"name": "UI", "events": [{"path": "event:/UI/ui_button_confirm", "tone": 1000, "gain": 0.1, "length": 500}]})";
    const std::string md5 = Crypto::ToHex(Md5::Of(bank)),
                      banks = Utility::PUtil::persistentDataPath() + "/patch_res/AssetsExtra/FMODAssets/";
    const auto isRecorded = [&] {
        // The checksum appears in this list only when the bank has been accepted.
        return FileUtil::ReadFile(banks + "downloadedBankVersion.json")->find(md5) != std::string::npos;
    };
    const auto playAnew = [&](double hertz) {
        // A loaded bank would simply go on playing. Unloading it makes the next start choose and
        // load a file again.
        RuntimeManager::UnloadBank("UI");
        return PlayTwice(event, hertz);
    };
    const auto list = [&](std::string_view sum) {
        // An entry holds version, checksum and size. The version is also part of the file name in
        // the URL, UI_7.bank. Doubled braces come out of Format as single ones.
        FileUtil::WriteFile(banks + "remoteBankVersion.json", Format(R"({{"UI": ["7", "{0}", "{1}"]}})", sum, bank.size()));
        Run("Draxen.AppFacade.audioManager:OnResPackInstalled()");
        Play(2);
    };
    list(md5);

    // A missing file, a cut one, and a complete one with a changed tone. The last has the right
    // size, so only the checksum gives it away. Each time the old bank's 880 Hz must still be
    // heard.
    for (const ScriptedTransport::Answer& bad : {ScriptedTransport::Answer{.status = 404},
                                                 {.body = bank.substr(0, 20), .error = "reset"},
                                                 {.body = Replace(bank, "1000", "2000")}}) {
        network->Set(url, bad);
        EXPECT_GT(playAnew(880), 0);
        EXPECT_FALSE(isRecorded());
    }

    network->Set(url, {.body = bank, .frames = 3});
    // This makes UI.bank a folder, so the good download cannot be put in its place and must not be
    // recorded as installed.
    FileUtil::WriteFile(banks + "UI.bank/in the way", "x");
    playAnew(880);
    EXPECT_FALSE(isRecorded());
    std::filesystem::remove_all(banks + "UI.bank");

    const int before = Requests("GET", url);
    EXPECT_EQ(playAnew(1000), 2);
    EXPECT_EQ(playAnew(1000), 2);
    EXPECT_TRUE(isRecorded());
    std::string capitals = md5;
    // The same checksum in capitals must count as equal. Otherwise the bank would be fetched again
    // and the request count below would be higher.
    for (char& digit : capitals) digit = static_cast<char>(std::toupper(digit));
    list(capitals);
    EXPECT_EQ(playAnew(1000), 2);
    EXPECT_EQ(Requests("GET", url), before + 1);

    // The recorded version does not vouch for the file: with its contents spoilt, the new bank's
    // tone is not heard.
    FileUtil::WriteFile(banks + "UI.bank", "damaged");
    EXPECT_EQ(playAnew(1000), 0);
}

TEST_ALONE(Remote, AFilePlayerPlaysAgainAfterItsEnd)
{
    Tone(700);
    const auto player = Make<RawTypeAudioPlayer>(folder.path + "/tone.wav");
    player->SetBus("bus:/Sound");
    EXPECT_EQ(player->duration(), 0.5f);
    // The second round repeats the first after the sound has run out. Seeking to 0.25 s leaves a
    // quarter of a second, which the 0.3 s of play outlast, and the played time is then -1 again.
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(player->playedTime(), -1);
        EXPECT_TRUE(player->Play());
        EXPECT_FALSE(player->Play());
        EXPECT_TRUE(player->Seek(0.25f));
        Play(0.2);
        EXPECT_NEAR(heard.LevelNow(700), 0.1, 0.01);
        Play(0.1);
    }
    // Pause and volume are set while nothing plays. Play still succeeds, but the time stays at 0
    // until the pause is lifted.
    player->SetPause(true);
    player->SetVolume(0.5f);
    EXPECT_TRUE(player->Play());
    Play(0.2);
    EXPECT_EQ(player->playedTime(), 0);
    player->SetPause(false);
    Play(0.2);
    EXPECT_NEAR(heard.LevelNow(700), 0.05, 0.01);
    // By the check below, 0.4 s of the half second have been played, so the silence is due to the
    // mute and not to the end of the file.
    player->SetMute(true);
    Play(0.2);
    EXPECT_EQ(heard.LevelNow(700), 0);
    EXPECT_FALSE(player->SetNewResPath(folder.path + "/missing.wav"));
    EXPECT_FALSE(player->Play());
}

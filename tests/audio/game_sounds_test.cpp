/*
 * Plays sounds in the running game and checks what can be heard and which sound instances are
 * left. A test starts or changes something, lets time pass with Play and then measures a tone in
 * the recording or counts instances by event name. The sounds have tones of their own, so that one
 * can be told from another while both play. The tests cover volumes, ids, limits, voices,
 * background music, footsteps, emitters, pooled copies and spectra. Because sounds load, fade and
 * end over time, the length of each Play belongs to the expected value.
 */
#include "audio/audio_manager.h"
#include "audio/bgm_manager.h"
#include "audio/raw_type_audio_player.h"
#include "audio/spectrum/audio_source_get_spectrum_data.h"
#include "audio/studio_event_emitter.h"
#include "core/engine/pooled_copy.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/body.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "resources/pack/sound_builder.h"
#include "resources/resources_manager.h"
#include "support/sounding_game.h"

#include <numeric>

using namespace Draxen;
using namespace Draxen::Audio;

namespace
{

constexpr char Meadow[] = "event:/Music/bgm_meadow", Evening[] = "event:/Music/bgm_evening";
constexpr char Chatter[] = "event:/People/chatter", Warning[] = "event:/People/warning";
constexpr double MeadowTone = 220, EveningTone = 146.83, ChatterTone = 1200;  // each with an amplitude of 0.1

class GameSounds : public SoundingGame
{
protected:
    static AudioManager& audio() { return *AppFacade::audioManager; }
    static BgmManager& bgm() { return *AppFacade::bgmManager; }
    // Plays at the origin and returns the id, which is negative when no more sounds are allowed.
    static int PlaySound(const char* event, int type = AudioManager::SE_TYPE_UI)
    {
        return audio().PlayAudioAt(event, {}, 0, nullptr, type);
    }
    float GainAfter(double seconds, double tone)
    {
        Play(seconds);
        // The tones have an amplitude of 0.1, so 1 means full volume.
        return heard.LevelNow(tone) * 10;
    }
    // Adds the name and the reason for the end to the list, then runs the follow-up. In these
    // tests 0 is a natural end, 2 a stop, 3 a refusal, 4 an interruption and 5 a line without an
    // event.
    void Say(char name, int priority, int mode, const char* event = Warning, Callback<void()> afterwards = nullptr)
    {
        audio().PlayVoice(mode, priority, 0, true, 0.3f, event, 0, [=, this](int reason) {
            reasons += Format("{0}{1} ", name, reason);
            afterwards();
        });
    }

    std::string reasons;
};

}

TEST_ALONE(GameSounds, TheChapterCanBeHeard)
{
    Run("tour.play('audio', 0)");
    ASSERT_TRUE(PlayUntil("tour.state() == 'over'"));
    EXPECT_NE(Lua<std::string>("tour.finish()"), "");
    for (const double tone : {MeadowTone, EveningTone, 880.0, ChatterTone, 1500.0, 659.26, 130.81})
        EXPECT_GT(heard.Loudest(tone), 0.04f) << tone;
    // The smaller of the two levels counts, so both pieces must sound together, as they do in a
    // cross-fade.
    EXPECT_GT(std::min(heard.Level(MeadowTone, 2.1), heard.Level(EveningTone, 2.1)), 0.015f);
}

TEST_ALONE(GameSounds, VolumesFactorsFadesAndMutesReachTheBuses)
{
    audio().SetMusicVolume(1, false, -1);
    PlaySound(Meadow);
    EXPECT_NEAR(GainAfter(1.5, MeadowTone), 1, 0.03);
    audio().SetMusicPressedRate(0.5f, 1, false, -1);
    // The lowest rate counts, and the gain is its square: 0.2 gives 0.04. When this one is lifted,
    // the 0.5 remains and gives 0.25.
    audio().SetMusicPressedRate(0.2f, 2, false, -1);
    audio().SetMusicPressedRate(1.5f, 3, false, -1);
    EXPECT_NEAR(GainAfter(0.2, MeadowTone), 0.04, 0.01);
    audio().SetMusicPressedRate(1, 2, true, 0.5f);
    EXPECT_NEAR(GainAfter(0.7, MeadowTone), 0.25, 0.02);
    audio().SetMusicPressedRate(1, 1, false, -1);

    // At so large a time a float moves in steps of about 0.008 seconds, so a fade that kept its
    // time in one would become uneven.
    Time::time += 86403.3;  // a day of play
    Play(0.1);
    audio().SetMusicVolume(0.2f, true, 2);
    Play(1);
    // Halfway from 1 to 0.2 lies 0.6. The fade follows game time and stands still while the time
    // scale is 0.
    EXPECT_NEAR(audio().musicVolume(), 0.6, 0.02);
    Time::timeScale = 0;
    Play(1);
    EXPECT_NEAR(audio().musicVolume(), 0.6, 0.02);
    Time::timeScale = 1;
    audio().SetMusicVolume(1, false, -1);
    for (const bool fade : {true, false}) audio().SetMusicVolume(NAN, fade, 0.1f);
    audio().SetVolumeMain(NAN);
    audio().OnFocus(true);
    EXPECT_NEAR(GainAfter(0.5, MeadowTone), 1, 0.03) << "what is no number changes nothing";
    EXPECT_EQ(audio().musicVolume(), 1);
    audio().SetMusicVolume(0.5f, true, 0.1f);
    EXPECT_NEAR(GainAfter(0.5, MeadowTone), 0.25, 0.02);
    audio().SetMusicVolume(1, false, -1);

    audio().OnEnterCutscene();
    EXPECT_EQ(GainAfter(0.2, MeadowTone), 0);
    audio().OnExitCutscene();
    audio().OnFocus(false);
    EXPECT_EQ(GainAfter(0.2, MeadowTone), 0);
    // There is no new OnFocus(true) here, so lifting the background mute has to bring the sound
    // back by itself.
    audio().MuteBackgroundAudio(false);
    audio().SetProfileState(true);
    EXPECT_NEAR(GainAfter(1.2, MeadowTone), 1, 0.03);
    EXPECT_GE(audio().totalInstCnt, 1);
}

TEST_ALONE(GameSounds, IdsEndWithTheirSoundsAndCallbacksMayPlayAndStop)
{
    // Gives the sounds from the start of the game time to end, as the places are counted below.
    Play(2);
    std::string calls;
    int second = -1;
    const int first = PlaySound(Meadow);
    // The sound is stopped from its own start callback, and the next one is played from the stop
    // callback. Each may run just once.
    const auto onStart = [&] {
        calls += "start ";
        audio().StopAudio(first);
    };
    const auto onStop = [&] {
        calls += "stop ";
        second = PlaySound(Evening);
    };
    audio().SetAudioCallback(first, onStart, onStop);
    Play(3.5);
    EXPECT_EQ(calls, "start stop ");
    // The id of an ended sound has no position any more.
    EXPECT_EQ(audio().GetTimelineById(first), -1);
    audio().SetTimelineById(second, 1.5f);
    EXPECT_EQ(audio().GetTimelineById(second), 1.5f);

    int normal = 0;
    while (PlaySound(Warning, AudioManager::SE_TYPE_NORMAL) >= 0) ++normal;
    const int limit = AppFacade::qualityManager->GetMaxSoundEffectCount();
    // The second piece still holds one place, so normal sounds get one fewer than the limit.
    EXPECT_EQ(normal, limit - 1);
    std::set<int> ids;
    for (int id; (id = PlaySound(Warning)) >= 0;) ids.insert(id);
    // Interface sounds go on to 128 in total: 1 + (limit - 1) + (128 - limit). The ended first id
    // isn't given out again among them.
    EXPECT_EQ(std::ssize(ids), 128 - limit);
    EXPECT_FALSE(ids.contains(first));

    Play(2);
    // A parameter can be passed only after the shared name and value arrays are registered, so the
    // first call fails. An unknown entity gives -1, and with a known one the shared 50 reaches the
    // sound.
    Run(R"(local audio = Draxen.AppFacade.audioManager
        assert(not pcall(audio.PlayAudioBind, audio, "event:/Music/Piano_49", dz.me.id, 1))
        local _, keyAccess = share(4, "Velo")
        local _, valueAccess = share(4, 50)
        audio:RegAudioParamAccess(keyAccess, valueAccess)
        assert(audio:PlayAudioBind("event:/Music/Piano_49", 4040404, 1) == -1)
        note = audio:PlayAudioBind("event:/Music/Piano_49", dz.me.id, 1))");
    float velocity = 0;
    audio().GetEventById(Lua<int>("note"))->getParameterByName("Velo", velocity);
    EXPECT_EQ(velocity, 50);
}

TEST_ALONE(GameSounds, ScriptsSteerASoundByItsId)
{
    // From here on the use of banks is noted under this name. The notes are written when it is
    // switched off, with the event beside its bank.
    AppFacade::resManager->EnableGamePlayResCollect(true, "sounds");
    Run(R"(audio, sounds = Draxen.AppFacade.audioManager, Host.Sound.RuntimeManager
        assert(audio:GetAudioLength("event:/Ambient/wind") == 4 and audio:GetAudioLength("event:/Nothing") == -1)
        assert(sounds.GetBankNameOfEvent("event:/Ambient/wind") == "Ambient" and not sounds.GetEventIs3D("event:/Ambient/wind"))
        audio:WarmUpEvent("event:/Ambient/wind")
        assert(sounds.IsBankLoading("Ambient")))");
    Play(0.1);
    Run(R"(assert(not sounds.IsBankLoading("Ambient") and not sounds.AnyBankLoading())
        local _, names = share(2, "height")
        local _, values = share(2, 30)
        audio:RegAudioParamAccess(names, values)
        wind = audio:PlayAudioAt("event:/Ambient/wind", Vector3(0, 0, 0), 0, nil, 2)
        audio:SetVolumeById(wind, 0.5)
        audio:SetParameterById(wind, 1)
        thunder = audio:PlayAudioAt("event:/People/hello", Vector3(0, 0, 0), 0, nil, 2))");
    const EventInst wind = audio().GetEventById(Lua<int>("wind"));
    float height = 0;
    wind->getParameterByName("height", height);
    EXPECT_EQ(height, 30);
    // The volume of a single sound goes straight into the gain, unlike the squared volumes of the
    // buses.
    EXPECT_NEAR(GainAfter(1, 110), 0.5, 0.03);
    AppFacade::resManager->EnableGamePlayResCollect(false, "");
    std::string used;
    for (const auto& file : std::filesystem::directory_iterator(Utility::PUtil::persistentDataPath() + "/event_logs")) {
        if (file.path().filename().string().starts_with("sounds_")) used += *Utility::FileUtil::ReadFile(file.path());
    }
    EXPECT_NE(used.find("Ambient;event:/Ambient/wind\n"), used.npos) << used;
    EXPECT_NE(used.find("FMODAssets/Ambient.bank\n"), used.npos) << used;

    const float ground = AppFacade::me()->positionAgent->position().y;
    // The parameter holds the player's height above the given level. It is 30 already, so 29 is
    // too near to change it, while 40 is taken over.
    for (const float above : {29.0f, 40.0f}) {
        Run(Format("audio:SetAudioBoundHeight(dz.me.id, wind, {0})", ground - above));
        Play(1.1);
        wind->getParameterByName("height", height);
        EXPECT_NEAR(height, above == 29 ? 30 : 40, 0.01) << "small changes don't count";
    }

    Run("sounds.MuteAllEvents(true)");
    EXPECT_EQ(GainAfter(0.2, 110), 0);
    Run("sounds.MuteAllEvents(false) sounds.UnloadBank('Ambient')");
    EXPECT_TRUE(wind->HasEnded());

    // The flush lets the lock take effect first. Of the two unlocks the second has nothing left to
    // undo: it returns false and leaves the one warning counted below.
    Run(R"(assert(audio:LockBus("bus:/StoryCmtSound"))
        audio:FmodCmdFlush()
        assert(audio:UnLockBus("bus:/StoryCmtSound") and not audio:UnLockBus("bus:/StoryCmtSound"))
        assert(not audio:LockBus("bus:/Nothing") and not audio:UnLockBus("bus:/Nothing")))");
    EXPECT_EQ(log.Count(LogType::Warning, "FMOD LockUnLockBusBus 'bus:/StoryCmtSound' error: An argument is out of its range."),
              1);
}

TEST_ALONE(GameSounds, BeyondTheLimitOnlySoundsThatEndPlayUnattached)
{
    Transform* const player = AppFacade::me()->positionAgent.Get();
    const auto follow = [&](const char* event) {
        return audio().PlayAudioBind(event, player, 0, nullptr, AudioManager::SE_TYPE_UI);
    };
    // With the bank loaded beforehand the instances exist at once and can be counted without a
    // frame between.
    RuntimeManager::SyncLoadBank("People");
    int followers = 0;
    while (follow(Warning) != AudioManager::INVALID_AUDIO_ID) ++followers;
    EXPECT_EQ(followers, AppFacade::qualityManager->GetMaxAttachedSoundEffectCount());
    // The call that got no id has still started its sound, which ends by itself; hence one
    // instance more than followers.
    EXPECT_EQ(InstancesOf(Warning), followers + 1);
    // A loop without an id could not be stopped, so beyond the limit it isn't started at all.
    EXPECT_EQ(follow(Meadow), AudioManager::INVALID_AUDIO_ID);
    while (RuntimeManager::AttachedInstCount() > 0) Play(FRAME);
    EXPECT_EQ(InstancesOf(Meadow), 0) << "what nobody can stop must not play for ever";
    EXPECT_NE(follow(Meadow), AudioManager::INVALID_AUDIO_ID) << "the others have ended";
}

TEST_ALONE(GameSounds, AMountFallsSilentWhateverItsSoundsIdAndWithItsRider)
{
    const auto me = AppFacade::me();
    me->rideSound = Meadow;
    // The ids run downwards. This uses them up to 1, so that the ride sound gets 0, which must
    // count as a real id when it is stopped.
    while (PlaySound(Warning) > 1) {}
    me->PlayRideSound();
    EXPECT_TRUE(AudioUtils::IsPlaying(audio().GetEventById(0)));
    me->StopRideSound();
    Play(3);
    EXPECT_EQ(InstancesOf(Meadow), 0);

    me->PlayRideSound();
    Play(1);
    EXPECT_EQ(InstancesOf(Meadow), 1);
    // Removing the rider must end the sound without a call of StopRideSound.
    Run("dz.me:remove()");
    Play(3);
    EXPECT_EQ(InstancesOf(Meadow), 0);
}

TEST_ALONE(GameSounds, ARestartGivesBackWhatTheScriptsHaveTurnedDown)
{
    audio().SetMusicVolume(1, false, -1);
    // This instance comes straight from the runtime and has no id in the audio manager, so it
    // plays on through the restarts and shows the state of the bus.
    const EventInst music = RuntimeManager::CreateInstanceProxy(Meadow);
    music->start();
    for (int restart = 0; restart < 2; ++restart) {
        Run("assert(Draxen.AppFacade.audioManager.visualizeMgr:StartGrabFmodSpectrumFrame('bus:/Music', 512))");
        audio().SetMusicPressedRate(0.5f, 7, false, -1);
        audio().SetMusicVolume(0, true, 1);
        audio().OnEnterCutscene();
        audio().MuteMusic(true);
        EXPECT_EQ(GainAfter(0.2, MeadowTone), 0);
        // The volume itself is back at 1 before the restart. What Destroy has to lift are the
        // pressed rate, the cutscene and the mute, any of which would keep the music down.
        audio().SetMusicVolume(1, true, 0.01f);
        Play(0.1);
        audio().Destroy();
        EXPECT_NEAR(GainAfter(1.5, MeadowTone), 1, 0.03);
    }
}

TEST_ALONE(GameSounds, ARestartEndsWhatTheScriptsPlay)
{
    {
        // The scope ends the writer before the player opens the file. 200,000 samples at 48,000 a
        // second last about 4.2 seconds, longer than the 3 that pass before it is checked.
        WavSink file(folder.path + "/song.wav");
        const std::vector<float> song(200'000, 0.1f);
        file.Begin(48000, 1);
        file.Write(song.data(), 200'000);
    }
    const auto song = audio().CreateRawTypeAudioPlayer(folder.path + "/song.wav");
    song->Play();
    PlaySound(Meadow);
    Say('a', 1, 0, Meadow);
    bgm().PlayBgm(Meadow, {}, {}, true, -1);
    Play(2);
    bgm().PlayBgm(Evening, {}, {}, true, 4);
    Play(1);
    // The sound, the voice and both pieces of music, as the cross-fade of 4 seconds has run for
    // just one.
    EXPECT_EQ(InstancesOf("event:/"), 4);
    EXPECT_TRUE(song->isPlaying());
    bgm().SetGlobalBgmCrossFadeDefaultDuration(0);
    audio().Destroy();
    bgm().Destroy();
    Play(2);
    EXPECT_EQ(InstancesOf("event:/"), 0);
    EXPECT_FALSE(song->isPlaying());
    // A restart doesn't report to the callback, which may belong to scripts that are gone.
    EXPECT_EQ(reasons, "");
    // -1 asks for the default duration. It was set to 0 before the restart, so the old piece would
    // be gone at once if Destroy kept that value.
    for (const char* piece : {Meadow, Evening}) bgm().PlayBgm(piece, {}, {}, false, -1);
    Play(0.1);
    EXPECT_EQ(InstancesOf(Meadow), 1) << "it fades again, and isn't cut off";
}

TEST_ALONE(GameSounds, ALoopEndsWithTheObjectThatItFollows)
{
    const std::string sources = folder.path + "/sounds";
    std::filesystem::copy(std::string(getenv("GAME_SOURCES")) + "/sounds", sources);
    Utility::FileUtil::WriteFile(sources + "/Brook.json", R"({"name": "Brook", "events": [
        {"path": "event:/Brook/loop", "tone": 100, "flags": 1, "length": 500},
        {"path": "event:/Brook/splash", "tone": 100, "flags": 5, "length": 900}]})");
    Pack::SoundBuilder::Build(sources, Utility::PUtil::persistentDataPath() + "/res/FMODAssets");
    RuntimeManager::InitFmodEnv();
    Play(0.1);
    // The brook is destroyed once before the new bank has loaded and once after. In both cases the
    // loop must end, while the splash is heard to its end.
    for (const bool isLoaded : {false, true}) {
        const Ref<GameObject> brook = GameObject::Create("Brook");
        for (const char* event : {"event:/Brook/loop", "event:/Brook/splash"})
            audio().PlayAudioBind(event, &brook->transform(), 0, nullptr, AudioManager::SE_TYPE_UI);
        if (isLoaded) Play(0.1);
        DestroyNow(brook.Get());
        Play(0.3);
        EXPECT_EQ(InstancesOf("event:/Brook/loop"), 0);
        EXPECT_EQ(InstancesOf("event:/Brook/splash"), 1);
        // Lets the splash end before the next round counts again.
        Play(2);
    }
}

TEST_ALONE(GameSounds, EachVoiceEndsOnceByItsPriority)
{
    constexpr int Drop = 0, Queue = 1, Interrupt = 2;
    Say('a', 3, Drop, Chatter);
    Play(1.1);
    // In Drop mode the priorities decide: b equals a and is refused, f below is weaker than e and
    // waits in spite of its mode, and l at the end is stronger than j and cuts it off.
    Say('b', 3, Drop);
    Say('c', 3, Queue);
    Say('d', 1, Interrupt);
    Say('e', 3, Interrupt);
    EXPECT_EQ(std::exchange(reasons, ""), "b3 a4 c4 d4 ");
    Say('f', 2, Drop, "");
    // Lines said from the callback of an ending line are taken up in turn, even when nested.
    Say('g', 2, Drop, Warning, [&] { Say('h', 9, Drop, Warning, [&] { Say('i', 0, Queue); }); });
    Play(10);
    EXPECT_EQ(std::exchange(reasons, ""), "e0 f5 g0 h0 i0 ");
    for (const char name : {'x', 'y'}) Say(name, 0, Drop);
    Play(3);
    EXPECT_EQ(std::exchange(reasons, ""), "y3 x0 ") << "silence has the priority 0, but drops nobody";

    // q has ended when its callback runs, so r doesn't meet a line of equal priority and isn't
    // dropped. It is a loop and needs the stop.
    Say('p', 4, Queue), Say('q', 4, Queue, Warning, [&] { Say('r', 4, Drop, Meadow); });
    Play(8);
    audio().StopVoice();
    Time::timeScale = 0;
    // The sounds go on while game time stands still. When t is said, s is over: it must get its 0
    // and must not block t.
    for (const char name : {'s', 't'}) Say(name, 4, Drop), Play(2);
    Time::timeScale = 1;
    Play(1.1);
    EXPECT_EQ(std::exchange(reasons, ""), "p0 q0 r2 s0 t0 ")
        << "a line meets only those that still speak or wait, and one that has ended is told so";

    // The callback stops the voices while l is taking over from j. In spite of this and the stop
    // that follows, each line may report only once.
    Say('j', 1, Drop, Chatter, [] { audio().StopVoice(); });
    Say('k', -1, Drop, Chatter);
    Say('l', 5, Drop);
    audio().StopVoice();
    EXPECT_EQ(reasons, "j4 k2 l2 ");

    Say('m', 2, Drop, Meadow);
    Play(1.1);
    // A line of negative priority is a background voice. It begins beside the one that speaks and
    // is turned down at once to the 0.3 that Say passes.
    Say('n', -1, Drop, Chatter);
    EXPECT_NEAR(GainAfter(0.5, ChatterTone), 0.3, 0.02);
}

TEST_ALONE(GameSounds, ABackgroundVoiceIsTurnedDownWhileAnotherSpeaks)
{
    constexpr int Drop = 0;
    // Frames of 0.3 seconds show that the volume also reaches its goal when a step is large; 25 of
    // them are 7.5 seconds.
    const auto gainAfterLongFrames = [&] {  // a frame's worth of the way once a second
        for (int frame = 0; frame < 25; ++frame) FrameLoop::Step(0.3f);
        return GainAfter(0.2, MeadowTone);
    };
    audio().SetMusicVolume(1, false, -1);
    Say('a', -1, Drop, Meadow);
    EXPECT_NEAR(GainAfter(2, MeadowTone), 1, 0.03);
    Say('b', 2, Drop, Evening);
    EXPECT_NEAR(gainAfterLongFrames(), 0.3, 0.02);
    // It cuts off b and ends by itself within the long frames, so nobody speaks over the
    // background voice any more.
    Say('c', 9, Drop, Warning);
    EXPECT_NEAR(gainAfterLongFrames(), 1, 0.03);
    EXPECT_EQ(reasons, "b4 c0 ");
}

TEST_ALONE(GameSounds, MusicCrossFadesAndIsTakenUpAgain)
{
    audio().SetMusicVolume(1, false, -1);
    bgm().PlayBgm(Meadow, {}, {}, true, -1);
    Play(2);
    bgm().PlayBgm(Evening, {}, {}, true, 3);
    // After 1.55 of 3 seconds both pieces are near half. The music fades evenly, without the
    // square of the bus volumes.
    EXPECT_NEAR(GainAfter(1.55, EveningTone), 0.5, 0.05);
    EXPECT_NEAR(GainAfter(0, MeadowTone), 0.5, 0.05);
    EXPECT_NEAR(GainAfter(2, MeadowTone), 0, 0.01);
    bgm().PlayCachedBgm();
    // The first piece has run on in silence: 2 + 1.55 + 2 seconds.
    EXPECT_NEAR(bgm().GetBgmTimelinePos(), 5.5, 0.2);
    EXPECT_NEAR(GainAfter(2.2, MeadowTone), 1, 0.03);
    EXPECT_EQ(InstancesOf(Evening), 0);
    bgm().PlayBgm(std::nullopt, {}, {}, true, -1);
    EXPECT_EQ(GainAfter(2.2, MeadowTone), 0);
    EXPECT_EQ(InstancesOf(Meadow), 0);
    EXPECT_FALSE(bgm().StopBgm());

    // With a default of 0 the request with -1 cuts over at once, so nothing is left of the first
    // piece.
    bgm().SetGlobalBgmCrossFadeDefaultDuration(0);
    bgm().PlayBgm(Meadow, {}, {}, false, -1);
    bgm().PlayBgm(Evening, {}, {}, false, -1);
    bgm().SetBgmTimelinePos(4);
    EXPECT_NEAR(GainAfter(0.5, EveningTone), 1, 0.03);
    EXPECT_NEAR(bgm().GetBgmTimelinePos(), 4.5, 0.1);
    EXPECT_EQ(InstancesOf(Meadow), 0);
    bgm().StopBgm();

    int stops = 0;
    // The first end starts a piece from inside the callback, and the second does nothing. Two
    // stops show that the replayed piece was followed to its end too.
    bgm().actionBgmStopped = [&] { stops++ ? void() : bgm().PlayBgm(Warning, {}, {}, false, -1); };
    bgm().PlayBgm(Warning, {}, {}, false, -1);
    Play(3);
    EXPECT_EQ(stops, 2);
}

TEST_ALONE(GameSounds, MusicFadesInTheTimeOfItsRequestFromWhereItIs)
{
    audio().SetMusicVolume(1, false, -1);
    bgm().PlayBgm(Meadow, {}, {}, true, -1);
    Play(1);
    bgm().PlayBgm(std::nullopt, {}, {}, true, 8);
    EXPECT_NEAR(GainAfter(4.05, MeadowTone), 0.5, 0.03);
    bgm().PlayBgm(Meadow, {}, {}, true, 4);
    // It goes on from the 0.5 it had, and 4 seconds stand for the whole way from 0 to 1, so about
    // one second adds a quarter.
    EXPECT_NEAR(GainAfter(1.05, MeadowTone), 0.75, 0.03);
    Play(1);
    bgm().PlayBgm(Evening, {}, {}, true, 2);
    Play(1);
    // After one of 2 seconds both pieces are at half, but neither goes on from there: one starts
    // at 0 and the other at 1, and after a quarter of the time they are at 0.25 and 0.75.
    bgm().PlayBgm(Meadow, {}, {}, true, 4);
    EXPECT_NEAR(GainAfter(1.05, MeadowTone), 0.25, 0.03) << "it begins in silence while another sounds";
    EXPECT_NEAR(GainAfter(0, EveningTone), 0.75, 0.03) << "which fades from its full volume";
    bgm().PlayBgm(Evening, {}, {}, true, 0.1f);
    Play(1);
    bgm().StopBgm();
    // After a stop there is nothing to go on from, so the same piece starts at 0 and is at half
    // after 2 of 4 seconds.
    bgm().PlayBgm(Meadow, {}, {}, true, 4);
    EXPECT_NEAR(GainAfter(2.05, MeadowTone), 0.5, 0.03);
    Play(3);
    for (const char* piece : {Evening, Meadow}) bgm().PlayBgm(piece, {}, {}, true, 1);
    Play(1.1);
    EXPECT_EQ(InstancesOf(Evening), 0) << "nobody waits for it";
}

TEST_ALONE(GameSounds, MusicFadesToSilenceUntilTheNextPieceBegins)
{
    audio().SetMusicVolume(1, false, -1);
    bgm().PlayBgm(Meadow, {}, {}, true, -1);
    Play(1);
    bgm().PlayBgm(Evening, {}, {}, true, 3);
    Play(1.2);
    bgm().PlayBgm(std::nullopt, {}, {}, true, 4);
    // After 1.2 of 3 seconds the first piece is at 0.6 and the second at 0.4. The louder one fades
    // on, 0.1 of 4 seconds take 0.025, and the other ends at once.
    EXPECT_NEAR(GainAfter(0.1, MeadowTone), 0.58, 0.05) << "what was heard most fades from where it is";
    EXPECT_EQ(InstancesOf(Evening), 0);

    Play(0.9);
    bgm().PlayBgm(Evening, {}, {}, true, 2);
    // A piece that follows a fade to silence isn't cross-faded: it is at full volume after 0.5
    // seconds, though 2 were asked for, and the old one is gone.
    EXPECT_NEAR(GainAfter(0.5, EveningTone), 1, 0.03);
    EXPECT_EQ(InstancesOf(Meadow), 0);

    bgm().PlayBgm(std::nullopt, {}, {}, true, 2);
    Play(1);
    bgm().PlayBgm(Evening, {}, {}, true, 2);
    Play(0.2);
    bgm().PlayBgm(std::nullopt, {}, {}, true, 2);
    // It was at about half, rose for 0.2 seconds and falls again. A cut would leave 0.
    EXPECT_GT(GainAfter(0.1, EveningTone), 0.2) << "taken up on its way to silence, it fades again";
}

TEST_ALONE(GameSounds, NoMusicEndsTheCachedPieceTooUnlessThereIsNoneAlready)
{
    for (const char* last : {Evening, Warning}) {  // the warning ends by itself
        for (const char* piece : {Meadow, last}) {
            bgm().PlayBgm(piece, {}, {}, true, -1);
            Play(3);
        }
        bgm().PlayBgm(std::nullopt, {}, {}, true, -1);
        Play(3);
        // While Evening plays, silence ends it and the cached meadow. The warning has already
        // ended, so there is nothing to silence and the meadow stays cached: one instance.
        EXPECT_EQ(InstancesOf("event:/Music"), last == Warning) << last;
    }
    bgm().PlayBgm(Meadow, {}, {}, true, -1);
    EXPECT_GT(bgm().GetBgmTimelinePos(), 0.5) << "it has gone on unheard";
}

TEST_ALONE(GameSounds, MusicThatHasEndedUnheardBeginsAnew)
{
    // The chatter isn't on the music bus, so its own volume must be full for a gain of 1.
    audio().SetChatVoiceVolume(1, false, -1);
    int stops = 0;
    bgm().actionBgmStopped = [&] { ++stops; };
    bgm().PlayBgm(Chatter, {}, {}, true, 0.1f);
    Play(0.5);
    bgm().PlayBgm(Evening, {}, {}, true, 0.1f);
    // Long enough for the chatter to end while it is cached. It must then start again instead of
    // staying silent, and its unheard end doesn't count as a stop of the music.
    Play(4);
    bgm().PlayBgm(Chatter, {}, {}, true, 0.1f);
    EXPECT_NEAR(GainAfter(0.5, ChatterTone), 1, 0.03);
    EXPECT_EQ(stops, 0);
}

TEST_ALONE(GameSounds, WhoRunsStepsOnceWithEachFoot)
{
    Run("dz.me:standAt(Vector4(0, 0, -18, 90)) Draxen.AppFacade.bgmManager:StopBgm()");
    Play(2);
    Listen();
    Run("dz.me:start(dz.me.walkTo, Vector3(20, 0, -18))");
    Play(4);
    int steps = 0;
    // Steps come about 0.3 seconds apart, so the search goes on 0.15 seconds after each start and
    // doesn't find the same step twice.
    for (double at = heard.Onset(1); at > 0; at = heard.Onset(at + 0.15)) ++steps;
    EXPECT_NEAR(steps, 10, 1);  // the clip has two in 0.6 seconds

    std::set<long> energies;
    for (float ground = 0; ground < 6; ++ground) {
        Play(1);
        Listen();
        const float values[] = {ground, 1, 0.1f, 0.1f};
        audio().PlayFootstepSound(1, AppFacade::me()->positionAgent->position(), values);
        Play(0.3);
        // The sum of the squared samples, rounded to hundredths, serves as a fingerprint of the
        // sound; six grounds must give six different ones.
        energies.insert(
            std::lround(100 * std::inner_product(heard.samples.begin(), heard.samples.end(), heard.samples.begin(), 0.0)));
    }
    EXPECT_EQ(energies.size(), 6u) << "each ground has steps of its own";
}

TEST_ALONE(GameSounds, StepsAndEmittersLeaveNoInstances)
{
    constexpr char Steps[] = "event:/Fx/Character/CharacterFootSteps/ft_";
    const float values[] = {7, 1, 0.1f, 0.1f};
    // A new step must not pile up on the last one, whether the key stays the same or changes.
    for (const int key : {1, 1, 2, 2}) {
        audio().PlayFootstepSound(key, {}, values);
        Play(0.3);
        EXPECT_EQ(InstancesOf(Steps), 1);
    }
    // Without a frame between them both steps exist side by side until they are cleared.
    for (int step = 0; step < 2; ++step) audio().PlayFootstepSound(2, {}, values);
    EXPECT_EQ(InstancesOf(Steps), 2);
    audio().ClearFootstepInstance();
    for (int restart = 0; restart < 2; ++restart) {
        audio().PlayJumpSound(1, {}, {});
        audio().PlayFallSound(1, {}, {});
        Play(0.1);
        EXPECT_EQ(InstancesOf("event:/Fx"), 2);
        // Unloading the bank has to end its sounds, and the second round shows that they can be
        // played again afterwards.
        RuntimeManager::UnloadBank("Character");
    }

    const Ref<GameObject> object = GameObject::Create("Brook");
    const auto emitter = object->AddComponent<StudioEventEmitter>();
    constexpr char Hello[] = "event:/People/hello";
    emitter->Event = Hello;
    emitter->PlayEvent = EmitterGameEvent::ObjectStart;
    Play(0.1);
    emitter->bind = true;
    emitter->Event = Meadow;  // is next and has no place; this one still has
    // Many updates must attach the playing instance just once.
    for (int frame = 0; frame < 20; ++frame) emitter->UpdatePosition();
    EXPECT_EQ(RuntimeManager::AttachedInstCount(), 1);
    emitter->Event = Hello;
    emitter->Play();
    EXPECT_EQ(InstancesOf(Hello), 2);
    emitter->Stop();
    emitter->Event = Meadow;  // whose bank isn't loaded
    // Both requests wait for the bank, and the object is gone before it arrives. Nothing may begin
    // for it then.
    emitter->Play();
    emitter->Play();
    DestroyNow(object.Get());
    Play(2);
    EXPECT_EQ(InstancesOf("event:/"), 0);

    for (const auto event : {EmitterGameEvent::ObjectStart, EmitterGameEvent::ObjectDisable, EmitterGameEvent::ObjectDestroy}) {
        const Ref<GameObject> lantern = GameObject::Create("Lantern");
        const auto last = lantern->AddComponent<StudioEventEmitter>();
        last->Event = Chatter;
        last->PlayEvent = event;
        last->AllowFadeout = false;
        Play(0.1);
        DestroyNow(lantern.Get());
        Play(0.1);
        // Destroying the lantern ends a sound that began earlier, but not one that this very
        // destruction has set off.
        EXPECT_EQ(InstancesOf(Chatter), event == EmitterGameEvent::ObjectStart ? 0 : 1);
        Play(3);
    }
    const Ref<GameObject> hidden = GameObject::Create("Hidden");
    const auto early = hidden->AddComponent<StudioEventEmitter>();
    early->Event = Chatter;
    early->PlayEvent = EmitterGameEvent::ObjectDisable;
    early->AllowFadeout = false;
    hidden->SetActive(false);
    Play(0.1);
    EXPECT_EQ(InstancesOf(Chatter), 1);
    // Here the sound began when the object was hidden, so the later destruction does end it.
    // Compare the lantern, where both happen in one step.
    DestroyNow(hidden.Get());
    Play(0.1);
    EXPECT_EQ(InstancesOf(Chatter), 0);
}

TEST_ALONE(GameSounds, APooledCopySoundsAtEachUseAndOnlyThen)
{
    for (const char* sound : {Meadow, Chatter}) {
        const Ref<GameObject> torch = GameObject::Create("Torch");
        const auto emitter = torch->AddComponent<StudioEventEmitter>();
        emitter->Event = sound;
        emitter->PlayEvent = EmitterGameEvent::ObjectStart;
        // Playing once is meant for one use of the copy: after being shelved it has to sound
        // again.
        emitter->TriggerOnce = emitter->bind = true;
        emitter->AllowFadeout = false;
        PooledCopy::Note(*torch);
        for (int use = 0; use < 4; ++use) {
            torch->SetActive(true);
            Play(0.1);
            EXPECT_EQ(InstancesOf(sound), 1);
            // Two uses with each value of the last argument. Shelving detaches the sound in both
            // cases and ends the loop.
            PooledCopy::Shelve(*torch, nullptr, use < 2);
            EXPECT_EQ(RuntimeManager::AttachedInstCount(), 0);
            Play(0.1);
            EXPECT_EQ(InstancesOf(sound), sound == Chatter) << "a short one is heard to its end";
            Play(3);
        }
    }

    const Ref<GameObject> bell = GameObject::Create("Bell");
    const auto emitter = bell->AddComponent<StudioEventEmitter>();
    emitter->Event = Chatter;
    emitter->AllowFadeout = false;
    // The copy is noted with the chatter as its event, while the loop is chosen later by its user.
    PooledCopy::Note(*bell);
    for (const char* chosen : {Meadow, Chatter, Meadow}) {
        emitter->Event = chosen;
        emitter->Play();
        Play(0.1);
        // A new choice ends the loop that played before it.
        EXPECT_EQ(InstancesOf(Meadow), chosen == Meadow);
    }
    PooledCopy::Shelve(*bell, nullptr, true);
    Play(0.1);
    EXPECT_EQ(InstancesOf(Meadow), 0) << "a loop that the owner has chosen ends with his use";
}

TEST_ALONE(GameSounds, AnEmitterSoundsForThoseWithItsTag)
{
    const Ref<GameObject> shrine = GameObject::Create("Shrine"), guest = GameObject::Create("Guest");
    // High above the origin the two are alone. The guest is inside the trigger from the start but
    // has no fitting tag yet, so nothing sounds.
    for (const auto& object : {shrine, guest}) object->transform().SetPosition({0, 500, 0});
    shrine->AddComponent<SphereCollider>()->trigger = true;
    const auto emitter = shrine->AddComponent<StudioEventEmitter>();
    emitter->Event = Meadow;
    emitter->PlayEvent = EmitterGameEvent::TriggerEnter;
    emitter->StopEvent = EmitterGameEvent::TriggerExit;
    emitter->CollisionTag = "Player";
    guest->AddComponent<SphereCollider>();
    guest->AddComponent<Body>();
    Play(0.2);
    EXPECT_FALSE(emitter->IsPlaying());
    for (const char* tag : {"Player", "Other"}) {
        guest->tag = "Player";
        guest->transform().SetPosition({});
        Play(0.2);
        guest->transform().SetPosition({0, 500, 0});
        Play(0.2);
        EXPECT_TRUE(emitter->IsPlaying());
        // The tag changes while the guest is inside. On leaving, the sound stops for "Player" and
        // goes on for "Other", because the tag is compared at the exit too.
        guest->tag = tag;
        guest->transform().SetPosition({});
        Play(0.2);
        EXPECT_EQ(emitter->IsPlaying(), guest->tag != emitter->CollisionTag);
    }
    DestroyNow(shrine.Get());
    DestroyNow(guest.Get());
}

TEST_ALONE(GameSounds, ShadersGetTheBandsOfABus)
{
    const std::vector<float> ones(512, 1);
    FrequencyBands eight = FrequencyBands::Eight();
    eight.Update(std::span<const float, 512>(ones), 0.005f, 1.2f);
    // Samples weigh by their number, counted from 1; a band's sum is divided by the number of its
    // last sample and multiplied by 10. The first band gives (1 + 2) / 2 * 10 = 15, the last, with
    // samples 255 to 512, 98943 / 512 * 10.
    EXPECT_FLOAT_EQ(eight.bands[0].level, 15);
    EXPECT_FLOAT_EQ(eight.bands[7].level, 1932.48046875f);

    const Ref<GameObject> object = GameObject::Create("Lights");
    // The object is inactive until the bus is set, so the component starts with the right one.
    object->SetActive(false);
    const auto lights = object->AddComponent<AudioSourceGetSpectrumData>();
    lights->targetAudioBusName = "bus:/Dialog";
    lights->audioProfile = 0.1f;
    object->SetActive(true);
    PlaySound(Chatter);
    Play(0.5);
    const auto bands = ShaderGlobals::values().GetFloatArray("band");
    ASSERT_EQ(bands.size(), 8u);
    // At 48000 Hz each of the 1024 values covers about 23.4 Hz, so the tone of 1200 Hz falls on
    // number 51. The bands before index 4 take up the first 30 values, and that band goes on to
    // 62.
    EXPECT_EQ(std::ranges::max_element(bands) - bands.begin(), heard.rate == 48000 ? 4 : 5);
    EXPECT_EQ(Lua<int>("Draxen.Audio.AudioVisualizeManager.Inst:UpdateAndGetSpectrum('bus:/Dialog').Count"), 1024);
    // On its end the component must release the bus it has listened to, not the one that is named
    // now.
    lights->targetAudioBusName = "bus:/Music";
    DestroyNow(object.Get());
    EXPECT_TRUE(Lua<bool>("Draxen.AppFacade.audioManager.visualizeMgr:UpdateAndGetSpectrum('bus:/Dialog') == nil"));
}

TEST_ALONE(GameSounds, BandsComeOnceTheirBusIsHeardAndLeaveTheScriptsTheirSpectrum)
{
    Ref<GameObject> object = GameObject::Create("Lights");
    object->AddComponent<AudioSourceGetSpectrumData>();
    Play(0.1);
    // Nothing has used this bus yet, so there is no spectrum. It comes after the lock, although
    // the component started earlier.
    Run(R"(spectra = Draxen.AppFacade.audioManager.visualizeMgr
        assert(not spectra:UpdateAndGetSpectrum("bus:/StoryCmtMusic")))");
    audio().LockBus("bus:/StoryCmtMusic");
    Play(0.1);
    Run(R"(assert(spectra:UpdateAndGetSpectrum("bus:/StoryCmtMusic"))
        spectra:StopGrabbFmodSpectrumFrame("bus:/StoryCmtMusic"))");
    Play(0.1);
    // When a script stops the spectrum, it stays stopped while the component still exists.
    Run(R"(assert(not spectra:UpdateAndGetSpectrum("bus:/StoryCmtMusic")))");
    DestroyNow(object.Get());

    // The scripts asked first this time, so the component's coming and going must leave their
    // spectrum running.
    Run("assert(spectra:StartGrabFmodSpectrumFrame('bus:/StoryCmtMusic', 512))");
    object = GameObject::Create("Lights");
    object->AddComponent<AudioSourceGetSpectrumData>();
    DestroyNow(object.Get());
    Run("assert(spectra:UpdateAndGetSpectrum('bus:/StoryCmtMusic'))");
}

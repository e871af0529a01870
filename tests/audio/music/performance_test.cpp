/*
 * Plays scores through the sound engine and judges them by what is heard, by the event instances
 * alive and by their parameters. One fixture restarts the musicians with or without a worker
 * thread and creates pianists; a second one adds a bank with events for the techniques. Time is
 * moved by hand: FrameLoop::Step runs a frame, while TimeSource::Advance moves only the clock,
 * which is how a stalled game or a worker without frames is staged. The last tests turn to random
 * actions, huge scores, and the upload and cache of scores.
 */
#include "audio/music/musician_manager.h"
#include "audio/music/musician_player.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "resources/pack/sound_builder.h"
#include "support/sounding_game.h"
#include "update/config/update_config.h"

#include <random>
#include <set>

using namespace Draxen;
using namespace Draxen::Musician;

namespace
{

constexpr char Piano[] = "event:/Music/Piano";
constexpr double Interval = 0.01;  // between two advances

int IdOf(InstrumentKind kind)
{
    return static_cast<int>(kind) + 1;
}

class Performance : public SoundingGame
{
protected:
    static Manager::MusicianManager& musicians() { return *AppFacade::musicianManager; }

    /// As a restart of the game does it.
    static void Restart(bool useWorker)
    {
        // The old configuration and players go first, so that nothing chosen by an earlier part
        // carries over; the script then sets the worker for the new manager.
        MusicianConfig::Inst().Clear();
        musicians().Destroy();
        musicians().Init();
        Run(Format("require('game.instruments').configure({0})", useWorker ? "true" : "false"));
        Play(0.1);
    }
    static Held<MusicianPlayer> Pianist(std::string_view score)
    {
        const auto player = musicians().CreateMusicianAt(IdOf(InstrumentKind::Piano), Piano, {});
        player->LoadMMLCode(score);
        return player;
    }
    /// With a worker there is no frame at all.
    static void Advance(const MusicianPlayer& player, double seconds, bool byWorker)
    {
        // A hair above the interval, so that rounding cannot leave a step just short of it.
        constexpr double Step = Interval + 1e-6;
        for (double time = 0; time < seconds; time += Step) {
            const float before = player.playedTime();
            // With a worker only the clock moves here. The loop then waits until playedTime has
            // changed, which shows that the worker has taken this step; without the wait the clock
            // would run ahead and notes would come late. isPlaying ends the wait once the score is
            // over.
            byWorker ? TimeSource::Advance(Step) : FrameLoop::Step(Step);
            while (byWorker && player.isPlaying() && player.playedTime() == before) std::this_thread::yield();
        }
    }
    void ExpectNotesOnTime(bool useWorker)
    {
        Restart(useWorker);
        RuntimeManager::SyncLoadBank("Piano");
        const auto player = Pianist("l16 a r4 >e r4 c+ r4, r1");
        Listen();
        player->Play();
        Advance(*player, 1.8, useWorker);
        musicians().Destroy();
        // At tempo 120 a sixteenth lasts 0.125 s and r4 0.5 s, so the notes are 0.625 s apart.
        const std::pair<double, double> notes[] = {{0, 440}, {0.625, 659.26}, {1.25, 554.37}};
        for (const auto& [time, hertz] : notes) {
            // The search starts 0.2 s early so that a premature note shows up too.
            const double onset = heard.Onset(std::max(time - 0.2, 0.0));
            EXPECT_GE(onset, time);
            EXPECT_LE(onset, time + Interval + 0.001);
            EXPECT_GT(heard.Level(hertz, time + 0.07), 0.05f);
            // 1.0595 is the frequency ratio of a semitone, so this rules out the next higher
            // pitch.
            EXPECT_LT(heard.Level(hertz * 1.0595, time + 0.07), 0.01f);
        }
    }
    static float ParameterOf(std::string_view event, std::string_view name)
    {
        // Stays -1 when no instance of the event is alive; with several, the last one visited
        // decides.
        float value = -1;
        for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) {
            if (PathOf(instance) == event) instance.GetParameterByName(name, value);
        }
        return value;
    }
};

/// With a sound for every technique.
class Instruments : public Performance
{
protected:
    void SetUp() override
    {
        Performance::SetUp();
        const std::string sources = folder.path + "/sounds";
        std::filesystem::copy(std::string(getenv("GAME_SOURCES")) + "/sounds", sources);
        std::string events = R"({"path": "event:/I_Saoxian", "tone": 100, "length": 900})";
        // Format fills in the kind and turns doubled braces into single ones, so {0:D2} is left
        // for the sound builder, which makes numbered events from 30 to 60, such as
        // event:/I_CY_40.
        for (const char* kind : {"", "_Yaozhi", "_CY", "_CY1", "_CY2", "_Spiccato", "_Pizzicato", "_Male", "_Slap"}) {
            events += Format(R"(, {{"series": "event:/I{0}_{{0:D2}}", "from": 30, "to": 60, "tone": 100, "length": 900, "params":
                [{{"name": "Velo", "max": 127}}, {{"name": "Release"}}, {{"name": "Attack"}}, {{"name": "tech5", "max": 2}}]}})",
                             kind);
        }
        Utility::FileUtil::WriteFile(sources + "/I.json", R"({"name": "I", "events": [)" + events + "]}");
        Pack::SoundBuilder::Build(sources, Utility::PUtil::persistentDataPath() + "/res/FMODAssets");
        RuntimeManager::InitFmodEnv();
    }

    /// The events of a score's beginning. They stay until the next call.
    std::string Sounds(InstrumentKind kind, std::string_view score)
    {
        // Killing the previous player and letting 0.1 s pass keeps its events out of the new list.
        if (player) player->Kill();
        Play(0.1);
        RuntimeManager::SyncLoadBank("I");
        player = musicians().CreateMusicianAt(IdOf(kind), "event:/I", {});
        player->LoadMMLCode(score);
        player->Play();
        Play(FRAME);
        std::vector<std::string> paths;
        for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) {
            // The prefix has 9 characters, so event:/I_CY1_40 is listed as CY1_40. Sorting makes
            // the result independent of the order in which instances were created.
            if (PathOf(instance).starts_with("event:/I_")) paths.push_back(PathOf(instance).substr(9));
        }
        std::ranges::sort(paths);
        return Join(paths, " ");
    }

    Held<MusicianPlayer> player;
};

}

TEST_ALONE(Performance, NotesSoundOnTimeWithAndWithoutTheWorker)
{
    ExpectNotesOnTime(false);
    Play(1);
    ExpectNotesOnTime(true);
}

TEST_ALONE(Performance, PassedNotesAreSilentAndThePedalHolds)
{
    RuntimeManager::SyncLoadBank("Piano");
    // e8 starts at 1 s and is written to end at 1.25 s, but the pedal holds it until the second
    // [2] at 2.25 s. Seeking to 1 skips a and c, and 1.5 s of play leads to 2.5.
    const auto player = Pianist("a >c [2] e8 r2 [2] r2");
    player->Seek(1);
    Play(1.5);
    EXPECT_LT(std::max(heard.Loudest(440), heard.Loudest(523.25)), 0.005f);
    EXPECT_GT(heard.Level(659.26, 1.1), 0.05f);
    EXPECT_NEAR(player->playedTime(), 2.5, 0.1);
    // A new score is refused while one is playing. After 0.3 s more the pedal has been up for
    // about half a second, so e is gone.
    EXPECT_FALSE(player->LoadMMLCode("c"));
    Play(0.3);
    EXPECT_LT(heard.LevelNow(659.26), 0.001f);

    player->Stop();
    player->LoadMMLCode("a1 ?? a1");
    EXPECT_EQ(player->GetErrorCode(0), (std::vector<MusicianLib::MML::FalseCodeSeg>{{2, 4}}));
    EXPECT_FALSE(player->GetErrorCode(1));
    player->SetTempo(240);
    // At tempo 240 a whole note lasts 1 s, and there are two.
    EXPECT_EQ(player->RenewDuration(), 2);
    player->Mute();
    player->Play();
    Play(0.3);
    EXPECT_EQ(player->PlayOnlineNote(4, "a", 1, 0, 0), -1);
    EXPECT_LT(heard.LevelNow(440), 0.001f);
    player->Unmute();
    Play(1);
    // The position is now 1.3 s, so this is the second a, which began at 1 s.
    EXPECT_GT(heard.LevelNow(440), 0.05f);

    player->Stop();
    // At tempo 255 a thirty-second lasts 60 / 255 / 8 = 0.029 s, so the 28 notes are struck within
    // 0.83 s and held by the pedal. The two rests keep the score running while the instances are
    // counted.
    player->LoadMMLCode("[2] t255 l32 cdefgab>cdefgab>cdefgab>cdefgab r1 r1");
    player->Play();
    Play(1.3);
    EXPECT_EQ(InstancesOf(Piano), 20);  // of 28
}

TEST_ALONE(Performance, AfterAPauseOfTheGameOnlyWhatIsLongOverStaysSilent)
{
    Restart(false);
    RuntimeManager::SyncLoadBank("Piano");
    // The tempo belongs to a track: on the first, a1 sounds from 0.94 to 8.44 s, while the second
    // plays 20 sixteenths of 0.125 s at tempo 120 and ends at 2.5 s. The jump of the clock from
    // 0.3 to 2.8 s thus passes the whole rest of the second track but lands inside a1.
    const auto player = Pianist("t32 r8 a1, l16 cdefgab>cdefgab>c*8defga");
    int told = 0;
    player->playNoteAction = [&](int, int, int, float) { ++told; };
    player->Play();
    Play(0.3);
    // The upper half of a handle grows with each instance made and the map is sorted by handle, so
    // the last key tells how many there have been.
    const auto made = [] { return RuntimeManager::GetCurEventInstance().rbegin()->first >> 32; };  // up to the newest
    const uint64_t before = made();
    TimeSource::Advance(2.5);
    Play(0.1);
    EXPECT_EQ(InstancesOf("event:/Music/Piano_49"), 1);
    EXPECT_LE(InstancesOf(Piano), 3);  // with the one that the pause has cut
    Play(0.1);
    // The callback also comes for notes that stay silent: a1 and the 20 of the second track.
    EXPECT_EQ(told, 21);
    player->PlayOnlineNote(4, "c", 1, 0, 0);
    // One instance for a1 and one for the live note; passed notes do not even get one.
    EXPECT_LE(made() - before, 2);
}

TEST_ALONE(Performance, ShortNotesSoundAlsoInASlowGame)
{
    Restart(false);
    RuntimeManager::SyncLoadBank("Piano");
    std::string score = "t120 ";
    // a64 lasts 2 / 64 s = 31 ms, about a fifth of the 0.15 s frame, so it can begin and end
    // between two frames and must still be heard.
    for (int i = 0; i < 30; ++i) score += "a64 r4 ";
    const auto player = Pianist(score);
    player->Play();
    std::set<uint64_t> notes;
    while (player->isPlaying()) {
        FrameLoop::Step(0.15f);
        for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) {
            // Paused instances are not heard and do not count. The default of true leaves out an
            // instance whose state cannot be read, and the set counts a note once even if several
            // frames see it.
            bool isPaused = true;
            instance.GetPaused(isPaused);
            if (!isPaused && PathOf(instance).starts_with(Piano)) notes.insert(handle);
        }
    }
    EXPECT_EQ(notes.size(), 30);
}

TEST_ALONE(Performance, NotesMoveWithThePerformerAndLeaveRoomForOtherSounds)
{
    Restart(false);
    RuntimeManager::SyncLoadBank("Piano");
    const auto me = AppFacade::me();
    const auto player = musicians().CreateMusicianBind(IdOf(InstrumentKind::Piano), Piano, me->id);
    player->LoadMMLCode("t32 a1");
    const int attached = RuntimeManager::AttachedInstCount();
    player->Play();
    Play(0.2);
    // The note follows the performer without using up an attached instance.
    EXPECT_EQ(RuntimeManager::AttachedInstCount(), attached);
    const Vector3 before = me->positionAgent->position();
    me->positionAgent->SetPosition(before + Vector3(0, 40, 0));
    Play(FRAME);
    Attributes3D place{};
    for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) {
        if (PathOf(instance).starts_with(Piano)) instance.GetAttributes3D(place);
    }
    EXPECT_GT(place.position.y, before.y + 20);
}

TEST_ALONE(Performance, LiveNotesAreLimitedAndSoundAMoment)
{
    RuntimeManager::SyncLoadBank("Piano");
    const auto player = Pianist("");
    const int first = player->PlayOnlineNote(4, "c#", 1, 0, 0);
    // Though stopped at once, the note sounds on for a moment: it is there after 0.09 s and gone
    // after 0.59 s.
    player->StopOnlineNote(first);
    Play(0.09);
    EXPECT_GT(heard.LevelNow(277.18), 0.05f);
    Play(0.5);
    EXPECT_LT(heard.LevelNow(277.18), 0.001f);
    // A refused note uses up no id, so the next one is 1. Ten notes may count at a time, here the
    // nine of the loop and the first one, which is already silent.
    EXPECT_EQ(player->PlayOnlineNote(INT32_MAX, "c", 1, 0, 0), -1);
    for (int id = 1; id < 10; ++id) EXPECT_EQ(player->PlayOnlineNote(4, "d", 1, 0, 0), id);
    EXPECT_EQ(player->PlayOnlineNote(4, "e", 1, 0, 0), -1);  // the first still counts
    Play(0.7);
    EXPECT_EQ(player->PlayOnlineNote(4, "e", 1, 0, 0), 10);
    EXPECT_FLOAT_EQ(ParameterOf("event:/Music/Piano_44", "Release"), 0.5f);
    Play(5);
    for (int id = 11; id < 21; ++id) EXPECT_EQ(player->PlayOnlineNote(4, "d", 1, 0, 0), id) << "the others have died away";
    EXPECT_FALSE(musicians().CreateMusicianAt(99, Piano, {}));
}

TEST_ALONE(Instruments, TechniquesChooseTheSoundAndItsParameters)
{
    using enum InstrumentKind;
    // Sound numbers are the step minus 8: c is 48 and sounds as 40. *4 lifts b from 51 to 54, and
    // *9 adds a sound two below. Of *2 and *6 the later one chooses. The last column is what is
    // left when the script reports the sound pack as not installed; some kinds keep their
    // technique even then, such as Guzheng with *1.
    const struct {
        InstrumentKind kind;
        const char *score, *withPack, *without;
    } cases[] = {
        {Guzheng, "c*1", "Yaozhi_40", "Yaozhi_40"},
        {Pipa, "c*1", "Yaozhi_40", "40"},
        {Guzheng, "c*6*2", "CY_40", "40"},
        {Guzheng, "c*2*6", "Saoxian", "40"},
        {Guzheng, "b*4", "54", "54"},
        {Erhu, "c*2:f#*2", "CY1_40 CY2_46", "40 46"},
        {Cello, "c*24", "Pizzicato_40", "40"},
        {Violin, "c*24", "40", "40"},
        {Violin, "[4]c*2", "Spiccato_40", "40"},
        {Flute, "[4]c", "40", "40"},
        {Xiao, "c*2", "CY_40", "CY_40"},
        {Dagu, "c*15", "40", "40"},
        {Bass, "c*22*9", "Slap_38 Slap_40", "38 40"},
        {Drum, "c*8", "40", "40"},
        {Sax, "c64*10*9 r", "38 40", "38 40"},
    };
    for (const auto& c : cases) EXPECT_EQ(Sounds(c.kind, c.score), c.withPack) << c.score;
    Run("dz.cmd.isFuncResInstalled = always(false)");
    for (const auto& c : cases) EXPECT_EQ(Sounds(c.kind, c.score), c.without) << c.score;
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onFuncResMissing'].kind"), 5);

    Sounds(Violin, "v9 m44^0 [3] c*19*14");
    // The additions to volume 9 come to 6, so 15 / 18 of the range is expected, which is 105.8.
    EXPECT_NEAR(ParameterOf("event:/I_40", "Velo"), (9 + 1 + 3 + 2) / 18.0 * 127, 0.01);
    EXPECT_EQ(ParameterOf("event:/I_40", "Release"), 0.75f);
    EXPECT_EQ(ParameterOf("event:/I_40", "Attack"), 0.5f);
    Sounds(Drum, "v15 c8&v3c8");
    // The second eighth begins at 0.25 s. Being tied, it keeps the sounding instance and only
    // lowers its velocity to that of v3.
    Play(0.3);
    EXPECT_NEAR(ParameterOf("event:/I_40", "Velo"), 3 / 18.0 * 127, 0.01);

    // o7c is 84 - 8 = 76, the highest step, and the second track is one too many for this skill,
    // while a plain c is within reach. A live d would be sound 42, outside the 40 and 41 given to
    // the instrument, and is refused with -1.
    Run(R"(pianist = Draxen.Musician.MusicianPlayer.New(1, "event:/I", Vector3(0, 0, 0), false, 0)
        pianist:SetSkillInfo(6, 2, 255, 32, 1, 1)
        pianist:SetInstrumentProp(1, {40, 41})
        pianist:LoadMMLCode("o7c,d")
        assert(pianist.couldMisOctave and pianist.couldMisChannelCnt and not pianist.couldMisTempo and pianist.maxNoteStep == 76)
        pianist:LoadMMLCode("c")
        assert(not pianist.couldMistake and pianist:PlayOnlineNote(4, "d", 1, 0, 0) == -1))");

    Sounds(Drum, "r");
    player->Stop();
    player->SetSkillInfo(3, 3, 255, 32, 3, 1);
    // Which notes go wrong is left to chance, so 60 of them, about 1.8 s of music, give each
    // neighbour of 40 a chance to turn up.
    player->LoadMMLCode("t255 l32 [2]" + std::string(60, 'c'));
    player->Play();
    std::set<std::string> missed;
    // Sounds are short-lived, so the instances are gathered before every frame instead of once at
    // the end.
    for (int frame = 0; frame < 50; ++frame, Play(FRAME)) {
        for (const auto& [handle, instance] : RuntimeManager::GetCurEventInstance()) missed.insert(PathOf(instance));
    }
    std::erase_if(missed, [](const std::string& path) { return !path.starts_with("event:/I_"); });
    EXPECT_EQ(missed, (std::set<std::string>{"event:/I_38", "event:/I_39", "event:/I_40", "event:/I_41"}));
}

TEST_ALONE(Performance, CallbacksMayDoAnythingWithTheirPlayers)
{
    Restart(true);
    // The first player kills itself on its first note, so killed stays 1 although c, d and e start
    // together. The second restarts itself from its end callback and raises an error at the third
    // end, and the third must play its four notes undisturbed. That makes 1, 3 and 4.
    Run(R"(
        local musicians = Draxen.AppFacade.musicianManager
        local function pianist(score)
            local player = musicians:CreateMusicianBind(1, "event:/Music/Piano", dz.me.id)
            player:LoadMMLCode(score)
            player:Play()
            return player
        end
        killed, ends, steady = 0, 0, 0
        local first, second, third = pianist("c,d,e"), pianist("l16cd"), pianist("l8cdef")
        first.playNoteAction = function() killed = killed + 1  first:Kill()  pianist("g16") end
        second.playNoteAction = function() second:StopOnlineNote(second:PlayOnlineNote(4, "c", 1, 0, 0)) end
        second.stopPlayAction = function()
            ends = ends + 1
            if ends == 3 then error("encore refused") end
            second:LoadMMLCode("e16")
            second:Play()
        end
        third.playNoteAction = function() steady = steady + 1 end
        local last = pianist("c16")
        last.stopPlayAction = function() last:Kill() end
        left = setmetatable({last}, {__mode = "v"}))");
    Play(3);
    // Only the weak table still refers to the killed player on the script's side, so an empty slot
    // shows that nothing else has kept it.
    Run("collectgarbage() collectgarbage()");
    EXPECT_TRUE(Lua<bool>("left[1] == nil"));
    EXPECT_EQ(Lua<std::string>("killed .. ends .. steady"), "134");
    EXPECT_EQ(log.Take("encore refused"), 1);
    EXPECT_EQ(InstancesOf(Piano), 0);
}

TEST_ALONE(Performance, EachEndIsReportedAlsoWhenItPlaysAgain)
{
    const auto player = Pianist("a1");
    int ends = 0;
    player->stopPlayAction = [&] { ++ends; };
    for (const int expected : {1, 2}) {
        // In the first round Play follows before a frame could report the end, and the report must
        // still come. a1 lasts 2 s, so no natural end falls into the 0.1 s.
        player->playToEnd();
        if (expected == 1) player->Play();
        Play(0.1);
        EXPECT_EQ(ends, expected);
    }
}

TEST_ALONE(Performance, WhateverHappensBesideTheWorkerNoInstanceIsLeft)
{
    // The fixed seed repeats the same actions in each run; only their timing against the worker
    // varies.
    std::mt19937 random(7);
    const auto below = [&](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
    const char* const scores[] = {"[2]t255l32cdefgab>c*8d*10e,l16c:e:g&g", "l64ccccccc&v3cr[1]d", "t200l8[3]c*19d*14e"};
    int most = 0;
    for (int restart = 0; restart < 3; ++restart) {
        Restart(true);
        std::vector<Held<MusicianPlayer>> players(4);
        for (int turn = 0; turn < 1500; ++turn) {
            Held<MusicianPlayer>& player = players[below(4)];
            if (!player || player->isKilled()) player = Pianist(scores[below(3)]);
            switch (below(40)) {
                case 0: player->Kill(); break;
                case 1: player->Stop(); break;
                case 2: player->Seek(0.1f * static_cast<float>(below(5))); break;
                case 3: player->SetVolume(0.5f); break;
                case 4: player->Stop(), player->SetInstrumentType(1 + below(16)); break;
                case 5: player->LoadMMLCode(scores[below(3)]); break;
                case 6: player->StopOnlineNote(player->PlayOnlineNote(4, "c", 1, 0, 0) - 1); break;
                case 7: RuntimeManager::UnloadBank("Piano"); break;
                case 8:
                case 9:
                case 10: FrameLoop::Step(0.001f); break;
                // Draws 11 to 39 land here, 29 of 40, so music keeps running between the
                // disturbances.
                default: player->Play();
            }
            TimeSource::Advance(0.004);
            // The worker needs real time besides the moved clock; a nap every fourth turn lets it
            // run between and during the calls.
            if (turn % 4 == 0) Clock::Sleep(1);
            most = std::max(most, RuntimeManager::GetCurEventInstCnt());
        }
        if (restart == 1) {
            // In the second round the sound engine is also set up anew while players are still
            // held.
            RuntimeManager::InitFmodEnv();
            Play(0.3);
        }
    }
    musicians().Destroy();
    Play(1);
    // Shows that enough was sounding; without it the last check would also pass after complete
    // silence.
    EXPECT_GT(most, 10);
    EXPECT_EQ(InstancesOf(Piano), 0);
}

TEST_ALONE(Performance, NoScoreBreaksThePlayer)
{
    // Repeats the piece until the text has at least a million bytes.
    const auto repeated = [](std::string_view piece) {
        std::string text;
        while (text.size() < 1'000'000) text += piece;
        return text;
    };
    std::mt19937 random(3);
    std::string noise(100'000, 0);
    // The values 45 to 299 wrap at 256 to 45 to 255 and 0 to 43, which leaves out only 44, the
    // comma, so the noise stays one track.
    for (char& byte : noise) byte = static_cast<char>(random() % 255 + 45);  // without commas
    for (const std::string& score :
         {noise, "c*" + repeated("9") + "^" + repeated("8"), "c" + repeated("."), repeated("c64&v1c&v9"), repeated("c:"),
          "c" + repeated("&>"), repeated("[2]"), repeated("t255l99c/3d")}) {
        const auto player = Pianist(score);
        player->Play();
        Play(0.3);
        player->Seek(100);
        Play(0.1);
        player->Kill();
    }
    Play(1);
    EXPECT_EQ(InstancesOf(Piano), 0);
}

TEST_ALONE(Performance, ScoresAreUploadedAndOnlyGoodOnesCached)
{
    const std::string site = "https://files.example/";
    Update::UpdateConfig::Instance().SetUrl("FileStoreUrl", site + "store");
    network->Set(site + "store", {.body = "{}"});
    int result = -1;
    // The id does not fit into 32 bits and the quote needs escaping, so both test how the JSON is
    // written.
    musicians().SaveMusic("", "c2\"", 3, "token", -1, 9'000'000'000, [&](int code, std::string) { result = code; });
    Await([&] { return result != -1; });
    EXPECT_EQ(result, 0);
    const auto requests = network->requests();
    const auto upload = std::ranges::find(requests, site + "store", &HttpRequest::url);
    ASSERT_NE(upload, requests.end());
    // The length of 1.0 is that of c2 at tempo 120.
    const std::string file = Utility::FileUtil::AESEncrypt(
        R"({"length":1.0,"text":"c2\"","instrumentId":3,"creatorGbId":9000000000})", "R8@kLw2$Zp5vNq$e", "m3T$hB9x@Fc6Ku2r");
    EXPECT_NE(upload->body.find(file), std::string::npos);

    // The callbacks write into a local variable, so one of them must have come before the function
    // returns; Await sees to that.
    const auto load = [&](const std::string& name, ScriptedTransport::Answer answer) {
        std::string got;
        network->Set(site + name, answer);
        musicians().LoadMusic(
            site + name, [&](std::string text, int id, float, int64_t by) { got += Format("{0} {1} {2}", text, id, by); },
            [&] { got += "failed"; });
        Await([&] { return !got.empty(); });
        return got;
    };
    const std::string good = "c2\" 3 9000000000";
    EXPECT_EQ(load("a.mml", {.status = 404}), "failed");
    // Neither an error status nor a truncated body may leave a file in the cache. Once a good
    // answer has been stored, the cached copy serves even when the server answers with 500.
    EXPECT_EQ(load("a.mml", {.body = file.substr(0, 32)}), "failed");
    EXPECT_FALSE(std::filesystem::exists(Utility::PUtil::persistentDataPath() + "/MusicianCache/a.mml"));
    EXPECT_EQ(load("a.mml", {.body = file}), good);
    EXPECT_EQ(load("a.mml", {.status = 500}), good);

    musicians().SaveTempText("7", "unfinished");
    // A downloaded score whose name resembles that of a temporary text must not overwrite it.
    EXPECT_EQ(load("quick_save_7", {.body = file}), good);
    EXPECT_EQ(musicians().LoadTempText("7"), "unfinished");
    musicians().ClearTempText("7");
    EXPECT_EQ(musicians().LoadTempText("7"), "");

    Utility::FileUtil::WriteText(Utility::PUtil::persistentDataPath() + "/MusicianCache/empty.mml", "");
    // The start is read after the switch to the machine's clock, as a frame clock would not show a
    // real delay.
    TimeSource::UseMachine();
    const double start = Time::realtimeSinceStartup();
    musicians().LoadMusic(site + "empty.mml", nullptr, nullptr);
    EXPECT_LT(Time::realtimeSinceStartup() - start, 1) << "the game stands still for an empty file";
}

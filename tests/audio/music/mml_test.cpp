/*
 * Checks how MML scores are parsed, timed and turned into notes. A recorder derived from the
 * multi-track player logs what the player hands it while a frame clock is stepped by hand, so a
 * whole performance becomes one string to compare. The tests go from raw commands through note
 * times, volumes and pitches to seeking and a singer's melody. The recorder switches the global
 * time source and gives it back when destroyed, so it has to outlive the performance it logs.
 */
#include "audio/music/mml/mml_parser.h"
#include "audio/music/mml/multi_track_mml_player.h"
#include "audio/music/singing/musician_singer_helper.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/scene/time.h"
#include "support/run_folder.h"

using namespace host;
using namespace MusicianLib;
using namespace MusicianLib::MML;

namespace
{

constexpr int64_t Millisecond = Clock::TicksPerSecond / 1000;

class Recorder : public MultiTrackMMLPlayer
{
public:
    Recorder() { TimeSource::UseFrames(Clock::UnixEpoch); }
    ~Recorder() override { TimeSource::UseMachine(); }

    void Run()
    {
        // The steps are coarser than the notes, yet the log stays exact because it uses the time
        // handed to PlayNote, not that of the update: a note due at 171 ms is logged at 171.
        while (Playing()) {
            CommonUpdate(Clock::Now());
            TimeSource::Advance(0.3);
        }
    }
    /// Each note as "step@start+length" in milliseconds, with "/channel" beyond the first.
    std::string Perform(std::string_view score)
    {
        Load(score);
        Play(start);
        Run();
        return Join(played, " ");
    }

    // Members are initialized before the constructor's body runs, so the comma expression switches
    // to the frame clock first; otherwise this would hold the machine's time.
    const int64_t start = (TimeSource::UseFrames(Clock::UnixEpoch), Clock::Now());
    std::vector<std::string> played;
    std::vector<Note> notes;

private:
    void PlayNote(Note& note, int channel, int64_t time) override
    {
        notes.push_back(note);
        played.push_back(Format(channel ? "{0}@{1}+{2}/{3}" : "{0}@{1}+{2}", note.GetStep(), (time - start) / Millisecond,
                                note.LengthTicks / Millisecond, channel));
    }
    void OnPlayModeChanged(int, int mode, bool isOn, int64_t time) override
    {
        played.push_back(Format("[{0}{1}]@{2}", isOn ? "+" : "-", mode, (time - start) / Millisecond));
    }
    float GetStrengthRate(int, VolStrength strength) const override { return 1.0f / static_cast<float>(1 << int(strength)); }
};

}

TEST(Mml, TheParserKeepsWhatFitsAndSkipsTheRest)
{
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"T120L8.O5CDE", "T120 L8. O5 C D E"},
        {"t1200 t", "t120"},
        {"c/x c/d c/3", "d c/3"},
        {"c## m4c m43^c m445", "c# c m43^ c m445"},
        {"[12][123]<&|>", "[12] < & | >"},
        {"c16..*2^1:e*3*4*5 n607 n r", "c16..*2^1: e*3*4 n60 r"},
        {"é𝄞c4", "c4"},
    };
    for (const auto& [text, expected] : cases) {
        std::vector<std::string> found;
        // StartIndex and Length count UTF-16 units, so the text is converted before it is cut; the
        // clef in the last case takes two of them.
        for (const MMLCommand& command : MMLParser::ParseMmlCode(text))
            found.push_back(ToUtf8(ToUtf16(text).substr(command.StartIndex, command.Length)));
        EXPECT_EQ(Join(found, " "), expected) << text;
    }

    // A technique without a number gets type 1, and 4294967299 is 2^32 + 3, which wraps to 3 in 32
    // bits.
    const auto commands = MMLParser::ParseMmlCode("c*^5*4294967299^2 m43^ m432");
    EXPECT_EQ(commands[0].techniques[0].type, 1);
    EXPECT_EQ(commands[0].techniques[0].param, 5);
    EXPECT_EQ(commands[0].techniques[1].type, 3);
    EXPECT_EQ(commands[1].beatLevel, 1);
    EXPECT_EQ(commands[2].beatLevel, 2);
}

TEST(Mml, NotesComeWithTheTimeOfTheirStep)
{
    // At the default tempo of 120 a quarter lasts 500 ms. Tempos are held within 32 and 255, so t1
    // gives 60000 / 32 = 1875 ms. Written dots replace those of the default length: e.. after l8.
    // is 250 * 1.75 = 437 ms. A chord moves on by its longest note, and a sixth note is dropped
    // along with its length. Empty tracks get no channel.
    const struct {
        const char *score, *played;
        int duration;
    } cases[] = {
        {"c4d4", "48@0+500 50@500+500", 1000},
        {"l12ccc", "48@0+166 48@171+166 48@343+166", 499},
        {"c-b+n13.", "47@0+500 60@500+500 13@1000+750", 1750},
        {"l8.cc4c/3r2e..", "48@0+375 48@375+500 48@875+125 52@2000+437", 2437},
        {"t1c t999c", "48@0+1875 48@1874+235", 2110},
        {"o9c>c o0<c", "96@0+500 96@500+500 0@1000+500", 1500},
        {"c&c&o4c d", "48@0+1500 50@1500+500", 2000},
        {"c&>c&d&r&d", "48@0+500 60@500+500 62@1000+500 62@2000+500", 2500},
        {"c&t60c d", "48@0+1500 50@1500+1000", 2500},
        {"c:e2:g d:", "48@0+500 52@0+1000 55@0+500 50@1000+500", 1500},
        {"c:d:e:f:g:a1 b", "48@0+500 50@0+500 52@0+500 53@0+500 55@0+500 59@500+500", 1000},
        {"[2]c[2][1]d", "[+2]@0 48@0+500 [-2]@500 [+1]@500 50@500+500 [-1]@1203", 1000},
        {",c,,t60e", "48@0+500 52@0+1000/1", 1000},
    };
    for (const auto& c : cases) {
        Recorder player;
        EXPECT_EQ(player.Perform(c.score), c.played) << c.score;
        EXPECT_EQ(player.DurationTicks() / Millisecond, c.duration) << c.score;
    }
}

TEST(Mml, BeatsAccentAndTiesKeepTheirVolumes)
{
    // Strength s scales by 1 / 2^s here, so 0.25 stands for strength 2. In m48 two eighths share a
    // beat.
    const std::pair<const char*, std::vector<float>> cases[] = {
        {"v15 m43 cccc", {1, 0.25f, 0.25f, 1}},
        {"v15 m45 cc", {1, 1}},
        {"v99 m48 l8 cccccc", {1, 1, 0.25f, 0.25f, 0.5f, 0.5f}},
    };
    for (const auto& [score, expected] : cases) {
        Recorder player;
        player.Perform(score);
        std::vector<float> volumes;
        for (const Note& note : player.notes) volumes.push_back(note.Volume);
        EXPECT_EQ(volumes, expected) << score;
    }
    Recorder player;
    player.Perform("c&v8c?? d");
    EXPECT_FLOAT_EQ(player.notes[0].combinedNotes.at(1).Volume, 8 / 15.0f);
    EXPECT_EQ(player.track(0).FalseCodeSegs(), (std::vector<FalseCodeSeg>{{5, 3}}));
    EXPECT_THROW(player.LoadTracks(Recorder::SplitTracks("a,b,c,d"), 3), std::invalid_argument);
}

TEST(Mml, PitchesHaveFrequenciesAndStepAcrossOctaves)
{
    Pitch pitch{4, 'a'};
    EXPECT_DOUBLE_EQ(pitch.GetFrequency(), 440);
    pitch.StepOffset(-10);
    EXPECT_EQ(pitch, (Pitch{3, 'b'}));
    EXPECT_NEAR(pitch.GetFrequency(), 246.94, 0.01);
    pitch.StepOffset(13);
    EXPECT_EQ(pitch, (Pitch{5, 'c'}));
}

TEST(Mml, SeekingKeepsTheNoteAtThePosition)
{
    Recorder player;
    const RunFolder folder;
    const std::string file = folder.path + "/score.mml";
    EXPECT_THROW(player.FromFile(file), std::runtime_error);
    ReplaceFile(file,
                "\xEF\xBB\xBF"
                "c4d4");  // with a byte order mark
    player.FromFile(file);
    // c ends exactly at 500 ms and is not played; d is logged at 0 because the position is laid on
    // the start time.
    player.Seek(player.start, 500 * Millisecond);
    player.Run();
    EXPECT_EQ(Join(player.played, " "), "50@0+500");
}

TEST(Mml, ASingerSeesTheFirstTrackWithoutChords)
{
    const auto convert = [](const char* score) {
        Draxen::Musician::MusicianSingerHelper helper;
        helper.LoadMML(score);
        std::string text;
        const auto melody = helper.ConvertToSingerInfo();
        for (const auto& n : *melody) text += Format("{0}:{1}@{2}+{3} ", n->type, n->pitch, n->positionTick, n->durationTick);
        return text;
    };
    EXPECT_EQ(convert("c:e2:g2 | r o9c:,d"), "1:52@0+10000000 2:0@9999999+0 1:96@15000000+5000000 ");
    // Unlike in the player, t10 and t600 count as written: a quarter lasts 60 / 10 = 6 s and 0.1
    // s. t0 still gives the 1.875 s of tempo 32.
    EXPECT_EQ(convert("t0c t10n60 t600o0c-"), "1:48@0+18750000 1:60@18750000+60000000 1:-1@78750000+1000000 ");
}

#pragma once

#include "audio/music/mml/music_player.h"
#include "audio/music/mml/track_state.h"

#include <bitset>
#include <functional>
#include <map>

namespace MusicianLib::MML
{

enum class VolStrength : int { STRONG, MEDIUM, WEAK };

/// Text of a track that no command covers.
struct FalseCodeSeg {
    int startIndex, len;
    friend bool operator==(FalseCodeSeg, FalseCodeSeg) = default;
};

/// Plays one track. Its clock moves in steps of 1/128 of a measure, and each note comes with the time of its step, however
/// late the update is.
class MMLPlayer : public MusicPlayer
{
public:
    using NoteAction = std::function<void(const Note&, int tempo)>;

    NoteAction noteActOnLoad;  // gets every note that playing would hand over, without accent

    void Load(std::string_view text) override;
    void Play(int64_t currentTimeTicks) override;
    void Stop() override;
    void CommonUpdate(int64_t currentTimeTicks) override;

    int64_t DurationTicks() const override { return musicDurationTicks; }
    void CalculateDuration();                                      // from the present tempo on
    void DropCommands() { commands = std::vector<MMLCommand>(); }  // the duration stays
    int64_t NextUpdateTick() const { return nextUpdateTimeTicks; }

    int Tempo() const { return now.state.tempo; }
    double SecondPerMeasure() const { return now.state.spm; }
    void SetTempo(int tempo) { now.state.SetTempo(tempo); }
    void SetBeatTime(int down, int up, int level);  // ignored for a count of beats that has no accents

    const std::vector<MMLCommand>& Commands() const { return commands; }
    std::vector<FalseCodeSeg> FalseCodeSegs() const;  // without the text behind the last command

protected:
    virtual void PlayNote(Note& note, int64_t timeTicks) = 0;
    virtual void OnPlayModeChanged(int mode, bool isOn, int64_t timeTicks) {}
    virtual float GetStrengthRate(int level, VolStrength strength) const { return 1; }

private:
    /// All that starts again with the track.
    struct Position {
        TrackState state;
        int volume = 12;
        int beatTimeDown = 1, beatTimeUp = 1, beatLevel = 1;
        std::bitset<100> playMode;

        size_t curCmdIndex = 0;
        double curMeasure = 0, nextNoteMeasure = 0;
        int chordGroupSize = 0;    // notes of the open chord so far
        double chordGroupLen = 0;  // the longest of them, in measures
        /// Commands between tied notes, by the measure at which their part begins.
        std::multimap<double, size_t> passedCommands;
    };

    size_t FindTiedNote(size_t index, const Pitch& pitch, TrackState& state) const;
    size_t FindBehindTie(size_t index, const Pitch& pitch, TrackState& state) const;

    void Step();
    void ProcessCommand(const MMLCommand& command);
    void ProcessPassedCommands();
    void SkipToNextNote();
    void NextNote();
    double MergeTiedNotes(Note& note);
    void ValidateAndPlayNote(Note& note);

    std::vector<MMLCommand> commands;
    int64_t musicDurationTicks = 0;
    int64_t nextUpdateTimeTicks = 0;
    Position now;
};

}

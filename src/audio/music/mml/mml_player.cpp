/*
 * Plays one track of parsed commands against a clock. `Load` parses the text and walks it once to
 * find its duration; after `Play`, `CommonUpdate` runs `Step` for each 1/128 measure that has
 * become due. A step first carries out commands that were put off by ties, then, if the last note
 * or rest is over, the commands up to the next one, and begins that. `now` holds the whole playing
 * position, so resetting it rewinds the track. Loading and playing share `FindTiedNote`, so both
 * join the same notes.
 */
#include "audio/music/mml/mml_player.h"

#include "audio/music/mml/mml_parser.h"
#include "host/scene/time.h"

#include <algorithm>
#include <optional>
#include <span>

namespace MusicianLib::MML
{

namespace
{

// A power of two, so that `curMeasure` adds up without rounding errors.
constexpr double MeasureUpdateStep = 1.0 / 128;
constexpr size_t NotTied = SIZE_MAX;

/// The strength of each beat of a bar; empty for a count of beats that has no accents.
std::span<const VolStrength> MeterOf(int beatsPerBar)
{
    using enum VolStrength;
    // Static, because the returned span points into them. A short bar takes the front part: 4
    // beats are STRONG, WEAK, MEDIUM, WEAK.
    static constexpr VolStrength even[] = {STRONG, WEAK, MEDIUM, WEAK, MEDIUM, WEAK, MEDIUM, WEAK};
    static constexpr VolStrength inThrees[] = {STRONG, WEAK, WEAK, MEDIUM, WEAK, WEAK};
    const auto count = static_cast<size_t>(beatsPerBar);
    if (count == 1 || count == 2 || count == 4 || count == 8) return {even, count};
    if (count == 3 || count == 6) return {inThrees, count};
    return {};
}

int VolumeOf(const MMLCommand& command)
{
    return std::clamp<int>(command.number, MMLSettings::MIN_VOLUME, MMLSettings::MAX_VOLUME);
}

float Loudness(int volume)
{
    return static_cast<float>(volume) / MMLSettings::MAX_VOLUME;
}

inline Note MakeNote(const MMLCommand& command, const TrackState& state, float loudness, int chordGroupSize)
{
    Note note{state.PitchOf(command)};
    note.LengthTicks = state.LengthOf(command).ToTimeTicks(state.spm);
    note.Volume = loudness;
    note.HasChord = command.hasChord;
    // The note's place in its chord, counted from 1; a single note has 1.
    note.ChordSize = chordGroupSize + 1;
    std::ranges::copy(command.techniques, note.Tech);
    note.CodeIndex = command.StartIndex;
    note.CodeLen = command.Length;
    return note;
}

}

void MMLPlayer::Load(std::string_view text)
{
    commands = MMLParser::ParseTrack(text);
    // Must come before the calculation, which starts from `now.state`.
    now = {};
    CalculateDuration();
}

/// Returns the index of the note that lengthens the one at `index`, and then moves `state` up to it.
inline size_t MMLPlayer::FindTiedNote(size_t index, const Pitch& pitch, TrackState& state) const
{
    // A shortcut for the common case: with a note or rest directly behind, there is no room for a
    // tie.
    const bool isFollowedAtOnce = index + 1 < commands.size() && commands[index + 1].TakesTime();
    return isFollowedAtOnce ? NotTied : FindBehindTie(index, pitch, state);
}

size_t MMLPlayer::FindBehindTie(size_t index, const Pitch& pitch, TrackState& state) const
{
    size_t next = index + 1;
    bool isTied = false;
    // Other commands may stand on either side of the tie, as in "c4&v10c8", but a rest before the
    // next note breaks it.
    for (; next < commands.size() && !commands[next].TakesTime(); ++next) isTied |= commands[next].Type == MMLCommandType::Tie;
    if (!isTied || next == commands.size() || !commands[next].IsNote()) return NotTied;

    // Works on a copy, so that `state` stays as it was when the pitches turn out to differ.
    TrackState ahead = state;
    for (const MMLCommand& command : std::span(commands).subspan(index + 1, next - index - 1)) {
        // Here the octave may leave its range: "o8 c&>c" ties nothing.
        switch (command.Type) {
            case MMLCommandType::Octave: ahead.octave = command.number; break;
            case MMLCommandType::OctaveDown: --ahead.octave; break;
            case MMLCommandType::OctaveUp: ++ahead.octave; break;
            default: ahead.Apply(command);
        }
    }
    if (ahead.PitchOf(commands[next]) != pitch) return NotTied;
    state = ahead;
    return next;
}

void MMLPlayer::CalculateDuration()
{
    TrackState state = now.state;
    // Commands inside a tie belong to the time after the first part. The other notes of the chord
    // begin together with that part, so they are still read with the old state.
    std::optional<TrackState> afterTie;  // holds once the chord has ended
    int chordGroupSize = 0;
    int64_t sum = 0, chordLength = 0;
    const float loudness = Loudness(now.volume);
    for (size_t index = 0; index < commands.size(); ++index) {
        const MMLCommand& command = commands[index];
        if (!command.IsNote()) {
            if (command.Type == MMLCommandType::Rest) sum += state.LengthOf(command).ToTimeTicks(state.spm);
            state.Apply(command);
            continue;
        }

        Note note = MakeNote(command, state, loudness, chordGroupSize);
        chordGroupSize = note.HasChord ? chordGroupSize + 1 : 0;
        // Notes beyond the largest chord add neither sound nor time.
        if (note.ChordSize > MMLSettings::MAX_CHORD_SIZE) continue;
        TrackState ahead = state;
        for (size_t tied; (tied = FindTiedNote(index, note, ahead)) != NotTied; index = tied) {
            note.LengthTicks += ahead.LengthOf(commands[tied]).ToTimeTicks(ahead.spm);
            note.HasChord |= commands[tied].hasChord;
            afterTie = ahead;
        }
        if (note.ChordSize == MMLSettings::MAX_CHORD_SIZE) note.HasChord = false;
        if (noteActOnLoad) noteActOnLoad(note, state.tempo);

        // The notes of a chord begin together, so only the longest counts: a quarter with a half
        // takes a half.
        chordLength = std::max(chordLength, note.LengthTicks);
        if (note.HasChord) continue;
        sum += std::exchange(chordLength, 0);
        if (afterTie) state = *std::exchange(afterTie, std::nullopt);
    }
    musicDurationTicks = sum + chordLength;
}

std::vector<FalseCodeSeg> MMLPlayer::FalseCodeSegs() const
{
    std::vector<FalseCodeSeg> segments;
    int expected = 0;
    for (const MMLCommand& command : commands) {
        // A gap before a command is text that the parser skipped: in "c4xyd4" the second note
        // starts at 4 instead of 2, which gives the segment {2, 2}.
        if (command.StartIndex != expected) segments.push_back({expected, command.StartIndex - expected});
        expected = command.StartIndex + command.Length;
    }
    return segments;
}

void MMLPlayer::Play(int64_t currentTimeTicks)
{
    if (Playing()) return;
    MusicPlayer::Play(currentTimeTicks);
    // Makes the first step due at once.
    nextUpdateTimeTicks = currentTimeTicks;
}

void MMLPlayer::Stop()
{
    // Modes that are still on are reported as off before `now` is reset, which would forget them.
    for (size_t mode = 0; mode < now.playMode.size(); ++mode) {
        if (now.playMode[mode]) OnPlayModeChanged(static_cast<int>(mode), false, nextUpdateTimeTicks);
    }
    MusicPlayer::Stop();
    now = {};
}

void MMLPlayer::CommonUpdate(int64_t currentTimeTicks)
{
    while (Playing() && currentTimeTicks >= nextUpdateTimeTicks) Step();
    MusicPlayer::CommonUpdate(currentTimeTicks);
}

void MMLPlayer::Step()
{
    ProcessPassedCommands();
    if (now.curMeasure >= now.nextNoteMeasure) {
        SkipToNextNote();
        if (now.curCmdIndex < commands.size())
            NextNote();
        else if (ElapsedTicks() >= musicDurationTicks)
            return Stop();
    }
    // Uses the tempo as it is after this step's commands.
    nextUpdateTimeTicks += static_cast<int64_t>(now.state.spm * MeasureUpdateStep * host::Clock::TicksPerSecond);
    now.curMeasure += MeasureUpdateStep;
}

void MMLPlayer::SetBeatTime(int down, int up, int level)
{
    // A count without accents leaves the former meter in force. This also keeps
    // `ValidateAndPlayNote` from dividing by an empty meter's size.
    if (MeterOf(up).empty() || down < 0) return;
    now.beatTimeDown = down;
    now.beatTimeUp = up;
    now.beatLevel = level;
}

void MMLPlayer::ProcessCommand(const MMLCommand& command)
{
    switch (command.Type) {
        case MMLCommandType::Volume: now.volume = VolumeOf(command); break;
        case MMLCommandType::BeatTime: SetBeatTime(command.number, command.beatsPerBar, command.beatLevel); break;
        case MMLCommandType::PlayMode:
            // The same command switches a mode on and off in turn; the listener gets the new
            // value.
            OnPlayModeChanged(command.number, now.playMode.flip(command.number)[command.number], nextUpdateTimeTicks);
            break;
        default: now.state.Apply(command);
    }
}

void MMLPlayer::ProcessPassedCommands()
{
    auto& passed = now.passedCommands;
    for (; !passed.empty() && passed.begin()->first <= now.curMeasure; passed.erase(passed.begin()))
        ProcessCommand(commands[passed.begin()->second]);
}

void MMLPlayer::SkipToNextNote()
{
    while (now.curCmdIndex < commands.size() && !commands[now.curCmdIndex].TakesTime())
        ProcessCommand(commands[now.curCmdIndex++]);
}

/// Plays a note or all notes of a chord, or begins a rest.
void MMLPlayer::NextNote()
{
    for (; now.curCmdIndex < commands.size(); SkipToNextNote()) {
        const MMLCommand& command = commands[now.curCmdIndex];
        if (command.Type == MMLCommandType::Rest) {
            // Adds to the planned start, not to `curMeasure`, so that waiting for the next step
            // doesn't pile up: notes of 1/12 measure begin at steps 0, 11 and 22.
            now.nextNoteMeasure += now.state.LengthOf(command).Measures();
            ++now.curCmdIndex;
            return;
        }

        Note note = MakeNote(command, now.state, Loudness(now.volume), now.chordGroupSize);
        const double measures = MergeTiedNotes(note);
        ++now.curCmdIndex;
        // Counts before `HasChord` is cleared below. Thus a chord that is cut off at the largest
        // size keeps counting, and the next call drops its remaining notes.
        now.chordGroupSize = note.HasChord ? now.chordGroupSize + 1 : 0;
        if (note.ChordSize > MMLSettings::MAX_CHORD_SIZE) continue;

        const bool endsChord = !note.HasChord || note.ChordSize == MMLSettings::MAX_CHORD_SIZE;
        note.HasChord = !endsChord;
        // The next note waits for the longest one of the chord, whichever comes last.
        now.chordGroupLen = std::max(now.chordGroupLen, measures);
        if (endsChord) now.nextNoteMeasure += std::exchange(now.chordGroupLen, 0);
        ValidateAndPlayNote(note);
        if (endsChord) return;
    }
}

/// Lengthens the note at the current command by those that are tied to it, and moves on to the last of them.
/// Returns its whole length in measures.
double MMLPlayer::MergeTiedNotes(Note& note)
{
    TrackState ahead = now.state;
    double measures = ahead.LengthOf(commands[now.curCmdIndex]).Measures();
    for (size_t tied; (tied = FindTiedNote(now.curCmdIndex, note, ahead)) != NotTied;) {
        while (++now.curCmdIndex < tied) {
            const MMLCommand& between = commands[now.curCmdIndex];
            if (between.Type == MMLCommandType::Volume) now.volume = VolumeOf(between);
            // Due when the tied part begins; `nextNoteMeasure` is still the start of this note.
            // Volume is also set at once, because the loudness of the tied part is needed below.
            if (between.Type != MMLCommandType::Tie) now.passedCommands.emplace(now.nextNoteMeasure + measures, now.curCmdIndex);
        }
        const MMLLength length = ahead.LengthOf(commands[tied]);
        // The first part is listed only once a tie is found, so an untied note has an empty list.
        // Otherwise the parts add up to `LengthTicks`.
        if (note.combinedNotes.empty()) note.combinedNotes.push_back({note.LengthTicks, note.Volume});
        note.combinedNotes.push_back({length.ToTimeTicks(ahead.spm), Loudness(now.volume)});
        note.LengthTicks += note.combinedNotes.back().LengthTicks;
        note.HasChord |= commands[tied].hasChord;
        measures += length.Measures();
    }
    return measures;
}

void MMLPlayer::ValidateAndPlayNote(Note& note)
{
    if (muted) return;
    constexpr float Tolerance = 0.0001f;
    // With "m43", measure 0.75 is beat 3, the STRONG start of the second bar, and measure 1.25 is
    // beat 5, a WEAK one. The tolerance keeps a product just below a whole number from falling
    // back a beat.
    const auto beat = static_cast<size_t>(now.curMeasure * now.beatTimeDown + Tolerance);
    const std::span<const VolStrength> meter = MeterOf(now.beatTimeUp);
    note.Volume = std::clamp(note.Volume * GetStrengthRate(now.beatLevel, meter[beat % meter.size()]), 0.0f, 1.0f);
    // Limited only now, since ties compare the octaves as written.
    note.Octave = std::clamp(note.Octave, MMLSettings::MIN_OCTAVE, MMLSettings::MAX_OCTAVE);
    PlayNote(note, nextUpdateTimeTicks);
}

}

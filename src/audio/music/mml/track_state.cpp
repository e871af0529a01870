/*
 * Applies a track's commands of tempo, length and octave to the state by which its later notes are
 * read.
 */
#include "audio/music/mml/track_state.h"

#include <algorithm>

namespace MusicianLib::MML
{

void TrackState::Apply(const MMLCommand& command)
{
    const auto setOctave = [this](int value) { octave = std::clamp(value, MMLSettings::MIN_OCTAVE, MMLSettings::MAX_OCTAVE); };
    switch (command.Type) {
        case MMLCommandType::Tempo: SetTempo(command.number); break;
        // At least 1, because `Measures` divides by it.
        case MMLCommandType::Length: length = {std::max<int>(command.value, 1), command.dots}; break;
        case MMLCommandType::Octave: setOctave(command.number); break;
        // At octave 0 this changes nothing, so a following `OctaveUp` leads to 1.
        case MMLCommandType::OctaveDown: setOctave(octave - 1); break;
        case MMLCommandType::OctaveUp: setOctave(octave + 1); break;
        default: break;
    }
}

void TrackState::SetTempo(int value)
{
    tempo = std::clamp(value, MMLSettings::MIN_TEMPO, MMLSettings::MAX_TEMPO);
    // Kept in step with the tempo: 120 gives 60 / 30 = 2 seconds.
    spm = SecondsPerMeasure(tempo);
}

}

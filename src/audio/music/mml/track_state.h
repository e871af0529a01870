#pragma once

#include "audio/music/mml/note.h"
#include "host/scene/time.h"

namespace MusicianLib
{

/// The limits of the language. Players hold what a score says within them.
struct ValidationSettings {
    static constexpr int MIN_TEMPO = 32, MAX_TEMPO = 255;
    static constexpr int MIN_OCTAVE = 0, MAX_OCTAVE = 8;
};

}

namespace MusicianLib::MML
{

struct MMLSettings : ValidationSettings {
    static constexpr int MIN_VOLUME = 1, MAX_VOLUME = 15;
    static constexpr int MAX_CHORD_SIZE = 5;
    static constexpr int MAX_CHANNEL = 3;
};

/// A note value.
struct MMLLength {
    int Length = 4;  // a quarter of a measure
    int DottedNum = 0;
    bool IsTriplets = false;  // a third as long

    double Measures() const
    {
        double lastDot = 1;  // each adds half of what the one before it added
        for (int dot = 0; dot < DottedNum; ++dot) lastDot /= 2;
        const double measures = 1.0 / Length * (2 - lastDot);
        return IsTriplets ? measures / 3 : measures;
    }
    int64_t ToTimeTicks(double secondsPerMeasure) const
    {
        return static_cast<int64_t>(Measures() * secondsPerMeasure * host::Clock::TicksPerSecond);
    }
};

/// What a track's commands have set so far, and what its next note or rest means by that.
struct TrackState {
    static double SecondsPerMeasure(int tempo) { return 60 / (tempo * 0.25); }

    void Apply(const MMLCommand& command);  // of tempo, length and octave; others change nothing
    void SetTempo(int value);

    MMLLength LengthOf(const MMLCommand& command) const
    {
        if (command.value != 0) return {command.value, command.dots, command.isTriplet};
        return {length.Length, command.dots != 0 ? command.dots : length.DottedNum, command.isTriplet};
    }
    Pitch PitchOf(const MMLCommand& command) const
    {
        if (command.Type == MMLCommandType::NoteNumber) return Pitch::OfStep(command.number);
        const Pitch natural{octave, command.letter};
        return command.mark == 0 ? natural : Pitch::OfStep(natural.GetStep() + (command.mark == '-' ? -1 : 1));
    }

    int octave = 4;
    MMLLength length;
    int tempo = 120;
    double spm = 2;  // seconds per measure
};

}

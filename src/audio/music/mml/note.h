#pragma once

#include "audio/music/mml/mml_command.h"

#include <cstdint>
#include <vector>

namespace MusicianLib
{

/// A key of the scale, spelled with sharps.
struct Pitch {
    static Pitch OfStep(int step)
    {
        constexpr char letters[] = "ccddeffggaab", sharps[] = " # #  # # # ";
        const int semitone = (step % StepsPerOctave + StepsPerOctave) % StepsPerOctave;
        return {(step - semitone) / StepsPerOctave, letters[semitone], sharps[semitone] == '#'};
    }
    /// Semitones above the C of octave 0. A sharp on b or e adds nothing; an unknown letter counts as g.
    int GetStep() const
    {
        constexpr int semitones[] = {9, 11, 0, 2, 4, 5, 7};  // from a
        return Octave * StepsPerOctave + semitones[(HasLetter() ? Type : 'g') - 'a'] + (Sharp && Type != 'b' && Type != 'e');
    }
    void StepOffset(int steps)
    {
        if (steps != 0 && HasLetter()) *this = OfStep(GetStep() + steps);
    }
    double GetFrequency(const Pitch& tuningNote = {4, 'a', false}) const;  // hertz, with 440 for the tuning note
    friend bool operator==(const Pitch&, const Pitch&) = default;

    int Octave = 0;
    char Type = 0;  // 'a' to 'g'
    bool Sharp = false;

private:
    static constexpr int StepsPerOctave = 12;
    bool HasLetter() const { return Type >= 'a' && Type <= 'g'; }
};

/// What a player hands to the code that makes the sound. Times are ticks of 100 ns.
struct Note : Pitch {
    struct Part {
        int64_t LengthTicks;
        float Volume;  // without the accent
    };

    int64_t LengthTicks = 0;
    float Volume = 0;       // 0 to 1
    bool HasChord = false;  // another note of its chord follows
    int ChordSize = 0;      // its place in the chord, from 1
    MML::Technique Tech[2];
    int CodeIndex = 0, CodeLen = 0;   // of its text in the track
    std::vector<Part> combinedNotes;  // when several notes were tied into this one
};

double GetSecFromTicks(int64_t ticks);

}

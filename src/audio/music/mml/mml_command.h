#pragma once

#include <cstdint>

namespace MusicianLib::MML
{

enum class MMLCommandType : int16_t {
    Tempo,        // t120
    Length,       // l8.
    Volume,       // v12
    Octave,       // o4
    OctaveDown,   // <
    OctaveUp,     // >
    Note,         // c#4/3.*2^1:
    Rest,         // r4.
    NoteNumber,   // n48
    Tie,          // &
    BeatTime,     // m43^2
    SectionLine,  // |
    PlayMode,     // [2]
    Unknown
};

/// A way to play a note: "*type^param". Type 0 is none.
struct Technique {
    int type = 0, param = 0;
};

/// One command of a track, with its numbers as they are written. What isn't written is 0.
struct MMLCommand {
    using Number = int16_t;  // keeps the record small: a score has thousands

    int StartIndex = 0, Length = 0;  // of its text, in 16-bit units
    MMLCommandType Type = MMLCommandType::Unknown;

    Number number = 0;  // the tempo, volume, octave, note number, beat unit or play mode

    // Of notes, rests and lengths.
    char letter = 0;   // 'a' to 'g'
    char mark = 0;     // '#', '+' or '-'
    Number value = 0;  // 4 for a quarter
    Number dots = 0;
    bool isTriplet = false, hasChord = false;
    Technique techniques[2];

    // Of beats.
    Number beatsPerBar = 0, beatLevel = 1;

    bool IsNote() const { return Type == MMLCommandType::Note || Type == MMLCommandType::NoteNumber; }
    bool TakesTime() const { return IsNote() || Type == MMLCommandType::Rest; }
};

}

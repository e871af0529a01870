#include "audio/music/mml/note.h"

#include "host/scene/time.h"

#include <cmath>

namespace MusicianLib
{

constexpr int StepsPerOctave = 12;

static bool IsLetter(char type)
{
    return type >= 'a' && type <= 'g';
}

Pitch Pitch::OfStep(int step)
{
    constexpr char letters[] = "ccddeffggaab", sharps[] = " # #  # # # ";
    const int semitone = (step % StepsPerOctave + StepsPerOctave) % StepsPerOctave;
    return {(step - semitone) / StepsPerOctave, letters[semitone], sharps[semitone] == '#'};
}

int Pitch::GetStep() const
{
    constexpr int semitones[] = {9, 11, 0, 2, 4, 5, 7};  // from a
    return Octave * StepsPerOctave + semitones[(IsLetter(Type) ? Type : 'g') - 'a'] + (Sharp && Type != 'b' && Type != 'e');
}

void Pitch::StepOffset(int steps)
{
    if (steps != 0 && IsLetter(Type)) *this = OfStep(GetStep() + steps);
}

double Pitch::GetFrequency(const Pitch& tuningNote) const
{
    return 440 * std::pow(1.0594630943592953, GetStep() - tuningNote.GetStep());
}

double GetSecFromTicks(int64_t ticks)
{
    constexpr int64_t Second = host::Clock::TicksPerSecond;
    return static_cast<double>(ticks % Second) / Second + static_cast<double>(ticks / Second);
}

}

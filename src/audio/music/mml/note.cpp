/*
 * Computes pitch frequencies in equal temperament and converts ticks to seconds.
 */
#include "audio/music/mml/note.h"

#include "host/scene/time.h"

#include <cmath>

namespace MusicianLib
{

double Pitch::GetFrequency(const Pitch& tuningNote) const
{
    // The base is the twelfth root of 2, so 12 steps above the tuning note give 880.
    return 440 * std::pow(1.0594630943592953, GetStep() - tuningNote.GetStep());
}

double GetSecFromTicks(int64_t ticks)
{
    constexpr int64_t Second = host::Clock::TicksPerSecond;
    return static_cast<double>(ticks % Second) / Second + static_cast<double>(ticks / Second);
}

}

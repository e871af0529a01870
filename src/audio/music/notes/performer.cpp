/*
 * Tells whether an instrument can play a pitch and which sample it takes, both by the pitch's
 * final step.
 */
#include "audio/music/notes/performer.h"

#include <algorithm>

namespace Draxen::Musician
{

bool Performer::NoteIsAvalid(const Pitch& pitch) const
{
    const int step = GetFinalStep(pitch);
    return validArea.empty() ||
           std::ranges::any_of(validArea, [step](const auto& area) { return area.first <= step && step <= area.second; });
}

std::optional<int> Performer::SampleOf(const Pitch& pitch) const
{
    const auto& maps = settings->RES_MAP;
    const auto map = maps.find(resMapId >= 0 && maps.contains(resMapId) ? resMapId : 1);
    const int step = GetFinalStep(pitch);
    // The step is an index into the map: below 0, past the end or without any map there is no
    // sample.
    if (map == maps.end() || step < 0 || step >= std::ssize(map->second)) return std::nullopt;
    return map->second[step];
}

}

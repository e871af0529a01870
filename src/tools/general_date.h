#pragma once

#include "core/date.h"
#include "core/text.h"

namespace Draxen
{

/// "5/1/2024 1:45:09 PM": the date and time as the game's culture writes them. Ticks are those of `Clock`.
inline std::string GeneralDate(int64_t ticks)
{
    const host::DateParts date = host::SplitDate(ticks);
    return host::Format("{0}/{1}/{2} {3}:{4:D2}:{5:D2} {6}", date.month, date.day, date.year, (date.hour + 11) % 12 + 1,
                        date.minute, date.second, date.hour < 12 ? "AM" : "PM");
}

}

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host
{

/// Fills "yyyy", "MM", "dd", "HH", "mm", "ss" and "fff" in; everything else stays. Ticks are those of `Clock`.
std::string FormatDate(int64_t ticks, std::string_view pattern);

struct DateParts {
    int year, month, day;  // from 1
    int hour, minute, second, millisecond;
    int weekday;  // 0 for Sunday
};
DateParts SplitDate(int64_t ticks);

/// Local ticks of "2024-05-06 20:00:00", "2024/5/6" or "5/6/2024 8:00 PM". A time alone is today's; a time may end with its zone,
/// "Z" or "+08:00". None for anything else, and for a day or time that doesn't exist.
std::optional<int64_t> ParseDate(std::string_view text);

}

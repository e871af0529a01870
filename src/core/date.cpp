#include "core/date.h"

#include "core/text.h"
#include "host/scene/time.h"

#include <chrono>

namespace host
{

std::string FormatDate(int64_t ticks, std::string_view pattern)
{
    using namespace std::chrono;
    const sys_time<milliseconds> time{milliseconds((ticks - Clock::UnixEpoch) / (Clock::TicksPerSecond / 1000))};
    const auto day = floor<days>(time);
    const year_month_day date{day};
    const hh_mm_ss clock{time - day};
    const struct {
        std::string_view name;
        int64_t value;
    } parts[] = {{"yyyy", int(date.year())},         {"MM", unsigned(date.month())},  {"dd", unsigned(date.day())},
                 {"HH", clock.hours().count()},      {"mm", clock.minutes().count()}, {"ss", clock.seconds().count()},
                 {"fff", clock.subseconds().count()}};

    std::string text;
    while (!pattern.empty()) {
        const auto part = std::ranges::find_if(parts, [&](const auto& p) { return pattern.starts_with(p.name); });
        if (part == std::end(parts)) {
            text += pattern[0];
            pattern.remove_prefix(1);
        } else {
            text += Format(Format("{{0:D{0}}}", part->name.size()), part->value);
            pattern.remove_prefix(part->name.size());
        }
    }
    return text;
}

}

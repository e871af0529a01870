/*
 * Turns date text into local ticks, and ticks into calendar fields or text. Parsing finds two
 * parts, the midnight of a day and the ticks since that midnight, and adds them; if either is
 * missing there is no result. Splitting and formatting take the ticks as they are, with no zone
 * conversion.
 */
#include "core/date.h"

#include "core/text.h"
#include "host/scene/time.h"

#include <chrono>
#include <cmath>
#include <regex>

namespace host
{

namespace
{

constexpr int64_t TicksPerMinute = 60 * Clock::TicksPerSecond, TicksPerDay = 24 * 60 * TicksPerMinute;

// A group that took no part in the match, such as absent seconds, is empty text and counts as 0.
int NumberOf(const std::ssub_match& digits)
{
    return ParseInt(digits.str()).value_or(0);
}

std::optional<int64_t> StartOfDay(int year, int month, int day)
{
    using namespace std::chrono;
    const year_month_day date = std::chrono::year(year) / month / day;
    // `ok()` knows the month lengths and leap years: 2024-02-29 passes, 2023-02-29 doesn't.
    if (year < 1 || !date.ok()) return std::nullopt;
    return Clock::UnixEpoch + sys_days(date).time_since_epoch().count() * TicksPerDay;
}

/// Ticks from the start of the local day.
std::optional<int64_t> ParseTime(const std::string& text)
{
    static const std::regex pattern(R"((\d\d?):(\d\d?)(?::(\d\d?)(?:\.\d+)?)? *(?:([AP])M)? *(Z|([+-])(\d\d):(\d\d))?)",
                                    std::regex::icase);
    std::smatch time;
    if (!std::regex_match(text, time, pattern)) return std::nullopt;
    int hour = NumberOf(time[1]);
    const int minute = NumberOf(time[2]), second = NumberOf(time[3]);
    if (hour > (time[4].matched ? 12 : 23) || minute > 59 || second > 59) return std::nullopt;
    // 12 wraps to 0 before the half day is added: 12 AM is 0, 12 PM is 12, 8 PM is 20.
    if (time[4].matched) hour = hour % 12 + (time[4] == "P" || time[4] == "p" ? 12 : 0);

    int64_t minutes = hour * 60 + minute;
    // First to UTC, then to local time. "20:00+08:00" is 1200 - 480 = 720 minutes; where local
    // time is two hours ahead of UTC it becomes 840, 14:00. The sum may be negative or pass 24
    // hours, which moves the final date to a neighbouring day.
    if (time[5].matched) {
        minutes -= (NumberOf(time[7]) * 60 + NumberOf(time[8])) * (time[6] == "-" ? -1 : 1);
        // The two clocks are read one after the other, so rounding brings the difference back to
        // whole minutes.
        minutes += std::llround(static_cast<double>(Clock::Now() - Clock::UtcNow()) / TicksPerMinute);
    }
    return minutes * TicksPerMinute + second * Clock::TicksPerSecond;
}

}

std::optional<int64_t> ParseDate(std::string_view text)
{
    constexpr size_t Longest = 64;
    static const std::regex yearFirst(R"((\d{4})[-/.](\d\d?)[-/.](\d\d?)(?:(?:T| +)(.+))?)");
    static const std::regex monthFirst(R"((\d\d?)[-/.](\d\d?)[-/.](\d{4})(?: +(.+))?)");
    const std::string date(Trim(text));
    if (date.size() > Longest) return std::nullopt;

    std::smatch match;
    // The time starts at 0, so a date alone means its midnight.
    std::optional<int64_t> day, time = 0;
    if (std::regex_match(date, match, yearFirst)) {
        day = StartOfDay(NumberOf(match[1]), NumberOf(match[2]), NumberOf(match[3]));
    } else if (std::regex_match(date, match, monthFirst)) {
        day = StartOfDay(NumberOf(match[3]), NumberOf(match[1]), NumberOf(match[2]));
    } else {
        // The integer division drops the time of day.
        day = Clock::Now() / TicksPerDay * TicksPerDay;
        time = ParseTime(date);
    }
    // After two failed matches `match` is empty, so a time alone isn't parsed twice.
    if (!match.empty() && match[4].matched) time = ParseTime(match[4]);
    return day && time ? std::optional(*day + *time) : std::nullopt;
}

DateParts SplitDate(int64_t ticks)
{
    using namespace std::chrono;
    const sys_time<milliseconds> time{milliseconds((ticks - Clock::UnixEpoch) / (Clock::TicksPerSecond / 1000))};
    // `floor` rounds towards the past, so a moment before 1970 falls on its own day and `time -
    // day` isn't negative.
    const auto day = floor<days>(time);
    const year_month_day date{day};
    const hh_mm_ss clock{time - day};
    return {.year = int(date.year()),
            .month = int(unsigned(date.month())),
            .day = int(unsigned(date.day())),
            .hour = int(clock.hours().count()),
            .minute = int(clock.minutes().count()),
            .second = int(clock.seconds().count()),
            .millisecond = int(clock.subseconds().count()),
            .weekday = int(weekday(day).c_encoding())};
}

std::string FormatDate(int64_t ticks, std::string_view pattern)
{
    const DateParts date = SplitDate(ticks);
    const struct {
        std::string_view name;
        int value;
    } parts[] = {{"yyyy", date.year}, {"MM", date.month},  {"dd", date.day},         {"HH", date.hour},
                 {"mm", date.minute}, {"ss", date.second}, {"fff", date.millisecond}};

    std::string text;
    while (!pattern.empty()) {
        const auto part = std::ranges::find_if(parts, [&](const auto& p) { return pattern.starts_with(p.name); });
        if (part == std::end(parts)) {
            text += pattern[0];
            pattern.remove_prefix(1);
        } else {
            // The length of the name is the width: "MM" makes the inner call build "{0:D2}", which
            // writes May as "05".
            text += Format(Format("{{0:D{0}}}", part->name.size()), part->value);
            pattern.remove_prefix(part->name.size());
        }
    }
    return text;
}

}

/*
 * Shows passing time as text, slider value and mask fill, either down to an end time or up between
 * two numbers. The start methods only store their arguments and raise a flag; Update then reads
 * the game's clock in each frame while a flag is up. Both modes share the text, the slider, the
 * mask and timeFormat, so when both run the upward count is drawn last. A mode that reaches its
 * end lowers its flag and clears the text through Init.
 */
#include "ui/widgets/labels/base_count.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/ui/controls/slider.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "ui/framework/ui_util.h"
#include "update/language.h"

namespace Draxen::GUIs
{

using Manager::GameManager;

std::string FormatSeconds(int seconds, TimeFormat format)
{
    // 93784 splits into 1 day, 2 hours, 3 minutes and 4 seconds, each part without what the larger
    // ones took.
    const int days = seconds / 86400, hours = seconds % 86400 / 3600, minutes = seconds % 3600 / 60, rest = seconds % 60;
    switch (format) {
        // The largest unit takes the whole time instead of the capped part: 3725 seconds give
        // 62:05 here, and 93784 give 26:03:04 in the format with hours.
        case TimeFormat::MinSecFormat: return Format("{0:D2}:{1:D2}", seconds / 60, rest);
        case TimeFormat::HourMinSecFormat: return Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, minutes, rest);
        // Shows the two units from the largest that isn't zero and drops the rest, so 3725 gives 1
        // hour and 2 minutes.
        case TimeFormat::DayHourFormat:
            if (days != 0) return Format(Language::GAME_CONST_FORMAT_DAY_HOUR, days, hours);
            if (hours != 0) return Format(Language::GAME_CONST_FORMAT_HOUR_MINUTE, hours, minutes);
            return Format(Language::GAME_CONST_FORMAT_MINUTE_SECOND, minutes, rest);
        // Shows one unit, rounded down: 7199 seconds are 1 hour.
        case TimeFormat::MaxTimeUnitFormat:
            if (days != 0) return Format(Language::GAME_CONST_FORMAT_DAY, days);
            if (hours != 0) return Format(Language::GAME_CONST_FORMAT_HOUR, hours);
            if (minutes != 0) return Format(Language::GAME_CONST_FORMAT_MINUTE, minutes);
            return Format(Language::GAME_CONST_FORMAT_SECOND, rest);
        // Also catches numbers outside the enum, since the start methods cast an int without
        // checking it.
        default: return Utility::UIUtil::CDSeconds2Str(seconds, 0);
    }
}

void SetFill(Image* mask, double amount)
{
    if (mask && mask->type() == ImageType::Filled) mask->SetFillAmount(static_cast<float>(amount));
}

static double Fraction(double part, double whole)
{
    // Testing the part first keeps 0 / 0, which is no number, away from the slider and the mask
    // when a countdown has no length.
    return part == 0 ? 0 : part / whole;
}

void BaseCount::Awake()
{
    mask = ComponentAt<Image>(&transform(), "Mask");
    progress = ComponentAt<Slider>(&transform(), "Progress");
    cdTime = gameObject().GetComponent<Text>();
    if (cdTime && !enableCountDown && !enableCount) textFormat.clear();  // the template's: who counts already has set his own
    // The child is looked up after the format was cleared, so a format saved in the template
    // survives for a child text but not for a text on the object itself.
    if (!cdTime) cdTime = ComponentAt<Text>(&transform(), "CDTime");
    if (cdTime) cdTime->SetText("");
    ShowProgress(0);
}

// Forgets textFormat as well when there is a text. As this also runs at the end of a count, a
// caller with a format has to set it again for the next one.
void BaseCount::Init()
{
    if (cdTime) {
        cdTime->SetText("");
        textFormat.clear();
    }
    ShowProgress(0);
}

void BaseCount::StartCountDown(double end, double length, int format, bool fromFull)
{
    // An end in the past is ignored, and a countdown that is already running goes on unchanged.
    if (end < GameManager::GameTime()) return;
    endTimestamp = end;
    allTime = length;
    timeFormat = static_cast<TimeFormat>(format);
    direction = fromFull;
    // The seconds left are never negative while counting, so -1 forces the first frame to write
    // the text.
    leftTimeCache = -1;
    enableCountDown = true;
}

void BaseCount::StopCountDown()
{
    // The last text and fill stay on display; Init is what clears them.
    enableCountDown = false;
    endTimestamp = allTime = 0;
    leftTimeCache = -1;
    timeFormat = TimeFormat::DefaultFormat;
}

void BaseCount::StartCount(int start, int end, int format)
{
    // Equal numbers are accepted and end at the first update.
    if (end < start) return;
    startCount = start;
    endCount = end;
    timeFormat = static_cast<TimeFormat>(format);
    passTimeCache = -1;
    enableCount = true;
    startTimestamp = GameManager::GameTime();
}

void BaseCount::StopCount()
{
    enableCount = false;
    startTimestamp = 0;
    passTimeCache = -1;
    timeFormat = TimeFormat::DefaultFormat;
}

void BaseCount::refreshText(std::string_view text)
{
    if (cdTime) cdTime->SetText(textFormat.empty() ? std::string(text) : Format(textFormat, text));
}

void BaseCount::ShowProgress(double part)
{
    if (progress) progress->SetValue(static_cast<float>(part));
    SetFill(mask.Get(), part);
}

void BaseCount::Update()
{
    if (enableCountDown) UpdateCountDown();
    if (enableCount) UpdateCount();
}

static bool HasClock()
{
    if (!AppFacade::gameManager) GameLog::Warn("gameManager became null!");
    return static_cast<bool>(AppFacade::gameManager);
}

void BaseCount::UpdateCountDown()
{
    enableCountDown = HasClock();
    // Without a clock the flag is already down, and this last pass draws zero seconds left.
    double left = enableCountDown ? endTimestamp - GameManager::GameTime() : 0;
    // Written as a negation so that an end time that is no number, which StartCountDown lets
    // through, stops the countdown too.
    if (!(left >= 0)) {
        enableCountDown = false;
        Init();
        // Replaces the negative rest, so the bar below ends at exactly 0, or at exactly 1 when it
        // fills up.
        left = 0;
        leftTimeCache = -1;
    } else if (const int seconds = Mathx::ToInt(std::nearbyint(left)); std::exchange(leftTimeCache, seconds) != seconds) {
        // The text is built only when the rounded second changes: 10.4 and 9.6 both show 10.
        RefreshTextFormat(seconds);
    }
    // With 45 of 60 seconds left the bar stands at 0.75 when it began full, otherwise at 0.25.
    ShowProgress(direction ? Fraction(left, allTime) : 1 - Fraction(left, allTime));
}

void BaseCount::UpdateCount()
{
    enableCount = HasClock();
    const double passed = enableCount ? GameManager::GameTime() - startTimestamp : 0;
    // One step of the count is one second: 10 to 15 takes five seconds, and after 2.2 the text
    // says 12 and the bar stands at 0.44.
    if (!(passed + startCount < endCount)) {
        enableCount = false;
        Init();
    } else if (const int seconds = Mathx::ToInt(std::nearbyint(passed)); std::exchange(passTimeCache, seconds) != seconds) {
        // Added as doubles, because a large startCount plus the seconds could overflow an int.
        RefreshTextFormat(Mathx::ToInt(static_cast<double>(startCount) + seconds));
    }
    ShowProgress(Fraction(passed, static_cast<double>(endCount) - startCount));
}

void BaseCount::Describe(TypeBuilder<BaseCount>& t)
{
    t.Name("Draxen.GUIs.BaseCount").Base<Component>();
    t.Saved("textFormat", &BaseCount::textFormat);
    t.Method("Init", &BaseCount::Init);
    t.Method("StartCountDown", &BaseCount::StartCountDown);
    t.Method("StopCountDown", &BaseCount::StopCountDown);
    t.Method("StartCount", &BaseCount::StartCount);
    t.Method("StopCount", &BaseCount::StopCount);
    t.Method("RefreshTextFormat", &BaseCount::RefreshTextFormat);
    t.Method("RefreshTextFormatWithDayHour", &BaseCount::RefreshTextFormatWithDayHour);
    t.Method("RefreshTextFormatWithMaxTimeUnit", &BaseCount::RefreshTextFormatWithMaxTimeUnit);
    t.Method("refreshText", &BaseCount::refreshText);
    t.Method<Access::None>("OnShelved", [](BaseCount& count) { count.StopCountDown(), count.StopCount(); });
}

static const Registered<BaseCount> registered;

}

#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"

namespace Draxen::GUIs
{

enum class TimeFormat : int { DefaultFormat, MinSecFormat, DayHourFormat, HourMinSecFormat, MaxTimeUnitFormat };

std::string FormatSeconds(int seconds, TimeFormat format);

void SetFill(Image* mask, double amount);  // only of a filled image

/// A countdown to a time of the game's clock, or a count between two numbers: as text, on a slider and as a mask's fill.
class BaseCount : public Component
{
public:
    std::string textFormat;  // with the time as {0}; empty for the time alone

    void Init();  // clears the display
    void StartCountDown(double end, double length, int format, bool fromFull);
    void StopCountDown();
    void StartCount(int start, int end, int format);
    void StopCount();
    void RefreshTextFormat(int seconds) { refreshText(FormatSeconds(seconds, timeFormat)); }
    void RefreshTextFormatWithDayHour(int seconds) { refreshText(FormatSeconds(seconds, TimeFormat::DayHourFormat)); }
    void RefreshTextFormatWithMaxTimeUnit(int seconds) { refreshText(FormatSeconds(seconds, TimeFormat::MaxTimeUnitFormat)); }
    void refreshText(std::string_view text);

    static void Describe(TypeBuilder<BaseCount>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    void UpdateCountDown();
    void UpdateCount();
    void ShowProgress(double part);

    Ref<Image> mask;
    Ref<Text> cdTime;
    Ref<Slider> progress;
    TimeFormat timeFormat = TimeFormat::DefaultFormat;

    bool enableCountDown = false, direction = true;
    double endTimestamp = 0, allTime = 0;
    int leftTimeCache = -1;

    bool enableCount = false;
    double startTimestamp = 0;
    int startCount = 0, endCount = 0, passTimeCache = -1;
};

}

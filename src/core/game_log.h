#pragma once

#include "core/text.h"

#include <atomic>
#include <exception>

namespace DZ::Utils
{
using namespace host;

/// The client's front of the log. Callers test the level before they build a text: the operations themselves write whatever
/// the level. `Debug`, `Warn`, `DevError` and `Error` do both.
class GameLog
{
public:
    static constexpr int LV_DEBUG = 1, LV_WARN = 2, LV_DEV_ERROR = 2, LV_ERROR = 3, LV_NONE = 4;

    static inline std::atomic<bool> enabled = true;
    static inline std::atomic<int> logLevel = 1;  // workers log too
    static inline int logLevelGuard = 1;          // what unmuting returns to

    static bool EnableLog(int lv) { return lv >= logLevel; }
    static bool DebugEnabled() { return EnableLog(LV_DEBUG); }
    static bool DevErrorEnabled() { return EnableLog(LV_DEV_ERROR); }
    static bool ErrorEnabled() { return EnableLog(LV_ERROR); }
    static void UpdateLogLevel(bool enableLogBelowError);
    static void MuteLog(bool mute);

    template <class... A>
    static void Debug(std::string_view pattern, const A&... values)
    {
        if (DebugEnabled()) Log(Text(pattern, values...));
    }
    template <class... A>
    static void Warn(std::string_view pattern, const A&... values)
    {
        if (EnableLog(LV_WARN)) LogWarning(Text(pattern, values...));
    }
    template <class... A>
    static void DevError(std::string_view pattern, const A&... values)
    {
        if (DevErrorEnabled()) LogDevError(Text(pattern, values...));
    }
    template <class... A>
    static void Error(std::string_view pattern, const A&... values)
    {
        if (ErrorEnabled()) LogError(Text(pattern, values...));
    }

    static void Log(TextValue msg);
    static void Log(std::string_view tag, std::string_view msg);
    static void RLog(std::string_view msg);  // red
    static void GLog(std::string_view msg);  // green
    static void DLog(std::initializer_list<TextValue> args);
    static void LogError(TextValue msg);
    static void LogError(std::string_view tag, TextValue msg);
    static void LogDevError(TextValue msg);  // a warning: it reaches neither the log file nor the crash reporter
    static void LogDevError(std::string_view tag, TextValue msg);
    static void LogWarning(TextValue msg);
    static void LogWarning(std::string_view tag, TextValue msg);
    static void LogException(const std::exception& exc);

private:
    template <class... A>
    static std::string Text(std::string_view pattern, const A&... values)
    {
        if constexpr (sizeof...(A) == 0)
            return std::string(pattern);
        else
            return Format(pattern, values...);
    }
};

}

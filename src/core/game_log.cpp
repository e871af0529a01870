/*
 * Passes messages to the host's log, where `enabled` is the one switch that stops them. The level
 * is only stored here, for the callers and templates that test it.
 */
#include "core/game_log.h"

#include "host/device/log.h"

namespace DZ::Utils
{

namespace
{

void Write(LogType type, TextValue msg, std::string_view tag = {})
{
    if (GameLog::enabled) host::Log::Write(type, ToText(msg), tag);
}

}

void GameLog::UpdateLogLevel(bool enableLogBelowError)
{
    // Sets the guard as well, so a later unmute returns to this level; a mute in force ends.
    logLevel = logLevelGuard = enableLogBelowError ? LV_DEBUG : LV_ERROR;
}

void GameLog::MuteLog(bool mute)
{
    // Leaves the guard alone, since it is what unmuting restores.
    logLevel = mute ? LV_NONE : logLevelGuard;
}

void GameLog::Log(TextValue msg)
{
    Write(LogType::Message, msg);
}

void GameLog::Log(std::string_view tag, std::string_view msg)
{
    Write(LogType::Message, msg, tag);
}

void GameLog::RLog(std::string_view msg)
{
    // Tested here as well as in `Write`, to spare the formatting.
    if (enabled) Write(LogType::Message, Format("<color=#ff0000>{0}</color>", msg));
}

void GameLog::GLog(std::string_view msg)
{
    if (enabled) Write(LogType::Message, Format("<color=#00ff00>{0}</color>", msg));
}

void GameLog::DLog(std::initializer_list<TextValue> args)
{
    if (!enabled) return;
    std::string text;
    for (const TextValue& arg : args) {
        // Comparing addresses finds the first argument, which gets no gap before it.
        if (&arg != args.begin()) text += "    ";
        text += arg.IsNone() ? "null" : ToText(arg);
    }
    Write(LogType::Message, text);
}

void GameLog::LogError(TextValue msg)
{
    Write(LogType::Error, msg);
}

void GameLog::LogError(std::string_view tag, TextValue msg)
{
    Write(LogType::Error, msg, tag);
}

void GameLog::LogDevError(TextValue msg)
{
    Write(LogType::Warning, msg);
}

void GameLog::LogDevError(std::string_view tag, TextValue msg)
{
    Write(LogType::Warning, msg, tag);
}

void GameLog::LogWarning(TextValue msg)
{
    Write(LogType::Warning, msg);
}

void GameLog::LogWarning(std::string_view tag, TextValue msg)
{
    Write(LogType::Warning, msg, tag);
}

void GameLog::LogException(const std::exception& exc)
{
    // Goes round `Write`, so it has to test `enabled` itself.
    if (enabled) host::Log::Write(exc);
}

}

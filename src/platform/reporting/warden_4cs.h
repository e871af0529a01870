#pragma once

#include "core/names.h"
#include "host/device/log.h"
#include "host/scene/routine.h"

#include <string>
#include <unordered_map>
#include <unordered_set>

namespace KrHubSdk
{

/// Turns the errors of the log into reports of the crash reporter: each one once, and none in a flood.
class Warden4CS
{
public:
    struct CrashWardenConfig {
        bool disabled = false;
        int numLimit = 500;  // reports in a run
    };

    static inline std::string playerInfo = "Unknown player";  // stands in each report

    static void Start();
    static void HandleLog(std::string_view logMessage, std::string_view stackTrace, LogType type);

    // Both run on the game's root for the whole run.
    static void StartLogFilter();
    static void StartHighFreqCheck();

    /// As it was at the first use. Changes apply at the next start.
    static const CrashWardenConfig& Config();
    static void SetCrashWardenEnabled(bool enabled);
    static void SetCrashWardenConfig(bool enabled, int numLimit);

private:
    static constexpr int maxFreqCount = 30, maxCountSeconds = 30, maxSameMd5Count = 1;

    static bool IsNew(const std::string& identity);
    static Routine ClearLogFilter();
    static Routine CheckHighFreq();
    static void SaveConfig(const CrashWardenConfig& config);

    static inline std::unordered_set<std::string> logFilter;  // errors seen since the last clearing
    static inline std::unordered_map<std::string, int> sameMd5Dictionary;
    static inline int maxCount = 0, highFreqCount = 0, countSeconds = 0;
    static inline bool isHighFreq = false;
    static inline RoutineRef filterCleaner, highFreqCleaner;
};

}

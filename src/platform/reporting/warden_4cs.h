#pragma once

#include "core/names.h"
#include "host/device/log.h"
#include "host/scene/routine.h"

#include <optional>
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
    static void Stop();  // also ends the filter and the flood check
    static void StartCrashWarden();
    static void HandleLog(std::string_view logMessage, std::string_view stackTrace, LogType type);

    // For the scripts.
    static void UploadUserLog(std::string_view errType, bool isUploadLogFile);  // the logs of this run and the one before
    static void PostSilentErrorLog(std::string_view error);                     // a report without a line in the log
    static void ProduceException();                                             // to try the reporter out

    // Both run on the game's root for the whole run.
    static void StartLogFilter();
    static void StartHighFreqCheck();
    static bool filterEnabled() { return static_cast<bool>(filterCleaner); }
    static bool highFreqCheckEnabled() { return static_cast<bool>(highFreqCleaner); }
    static float clearCycle() { return clearCycle_.value_or(0); }  // seconds between two clearings of the filter
    static void SetClearCycle(float seconds) { clearCycle_ = std::max(seconds, 0.0f); }

    /// As it was at the first use. Changes apply at the next start.
    static const CrashWardenConfig& Config();
    static void SetCrashWardenEnabled(bool enabled);
    static void SetCrashWardenConfig(bool enabled, int numLimit);

    static void Describe(TypeBuilder<Warden4CS>& t);

private:
    static constexpr int maxFreqCount = 30, maxCountSeconds = 30, maxSameMd5Count = 1;

    static bool IsNew(const std::string& identity);
    static Routine ClearLogFilter();
    static Routine CheckHighFreq();
    static void SaveConfig(const CrashWardenConfig& config);

    static inline std::unordered_set<std::string> logFilter;  // errors seen since the last clearing
    static inline std::unordered_map<std::string, int> sameMd5Dictionary;
    static inline int maxCount = 0, highFreqCount = 0, countSeconds = 0;
    static inline std::optional<float> clearCycle_;
    static inline int listener = 0;  // of the log
    static inline bool isHighFreq = false;
    static inline RoutineRef filterCleaner, highFreqCleaner;
};

}

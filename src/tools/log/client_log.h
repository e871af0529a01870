#pragma once

#include "core/singleton.h"
#include "host/device/log.h"

#include <cstdio>
#include <memory>
#include <string>

namespace Draxen::Game
{

/// Writes the log into a file for each run, warnings excepted, and keeps the side logs of the desktop tools.
class ClientLog : public Utility::Singleton<ClientLog>
{
public:
    static std::string GetLogPath();   // the folder, with a slash at its end
    static std::string GetFileName();  // for a log that is opened now

    static constexpr size_t MAX_FILE_NUM = 10;  // of the log's own folder

    // Whatever opens a file throws `std::system_error` when it can't.
    void Open();
    void Close();
    void SwitchLogTrace(std::string_view branchName);  // with stack traces on the developers' branches
    void EnableLogTrace(bool enabled) { enableStackTrace = enabled; }
    const std::string& GetLogFileName() const { return fileName; }
    const std::string& GetPreLogFileName() const { return preLogFileName; }  // of the run before; this one's when there is none
    void SaveLogToFile(LogType type, std::string_view message, std::string_view stackTrace);

    void InitSkillEditorWriter();
    void SaveSkillEditorLogToFile(std::string_view message);
    void InitCombatWriter();
    void SaveCombatLogToFile(std::string_view message, bool active);  // writes nothing before `InitCombatWriter`

    /// Makes the folder and moves an earlier file of that name aside.
    static void ClearOldLogs(const std::string& path, const std::string& fileName);
    static void ClearClientWorldLogs(const std::string& path) {}  // the native logic looks after its own

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    using Writer = std::unique_ptr<std::FILE, Closer>;

    static Writer OpenWriter(const std::string& path);
    static Writer OpenSideLog(std::string_view folderName);
    static void Write(const Writer& writer, std::string_view text);
    void OnApplicationMessageReceived(std::string_view condition, std::string_view stackTrace, LogType type);

    std::string fileName, preLogFileName;
    Writer mainLog, activeCombatLog, passiveCombatLog, skillEditorLog;
    bool enableStackTrace = false;
};

}

/*
 * Receives the host's log messages, formats them and appends them to a file that is named after
 * the time of opening. Open prepares the folder, deletes surplus logs, opens the file and only
 * then subscribes to the messages; Close undoes the subscription and closes all files. The side
 * logs have writers of their own, which are opened on demand and share the same opening and
 * writing helpers.
 */
#include "tools/log/client_log.h"

#include "core/date.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/object/event.h"
#include "host/scene/time.h"
#include "update/version_interface.h"

#include <filesystem>

namespace Draxen::Game
{

namespace fs = std::filesystem;

std::string ClientLog::GetLogPath()
{
    return Utility::PUtil::persistentDataPath() + "/Log/";
}

std::string ClientLog::GetFileName()
{
    return FormatDate(Clock::Now(), "yyyy_MM_dd_HH_mm_ss.fff") + ".log";
}

/// The newest first: the names begin with the time.
static std::vector<std::string> LogsIn(const std::string& folder)
{
    std::vector<std::string> paths;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() == ".log") paths.push_back(folder + "/" + entry.path().filename().string());
    }
    std::ranges::sort(paths, std::greater());
    return paths;
}

void ClientLog::Open()
{
    // A second Open would otherwise subscribe twice and write each message double.
    Close();
    const std::string logPath = GetLogPath();
    fileName = preLogFileName = logPath + "/" + GetFileName();
    try {
        // This also creates the folder, and LogsIn throws on one that doesn't exist.
        ClearOldLogs(logPath, fileName);
        const std::vector<std::string> earlier = LogsIn(logPath);
        if (!earlier.empty()) preLogFileName = earlier.front();
        // The new file counts towards the limit, so nine earlier ones stay. With twelve of them,
        // those at index 9, 10 and 11 are deleted, which are the oldest.
        for (size_t i = MAX_FILE_NUM - 1; i < earlier.size(); ++i) fs::remove(earlier[i]);
        ClearClientWorldLogs(logPath + "/ClientWorld");
    } catch (const fs::filesystem_error&) {}  // the log may open all the same
    // Outside the try block: a failure here reaches the caller, before anything is subscribed.
    mainLog = OpenWriter(fileName);
    Log::received().Add(this, &ClientLog::OnApplicationMessageReceived);
}

void ClientLog::Close()
{
    Log::received().Remove(this);
    for (Writer* writer : {&mainLog, &activeCombatLog, &passiveCombatLog, &skillEditorLog}) writer->reset();
}

void ClientLog::ClearOldLogs(const std::string& path, const std::string& fileName)
{
    fs::create_directories(path);
    if (!fs::exists(fileName)) return;
    const std::string preLog = Replace(fileName, "current.log", "pre.log");
    fs::remove(preLog);
    if (fs::exists(fileName)) fs::rename(fileName, preLog);
}

ClientLog::Writer ClientLog::OpenWriter(const std::string& path)
{
    // Appends, and the "e" keeps child processes from inheriting the file.
    Writer writer(std::fopen(path.c_str(), "ae"));
    if (!writer) throw std::system_error(errno, std::generic_category(), path);
    // The byte order mark belongs at the very start, so a file that already has content doesn't
    // get another.
    if (fs::file_size(path) == 0) Write(writer, "\xEF\xBB\xBF");
    return writer;
}

void ClientLog::Write(const Writer& writer, std::string_view text)
{
    // Messages that come while a log is closed are dropped silently.
    if (!writer) return;
    std::fwrite(text.data(), 1, text.size(), writer.get());
    // Flushed after each entry, so that a crash of the process doesn't take the last lines with
    // it.
    std::fflush(writer.get());
}

void ClientLog::SwitchLogTrace(std::string_view branchName)
{
    enableStackTrace = Update::VersionInterface::IsDevBranch(branchName);
}

void ClientLog::OnApplicationMessageReceived(std::string_view condition, std::string_view stackTrace, LogType type)
{
    if (type != LogType::Warning) SaveLogToFile(type, condition, stackTrace);
}

void ClientLog::SaveLogToFile(LogType type, std::string_view message, std::string_view stackTrace)
{
    // Indexed by the value of `LogType`, so the order has to match that enum.
    static constexpr std::string_view names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    // A line break at the start moves in front of the time: "\n hi" becomes an empty line and then
    // "12:30:05:123#(Log) => hi".
    const std::string_view gap = message.starts_with('\n') ? "\n" : "";
    // A message of nothing but white space gives `npos`, which the minimum turns into its full
    // length.
    message.remove_prefix(std::min(message.find_first_not_of(" \t\n\v\f\r"), message.size()));
    std::string entry =
        Format("{0}{1}#({2}) => {3}\n", gap, FormatDate(Clock::Now(), "HH:mm:ss:fff"), names[static_cast<size_t>(type)], message);
    if (enableStackTrace) entry.append(stackTrace) += '\n';
    Write(mainLog, entry);
}

// ---- side logs

ClientLog::Writer ClientLog::OpenSideLog(std::string_view folderName)
{
    const std::string folder = fs::path(HostPaths::dataPath()).parent_path() / "Log" / folderName;
    const std::string path = folder + "/" + GetFileName();
    ClearOldLogs(folder, path);
    return OpenWriter(path);
}

void ClientLog::InitSkillEditorWriter()
{
    if (!skillEditorLog) skillEditorLog = OpenSideLog("SkillEditor");
}

void ClientLog::SaveSkillEditorLogToFile(std::string_view message)
{
    InitSkillEditorWriter();
    Write(skillEditorLog, std::string(message) + '\n');
}

void ClientLog::InitCombatWriter()
{
    // Both combat logs are opened together, so one stands for the pair.
    if (activeCombatLog) return;
    activeCombatLog = OpenSideLog("CombatInfo/Active");
    passiveCombatLog = OpenSideLog("CombatInfo/Passive");
}

void ClientLog::SaveCombatLogToFile(std::string_view message, bool active)
{
    if (const Writer& writer = active ? activeCombatLog : passiveCombatLog) Write(writer, std::string(message) + '\n');
}

}

#include "tools/log/client_log.h"

#include "core/date.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/object/event.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

std::string ClientLog::GetLogPath()
{
    return Utility::PUtil::persistentDataPath() + "/Log/";
}

std::string ClientLog::GetPreLogFileName() const
{
    return Replace(fileName, "current.log", "pre.log");
}

void ClientLog::Open()
{
    Close();
    fileName = GetLogPath() + FormatDate(Clock::Now(), "yyyy_MM_dd_HH_mm_ss.fff") + ".log";
    Utility::FileUtil::CreateParentDirectory(fileName);
    sWriter = std::fopen(fileName.c_str(), "a");
    if (!sWriter) return;
    Log::received().Add(this, &ClientLog::OnApplicationMessageReceived);
}

void ClientLog::Close()
{
    if (!sWriter) return;
    Log::received().Remove(this);
    std::fclose(sWriter);
    sWriter = nullptr;
}

void ClientLog::SwitchLogTrace(std::string_view branchName)
{
    enableStackTrace = branchName == "trunk" || branchName == "rc";
}

void ClientLog::OnApplicationMessageReceived(std::string_view condition, std::string_view stackTrace, LogType type)
{
    static constexpr std::string_view names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    if (type == LogType::Warning) return;
    std::string line =
        Format("{0}#({1}) => {2}\n", FormatDate(Clock::Now(), "HH:mm:ss:fff"), names[static_cast<size_t>(type)], condition);
    if (enableStackTrace) line.append(stackTrace) += '\n';
    std::fwrite(line.data(), 1, line.size(), sWriter);
    std::fflush(sWriter);
}

}

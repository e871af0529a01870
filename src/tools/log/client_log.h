#pragma once

#include "core/singleton.h"
#include "host/device/log.h"

#include <cstdio>
#include <string>

namespace Draxen::Game
{

/// Writes the log into a file for each run, warnings excepted.
class ClientLog : public Utility::Singleton<ClientLog>
{
public:
    static std::string GetLogPath();  // the folder

    void Open();
    void Close();
    void SwitchLogTrace(std::string_view branchName);  // with stack traces on the developers' branches
    const std::string& GetLogFileName() const { return fileName; }
    std::string GetPreLogFileName() const;  // of the run before, where the log is named "current.log"

private:
    void OnApplicationMessageReceived(std::string_view condition, std::string_view stackTrace, LogType type);

    std::string fileName;
    std::FILE* sWriter = nullptr;
    bool enableStackTrace = false;
};

}

#include "platform/reporting/warden_4cs.h"

#include "app/app_facade.h"
#include "app/root.h"
#include "core/file_util.h"
#include "core/log_process_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/device/system_info.h"
#include "host/object/event.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "platform/reporting/crash_warden.h"

namespace KrHubSdk
{

using Draxen::GameState::Root;
using Draxen::Utility::FileUtil;
using Draxen::Utility::PUtil;
using DZ::Utils::Utils;

namespace
{

/// Errors with the same message from the same two places of the scripts are the same.
std::string IdentityOf(std::string_view logMessage, std::string_view stackTrace)
{
    const std::vector<std::string> lines = Split(stackTrace, '\n');
    std::string identity;
    int taken = 0;
    for (size_t i = 1; i < lines.size() && taken < 2; ++i) {
        if (lines[i].find("LuaInterface.") != std::string::npos) continue;
        identity += lines[i];
        ++taken;
    }
    identity += logMessage;
    return Utils::GetMD5(Trim(identity));
}

std::string ConfigPath()
{
    return PUtil::persistentDataPath() + "/cwConfig.json";
}

}

void Warden4CS::Start()
{
    static const int listener = Log::received().Add(&HandleLog);
    (void)listener;
}

bool Warden4CS::IsNew(const std::string& identity)
{
    if (filterCleaner && (!logFilter.insert(identity).second || ++sameMd5Dictionary[identity] > maxSameMd5Count)) return false;
    if (highFreqCleaner) {
        if (isHighFreq) return false;
        ++highFreqCount;
    }
    return true;
}

void Warden4CS::HandleLog(std::string_view logMessage, std::string_view stackTrace, LogType type)
{
    if (type == LogType::Warning || type == LogType::Message) return;
    if (!DZ::LogProcessUtil::CheckLogFreq(logMessage, stackTrace, type)) return;
    const std::string identity = IdentityOf(logMessage, stackTrace);
    if (!IsNew(identity) || maxCount > Config().numLimit) return;
    ++maxCount;

    const std::string extra =
        AppFacade::luaManager ? AppFacade::instance().InvokeLua<std::string>("clientUtils.getDumpExtrInfo") : "";
    const SystemInfo& device = SystemInfo::current();
    CrashWarden::PostScriptDump(
        identity,
        Format("[dev]\n{0} | {1}\n[os]\n{2}\n[ver]\n{3}\n[player]\n{4}\n{5}\n[log]\n{6}\n\n[traceback]\n{7}", device.deviceModel,
               device.deviceName, device.operatingSystem, Application::version, playerInfo, extra, logMessage, stackTrace));
}

void Warden4CS::StartLogFilter()
{
    filterCleaner = Root::Instance().StartCoroutineJob(ClearLogFilter());
}

void Warden4CS::StartHighFreqCheck()
{
    highFreqCleaner = Root::Instance().StartCoroutineJob(CheckHighFreq());
}

Routine Warden4CS::ClearLogFilter()
{
    for (;;) {
        logFilter.clear();
        co_await WaitSeconds{30};
    }
}

Routine Warden4CS::CheckHighFreq()
{
    for (;;) {
        isHighFreq = highFreqCount > maxFreqCount;
        if (isHighFreq) {
            highFreqCount = 0;
            co_await WaitSeconds{3600};
            continue;
        }
        if (++countSeconds > maxCountSeconds) highFreqCount = countSeconds = 0;
        co_await WaitSeconds{1};
    }
}

const Warden4CS::CrashWardenConfig& Warden4CS::Config()
{
    static const CrashWardenConfig config = [] {
        CrashWardenConfig saved;
        try {
            const auto text = FileUtil::ReadText(ConfigPath());
            if (!text) return saved;
            const Json json = Json::Parse(*text);
            saved.disabled = json.Bool("disabled");
            saved.numLimit = json.Int("numLimit", saved.numLimit);
        } catch (const JsonError&) {  // a damaged file counts as none
        }
        return saved;
    }();
    return config;
}

void Warden4CS::SetCrashWardenEnabled(bool enabled)
{
    SaveConfig({!enabled, Config().numLimit});
}

void Warden4CS::SetCrashWardenConfig(bool enabled, int numLimit)
{
    SaveConfig({!enabled, numLimit});
}

void Warden4CS::SaveConfig(const CrashWardenConfig& config)
{
    FileUtil::WriteText(ConfigPath(), Json::Object({{"disabled", config.disabled}, {"numLimit", config.numLimit}}).Write());
}

}

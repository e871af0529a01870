#include "platform/hub_sdk_manager.h"

#include "app/game_manager.h"
#include "core/game_log.h"
#include "core/prefs_util.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "platform/rer_e3d.h"
#include "update/version_manager.h"

namespace Draxen
{

using DZ::Utils::GameLog;
using KrHubSdk::RerE3d;
using Utility::PrefsUtil;

std::string HubSdkManager::GetUdid()
{
    return RerE3d::getPropStr("UDID");
}

bool HubSdkManager::IsEmulator()
{
    return RerE3d::IsEmulator();
}

int HubSdkManager::CurrentTimestamp()
{
    return static_cast<int>((Clock::UtcNow() - Clock::UnixEpoch) / Clock::TicksPerSecond);
}

void HubSdkManager::SetInstallTime()
{
    PrefsUtil::SetInt("InstallTime", CurrentTimestamp());
}

void HubSdkManager::SetActivationTime()
{
    PrefsUtil::SetInt("ActiveTime", CurrentTimestamp());
}

void HubSdkManager::CollectEnvironment(Json& record)
{
    const std::string branch = Update::VersionManager::Instance().AppBranchName;
    record.Set("udid", GetUdid());
    record.Set("source", "kerrow_p1");
    record.Set("project", "qz31");
    record.Set("device_model", SystemInfo::current().deviceModel);
    record.Set("app_ver", Application::version);
    record.Set("oaid", RerE3d::getPropStr("OAID"));
    record.Set("branch", branch.empty() ? "unknown" : branch);
    record.Set("queue", Manager::GameManager::isLoginQueueWaiting ? 1 : 0);
}

void HubSdkManager::LogVKST(std::string_view action, Json record)
{
    CollectEnvironment(record);
    record.Set("type", action);
    const int result = RerE3d::sendAnalyticsRecord(record.Write());
    if (result != 0 && GameLog::ErrorEnabled()) GameLog::LogError(Format("VKST fail {0}", action), result);
}

void HubSdkManager::GenLog(std::string_view logType)
{
    LogVKST(logType, Json::Object());
}

void HubSdkManager::GenLog(std::string_view logType, int status, bool timestamp)
{
    Json record = Json::Object({{"status", status}});
    if (timestamp) record.Set("timestamp", CurrentTimestamp());
    LogVKST(logType, record);
}

void HubSdkManager::GenLog(std::string_view logType, std::string_view gbId, int status, bool timestamp)
{
    Json record = Json::Object({{"gbId", gbId}, {"status", status}});
    if (timestamp) record.Set("timestamp", CurrentTimestamp());
    LogVKST(logType, record);
}

void HubSdkManager::GenInstallResPack(std::string_view resType, int status)
{
    LogVKST("InstallResPack", Json::Object({{"restype", resType}, {"status", status}}));
}

void HubSdkManager::GenInstall()
{
    LogVKST("Install", Json::Object({{"install_time", PrefsUtil::GetInt("InstallTime", 0)}}));
}

void HubSdkManager::GenActivation()
{
    LogVKST("Activation", Json::Object({{"active_time", PrefsUtil::GetInt("ActiveTime", 0)}}));
}

void HubSdkManager::GenDeviceCompatiblity(bool astc, bool linear)
{
    LogVKST("device_compatiblity", Json::Object({{"astc", astc}, {"linear", linear}}));
}

void HubSdkManager::Describe(TypeBuilder<HubSdkManager>& t)
{
    t.Name("HubSdkManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<HubSdkManager> registered;

}

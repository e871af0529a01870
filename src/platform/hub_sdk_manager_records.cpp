// The analytics records. Their members keep this order: their own, the environment, "type".

#include "core/prefs_key.h"
#include "platform/hub_sdk_manager.h"

#include "app/game_manager.h"
#include "core/game_log.h"
#include "core/prefs_util.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "platform/device/sdk_device_info.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/rer_e3d.h"
#include "update/config/version_manager.h"

namespace Draxen
{

using KrHubSdk::ConstProp;
using KrHubSdk::RerE3d;
using SDK::SdkDeviceInfo;
using Utility::PrefsUtil;

// Builds the analytics records and sends them to the kit as JSON text. A Gen method collects the
// members of its own record and passes them to LogVKST, which adds the environment and the type,
// sends the record and logs a failure. Durations are differences of time stamps in whole seconds,
// so StartLoading has to run before GenLoad, and an update's start status before its later ones.
// The install and activation times are kept in the preferences and have to be set before their
// records are sent.
static Json Stamped(Json record, bool timestamp)
{
    if (timestamp) record.Set("timestamp", HubSdkManager::CurrentTimestamp());
    return record;
}

int HubSdkManager::CurrentTimestamp()
{
    // Fractions of a second are dropped, so two stamps 0.9 seconds apart can be equal or differ by
    // 1.
    return static_cast<int>((Clock::UtcNow() - Clock::UnixEpoch) / Clock::TicksPerSecond);
}

void HubSdkManager::StartLoading()
{
    VKSTStartLoadSceneTime = CurrentTimestamp();
}

void HubSdkManager::SetInstallTime()
{
    // Each call overwrites the stored time, so the caller decides when an install counts as new.
    PrefsUtil::SetInt(Utility::PrefsKey::INSTALL_TIME, CurrentTimestamp());
}

void HubSdkManager::SetActivationTime()
{
    PrefsUtil::SetInt(Utility::PrefsKey::ACTIVE_TIME, CurrentTimestamp());
}

int HubSdkManager::GetInstallTime()
{
    // 0 means that no time has been stored yet.
    return PrefsUtil::GetInt(Utility::PrefsKey::INSTALL_TIME, 0);
}

int HubSdkManager::GetActivationTime()
{
    return PrefsUtil::GetInt(Utility::PrefsKey::ACTIVE_TIME, 0);
}

void HubSdkManager::CollectEnvironment(Json& record)
{
    const Held<SDK::DeviceAddress> address = SdkDeviceInfo::GetAddress();
    const std::string branch = Update::VersionManager::Instance().AppBranchName;
    // In a cloud game the address comes from a kit property and not from the machine the game runs
    // on. The ipv6 and mac members come from that machine in both cases.
    record.Set("ip", SdkDeviceInfo::CheckIsCloudGame() ? RerE3d::getPropStr(ConstProp::DEVICE_IP) : address->ipv4);
    record.Set("ipv6", address->ipv6);
    record.Set("os_name", SdkDeviceInfo::OSName());
    record.Set("os_ver", SdkDeviceInfo::OSVer());
    record.Set("app_channel", GetAppChannel());
    record.Set("imei", SdkDeviceInfo::GetIMEI());
    record.Set("location", "");
    record.Set("udid", GetUdid());
    record.Set("source", "kerrow_p1");
    record.Set("project", "qz31");
    record.Set("device_model", SdkDeviceInfo::DeviceModel());
    record.Set("app_ver", SdkDeviceInfo::AppVersion());
    record.Set("mac_addr", address->mac);
    record.Set("network", SdkDeviceInfo::Network());
    record.Set("oaid", RerE3d::getPropStr("OAID"));
    // A build without a branch name is sent as "unknown", so the member is not empty.
    record.Set("branch", branch.empty() ? "unknown" : branch);
    record.Set("queue", Manager::GameManager::isLoginQueueWaiting ? 1 : 0);
}

// The record is taken by value, so the environment is added to this method's own copy.
void HubSdkManager::LogVKST(std::string_view action, Json record)
{
    CollectEnvironment(record);
    record.Set("type", action);
    const int result = RerE3d::sendAnalyticsRecord(record.Write());
    // Any result but 0 is a failure. It is logged and the record is not sent again. The check for
    // enabled errors spares the formatting when nothing would be logged.
    if (result != 0 && GameLog::ErrorEnabled()) GameLog::LogError(Format("VKST fail {0}", action), result);
}

void HubSdkManager::GenLog(std::string_view logType)
{
    LogVKST(logType, Json::Object());
}

void HubSdkManager::GenLog(std::string_view logType, int status, bool timestamp)
{
    // The time stamp is added after the record's own members and before the environment: status 3
    // gives "status", "timestamp", then "ip" and the rest.
    LogVKST(logType, Stamped(Json::Object({{"status", status}}), timestamp));
}

void HubSdkManager::GenLog(std::string_view logType, std::string_view gbId, int status, bool timestamp)
{
    LogVKST(logType, Stamped(Json::Object({{"gbId", gbId}, {"status", status}}), timestamp));
}

void HubSdkManager::GenLogVKST(std::string_view logType, std::string_view jsonstr, bool timestamp)
{
    // The text comes from the caller, so it may not parse. The error is caught and logged together
    // with the text, no record is sent, and the caller sees no exception.
    try {
        LogVKST(logType, Stamped(Json::Object(Json::Parse(jsonstr).Members()), timestamp));
    } catch (const JsonError& error) {
        GameLog::Error("GenLogVKST failed {0}, logType = {1} jsonstr = {2}", error.what(), logType, jsonstr);
    }
}

void HubSdkManager::GenInstall()
{
    LogVKST("Install", Json::Object({{"install_time", GetInstallTime()}}));
}

void HubSdkManager::GenActivation()
{
    LogVKST("Activation", Json::Object({{"active_time", GetActivationTime()}}));
}

void HubSdkManager::GenDeviceCompatiblity(bool astc, bool linear)
{
    LogVKST("device_compatiblity", Json::Object({{"astc", astc}, {"linear", linear}}));
}

void HubSdkManager::GenUpdate(int updateStatus, int64_t totalSize)
{
    const int now = CurrentTimestamp();
    // Start at 1000 gives use_time 0. A later status at 1030 gives use_time 30 and a
    // reach_update_time of 1000. This has to come before the record is built, since the record
    // reads the field.
    if (updateStatus == ConstProp::UpdateStatus::Start) VKSTStartUpdateTime = now;
    LogVKST("Update", Json::Object({{"update_time", now},
                                    {"use_time", now - VKSTStartUpdateTime},
                                    {"update_status", updateStatus},
                                    {"reach_update_time", VKSTStartUpdateTime}}));
}

// Sends the same type as GenUpdate but with its times at 0, and leaves the update clock alone.
void HubSdkManager::GenUpdateSize(int updateStatus, int64_t size)
{
    LogVKST("Update", Json::Object({{"update_status", updateStatus},
                                    {"patch_size", size},
                                    {"use_time", 0},
                                    {"update_time", 0},
                                    {"reach_update_time", 0}}));
}

void HubSdkManager::GenDownloadConfirm(int status, std::string_view confirmResType, int64_t totalSize)
{
    LogVKST(ConstProp::LogType::DownloadConfirm,
            Json::Object({{"status", status}, {"restype", confirmResType}, {"total_size", totalSize}}));
}

void HubSdkManager::GenInstallResPack(std::string_view resType, int status)
{
    LogVKST(ConstProp::LogType::InstallResPack, Json::Object({{"restype", resType}, {"status", status}}));
}

void HubSdkManager::GenLoginUI()
{
    LogVKST("LoginUI", Json::Object({{"reach_login_time", CurrentTimestamp()}}));
}

void HubSdkManager::GenIdentification()
{
    // The account name is the id with the postfix, as in GenLoad, so the two records can be
    // matched. Without an id it starts with "sdkuid_error".
    LogVKST("Identification", Json::Object({{"reach_login_time", CurrentTimestamp()},
                                            {"account_id", GetSdkuid() + GetPostfix()},
                                            {"country_code", SdkDeviceInfo::GetCountryCode()},
                                            {"auth_type_name", GetAuthTypeName()}}));
}

void HubSdkManager::GenLoad()
{
    // Read once, so that both time members agree: loading that began at 500 and ended at 512 gives
    // reach_game_time 512 and load_time_long 12.
    const int now = CurrentTimestamp();
    // postfix has to be declared first, because account is built from it in the same statement.
    const std::string postfix = GetPostfix(), guestId = GetOriginGuestUID(), account = GetSdkuid() + postfix;
    // old_accountid names the guest account this one began as, with the same postfix. Without a
    // guest id it repeats account_id.
    LogVKST("Load", Json::Object({{"reach_game_time", now},
                                  {"load_time_long", now - VKSTStartLoadSceneTime},
                                  {"account_id", account},
                                  {"old_accountid", guestId.empty() ? account : guestId + postfix},
                                  {"auth_type_name", GetAuthTypeName()}}));
}

// Only these records can be sent by name. The install, update and download ones are left to C++
// callers.
void HubSdkManager::DescribeRecords(TypeBuilder<HubSdkManager>& t)
{
    t.Method("GenLoginUI", &HubSdkManager::GenLoginUI);
    t.Method("GenIdentification", &HubSdkManager::GenIdentification);
    t.Method("GenLoad", &HubSdkManager::GenLoad);
    t.Method("StartLoading", &HubSdkManager::StartLoading);
    t.Method("GenLogVKST", &HubSdkManager::GenLogVKST);
    t.Method("CurrentTimestamp", &HubSdkManager::CurrentTimestamp);
}

}

#include "platform/device/sdk_device_info.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/scene/application.h"
#include "platform/hub_sdk_manager.h"
#include "script/logic/core_manager.h"
#include "update/reboot_util.h"

#include <regex>

namespace Draxen::SDK
{

namespace
{

/// Empty when the pattern doesn't match.
std::string FirstMatch(const std::string& text, const std::regex& pattern, int group = 0)
{
    std::smatch match;
    return std::regex_search(text, match, pattern) ? match.str(group) : std::string();
}

std::string AskPhoneOnce(std::string& known, std::string_view method)
{
    if (known.empty()) known = JavaObject("com.draxen.qz31.util.PhoneTools").CallStatic<std::string>(method);
    return known;
}

bool AskScripts(std::string_view function)
{
    return AppFacade::luaManager && AppFacade::instance().InvokeLua<bool>(function);
}

const char* NameOf(DeviceType type)
{
    switch (type) {
        case DeviceType::Handheld: return "Handheld";
        case DeviceType::Console: return "Console";
        case DeviceType::Desktop: return "Desktop";
        default: return "Unknown";
    }
}

}

std::string SdkDeviceInfo::DeviceModel()
{
    if (deviceModel.empty()) {
        const SystemInfo& device = SystemInfo::current();
        deviceModel = Format("{0}#{1}#{2}#{3}#{4}#{5}#{6}", IsIpaInMac() ? "Mac0,0" : device.deviceModel,
                             NameOf(device.deviceType), device.processorType, device.processorCount, device.processorMHz,
                             device.memoryMB, AndroidGraphicsDeviceName());
    }
    return deviceModel;
}

std::string SdkDeviceInfo::AndroidDeviceModel()
{
    return SystemInfo::current().deviceModel;
}

std::string SdkDeviceInfo::AndroidDeviceName()
{
    return SystemInfo::current().deviceName;
}

std::string SdkDeviceInfo::AndroidGraphicsDeviceName()
{
    return DeviceCaps::current().deviceName;
}

int SdkDeviceInfo::AndroidProcessorCount()
{
    return SystemInfo::current().processorCount;
}

int SdkDeviceInfo::AndroidProcessorFrequency()
{
    return SystemInfo::current().processorMHz;
}

int SdkDeviceInfo::SystemMemorySize()
{
    return SystemInfo::current().memoryMB;
}

int SdkDeviceInfo::ScreenWidth()
{
    return ScreenInfo::width;
}

int SdkDeviceInfo::ScreenHeight()
{
    return ScreenInfo::height;
}

bool SdkDeviceInfo::IsIPhoneOlderThanIPhone7()
{
    constexpr int IPhone7 = 9;  // its generation in the model's name
    static const std::regex pattern("iPhone([0-9]+),[0-9]+");
    return ParseInt(FirstMatch(AndroidDeviceModel(), pattern, 1)).value_or(IPhone7) < IPhone7;
}

bool SdkDeviceInfo::IsIPad()
{
    static const std::regex pattern("iPad([0-9]+),[0-9]+");
    return std::regex_search(SystemInfo::current().deviceModel, pattern);
}

bool SdkDeviceInfo::IsMobileSefrin()
{
    return AndroidDeviceModel().find("-sefrin") != std::string::npos;
}

bool SdkDeviceInfo::CheckIsCloudGame()
{
    return AskScripts("clientUtils.checkIsCloudGame");
}

bool SdkDeviceInfo::CheckIsCloudGameWithPCState()
{
    return AskScripts("clientUtils.checkIsCloudGameWithPCState");
}

std::string SdkDeviceInfo::OSName()
{
    static const std::regex osNameRegex("[a-zA-Z]{3,7}");
    return FirstMatch(OSFullName(), osNameRegex);
}

std::string SdkDeviceInfo::OSVer()
{
    static const std::regex osVerRegex(R"(Android OS\s([0-9\.]+)\s)");
    try {
        return FirstMatch(OSFullName(), osVerRegex);
    } catch (const std::regex_error&) {
        return "UnknownOSVer";
    }
}

std::string SdkDeviceInfo::OSFullName()
{
    return SystemInfo::current().operatingSystem;
}

int SdkDeviceInfo::GetDeviceType()
{
    return Application::platformNumber;
}

std::string SdkDeviceInfo::AppVersion()
{
    return Application::version;
}

std::string SdkDeviceInfo::AppChannel()
{
    return HubSdkManager::GetAppChannel();
}

std::string SdkDeviceInfo::GetSDKVersion()
{
    return HubSdkManager::GetSDKVersion();
}

std::string SdkDeviceInfo::GetRunningProcesses()
{
    return Update::RebootUtil::GetRunningProcesses();
}

std::string SdkDeviceInfo::UDID()
{
    return HubSdkManager::GetUdid();
}

std::string SdkDeviceInfo::GetCountryCode()
{
    return AskPhoneOnce(countryCode, "GetCountryCode");
}

std::string SdkDeviceInfo::GetIMSI()
{
    return AskPhoneOnce(imsi, "GetIMSI");
}

std::string SdkDeviceInfo::GetIMEI()
{
    return AskPhoneOnce(imei, "GetIMEI");
}

std::string SdkDeviceInfo::Network()
{
    switch (SystemInfo::current().reachability) {
        case Reachability::None: return "no network";
        case Reachability::MobileData: return "3G/4G";
        case Reachability::LocalNetwork: return "wifi";
    }
    return "unknown network";
}

void SdkDeviceInfo::GetAddressAsync()
{
    AppFacade::coreManager->GetIp();
}

void SdkDeviceInfo::OnGetAddress(std::string_view ipv4, std::string_view ipv6)
{
    ipv4Address = ipv4;
    ipv6Address = ipv6;
    AppFacade::instance().CallLuaFunc("dz.cmd.onGetAddress", GetAddress());
}

Held<DeviceAddress> SdkDeviceInfo::GetAddress()
{
    const Held<DeviceAddress> address = Make<DeviceAddress>();
    address->ipv4 = ipv4Address;
    address->ipv6 = ipv6Address;
    return address;
}

void DeviceAddress::Describe(TypeBuilder<DeviceAddress>& t)
{
    t.Name("Draxen.SDK.SdkDeviceInfo.DeviceAddress").Base<Shared>();
    t.Field("ipv4", &DeviceAddress::ipv4);
    t.Field("ipv6", &DeviceAddress::ipv6);
    t.Field("mac", &DeviceAddress::mac);
}

void SdkDeviceInfo::Describe(TypeBuilder<SdkDeviceInfo>& t)
{
    t.Name("Draxen.SDK.SdkDeviceInfo").Base<Shared>();
    t.Method("DeviceModel", &DeviceModel);
    t.Method("DeviceName", &DeviceName);
    t.Method("AndroidDeviceModel", &AndroidDeviceModel);
    t.Method("AndroidDeviceName", &AndroidDeviceName);
    t.Method("AndroidGraphicsDeviceName", &AndroidGraphicsDeviceName);
    t.Method("AndroidProcessorCount", &AndroidProcessorCount);
    t.Method("AndroidProcessorFrequency", &AndroidProcessorFrequency);
    t.Method("SystemMemorySize", &SystemMemorySize);
    t.Method("ScreenWidth", &ScreenWidth);
    t.Method("ScreenHeight", &ScreenHeight);
    t.Method("IsIpaInMac", &IsIpaInMac);
    t.Method("OSName", &OSName);
    t.Method("OSVer", &OSVer);
    t.Method("OSFullName", &OSFullName);
    t.Method("GetDeviceType", &GetDeviceType);
    t.Method("AppVersion", &AppVersion);
    t.Method("AppChannel", &AppChannel);
    t.Method("GetSDKVersion", &GetSDKVersion);
    t.Method("GetRunningProcesses", &GetRunningProcesses);
    t.Method("UDID", &UDID);
    t.Method("GetCountryCode", &GetCountryCode);
    t.Method("GetIMSI", &GetIMSI);
    t.Method("GetIMEI", &GetIMEI);
    t.Method("Network", &Network);
    t.Method("GetAddressAsync", &GetAddressAsync);
    t.Method("GetAddress", &GetAddress);
}

static const Registered<DeviceAddress, SdkDeviceInfo> registered;

}

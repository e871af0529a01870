#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>
#include <string_view>

namespace Draxen::SDK
{

struct DeviceAddress : Shared {
    std::string ipv4, ipv6, mac;  // `mac` stays empty

    static void Describe(TypeBuilder<DeviceAddress>& t);
};

/// Describes the device and the running application, for analytics and for the scripts.
class SdkDeviceInfo : public Shared
{
public:
    // ---- hardware
    static std::string DeviceModel();  // model, kind, processor, cores, MHz, memory and graphics chip, joined by "#"
    static std::string DeviceName() { return AndroidDeviceModel(); }
    static std::string AndroidDeviceModel();
    static std::string AndroidDeviceName();  // as its owner has named it
    static std::string AndroidGraphicsDeviceName();
    static int AndroidProcessorCount();
    static int AndroidProcessorFrequency();  // MHz
    static int SystemMemorySize();           // MB
    static int ScreenWidth();
    static int ScreenHeight();

    // ---- kinds of device
    static bool IsIpaInMac() { return false; }  // an iOS build that runs on a Mac
    static bool IsIPhoneOlderThanIPhone7();
    static bool IsIPad();
    static bool IsMobileSefrin();  // the cloud-gaming app
    static bool CheckIsCloudGame();
    static bool CheckIsCloudGameWithPCState();

    // ---- software
    static std::string OSName();  // "Android"
    static std::string OSVer();   // "Android OS 12 ", with the blank
    static std::string OSFullName();
    static int GetDeviceType();  // the platform's number
    static std::string AppVersion();
    static std::string AppChannel();
    static std::string GetSDKVersion();
    static std::string GetRunningProcesses();

    // ---- identity and network
    static std::string UDID();
    static std::string GetCountryCode();
    static std::string GetIMSI();
    static std::string GetIMEI();
    static std::string Network();
    static void GetAddressAsync();                                           // the answer comes to the scripts
    static void OnGetAddress(std::string_view ipv4, std::string_view ipv6);  // from the native logic
    static Held<DeviceAddress> GetAddress();                                 // the latest answer

    static inline std::string ipv4Address, ipv6Address;

    static void Describe(TypeBuilder<SdkDeviceInfo>& t);

private:
    static inline std::string deviceModel, countryCode, imsi, imei;  // empty until known
};

}

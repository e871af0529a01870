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

/// Describes the device and the running application.
class SdkDeviceInfo
{
public:
    static void GetAddressAsync();                                           // the answer comes to the scripts
    static void OnGetAddress(std::string_view ipv4, std::string_view ipv6);  // from the native logic
    static Held<DeviceAddress> GetAddress();

    static bool IsIpaInMac() { return false; }  // an iOS build that runs on a Mac

    static inline std::string ipv4Address, ipv6Address;
};

}

/*
 * Asks the core manager for the device's addresses, stores the answer and passes it to the Lua
 * scripts. GetAddressAsync just starts the request; OnGetAddress fills the static strings before
 * it calls the script, since GetAddress builds its result from them.
 */
#include "platform/sdk_device_info.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "script/core_manager.h"

namespace Draxen::SDK
{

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
    // A new object for each call, so changes to it leave the stored strings alone.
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

static const Registered<DeviceAddress> registered;

}

#include "platform/device_info.h"

#include "host/device/system_info.h"

namespace Draxen
{

bool DeviceInfo::IsBatteryCharging()
{
    const host::BatteryStatus status = host::SystemInfo::current().batteryStatus;
    return status == host::BatteryStatus::Charging || status == host::BatteryStatus::Full;
}

}

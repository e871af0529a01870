#pragma once

namespace Draxen
{

class DeviceInfo
{
public:
    static bool IsBatteryCharging();
};

}

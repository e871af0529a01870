#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace host
{

enum class DeviceType : int { Unknown, Handheld, Console, Desktop };
enum class BatteryStatus : int { Unknown, Charging, Discharging, NotCharging, Full };
enum class Reachability : int { None, MobileData, LocalNetwork };

/// What the device says of itself: plain data, preset as on a phone. What it can draw stands in `DeviceCaps`.
struct SystemInfo {
    std::string deviceModel = "Headless Phone", deviceName = "phone";
    std::string userName = "player";  // whom the operating system knows
    DeviceType deviceType = DeviceType::Handheld;
    std::string operatingSystem = "Android OS 13 / API-33 (headless)";
    std::string uniqueId = "00000000000000000000000000000000";
    int memoryMB = 8192;
    std::string processorType = "ARM64";
    int processorCount = 8, processorMHz = 2400;
    bool hasGyroscope = false;
    float batteryLevel = -1;  // 0 to 1, -1 when unknown
    BatteryStatus batteryStatus = BatteryStatus::Unknown;
    std::vector<std::string> fonts{"Roboto", "Noto Sans CJK"};
    std::vector<std::string> microphones;  // for the engine itself: voice kits have their own
    Reachability reachability = Reachability::LocalNetwork;

    /// The device in use. A test changes it before the client asks.
    static SystemInfo& current();

    // of this process, in bytes
    static int64_t usedMemory(), reservedMemory();
    static void ReturnFreeMemory();  // what it keeps for later goes back to the device
};

}

#pragma once

#include "core/names.h"

namespace Draxen
{

/// The battery and the brightness of the screen.
class DeviceInfo
{
public:
    static float GetBatteryLife();  // 0 to 1, negative when unknown
    static bool IsBatteryCharging();

    // Brightness runs from 0 to 255. Reading gives the system's setting, or -1; writing changes only the game's own window.
    static int GetBrightness();
    static void SetBrightness(int value);
    static int TryGetBrightness();
    static void TrySetActivityBrightness(int brightness);

    static void Describe(TypeBuilder<DeviceInfo>& t);
};

}

#include "platform/device/device_info.h"

#include "core/game_log.h"
#include "host/device/system_info.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen
{

using KrHubSdk::CurrentActivity;

float DeviceInfo::GetBatteryLife()
{
    return SystemInfo::current().batteryLevel;
}

bool DeviceInfo::IsBatteryCharging()
{
    const BatteryStatus status = SystemInfo::current().batteryStatus;
    return status == BatteryStatus::Charging || status == BatteryStatus::Full;
}

int DeviceInfo::GetBrightness()
{
    const int value = TryGetBrightness();
    GameLog::Debug("GetBrightness {0}", value);
    return value;
}

void DeviceInfo::SetBrightness(int value)
{
    TrySetActivityBrightness(value);
    GameLog::Debug("SetBrightness {0}", value);
}

int DeviceInfo::TryGetBrightness()
{
    try {
        const auto resolver = CurrentActivity().Call<JavaObject>("getContentResolver");
        return JavaClass("android.provider.Settings$System").CallStatic<int>("getInt", resolver, "screen_brightness");
    } catch (const JavaException& error) {
        if (GameLog::DebugEnabled()) GameLog::Error("TryGetBrightness: {0}", error.what());
        return -1;
    }
}

void DeviceInfo::TrySetActivityBrightness(int brightness)
{
    try {
        const JavaObject activity = CurrentActivity();
        JavaProxy runnable("java.lang.Runnable");
        runnable.On("run", [activity, brightness] {
            const auto window = activity.Call<JavaObject>("getWindow");
            auto attributes = window.Call<JavaObject>("getAttributes");
            attributes.Set("screenBrightness", static_cast<float>(brightness) / 255);
            window.Call("setAttributes", attributes);
        });
        activity.Call("runOnUiThread", runnable);
    } catch (const JavaException& error) {
        if (GameLog::DebugEnabled()) GameLog::Error("TrySetActivityBrightness: {0}", error.what());
    }
}

void DeviceInfo::Describe(TypeBuilder<DeviceInfo>& t)
{
    t.Name("DeviceInfo");
    t.Method("GetBatteryLife", &GetBatteryLife);
    t.Method("IsBatteryCharging", &IsBatteryCharging);
    t.Method("GetBrightness", &GetBrightness);
    t.Method("SetBrightness", &SetBrightness);
}

static const Registered<DeviceInfo> registered;

}

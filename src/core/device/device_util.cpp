/*
 * Answers what the device's graphics can do from the current `DeviceCaps`. An emulator counts as
 * capable in the linear space and ASTC checks, whatever its caps say.
 */
#include "core/device/device_util.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "platform/hub_sdk_manager.h"

#include <regex>

namespace Draxen::Utility
{

using DZ::Utils::GameLog;

bool DeviceUtil::IsUnderOpenGLES3Min(int minVer)
{
    const DeviceCaps& device = DeviceCaps::current();
    if (device.api == GraphicsApi::OpenGLES2) return true;
    // An API other than OpenGL ES isn't below any version of it, so it passes
    // `SupportLinearSpace`.
    if (device.api != GraphicsApi::OpenGLES3) return false;

    static const std::regex pattern("ES (\\d+)\\.(\\d+)");
    std::smatch version;
    // With a `minVer` of 1, "OpenGL ES 3.0" is below and "OpenGL ES 3.2" isn't. A version text
    // that doesn't match counts as not below.
    if (!std::regex_search(device.apiVersion, version, pattern)) return false;
    const auto minor = ParseInt(version.str(2));
    return minor && *minor < minVer;
}

bool DeviceUtil::SupportLinearSpace()
{
    return AppFacade::hubSdkManager->IsEmulator() || !IsUnderOpenGLES3Min(1);
}

bool DeviceUtil::SupportASTC(bool all)
{
    if (AppFacade::hubSdkManager->IsEmulator()) return true;

    using enum TextureFormat;
    bool supported = true;
    for (const TextureFormat format : {ASTC_4x4, ASTC_5x5, ASTC_6x6, ASTC_8x8, ASTC_10x10, ASTC_12x12}) {
        const bool is = DeviceCaps::current().Supports(format);
        // With `all` the loop runs to its end, so one missing format doesn't hide the others from
        // the log; without it the first missing one settles the answer.
        if (all)
            GameLog::Debug("SupportASTC {0}  {1}", TypeOf<TextureFormat>().ValueName(static_cast<int>(format)), is);
        else if (!is)
            return false;
        supported &= is;
    }
    return supported;
}

std::string DeviceUtil::GetDeviceId()
{
    return SystemInfo::current().uniqueId;
}

void DeviceUtil::Describe(TypeBuilder<DeviceUtil>& t)
{
    t.Name("Draxen.Utility.DeviceUtil");
    t.Method("GetDeviceId", &DeviceUtil::GetDeviceId);
}

static const Registered<DeviceUtil> registered;

}

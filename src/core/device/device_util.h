#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Utility
{

/// What the device's graphics can do.
class DeviceUtil
{
public:
    static bool IsUnderOpenGLES3Min(int minVer);  // an OpenGL ES below 3.minVer
    static bool SupportLinearSpace();
    static bool SupportASTC(bool all);  // with `all` every format is tried and logged
    static std::string GetDeviceId();

    static void Describe(TypeBuilder<DeviceUtil>& t);
};

}

#pragma once

#include "core/text.h"
#include "platform/kit/rer_e3d.h"

namespace Draxen::Quality
{

/// How the platform kit rates this device.
struct MobileQuality {
    static std::string GetMobileCpuScoreStr() { return KrHubSdk::RerE3d::getPropStr("DEVICE_INFO_PERFORMANCE_SCORE"); }
    static int GetMobileCpuScore() { return ParseInt(GetMobileCpuScoreStr()).value_or(-1); }
};

}

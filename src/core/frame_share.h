#pragma once

#include "host/maths/mathx.h"
#include "host/scene/time.h"

#include <cmath>

namespace Draxen
{

/// For what eases by a share of the rest in each of 30 frames a second: the share for this frame, so that it takes as long at
/// any frame rate.
inline float FrameShare(float shareAt30)
{
    constexpr float Rate = 30;
    return 1 - std::pow(1 - host::Mathx::Clamp01(shareAt30), host::Time::unscaledDeltaTime * Rate);
}

}

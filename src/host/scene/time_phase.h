#pragma once

#include "host/scene/time.h"

#include <cmath>

namespace host
{

/// How far something has come that moves at `speed` and looks the same again after each `period`. It is as smooth after days of
/// play as at the start.
inline float TimePhase(double speed, double period)
{
    return static_cast<float>(std::fmod(Time::time * speed, period));
}

}

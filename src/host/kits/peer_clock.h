#pragma once

#include "host/object/callback.h"

namespace host
{

/// Schedules what the peers do. A call runs at the start of the first frame whose clock has reached its time.
class PeerClock
{
public:
    static void After(double seconds, Callback<void()> call);
    static void At(double time, Callback<void()> call);  // of `Time::realtimeSinceStartup`; earlier calls run first
};

}

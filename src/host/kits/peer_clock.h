#pragma once

#include "host/object/callback.h"

namespace host
{

/// When the stand-ins for outside kits act: at the start of the first frame whose clock has reached the time.
class PeerClock
{
public:
    static void After(double seconds, Callback<void()> call);
    static void At(double time, Callback<void()> call);  // of `Time::realtimeSinceStartup`; earlier calls run first
};

}

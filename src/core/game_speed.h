#pragma once

#include "host/scene/time.h"

namespace Draxen
{

/// How fast game time runs: `Time::timeScale`, which nobody else writes. The last word counts, but only the scripts end a pause
/// of theirs, no slow motion.
class GameSpeed
{
public:
    static void Set(float speed)
    {
        if (!isPaused) host::Time::timeScale = speed > 0 ? speed : 0;
    }
    static void SetByScripts(float speed)
    {
        isPaused = speed == 0;
        host::Time::timeScale = speed;
    }

private:
    inline static bool isPaused = false;
};

}

#pragma once

namespace Draxen::Weather
{

/// The state of the weather that all its layers share.
class WeatherContext
{
public:
    static inline bool isInShelter = false;   // the player is under a roof
    static inline float snowCoverAmount = 0;  // 0 to 1

    static bool coverSnow() { return !isInShelter && snowCoverAmount > 0.5f; }
};

}

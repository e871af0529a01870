#pragma once

namespace Draxen::Weather
{

/// The wind layer of the weather.
class WindComponent  // TODO(weather/layers): blow, and tell `DynamicPhysicManager` of each change of the level
{
public:
    enum class WindLevel : int { NoWind, Wind1, Wind2 };
};

}

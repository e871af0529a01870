#pragma once

#include <optional>

namespace Draxen::Weather
{

/// When a particle effect or a trigger shows.
enum class VisiableTag : int {
    TagCustom = -2,
    TagAny,
    TagDay,
    TagNight,
    TagBright,
    TagDark,
    TagSunny,
    TagRain,
    TagSnow,
    TagWind,
    TagSunnyDay,
    TagSunnyNight,
    TagStarry,
    TagCoverSnow,
    TagNoCoverSnow,
    TagWonder = 15,
    TagAboveWater = 19,
    TagUnderWater,
};

std::optional<float> AmountOf(VisiableTag tag);        // nothing for the tags that the fades don't drive
std::optional<bool> IsOnSideOfWater(VisiableTag tag);  // nothing for the tags that aren't about water

}

/*
 * Answers from the present weather whether something with a given tag should show, either as an
 * amount or as a yes or no for the water tags. An empty answer means that the tag isn't decided
 * here, which callers can tell from an amount of 0.
 */
#include "weather/effects/visiable_tag.h"

#include "weather/weather_context.h"

namespace Draxen::Weather
{

std::optional<float> AmountOf(VisiableTag tag)
{
    switch (tag) {
        case VisiableTag::TagAny: return 1;
        case VisiableTag::TagDay: return 1 - WeatherContext::night;
        case VisiableTag::TagNight: return WeatherContext::night;
        case VisiableTag::TagRain: return WeatherContext::rainAmount;
        case VisiableTag::TagSnow: return WeatherContext::snowAmount;
        case VisiableTag::TagStarry: return WeatherContext::starry;
        case VisiableTag::TagCoverSnow: return WeatherContext::snowCoverAmount;
        case VisiableTag::TagNoCoverSnow: return 1 - WeatherContext::snowCoverAmount;
        default: return std::nullopt;
    }
}

std::optional<bool> IsOnSideOfWater(VisiableTag tag)
{
    if (tag != VisiableTag::TagAboveWater && tag != VisiableTag::TagUnderWater) return std::nullopt;
    // Compares two truths: above the surface, `TagAboveWater` gives false == false, so it shows.
    return WeatherContext::underWater == (tag == VisiableTag::TagUnderWater);
}

}

/*
 * Finds the areas of a scene that contain a position and records them in the caller's
 * WeatherState, which also serves as the memory of the last call. Weather and interior areas are
 * searched from the end and yield one result, while the striking lightning areas form a list that
 * is adjusted in place.
 */
#include "weather/weather_scene_data.h"

#include "host/object/describe.h"
#include "weather/effects/lightning_area_data.h"
#include "weather/weather_area_data.h"
#include "weather/weather_context.h"
#include "weather/weather_manager.h"
#include "weather/weather_profile.h"

#include <algorithm>

namespace Draxen::Weather
{

Ref<WeatherAreaData> WeatherSceneData::FindArea(AreaType type, Vector3 position) const
{
    // The test comes before the decrement, so three areas are visited as 2, 1, 0 and an empty list
    // is skipped. Area 0 needs only the right type, not the position.
    for (size_t i = areas.size(); i-- > 0;) {
        if (areas[i] && areas[i]->areaType == type && (i == 0 || areas[i]->InArea(position))) return areas[i];
    }
    return nullptr;
}

bool WeatherSceneData::UpdateWeather(WeatherState& state, Vector3 position) const
{
    // In a shelter an interior area wins over normal ones wherever they stand in the list; normal
    // areas are the fallback.
    Ref<WeatherAreaData> area = WeatherContext::isInShelter ? FindArea(AreaType::Interior, position) : nullptr;
    if (!area) area = FindArea(AreaType::Normal, position);
    // If nothing is found, the exchange is skipped: the state keeps its former area and no change
    // is reported.
    return area && std::exchange(state.area, area) != area;
}

bool WeatherSceneData::UpdateInteriorArea(WeatherState& state, Vector3 position) const
{
    const auto found =
        std::find_if(interiors.rbegin(), interiors.rend(), [&](const auto& room) { return room && room->InArea(position); });
    const Ref<InteriorAreaData> interior = found != interiors.rend() ? *found : nullptr;
    // Unlike above, null is stored too, since leaving the last room is a change that the caller
    // must hear of.
    return std::exchange(state.interior, interior) != interior;
}

bool WeatherSceneData::UpdateLightningArea(WeatherState& state, Vector3 position) const
{
    if (!WeatherContext::isLightning) return false;
    for (const Ref<LightningAreaData>& area : lightnings) {
        if (!area) continue;
        const bool strikes = (WeatherContext::isThunderStorm || !area->thunderStormOnly()) && area->InArea(position);
        if (!strikes) {
            // erase returns how many entries it removed, so an area that was not striking is not
            // stopped again.
            if (std::erase(state.lightnings, area)) area->StopLightning();
        } else if (std::ranges::count(state.lightnings, area) == 0) {
            state.lightnings.push_back(area);
        }
    }
    // Means that there is lightning at all, even if no area strikes at this position.
    return true;
}

Ref<WeatherProfile> WeatherSceneData::FindProfile(std::string_view partOfName) const
{
    for (const Ref<WeatherProfile>& profile : profiles) {
        if (profile && profile->NameContains(partOfName)) return profile;
    }
    return nullptr;
}

void WeatherSceneData::ClearLightningAreas() const
{
    for (const Ref<LightningAreaData>& area : lightnings) {
        if (area) area->RelaseLightning();
    }
}

void WeatherSceneData::Describe(TypeBuilder<WeatherSceneData>& t)
{
    t.Name("Draxen.Weather.WeatherSceneData").Base<DataAsset>();
    t.Saved("isSimpleScene", &WeatherSceneData::isSimpleScene);
    t.Saved("areas", &WeatherSceneData::areas);
    t.Saved("profiles", &WeatherSceneData::profiles);
    t.Saved("lightnings", &WeatherSceneData::lightnings);
    t.Saved("interiors", &WeatherSceneData::interiors);
    t.Saved("enableRainSplash", &WeatherSceneData::enableRainSplash);
    t.Saved("splashHeightMap", &WeatherSceneData::splashHeightMap);
    t.Saved("splashHeightBounds", &WeatherSceneData::splashHeightBounds);
}

static const Registered<WeatherSceneData> registered;

}

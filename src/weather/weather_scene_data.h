#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "weather/names.h"

namespace Draxen::Weather
{

struct WeatherState;
enum class AreaType : int;

/// The weather of one scene. Where areas overlap, the later one counts.
class WeatherSceneData : public DataAsset
{
public:
    bool isSimpleScene = true;                  // each area shows its first profile, whatever the hour and weather
    std::vector<Ref<WeatherAreaData>> areas;    // the first covers the whole scene
    std::vector<Ref<WeatherProfile>> profiles;  // the special weathers
    std::vector<Ref<LightningAreaData>> lightnings;
    std::vector<Ref<InteriorAreaData>> interiors;
    bool enableRainSplash = false;
    std::string splashHeightMap;  // an asset's path
    Bounds splashHeightBounds;    // what it covers

    // These two return whether the area changed.
    bool UpdateWeather(WeatherState& state, Vector3 position) const;
    bool UpdateInteriorArea(WeatherState& state, Vector3 position) const;
    bool UpdateLightningArea(WeatherState& state, Vector3 position) const;  // false, and no change, without lightning

    Ref<WeatherProfile> FindProfile(std::string_view partOfName) const;
    void ClearLightningAreas() const;

    static void Describe(TypeBuilder<WeatherSceneData>& t);

private:
    Ref<WeatherAreaData> FindArea(AreaType type, Vector3 position) const;
};

}

#pragma once

#include "weather/layers/weather_component.h"

namespace Draxen::Weather
{

/// The fog above water. At the edge of the map it gives way to the template's fog for that place.
class FogComponent : public WeatherComponent<FogModel>
{
public:
    void ApplyValue(float amount) override;
    /// Under water the sub-sea layer owns the fog, and nothing is written without `applyUnderwater`.
    static void ApplyValue(const FogModel& model, bool applyUnderwater);
    void UpdateLow(float deltaTime) override;
    void Reset() override;

    void RefreshFog(bool applyUnderwater) const { ApplyValue(showsMapEdge() ? outmapFogFade : current, applyUnderwater); }
    void SetMapEdgeFogActive(bool active, float fadeTime);

private:
    bool showsMapEdge() const { return outmapFogActive || outmapFogInFade; }

    FogModel outmapFogFade;  // between the layer's fog and that of the edge
    bool outmapFogActive = false, outmapFogInFade = false;
    float outmapFogFadeTime = 0;      // the progress, 0 to 1
    float outmapFogFadeSpeed = 0.5f;  // a second
};

/// The fog and the tint under water.
class FogSubseaComponent : public WeatherComponent<FogSubseaModel>
{
public:
    void ApplyValue(float amount) override;
};

}

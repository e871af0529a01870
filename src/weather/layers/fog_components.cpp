/*
 * Writes the fog's shader globals, from either the layer above water or the one below it.
 * WeatherContext decides who may write: closed fog clears the globals, and under water the sub-sea
 * layer has the say. At the map's edge the upper layer's ordinary apply holds back, and UpdateLow
 * writes a blend with the template's edge fog instead.
 */
#include "weather/layers/fog_components.h"

#include "host/render/materials/shader_globals.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

static void ClearFog()
{
    ShaderGlobals::SetVector(Ids::FOG_INFO1, Vector4::Zero);
    ShaderGlobals::SetVector(Ids::FOG_INFO3, Vector4::Zero);
}

static void WriteFog(const AnyFogSettings& s)
{
    // At least 10 for the height keeps the division finite. A start of 50 over a distance of 100
    // gives 1.5 and 0.01 for the first two values of FOG_INFO2.
    const float perHeight = 1 / std::max(s.fogHeightDistance, 10.0f), colorSlope = 3 - s.fogColorDuration;
    ShaderGlobals::SetVector(Ids::FOG_INFO1, {s.fogStart, s.fogWeight, s.fogDistanceWeight, s.fogCurve});
    ShaderGlobals::SetVector(Ids::FOG_INFO2,
                             {s.fogHeightStart * perHeight + 1, perHeight, s.fogColorHeight * colorSlope, colorSlope});
    ShaderGlobals::SetColor(Ids::FOG_COLOR1, s.fogBaseColor);
    ShaderGlobals::SetColor(Ids::FOG_COLOR2, s.fogSkyColor);
    ShaderGlobals::SetColor(Ids::FOG_COLOR3, s.fogSunColor);
}

void FogComponent::ApplyValue(float amount)
{
    // While the edge fog shows, writing `current` here would overwrite the blend. Closed fog still
    // goes through, to be cleared.
    if (WeatherContext::closeFog || !showsMapEdge()) ApplyValue(current, false);
}

void FogComponent::ApplyValue(const FogModel& model, bool applyUnderwater)
{
    if (WeatherContext::closeFog) return ClearFog();
    if (WeatherContext::underWater && !applyUnderwater) return;
    const FogSettings& s = model.settings.fog;
    WriteFog(s);
    ShaderGlobals::SetVector(Ids::FOG_INFO3, {s.skyboxFogHeight, s.skyboxFogFade, s.sunFogWeight, s.fogWeightLimit});
    ShaderGlobals::SetVector(Ids::FOG_INFO4, {s.fogNoColor, s.fogNoColorBright, 0, 0});
}

void FogComponent::SetMapEdgeFogActive(bool active, float fadeTime)
{
    if (active == outmapFogActive) return;
    outmapFogActive = active;
    outmapFogInFade = true;
    outmapFogFadeTime = 0;
    // The speed is progress per second: a fade of 2 seconds gives 0.5. The lower bound makes a
    // time of 0 finish within a millisecond.
    outmapFogFadeSpeed = 1 / std::max(0.001f, fadeTime);
}

void FogComponent::UpdateLow(float deltaTime)
{
    if (!outmapFogInFade) return;
    outmapFogFadeTime = std::min(1.0f, outmapFogFadeTime + outmapFogFadeSpeed * deltaTime);
    // The flag falls in the tick that reaches 1, and that tick still writes the final blend below.
    outmapFogInFade = outmapFogFadeTime < 1;

    const Ref<WeatherTemplate> defaults = WeatherTemplate::defaultTemplate();
    // Without a default template both ends are `current`, so the fade changes nothing.
    const FogModel& edge = defaults ? defaults->outmapFogModel : current;
    outmapFogFade.Lerp(outmapFogActive ? current : edge, outmapFogActive ? edge : current,
                       WeatherUtils::SmoothStep(outmapFogFadeTime));
    ApplyValue(outmapFogFade, false);
}

void FogComponent::Reset()
{
    outmapFogActive = outmapFogInFade = false;
    ClearFog();
}

void FogSubseaComponent::ApplyValue(float amount)
{
    if (!WeatherContext::underWater) return;
    if (WeatherContext::closeFog) return ClearFog();

    const FogSubseaSettings& s = current.settings;
    if (current.enabled) {
        WriteFog(s);
        ShaderGlobals::SetVector(Ids::FOG_INFO3, {1, 3, s.sunFogWeight, 1});
        ShaderGlobals::SetVector(Ids::FOG_INFO4, {0, 1, 0, 0});
    } else {
        // The upper layer doesn't write its fog under water by itself, so it is asked to here. The
        // tint below is written in both cases.
        WeatherSystem::instance().fog->RefreshFog(true);
    }
    ShaderGlobals::SetColor(Ids::UNDER_WATER_COLOR, s.underWaterColor);
    ShaderGlobals::SetVector(Ids::UNDER_WATER_PARAM, {0, 0, 0, s.underWaterColorScale});
}

}

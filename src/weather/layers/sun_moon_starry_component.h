#pragma once

#include "weather/layers/backdrop.h"
#include "weather/layers/weather_component.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

/// Keeps the discs of sun and moon and the dome of stars around the camera. That dome exists only while stars show.
class SunMoonStarryComponent : public WeatherComponent<SunMoonStarryModel>
{
public:
    void UpdateFade(float t) override;
    void ApplyValue(float amount) override;
    void UpdateHigh(float deltaTime) override;
    void UpdateLow(float deltaTime) override;
    void Reset() override;

    void PrepareSkyResources();
    void PrepareStarryResources(bool on);
    void SetLayer(int layer);

    // Without a custom direction, both stand where the main light comes from.
    void SetCustomSunDir(bool on, Vector3 dir) { customSunDir = on ? std::optional(dir) : std::nullopt; }
    void SetCustomMoonDir(bool on, Vector3 dir) { customMoonDir = on ? std::optional(dir) : std::nullopt; }

private:
    void PlaceDisc(const Backdrop& disc, std::optional<Vector3> customDir) const;

    Backdrop sun{ResSceneConst::WEATHER_MOON_PREFAB_PATH, Backdrop::MaterialUse::OwnCopy};
    Backdrop moon{ResSceneConst::WEATHER_MOON_PREFAB_PATH, Backdrop::MaterialUse::OwnCopy};
    Backdrop stars{ResSceneConst::WEATHER_STARRY_PREFAB_PATH, Backdrop::MaterialUse::Shared};
    CachedAsset<Texture2D> moonTex{current.settings.moonTex};
    std::optional<Vector3> customSunDir, customMoonDir;
};

}

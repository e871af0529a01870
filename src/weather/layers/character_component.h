#pragma once

#include "host/render/render_settings.h"
#include "weather/layers/weather_component.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

/// Lights the characters, by the template's preset that the profile names.
class CharacterComponent : public WeatherComponent<CharacterModel, CharacterRefModel>
{
public:
    void SetFadeTarget(const CharacterRefModel& model, HourType hour, int weather) override;
    /// `characterModel` takes the place of the preset.
    void SetFadeTarget(const CharacterRefModel& model, const CharacterModel* characterModel, HourType hour, int weather);
    void UpdateFade(float t) override;
    void ApplyValue(float amount) override;
    void ApplyValue(const CharacterModel& model);
    void UpdateNormal(float deltaTime) override;
    void OnLightChanged();
    void Reset() override;

    /// While it is on, one of the template's two models for the interface lights the characters, without lightning.
    void ApplyUIModel(bool on, bool useDisplayMode);
    bool isInForce() const;  // not while scripts have closed it, or a stage is open, which has a light of its own

private:
    void BeginPresetFade(const CharacterRefModel& reference, const CharacterModel* preset);
    void ApplyLightAndShadow(const CharacterSettings& s, const Color& color) const;

    float lightningStrength = 0;  // at the last apply
    AmbientMode scenesAmbient = AmbientMode::Sky;
    bool useUIModel = false, useUIDisplayMode = false;
    CachedAsset<Cubemap> envTex{current.settings.envPath};
};

}

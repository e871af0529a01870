#pragma once

#include "weather/layers/weather_component.h"

namespace Draxen::PostProcessing
{
class PostProcessProfile;
class PostProcessVolume;
}

namespace Draxen::Weather
{

/// Requests the weather's screen effects through a volume of its own.
class PostProcessingComponent : public WeatherComponent<PostProcessingModel>
{
public:
    void ApplyValue(float amount) override;
    void Reset() override { ResetSunShafts(); }
    void OnDestroy() override;

    PostProcessing::PostProcessVolume& ppv();  // created on first use, and again when it has gone
    void ResetSunShafts();

private:
    void ApplyVignette(PostProcessing::PostProcessProfile& profile) const;
    void ApplySunShafts(PostProcessing::PostProcessProfile& profile, float amount);

    Ref<PostProcessing::PostProcessVolume> ppv_;
};

/// Only carries its model through the fades, for `WeatherSystem::GetCurrentWeather`.
class RayTracingComponent : public WeatherComponent<RayTracingModel>
{};

}

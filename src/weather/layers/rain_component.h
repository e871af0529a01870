#pragma once

#include "weather/effects/rain_particles.h"
#include "weather/effects/rain_splash_particles.h"
#include "weather/effects/screen_particles.h"
#include "weather/layers/ripple_textures.h"
#include "weather/layers/weather_component.h"
#include "weather/models/quality_model.h"

namespace Draxen::Weather
{

/// Rain and snow: their amounts, particles and wet or white ground; shelters from them; and whether there is lightning.
class RainComponent : public WeatherComponent<RainModel>
{
public:
    void SetFadeTarget(const RainModel& model, HourType hour, int weather) override;
    void ApplyValue(float amount) override;
    void UpdateHigh(float deltaTime) override;
    void UpdateNormal(float deltaTime) override;
    void Reset() override;
    void OnDestroy() override;

    float amount() const { return amount_; }  // of the last apply
    void ApplyQuality(const QualityModel& model);
    void SetRainSplashActive(bool active) { rainSplashActive = active, ApplySplashes(); }
    void SetRainScreenActive(bool active) { rainScreenActive = active, ApplySplashes(); }
    void SetSnowScreenActive(bool active) { snowScreenActive = active, ApplySplashes(); }

    // ---- In a shelter it rains only at its windows. A moving one holds off the scene's interiors.
    void OnEnterShelter(const std::vector<Vector3>& points);
    void OnLeaveShelter();
    void OnEnterDynamicShelter(Transform* pointsRoot);  // its children are the windows
    void UpdateDynamicShelterRainPoints();              // the rain follows them
    void OnLeaveDynamicShelter();

private:
    void Stop();
    void PrepareRainParticles();
    void ApplyRainParticles();
    void ApplySplashes();  // on the ground and on the screen
    void ApplyGround();
    void UpdateLightningFlags() const;
    void InvokeStatusChangedEvent();
    static void ResetLightning();

    float SnowParticleAmount(float snow) const;
    float SnowMaterialAmount(float snow) const;
    std::vector<Vector3> DynamicShelterPoints() const;

    float amount_ = 0;
    bool coverLags = true;
    QualityModel::Settings quality;

    std::vector<RainParticles> rainParticlesList;  // one set outside, or one for each window
    size_t rainParticlesCount = 0;                 // in use
    RainSplashParticles rainSplashParticles;
    RainScreenParticles rainScreenParticles;
    SnowScreenParticles snowScreenParticles;
    bool rainSplashActive = true, rainScreenActive = true, snowScreenActive = true;
    RippleTextures textures;

    std::vector<Vector3> shelterWindows;
    Ref<Transform> dynamicShelterRainPointsRoot;
    bool cachedUnderRain = false, cachedCoverSnow = false;  // as last reported
};

}

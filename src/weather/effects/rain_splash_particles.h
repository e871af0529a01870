#pragma once

#include "host/object/ref.h"
#include "weather/models/rain_model.h"
#include "weather/names.h"

namespace Draxen::Weather
{

/// The splashes of rain in front of the camera. Their shader puts them on the scene's height map; without one they stay off.
class RainSplashParticles
{
public:
    static constexpr float rainSplashToCamera = 18;

    static void SetSplashHeightMap(const std::string& path, const Bounds& bounds, bool force);  // `force` reloads the same
    static void ResetSplashHeightMap();

    void Init(const WeatherContext& weatherContext);
    void Apply(const RainModel& model, float amount);
    void UpdateRuntime() const;

private:
    static void ApplyMaterial();
    void PrepareRainResources();

    static inline Ref<Material> splashMaterial;
    static inline std::string splashHeightMapPath;
    static inline Ref<Texture2D> splashHeightMap;
    static inline Vector4 splashHeightOffset, splashHeightScale;  // from the world into the map

    const WeatherContext* context = nullptr;
    Ref<GameObject> splashObj;
    Ref<ParticleSystem> splash;
    bool isPlaying = false;
};

}

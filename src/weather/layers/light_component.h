#pragma once

#include "host/render/light.h"
#include "weather/layers/weather_component.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

class FlareAsset;

/// Lights the scene: the sun or moon, ambient light and reflections, water, foliage and the lens flare.
class LightComponent : public WeatherComponent<LightModel>
{
public:
    LightComponent();

    /// Where the model overrides nothing, it still keeps its own direction of the sun.
    void SetFadeTarget(const LightModel& model, HourType hour, int weather) override;
    /// Where the model overrides nothing, it still keeps all its settings; only the switch is the template's.
    void SetFadeTarget_ByData(const LightModel& model, HourType hour, int weather);
    void UpdateFade(float t) override;
    void ApplyValue(float amount) override;
    void UpdateHigh(float deltaTime) override;
    void Reset() override;                           // the lights get their own look back
    void CopyOwnLook(SceneLightSettings& to) const;  // of the main light, while no weather lights it

private:
    explicit LightComponent(const SceneLightSettings& defaults);

    void BeginLightFade(const LightModel& target);
    void ApplyAmbient(const SceneLightSettings& s) const;
    void ApplyWater(const SceneLightSettings& s) const;
    void ApplyEnvironment(const SceneLightSettings& s);
    void ApplyMainLight(const SceneLightSettings& s);
    void Borrow(Light& light);
    float Brightening() const { return current.settings.scene.brightenByLightning * lightningStrength; }  // by flashes

    float lightningStrength = 0;  // at the last apply
    struct Look {
        Ref<Light> light;
        Quaternion rotation;
        Color color;
        float intensity;
        LightShadows shadows;
        float shadowBias;
    };
    std::vector<Look> borrowed;  // all lights that this weather has lit, and how they look without it
    CachedAsset<Texture2D> envTex, envMatcapTex, envSeaTex;
    CachedAsset<Cubemap> envCubemapTex, env3DSeaTex;
    CachedAsset<FlareAsset> flareAsset;

    // During sunrise and sunset, water and flare follow the sun or the moon instead of the main light.
    bool followsSunOrMoon = false;
    Vector4 customOceanDir;
    Vector3 customFlareDir;
};

}

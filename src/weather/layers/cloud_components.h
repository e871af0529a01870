#pragma once

#include "weather/layers/backdrop.h"
#include "weather/layers/weather_component.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

/// A dome whose cloud map scrolls.
class CloudComponent : public WeatherComponent<CloudModel>
{
public:
    CloudComponent();

    void ApplyValue(float amount) override;
    void UpdateNormal(float deltaTime) override;
    void Reset() override;

    void PrepareCloudResources() { dome.Prepare(); }
    void SetLayer(int layer) { dome.SetLayer(layer); }

private:
    Backdrop dome;
    Vector4 cloudCoord;  // how far the map's two layers have scrolled
};

/// Two rotating domes. When a fade changes the cloud map, the old one's dome fades out while the other fades in.
class CloudV2Component : public WeatherComponent<CloudV2Model>
{
public:
    void SetFadeTarget(const CloudV2Model& model, HourType hour, int weather) override;
    void ApplyValue(float amount) override;
    void UpdateNormal(float deltaTime) override;
    void Reset() override;

    void PrepareCloudResources();
    void SetLayer(int layer);

private:
    struct Cloud {
        Backdrop dome;
        CachedAsset<Texture2D> texCache{ResSceneConst::WEATHER_CLOUD_DEFAULT_TEX};

        Cloud();
        void GetTex(std::string_view path);  // empty: the default map
        void Show(float weight);
    };

    Cloud cloud[2];
    int index = 0;     // of the one that shows the target
    float weight = 1;  // of that one; the other has the rest
    float begun = 1;   // that weight at the beginning of the fade, which may have cut off another
    float time = 0;    // the rotation in degrees
};

}

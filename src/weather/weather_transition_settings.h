#pragma once

#include "host/object/data_asset.h"
#include "weather/models/light_models.h"
#include "weather/models/sky_models.h"

#include <optional>

namespace Draxen::Weather
{

/// Choreographs sunrise and sunset, where a plain blend would swing the light across the sky: the sun passes the horizon
/// in its own vertical plane, the moon rises or sinks a little, and the main light changes hands near the horizon.
///
/// Directions are those in which the light travels. `t` is the fade's smoothed progress. The light layer calls
/// `PrepareFade` once and `PreUpdate` first in each step; the other operations use what those left.
class WeatherTransitionSettings : public DataAsset
{
public:
    TransitionModel model;
    float sun = 0, moon = 0, starry = 0;  // 0 is hidden, 1 in place

    static WeatherTransitionSettings& instance();  // with the default settings while the asset is missing
    static void ClearStaticAssets() { instance_ = nullptr; }

    static std::optional<bool> IsSunrise();           // or sunset; nothing in other fades
    static std::optional<bool> IsSunriseAt(float t);  // likewise, and nothing at the very end: the layers blend plainly then

    const Vector4& sunCurrentDir() const { return sunCurrentDir_; }  // w is the weight
    const Vector4& moonCurrentDir() const { return moonCurrentDir_; }

    void PrepareFade(bool isSunrise, const Quaternion& fromRot, const Quaternion& toRot);
    void PreUpdate(bool isSunrise, float t);
    void UpdateLight(bool isSunrise, LightModel& current, const LightModel& from, const LightModel& to, float t) const;
    Vector4 UpdateWaterLight() const;                         // towards the light, and its strength
    Vector3 UpdateFlareLight(bool isSunrise, float t) const;  // the direction of the body that leads
    void UpdateSky(bool isSunrise, SunMoonStarryModel& current, const SunMoonStarryModel& from,
                   const SunMoonStarryModel& to) const;
    static void UpdateSkyMaterial(bool isSunrise, Material* skyMat, const SkyModel& current, const SkyModel& from,
                                  const SkyModel& to);

    static void Describe(TypeBuilder<WeatherTransitionSettings>& t);

private:
    /// The directions between which the sun or the moon moves in a fade.
    struct Way {
        Vector3 from, to;
    };

    float LightFadeTime(bool isSunrise) const;

    static inline Ref<WeatherTransitionSettings> instance_;

    float risenSun = 0, risenMoon = 0, risenStars = 0;  // what a fade that was cut off had brought up, and stays up
    Quaternion lightFadeRotation;                       // of the main light when it changes hands
    Vector3 sunDir;                                     // by day
    Way sunWay, moonWay;
    Vector4 sunCurrentDir_, moonCurrentDir_;
};

}

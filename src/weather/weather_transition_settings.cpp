/*
 * Works out where the sun, moon and stars stand during a sunrise or sunset, how strongly they
 * show, and how light, water, flare and sky follow. `PrepareFade` fixes the ends of each way and
 * notes what an interrupted fade had left; `PreUpdate` turns progress into weights and directions
 * and hands the directions to the shaders. The functions for water, flare and sky then read that
 * state, while `UpdateLight` needs only the prepared rotation. The state lives in one shared
 * instance, so it can describe only one fade at a time.
 */
#include "weather/weather_transition_settings.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

static Vector3 Turned(Vector3 direction, Vector3 towards, float degrees)
{
    return Vector3::RotateTowards(direction, towards, degrees * Mathx::DegreesToRadians, 0);
}

// Both give 0 where the times leave no room for the fade.
static float Appearing(float t, float from)
{
    // Climbs evenly to 1 at the end of the fade: with `from` 0.6, a `t` of 0.8 gives 0.5.
    return t > from ? (t - from) / (1 - from) : 0;
}

static float Vanishing(float t, float until)
{
    // Falls evenly from 1 at the start: with `until` 0.4, a `t` of 0.1 gives 0.75.
    return t < until ? 1 - t / until : 0;
}

static Vector4 WithWeight(Vector3 direction, float weight)
{
    return {direction.x, direction.y, direction.z, weight};
}

WeatherTransitionSettings& WeatherTransitionSettings::instance()
{
    static WeatherTransitionSettings defaults;
    // A missing asset is asked for again on each call. The result can therefore change from the
    // defaults to the asset, so don't hold on to the reference.
    if (!instance_)
        instance_ = WeatherUtils::TryLoadResources<WeatherTransitionSettings>(ResSceneConst::WEATHER_TRANSITION_SETTINGS_PATH);
    return instance_ ? *instance_ : defaults;
}

std::optional<bool> WeatherTransitionSettings::IsSunrise()
{
    const WeatherTransitionMode mode = WeatherSystem::instance().transitionMode;
    if (mode == WeatherTransitionMode::Normal) return std::nullopt;
    return mode == WeatherTransitionMode::Sunrise;
}

std::optional<bool> WeatherTransitionSettings::IsSunriseAt(float t)
{
    return t > 0.999f ? std::nullopt : IsSunrise();
}

float WeatherTransitionSettings::LightFadeTime(bool isSunrise) const
{
    return isSunrise ? model.settings.sunrise.lightFadeTime : model.settings.sunset.lightFadeTime;
}

void WeatherTransitionSettings::PrepareFade(bool isSunrise, const Quaternion& fromRot, const Quaternion& toRot)
{
    const auto& [sunrise, sunset] = model.settings;
    // A `night` between its two ends is taken as a sunrise or sunset still under way, whose
    // weights are carried over. Otherwise a sunrise starts with the sun at 0 and moon and stars at
    // 1, and a sunset the other way round.
    const bool cutsOffAnother = WeatherContext::night > 0.001f && WeatherContext::night < 0.999f;
    risenSun = cutsOffAnother ? sun : !isSunrise;
    risenMoon = cutsOffAnother ? moon : isSunrise;
    risenStars = cutsOffAnother ? starry : isSunrise;

    // What shows as the fade begins moves from where it is; what is hidden appears at its own horizon.
    const auto moves = [&](const Vector4& shown, float risen, Vector3 inPlace, Vector3 hidden, bool rises) {
        return Way{risen == 0 ? hidden : cutsOffAnother ? shown.XYZ() : inPlace, rises ? inPlace : hidden};
    };
    // A sunset that cuts off another fade keeps the earlier `sunDir`, since `fromRot` may then be
    // a light in mid-swing and not the sun's place by day. For the same reason an interrupting
    // sunrise takes the moon's place from its current direction.
    if (!cutsOffAnother || isSunrise) sunDir = (isSunrise ? toRot : fromRot) * Vector3::Forward;
    const Vector3 moonDir =
        isSunrise && cutsOffAnother ? moonCurrentDir_.XYZ() : (isSunrise ? fromRot : toRot) * Vector3::Forward;
    const float sunAngle = isSunrise ? sunrise.sunRiseAngle : sunset.sunDownAngle;
    const float moonAngle = isSunrise ? sunrise.moonHideAngle : sunset.moonShowAngle;
    // Light that travels upwards comes from below the horizon. With an angle of 10, up is turned
    // 80 degrees towards `sunDir`, which leaves the light rising at 10 degrees and the sun 10
    // degrees under the horizon.
    sunWay = moves(sunCurrentDir_, risenSun, sunDir, Turned(Vector3::Up, sunDir, 90 - sunAngle), isSunrise);
    // Turning the moon's light towards up lowers the moon: one that stands at 30 degrees, with an
    // angle of 20, is hidden at 10.
    moonWay = moves(moonCurrentDir_, risenMoon, moonDir, Turned(moonDir, Vector3::Up, moonAngle), !isSunrise);
    // Has the same sense as the sun's angle: positive puts the light below the horizon, negative
    // above it.
    lightFadeRotation =
        Quaternion::LookRotation(Turned(Vector3::Up, sunDir, 90 - (isSunrise ? sunrise.lightFadeAngle : sunset.lightFadeAngle)));
}

void WeatherTransitionSettings::PreUpdate(bool isSunrise, float t)
{
    const auto& [sunrise, sunset] = model.settings;
    const float sunUp = isSunrise ? Appearing(t, sunrise.sunRiseTime) : Vanishing(t, sunset.sunDownTime);
    const float moonUp = isSunrise ? Vanishing(t, sunrise.moonHideTime) : Appearing(t, sunset.moonShowTime);
    const float starsUp = isSunrise ? Vanishing(t, sunrise.starHideTime) : Appearing(t, sunset.starShowTime);
    // Keeps an interrupted fade from jumping. A sun left at 0.3 stays there in a sunrise until
    // `sunUp` passes 0.3, and in a sunset shrinks from 0.3 to 0.
    sun = isSunrise ? std::max(risenSun, sunUp) : risenSun * sunUp;
    moon = isSunrise ? risenMoon * moonUp : std::max(risenMoon, moonUp);
    starry = isSunrise ? risenStars * starsUp : std::max(risenStars, starsUp);

    // The place follows the bare progress, not the weight, so a sun taken over at 0.3 still starts
    // at the beginning of its way.
    sunCurrentDir_ = WithWeight(Vector3::Slerp(sunWay.from, sunWay.to, isSunrise ? sunUp : 1 - sunUp), sun);
    moonCurrentDir_ = WithWeight(Vector3::Slerp(moonWay.from, moonWay.to, isSunrise ? 1 - moonUp : moonUp), moon);
    ShaderGlobals::SetVector(Ids::SKYBOX_SUN_DIR, sunCurrentDir_);
    ShaderGlobals::SetVector(Ids::SKYBOX_MOON_DIR, moonCurrentDir_);
    ShaderGlobals::EnableKeyword(WeatherConst::KEYWORD_MOON_SCATTERING);
}

void WeatherTransitionSettings::UpdateLight(bool isSunrise, LightModel& current, const LightModel& from, const LightModel& to,
                                            float t) const
{
    SceneLightSettings& light = current.settings.scene;
    const float handOver = LightFadeTime(isSunrise);
    // Both branches meet at `lightFadeRotation` with a flare of 0, which hides the change from one
    // body to the other. The strict comparison also keeps a hand-over time of 0 out of the
    // division.
    if (t < handOver) {
        const float u = t / handOver;
        light.rotation = Quaternion::Lerp(from.settings.scene.rotation, lightFadeRotation, u);
        light.flareBrightness = (1 - u) * from.settings.scene.flareBrightness;
    } else {
        const float u = Appearing(t, handOver);
        light.rotation = Quaternion::Lerp(lightFadeRotation, to.settings.scene.rotation, u);
        light.flareBrightness = u * std::max(0.0f, to.settings.scene.flareBrightness);
    }
}

Vector4 WeatherTransitionSettings::UpdateWaterLight() const
{
    const bool sunIsUp = sunCurrentDir_.y < 0;
    // The strength sinks to 0 as the sun nears the horizon: with `sunDir.y` at -0.8 and the
    // current y at -0.2 it is 0.25. The moon uses its weight instead.
    return sunIsUp ? WithWeight(-sunCurrentDir_.XYZ(), std::min(sunCurrentDir_.y / sunDir.y, 1.0f))
                   : WithWeight(-moonCurrentDir_.XYZ(), moon);
}

Vector3 WeatherTransitionSettings::UpdateFlareLight(bool isSunrise, float t) const
{
    // In a sunrise the moon leads before the hand-over and the sun after it; in a sunset the order
    // is reversed.
    const bool moonLeads = isSunrise == (t < LightFadeTime(isSunrise));
    return (moonLeads ? moonCurrentDir_ : sunCurrentDir_).XYZ();
}

void WeatherTransitionSettings::UpdateSky(bool isSunrise, SunMoonStarryModel& current, const SunMoonStarryModel& from,
                                          const SunMoonStarryModel& to) const
{
    const SunMoonStarrySettings &day = (isSunrise ? to : from).settings, &night = (isSunrise ? from : to).settings;
    SunMoonStarrySettings& sky = current.settings;
    // What shows at the start already contains the weight reached by then, so that is divided out.
    // A sun cut off at 0.4 of full strength 1 has 0.4 in `from`; when its weight has fallen to
    // 0.2, the share is 0.5 and the result 0.2.
    const auto share = [](float weight, float begun) { return begun > 0 ? weight / begun : 0; };  // `from` is what shows
    sky.sun = (isSunrise ? sun : share(sun, risenSun)) * day.sun;
    sky.sunColor = day.sunColor;
    sky.sunSize = day.sunSize;
    sky.moon = (isSunrise ? share(moon, risenMoon) : moon) * night.moon;
    sky.moonColor = night.moonColor;
    sky.moonSize = night.moonSize;
    sky.starry = (isSunrise ? share(starry, risenStars) : starry) * night.starry;
}

void WeatherTransitionSettings::UpdateSkyMaterial(bool isSunrise, Material* skyMat, const SkyModel& current, const SkyModel& from,
                                                  const SkyModel& to)
{
    if (!skyMat) return;
    const SkyColorSettings &day = (isSunrise ? to : from).settings.color, &night = (isSunrise ? from : to).settings.color;
    // The day's colours are used whole from the first step; only the strengths in alpha come from
    // `current`.
    skyMat->SetColor(Ids::SKYBOX_RAYLEIGH_SCATTERING,
                     day.rayleighInSattering.WithAlpha(current.settings.color.scatteringStrength));
    skyMat->SetColor(Ids::SKYBOX_MIE_SCATTERING, day.mieInSattering.WithAlpha(current.settings.color.exposureStrength));
    skyMat->SetColor(Ids::SKYBOX_MOON_RAYLEIGH_SCATTERING, night.rayleighInSattering);
    skyMat->SetColor(Ids::SKYBOX_MOON_MIE_SCATTERING, night.mieInSattering);
    // Day fills the first two components and night the last two, each as the second phase and its
    // difference from the first: 0.2 and 0.9 become 0.9 and 0.7.
    skyMat->SetVector(Ids::SKYBOX_MIE_PHASE_FUNCTION,
                      {day.miePhase2, day.miePhase2 - day.miePhase1, night.miePhase2, night.miePhase2 - night.miePhase1});
}

void WeatherTransitionSettings::Describe(TypeBuilder<WeatherTransitionSettings>& t)
{
    t.Name("Draxen.Weather.WeatherTransitionSettings").Base<DataAsset>();
    t.Saved("model", &WeatherTransitionSettings::model);
}

static const Registered<WeatherTransitionSettings> registered;

}

/*
 * Turns the blended wind settings into a base wind and into gusts that vary around it. ApplyValue
 * sets the base direction, strength, wind zone and shader values during fades, while UpdateLow
 * draws a new gust now and then and eases the present strength towards it. Both keep their results
 * in WeatherContext and report a level to Lua only when it changes. Bones get either a steady
 * custom wind or, like cloth, the level of the gusts.
 */
#include "weather/layers/wind_component.h"

#include "app/app_facade.h"
#include "character/animation/physics/dynamic_physic_manager.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "host/particles/wind.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/random.h"
#include "host/scene/transform.h"
#include "weather/weather_const.h"
#include "weather/weather_lua.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

using Manager::DynamicPhysicManager;

static void SetWindDir(Vector3 direction)
{
    // The bones' setting and the weather's own must stay equal, so the direction is changed only
    // through here in this file.
    DynamicBoneSetting::globalWindDirection = WeatherContext::windDir = direction;
}

static void BlowOnBonesAndCloth(WindLevel level)
{
    DynamicPhysicManager::UpdateDynamicBoneWind(level);
    DynamicPhysicManager::UpdateClothWind(WeatherContext::windDir, level);
}

WindLevel WindComponent::GetWindLevel(float strength)
{
    // So 0.0005 is no wind, 0.3 is Wind1, and 0.5 already Wind2.
    if (strength < 0.001f) return WindLevel::NoWind;
    return strength < 0.5f ? WindLevel::Wind1 : WindLevel::Wind2;
}

WindCompass WindComponent::GetWindCompass(Vector3 direction)
{
    const Vector3 heading = Vector3{direction.x, 0, direction.z}.Normalized();
    // The angle runs from 0 to 180 degrees without a side, so the sign of x tells east from west.
    // A direction of (1, 0, 1) gives 45 degrees and x above 0: NorthEast.
    const float angle = Vector3::Angle(heading, Vector3::Forward);
    const bool east = heading.x > 0;
    if (angle < 22.5f) return WindCompass::North;
    if (angle < 67.5f) return east ? WindCompass::NorthEast : WindCompass::NorthWest;
    if (angle < 112.5f) return east ? WindCompass::East : WindCompass::West;
    if (angle < 157.5f) return east ? WindCompass::SouthEast : WindCompass::SouthWest;
    return WindCompass::South;
}

void WindComponent::ApplyValue(float amount)
{
    if (!current.enabled) return;
    const WindSettings& s = current.settings.wind;

    SetWindDir(s.rotation * Vector3::Forward);
    const WindCompass compass = GetWindCompass(WeatherContext::windDir);
    // The new value is stored before Lua is called, so a handler that reads WeatherContext finds
    // it there.
    if (std::exchange(WeatherContext::windCompass, compass) != compass) WeatherLua::OnWindCompassChanged(compass);

    WeatherContext::baseWindStrength = s.strength;
    const WindLevel level = GetWindLevel(s.strength);
    if (std::exchange(WeatherContext::baseWindLevel, level) != level) WeatherLua::OnBaseWindLevelChanged(level);

    if (const Ref<WindZone> zone = context->windZone()) {
        zone->transform().SetRotation(s.rotation);
        zone->strength = s.strength;
        zone->turbulence = 1;
        zone->pulseMagnitude = 0.5f;
        zone->pulseFrequency = 0.01f;
    }
    ShaderGlobals::SetFloat(Ids::WIND_GRASS_FORCE, s.grassWindScale);
    ShaderGlobals::SetFloat(Ids::EMISSION_BREATH, s.emissionBreath);
}

void WindComponent::UpdateLow(float deltaTime)
{
    const WindSettings& s = current.settings.wind;
    const bool isSteady = current.enabled && s.customDBWindOn > 0.001f;
    // Runs before the return below, so that a layer that was disabled or has left the steady wind
    // also withdraws its request.
    BlowOnBones(isSteady ? std::optional(s.customDBWindStrength) : std::nullopt);
    if (isSteady || !current.enabled) return;

    windTurbulenceTick += deltaTime;
    // Despite its name, the frequency is the time between gusts: at 5, a new one is drawn after a
    // little more than 5 seconds.
    if (windTurbulenceTick > s.frequency) {
        windTurbulenceTick = 0;
        DrawGust();
    }
    // Eases towards the gust's strength instead of jumping; smoothVelocity carries the speed of
    // change from one call to the next.
    WeatherContext::windStrength =
        Mathx::SmoothDamp(WeatherContext::windStrength, targetWind, smoothVelocity, 0.2f, 1, deltaTime);

    const WindLevel level = GetWindLevel(WeatherContext::windStrength);
    // Everything below is told only when the strength crosses a threshold, not at each small
    // change.
    if (std::exchange(WeatherContext::windLevel, level) == level) return;
    if (AppFacade::animInstancingManager) AppFacade::animInstancingManager->OnWindLevelChanged(level);
    WeatherLua::OnWindLevelChanged(level);
    BlowOnBonesAndCloth(level);
}

void WindComponent::BlowOnBones(std::optional<float> steadyStrength)
{
    const Ref<Referable> weather = &WeatherSystem::instance();
    if (!steadyStrength) return DynamicPhysicManager::WithdrawWind(weather);
    const float power = *steadyStrength;
    DynamicPhysicManager::AskForWind(
        weather,
        {.level = DynamicBoneSetting::Custom,
         .wind = {.power = power, .fluctuation = power * 0.5f, .turbulenceIntensity = 0.2f, .turbulenceFrequency = 0.2f}});
}

void WindComponent::DrawGust()
{
    constexpr float chanceOfCalm = 0.3f;
    // A calm leaves the direction alone and only lets the strength die down. It also comes before
    // the custom wind, which therefore pauses too.
    if (Random::Value() < chanceOfCalm || WeatherContext::isInShelter) {
        targetWind = 0;
        return;
    }

    const WindSettings& s = current.settings.wind;
    targetWind = Random::Range(0.0f, s.strength);
    if (WeatherContext::customWind) {
        SetWindDir(WeatherContext::customWindDir);
        // The vector's length replaces the strength drawn above: (3, 0, 4) blows at 5.
        targetWind = WeatherContext::customWindDir.Length();
        return;
    }
    Quaternion rotation = s.rotation;
    if (s.dirVariantAngle > 0.1f) {
        const Quaternion towards = Random::Rotation();
        // Turning towards a random rotation by a limited angle keeps the gust within
        // dirVariantAngle of the set direction.
        rotation = Quaternion::RotateTowards(rotation, towards, Random::Range(0.0f, s.dirVariantAngle));
    }
    SetWindDir(rotation * Vector3::Forward);
}

void WindComponent::Reset()
{
    // Stops UpdateLow from drawing gusts until a fade enables the layer again.
    current.enabled = false;
    WeatherContext::windCompass = WindCompass::DEFAULT;
    WeatherContext::baseWindLevel = WeatherContext::windLevel = WindLevel::NoWind;
    WeatherContext::baseWindStrength = WeatherContext::windStrength = 0;
    // Needed because the levels were set directly above, so UpdateLow won't see a change to pass
    // on.
    BlowOnBonesAndCloth(WindLevel::NoWind);
}

}

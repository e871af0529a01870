/*
 * Carries script calls into the weather and weather events out to the main player. Hour, weather
 * and profile calls go on to `WeatherManager`, which fades between them. Calls about water, fog
 * and view first store their wish in static state, here or in `WeatherContext`, and then have the
 * layers of `WeatherSystem` apply it. That state is kept even when no weather system is ready.
 * `Describe` lists what scripts can call and under which names.
 */
#include "weather/weather_lua.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/transform.h"
#include "weather/effects/lightning_player.h"
#include "weather/effects/weather_object.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/character_component.h"
#include "weather/layers/cloud_components.h"
#include "weather/layers/fog_components.h"
#include "weather/layers/rain_component.h"
#include "weather/layers/sky_components.h"
#include "weather/layers/sun_moon_starry_component.h"
#include "weather/layers/under_water_component.h"
#include "weather/weather_const.h"
#include "weather/weather_manager.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

// Gives null for an empty name, which the `WeatherManager` setters receive as the wish to clear
// their override.
static WeatherProfile* LoadProfile(std::string_view name)
{
    if (name.empty()) return nullptr;
    return WeatherUtils::TryLoadResources<WeatherProfile>(Format(ResSceneConst::WEATHER_PROFILE_PATH_FORMAT, name)).Get();
}

static bool IsWeatherReady()
{
    return WeatherSystem::ready() && WeatherManager::ready();
}

// ---- Hour, weather and overrides

void WeatherLua::SetHour(int hour)
{
    WeatherManager::SetHour(static_cast<HourType>(hour), true);
}

void WeatherLua::SetHour(int hour, float fadeTime)
{
    WeatherManager::SetHour(static_cast<HourType>(hour), fadeTime);
}

void WeatherLua::SetWeather(int weather)
{
    WeatherManager::SetWeather(weather, true);
}

void WeatherLua::SetWeather(int weather, float fadeTime)
{
    WeatherManager::SetWeather(weather, fadeTime);
}

void WeatherLua::ApplyCustomProfile(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetCustomWeather(LoadProfile(profileName), fadeTime);
}

void WeatherLua::SetTimelineWeather(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetTimelineWeather(LoadProfile(profileName), fadeTime);
}

void WeatherLua::SetUIAvatarWeather(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetUIAvatarWeather(LoadProfile(profileName), fadeTime);
}

// ---- Water

void WeatherLua::SetUnderWater(bool underWater)
{
    isCameraUnderWater = underWater;
    ShowUnderWater();
}

void WeatherLua::LockUIAvatarUnderWater(bool underwater)
{
    WeatherContext::underWaterLock = underwater;
    ShowUnderWater();
}

void WeatherLua::UnlockUIAvatarUnderWater()
{
    WeatherContext::underWaterLock.reset();
    ShowUnderWater();
}

void WeatherLua::ShowUnderWater()
{
    // The lock wins over the camera. If it holds false and `SetUnderWater(true)` comes in, the
    // result stays false and nothing is refreshed; the unlocking then yields true and brings
    // everything up to date.
    const bool underWater = WeatherContext::underWaterLock.value_or(isCameraUnderWater);
    // `std::exchange` stores the new value before any layer is refreshed and returns the old one,
    // so a repeated call ends here.
    if (std::exchange(WeatherContext::underWater, underWater) == underWater) return;
    if (IsWeatherReady()) {
        WeatherSystem& system = WeatherSystem::instance();
        system.fog->RefreshFog(false);
        system.fogSubsea->ApplyValue(1);
        system.underWater->ApplyValue(1);
        // Rain is applied again at its own present amount, where the two layers above get the full
        // 1.
        system.rain->ApplyValue(system.rain->amount());
    }
    // Objects, particles and the shader value are updated even if the weather system isn't ready.
    WeatherObject::UpdateAllUnderWaterChanged();
    WeatherParticle::UpdateAllUnderWaterChanged();
    ShaderGlobals::SetFloat(Ids::IS_NOT_UNDER_WATER, underWater ? 0 : 1);
}

// ---- Fog, light and view

void WeatherLua::CloseFog()
{
    WeatherContext::closeFog = true;
    // The flag is set before the refresh, so that the fog is rebuilt with it in place.
    if (IsWeatherReady()) WeatherSystem::instance().fog->RefreshFog(false);
}

void WeatherLua::ResetFog()
{
    WeatherContext::closeFog = false;
    if (!IsWeatherReady()) return;
    WeatherSystem::instance().fog->RefreshFog(false);
    WeatherSystem::instance().fogSubsea->ApplyValue(1);
}

void WeatherLua::SetUICharacterModel(bool on, bool useDisplayMode)
{
    WeatherSystem::instance().character->ApplyUIModel(on, useDisplayMode);
}

void WeatherLua::ResetCharacerComponent()
{
    // Reads and clears the flag in one step. Without a preceding close there is nothing to bring
    // back, and the layer is left alone.
    const bool wasClosed = std::exchange(WeatherContext::closeCharacterComponent, false);
    if (wasClosed && WeatherSystem::ready()) WeatherSystem::instance().character->ApplyValue(1);  // the hour may have changed
}

void WeatherLua::SetWeatherLayer(int layer)
{
    // A layer's index, not a bit mask: 0 to 31. It is checked before the first component is
    // touched, so a bad value leaves all six as they were.
    if (layer < 0 || layer > 31) throw std::invalid_argument(Format("{0} is no layer", layer));
    WeatherSystem& system = WeatherSystem::instance();
    system.sky->SetLayer(layer);
    system.cloud->SetLayer(layer);
    system.skyv2->SetLayer(layer);
    system.cloudv2->SetLayer(layer);
    system.sunMoonStarry->SetLayer(layer);
    system.paintingSky->SetLayer(layer);
}

void WeatherLua::SetCustomWindDir(bool on, Vector3 dir)
{
    // A NaN or infinite component makes the length non-finite too, so this one test covers all
    // three, before anything is stored.
    if (!std::isfinite(dir.Length())) throw std::invalid_argument(Format("The wind can't blow along {0}", dir));
    // Turns the direction from the camera's space into the world's. Without a camera to go by, it
    // is taken as a world direction already.
    if (const Ref<Transform> view = AppFacade::cameraManager ? AppFacade::cameraManager->GetCameraParentTrans() : nullptr)
        dir = view->TransformDirection(dir);
    WeatherContext::customWind = on;
    WeatherContext::customWindDir = dir;
    // A length of 30 gives a power of 3. This is written whether `on` is true or false, so a zero
    // vector brings the power to 0.
    DynamicBoneSetting::globalWind[DynamicBoneSetting::Strong].power = dir.Length() / 10;
    DynamicBoneSetting::globalWindDirection = dir;
}

// ---- To the main player

void WeatherLua::OnBaseWindLevelChanged(WindLevel windLevel)
{
    // With no main player the change is dropped, not kept for later; the same holds for the three
    // hooks below.
    if (const auto player = AppFacade::me()) player->actionBaseWindLevelChanged(static_cast<int>(windLevel));
}

void WeatherLua::OnWindLevelChanged(WindLevel windLevel)
{
    if (const auto player = AppFacade::me()) player->actionWindLevelChanged(static_cast<int>(windLevel));
}

void WeatherLua::OnWindCompassChanged(WindCompass windCompass)
{
    if (const auto player = AppFacade::me()) player->actionWindDirectionChanged(static_cast<int>(windCompass));
}

void WeatherLua::OnInShelterChanged(bool inShelter)
{
    if (const auto player = AppFacade::me()) player->actionInShelterChanged(inShelter);
}

void WeatherLua::Describe(TypeBuilder<WeatherLua>& t)
{
    // Scripts bind to the strings given here. A C++ method can be renamed freely, but changing its
    // string breaks the scripts that call it.
    t.Name("Draxen.Weather.WeatherLua").Base<Shared>();
    t.Constructor<>();
    t.Method("SetHour", Overload<void(int)>(&WeatherLua::SetHour));
    t.Method("SetHour", Overload<void(int, float)>(&WeatherLua::SetHour));
    t.Method("SetWeather", Overload<void(int)>(&WeatherLua::SetWeather));
    t.Method("SetWeather", Overload<void(int, float)>(&WeatherLua::SetWeather));
    t.Method("SetSpecialWeather", Overload<void(std::string, float)>(&WeatherManager::SetSpecialWeather));
    t.Method("ApplyCustomProfile", &WeatherLua::ApplyCustomProfile);
    // The two leading numbers are ignored: (3, 7, "x", 2) does the same as ("x", 2).
    t.Method("ApplyCustomProfile",
             [](int, int, std::string_view profileName, float fadeTime) { ApplyCustomProfile(profileName, fadeTime); });
    t.Method("CleanCustomProfile", [](float fadeTime) { WeatherManager::SetCustomWeather(nullptr, fadeTime); });
    t.Method("SetUIAvatarWeather", &WeatherLua::SetUIAvatarWeather);

    t.Method("SetUnderWater", &WeatherLua::SetUnderWater);
    t.Method("LockUIAvatarUnderWater", &WeatherLua::LockUIAvatarUnderWater);
    t.Method("UnlockUIAvatarUnderWater", &WeatherLua::UnlockUIAvatarUnderWater);
    // Rain falls at the children of a moving shelter's `pointsRoot`.
    t.Method("OnEnterDynamicShelter",
             [](Transform* pointsRoot) { WeatherSystem::instance().rain->OnEnterDynamicShelter(pointsRoot); });
    t.Method("UpdateDynamicShelterRainPoints", [] { WeatherSystem::instance().rain->UpdateDynamicShelterRainPoints(); });
    t.Method("OnLeaveDynamicShelter", [] { WeatherSystem::instance().rain->OnLeaveDynamicShelter(); });
    t.Method("SetRainScreenActive", [](bool active) { WeatherSystem::instance().rain->SetRainScreenActive(active); });

    t.Method("SetMapEdgeFogActive",
             [](bool active, float fadeTime) { WeatherSystem::instance().fog->SetMapEdgeFogActive(active, fadeTime); });
    // Only sets the flag; nothing is applied to the character layer until
    // `ResetCharacerComponent`.
    t.Method("ForceCloseCharacterComponent", [] { WeatherContext::closeCharacterComponent = true; });
    t.Method("ResetCharacerComponent", &WeatherLua::ResetCharacerComponent);
    t.Method("SetCloudSunShaftOn", [](bool active) { WeatherContext::cloudSunShaftOn = active; });
    // Null hands the view back to the world camera the next time `WeatherContext::FindCamera`
    // runs.
    t.Method("SetWeatherCustomCamera", [](Camera* camera) { WeatherSystem::context().customCamera = camera; });
    t.Method("SetWeatherLayer", &WeatherLua::SetWeatherLayer);
    t.Method("SetCustomWindDir", &WeatherLua::SetCustomWindDir);

    t.Method("PlayLightning", [](Vector3 start, Vector3 end, int count) { LightningPlayer::PlayLightning(start, end, count); });
    // Replaces the time left and doesn't add to it: with 10 seconds to go, a call with 3 leaves 3.
    t.Method("PlayMeteorShower", [](float duration) { WeatherContext::meteorShower = duration; });
    // A negative time means that no seconds are left.
    t.Method("StopMeteorShower", [] { WeatherContext::meteorShower = -1; });
    t.Method("PlayWonderParticle", &WeatherParticle::PlayWonder);
    t.Method("StopWonderParticle", &WeatherParticle::StopWonder);
    t.Method("SetEffectLevel", &WeatherParticle::SetEffectLevel);
}

static const Registered<WeatherLua> registered;

}

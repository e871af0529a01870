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

void WeatherLua::SetSpecialWeather(std::string_view weatherRes, float fadeTime)
{
    WeatherManager::SetSpecialWeather(std::string(weatherRes), fadeTime);
}

void WeatherLua::ApplyCustomProfile(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetCustomWeather(LoadProfile(profileName), fadeTime);
}

void WeatherLua::ApplyCustomProfile(int, int, std::string_view profileName, float fadeTime)
{
    ApplyCustomProfile(profileName, fadeTime);
}

void WeatherLua::CleanCustomProfile(float fadeTime)
{
    WeatherManager::SetCustomWeather(nullptr, fadeTime);
}

void WeatherLua::SetTimelineWeather(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetTimelineWeather(LoadProfile(profileName), fadeTime);
}

void WeatherLua::CleanTimelineWeather(float fadeTime)
{
    WeatherManager::SetTimelineWeather(nullptr, fadeTime);
}

void WeatherLua::SetUIAvatarWeather(std::string_view profileName, float fadeTime)
{
    WeatherManager::SetUIAvatarWeather(LoadProfile(profileName), fadeTime);
}

// ---- Water and shelters

void WeatherLua::SetUnderWater(bool underWater)
{
    if (!WeatherContext::underWaterLock) return ShowUnderWater(underWater);
    underWaterAfterLock = underWater;
}

void WeatherLua::ShowUnderWater(bool underWater)
{
    if (std::exchange(WeatherContext::underWater, underWater) == underWater) return;
    if (IsWeatherReady()) {
        WeatherSystem& system = WeatherSystem::instance();
        system.fog->RefreshFog(false);
        system.fogSubsea->ApplyValue(1);
        system.underWater->ApplyValue(1);
        system.rain->ApplyValue(system.rain->amount());
    }
    WeatherObject::UpdateAllUnderWaterChanged();
    WeatherParticle::UpdateAllUnderWaterChanged();
    ShaderGlobals::SetFloat(Ids::IS_NOT_UNDER_WATER, underWater ? 0 : 1);
}

void WeatherLua::LockUIAvatarUnderWater(bool underwater)
{
    if (!std::exchange(WeatherContext::underWaterLock, true)) underWaterAfterLock = WeatherContext::underWater;
    ShowUnderWater(underwater);
}

void WeatherLua::UnlockUIAvatarUnderWater()
{
    if (std::exchange(WeatherContext::underWaterLock, false)) ShowUnderWater(underWaterAfterLock);
}

void WeatherLua::OnEnterDynamicShelter(Transform* pointsRoot)
{
    WeatherSystem::instance().rain->OnEnterDynamicShelter(pointsRoot);
}

void WeatherLua::UpdateDynamicShelterRainPoints()
{
    WeatherSystem::instance().rain->UpdateDynamicShelterRainPoints();
}

void WeatherLua::OnLeaveDynamicShelter()
{
    WeatherSystem::instance().rain->OnLeaveDynamicShelter();
}

void WeatherLua::SetRainScreenActive(bool active)
{
    WeatherSystem::instance().rain->SetRainScreenActive(active);
}

// ---- Fog, light and view

void WeatherLua::CloseFog()
{
    WeatherContext::closeFog = true;
    if (IsWeatherReady()) WeatherSystem::instance().fog->RefreshFog(false);
}

void WeatherLua::ResetFog()
{
    WeatherContext::closeFog = false;
    if (!IsWeatherReady()) return;
    WeatherSystem::instance().fog->RefreshFog(false);
    WeatherSystem::instance().fogSubsea->ApplyValue(1);
}

void WeatherLua::SetMapEdgeFogActive(bool active, float fadeTime)
{
    WeatherSystem::instance().fog->SetMapEdgeFogActive(active, fadeTime);
}

void WeatherLua::SetUICharacterModel(bool on, bool useDisplayMode)
{
    WeatherSystem::instance().character->ApplyUIModel(on, useDisplayMode);
}

void WeatherLua::ForceCloseCharacterComponent()
{
    WeatherContext::closeCharacterComponent = true;
}

void WeatherLua::ResetCharacerComponent()
{
    const bool wasClosed = std::exchange(WeatherContext::closeCharacterComponent, false);
    if (wasClosed && WeatherSystem::ready()) WeatherSystem::instance().character->ApplyValue(1);  // the hour may have changed
}

void WeatherLua::SetCloudSunShaftOn(bool active)
{
    WeatherContext::cloudSunShaftOn = active;
}

void WeatherLua::SetWeatherCustomCamera(Camera* camera)
{
    WeatherSystem::context().customCamera = camera;
}

void WeatherLua::SetWeatherLayer(int layer)
{
    if (layer < 0 || layer > 31) throw std::invalid_argument(Format("{0} is no layer", layer));
    WeatherSystem& system = WeatherSystem::instance();
    system.sky->SetLayer(layer);
    system.cloud->SetLayer(layer);
    system.skyv2->SetLayer(layer);
    system.cloudv2->SetLayer(layer);
    system.sunMoonStarry->SetLayer(layer);
    system.paintingSky->SetLayer(layer);
}

// ---- Effects

void WeatherLua::SetCustomWindDir(bool on, Vector3 dir)
{
    if (!std::isfinite(dir.Length())) throw std::invalid_argument(Format("The wind can't blow along {0}", dir));
    if (const Ref<Transform> view = AppFacade::cameraManager ? AppFacade::cameraManager->GetCameraParentTrans() : nullptr)
        dir = view->TransformDirection(dir);
    WeatherContext::customWind = on;
    WeatherContext::customWindDir = dir;
    DynamicBoneSetting::globalWind[DynamicBoneSetting::Strong].power = dir.Length() / 10;
    DynamicBoneSetting::globalWindDirection = dir;
}

void WeatherLua::PlayLightning(Vector3 start, Vector3 end, int count)
{
    LightningPlayer::PlayLightning(start, end, count);
}

void WeatherLua::PlayMeteorShower(float duration)
{
    WeatherContext::meteorShower = duration;
}

void WeatherLua::StopMeteorShower()
{
    WeatherContext::meteorShower = -1;
}

void WeatherLua::PlayWonderParticle(int wonderTag, float fadeTime)
{
    WeatherParticle::PlayWonder(wonderTag, fadeTime);
}

void WeatherLua::StopWonderParticle(float fadeTime)
{
    WeatherParticle::StopWonder(fadeTime);
}

void WeatherLua::SetEffectLevel(int level)
{
    WeatherParticle::SetEffectLevel(level);
}

// ---- To the main player

void WeatherLua::OnBaseWindLevelChanged(WindLevel windLevel)
{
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
    t.Name("Draxen.Weather.WeatherLua").Base<Shared>();
    t.Constructor<>();
    t.Method("ApplyCustomProfile", Overload<void(std::string_view, float)>(&WeatherLua::ApplyCustomProfile));
    t.Method("ApplyCustomProfile", Overload<void(int, int, std::string_view, float)>(&WeatherLua::ApplyCustomProfile));
    t.Method("CleanCustomProfile", &WeatherLua::CleanCustomProfile);
    t.Method("ForceCloseCharacterComponent", &WeatherLua::ForceCloseCharacterComponent);
    t.Method("LockUIAvatarUnderWater", &WeatherLua::LockUIAvatarUnderWater);
    t.Method("OnEnterDynamicShelter", &WeatherLua::OnEnterDynamicShelter);
    t.Method("OnLeaveDynamicShelter", &WeatherLua::OnLeaveDynamicShelter);
    t.Method("PlayLightning", &WeatherLua::PlayLightning);
    t.Method("PlayMeteorShower", &WeatherLua::PlayMeteorShower);
    t.Method("PlayWonderParticle", &WeatherLua::PlayWonderParticle);
    t.Method("ResetCharacerComponent", &WeatherLua::ResetCharacerComponent);
    t.Method("SetCloudSunShaftOn", &WeatherLua::SetCloudSunShaftOn);
    t.Method("SetCustomWindDir", &WeatherLua::SetCustomWindDir);
    t.Method("SetEffectLevel", &WeatherLua::SetEffectLevel);
    t.Method("SetHour", Overload<void(int)>(&WeatherLua::SetHour));
    t.Method("SetHour", Overload<void(int, float)>(&WeatherLua::SetHour));
    t.Method("SetMapEdgeFogActive", &WeatherLua::SetMapEdgeFogActive);
    t.Method("SetRainScreenActive", &WeatherLua::SetRainScreenActive);
    t.Method("SetSpecialWeather", &WeatherLua::SetSpecialWeather);
    t.Method("SetUIAvatarWeather", &WeatherLua::SetUIAvatarWeather);
    t.Method("SetUnderWater", &WeatherLua::SetUnderWater);
    t.Method("SetWeather", Overload<void(int)>(&WeatherLua::SetWeather));
    t.Method("SetWeather", Overload<void(int, float)>(&WeatherLua::SetWeather));
    t.Method("SetWeatherCustomCamera", &WeatherLua::SetWeatherCustomCamera);
    t.Method("SetWeatherLayer", &WeatherLua::SetWeatherLayer);
    t.Method("StopMeteorShower", &WeatherLua::StopMeteorShower);
    t.Method("StopWonderParticle", &WeatherLua::StopWonderParticle);
    t.Method("UnlockUIAvatarUnderWater", &WeatherLua::UnlockUIAvatarUnderWater);
    t.Method("UpdateDynamicShelterRainPoints", &WeatherLua::UpdateDynamicShelterRainPoints);
}

static const Registered<WeatherLua> registered;

}

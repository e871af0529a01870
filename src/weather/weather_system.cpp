#include "weather/weather_system.h"

#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "weather/layers/weather_component.h"
#include "weather/weather_lua.h"
#include "weather/weather_manager.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

WeatherSystem::WeatherSystem() = default;
WeatherSystem::~WeatherSystem() = default;

WeatherSystem& WeatherSystem::instance()
{
    if (!_instance) {
        const Ref<GameObject> object = GameObject::Create("_WeatherSystem");
        _instance = object->AddComponent<WeatherSystem>();
        Scenes::KeepAcrossLoads(object.Get());
    }
    return *_instance;
}

void WeatherSystem::DestroyInstance()
{
    if (_instance) DestroyNow(&_instance->gameObject());
    _instance = nullptr;
}

void WeatherSystem::Awake()
{
    context_.root = &transform();
}

void WeatherSystem::OnDestroy()
{
    WeatherTemplate::ClearStaticAssets();
    WeatherUtils::DestroyAllMaterial();
    WeatherUtils::ReleaseAllResources();
}

// TODO(weather/layers): fade the layers, and follow the areas
void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration) {}
void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration, const CharacterModel* characterModel) {}
void WeatherSystem::GetCurrentWeather(WeatherProfile* profile) const {}
void WeatherSystem::ApplyQuality(const QualityModel& quality) {}
void WeatherManager::RefreshHourAndWeather(float fadeTime) {}
void WeatherManager::SetCustomWeather(WeatherProfile* profile, float fadeTime) {}
void WeatherManager::SetTimelineWeather(WeatherProfile* profile, float fadeTime) {}
void WeatherManager::SetTimelineWeather(WeatherProfile* profile, float fadeTime, const CharacterModel* characterModel) {}
void WeatherManager::UpdateTick(float deltaTime) {}
void WeatherManager::OnEnable() {}
void WeatherManager::OnDisable() {}
void WeatherLua::SetHour(int hour, float fadeTime) {}
void WeatherLua::SetWeather(int weather, float fadeTime) {}
void WeatherLua::ApplyCustomProfile(std::string_view profileName, float fadeTime) {}
void WeatherLua::CleanTimelineWeather(float fadeTime) {}
void WeatherLua::SetUnderWater(bool underWater) {}
void WeatherLua::SetWeatherLayer(int layer) {}
void WeatherLua::CloseFog() {}
void WeatherLua::ResetFog() {}
void WeatherLua::SetUICharacterModel(bool on, bool useDisplayMode) {}

void WeatherSystem::Describe(TypeBuilder<WeatherSystem>& t)
{
    t.Name("Draxen.Weather.WeatherSystem").Base<Component>();
}

static const Registered<WeatherSystem> registered;

}

/*
 * Chooses the look that the weather system shows and keeps the choice current as the target moves,
 * the hour changes or an override comes and goes. A tick turns the target's position into the
 * areas held in `state`; a changed area reaches the screen only while neither a special weather
 * nor an override stands. The setters are static and work on shared values, so they can be called
 * while no scene has a manager. Clearing an override hands over to the next weaker setter, down to
 * RefreshHourAndWeather, which picks among the sources that are left.
 */
#include "weather/weather_manager.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "weather/effects/lightning_area_data.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/rain_component.h"
#include "weather/weather_area_data.h"
#include "weather/weather_markers.h"
#include "weather/weather_scene_data.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

static bool HasOverride()
{
    // Asked first, because WeatherSystem::instance() would create the system merely to answer the
    // question.
    if (!WeatherSystem::ready()) return false;
    const WeatherSystem& system = WeatherSystem::instance();
    return system.customProfile || system.timelineProfile || system.uiAvatarProfile;
}

static void ShowOverride(WeatherProfile& profile, float fadeTime)
{
    // Stays hidden while an override shows; RefreshHourAndWeather turns it on again once none is
    // left.
    WeatherParticle::SetWonderVisible(false);
    WeatherSystem::instance().ApplyValue(&profile, fadeTime);
}

void WeatherManager::OnEnable()
{
    // An empty state has no area, so the first tick that finds one shows it at once instead of
    // fading.
    state = {};
    if (data) state.isSimpleScene = data->isSimpleScene;
    // The shelter flag is shared by all managers, so the previous one gives up its interior before
    // this one starts with none. This has to precede Join, while `instance` still names the other.
    if (instance) instance->LeaveInterior();
    instance.Join(this);
    FrameSystems::Ensure();
    UpdateTick(0);
}

void WeatherManager::OnCurrent()
{
    if (data && data->enableRainSplash)
        RainSplashParticles::SetSplashHeightMap(data->splashHeightMap, data->splashHeightBounds, false);
}

void WeatherManager::OnDisable()
{
    if (data) data->ClearLightningAreas();
    state.lightnings.clear();
    // A special weather that was found in another manager's data survives the end of this one.
    if (specialWeatherOwner.Get() == this) ClearSpecialWeather();
    // Tested before Leave changes who is current: a manager that is not current must not remove
    // the splash map of the one that is.
    if (instance.Get() == this) RainSplashParticles::ResetSplashHeightMap();
    LeaveInterior();
    if (instance.Leave(this) && instance) instance->state.area = nullptr;  // the next tick shows it anew
    // With the last manager gone, a name still waiting for one is dropped rather than shown in
    // some later scene.
    if (!instance) {
        pendingSpecialWeather.clear();
        WeatherParticle::ClearWonder();
    }
}

/// The next scene's manager starts outside, so it would never see the shelter end.
void WeatherManager::LeaveInterior()
{
    const bool wasInside = std::exchange(state.interior, nullptr).Id() != 0;  // the scene's data may be gone already
    if (!wasInside) return;
    // Without a system there is no rain component to tell, and creating one just for this would be
    // wasteful, so the flag is cleared directly.
    if (WeatherSystem::ready())
        WeatherSystem::instance().rain->OnLeaveShelter();
    else
        WeatherContext::isInShelter = false;
}

// ---- Following the target

bool WeatherManager::UpdateTarget()
{
    // Cleared first, so that with neither a WeatherTarget nor a player the result is false and no
    // stale place is followed.
    target = nullptr;
    if (WeatherTarget::target)
        target = &WeatherTarget::target->transform();
    else if (const auto player = AppFacade::me())
        target = player->positionAgent;
    return static_cast<bool>(target);
}

void WeatherManager::UpdateTick(float deltaTime)
{
    if (!data) return;
    WeatherSystem& system = WeatherSystem::instance();
    if (!UpdateTarget()) return;
    Vector3 position = target->position();
    if (WeatherContext::movingScene) position = WeatherContext::MovingSceneToWorldSpace(position);

    // Read before UpdateWeather replaces the area. The first area gets a fade of 0; a later one
    // gets its own time, so entering an area whose fadeTime is 3 fades over 3.
    const bool isFirstArea = !state.area;
    // UpdateWeather stands first in the condition so that `state.area` follows the target even
    // under a special weather or an override. RefreshHourAndWeather relies on it when those end.
    if (data->UpdateWeather(state, position) && !specialWeather && !HasOverride())
        ShowArea(isFirstArea ? 0 : state.area->fadeTime);

    // Without lightning this call leaves the list as it was, so the areas in it can still be
    // stopped below before the list is emptied.
    const bool hasLightning = data->UpdateLightningArea(state, position);
    for (const Ref<LightningAreaData>& area : state.lightnings)
        hasLightning ? area->UpdateLightning(deltaTime) : area->StopLightning();
    if (!hasLightning) state.lightnings.clear();

    // UpdateWeather has already read the shelter flag in this tick, so a change of shelter made
    // from here on counts for the area at the next tick.
    if (!data->UpdateInteriorArea(state, position)) return;
    if (state.interior)
        state.interior->ApplyValue();
    else
        system.rain->OnLeaveShelter();
}

// Uses `state.area` unchecked; both callers make sure that there is one.
void WeatherManager::ShowArea(float fadeTime) const
{
    if (state.isSimpleScene)
        state.area->Apply(fadeTime);
    else
        state.area->Apply(hour_, weather_, fadeTime);
}

// ---- Hour, weather and special weather

float WeatherManager::GetFadeTime(bool fade)
{
    return fade && ready() && instance->state.area ? instance->state.area->fadeTime : 0;
}

void WeatherManager::SetHourAndWeather(HourType hour, int weather, bool apply, float fadeTime)
{
    // Has to come before the refresh, which would otherwise show the special weather again instead
    // of the new hour. With `apply` false the new values wait until something else shows the area.
    ClearSpecialWeather();
    hour_ = hour;
    weather_ = weather;
    if (apply) RefreshHourAndWeather(fadeTime);
}

void WeatherManager::RefreshHourAndWeather(float fadeTime)
{
    if (HasOverride()) return;
    WeatherParticle::SetWonderVisible(true);
    if (!ready()) return;
    // A waiting name goes first. SetSpecialWeather clears it and, if no profile matches, calls
    // back here, where the now empty name keeps the two from calling each other forever.
    if (!pendingSpecialWeather.empty())
        SetSpecialWeather(pendingSpecialWeather, fadeTime);
    else if (specialWeather)
        WeatherSystem::instance().ApplyValue(specialWeather.Get(), fadeTime);
    else if (instance->state.area)
        instance->ShowArea(fadeTime);
    else
        WeatherSystem::instance().GoBackToAuthoredLight();
}

void WeatherManager::SetSpecialWeather(std::string weatherRes, float fadeTime)
{
    // An empty name needs no manager and goes on to end the present special weather at once.
    if (!weatherRes.empty() && !ready()) {
        pendingSpecialWeather = std::move(weatherRes);
        return;
    }
    // `weatherRes` is a copy, so it survives the clearing of the pending name from which it may
    // have come.
    ClearSpecialWeather();
    if (!weatherRes.empty()) {
        specialWeather = instance->data->FindProfile(weatherRes);
        specialWeatherOwner = instance;
    }
    // A name that matches no profile ends up like an empty one: the present hour and weather show.
    if (!specialWeather)
        RefreshHourAndWeather(fadeTime);
    else if (!HasOverride())
        WeatherSystem::instance().ApplyValue(specialWeather.Get(), fadeTime);
}

void WeatherManager::ClearSpecialWeather()
{
    pendingSpecialWeather.clear();
    specialWeather = nullptr;
    specialWeatherOwner = nullptr;
}

// ---- Overrides

void WeatherManager::SetCustomWeather(WeatherProfile* profile, float fadeTime)
{
    WeatherSystem& system = WeatherSystem::instance();
    // Stored even while a stronger source shows, so that it can take over once that one is
    // cleared.
    system.customProfile = profile;
    if (system.timelineProfile || system.uiAvatarProfile) return;
    if (profile) return ShowOverride(*profile, fadeTime);
    RefreshHourAndWeather(fadeTime);
    // The refresh returns early without a ready manager, so the override's look has to be taken
    // back here.
    if (!ready()) system.GoBackToAuthoredLight();
}

void WeatherManager::SetTimelineWeather(WeatherProfile* profile, float fadeTime)
{
    WeatherSystem& system = WeatherSystem::instance();
    system.timelineProfile = profile;
    if (system.uiAvatarProfile) return;
    if (profile)
        ShowOverride(*profile, fadeTime);
    else
        SetCustomWeather(system.customProfile.Get(), fadeTime);
}

void WeatherManager::SetTimelineWeather(WeatherProfile* profile, float fadeTime, const CharacterModel* characterModel)
{
    WeatherSystem& system = WeatherSystem::instance();
    if (!profile || !characterModel || system.uiAvatarProfile) return SetTimelineWeather(profile, fadeTime);
    system.timelineProfile = profile;
    // Repeats the first step of ShowOverride, which has no way to pass on the character model.
    WeatherParticle::SetWonderVisible(false);
    system.ApplyValue(profile, fadeTime, characterModel);
}

// Clearing this with only a custom profile set runs through SetTimelineWeather(null) to
// SetCustomWeather(custom), which shows it with the same fade time.
void WeatherManager::SetUIAvatarWeather(WeatherProfile* profile, float fadeTime)
{
    WeatherSystem& system = WeatherSystem::instance();
    system.uiAvatarProfile = profile;
    if (profile)
        ShowOverride(*profile, fadeTime);
    else
        SetTimelineWeather(system.timelineProfile.Get(), fadeTime);
}

void WeatherManager::Describe(TypeBuilder<WeatherManager>& t)
{
    t.Name("Draxen.Weather.WeatherManager").Base<Component>();
    t.Saved("data", &WeatherManager::data);
}

static const Registered<WeatherManager> registered;

}

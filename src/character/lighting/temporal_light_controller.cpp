/*
 * Lets a caller override the weather's main light and add a few point lights around characters for
 * a time. Changes to the main light run through OverrideMainLight, which also lights the
 * characters and turns the shadows to match. Point lights sit in a fixed number of slots; they are
 * added and removed at the end that pointLightCount_ marks. Initialize has to come first, and
 * DestroyTemperalLighting removes the point lights and hands the main light back to the weather.
 */
#include "character/lighting/temporal_light_controller.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "character/lighting/character_light_controller.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/scene/scenes.h"
#include "weather/weather_system.h"
#include "weather/weather_template.h"

namespace Draxen
{

using Weather::WeatherProfile;
using Weather::WeatherSystem;

// ---- Life

void TemporalLightController::Initialize()
{
    if (instance_) return;
    const Ref<GameObject> object = GameObject::Create("_TemporalLightController");
    object->hideFlags = HideFlags::NotSaved;
    Scenes::KeepAcrossLoads(object.Get());
    instance_ = object->AddComponent<TemporalLightController>();
}

void TemporalLightController::DestroyTemperalLighting()
{
    while (pointLightCount_ > 0) RemovePointLight();
    RevertMainLightSettings();
    DestroyLater(&gameObject());
    // Cleared at once, although the object goes later, so that Initialize can make a new
    // controller straight away.
    instance_ = nullptr;
}

// ---- The main light

Ref<Light> TemporalLightController::mainLight() const
{
    // Null until the weather system is ready. The Apply methods for the main light test this and
    // then do nothing.
    return WeatherSystem::ready() ? WeatherSystem::context().light : nullptr;
}

// The direction is relative to the player: for one who faces (1, 0, 0) in the world, a local
// forward vector gives a rotation looking along (1, 0, 0), whatever its length.
Quaternion TemporalLightController::CalculateWorldLightDir(Transform& player, Vector3 localDirection)
{
    return Quaternion::LookRotation(player.TransformDirection(localDirection.Normalized()));
}

void TemporalLightController::ApplyMainLightSettings(Vector3 mainLightDirection, const Color& mainLightColor,
                                                     float mainLightIntensity)
{
    // The player's heading is read once, here. The light doesn't follow when the player turns
    // afterwards.
    if (const Ref<Light> light = mainLight())
        OverrideMainLight(*light, CalculateWorldLightDir(*AppFacade::me()->positionAgent, mainLightDirection), mainLightColor,
                          mainLightIntensity);
}

void TemporalLightController::ApplyMainLightDir(Vector3 mainLightDirection)
{
    if (const Ref<Light> light = mainLight()) ApplyMainLightSettings(mainLightDirection, light->color, light->intensity);
}

// The present rotation is already in world space, so it goes to OverrideMainLight directly;
// ApplyMainLightSettings would turn it by the player's heading.
void TemporalLightController::ApplyMainLightColor(const Color& mainLightColor)
{
    if (const Ref<Light> light = mainLight())
        OverrideMainLight(*light, light->transform().rotation(), mainLightColor, light->intensity);
}

void TemporalLightController::ApplyMainLightIntensity(float mainLightIntensity)
{
    if (const Ref<Light> light = mainLight())
        OverrideMainLight(*light, light->transform().rotation(), light->color, mainLightIntensity);
}

/// Where the weather lights characters by a preset, they keep its colour.
static Color CharacterColor(const Color& mainColor)
{
    // The main colour is used without a profile or an enabled preset. A profile that doesn't
    // override its character settings is swapped for the template of the same hour and weather. A
    // preset of (1, 0.5, 0.5) at intensity 0.8 gives (0.8, 0.4, 0.4), whatever the main light is.
    Ref<WeatherProfile> profile = WeatherSystem::instance().currentProfile;
    if (!profile) return mainColor;
    if (!profile->character.isOverride) profile = Weather::WeatherTemplate::GetProfile(profile->hour, profile->weather);
    const Weather::CharacterModel* preset = profile->character.enabled ? profile->character.Get() : nullptr;
    return preset ? preset->settings.light * preset->settings.intensity : mainColor;
}

void TemporalLightController::OverrideMainLight(Light& light, Quaternion rotation, Color color, float intensity)
{
    CharacterLightController& characters = CharacterLightController::instance();
    const Color characterColor = CharacterColor(color * intensity);
    // Turned first, because forward() below must give the new direction.
    light.transform().SetRotation(rotation);
    light.color = color;
    light.intensity = intensity;
    light.useCustomShadowDirection = true;
    // Shadows get the direction that the characters are lit from, not the light's own: a light
    // along (0.6, -0.8, 0) casts them along (0.707, -0.4, 0).
    light.customShadowDirection = characters.SetRuntimeCharacterLight(characterColor, light.transform().forward());
    characters.SetShadowDir(light.customShadowDirection);
}

void TemporalLightController::RevertMainLightSettings()
{
    if (!WeatherSystem::ready()) return;
    WeatherSystem& weather = WeatherSystem::instance();
    // The override kept no copy of the old values: the weather applies its current profile again
    // instead. Without a profile nothing is done.
    if (weather.currentProfile) weather.ApplyValue(weather.currentProfile.Get(), 0);
}

// ---- Point lights

void TemporalLightController::AddPointLight()
{
    AddPointLight(Color::White, 1, AppFacade::me()->cameraTarget->position());
}

void TemporalLightController::AddPointLight(const Color& lightColor, float intensity, Vector3 worldPosition)
{
    using namespace LayerDefine;
    if (pointLightCount_ >= MaxPointLights) return;
    // The count grows before the name is made, so slot 0 holds "Point Light 1". With all slots
    // taken the call has already returned.
    const auto slot = static_cast<size_t>(pointLightCount_++);
    const Ref<Light> light = GameObject::Create(Format("Point Light {0}", pointLightCount_))->AddComponent<Light>();
    light->type = LightType::Point;
    light->color = lightColor;
    light->intensity = intensity;
    light->range = 10;
    light->cullingMask = MaskOf(LAYER_MAIN_PLAYER, LAYER_PLAYER, LAYER_NPC);
    light->transform().SetParent(&transform());
    // A world position, set after the parent so that the parent's own transform doesn't shift it.
    light->transform().SetPosition(worldPosition);
    pointLights_[slot] = light;
}

void TemporalLightController::RemovePointLight()
{
    if (pointLightCount_ < 1) return;
    // Takes the light at the end and empties its slot. The slot may be empty already, as after
    // SetPointLightCount; then only the count goes down.
    if (const Ref<Light> light = std::exchange(pointLights_[static_cast<size_t>(--pointLightCount_)], nullptr))
        DestroyLater(&light->gameObject());
}

// An index outside the slots throws, while an empty slot gives null, which the setters below pass
// over in silence. The test is against MaxPointLights, not the count.
Light* TemporalLightController::PointLight(int index) const
{
    if (index < 0 || index >= MaxPointLights) throw std::out_of_range(Format("there is no point light slot {0}", index));
    return pointLights_[static_cast<size_t>(index)].Get();
}

void TemporalLightController::ApplyPointLightSettings(int index, const Color& color, Vector3 worldPosition, float intensity)
{
    ApplyPointLightColor(index, color);
    ApplyPointLightWorldPosition(index, worldPosition);
    ApplyPointLightIntensity(index, intensity);
}

void TemporalLightController::ApplyPointLightSettings(int index, const Color& color, float screenPosX, float screenPosY,
                                                      float depth, float intensity)
{
    // Tested first so that an empty slot needs no camera or player for the conversion.
    if (PointLight(index))
        ApplyPointLightSettings(index, color, ConvertScreenPos2WorldPos(screenPosX, screenPosY, depth), intensity);
}

void TemporalLightController::ApplyPointLightColor(int index, const Color& color)
{
    if (Light* light = PointLight(index)) light->color = color;
}

void TemporalLightController::ApplyPointLightWorldPosition(int index, Vector3 worldPosition)
{
    if (Light* light = PointLight(index)) light->transform().SetPosition(worldPosition);
}

void TemporalLightController::ApplyPointLightScreenPosition(int index, float screenPosX, float screenPosY, float depth)
{
    if (Light* light = PointLight(index))
        light->transform().SetPosition(ConvertScreenPos2WorldPos(screenPosX, screenPosY, depth));
}

void TemporalLightController::ApplyPointLightIntensity(int index, float intensity)
{
    if (Light* light = PointLight(index)) light->intensity = intensity;
}

Vector3 TemporalLightController::ConvertScreenPos2WorldPos(float screenPosX, float screenPosY, float depth)
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    // A negative depth stands for that of the player's camera target: with the target at depth 4,
    // -1 places the point at 4 too. Zero is taken as given.
    if (depth < 0) depth = camera->WorldToScreenPoint(AppFacade::me()->cameraTarget->position()).z;
    return camera->ScreenToWorldPoint({screenPosX, screenPosY, depth});
}

void TemporalLightController::SetPointLightCount(int count)
{
    if (count < 0 || count > MaxPointLights) throw std::out_of_range(Format("pointLightCount cannot be {0}", count));
    // Moves the counter alone; lights are neither made nor destroyed. With 2, the next
    // AddPointLight goes to slot 2, and RemovePointLight would empty slot 1.
    pointLightCount_ = count;
}

void TemporalLightController::SetPointLights(std::vector<Ref<Light>> lights)
{
    if (lights.size() > MaxPointLights) throw std::out_of_range(Format("pointLights cannot hold {0} lights", lights.size()));
    // A shorter list is filled up with empty slots, so an index that PointLight accepts stays
    // within the vector. The count isn't changed.
    lights.resize(MaxPointLights);
    pointLights_ = std::move(lights);
}

void TemporalLightController::Describe(TypeBuilder<TemporalLightController>& t)
{
    using T = TemporalLightController;
    t.Name("TemporalLightController").Base<Component>();
    t.Property("instance", &T::instance, nullptr);
    t.Property("ready", &T::ready, nullptr);
    t.Property("mainLight", &T::mainLight, nullptr);
    t.Property("pointLightCount", &T::pointLightCount, &T::SetPointLightCount);
    t.Property("pointLights", &T::pointLights, &T::SetPointLights);
    t.Method("Initialize", &T::Initialize);
    t.Method("DestroyTemperalLighting", &T::DestroyTemperalLighting);
    t.Method("CalculateWorldLightDir", &T::CalculateWorldLightDir);
    t.Method("ApplyMainLightSettings", &T::ApplyMainLightSettings);
    t.Method("ApplyMainLightDir", &T::ApplyMainLightDir);
    t.Method("ApplyMainLightColor", &T::ApplyMainLightColor);
    t.Method("ApplyMainLightIntensity", &T::ApplyMainLightIntensity);
    t.Method("RevertMainLightSettings", &T::RevertMainLightSettings);
    // Both forms share one name, so Overload has to pick the member function by its signature.
    t.Method("AddPointLight", Overload<void()>(&T::AddPointLight));
    t.Method("AddPointLight", Overload<void(const Color&, float, Vector3)>(&T::AddPointLight));
    t.Method("RemovePointLight", &T::RemovePointLight);
    t.Method("ConvertScreenPos2WorldPos", &T::ConvertScreenPos2WorldPos);
    t.Method("ApplyPointLightSettings", Overload<void(int, const Color&, Vector3, float)>(&T::ApplyPointLightSettings));
    t.Method("ApplyPointLightSettings",
             Overload<void(int, const Color&, float, float, float, float)>(&T::ApplyPointLightSettings));
    t.Method("ApplyPointLightColor", &T::ApplyPointLightColor);
    t.Method("ApplyPointLightWorldPosition", &T::ApplyPointLightWorldPosition);
    t.Method("ApplyPointLightScreenPosition", &T::ApplyPointLightScreenPosition);
    t.Method("ApplyPointLightIntensity", &T::ApplyPointLightIntensity);
}

static const Registered<TemporalLightController> registered;

}

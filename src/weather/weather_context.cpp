/*
 * Finds the camera, light and wind zone that the weather follows, and converts points between the
 * world and a travelling set piece. `PrepareContext` refreshes camera and light, while the wind
 * zone is looked up on first request and then kept.
 */
#include "weather/weather_context.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/lighting/light_manager.h"
#include "host/particles/wind.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/scene/game_object.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/effects/lens_flare.h"
#include "weather/weather_markers.h"

namespace Draxen::Weather
{

void WeatherContext::PrepareContext()
{
    FindCamera();
    FindLight();
}

void WeatherContext::FindCamera()
{
    // The world camera is fetched only if none is held or the custom one was just withdrawn;
    // otherwise the held one stays.
    if (customCamera)
        camera = customCamera;
    else if (!camera || followsCustomCamera)
        camera = Manager::CameraManager::worldCamera();
    followsCustomCamera = static_cast<bool>(customCamera);
    if (!camera) return;

    cameraPos = camera->transform().position();
    if (!flare) flare = camera->gameObject().GetComponent<LensFlare>();
    if (!fakeGodRay) fakeGodRay = camera->gameObject().GetComponent<FakeGodRay>();
}

void WeatherContext::FindLight()
{
    Ref<Light> mainLight;
    if (WeatherLight::target)
        mainLight = WeatherLight::target->light;
    else if (AppFacade::lightManager)
        mainLight = AppFacade::lightManager->target;
    if (mainLight == light) return;

    light = mainLight;
    // Without a light, `lightDir` keeps its last value.
    if (!light) return;
    lightDir = light->transform().forward();
    // The weather draws its own flare.
    if (const Ref<LightFlare> builtIn = light->gameObject().GetComponent<LightFlare>()) builtIn->SetEnabled(false);
}

Ref<WindZone> WeatherContext::windZone()
{
    if (!windZone_) windZone_ = WindZone::First();
    return windZone_;
}

Vector3 WeatherContext::MovingSceneToWorldSpace(Vector3 position)
{
    // Turns about the centre, then shifts. With centre (10,0,0), a half turn about y and a shift
    // of (0,0,5), the point (11,0,0) lands at (9,0,5).
    return movingSceneRotation * (position - movingSceneCenter) + movingScenePosition + movingSceneCenter;
}

Vector3 WeatherContext::WorldToMovingSceneSpace(Vector3 position)
{
    return movingSceneRotationInv * (position - movingSceneCenter - movingScenePosition) + movingSceneCenter;
}

}

/*
 * Shows rain splashes only while there is both rain and a height map. The map, its mapping and the
 * material are static, so all sets share them, while each set has its own instance. The map may be
 * set before or after Init, since both ways end in ApplyMaterial. Apply sets visibility and rate,
 * and UpdateRuntime keeps the instance ahead of the camera.
 */
#include "weather/effects/rain_splash_particles.h"

#include "app/const/res_const.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "weather/effects/particle_renderers.h"
#include "weather/weather_const.h"
#include "weather/weather_context.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

void RainSplashParticles::SetSplashHeightMap(const std::string& path, const Bounds& bounds, bool force)
{
    if (!force && path == splashHeightMapPath) return;
    ResetSplashHeightMap();
    if (path.empty()) return;

    splashHeightMap = WeatherUtils::TryLoadResources<Texture2D>(path);
    // Stays empty after a failed load, so the next call with this path tries again even without
    // force.
    if (splashHeightMap) splashHeightMapPath = path;
    const Vector3 corner = bounds.min(), size = bounds.size();
    splashHeightOffset = {corner.x, corner.y, corner.z, 0};
    // Subtracting the offset and multiplying by x, y and z takes the bounds to 0..1, and w keeps
    // the height. With x from -50 to 50 the scale is 0.01, and a world x of 0 becomes 0.5. The
    // bounds need a size above 0 on each axis.
    splashHeightScale = {1 / size.x, 1 / size.y, 1 / size.z, size.y};
    ApplyMaterial();
}

void RainSplashParticles::ResetSplashHeightMap()
{
    if (splashHeightMapPath.empty()) return;
    WeatherUtils::UnloadResources(splashHeightMapPath);
    splashHeightMap = nullptr;
    // Cleared only after the unload, which needs the path.
    splashHeightMapPath.clear();
    ApplyMaterial();
}

void RainSplashParticles::ApplyMaterial()
{
    // Before the first instance there is no material. The values wait in the static fields until
    // PrepareRainResources applies them.
    if (!splashMaterial) return;
    splashMaterial->SetTexture(Ids::SPLASH_HEIGHT_MAP, splashHeightMap.Get());
    splashMaterial->SetVector(Ids::SPLASH_HEIGHT_OFFSET, splashHeightOffset);
    splashMaterial->SetVector(Ids::SPLASH_HEIGHT_SCALE, splashHeightScale);
}

void RainSplashParticles::Init(const WeatherContext& weatherContext)
{
    context = &weatherContext;
    PrepareRainResources();
}

void RainSplashParticles::PrepareRainResources()
{
    if (splashObj) return;
    splashObj = WeatherUtils::InstantiateObject(
        WeatherUtils::LoadResources<GameObject>(ResSceneConst::WEATHER_RAIN_SPLASH_PARTICLE_PATH).Get());
    if (!splashObj) return;

    splash = FindPart<ParticleSystem>(*splashObj, "ALL/splash");
    splashMaterial = WeatherUtils::GetRuntimeSharedMaterial(FindPart<ParticleRenderer>(*splashObj, "ALL/splash").Get());
    ApplyMaterial();
    splashObj->SetActive(false);
}

void RainSplashParticles::Apply(const RainModel& model, float amount)
{
    isPlaying = amount > 0.001f;
    if (!splashObj) return;
    const bool shows = isPlaying && splashHeightMap;
    // Has to be read before SetActive, which would hide the change from off to on.
    const bool starts = shows && !splashObj->activeSelf();
    splashObj->SetActive(shows);
    if (!shows || !splash) return;

    if (starts) splash->Play(true);
    splash->main.startColor = model.settings.rainSplashColor;
    // A model rate of 2 at an amount of 0.5 gives 100.
    splash->emission.SetRateOverTimeMultiplier(model.settings.rainSplashRate * 100 * amount);
}

void RainSplashParticles::UpdateRuntime() const
{
    // Follows the full view direction, pitch included, and without smoothing.
    if (isPlaying && splashHeightMap && splashObj && context->camera)
        splashObj->transform().SetPosition(context->cameraPos + context->camera->transform().forward() * rainSplashToCamera);
}

}

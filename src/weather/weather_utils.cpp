/*
 * Keeps a counted cache of assets by path and a list of the material copies made at run time, with
 * helpers for prefabs, the camera and curves. Each load must be matched by an unload of the same
 * path; the last one, or `ReleaseAllResources` whatever the count, gives the asset back.
 */
#include "weather/weather_utils.h"

#include "app/const/res_const.h"
#include "core/containers/reference_count.h"
#include "host/assets/instantiate.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "render/shared_assets.h"
#include "weather/weather_system.h"

#include <map>

namespace Draxen::Weather
{

static std::map<std::string, DZ::Utils::ReferenceCount<Ref<Object>>, std::less<>> resCache;
static std::vector<Ref<Material>> materialCache;

Ref<Object> WeatherUtils::LoadResources(std::string_view path, const Type& type)
{
    // The path alone is the key, so a later load with another `type` gets the object of the first.
    if (const auto cached = resCache.find(path); cached != resCache.end()) {
        cached->second.IncRef();
        return cached->second.refObj();
    }
    const Ref<Object> asset = SharedAssets::Load(path, type);
    resCache.emplace(path, asset);
    return asset;
}

void WeatherUtils::UnloadResources(std::string_view path)
{
    const auto cached = resCache.find(path);
    if (cached == resCache.end()) return;
    cached->second.DecRef();
    // `extract` removes the entry before `Unload` runs, and its node holds the reference until the
    // call is over.
    if (!cached->second.HasRef()) SharedAssets::Unload(resCache.extract(cached).mapped().refObj());
}

void WeatherUtils::ReleaseAllResources()
{
    // The cache is emptied before the first unload, so the loop walks a map that nothing else can
    // change.
    for (const auto& [path, cached] : std::exchange(resCache, {})) SharedAssets::Unload(cached.refObj());
}

void WeatherUtils::WarmupResources()
{
    LoadResources<GameObject>(ResSceneConst::WEATHER_RAIN_PARTICLE_PATH);
    LoadResources<GameObject>(ResSceneConst::WEATHER_RAIN_SCREEN_PARTICLE_PATH);
    LoadResources<GameObject>(ResSceneConst::WEATHER_RAIN_SPLASH_PARTICLE_PATH);
}

Ref<Material> WeatherUtils::GetRuntimeMaterial(Material* material)
{
    return material ? materialCache.emplace_back(New<Material>(*material)) : nullptr;
}

Ref<Material> WeatherUtils::GetRuntimeMaterial(Renderer* renderer)
{
    const Ref<Material> copy = GetRuntimeMaterial(GetRuntimeSharedMaterial(renderer).Get());
    // A null renderer gives no copy, so it is never dereferenced here.
    if (copy) renderer->SetSharedMaterial(copy.Get());
    return copy;
}

void WeatherUtils::DestroyRuntimeMaterial(Ref<Material>& material)
{
    // Must come before `DestroyObject`, which clears the reference that the search compares with.
    std::erase(materialCache, material);
    DestroyObject(material);
}

void WeatherUtils::DestroyAllMaterial()
{
    for (Ref<Material>& material : materialCache) DestroyObject(material);
    materialCache.clear();
}

Ref<Material> WeatherUtils::GetRuntimeSharedMaterial(Material* material)
{
    return material;
}

Ref<Material> WeatherUtils::GetRuntimeSharedMaterial(Renderer* renderer)
{
    return renderer ? renderer->sharedMaterial() : nullptr;
}

Ref<GameObject> WeatherUtils::InstantiateObject(GameObject* prefab)
{
    return prefab ? Instantiate(prefab, WeatherSystem::context().root.Get(), false) : nullptr;
}

void WeatherUtils::RefreshCameraSkyboxSettings()
{
    WeatherContext& context = WeatherSystem::context();
    if (!context.camera) return;
    // The next line changes the flag, so a second call doesn't list the same camera twice.
    if (context.camera->clearFlags == CameraClear::Sky) context.skyCameras.push_back(context.camera);
    context.camera->clearFlags = CameraClear::SolidColor;
}

float WeatherUtils::NormalDist()
{
    float sum = 0;
    for (int i = 0; i < 4; ++i) sum += Random::Value();
    // Four values from 0 to 1 average a sum of 2, so all at 0.5 give 0 and all at 1 give 1.
    return (sum - 2) * 0.5f;
}

float WeatherUtils::CatmullRom(float v1, float v2, float v3, float v4, float t)
{
    const float t2 = t * t, t3 = t2 * t;
    // The curve passes through `v2` at 0 and `v3` at 1; the outer values only bend it. Halfway the
    // weights are -1/16, 9/16, 9/16 and -1/16.
    return v1 * (t2 - 0.5f * t3 - 0.5f * t) + v2 * (1.5f * t3 - 2.5f * t2 + 1) + v3 * (0.5f * t + 2 * t2 - 1.5f * t3) +
           v4 * (0.5f * t3 - 0.5f * t2);
}

}

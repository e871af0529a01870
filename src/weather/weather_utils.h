#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"
#include "weather/names.h"

namespace Draxen::Weather
{

/// The weather's counted cache of assets, its material copies and its objects. All go when the weather system is destroyed.
class WeatherUtils
{
public:
    /// Counts one more user. A failed load is cached and counted too, so it isn't tried again until the last one unloads.
    template <class T>
    static Ref<T> LoadResources(std::string_view path)
    {
        return LoadResources(path, TypeOf<T>()).template As<T>();
    }
    static Ref<Object> LoadResources(std::string_view path, const Type& type);
    /// For what may still be downloaded: a failed load leaves nothing behind, and the next call tries again.
    template <class T>
    static Ref<T> TryLoadResources(std::string_view path)
    {
        const Ref<T> asset = LoadResources<T>(path);
        if (!asset) UnloadResources(path);
        return asset;
    }
    static void UnloadResources(std::string_view path);
    static void ReleaseAllResources();
    static void WarmupResources();  // the rain's templates

    // ---- Materials; null gives null
    static Ref<Material> GetRuntimeMaterial(Material* material);  // a new copy
    static Ref<Material> GetRuntimeMaterial(Renderer* renderer);  // which replaces the renderer's
    static void DestroyRuntimeMaterial(Ref<Material>& material);
    static void DestroyAllMaterial();
    static Ref<Material> GetRuntimeSharedMaterial(Material* material);  // no copy: it belongs to its asset
    static Ref<Material> GetRuntimeSharedMaterial(Renderer* renderer);
    static void DestroyRuntimeSharedMaterial(Ref<Material>& material) { material = nullptr; }

    // ---- Objects
    static Ref<GameObject> InstantiateObject(GameObject* prefab);  // under the weather's root; null gives null
    template <class T>
    static void DestroyObject(Ref<T>& object)
    {
        if (object) DestroyLater(object.Get());
        object = nullptr;
    }
    static void RefreshCameraSkyboxSettings();  // the camera clears to a colour: the weather draws the sky

    // ---- Maths
    static float NormalDist();                                                  // bell-shaped, from -1 to 1
    static constexpr float SmoothStep(float t) { return t * t * (3 - 2 * t); }  // not clamped
    static constexpr float Curve(float t, float a, float b, float c, float d) { return (t * a + b) / (t * c + d); }
    static float CatmullRom(float v1, float v2, float v3, float v4, float t);
    static constexpr float Luminance(const Color& color) { return color.Grayscale(); }
};

/// Holds one asset of the weather's cache, and loads only when the wanted path changes.
template <class T>
class CachedAsset
{
public:
    explicit CachedAsset(std::string defaultPath) : defaultAssetPath(std::move(defaultPath)) {}

    /// An empty path gives the default asset, which is held from the first call on.
    T* Get(std::string_view path)
    {
        if (!isUsed) {
            isUsed = true;
            if (!defaultAssetPath.empty()) asset = defaultAsset = WeatherUtils::LoadResources<T>(defaultAssetPath);
        }
        if (path != assetPath) {
            if (!asset || asset != defaultAsset) WeatherUtils::UnloadResources(assetPath);  // a failed load counts too
            assetPath = path;
            asset = path.empty() ? defaultAsset : WeatherUtils::LoadResources<T>(path);
        }
        return asset.Get();
    }
    const std::string& path() const { return assetPath; }

private:
    std::string assetPath, defaultAssetPath;
    Ref<T> asset, defaultAsset;
    bool isUsed = false;
};

}

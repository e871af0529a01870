#pragma once

#include "app/app_facade.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

/// Loads an asset on behalf of all characters; null without a resources manager. Each load needs its `UnloadSharedAsset`.
template <class T>
Ref<T> LoadSharedAsset(std::string_view bundle, std::string_view asset = {})
{
    return SharedAssets::Load(bundle, TypeOf<T>(), asset).template As<T>();
}

/// Fills `kept` unless it already holds the asset.
template <class T>
const Ref<T>& KeepSharedAsset(Ref<T>& kept, std::string_view bundle, std::string_view asset = {})
{
    if (!kept) kept = LoadSharedAsset<T>(bundle, asset);
    return kept;
}

template <class T>
void UnloadSharedAsset(Ref<T>& asset)
{
    SharedAssets::Unload(std::exchange(asset, nullptr));
}

/// The assets of one bundle that stay loaded until `UnloadAll`. A name that fails to load is tried again each time.
template <class T>
class SharedAssetCache
{
public:
    /// An asset's name in the bundle is `prefix` + name + `suffix`.
    SharedAssetCache(std::string_view bundle, std::string_view prefix, std::string_view suffix)
        : bundle(bundle), prefix(prefix), suffix(suffix)
    {}

    Ref<T> Get(std::string_view name)
    {
        if (name.empty()) return nullptr;
        if (const auto known = assets.find(name); known != assets.end() && known->second) return known->second;
        const Ref<T> asset = LoadSharedAsset<T>(bundle, prefix + std::string(name) + suffix);
        if (asset) assets[std::string(name)] = asset;
        return asset;
    }
    bool IsEmpty() const
    {
        return std::none_of(assets.begin(), assets.end(), [](const auto& entry) { return static_cast<bool>(entry.second); });
    }
    void UnloadAll()
    {
        for (auto& [name, asset] : assets) UnloadSharedAsset(asset);
        assets.clear();
    }

private:
    const std::string bundle, prefix, suffix;
    NameMap<Ref<T>> assets;
};

}

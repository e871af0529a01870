#pragma once

#include "host/assets/asset_requests.h"

#include <set>

namespace Draxen
{
using namespace host;

/// The one way by which the client opens, reads and closes bundles.
class AssetBundleEx
{
public:
    // the files opened since the start
    inline static std::set<std::string, std::less<>> syncLoadPathSet, asyncLoadPathSet;

    static Ref<AssetBundle> LoadFromFile(std::string_view path);
    static Held<BundleRequest> LoadFromFileAsync(std::string_view path) { return AssetBundle::LoadFromFileAsync(path); }
    static void TrackLoadFromFileAsync(std::string_view path) { asyncLoadPathSet.emplace(path); }

    template <class T>
    static std::vector<Ref<T>> LoadAllAssetsEx(AssetBundle& ab)
    {
        std::vector<Ref<T>> assets;
        for (const Ref<Object>& asset : ab.LoadAllAssets(TypeOf<T>())) assets.push_back(asset.As<T>());
        return assets;
    }
    static Held<AssetRequest> LoadAllAssetsAsyncEx(AssetBundle& ab, const Type& type) { return ab.LoadAllAssetsAsync(type); }
    static Ref<Object> LoadAssetEx(AssetBundle& ab, std::string_view name, const Type& type) { return ab.LoadAsset(name, type); }
    static Held<AssetRequest> LoadAssetAsyncEx(AssetBundle& ab, std::string_view name, const Type& type)
    {
        return ab.LoadAssetAsync(name, type);
    }

    static void UnloadEx(AssetBundle& ab, bool unloadAllLoadedObjects, bool removeFromPersistentManager = true)
    {
        ab.Unload(unloadAllLoadedObjects, removeFromPersistentManager);
    }
    /// Destroys an asset that came from a bundle; the next load makes a new one. Other objects stay.
    static void UnloadAsset(Object* assetToUnload)
    {
        if (assetToUnload && assetToUnload->isAsset) DestroyNow(assetToUnload, true);
    }
    static Held<AsyncOperation> UnloadUnusedAssets() { return AsyncOperation::Start<AsyncOperation>(); }  // frees nothing here
};

}

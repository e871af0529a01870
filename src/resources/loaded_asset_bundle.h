#pragma once

#include "host/assets/asset_requests.h"
#include "resources/asset_bundle_manager.h"

namespace Draxen::Load::AssetBundles
{

/// What the manager knows of one bundle, from its first request until it is closed.
class LoadedAssetBundle : public Shared
{
public:
    using Location = AssetBundleManager::AssetBundleLocation;

    explicit LoadedAssetBundle(std::string_view name) : name(name) {}

    const std::string name;
    Location location = Location::None;
    std::list<LoadedAssetBundle*>::iterator place;  // among those of its location

    Held<BundleRequest> request;   // while its file is on its way
    Ref<AssetBundle> assetBundle;  // while it is open
    int failedAttempts = 0;

    int loads = 0;            // not released yet
    int referencedCount = 0;  // these, and the bundles with loads that depend on it
    bool holdsDependencies = false;
    std::vector<Held<LoadedAssetBundle>> dependencies;  // all the way down

    bool forceUnload = false;  // closed instead of cached
    int releasedAt = 0;        // in which update

    bool IsGivenUp() const { return location == Location::Error; }
    /// Open with all its dependencies, but for those that were given up.
    bool IsReady() const;
    /// Bundles of textures stay open without a user.
    bool IsKeptOpen() const;
    bool Has(AssetBundleManager::AssetBundleAttribute attribute) const
    {
        return assetBundle && assetBundle->customAttributes & attribute;
    }
};

}

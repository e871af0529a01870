#include "resources/bundles/loaded_asset_bundle.h"

#include "core/engine/asset_bundle_ex.h"

#include <algorithm>

namespace Draxen::Load::AssetBundles
{

using Manager = AssetBundleManager;

Held<LoadedAssetBundle> LoadedAssetBundle::Get(const std::string& name)
{
    Held<LoadedAssetBundle>& bundle = all[name];
    if (!bundle) {
        bundle = Make<LoadedAssetBundle>(name);
        List& list = lists[static_cast<size_t>(Location::None)];
        bundle->place = list.insert(list.end(), bundle.Get());
    }
    return bundle;
}

void LoadedAssetBundle::MoveTo(Location to)
{
    List& list = lists[static_cast<size_t>(to)];
    list.splice(list.end(), lists[static_cast<size_t>(location)], place);
    location = to;
}

void LoadedAssetBundle::Forget()
{
    lists[static_cast<size_t>(location)].erase(place);
    all.erase(all.find(name));
}

bool LoadedAssetBundle::IsReady() const
{
    const auto isSettled = [](const Held<LoadedAssetBundle>& dependency) {
        return dependency->location == Location::Loaded || dependency->IsGivenUp();
    };
    return location == Location::Loaded && std::ranges::all_of(dependencies, isSettled);
}

bool LoadedAssetBundle::Has(Manager::AssetBundleAttribute attribute) const
{
    return assetBundle && assetBundle->customAttributes & attribute;
}

/// Bundles of textures stay open without a user, and so does all that they depend on.
bool LoadedAssetBundle::IsKeptOpen() const
{
    return location == Location::Loaded &&
           (Has(Manager::TextureStreaming) || (Manager::cacheTexureBundle && Has(Manager::TextureBundle)));
}

void LoadedAssetBundle::Unload(bool force)
{
    if (loads == 0) return;  // the references that are left belong to others
    --loads;
    Release(force);
}

void LoadedAssetBundle::UnloadImmediately()
{
    const Held<LoadedAssetBundle> keep = this;
    const std::vector<Held<LoadedAssetBundle>> needed = dependencies;
    if (loads > runningLoads) Unload(true);
    CloseUnused();
    for (const Held<LoadedAssetBundle>& dependency : needed) dependency->CloseUnused();
}

void LoadedAssetBundle::Release(bool force)
{
    --referencedCount;
    if (IsKeptOpen()) return;
    if (referencedCount == 0) SetAside(force);
    if (loads == 0) ReleaseDependencies(force);
}

void LoadedAssetBundle::ReleaseDependencies(bool force)
{
    holdsDependencies = false;
    for (const Held<LoadedAssetBundle>& dependency : std::exchange(dependencies, {})) dependency->Release(force);
}

/// Nobody uses it any more. A file that is on its way arrives all the same, and a bundle that was given up stays so.
void LoadedAssetBundle::SetAside(bool force)
{
    if (location == Location::Loaded) {
        forceUnload = force;
        releasedAt = updates;
        MoveTo(Location::UnloadQueue);
    } else if (location == Location::None || location == Location::AsyncRequest) {
        Forget();
    }
}

void LoadedAssetBundle::UnloadTick()
{
    ++updates;
    const List& released = In(Location::UnloadQueue);
    while (!released.empty() && updates - released.front()->releasedAt >= Manager::UnloadBucketSize) {
        LoadedAssetBundle& bundle = *released.front();
        if (bundle.forceUnload || Manager::MaxAssetBundleCache <= 0)
            bundle.Close();
        else
            bundle.MoveTo(Location::Cache);
    }
}

void LoadedAssetBundle::CleanAssetBundleCacheTick()
{
    const List& cached = In(Location::Cache);
    const int surplus = static_cast<int>(cached.size()) - std::max(0, Manager::MaxAssetBundleCache);
    for (int i = std::min(surplus, Manager::UnloadCountPerFrame); i > 0; --i) cached.front()->Close();
}

/// Assets that came from it stay.
void LoadedAssetBundle::Close()
{
    if (assetBundle) AssetBundleEx::UnloadEx(*assetBundle, false, false);
    Forget();
    ReleaseDependencies(false);  // which a bundle of textures still has
}

void LoadedAssetBundle::CloseUnused()
{
    if (assetBundle && referencedCount == 0) Close();
}

void LoadedAssetBundle::ForgetAll()
{
    for (LoadedAssetBundle* loading : In(Location::AsyncLoading))
        loading->request->result();  // or else the bundle would open after the unload
    for (const auto& [name, bundle] : all) {
        bundle->loads = 0;             // its holders have nothing left to release
        bundle->dependencies.clear();  // they may hold one another
    }
    for (List& list : lists) list.clear();
    all.clear();
}

}

/*
 * Counts how often each owner holds each asset and unloads assets that nobody holds. The table of
 * owners says who holds what, and the table of assets keeps the sum over all owners, so both must
 * change together. An asset whose count falls to zero is unloaded at once or, if IsKept says so,
 * stays until TryShrinkCache needs room. The derived caches change what unloading means by
 * overriding OnAssetUnloaded.
 */
#include "resources/caches/asset_cache_base.h"

#include "app/app_facade.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"

namespace Draxen::Load
{

void AssetCacheBase::Register(const Ref<Object>& owner, const Ref<Object>& asset)
{
    if (owner) AddRef(owner.Id(), asset);
}

void AssetCacheBase::AddRef(int ownerId, const Ref<Object>& asset)
{
    if (!asset) return;
    const auto [counted, isNew] = assets.try_emplace(asset.Id(), Counted{asset});
    // Only an asset that was known and idle is part of unusedCount; a new one never was.
    if (!isNew && counted->second.refCount == 0) --unusedCount;
    ++counted->second.refCount;
    ++owners[ownerId][asset.Id()];
}

// Gives back one reference of the global owner. An asset it doesn't hold is ignored, so extra
// calls can't take references from other owners.
void AssetCacheBase::UnRegisterGlobal(const Ref<Object>& asset, bool force)
{
    auto& handedOut = owners[GLOBAL_OWNER_INSTANCE_ID];
    const auto used = handedOut.find(asset.Id());
    if (used == handedOut.end()) return;
    if (--used->second == 0) handedOut.erase(used);
    RemoveRef(asset.Id(), 1, force);
}

void AssetCacheBase::UnRegisterAll(const Ref<Object>& owner, bool force)
{
    // Taking the owner's table out first keeps the loop unharmed if an unload changes the owners.
    const auto ended = owners.extract(owner.Id());
    if (!ended) return;
    for (const auto& [assetId, count] : ended.mapped()) {
        if (!assets.at(assetId).asset) GameLog::DevError("AssetRefCounter.RemoveRef error, invalid params");
        RemoveRef(assetId, count, force);
    }
}

void AssetCacheBase::HandOver(const Ref<Object>& owner, const Ref<Object>& heir, const std::unordered_map<int, Ref<Object>>& kept)
{
    const auto left = owners.extract(owner.Id());
    if (!left) return;
    for (const auto& [assetId, count] : left.mapped()) {
        // The heir takes over the count as it is, so the asset's own sum stays right without a
        // change.
        if (kept.contains(assetId))
            owners[heir.Id()][assetId] += count;
        else
            RemoveRef(assetId, count, true);
    }
}

void AssetCacheBase::RemoveRef(int assetId, int count, bool force)
{
    Counted& counted = assets.at(assetId);
    counted.refCount -= count;
    if (counted.refCount > 0) return;
    ++unusedCount;
    if (!IsKept(force)) UnloadAsset(assetId, force);
}

// Expects an asset without references that unusedCount includes. Its entry is gone before the
// callback runs, so registering it again there starts a new one.
void AssetCacheBase::UnloadAsset(int assetId, bool force)
{
    const auto unused = assets.extract(assetId);
    --unusedCount;
    if (!unused.mapped().asset) GameLog::DevError("AssetRefCounter.Remove error, asset is null");
    OnAssetUnloaded(unused.mapped().asset, force);
}

void AssetCacheBase::TryShrinkCache(bool force)
{
    if (unusedCount == 0 || (!force && currentCacheSize() <= maxCacheSize)) return;
    // Ids are gathered first because unloading erases from the table being walked.
    std::vector<int> unused;
    for (const auto& [assetId, counted] : assets) {
        if (counted.refCount == 0) unused.push_back(assetId);
    }
    for (const int assetId : unused) {
        // Stricter than the test at the start: with a limit of 100, a size of 101 starts the
        // unloading and 100 doesn't stop it, but 99 does.
        if (!force && currentCacheSize() < maxCacheSize) return;
        const auto counted = assets.find(assetId);  // a callback of the others may have taken it
        if (counted == assets.end() || counted->second.refCount > 0) continue;
        if (!counted->second.asset) {
            GameLog::DevError("AssetCacheBase.TryShrinkCache asset is null {0} frame {1} time {2}", assetId, Time::frameCount,
                              static_cast<float>(Time::realtimeSinceStartup()));
        }
        UnloadAsset(assetId, force);
    }
}

// True with a count of 0 means a cached asset that nobody holds; false means an unknown one.
bool AssetCacheBase::TryGetAssetRefCount(const Ref<Object>& asset, int& count) const
{
    const auto counted = assets.find(asset.Id());
    count = counted == assets.end() ? 0 : counted->second.refCount;
    return counted != assets.end();
}

void AssetCacheBase::OnAssetUnloaded(const Ref<Object>& asset, bool force)
{
    AppFacade::resManager->OnAssetUnloaded(asset);
    AssetBundleEx::UnloadAsset(asset.Get());
    AppFacade::resManager->UnRegisterReached(asset, force);
}

// Measures the total memory of textures, not the number of entries here.
int64_t TextureCache::currentCacheSize() const
{
    return Texture::totalMemory();
}

// Replaces the base steps: the manager is told, but neither AssetBundleEx::UnloadAsset nor
// UnRegisterReached is called.
void PrefabCache::OnAssetUnloaded(const Ref<Object>& asset, bool)
{
    AppFacade::resManager->OnAssetUnloaded(asset);
}

void OtherCache::OnAssetUnloaded(const Ref<Object>& asset, bool force)
{
    AppFacade::resManager->UnRegisterReached(asset, force);
}

// Leaves the sprite to the atlas manager alone.
void AtlasSpriteCache::OnAssetUnloaded(const Ref<Object>& asset, bool)
{
    Manager::UISpriteAtlasManager::Instance().OnSpriteUnload(asset.As<Sprite>().Get());
}

void AssetCacheBase::Describe(TypeBuilder<AssetCacheBase>& t)
{
    t.Name("Draxen.Load.AssetCacheBase").Base<Shared>();
}

static const Registered<AssetCacheBase> registered;

}

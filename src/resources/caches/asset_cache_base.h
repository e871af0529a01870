#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <unordered_map>

namespace Draxen::Load
{

/// Counts how often the assets of one kind are used, and by whom. One that nobody uses any more is given up: at once when
/// they are too many, else when the room is needed or unused assets are cleared.
class AssetCacheBase : public Shared
{
public:
    static constexpr int GLOBAL_OWNER_INSTANCE_ID = 0;  // the owner of all that loads hand out

    explicit AssetCacheBase(int64_t maxCacheSize) : maxCacheSize(maxCacheSize) {}

    void Register(const Ref<Object>& owner, const Ref<Object>& asset);
    void RegisterGlobal(const Ref<Object>& asset) { AddRef(GLOBAL_OWNER_INSTANCE_ID, asset); }

    // With `force` it isn't kept for its next user.
    void UnRegisterGlobal(const Ref<Object>& asset, bool force);
    void UnRegisterAll(const Ref<Object>& owner, bool force);
    /// The heir gets what is in `kept`, by id. The owner's other assets are given up.
    void HandOver(const Ref<Object>& owner, const Ref<Object>& heir, const std::unordered_map<int, Ref<Object>>& kept);

    /// Gives up unused assets until the others fit, or all of them.
    void TryShrinkCache(bool force);
    void CommonUpdate() { TryShrinkCache(false); }  // not in between: an asset that is being counted may use some of them

    /// False for an asset that isn't known here. One that is kept without a user has a count of 0.
    bool TryGetAssetRefCount(const Ref<Object>& asset, int& count) const;

    virtual int64_t currentCacheSize() const { return static_cast<int64_t>(assets.size()); }
    int64_t maxCacheSize;  // as `currentCacheSize` counts
    void SetMaxCacheSize(int64_t size) { maxCacheSize = size; }

    static void Describe(TypeBuilder<AssetCacheBase>& t);

protected:
    virtual bool IsKept(bool force) const { return !force && currentCacheSize() < maxCacheSize; }  // without a user
    virtual void OnAssetUnloaded(const Ref<Object>& asset, bool force);

private:
    struct Counted {
        Ref<Object> asset;
        int refCount = 0;
    };

    void AddRef(int ownerId, const Ref<Object>& asset);
    void RemoveRef(int assetId, int count, bool force);
    void UnloadAsset(int assetId, bool force);

    std::unordered_map<int, Counted> assets;
    std::unordered_map<int, std::unordered_map<int, int>> owners;  // how often each uses which asset
    int unusedCount = 0;
};

class MeshCache : public AssetCacheBase
{
public:
    MeshCache() : AssetCacheBase(1000) {}
};

/// Materials are never kept.
class MaterialCache : public AssetCacheBase
{
public:
    MaterialCache() : AssetCacheBase(0) {}
};

/// Has a budget in bytes, for all textures that there are. Until the quality settings give one, none is kept.
class TextureCache : public AssetCacheBase
{
public:
    TextureCache() : AssetCacheBase(1) {}
    int64_t currentCacheSize() const override;
};

/// Templates. The resources manager destroys them, with all that they use.
class PrefabCache : public AssetCacheBase
{
public:
    PrefabCache() : AssetCacheBase(0) {}

protected:
    void OnAssetUnloaded(const Ref<Object>& asset, bool force) override;
};

/// Data assets, timelines, controllers and others that stay in memory, and with each that somebody has loaded, what it refers
/// to. Where one only came with other assets, that goes after them when unused assets are cleared, and returns with a load.
class OtherCache : public AssetCacheBase
{
public:
    OtherCache() : AssetCacheBase(0) {}

protected:
    bool IsKept(bool) const override { return true; }
    void OnAssetUnloaded(const Ref<Object>& asset, bool force) override;
};

/// Sprites of atlases, which come and go as a whole.
class AtlasSpriteCache : public AssetCacheBase
{
public:
    AtlasSpriteCache() : AssetCacheBase(0) {}

protected:
    void OnAssetUnloaded(const Ref<Object>& asset, bool force) override;
};

}

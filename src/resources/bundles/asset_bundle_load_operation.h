#pragma once

#include "resources/bundles/loaded_asset_bundle.h"

namespace Draxen::Load::AssetBundles
{

/// A load that takes several frames. The manager fills it in, then updates it until it is done.
class AssetBundleLoadOperation : public Shared
{
public:
    virtual void CommonUpdate() = 0;
    bool IsDone() const { return isDone; }

    Held<LoadedAssetBundle> bundle;

protected:
    bool isDone = false;
};

/// Waits for the bundle of a level. The code that asked for the level releases it.
class AssetBundleLoadLevelOperation : public AssetBundleLoadOperation
{
public:
    void CommonUpdate() override;

    std::string levelName;
    bool isAdditive = false;
    LoadLevelCallback callback;
};

/// Waits for a bundle and for its turn, then loads from it.
class AssetBundleLoadAssetOperation : public AssetBundleLoadOperation
{
public:
    void CommonUpdate() override;
    void Cancel() { isCanceled = true; }  // the load goes on, and its assets are released

    const int64_t id = ++idCounter;
    std::string assetBundleName;  // as the caller wrote it
    const Type* type = nullptr;
    std::string asker;  // a line of the scripts
    bool forceUnloadAssetBundle = false;

protected:
    virtual Held<AssetRequest> Load(AssetBundle& from) const = 0;
    virtual void Deliver(const std::vector<Ref<Object>>& assets) const = 0;  // none when it failed

private:
    void Finish(const std::vector<Ref<Object>>& assets);

    static inline int64_t idCounter = 0;
    Held<AssetRequest> request;
    bool isCanceled = false;
};

class AssetBundleLoadAssetOperationFull : public AssetBundleLoadAssetOperation
{
public:
    int sessionKey = -1;
    std::string assetName;
    LoadAssetCallback callback;

protected:
    Held<AssetRequest> Load(AssetBundle& from) const override;
    void Deliver(const std::vector<Ref<Object>>& assets) const override;
};

class AssetBundleLoadAllAssetsOperationFull : public AssetBundleLoadAssetOperation
{
public:
    LoadAllAssetsCallback callback;

protected:
    Held<AssetRequest> Load(AssetBundle& from) const override;
    void Deliver(const std::vector<Ref<Object>>& assets) const override;
};

}

#pragma once

#include "character/model/tasks/task_body.h"
#include "core/containers/object_pools.h"

#include <string>

namespace Draxen::Load
{
struct SimpleRequestEnumerator;
}

namespace Draxen::Game
{

/// What `AssetLoadTask` does for every kind of asset.
class AssetLoadTaskBase : public ITaskBody, public IRecycle
{
public:
    std::string bundlePath, assetName;
    bool forceSync = false;  // load it within `TrySkipRoutine`

    void SetAssetInfo(std::string_view newBundlePath, std::string_view newAssetName, bool newForceSync);

    bool TrySkipRoutine() override;
    host::Routine Routine() override;
    void Destroy() override;
    void Recycle() override;

protected:
    explicit AssetLoadTaskBase(const Type& type) : type(type) {}
    void OnRecycleAfterDestroy();

    void Take(const Ref<Object>& loaded);  // none when it is of another kind

    Ref<Object> held;

private:
    void OnAssetLoaded(const Held<Load::SimpleRequestEnumerator>& request, Ref<Object> loaded);

    const Type& type;
    int64_t asyncTaskId = 0;  // of the load on its way, 0 for none
};

/// Loads one asset by its bundle and name, and keeps it until it is destroyed.
template <class T>
class AssetLoadTask : public AssetLoadTaskBase
{
public:
    AssetLoadTask() : AssetLoadTaskBase(TypeOf<T>()) {}
    Ref<T> asset() const { return held.As<T>(); }
};

}

#pragma once

#include "core/names.h"

namespace Draxen::JobStream
{

enum class AsyncState : uint8_t { AS_INIT, AS_LOAD_ASSET, AS_INSTANTIATE, AS_DONE, AS_CANCELED };

/// Something whose template is loaded and then instantiated. It is told of every step, and keeps how far that has come.
class IAsyncHandler
{
public:
    virtual ~IAsyncHandler() = default;

    AsyncState state() const { return asyncState; }
    int asyncInstId() const { return asyncId; }     // 0 without a task
    int64_t asyncLoadId() const { return loadId; }  // likewise
    int assetId() const { return resId; }

    virtual void OnAssetLoadStart() = 0;
    void OnRegiserAsyncLoadId(int64_t id) { loadId = id; }
    virtual void OnAssetLoadDone(GameObject* asset) = 0;
    virtual void OnAssetLoadFailed(GameObject* asset) = 0;
    virtual void OnInstantiateStart(int instId) = 0;
    virtual void OnInstantiateDone(GameObject* instance) = 0;
    virtual void OnInstantiateFailed(GameObject* instance) = 0;
    virtual void OnCanceled() = 0;

protected:
    explicit IAsyncHandler(int assetId) : resId(assetId) {}

    AsyncState asyncState = AsyncState::AS_INIT;
    int asyncId = 0;
    int64_t loadId = 0;

private:
    const int resId;
};

}

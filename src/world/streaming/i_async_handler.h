#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::JobStream
{

enum class AsyncState : uint8_t { AS_INIT, AS_LOAD_ASSET, AS_INSTANTIATE, AS_DONE, AS_CANCELED };

/// Something whose template is loaded and then instantiated, and which is told of every step.
class IAsyncHandler
{
public:
    virtual ~IAsyncHandler() = default;

    virtual AsyncState state() const = 0;
    virtual int asyncInstId() const = 0;      // 0 without a task
    virtual int64_t asyncLoadId() const = 0;  // likewise
    virtual int assetId() const = 0;

    virtual void OnAssetLoadStart() = 0;
    virtual void OnRegiserAsyncLoadId(int64_t id) = 0;
    virtual void OnAssetLoadDone(GameObject* asset) = 0;
    virtual void OnAssetLoadFailed(GameObject* asset) = 0;
    virtual void OnInstantiateStart(int instId) = 0;
    virtual void OnInstantiateDone(GameObject* instance) = 0;
    virtual void OnInstantiateFailed(GameObject* instance) = 0;
    virtual void OnCanceled() = 0;
};

}

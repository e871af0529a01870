#pragma once

#include "core/singleton.h"
#include "resources/caches/instance_pools.h"

#include <string_view>

namespace Draxen::Load
{

/// Keeps copies of templates for their next use: labels, dropped items and others that come and go.
class InstanceCache : public Utility::TSingleton<InstanceCache>, public InstancePools
{
public:
    enum class ReturnOption : int {
        None,      // it stays active
        Deactive,  // it sleeps
        DetachGO   // its user keeps it for good
    };

    // None when there can't be one.
    Held<InstanceItem> Get(std::string_view assetPath);
    Held<InstanceItem> Get(std::string_view assetPath, Transform* parent, bool worldPositionStays);
    void Return(const Held<InstanceItem>& item, ReturnOption option);

    using InstancePools::Clear;
    void Clear(const std::string& assetPath, int count, bool removePrefab);  // keeps `count` idle copies

protected:
    void OnResetInstance() override { Clear(false); }

private:
    Held<InstancePool> PoolOf(std::string_view assetPath);
    static Held<InstanceItem> Add(InstancePool& pool, const Ref<GameObject>& made);
    bool TryRemoveOneItem() override;
    void Destroy(Object* instance) override { DestroyNow(instance); }
    void OnKept(const InstancePool& pool) override;
};

}

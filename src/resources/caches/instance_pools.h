#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <deque>
#include <memory>
#include <string>
#include <unordered_map>

namespace Draxen::Load
{

class InstanceItem;

/// The copies of one template.
struct InstancePool : Shared {
    std::string assetPath;
    Ref<GameObject> prefab;
    bool loading = false;                           // the template is on its way
    uint64_t hit = 0;                               // when a copy was last asked for
    int itemCount = 0;                              // idle copies and those in use
    std::shared_ptr<int> allCount;                  // the same of all pools
    std::deque<Held<InstanceItem>> availableItems;  // idle, the first to come back first
};

/// A copy that a cache has handed out. Its user gives it back; one that is dropped isn't counted any more.
class InstanceItem : public Shared
{
public:
    explicit InstanceItem(InstancePool& pool);
    ~InstanceItem() override { Forget(targetObj.Id() && !targetObj); }
    void SetObject(const Ref<GameObject>& made);

    Ref<Transform> target;
    Ref<GameObject> targetObj;

private:
    friend class InstancePools;

    void Forget(bool isDestroyed);

    Ref<InstancePool> owner;  // none once it isn't counted
    bool isPooled = false;    // idle
};

/// What the caches of copies share: a pool for each template and one budget for all copies.
class InstancePools
{
public:
    void Setup(int newMaxCount, Transform* root);  // idle copies stand below `root`
    int Count() const { return *allCount; }
    int MaxCount() const { return maxCount; }

    void Clear(bool removePrefab);  // of idle copies; with `removePrefab` also of templates without a copy in use
    void DeepClear() { Clear(true); }

protected:
    ~InstancePools() = default;

    template <class P>
    Held<P> AddPool(const std::string& key, std::string assetPath)
    {
        const auto pool = Make<P>();
        pool->assetPath = std::move(assetPath);
        pool->allCount = allCount;
        pools[key] = pool;
        return pool;
    }
    Held<InstanceItem> TakeIdle(InstancePool& pool);  // active again; none when all are in use
    void Park(const Held<InstanceItem>& item, bool deactivate);
    static void Detach(const Held<InstanceItem>& item);
    void DestroyIdle(InstancePool& pool, size_t keep);
    void RemovePool(const std::string& key);
    void ShrinkPool();

    virtual bool TryRemoveOneItem() = 0;  // false when there is no use in trying on
    virtual void Destroy(Object* instance) = 0;
    virtual void OnKept(const InstancePool& pool) {}  // by a deep clear, for the copies in use

    std::unordered_map<std::string, Held<InstancePool>> pools;

private:
    int maxCount = 0;
    const std::shared_ptr<int> allCount = std::make_shared<int>(0);
    uint64_t hitCounter = 0;
    Ref<Transform> spawnRoot;
};

}

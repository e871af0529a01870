#pragma once

#include "core/singleton.h"
#include "resources/caches/instance_pools.h"

#include <string_view>
#include <vector>

namespace Draxen::EffectLevel
{
class EffectLevelSetting;
}

namespace Draxen::Game
{
class EffectData;
}

namespace Draxen::Load
{

class EffectItem : public InstanceItem
{
public:
    using InstanceItem::InstanceItem;
    void SetObject(const Ref<GameObject>& made);

    Ref<EffectLevel::EffectLevelSetting> setting;  // where the effect has one
};

/// Keeps effects for their next use.
class EffectCache : public Utility::TSingleton<EffectCache>, public InstancePools
{
public:
    static constexpr std::string_view EFF_PREFIX = "effect/prefabs/", EFF_POSTFIX = ".prefab";
    static constexpr std::string_view EFF_LOD_TYPE = "prefabs_lod/", EFF_LOD_PREFIX = "effect/prefabs_lod/";  // less detailed

    /// An idle one. With `forceSync` a new one, where the template isn't just on its way.
    Held<EffectItem> TryGet(std::string_view path, bool forceSync);
    /// A new one, later, for that owner's effect generator.
    void GetNew(std::string_view path, const Held<Game::EffectData>& effectData, int ownerId);
    void Return(const Held<EffectItem>& item) { Park(item, true); }
    void ForgetMissing();  // templates that couldn't be loaded are tried again

protected:
    void OnResetInstance() override { Clear(false); }

private:
    struct Request {
        Held<Game::EffectData> effectData;
        int ownerId;
    };
    struct EffectPool : InstancePool {
        std::vector<Request> waiting;  // while the template is on its way
    };

    Held<EffectPool> Find(std::string_view path) const;
    Held<EffectItem> TryGetFromPool(EffectPool& pool, bool syncInstantiate);

    void OnPrefabLoaded(const Held<EffectPool>& pool, Ref<Object> asset);
    void Deliver(EffectPool& pool, const Request& request);
    bool TryInstantiateAsync(EffectPool& pool, const Request& request);  // false without a template
    void OnInstantiated(const std::string& assetPath, const Held<EffectItem>& item, const Request& request,
                        Ref<GameObject> instance);

    bool TryRemoveOneItem() override;
    void Destroy(Object* instance) override { DestroyLater(instance); }
};

}

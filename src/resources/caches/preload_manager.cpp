/*
 * Keeps preloaded templates by path, each with a stock of idle copies, and counts what has been
 * handed out. Take serves both TryGetInstance methods, from the stock or by copying the preloaded
 * template, and GetInstance falls back to the template it is given. Lookups by path go through
 * Find, which also drops idle copies destroyed elsewhere, so the counts are right afterwards. By
 * them Remove refuses while something is in use, whereas Clear doesn't ask.
 */
#include "resources/caches/preload_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

static constexpr int NoSession = LoadSessionKey::InvalidKey;

static Ref<GameObject> Load(std::string_view assetPath)
{
    return AppFacade::resManager->LoadAsset<GameObject>(assetPath, NoSession);
}

static void Unload(Ref<GameObject> prefab)
{
    if (prefab && AppFacade::resManager) AppFacade::resManager->UnloadAsset(prefab, NoSession);
}

Held<PreloadManager::PreloadItem> PreloadManager::Find(std::string_view assetPath) const
{
    const auto found = items.find(assetPath);
    if (found == items.end()) return nullptr;
    const Held<PreloadItem> item = found->second;
    // Idle copies are part of `gameObjectCount`: with 5 copies, 3 of them idle, one idle copy
    // destroyed elsewhere leaves 4 and 2.
    item->gameObjectCount -= static_cast<int>(std::erase(item->availableItems, nullptr));
    return item;
}

void PreloadManager::Setup(GameObject* root)
{
    cacheRoot = root;
}

void PreloadManager::Preload(std::string_view assetPath, bool isStatic, int num)
{
    Held<PreloadItem> item = Find(assetPath);
    if (!item) {
        item = Make<PreloadItem>();
        item->assetPath = assetPath;
        items[item->assetPath] = item;
    }
    // This load belongs to the item itself and isn't in `prefabRefCount`. After a failed one the
    // item stays, and the next Preload tries again.
    if (!item->prefab) item->prefab = Load(item->assetPath);
    SyncPreloadItem(*item, num);
}

void PreloadManager::SyncPreloadItem(PreloadItem& item, int num)
{
    if (!item.prefab) return;
    // The stock is adjusted in both directions: with 3 idle copies, a `num` of 2 destroys one and
    // a `num` of 5 makes two.
    DestroyIdle(item, num);
    while (static_cast<int>(item.availableItems.size()) < num) {
        const Ref<GameObject> instance = ResourcesManager::ResInstantiate(item.prefab);
        ++item.gameObjectCount;
        AddIdle(item, instance);
    }
}

// Leaves `gameObjectCount` to the caller, which counts the new or returned copy itself.
void PreloadManager::AddIdle(PreloadItem& item, const Ref<GameObject>& instance)
{
    instance->transform().SetParent(cacheRoot ? &cacheRoot->transform() : nullptr, false);
    instance->SetActive(false);
    item.availableItems.push_back(instance);
}

void PreloadManager::DestroyIdle(PreloadItem& item, int keep)
{
    while (static_cast<int>(item.availableItems.size()) > std::max(keep, 0)) {
        const Ref<GameObject> instance = item.availableItems.front();
        item.availableItems.pop_front();
        --item.gameObjectCount;
        DestroyNow(instance.Get());
    }
}

void PreloadManager::Remove(std::string_view assetPath)
{
    const Held<PreloadItem> item = Find(assetPath);
    if (!item) return;
    // Done before the check, so what remains in `gameObjectCount` was handed out. The stock is
    // gone even when the removal is then refused.
    DestroyIdle(*item, 0);
    const char* refusal = nullptr;
    if (item->gameObjectCount)
        refusal = "PreloadManager.Remove error, gameObjectCount > 0, gameObjectCount {0} prefabRefCount {1} assetPath {2}";
    else if (item->prefabRefCount)
        refusal = "PreloadManager.Remove error, prefabRefCount > 0, gameObjectCount {0} prefabRefCount {1} assetPath {2}";
    if (refusal) return GameLog::Error(refusal, item->gameObjectCount, item->prefabRefCount, item->assetPath);
    items.erase(item->assetPath);
    Unload(item->prefab);
}

void PreloadManager::Clear()
{
    // The map is emptied first, so a call that comes back while copies are destroyed finds no
    // items. Templates handed out have loads of their own; returned later, they are just unloaded.
    for (const auto& [path, item] : std::exchange(items, {})) {
        DestroyIdle(*item, 0);
        Unload(item->prefab);
    }
}

Ref<GameObject> PreloadManager::TryGetPrefab(std::string_view assetPath)
{
    const Held<PreloadItem> item = Find(assetPath);
    // Goes through GetPrefab so that the template is loaded once more and counted; the caller has
    // to return it.
    return item && item->prefab ? GetPrefab(assetPath) : nullptr;
}

/// Each is a load of its own, which a preloaded template answers from memory.
Ref<GameObject> PreloadManager::GetPrefab(std::string_view assetPath)
{
    const Held<PreloadItem> item = Find(assetPath);
    // Uses the item's own spelling of the path, as the map ignores case.
    const Ref<GameObject> prefab = Load(item ? item->assetPath : assetPath);
    if (item && prefab) ++item->prefabRefCount;
    return prefab;
}

void PreloadManager::LoadPrefabAsync(std::string_view assetPath, LoadAssetCallback callback)
{
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(assetPath, TypeOf<GameObject>(), taskId, std::move(callback), NoSession);
}

void PreloadManager::ReturnPrefab(std::string_view assetPath, const Ref<GameObject>& prefab)
{
    if (assetPath.empty() || !prefab) return;
    const Held<PreloadItem> item = Find(assetPath);
    if (item && item->prefabRefCount > 0) --item->prefabRefCount;  // not so for one that was loaded before it was preloaded
    Unload(prefab);
}

void PreloadManager::ReturnPrefab(const Ref<GameObject>& prefab)
{
    if (!prefab) return;
    const auto item = std::ranges::find_if(items, [&](const auto& entry) { return entry.second->prefab == prefab; });
    if (item == items.end()) return Unload(prefab);
    ReturnPrefab(item->first, prefab);
}

/// An idle copy, or else a new one.
template <class F>
Ref<GameObject> PreloadManager::Take(std::string_view assetPath, bool forceInstantiate, F&& instantiate)
{
    const Held<PreloadItem> item = Find(assetPath);
    if (!item) return nullptr;
    Ref<GameObject> instance;
    if (!item->availableItems.empty()) {
        // Find has just removed dead copies, so the front one is alive. `gameObjectCount` stays as
        // it is, since it covers copies handed out too.
        instance = item->availableItems.front();
        item->availableItems.pop_front();
    } else if (forceInstantiate && item->prefab) {
        instance = instantiate(item->prefab);
        ++item->gameObjectCount;
    }
    if (instance) instance->SetActive(true);
    return instance;
}

Ref<GameObject> PreloadManager::TryGetInstance(std::string_view assetPath, bool forceInstantiate)
{
    return Take(assetPath, forceInstantiate, [](const auto& prefab) { return ResourcesManager::ResInstantiate(prefab); });
}

Ref<GameObject> PreloadManager::TryGetInstance(std::string_view assetPath, Transform* parent, bool worldPositionStays,
                                               bool forceInstantiate)
{
    const Ref<GameObject> instance = Take(assetPath, forceInstantiate, [&](const auto& prefab) {
        return ResourcesManager::ResInstantiate(prefab, parent, worldPositionStays);
    });
    // A new copy already has its parent; one from the stock still has to be moved.
    if (instance && instance->transform().parent() != parent) instance->transform().SetParent(parent, worldPositionStays);
    return instance;
}

Ref<GameObject> PreloadManager::GetInstance(std::string_view assetPath, const Ref<GameObject>& prefab)
{
    const Ref<GameObject> instance = TryGetInstance(assetPath, true);
    // The copy made here isn't counted, as there was no preloaded template to count it for.
    return instance || !prefab ? instance : ResourcesManager::ResInstantiate(prefab);
}

Ref<GameObject> PreloadManager::GetInstance(std::string_view assetPath, const Ref<GameObject>& prefab, Transform* parent,
                                            bool worldPositionStays)
{
    const Ref<GameObject> instance = TryGetInstance(assetPath, parent, worldPositionStays, true);
    return instance || !prefab ? instance : ResourcesManager::ResInstantiate(prefab, parent, worldPositionStays);
}

void PreloadManager::AddInstance(std::string_view assetPath)
{
    if (const Held<PreloadItem> item = Find(assetPath)) ++item->gameObjectCount;
}

/// Copies that were made before their template was preloaded aren't counted.
void PreloadManager::ReturnInstance(std::string_view assetPath)
{
    const Held<PreloadItem> item = Find(assetPath);
    // The count mustn't fall below the idle copies: 5 with 3 idle becomes 4, but 3 with 3 idle
    // stays 3.
    if (item && item->gameObjectCount > static_cast<int>(item->availableItems.size())) --item->gameObjectCount;
}

void PreloadManager::ReturnInstance(std::string_view assetPath, const Ref<GameObject>& instance)
{
    if (assetPath.empty()) return;
    if (!instance) return GameLog::Error("PreloadManager.ReturnInstance error, go is null, assetPath {0}", assetPath);
    const Held<PreloadItem> item = Find(assetPath);
    if (!item) return;
    // Lowered here and raised again below, the count is unchanged for a counted copy and takes in
    // an uncounted one: with 2 idle, 3 goes to 2 and back to 3, while 2 stays and then becomes 3.
    ReturnInstance(assetPath);
    // With 10 idle copies the returned one is destroyed; the line above has already taken it off
    // the count.
    if (item->availableItems.size() >= MaxAvailableItemCount) return DestroyNow(instance.Get());
    ++item->gameObjectCount;
    AddIdle(*item, instance);
}

}

#pragma once

#include "core/singleton.h"
#include "host/object/no_case.h"
#include "resources/names.h"

#include <deque>

namespace Draxen::Manager
{

/// Has templates ready before they are needed, each with a stock of idle copies.
class PreloadManager : public Utility::TSingleton<PreloadManager>
{
public:
    using LoadAssetCallback = Load::AssetBundles::LoadAssetCallback;

    static constexpr int MaxAvailableItemCount = 10;  // idle copies of a template that came back

    void Setup(GameObject* root);                                      // idle copies stand below it
    void Preload(std::string_view assetPath, bool isStatic, int num);  // leaves `num` idle copies
    void Remove(std::string_view assetPath);                           // unless somebody uses it
    void Clear();

    // ---- Templates. What is handed out stays loaded until it is returned, whatever happens to the preloaded one.
    Ref<GameObject> TryGetPrefab(std::string_view assetPath);  // only a preloaded one
    Ref<GameObject> GetPrefab(std::string_view assetPath);
    void LoadPrefabAsync(std::string_view assetPath, LoadAssetCallback callback);
    void ReturnPrefab(std::string_view assetPath, const Ref<GameObject>& prefab);
    void ReturnPrefab(const Ref<GameObject>& prefab);

    // ---- Copies. They come active. Without a preloaded template there is none to try; getting one copies the given template.
    Ref<GameObject> TryGetInstance(std::string_view assetPath, bool forceInstantiate);
    Ref<GameObject> TryGetInstance(std::string_view assetPath, Transform* parent, bool worldPositionStays, bool forceInstantiate);
    Ref<GameObject> GetInstance(std::string_view assetPath, const Ref<GameObject>& prefab);
    Ref<GameObject> GetInstance(std::string_view assetPath, const Ref<GameObject>& prefab, Transform* parent,
                                bool worldPositionStays);
    void AddInstance(std::string_view assetPath);                                      // the caller has made one
    void ReturnInstance(std::string_view assetPath);                                   // the caller has destroyed one
    void ReturnInstance(std::string_view assetPath, const Ref<GameObject>& instance);  // back to the stock

protected:
    void OnResetInstance() override { Clear(); }

private:
    struct PreloadItem : Shared {
        std::string assetPath;
        Ref<GameObject> prefab;                      // none when it couldn't be loaded
        int prefabRefCount = 0;                      // handed out
        int gameObjectCount = 0;                     // copies, idle and handed out
        std::deque<Ref<GameObject>> availableItems;  // idle, the first to come back first
    };

    Held<PreloadItem> Find(std::string_view assetPath) const;  // its counts are those of living copies
    void SyncPreloadItem(PreloadItem& item, int num);
    void AddIdle(PreloadItem& item, const Ref<GameObject>& instance);
    static void DestroyIdle(PreloadItem& item, int keep);
    template <class F>
    Ref<GameObject> Take(std::string_view assetPath, bool forceInstantiate, F&& instantiate);

    Ref<GameObject> cacheRoot;
    NoCaseMap<Held<PreloadItem>> items;  // by path
};

}

#pragma once

#include "core/containers/lru_cache.h"
#include "core/containers/reference_count.h"
#include "host/scene/game_object.h"

#include <memory>

namespace Draxen::Stream
{
class SceneAssetMap;
}

namespace Draxen::JobStream
{

class AssetLod;
class AssetObject;

/// The streamed scene's templates, its tree of parents, and what each new instance gets from its record.
/// A template is either used by instances, or cached, or unloaded.
class StreamUtils
{
public:
    using Template = std::shared_ptr<DZ::Utils::ReferenceCount<Ref<GameObject>>>;

    static inline int lruCapacity = 50;                                 // from the next scene on
    static inline Game::LRUCache<int, Template> lruCache{lruCapacity};  // by asset id, those without an instance

    static void SetupSceneRoot(Transform* sceneRoot) { root = sceneRoot; }
    static void SetupSceneAssetMap(Stream::SceneAssetMap& map);
    static void ClearUp();  // gives back the map, the cached templates and the lightmaps

    // ---- Templates
    static std::string_view GetAssetPath(int assetId);
    static std::string_view GetAssetName(int assetId);  // empty for the bundle's own asset
    static Ref<GameObject> CheckRefObj(int assetId);    // takes it out of the cache
    static void IncAssetRef(int assetId, GameObject* source);
    static void DecAssetRef(int assetId);
    static void ReleaseTemplate(AssetLod& lod);  // if it holds one
    static void DestroyAsset(AssetLod& lod);     // its instance too

    // ---- Instances
    static Transform& FindOrCreateTransform(int parentId);
    static Transform& FindOrCreateTransform(std::string_view path);
    static void PrepareInstance(GameObject& instance, const AssetObject& object);
    static void ApplyPropValue(GameObject& instance, int propId, const std::string& value);  // logs and skips a bad value

    // The id travels as the bits of a vector that streamed renderers don't use otherwise.
    static void SetStreamRenderId(Renderer& renderer, uint32_t id);
    static uint32_t GetStreamRenderId(const Renderer& renderer);
    static bool IsStreamRender(const Renderer& renderer);

private:
    static Template* SlotOf(int assetId);  // null for an id that the scene doesn't have
    static void OnLRURemoveAction(int assetId, const Template& cached);

    static inline Ref<Stream::SceneAssetMap> sceneAssetMap;
    static inline std::vector<Template> objRefs;  // by asset id, those with instances
    static inline Ref<Transform> root;
};

}

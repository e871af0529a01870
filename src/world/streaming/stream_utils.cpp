/*
 * Counts the instances of streamed templates and decides when a template is cached or unloaded; it
 * also finds or creates the parents of instances and applies recorded scale, properties and light
 * settings to them. IncAssetRef and DecAssetRef move a template between objRefs, where it is while
 * in use, and lruCache, where it waits without instances; a large one skips the cache. Eviction
 * ends in OnLRURemoveAction, which unloads. This static state belongs to one scene:
 * SetupSceneAssetMap has to come first, as objRefs gets its size from the map, and ClearUp ends
 * it.
 */
#include "world/streaming/stream_utils.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/physics/collider.h"
#include "host/render/light.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/props/static_vehicle.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/material_group.h"

#include <algorithm>
#include <bit>

namespace Draxen::JobStream
{

using Manager::LoadSessionKey;
using Stream::StreamConst;

static constexpr size_t MaxCachedMeshes = 4;  // larger templates go with their last instance

static bool IsLarge(const GameObject& source)
{
    std::vector<Ref<MeshFilter>> meshes;
    source.Collect(meshes, true);
    return meshes.size() > MaxCachedMeshes;
}

static void MarkLightAsMixed(const GameObject& instance)
{
    std::vector<Ref<Light>> lights;
    instance.Collect(lights, true);
    for (const Ref<Light>& light : lights) {
        light->isBaked = true;
        light->bakeType = LightBake::Mixed;
        light->mixedLighting = MixedLighting::ShadowMask;
        light->shadowMaskChannel = light->probeShadowIndex = 0;
    }
}

void StreamUtils::SetupSceneAssetMap(Stream::SceneAssetMap& map)
{
    sceneAssetMap = &map;
    LightmapUtils::Setup(&map);
    objRefs.assign(map.pathMap.size(), nullptr);
    lruCache = Game::LRUCache<int, Template>(lruCapacity);
    lruCache.removeAction = &OnLRURemoveAction;
}

void StreamUtils::ClearUp()
{
    LightmapUtils::StopLightmapWarmUp();
    LightmapUtils::CleanUp(false);
    Stream::MaterialUtils::CleanUp();
    // The remove action stays set until the cache has been cleared, so that cached templates can
    // still be unloaded through it. It looks into objRefs, which is therefore cleared afterwards.
    lruCache.Clear();
    lruCache.removeAction = nullptr;
    objRefs.clear();
    root = nullptr;

    LightmapUtils::sceneAssetMap = nullptr;
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(sceneAssetMap, LoadSessionKey::InvalidKey);
    // From here on DecAssetRef returns at once, so a template that is released late is ignored.
    sceneAssetMap = nullptr;
}

std::string_view StreamUtils::GetAssetPath(int assetId)
{
    return sceneAssetMap->pathMap.at(static_cast<size_t>(assetId));
}

std::string_view StreamUtils::GetAssetName(int assetId)
{
    const size_t index = static_cast<size_t>(assetId);
    return index < sceneAssetMap->fileMap.size() ? sceneAssetMap->fileMap[index] : std::string_view();
}

StreamUtils::Template* StreamUtils::SlotOf(int assetId)
{
    return assetId >= 0 && assetId < std::ssize(objRefs) ? &objRefs[static_cast<size_t>(assetId)] : nullptr;
}

Ref<GameObject> StreamUtils::CheckRefObj(int assetId)
{
    Template* slot = SlotOf(assetId);
    // A cached template moves into its slot here, so that it is in one of the two places and can't
    // be evicted while it gets its next instance.
    if (!slot || (!*slot && !lruCache.TryGetAndRemove(assetId, *slot))) return nullptr;
    return (*slot)->refObj();
}

void StreamUtils::IncAssetRef(int assetId, GameObject* source)
{
    // Brings a cached template back first; otherwise the slot would look empty and a second record
    // would be made beside the cached one.
    CheckRefObj(assetId);
    Template& slot = objRefs.at(static_cast<size_t>(assetId));
    if (slot) {
        slot->refObj() = source;  // instances of one that was destroyed meanwhile still count
        slot->IncRef();
    } else {
        slot = std::make_shared<Template::element_type>(source);
    }
}

void StreamUtils::DecAssetRef(int assetId)
{
    if (!sceneAssetMap) return;
    Template* slot = SlotOf(assetId);
    if (!slot)
        return GameLog::Error("assetid out of range {0}  {1} {2}", assetId, static_cast<int>(objRefs.size()),
                              sceneAssetMap->name);
    if (!*slot) return;
    (*slot)->DecRef();
    if ((*slot)->HasRef()) return;

    // The slot is emptied first, so that the template isn't in both places and the next
    // CheckRefObj looks for it in the cache. A template with five meshes is unloaded right here,
    // one with four is cached.
    const Template unused = std::exchange(*slot, nullptr);
    if (unused->refObj() && IsLarge(*unused->refObj()))
        OnLRURemoveAction(assetId, unused);
    else
        lruCache.Set(assetId, unused);
}

void StreamUtils::OnLRURemoveAction(int assetId, const Template& cached)
{
    if (!cached->refObj()) return;
    if (const Template* slot = SlotOf(assetId); slot && *slot && (*slot)->HasRef())
        return GameLog::Error("OnLRURemoveAction error, ref count > 0 {0}", cached->refObj()->name);
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(cached->refObj(), LoadSessionKey::StreamLoad);
}

void StreamUtils::ReleaseTemplate(AssetLod& lod)
{
    // The flag is cleared along with the test, so a second call does nothing and one AssetLod
    // gives back one reference.
    if (std::exchange(lod.holdsTemplate, false)) DecAssetRef(lod.assetId());
}

void StreamUtils::DestroyAsset(AssetLod& lod)
{
    // The instance goes before its template, because the release may unload what the instance was
    // made from.
    lod.OnDestroy();
    ReleaseTemplate(lod);
}

Transform& StreamUtils::FindOrCreateTransform(int parentId)
{
    return FindOrCreateTransform(sceneAssetMap->treeMap.at(static_cast<size_t>(parentId)));
}

Transform& StreamUtils::FindOrCreateTransform(std::string_view path)
{
    if (path.empty()) return *root;
    if (const Ref<Transform> found = root->Find(path)) return *found;
    const size_t slash = path.rfind('/');
    // For "a/b/c" where "a" alone exists, this creates "b" under "a" and then "c" under "b".
    // Without a slash, npos + 1 wraps to 0, so the name below is the whole path.
    Transform& parent = slash == path.npos ? *root : FindOrCreateTransform(path.substr(0, slash));
    Transform& node = GameObject::Create(path.substr(slash + 1))->transform();
    node.SetParent(&parent);
    return node;
}

void StreamUtils::PrepareInstance(GameObject& instance, const AssetObject& object)
{
    const Stream::AssetInfo& meta = object.meta;
    instance.transform().SetLocalScale(meta.scale);
    if (meta.scale != Vector3::One) {  // its parts woke before, and stand elsewhere now
        if (const auto collider = instance.GetComponent<Collider>()) collider->SyncPlacement();
        std::vector<Ref<StaticVehicle>> seats;
        instance.Collect(seats);
        for (const Ref<StaticVehicle>& seat : seats) {
            // A seat that is switched off stays so. The others are switched off and on again to
            // take up their scaled place.
            if (!seat->enabled()) continue;
            seat->SetEnabled(false);
            seat->SetEnabled(true);
        }
    }

    for (size_t i = 0; i < meta.propIds.size(); ++i) ApplyPropValue(instance, meta.propIds[i], meta.propVals[i]);
    if (std::ranges::count(sceneAssetMap->lights, object.curLod().assetId()) > 0) MarkLightAsMixed(instance);
    if (meta.hide) instance.SetActive(false);
}

void StreamUtils::ApplyPropValue(GameObject& instance, int propId, const std::string& value)
{
    const auto numberIn = [&](int first, int last) -> std::optional<int> {
        if (const auto number = ParseInt(value); number && *number >= first && *number <= last) return number;
        GameLog::Error("skipped property {0} of {1}: bad value \"{2}\"", propId, instance.name, value);
        return std::nullopt;
    };
    const Ref<Renderer> renderer = instance.GetComponent<Renderer>();

    switch (propId) {
        case StreamConst::PKID_LAYER:
            if (const auto layer = numberIn(0, 31)) instance.layer = *layer;
            break;
        case StreamConst::PKID_NAME: instance.name = value; break;
        case StreamConst::PKID_CAST_SHADOW:
            if (const auto mode = numberIn(0, static_cast<int>(ShadowCasting::ShadowsOnly)); mode && renderer)
                renderer->shadowCastingMode = static_cast<ShadowCasting>(*mode);
            break;
        case StreamConst::PKID_RECEIVE_SHADOW:
            if (const auto flag = numberIn(INT32_MIN, INT32_MAX); flag && renderer) renderer->receiveShadows = *flag > 0;
            break;
        case StreamConst::PKID_TAG: instance.tag = value; break;
    }
}

void StreamUtils::SetStreamRenderId(Renderer& renderer, uint32_t id)
{
    // The bits are copied, not converted: id 1065353216 is stored as 1.0f. So x must not be
    // computed with, and it can be read as an id only where z is 1, which IsStreamRender checks.
    renderer.realtimeLightmapScaleOffset.x = std::bit_cast<float>(id);
    renderer.realtimeLightmapScaleOffset.z = 1;
}

uint32_t StreamUtils::GetStreamRenderId(const Renderer& renderer)
{
    return std::bit_cast<uint32_t>(renderer.realtimeLightmapScaleOffset.x);
}

bool StreamUtils::IsStreamRender(const Renderer& renderer)
{
    return renderer.realtimeLightmapScaleOffset.z == 1;
}

}

/*
 * Keeps loaded assets by path, each with the set of model instances that hold it. A request looks
 * for its own hold first; on a miss it loads with the instance id as the session key and records
 * the hold, at once or when an asynchronous load arrives. A release takes the instance out of the
 * set, drops the entry with its last holder and unloads under the same key.
 */
#include "character/appearance/character_util.h"

#include "app/app_facade.h"
#include "character/appearance/npc_render_data.h"
#include "core/game_log.h"
#include "host/render/textures/cubemap.h"
#include "host/render/textures/texture.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

struct AssetData {
    Ref<Object> asset;
    std::unordered_set<int> referenceSet;  // the model instances that hold it; never empty

    // An instance outside the set gets null even though the asset is there, so that it makes its
    // own load and is counted as a holder.
    Ref<Object> GetAssetById(int instanceId) const { return referenceSet.contains(instanceId) ? asset : nullptr; }
};

NameMap<AssetData> assetDataDic;                                          // by path
// Ids stay here after their loads have ended, until RemoveAllCharacterAssetByID takes out the
// whole list.
std::unordered_map<int, std::vector<int64_t>> asyncAssetInstanceTaskDic;  // by instance

Ref<Object> FindHeld(int instanceId, std::string_view path, const Type& type)
{
    const auto entry = assetDataDic.find(path);
    const Ref<Object> asset = entry == assetDataDic.end() ? nullptr : entry->second.GetAssetById(instanceId);
    // An asset of another type counts as a miss: a path held as a Texture2D isn't handed out as a
    // Cubemap.
    return asset && asset.TypeOf()->Is(type) ? asset : nullptr;
}

/// Two requests for one path may both be under way. A session counts the asset once, but without one each load counts.
void RecordArrival(int instanceId, std::string_view path, const Ref<Object>& texture)
{
    // Say an instance without a session asks twice before the first load ends. The first arrival
    // is recorded; the second finds the path held and is unloaded at once, because RemoveAssetByID
    // will later unload only once.
    if (instanceId == Manager::LoadSessionKey::InvalidKey && FindHeld(instanceId, path, TypeOf<Object>()))
        CharacterUtil::ForceUnloadAsset(texture, instanceId);
    else
        CharacterUtil::AddAssetToDic(instanceId, path, texture);
}

}

Ref<Object> CharacterUtil::LoadAsset(int instanceId, std::string_view path, const Type& type, bool isTexture)
{
    if (path.empty()) return nullptr;
    if (const Ref<Object> held = FindHeld(instanceId, path, type)) return held;
    const auto resources = AppFacade::resManager;
    if (!resources) return nullptr;

    const Ref<Object> asset = isTexture ? Ref<Object>(resources->LoadStreamingTexture(path, instanceId))
                                        : resources->LoadAsset(path, type, {}, instanceId);
    if (!asset && isTexture) GameLog::DevError("Load stream texture 读取失败: {0}", path);
    AddAssetToDic(instanceId, path, asset);
    return asset;
}

Ref<Texture2D> CharacterUtil::GetTextureByID(int instanceId, std::string_view path)
{
    return LoadAsset<Texture2D>(instanceId, path, true);
}

Ref<Cubemap> CharacterUtil::GetCubemapByID(int instanceId, std::string_view path)
{
    return LoadAsset<Cubemap>(instanceId, path, false);
}

Ref<NPC::NPCRenderData> CharacterUtil::GetNPCRenderDataByPath(int instanceId, std::string_view path)
{
    return LoadAsset<NPC::NPCRenderData>(instanceId, path, false);
}

void CharacterUtil::GetTextureByIDAsync(int instanceId, std::string_view path, Load::AssetBundles::LoadAssetCallback callback)
{
    if (path.empty()) return;
    if (const Ref<Object> held = FindHeld(instanceId, path, TypeOf<Texture2D>())) return callback(held);

    // The path is copied, as the caller's text may be gone when the load ends. The hold is
    // recorded before the callback runs, so the callback can already find the asset in the cache.
    const auto onLoaded = [instanceId, path = std::string(path), callback](Ref<Object> texture) {
        RecordArrival(instanceId, path, texture);
        callback(texture);
    };
    int64_t taskId = 0;
    AppFacade::resManager->LoadStreamingTextureAsync(path, instanceId, taskId, onLoaded);
    // The id stays 0 unless the loader sets it, and then there is nothing to cancel later.
    if (taskId != 0) asyncAssetInstanceTaskDic[instanceId].push_back(taskId);
}

void CharacterUtil::AddAssetToDic(int instanceId, std::string_view path, const Ref<Object>& obj)
{
    if (!obj) return;
    AssetData& entry = assetDataDic[std::string(path)];
    if (!entry.asset) entry = {obj, {}};  // new, or left over from before a restart
    entry.referenceSet.insert(instanceId);
}

void CharacterUtil::RemoveAssetByID(int instanceId, std::string_view path)
{
    const auto entry = assetDataDic.find(path);
    if (entry == assetDataDic.end() || entry->second.referenceSet.erase(instanceId) == 0) return;
    // Copied out first, since erasing the entry drops its reference. If 7 and 9 hold a path,
    // removing 7 unloads under key 7 and leaves the entry to 9.
    const Ref<Object> asset = entry->second.asset;
    if (entry->second.referenceSet.empty()) assetDataDic.erase(entry);
    ForceUnloadAsset(asset, instanceId);
}

void CharacterUtil::RemoveAllCharacterAssetByID(int instanceId)
{
    // HeldPaths returns copies, so entries can vanish from the map during this loop.
    for (const std::string& path : HeldPaths(instanceId)) RemoveAssetByID(instanceId, path);

    // Taken out before the manager is checked, so the list is dropped even when nothing can be
    // cancelled.
    const auto tasks = asyncAssetInstanceTaskDic.extract(instanceId);
    if (!tasks || !AppFacade::resManager) return;
    for (const int64_t taskId : tasks.mapped()) AppFacade::resManager->CancelAssetAsyncTask(taskId);
}

void CharacterUtil::ForceUnloadAsset(Ref<Object> asset, int seasonkey)
{
    if (asset && AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, true, seasonkey);
}

std::vector<std::string> CharacterUtil::HeldPaths(int instanceId)
{
    std::vector<std::string> paths;
    for (const auto& [path, entry] : assetDataDic) {
        if (entry.referenceSet.contains(instanceId)) paths.push_back(path);
    }
    std::ranges::sort(paths);
    return paths;
}

}

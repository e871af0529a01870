/*
 * Holds effects for the current scene only: a request for another scene is refused, and a change
 * of scene destroys what is there. PlayEffect takes a counted reference to the template through
 * GetPrefab, instantiates it in Show and files the result under a new id, by which later calls
 * find it. An effect whose template didn't load is filed all the same, without an object, until
 * ShowMissing supplies one. However an effect is stopped, it leaves the map first, and Destroy
 * then gives its reference back.
 */
#include "effects/manager/scene_effect_manager.h"

#include "app/app_facade.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/playback/effect_fade.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

static constexpr int NoSession = LoadSessionKey::InvalidKey;

void SceneEffectItemData::SetData(std::string_view newKey, int sceneID, std::string_view newPath)
{
    key = newKey, targetSceneID = sceneID, path = newPath;
}

void SceneEffectItemData::SetTransform(Vector3 newPosition, Vector3 newRotation)
{
    position = newPosition, rotation = newRotation;
}

void SceneEffectManager::OnSceneWillChange(int targetSceneID)
{
    if (targetSceneID == CurrentSceneID) return;
    StopAllEffects();
    CurrentSceneID = targetSceneID;
}

int SceneEffectManager::PlayEffect(const SceneEffectItemData* data)
{
    if (!data || data->targetSceneID != CurrentSceneID || data->path.empty() || data->key.empty()) return -1;
    // A key that already plays yields its existing id, even when the path or transform differs;
    // nothing is moved or loaded then.
    for (const auto& [id, item] : effectItems) {
        if (item.key == data->key) return id;
    }

    SceneEffectItem item{data->key, data->path, data->position, Quaternion::Euler(data->rotation), {}, {}, {}};
    Show(item, GetPrefab(data->path));
    const int id = effectIDGenerator++;
    effectItems.emplace(id, std::move(item));
    return id;
}

void SceneEffectManager::Show(SceneEffectItem& item, const Ref<GameObject>& prefab)
{
    if (!prefab) return;
    item.effectObj = ResourcesManager::ResInstantiate(prefab, item.position, item.rotation, &transform());
    item.effectLevelSetting = item.effectObj->GetComponent<EffectLevel::EffectLevelSetting>();
    item.effectFade = item.effectObj->GetComponent<Utility::EffectFade>();
}

void SceneEffectManager::ShowMissing()
{
    for (auto& [path, item] : prefabItems) {
        if (!item.prefab && ResourcesManager::IsBundleExists(path))
            item.prefab = AppFacade::resManager->LoadAsset<GameObject>(path, NoSession);
    }
    for (auto& [id, item] : effectItems) {
        // The index adds no entry here: a filed effect holds a reference from GetPrefab, so its
        // path is present.
        if (!item.effectObj.Id()) Show(item, prefabItems[item.path].prefab);
    }
}

// The key is free at once, so a new effect can start under it while the old one still fades. The
// template's reference goes back only in Destroy, after the fade.
int SceneEffectManager::StopEffect(int id)
{
    const auto stopped = effectItems.extract(id);
    if (!stopped) return -1;
    const SceneEffectItem& item = stopped.mapped();
    if (item.effectFade && item.effectFade->CanFadeOut())
        item.effectFade->Play(Call(this, &SceneEffectManager::Destroy, item));
    else
        Destroy(item);
    return id;
}

void SceneEffectManager::Destroy(const SceneEffectItem& item)
{
    DestroyNow(item.effectObj.Get());
    ReturnPrefab(item.path);
}

void SceneEffectManager::StopAllEffects()
{
    for (const auto& [id, item] : std::exchange(effectItems, {})) Destroy(item);
}

Ref<GameObject> SceneEffectManager::GetPrefab(const std::string& path)
{
    const auto [item, isNew] = prefabItems.try_emplace(path);
    ++item->second.refCount;
    // Only the first user loads. A failed load leaves an entry with a null prefab, and later users
    // don't try again; ShowMissing does.
    if (isNew) item->second.prefab = AppFacade::resManager->LoadAsset<GameObject>(path, NoSession);
    return item->second.prefab;
}

void SceneEffectManager::ReturnPrefab(const std::string& path)
{
    const auto item = prefabItems.find(path);
    // With two effects on one path the count goes from 2 to 1 and returns here; the second call
    // reaches 0 and unloads.
    if (item == prefabItems.end() || --item->second.refCount > 0) return;
    // Copied out because erase destroys the entry's own reference, and UnloadAsset still needs the
    // prefab.
    Ref<GameObject> prefab = item->second.prefab;
    prefabItems.erase(item);
    AppFacade::resManager->UnloadAsset(prefab, NoSession);
}

Ref<Transform> SceneEffectManager::GetEffectTran(int id) const
{
    const auto item = effectItems.find(id);
    return item != effectItems.end() && item->second.effectObj ? &item->second.effectObj->transform() : nullptr;
}

void SceneEffectManager::SetEffectLevel(int id, int targetLevelFromLua)
{
    const auto item = effectItems.find(id);
    // The level isn't stored, so an effect that has no object yet won't get it from a later Show.
    if (item != effectItems.end() && item->second.effectLevelSetting) item->second.effectLevelSetting->Show(targetLevelFromLua);
}

void SceneEffectManager::SetEffectLevel(int targetLevelFromLua)
{
    for (const auto& [id, item] : effectItems) SetEffectLevel(id, targetLevelFromLua);
}

/// The effects stand below this object and end with it, those that fade away too.
void SceneEffectManager::OnResetInstance()
{
    if (!AppFacade::resManager) return;
    // One unload for each path, whatever its count, since GetPrefab loads a path once for all its
    // users.
    for (auto& [path, item] : prefabItems) AppFacade::resManager->UnloadAsset(item.prefab, NoSession);
}

void SceneEffectItemData::Describe(TypeBuilder<SceneEffectItemData>& t)
{
    t.Name("Draxen.Manager.SceneEffectItemData").Base<Shared>();
    t.Constructor<>();
    t.Field("key", &SceneEffectItemData::key);
    t.Field("targetSceneID", &SceneEffectItemData::targetSceneID);
    t.Field("path", &SceneEffectItemData::path);
    t.Field("position", &SceneEffectItemData::position);
    t.Field("rotation", &SceneEffectItemData::rotation);
    t.Method("SetData", &SceneEffectItemData::SetData);
    t.Method("SetTransform", &SceneEffectItemData::SetTransform);
}

void SceneEffectManager::Describe(TypeBuilder<SceneEffectManager>& t)
{
    t.Name("Draxen.Manager.SceneEffectManager").Base<Component>();
}

static const Registered<SceneEffectItemData, SceneEffectManager> registered;

}

/*
 * Works out where a template lies and borrows an instance of it from the entity cache. An instance
 * that is ready is taken at once; otherwise the cache delivers it through `OnSpawnFinished`, for
 * which `Routine` waits frame by frame. `Wear` needs the loaded `modelObj`, and `Destroy` undoes
 * whichever stage was reached.
 */
#include "character/model/tasks/prefab_load_task.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "app/const/files.h"
#include "character/model/model_piece.h"
#include "core/engine/pooled_copy.h"
#include "core/text.h"
#include "entities/managers/entity_cache_manager.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Game
{

static std::string Checked(std::string text, size_t limit)
{
    // A text of exactly `limit` passes; the size is counted in bytes.
    if (text.size() > limit) throw std::out_of_range(Format("\"{0}\" is longer than {1} characters", text, limit));
    return text;
}

std::string PrefabLoadTask::CheckedName(std::string name)
{
    return Checked(std::move(name), GameConst::MAX_FILE_NAME_LENGTH);
}

std::string PrefabLoadTask::CheckedPath(std::string path)
{
    return Checked(std::move(path), GameConst::MAX_FILE_PATH_LENGTH);
}

std::string PrefabLoadTask::GetAssetName(int modelId, int modelSubId, int folderId)
{
    return GetAssetName(modelId, modelSubId, folderId == CharacterFolder);
}

std::string PrefabLoadTask::GetAssetName(int modelId, int modelSubId, bool loadInCharacter)
{
    // Model 1001 with sub-id 2 gives "1001_2" in either case. With sub-id 0 it gives
    // "1001_skeleton" for a character and "1001" otherwise.
    if (modelSubId != 0) return Format("{0}_{1}", modelId, modelSubId);
    return Format(loadInCharacter ? "{0}_skeleton" : "{0}", modelId);
}

std::string PrefabLoadTask::GetBundlePath(int modelId, std::string_view assetName, int folderId)
{
    // Keeps the index within the three folders: 7 is treated as `HomeFolder` and -1 as
    // `ItemFolder`. Only the home folder has no level for the model id.
    folderId = std::clamp(folderId, ItemFolder, HomeFolder);
    const std::string_view folder = GameConst::RES_PREFAB_LOAD_FOLDERS[folderId];
    if (folderId == HomeFolder) return CheckedPath(Format("{0}/prefabs/{1}.prefab", folder, assetName));
    return CheckedPath(Format("{0}/{1}/prefabs/{2}.prefab", folder, modelId, assetName));
}

std::string PrefabLoadTask::GetBundlePath(int modelId, std::string_view assetName, bool loadInCharacter)
{
    return GetBundlePath(modelId, assetName, loadInCharacter ? CharacterFolder : ItemFolder);
}

bool PrefabLoadTask::TrySkipRoutine()
{
    Manager::EntityCacheManager& cache = *AppFacade::entityCacheManager;
    if (const Ref<GameObject> ready = cache.TrySpawnInstance(bundlePath, assetName)) {
        OnSpawnFinished(ready);
        return true;
    }
    if (forceSync) cache.SpawnInstance(bundlePath, assetName, spawnCallback(), true);
    return forceSync;
}

Routine PrefabLoadTask::Routine()
{
    // Set before the call, because the callback may come within it. Set afterwards, it would undo
    // the callback's reset and the loop would wait for ever.
    isSpawning = true;
    AppFacade::entityCacheManager->SpawnInstance(bundlePath, assetName, spawnCallback(), forceSync);
    while (isSpawning) co_await NextFrame{};
}

void PrefabLoadTask::OnSpawnFinished(Ref<GameObject> instance)
{
    isSpawning = false;
    modelObj = instance;
    // An instance that arrives after the task was destroyed goes straight back.
    if (expired) Destroy();
}

ModelPiece& PrefabLoadTask::Wear(ModelView& modelView)
{
    piece = Make<ModelPiece>(modelView, *modelObj);
    return *piece;
}

void PrefabLoadTask::Destroy()
{
    expired = true;
    // The piece is released while its instance is still ours, before the cache gets that back.
    if (const Held<ModelPiece> worn = std::exchange(piece, nullptr)) worn->Release();

    const bool wasSpawning = std::exchange(isSpawning, false);
    const Ref<GameObject> instance = std::exchange(modelObj, nullptr);
    const Ref<Manager::EntityCacheManager> cache = AppFacade::entityCacheManager;
    if (!cache) return;
    // The pending request is named by its path and the same callback that was passed to
    // `SpawnInstance`.
    if (wasSpawning) return cache->CancelSpawn(bundlePath, spawnCallback());
    // An instance that was destroyed with its wearer is returned too, or its pool would count it for ever.
    const bool isReturned = instance.Id() == 0 || cache->Despawn(bundlePath, instance);
    if (isReturned || !instance) return;
    PooledCopy::Shelve(*instance, nullptr, true);  // what hangs on it stays
    DestroyLater(instance.Get());                  // its pool was cleared while it was worn
}

}

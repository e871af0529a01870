/*
 * Builds entities from templates, with one cached template per kind. An asynchronous request waits
 * in toInstantiateTasks, and the first for a kind also starts the load of its template. Once that
 * is there, UpdateToInstantiateTasks moves the request to the shell's taskList and starts the
 * instance; OnInstantiate finds it again by the instantiation's id and hands the entity to the
 * scripts. LoadEntityModelSync does the whole way within one call.
 */
#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/text.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

using Entites::Entity;

static std::string TemplatePath(std::string_view prefabName)
{
    return Format("adapter/actors/{0}.prefab", prefabName);
}

static void StopInstantiation(int insTaskId)
{
    // An id of 0 belongs to a request that has no instantiation to stop.
    if (insTaskId > 0) AppFacade::resManager->StopResInstantiateAsync(nullptr, insTaskId, 0);
}

// ---- Requests

void EntityManager::LoadEntityModelAsync(int taskId, const std::string& prefabName)
{
    const Held<ShellInfo> shell = GetOrCreateShellInfo(prefabName);
    // Queued even when the template is ready, since instances are started only from CommonUpdate,
    // within the limit for a frame.
    toInstantiateTasks.Add(++lastTaskSerial, {taskId, shell});
    // One load serves every waiting request of the kind.
    if (shell->asset || shell->assetAsyncTaskId != 0) return;
    AppFacade::resManager->LoadAssetAsync(TemplatePath(prefabName), TypeOf<GameObject>(), shell->assetAsyncTaskId,
                                          Call(this, &EntityManager::OnTemplateLoaded, shell), LoadSessionKey::InvalidKey);
}

Held<Entity> EntityManager::LoadEntityModelSync(const std::string& prefabName)
{
    const Held<ShellInfo> shell = GetOrCreateShellInfo(prefabName);
    // A load that is already running is not cancelled; OnTemplateLoaded gives its result back when
    // it finds the template in place.
    if (!shell->asset) {
        const auto asset = AppFacade::resManager->LoadAsset<GameObject>(TemplatePath(prefabName), LoadSessionKey::InvalidKey);
        if (!asset) {
            GameLog::Error("EntityManager LoadEntityModelSync find no template, prefabname:{0}", prefabName);
            return nullptr;
        }
        AttachAssetToShell(*shell, asset);
    }
    const Ref<GameObject> instance = AppFacade::resManager->ResInstantiate(shell->asset, nullptr, true);
    Scenes::KeepAcrossLoads(instance.Get());
    return CreateEntityOrDestroy(prefabName, instance);
}

void EntityManager::StopAsyncLoadById(const std::string& prefabName, int id)
{
    const auto shell = shellCache.find(prefabName);
    if (shell == shellCache.end()) return;

    // Drops only the first waiting match, as ids may repeat. The list of started requests is
    // searched as well, so with id 5 in both places one request is taken from each. The template's
    // load goes on for the others.
    for (const auto& [serial, task] : toInstantiateTasks) {
        if (task.taskId != id) continue;
        toInstantiateTasks.Remove(serial);
        break;
    }
    std::vector<RequestedTask>& requested = shell->second->taskList;
    if (const auto task = std::ranges::find(requested, id, &RequestedTask::taskId); task != requested.end()) {
        StopInstantiation(task->insTaskId);
        requested.erase(task);
    }
}

void EntityManager::ClearShellAssetCache()
{
    toInstantiateTasks.Clear();
    for (const auto& [name, shell] : shellCache) {
        // The list is emptied before the stops, so an instance that still arrives meanwhile finds
        // no task and is destroyed instead of reaching the scripts.
        for (const RequestedTask& task : std::exchange(shell->taskList, {})) StopInstantiation(task.insTaskId);
        if (shell->assetAsyncTaskId > 0) AppFacade::resManager->CancelAssetAsyncTask(std::exchange(shell->assetAsyncTaskId, 0));
        if (shell->asset) AppFacade::resManager->UnloadAsset(shell->asset, LoadSessionKey::InvalidKey);
    }
    instance2Shell.clear();
}

Ref<Object> EntityManager::LoadAsset(std::string_view bundleName, const Type& type)
{
    return AppFacade::resManager->LoadAsset(bundleName, type, {}, LoadSessionKey::InvalidKey);
}

// ---- Templates

Held<EntityManager::ShellInfo> EntityManager::GetOrCreateShellInfo(const std::string& prefabName)
{
    // A reference to the slot in the cache, so the assignment below also stores the new shell.
    Held<ShellInfo>& shell = shellCache[prefabName];
    if (!shell) {
        shell = Make<ShellInfo>();
        shell->prefabName = prefabName;
    }
    return shell;
}

void EntityManager::OnTemplateLoaded(const Held<ShellInfo>& shell, Ref<Object> asset)
{
    // Cleared on failure too, or LoadEntityModelAsync would take the load for a running one and
    // not try again.
    shell->assetAsyncTaskId = 0;
    if (!asset) return;  // the tasks wait, and the next request of the kind tries again
    if (shell->asset)
        AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);  // a synchronous request was faster
    else
        AttachAssetToShell(*shell, asset.As<GameObject>());
}

void EntityManager::AttachAssetToShell(ShellInfo& shell, const Ref<GameObject>& asset)
{
    shell.asset = asset;
    // OnInstantiate is told only the source object, and this leads from there to the shell and its
    // kind.
    instance2Shell[asset.Id()] = &shell;
}

// ---- Instances

void EntityManager::UpdateToInstantiateTasks()
{
    int started = 0;
    for (const auto& [serial, task] : toInstantiateTasks) {
        ShellInfo& shell = *task.shell;
        // A kind whose template is not loaded is passed over, so it neither blocks the others nor
        // counts towards the limit.
        if (!shell.asset) continue;
        shell.taskList.push_back({task.taskId});  // first, for the instance may arrive within the request
        toInstantiateTasks.Remove(serial);
        const int insTaskId = AppFacade::resManager->ResInstantiateAsyncExt(nullptr, shell.asset, nullptr, false,
                                                                            Call(this, &EntityManager::OnInstantiate));
        // With 0 the answer came within the request and OnInstantiate has already erased the
        // entry, so back() would be another task or none.
        if (insTaskId != 0) shell.taskList.back().insTaskId = insTaskId;
        // With the limit at 10, 25 ready requests start as 10, 10 and 5 over three frames.
        if (++started >= shellInstantiateLimit) return;
    }
}

void EntityManager::OnInstantiate(Ref<GameObject> source, Ref<GameObject> instance, int insTaskId)
{
    Scenes::KeepAcrossLoads(instance.Get());
    const std::string sourceName = source ? source->name : std::string();

    const auto found = instance2Shell.find(source.Id());
    if (found == instance2Shell.end()) {
        GameLog::Error("instance2Shell no match:{0}", sourceName);
        return DestroyLater(instance.Get());
    }
    // Holds the shell through the call below, in which a script may clear the cache.
    const Held<ShellInfo> shell = found->second;
    // For an answer within the request the entry still has its initial 0, which is the id to match
    // then.
    const auto task = std::ranges::find(shell->taskList, insTaskId, &RequestedTask::insTaskId);
    if (task == shell->taskList.end()) {
        GameLog::Error("EntityManager OnInstantiate find no task,asset:{0}, insTaskId:{1}", sourceName, insTaskId);
        return DestroyLater(instance.Get());
    }
    const int taskId = task->taskId;
    // Erased before the scripts are called, since they may request or stop models and so change
    // this list.
    shell->taskList.erase(task);
    // The scripts get their answer for an unknown kind too, with a null entity.
    AppFacade::instance().CallLuaFunc("dz.cmd.onEntityShellCreate", taskId, CreateEntityOrDestroy(shell->prefabName, instance));
}

Held<Entity> EntityManager::CreateEntityOrDestroy(std::string_view prefabName, const Ref<GameObject>& instance)
{
    const Held<Entity> entity = CreateEntityClass(prefabName, instance.Get());
    if (!entity) DestroyLater(instance.Get());
    return entity;
}

}

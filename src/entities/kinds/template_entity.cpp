/*
 * Loads templates in the background, makes instances of them, and undoes both at the end.
 * LoadTemplate leads through OnAssetLoaded to OnTemplateLoaded, which a subclass can override to
 * choose the parents, and InstantiateUnder ends in OnInstantiated. Task ids and prefabs are kept
 * in lists along the way, and OnDestroyEntity works through them.
 */
#include "entities/kinds/template_entity.h"

#include "app/app_facade.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Entites
{

static constexpr int NO_SESSION = Manager::LoadSessionKey::InvalidKey;

void TemplateEntity::LoadTemplate(std::string_view path)
{
    if (isTornDown()) return;
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(path, TypeOf<GameObject>(), taskId, Call(this, &TemplateEntity::OnAssetLoaded),
                                          NO_SESSION);
    // An id of 0 stands for no task, so there is nothing to cancel later.
    if (taskId != 0) assetTaskIds.push_back(taskId);
}

void TemplateEntity::OnAssetLoaded(Ref<Object> asset)
{
    const Ref<GameObject> prefab = asset.As<GameObject>();
    if (!prefab) return;
    // Kept before OnTemplateLoaded runs, so that the teardown releases it whatever a subclass does
    // with it.
    prefabs.push_back(prefab);
    OnTemplateLoaded(prefab);
}

void TemplateEntity::OnTemplateLoaded(const Ref<GameObject>& prefab)
{
    InstantiateUnder(prefab, positionAgent.Get());
}

void TemplateEntity::InstantiateUnder(const Ref<GameObject>& prefab, Transform* parent)
{
    const int taskId = AppFacade::resManager->ResInstantiateAsync(nullptr, prefab, parent, false,
                                                                  Call(this, &TemplateEntity::OnInstantiated), id);
    if (taskId != 0) instantiateTaskIds.push_back(taskId);
}

void TemplateEntity::OnDestroyEntity()
{
    // Loads are cancelled before instances, so that none can arrive and ask for more. The exchange
    // empties each list, so a second call does nothing twice.
    for (const int64_t taskId : std::exchange(assetTaskIds, {})) AppFacade::resManager->CancelAssetAsyncTask(taskId);
    for (const int taskId : std::exchange(instantiateTaskIds, {}))
        AppFacade::resManager->StopResInstantiateAsync(nullptr, taskId, id);
    Entity::OnDestroyEntity();
    // The prefabs go after the entity's own teardown, since its instances may use their assets
    // until then.
    for (Ref<GameObject>& prefab : std::exchange(prefabs, {})) AppFacade::resManager->UnloadAsset(prefab, NO_SESSION);
}

}

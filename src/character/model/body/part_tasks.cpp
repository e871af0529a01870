/*
 * Names the asset of a body part, then clones the part's shown mesh and its cloth objects from the
 * loaded source instance. The shown mesh comes first, because the cloth clones are placed under
 * it. Synchronous clones arrive within the call; for the others a count of pending clones keeps
 * the routine waiting. Destroying the create task also destroys the load task it holds.
 */
#include "character/model/body/part_tasks.h"

#include "app/app_facade.h"
#include "character/appearance/character_util.h"
#include "character/model/body/part_cloth.h"
#include "character/model/model_nodes.h"
#include "core/game_log.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

static bool IsClothSimObject(const Ref<SkinnedMeshRenderer>& renderer)
{
    return renderer->NameEndsWith("_sim");
}

AvatarPartModelLoadTask::AvatarPartModelLoadTask(bool sync, std::string_view key, int physiqueId, int modelId,
                                                 std::string_view effect, LODType lodType)
    : key(key), effect(effect), physiqueId(physiqueId), modelId(modelId)
{
    constexpr int NpcHairFolderOffset = 200;
    int group = physiqueId, number = modelId;
    CharacterUtil::GetBodyModelIDAndSubID(group, number);
    const bool isNpcHair = modelId > CharacterUtil::NPC_RES_THRESHOLD && key == "hair";
    // NPC hair only changes the folder: a physique of 3 gives folder 203, while the asset name is
    // still built from the group.
    const int folder = isNpcHair ? static_cast<int>(int64_t(physiqueId) + NpcHairFolderOffset) : group;

    // Group 3 with key "hair" gives "3_hair" for number 0 and "3_12_hair" for number 12.
    const std::string baseName = number == 0 ? Format("{0}_{1}", group, key) : Format("{0}_{1}_{2}", group, number, key);
    assetName = AppFacade::entityLodMgr->GetLODAssetName(lodType, CheckedName(baseName));
    bundlePath = GetBundlePath(folder, assetName, true);
    forceSync = sync;
    limitRunCount = !sync;
}

// Undoes only the bindings flagged as changed, and clears skm so that a second call does not
// rebind.
void AvatarPartModelLoadTask::Destroy()
{
    if (const auto renderer = std::exchange(skm, nullptr)) {
        if (rootBoneChanged) renderer->RebindRootBone(renderer->transform());
        if (bonesChanged) renderer->RebindBones(renderer->transform());
    }
    PrefabLoadTask::Destroy();
}

bool CreatePartModelTask::TrySkipRoutine()
{
    const auto renderers = ComponentsBelow<SkinnedMeshRenderer>(*ownerTask->modelObj, Search::Active);
    const auto shown = std::ranges::find_if_not(renderers, IsClothSimObject);
    if (shown == renderers.end())
        GameLog::Error("{0}不存在skinmesh", ownerTask->modelObj->name);
    else
        Clone(&(*shown)->gameObject(), parent.Get(), &CreatePartModelTask::OnInstantiated);
    // True when the clones were made synchronously or no mesh was found, as there is then nothing
    // to wait for.
    return pendingClones == 0;
}

Routine CreatePartModelTask::Routine()
{
    while (pendingClones > 0 && !expired) co_await NextFrame{};
}

void CreatePartModelTask::Clone(const Ref<GameObject>& source, Transform* under, OnCloned onCloned)
{
    if (ownerTask->forceSync) return (this->*onCloned)(Manager::ResourcesManager::ResInstantiate(source, under, false));

    // The callback holds the task: a clone that arrives after its end must still be destroyed.
    ++pendingClones;
    const auto arrive = [task = Held(this), onCloned](Ref<GameObject> instance) {
        // The count may touch 0 here before the shown mesh's callback requests the cloth clones.
        // Both happen inside one callback, so with two cloth objects it runs 1, 0, 2, 1, 0.
        --task->pendingClones;
        if (task->expired)
            DestroyLater(instance.Get());
        else if (instance)
            (task.Get()->*onCloned)(instance);
    };
    if (const int id = AppFacade::resManager->ResInstantiateAsync(nullptr, source, under, false, arrive, 0))
        cloneTaskIds.push_back(id);
}

void CreatePartModelTask::OnInstantiated(Ref<GameObject> instance)
{
    (instanceObj = instance)->SetActive(false);  // it would be drawn where its template lies
    for (const auto& renderer : ComponentsBelow<SkinnedMeshRenderer>(*ownerTask->modelObj, Search::Active)) {
        if (IsClothSimObject(renderer) && PartCloth::enableSoftCloth())
            Clone(&renderer->gameObject(), &instance->transform(), &CreatePartModelTask::OnSimObjInstantiated);
    }
}

void CreatePartModelTask::OnSimObjInstantiated(Ref<GameObject> instance)
{
    constexpr std::string_view suffix = "(Clone)";
    // Turns "cape_sim(Clone)" back into "cape_sim", so that the name ends with its own suffix
    // again.
    if (instance->NameEndsWith(suffix)) instance->name.resize(instance->name.size() - suffix.size());
    clothSimObjs.push_back(instance);
}

void CreatePartModelTask::Destroy()
{
    // Set first, so that a clone still arriving is destroyed by its callback instead of being
    // handed over.
    expired = true;
    if (pendingClones > 0 && AppFacade::resManager) {
        for (const int id : std::exchange(cloneTaskIds, {})) AppFacade::resManager->StopResInstantiateAsync(nullptr, id, 0);
    }
    // Has to precede the destruction of the clone, whose renderer the load task may still rebind.
    ownerTask->Destroy();
    if (const auto unbound = std::exchange(instanceObj, nullptr)) DetachAndDestroy(unbound->transform());
    // These objects lie below the clone and share its fate, so only the references are dropped.
    clothSimObjs.clear();
}

}

/*
 * Loads what the wearer rides or flies with: a single model, or a stack of several that are put on
 * together. A single model replaces the old one when its turn comes in the queue; a stack replaces
 * it at the request and is put on by a group task queued behind all its models. Both ways end in
 * Wear for each model and OnAllWorn for the whole, and a stack's models go out through
 * ReplaceWith. The counter stackRequests lets a newer stack overrule singles that are still
 * queued. Fur colour, visibility and cloth colliders are kept in fields and applied to the models
 * at hand.
 */
#include "character/model/attachments/ride_fly_model_loader.h"

#include "app/app_facade.h"
#include "character/appearance/character_util.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_cloth.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/dyes.h"
#include "character/model/lod_view.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/entity_utility.h"
#include "entities/movable/movable_entity.h"
#include "host/animation/animator.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"

#include <algorithm>

namespace Draxen::Game
{

using namespace Entites;

// The hang data are read from the member, because the parameter has already been moved from. The
// member info must therefore be declared before hang.
RideFlyModelLoadTask::RideFlyModelLoadTask(RideFlyInfo record, bool sync, LODType lodType)
    : info(std::move(record)), hang(info.hangData.value_or(HangData{}))
{
    forceSync = sync;
    assetName = AppFacade::entityLodMgr->GetLODAssetName(lodType, GetOriginAssetName());
    bundlePath = GetBundlePath(info.modelId, assetName, true);
}

void RideFlyModelLoader::Initialize(ModelView* owner)
{
    AttachmentLoader::Initialize(owner);
    forceSyncLoad = owner->forceSyncLoad;
    currentLODLevel = owner->lodView->lodLevel;
}

void RideFlyModelLoader::InitVehicleModel(bool sync, const RideFlyInfo* info)
{
    const bool isStack = info && info->isStackRide();
    // Without hang data or a model id there is nothing to show, and PushSingle gets an empty
    // record that clears the present ride.
    const bool isSingle = info && !isStack && info->hangData && info->modelId != 0;
    if (isStack)
        InitStackRideModelLoadTasks(*info, sync);
    else
        PushSingle(isSingle ? *info : RideFlyInfo{}, sync);

    if (const auto owner = Utility::EntityUtility::GetWearer(*modelView)) {
        // Queued behind the loads, so listeners hear of it after them. The flag is true for a
        // single model only, and false for a stack as well as for no ride.
        modelView->queue->PushAction([owner, isSingle] {
            if (owner) owner->eventVehicleTaskFinished(isSingle);
        });
    }
}

// ---- A single model

void RideFlyModelLoader::PushSingle(const RideFlyInfo& info, bool sync)
{
    TaskQueuedScheduler& queue = *modelView->queue;
    const auto task = Make<Task>(info, sync, modelView->lodView->lodType);
    // The counter's present value is bound into both callbacks. If it is 2 now and a stack request
    // makes it 3, the comparison fails and this single model gives way.
    queue.PushTask(task, Call(this, &RideFlyModelLoader::OnVehicleModelWillLoad, task, stackRequests),
                   Call(this, &RideFlyModelLoader::OnVehicleModelLoaded, task, stackRequests));
    if (info.modelId == 0) return;
    // The meshes can be collected only from a piece that has been put on, so their group follows
    // the model in the queue.
    const auto meshes = Make<GroupTask>(false);
    queue.PushTask(meshes, Call(this, &RideFlyModelLoader::OnLodMeshWillLoad, meshes), nullptr);
}

bool RideFlyModelLoader::OnVehicleModelWillLoad(const Held<Task>& task, int stacksBefore)
{
    if (stacksBefore != stackRequests) return false;
    // The same single model stays as it is. While a stack stands, even its own first model is
    // loaded anew, as a single one.
    if (!stackRideInfo && !models.empty() && models[0]->IsModel(task->info.modelId, task->info.modelSubId)) return false;
    DestroyAllModel();
    return task->info.modelId != 0;
}

void RideFlyModelLoader::OnVehicleModelLoaded(const Held<Task>& task, int stacksBefore)
{
    // A stack may have been requested during the load; its tasks already stand in models and must
    // not be overwritten.
    if (!task->modelObj || stacksBefore != stackRequests) return task->Destroy();
    models = {task};
    if (Wear(*task, task->info.isWing ? ModelPart::Fly : ModelPart::Ride)) RefreshChains();
    OnAllWorn();
}

// ---- A stack

void RideFlyModelLoader::InitStackRideModelLoadTasks(const RideFlyInfo& info, bool sync)
{
    // Counted even when the stack turns out to be the same, since singles queued earlier must
    // still give way to it.
    ++stackRequests;
    if (!CheckNeedReloadStackRide(*info.stackRideInfo)) return;

    std::vector<Held<Task>> stack;
    for (const StackRideInfo& element : info.stackRideInfo->infoList) {
        // Each element starts as a copy of the whole record, so that it shares everything but the
        // model, its sub id, scale and animator.
        RideFlyInfo single = info;
        single.stackRideInfo.reset();
        single.modelId = element.modelId;
        single.modelSubId = element.modelSubId;
        single.modelScale = element.modelScale;
        single.animator = element.animator;
        stack.push_back(Make<Task>(std::move(single), sync, modelView->lodView->lodType));
    }
    // The tasks enter the fields before they load, which lets a later request compare itself with
    // them or expire them. The local list is passed as a copy, because the code below still needs
    // it.
    ReplaceWith(stack, info.stackRideInfo);
    if (stack.empty()) return;

    TaskQueuedScheduler& queue = *modelView->queue;
    for (const Held<Task>& task : stack) queue.PushTask(task, [task] { return !task->expired; }, nullptr);
    const auto meshes = Make<GroupTask>(false);
    // The first task is bound in to tell, when the group's turn comes, whether this stack is still
    // wanted.
    queue.PushTask(meshes, Call(this, &RideFlyModelLoader::OnStackRideAllModelLoaded, meshes, stack.front()), nullptr);
}

bool RideFlyModelLoader::CheckNeedReloadStackRide(const StackRideListInfo& stack) const
{
    const auto isSame = [](const Held<Task>& task, const StackRideInfo& element) {
        return !task->expired && task->IsModel(element.modelId, element.modelSubId);
    };
    // Length and order count: the same models in another order are a different stack. An expired
    // task never matches, so a failed one leads to a reload.
    return !stackRideInfo || !std::ranges::equal(models, stack.infoList, isSame);
}

bool RideFlyModelLoader::OnStackRideAllModelLoaded(const Held<GroupTask>& meshes, const Held<Task>& top)
{
    if (top->expired) return false;
    bool hasChains = false;
    for (const Held<Task>& task : models) {
        // The first model that is missing ends the stack; the ones after it are not put on.
        if (!task->modelObj) {
            task->Destroy();  // so that the same request tries again
            break;
        }
        hasChains |= Wear(*task, ModelPart::Ride);
    }
    if (hasChains) RefreshChains();
    OnAllWorn();
    // The pieces exist only now, so the group is filled here, in the same callback that decides
    // whether it loads.
    return OnLodMeshWillLoad(meshes);
}

// ---- Both

bool RideFlyModelLoader::Wear(Task& task, ModelPart part)
{
    ModelPiece& piece = task.Wear(*modelView);
    piece.TakeModelLayer();
    piece.FindLodMeshes(Search::Active, false);
    piece.RegisterRenderers(part, Search::All, ModelPiece::Motion::Skinned);
    // Renderers of all the models gather in one list, which ApplyFoxColor goes through and
    // ReplaceWith clears.
    renderers.insert(renderers.end(), piece.renderers().begin(), piece.renderers().end());
    return piece.AddChains(Search::Active);
}

void RideFlyModelLoader::OnAllWorn()
{
    // Held by value, because listeners of the event below may replace the models.
    const Held<Task> top = models.front();
    if (top->modelObj) {
        Manager::EntityLodManager& lods = *AppFacade::entityLodMgr;
        // The radius grows with the model: a body radius of 0.8 at scale 1.5 gives 1.2.
        lods.SetRideFlyRadius(modelView.Get(), lods.GetBodyRadius(top->GetOriginAssetName()) * top->info.modelScale);
    }
    ChangeVehicleState(vehicleStates);
    SetModelVisible(false);  // until the model view has posed it
    eventVehicleLoaded.Raise();
    // The loaded event is raised even if the first model failed, but the steps below need its
    // object.
    if (!top->modelObj) return;
    OnLODChanged(forceSyncLoad);
    ApplyFoxColor();
    SetClothColliders(ComponentsBelow<ClothCollider>(*top->modelObj, Search::All));
}

/// The next ride stands in the fields before scripts hear that he leaves this one: they may ask for another at once, and drop the
/// record of the first.
void RideFlyModelLoader::ReplaceWith(std::vector<Held<Task>> next, std::optional<StackRideListInfo> nextStack)
{
    // Listeners hear this while the old models are still in the fields. Clearing when there is
    // nothing to clear stays silent.
    if (!models.empty() || nextStack) eventVehicleUnload.Raise();
    renderers.clear();
    // The body must let go of the old colliders before the models that carry them are destroyed.
    SetClothColliders({});
    stackRideInfo = std::move(nextStack);
    const std::vector<Held<Task>> leaving = std::exchange(models, std::move(next));
    // The state is reset before the call, so a request made from within it doesn't dismount a
    // second time.
    if (const Placed was = std::exchange(placed, Placed::Nothing); was != Placed::Nothing)
        was == Placed::Mount ? Dismount(*leaving.front()) : TakeOffWings(*leaving.front());
    for (const Held<Task>& task : leaving) {
        // The add-on loader is told while the mount's transform still exists.
        if (task->modelObj && modelView->addonModel) modelView->addonModel->LeaveMount(task->modelObj->transform());
        task->Destroy();
    }
}

bool RideFlyModelLoader::OnLodMeshWillLoad(const Held<GroupTask>& group)
{
    for (const Held<Task>& task : models) {
        if (task->piece) task->piece->AddLodLoads(*group, currentLODLevel, forceSyncLoad);
    }
    // An empty group is refused, so nothing is loaded for it.
    return group->Count() > 0;
}

void RideFlyModelLoader::OnLODChanged(bool syncLoad)
{
    // From here on the level is the one for rides, which replaces the general level taken in
    // Initialize.
    currentLODLevel = modelView->lodView->rideFlyLodLevel;
    for (const Held<Task>& task : models) {
        if (task->piece) task->piece->PushLodLoads(currentLODLevel, syncLoad);
    }
}

Ref<GameObject> RideFlyModelLoader::GetLoadedObject() const
{
    // This is the last model of a stack, whereas the radius and the colliders come from the first.
    return models.empty() ? nullptr : models.back()->modelObj;
}

bool RideFlyModelLoader::IsHorseAnimatorRuning() const
{
    const Animator* animator = modelView->horseAnim.Get();
    return animator && animator->enabled() && !animator->IsCulled();
}

// ---- Visibility

void RideFlyModelLoader::SetModelVisible(bool visible)
{
    for (const Held<Task>& task : models) {
        // Both the caller and vehicleVisible must agree; either one alone can hide the ride.
        if (task->piece) task->piece->SetRenderersEnabled(visible && vehicleVisible);
    }
}

void RideFlyModelLoader::SetObjectsActive(bool active)
{
    for (const Held<Task>& task : models) {
        if (task->modelObj) task->modelObj->SetActive(active);
    }
}

void RideFlyModelLoader::SetHorsePlayerModelVisible(bool visible)
{
    if (playerModelTransform) playerModelTransform->gameObject().SetActive(visible);
}

/// The rider sits within the mount, too.
bool RideFlyModelLoader::Hides(const Transform& carried) const
{
    const Ref<Transform> rider = modelView->physiqueModel->rider();
    // Hidden is only what hangs on the ride itself, and only while the ride is invisible.
    if (vehicleVisible || (rider && carried.IsChildOf(*rider))) return false;
    return std::ranges::any_of(
        models, [&](const Held<Task>& task) { return task->modelObj && carried.IsChildOf(task->modelObj->transform()); });
}

// ---- Fur and cloth

void RideFlyModelLoader::SetFoxColor(const FoxPartColor& color)
{
    foxColor = color;
    ApplyFoxColor();
}

void RideFlyModelLoader::ApplyFoxColor() const
{
    if (stackRideInfo) return;
    // A copy, so that the hair colour can fill it without changing the stored fox colour.
    std::optional<FoxPartColor> color = foxColor;
    if (modelView->hairPartModel) FoxPartColor::InflateFromHairColor(color, modelView->hairPartModel->lastHairColor());
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer.As<SkinnedMeshRenderer>()) continue;
        const std::vector<Ref<Material>> materials = MaterialsOf(renderer);
        // With neither a fox nor a hair colour the dyes come off, which returns the fur to its
        // undyed look.
        if (!color) TakeOffDyes(*modelView, materials);
        for (const Ref<Material>& material : materials) {
            if (color && TakesFurColor(*material->shader())) material->SetVector(CharacterUtil::FOX_MAIN_COLOR, color->mainColor);
        }
    }
}

void RideFlyModelLoader::SetClothColliders(std::vector<Ref<ClothCollider>> colliders)
{
    // The old colliders must be removed while the field still lists them.
    if (modelView->bodyPartModel) modelView->bodyPartModel->cloth->RemoveAttachedColliders(clothColliders);
    clothColliders = std::move(colliders);
    AppendAllClothCollidersToBody();
}

void RideFlyModelLoader::AppendAllClothCollidersToBody()
{
    // Without a body the colliders simply stay in the field, and a later call can append them once
    // there is one.
    if (modelView->bodyPartModel) modelView->bodyPartModel->cloth->AppendAttachedColliders(clothColliders);
}

}

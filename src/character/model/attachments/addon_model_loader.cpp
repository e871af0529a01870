/*
 * Queues a load task per add-on slot and hangs what arrives on a bone or on the model root.
 * OnAddonModelWillLoad decides whether a load is needed and empties the slot; OnTaskDone leads a
 * loaded object through Wear, which stores it in `addonModels`, and then Hang, which gives it a
 * parent and perhaps a controller. Two independent switches decide what shows: the object's active
 * state, set by hanging and SetAddonVisible, and its renderers, set by RefreshVisible from
 * model-wide flags. An add-on without its bone waits under the cache root until HangStrays finds
 * one.
 */
#include "character/model/attachments/addon_model_loader.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_cache_manager.h"
#include "host/animation/animator.h"

namespace Draxen::Game
{

// ---- Loading

void AddonModelLoader::InitAddonModel(std::span<const Entites::AddonItemInfo> addons, LODType lodType)
{
    if (addons.empty()) return PushClearingTasks();
    for (int slot = 0; slot < std::ssize(addons); ++slot) {
        const Entites::AddonItemInfo& item = addons[slot];
        const auto task = Make<Task>(slot);
        // The bare task still goes through the queue, so the slot is emptied in turn with the
        // other requests instead of ahead of loads that were queued earlier.
        if (!item.hangData || item.modelId == 0) {
            PushTask(task);
            continue;
        }
        task->TakeSettings(item);
        task->loadInCharacter = item.folder != 0;
        task->SetTemplate(item, item.folder, lodType);
        PushTask(task);
        // Queued behind the model's own task, because the meshes are looked up through the slot
        // which that task fills.
        PushLodGroup(slot);
    }
}

void AddonModelLoader::PushTask(const Held<Task>& task)
{
    modelView->queue->PushTask(task, Call(this, &AddonModelLoader::OnAddonModelWillLoad, task),
                               Call(this, &AddonModelLoader::OnTaskDone, task));
}

void AddonModelLoader::PushClearingTasks()
{
    for (int slot = 0; slot < SlotCount; ++slot) PushTask(Make<Task>(slot));
}

bool AddonModelLoader::OnAddonModelWillLoad(const Held<Task>& task)
{
    // A list longer than SlotCount ends here: with 9 slots, the tenth entry has addonId 9, which
    // is rejected before it can index the array.
    if (!IsSlot(task->addonId)) {
        GameLog::LogWarning("AddonModelLoader", "Addons not initialized!");
        return false;
    }
    const Held<Task> worn = addonModels[task->addonId];
    // Compared before Release, so asking again for the model that is already worn neither reloads
    // it nor makes it flicker. Both ids must match; a different modelSubId alone replaces the
    // model.
    if (worn && worn->modelId == task->modelId && worn->modelSubId == task->modelSubId) return false;
    Release(task->addonId);
    return task->modelId != 0;
}

void AddonModelLoader::OnTaskDone(const Held<Task>& task)
{
    if (task->modelObj)
        OnAddonModelLoaded(task);
    else
        task->Destroy();
}

void AddonModelLoader::OnAddonModelLoaded(const Held<Task>& task)
{
    Wear(task);
    // Wear has to come first: Hang ends in RefreshVisible, which reaches the new piece only
    // through its slot. Listeners are told last and find the add-on in place.
    Hang(task, false);
    eventOnLoaded.Raise();
}

ModelPiece& AddonModelLoader::Wear(const Held<Task>& task)
{
    addonModels[task->addonId] = task;
    ModelPiece& piece = task->Wear(*modelView);
    piece.TakeModelLayer();
    piece.RegisterSkeleton();
    if (piece.AddChains(Search::Active)) RefreshChains();
    piece.RegisterRenderers(ModelPart::AddOn, Search::All, ModelPiece::Motion::AllButParticles);
    piece.FindLodMeshes(Search::All, false);
    return piece;
}

Held<AddonModelLoadTask> AddonModelLoader::TaskIn(int addonId) const
{
    return IsSlot(addonId) && addonModels[addonId] && addonModels[addonId]->modelObj ? addonModels[addonId] : nullptr;
}

void AddonModelLoader::Release(int addonId)
{
    // The slot is emptied before OnUnload, so whoever reacts to the unloading and looks through
    // the slots no longer finds this task. The local handle keeps it alive until Destroy. The
    // index is not checked here; callers must pass a valid slot.
    const Held<Task> task = std::exchange(addonModels[addonId], nullptr);
    if (!task) return;
    OnUnload(*task);
    task->Destroy();
}

void AddonModelLoader::DestroyAllModel()
{
    for (int slot = 0; slot < SlotCount; ++slot) {
        // Taking off at least one add-on also cancels an earlier SetModelVisible(false), so the
        // next ones start visible. The culling flag stays as it is.
        if (addonModels[slot]) isCustomVisible = true;
        Release(slot);
    }
}

// ---- Level of detail

void AddonModelLoader::PushLodGroup(int addonId, Callback<void()> afterwards)
{
    const auto group = Make<GroupTask>(false);
    modelView->queue->PushTask(group, Call(this, &AddonModelLoader::OnLodMeshWillLoad, group, addonId), std::move(afterwards));
}

bool AddonModelLoader::OnLodMeshWillLoad(const Held<GroupTask>& group, int addonId)
{
    // Looked up when the queue gets here, not when the group was pushed: the slot may have been
    // emptied or refilled since. Without a live object there are no meshes to load.
    const Held<Task> task = TaskIn(addonId);
    return task && task->piece->AddLodLoads(*group, currentLODLevel, task->forceSync);
}

void AddonModelLoader::OnLODChanged(bool syncLoad)
{
    // The level is kept, so add-ons that load later start with it through OnLodMeshWillLoad.
    currentLODLevel = modelView->lodView->decorationLodLevel;
    for (const Held<Task>& task : addonModels) {
        if (task) task->piece->PushLodLoads(currentLODLevel, syncLoad);
    }
}

// ---- Hanging

void AddonModelLoader::ChangeAddonState(int addonId, bool active, bool keepPos)
{
    if (!IsSlot(addonId)) return;
    // Stored even for an empty slot, since HoldPositionOf reads it when the add-on is hung after
    // loading.
    addonStates[addonId] = active;
    if (const Held<Task> task = TaskIn(addonId)) Hang(task, keepPos);
}

void AddonModelLoader::Hang(const Held<Task>& task, bool keepPos)
{
    ChangeAddonNode(task, HoldPositionOf(*task), keepPos);
    RefreshVisible();  // it may hang on a hidden mount now, or no longer
}

const std::string& AddonModelLoader::HoldPositionOf(const Task& task) const
{
    // States start as false, so an add-on hangs at hangHp until ChangeAddonState activates its
    // slot. The reference points into the task and is valid only as long as that lives.
    return addonStates[task.addonId] ? task.hang.attachHp : task.hang.hangHp;
}

/// Hides the first frames of a new controller, which show the pose of the template.
static Routine DelayShow(Held<AddonModelLoadTask> task)
{
    co_await GameConst::WAIT_SEC_DOT_ONE;
    // Anyone who hides or rehangs the add-on during the wait clears `showsLater`, and then this
    // does nothing. The coroutine takes its own handle to the task, so the flag can still be read
    // after the slot was emptied.
    if (std::exchange(task->showsLater, false) && task->modelObj) task->modelObj->SetActive(true);
}

void AddonModelLoader::ChangeAddonNode(const Held<Task>& task, const std::string& holdPosition, bool keepPos)
{
    // A failure here or in HangOnBone ends the method before a controller is started for something
    // that hangs nowhere.
    if (!ShowIfHangable(*task, holdPosition)) return;
    if (task->hang.hangOnRoot)
        HangOnRoot(*task);
    else if (!HangOnBone(*task, holdPosition, keepPos))
        return;
    if (!task->hasAni) return;

    StartController(*task);
    if (task->animatedFor) task->animatedFor->OnInitAddon();
    // OnInitAddon runs code of the entity, so the object is checked again before it is used.
    if (!task->modelObj) return;
    if (const auto animator = task->modelObj->GetComponent<Animator>()) task->piece->ForwardAnimatorEvents(*animator);
    task->modelObj->SetActive(false);
    // Marks the object as only briefly inactive. DelayShow needs the flag to show it, and
    // HangStrays counts such an add-on as visible.
    task->showsLater = true;
    AppFacade::coroutineManager->BeginCoroutine(DelayShow(task));
}

/// What has no bone waits where nothing shows, as before it was first hung.
static Ref<Transform> WaitingPlace()
{
    return AppFacade::entityCacheManager->entityCacheRoot();
}

void AddonModelLoader::LeaveMount(const Transform& mount)
{
    // Reparents without changing the active state, which HangStrays later reads to restore it.
    // Add-ons on the model root are left where they are.
    for (const Held<Task>& task : addonModels) {
        if (task && task->modelObj && !task->hang.hangOnRoot && task->piece->transform().IsChildOf(mount))
            task->piece->transform().SetParent(WaitingPlace().Get());
    }
}

void AddonModelLoader::HangStrays()
{
    for (int slot = 0; slot < SlotCount; ++slot) {
        const Held<Task> task = TaskIn(slot);
        if (!task || Ref(task->piece->transform().parent()) != WaitingPlace()) continue;
        // Tested first because Hang would otherwise log a warning for a bone that is still missing
        // and put the piece back where it was.
        if (!task->piece->FindHangBone(HoldPositionOf(*task))) continue;
        // Must be read before Hang, which activates the object and clears `showsLater`. An add-on
        // that was hidden while it waited is hidden again afterwards.
        const bool isActive = task->modelObj->activeSelf() || task->showsLater;
        Hang(task, false);
        if (!isActive) SetAddonVisible(slot, false);
    }
}

bool AddonModelLoader::ShowIfHangable(Task& task, std::string_view holdPosition) const
{
    const bool hasPlace = task.hang.hangOnRoot || !holdPosition.empty();
    task.modelObj->SetActive(hasPlace);
    // Cancels a pending DelayShow, which could otherwise activate an add-on that has just lost its
    // place.
    task.showsLater = false;
    return hasPlace;
}

Ref<Transform> AddonModelLoader::FindBoneOrHide(Task& task, std::string_view boneName) const
{
    const Ref<Transform> bone = task.piece->FindHangBone(boneName);
    if (!bone) {
        // Unlike HangOnBone, this hides the object and leaves its parent alone.
        task.modelObj->SetActive(false);
        GameLog::LogWarning(tag(), Format("Bone {0} not found!", boneName));
    }
    return bone;
}

void AddonModelLoader::HangOnRoot(Task& task) const
{
    const Entites::HangData& hang = task.hang;
    Transform& node = task.piece->transform();
    PlaceUnder(node, modelView->modelRoot.Get(), task.modelScale);
    node.SetLocalEulerAngles(hang.eulerAngle);
    // The offset grows with the model here: (0, 1, 0) at a scale of 2 puts it at (0, 2, 0).
    // HangOnBone uses the offset unscaled.
    node.SetLocalPosition(hang.offset * task.modelScale);
    // With a reverse bone the relation is turned round: the name is searched below the add-on
    // itself, not in the model, and goes to SeatRider with its own offset and angles.
    if (hang.reverseHangBone.empty()) return;

    const Ref<Transform> seat = Utility::PUtil::FindByName(node, hang.reverseHangBone);
    if (!seat) GameLog::DevError("挂件模型{0}中无法找到挂点:{1}，请检查挂点配置", node.name(), hang.reverseHangBone);
    task.piece->SeatRider(seat.Get(), 1, hang.reverseHangOffset, hang.reverseHangEulerAngle);
}

bool AddonModelLoader::HangOnBone(Task& task, std::string_view boneName, bool keepPos) const
{
    Transform& node = task.piece->transform();
    const Ref<Transform> bone = task.piece->FindHangBone(boneName);
    if (!bone) {
        GameLog::LogWarning(tag(), Format("Bone {0} not found!", boneName));
        node.SetParent(WaitingPlace().Get());
        return false;
    }
    // Has to be asked before the new parent is set, since the old parent is the only sign that the
    // piece was waiting.
    if (Ref(node.parent()) == WaitingPlace()) task.piece->TakeModelLayer();  // the model may have been hidden when it left
    if (keepPos) {
        node.SetParent(bone.Get(), true);
        // Keeping the world pose can alter the local scale to make up for the bone's, so the
        // configured scale is set again. Angle, offset and anchor are skipped to leave the add-on
        // where it is.
        node.SetLocalScale(Vector3::One * task.modelScale);
        return true;
    }
    PlaceUnder(node, bone.Get(), task.modelScale);
    node.SetLocalEulerAngles(task.hang.eulerAngle);
    if (!MeetAnchor(node, boneName)) node.SetLocalPosition(task.hang.offset);
    return true;
}

void AddonModelLoader::StartController(Task& task) const
{
    const auto controller = task.piece->StartController(task.ControllerPath(), task.modelObj->GetComponent<Animator>().Get());
    task.animatedFor = entity();
    // The entity has one such field for its add-ons, so the controller started last replaces the
    // one before.
    if (task.animatedFor) task.animatedFor->addonController = controller;
}

// ---- Visibility

void AddonModelLoader::SetAddonVisible(int addonId, bool active)
{
    const Held<Task> task = TaskIn(addonId);
    if (!task) return;
    // An explicit choice beats a pending DelayShow; without this, an add-on hidden during the wait
    // would reappear.
    task->showsLater = false;
    task->modelObj->SetActive(active);
}

Ref<Transform> AddonModelLoader::GetAddonTrans(int addonId) const
{
    const Held<Task> task = TaskIn(addonId);
    return task ? &task->piece->transform() : nullptr;
}

void AddonModelLoader::SetModelVisible(bool visible)
{
    isCustomVisible = visible;
    RefreshVisible();
}

void AddonModelLoader::SetCulled(bool culled)
{
    isCulled = culled;
    RefreshVisible();
}

bool AddonModelLoader::Shows(const Task& task) const
{
    // A mount or wings can hide what hangs on them, and this goes before `ignoreCull`. That flag
    // only lifts culling: SetModelVisible(false) still hides the add-on.
    if (modelView->rideFlyModel && modelView->rideFlyModel->Hides(task.piece->transform())) return false;
    return task.ignoreCull ? isVisibleIgnoreCull() : isVisible();
}

void AddonModelLoader::RefreshVisible() const
{
    for (const Held<Task>& task : addonModels) {
        if (task && task->modelObj) task->piece->SetRenderersEnabled(Shows(*task));
    }
}

std::vector<Ref<Material>> AddonModelLoader::GetAllMaterials() const
{
    std::vector<Ref<Material>> materials;
    for (const Held<Task>& task : addonModels) {
        if (task) std::ranges::copy(MaterialsOf(*task->piece), back_inserter(materials));
    }
    return materials;
}

}

/*
 * Queues one load task for each of two weapon slots and then places, animates and shows what was
 * loaded. When a task's turn comes, the slot's old weapon is released unless the new one is the
 * same; after loading, the slot's remembered held, visible and attached flags are applied to the
 * new objects. A weapon either hangs on a bone or floats free of the model with a view and a
 * shadow registration of its own. Calls from outside address models by id, and ModelOf and
 * ModelsOf turn those ids into tasks whose object exists.
 */
#include "character/model/attachments/weapon_model_loader.h"

#include "app/app_facade.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/appearance_effects.h"
#include "character/model/attachments/secondary_weapon_view.h"
#include "character/model/lod_view.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/math_util.h"
#include "effects/manager/effect_generator.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/animation/animator.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Game
{

using Entites::WeaponItemInfo;
using Utility::MathUtil;

static constexpr const char* Tag = "WeaponModelLoader";
static constexpr int FirstModel = 100, SecondModel = 200;  // added to a slot's id

/// Loads one model of a weapon, and after it the second. With model id 0 it clears the slot.
class WeaponModelLoadTask : public PrefabLoadTask
{
public:
    explicit WeaponModelLoadTask(int slot) : slot(slot) {}
    // value() throws on a record without hang data; InitWeaponModel sends such records to the
    // other constructor.
    WeaponModelLoadTask(int slot, const WeaponItemInfo& record, bool sync, LODType lodType)
        : slot(slot), item(record), hang(record.hangData.value())
    {
        // The UI scale replaces only a scale of exactly 1: with uiModelScale 0.6, a record scale
        // of 1 becomes 0.6 while 1.2 stays. This runs before the second task is built, so that one
        // inherits the result.
        if (item.modelScale == 1 && item.showInUI) {
            item.modelScale = hang.uiModelScale;
            if (!item.forceOffsetAndRot) hang.offset = hang.uiModelOffset;
        }
        forceSync = sync;
        assetName = GetAssetName(item.modelId, item.modelSubId, loadInCharacter());
        if (!loadInCharacter()) assetName = AppFacade::entityLodMgr->GetLODAssetName(lodType, false, 0, assetName);
        bundlePath = GetBundlePath(item.modelId, assetName, loadInCharacter());
        // SecondItem does not pass on modelId2, so the nesting ends after one level.
        if (item.modelId2 != 0) second = Make<WeaponModelLoadTask>(slot, SecondItem(), sync, lodType);
    }

    // The routine is skipped only when both models agree to it. If just the second needs loading,
    // Routine passes over a first model that already has its object.
    bool TrySkipRoutine() override { return PrefabLoadTask::TrySkipRoutine() && (!second || second->TrySkipRoutine()); }
    host::Routine Routine() override
    {
        if (!modelObj) co_await PrefabLoadTask::Routine();
        if (second && !expired) co_await second->Routine();
    }
    void Destroy() override
    {
        // Comes first because ExcludeFrom finds its entry by the name of modelObj, which must
        // still exist.
        ExcludeFrom(nullptr);
        PrefabLoadTask::Destroy();
        if (second) second->Destroy();
    }
    bool Valid() const override { return item.modelId != 0; }

    bool IsSameAs(const WeaponModelLoadTask& other) const
    {
        // Compares the values left by the constructor, UI scale and offset included. Bones,
        // animator and effect are not compared, so a record that differs just there keeps the worn
        // weapon.
        return item.modelId == other.item.modelId && item.modelSubId == other.item.modelSubId &&
               item.modelId2 == other.item.modelId2 && MathUtil::Approximately(hang.offset, other.hang.offset) &&
               MathUtil::Approximately(hang.eulerAngle, other.hang.eulerAngle) &&
               MathUtil::Approximately(item.modelScale, other.item.modelScale);
    }
    std::string animatorPath() const
    {
        return CheckedPath(Format("{0}/{1}.bytes", loadInCharacter() ? "character" : "item", hang.animator));
    }

    /// Keeps the chain on its bone, if any, from swinging the weapon's nodes. Another weapon there may have the same name.
    void ExcludeFrom(const Ref<DynamicBoneBuiltin>& chain)
    {
        if (const auto left = std::exchange(excludedFrom, chain); left && modelObj) {
            const auto name = std::ranges::find(left->exclusions, modelObj->name);
            // Removes a single entry, so a weapon of the same name on this chain keeps its own.
            // Hanging on the same chain again removes one and adds one, leaving the count
            // unchanged.
            if (name != left->exclusions.end()) left->exclusions.erase(name);
        }
        if (chain) chain->exclusions.push_back(modelObj->name);
    }

    const int slot;
    WeaponItemInfo item;
    Entites::HangData hang;
    Held<WeaponModelLoadTask> second;
    Ref<SecondaryWeaponView> swView;  // while it floats
    std::vector<int> effectIds;

private:
    bool loadInCharacter() const { return item.folder != 0; }
    // Moves attachHp1 and hangHp1 into the ordinary bone fields, so the placing code treats the
    // second model like any other. Offset, angle and animator are not passed on.
    WeaponItemInfo SecondItem() const
    {
        WeaponItemInfo other;
        other.modelId = item.modelId2;
        other.modelSubId = item.modelSubId;
        other.folder = item.folder;
        other.modelScale = item.modelScale;
        other.hangData.emplace().attachHp = hang.attachHp1;
        other.hangData->hangHp = hang.hangHp1;
        return other;
    }

    Ref<DynamicBoneBuiltin> excludedFrom;
};

WeaponModelLoader::WeaponModelLoader() = default;
WeaponModelLoader::~WeaponModelLoader() = default;

// ---- Loading

void WeaponModelLoader::InitWeaponModel(bool forceSyncLoad, std::span<const WeaponItemInfo> weapons, LODType lodType)
{
    // Both slots are visited even when the list is shorter: with one weapon, slot 1 gets an empty
    // task that clears it. An empty list clears both without a warning.
    for (const int slot : {0, 1}) {
        const WeaponItemInfo* item = slot < std::ssize(weapons) ? &weapons[slot] : nullptr;
        if (!item && !weapons.empty()) GameLog::LogWarning(Tag, "Weapon is null!");
        if (!item || !item->hangData || item->modelId == 0) {
            PushTask(Make<Task>(slot));
            continue;
        }
        PushTask(Make<Task>(slot, *item, forceSyncLoad, lodType));
        // The group is filled by its callback, not here, because the pieces whose meshes it
        // collects exist only after the weapon task before it has run.
        const auto meshes = Make<GroupTask>(false);
        modelView->queue->PushTask(meshes, Call(this, &WeaponModelLoader::OnLodMeshWillLoad, meshes, slot), nullptr);
    }
    // Queued last, so listeners hear of it after the tasks of both slots. Clearing with an empty
    // list does not raise it.
    if (!weapons.empty()) modelView->queue->PushAction(Call(this, &WeaponModelLoader::RaiseTaskFinished));
}

void WeaponModelLoader::PushTask(const Held<Task>& task)
{
    modelView->queue->PushTask(task, Call(this, &WeaponModelLoader::OnWeaponModelWillLoad, task),
                               Call(this, &WeaponModelLoader::OnWeaponModelLoaded, task));
}

bool WeaponModelLoader::OnWeaponModelWillLoad(const Held<Task>& task)
{
    if (const Held<Task>& worn = slots[task->slot].weapon; worn && worn->IsSameAs(*task)) return false;
    // An empty task gets this far too, and its work is done here: Valid then refuses the load.
    Release(task->slot);
    return task->Valid();
}

void WeaponModelLoader::OnWeaponModelLoaded(const Held<Task>& task)
{
    if (!task->modelObj) return task->Destroy();
    const int id = task->slot;
    Slot& slot = slots[id];
    slot.weapon = task;
    for (const Held<Task>& model : ModelsOf(id)) {
        ModelPiece& piece = model->Wear(*modelView);
        piece.TakeModelLayer();
        piece.RegisterRenderers(id == 1 ? ModelPart::SecondaryWeapon : ModelPart::MainWeapon, Search::All,
                                ModelPiece::Motion::AllButParticles);
        piece.FindLodMeshes(Search::All, false);
    }
    // The flags are passed back unchanged, so without the forced refresh the call would return
    // early. Placement comes first because for a floating weapon it creates swView, which the next
    // two calls inform.
    ChangeWeaponState(id, slot.isHeld, true);
    SetWeaponVisible(id, slot.isVisible);
    ChangeSwStatus(id, slot.isAttached, true);
    if (task->expired) return;  // the owner's scripts have taken it away
    SetWeaponAnim(*task);
    PlayWeaponEffect(*task);
    eventWeaponLoaded.Raise();
}

void WeaponModelLoader::SetWeaponAnim(Task& task)
{
    const Ref<Animator> animator = task.hang.animator.empty() ? nullptr : task.modelObj->InChildren<Animator>(true);
    if (!animator) return;
    const auto controller = task.piece->StartController(task.animatorPath(), animator.Get());
    if (const auto owner = entity())
        owner->SetWeaponAnim(task.slot, controller.Get(), animator.Get(), task.item.fullAnim);
    else
        animator->skipFrame = SkipFrameMode::NotSkip;
}

void WeaponModelLoader::PlayWeaponEffect(Task& task)
{
    // Slot ids give 1000 and 1001, and the second model of slot 0 gives 1000 + 200 = 1200. Slot 1
    // plays for its first model only.
    constexpr int EffectSlotBase = 1000;
    const Held<EffectGenerator> generator = modelView->GetEffectGenerator();
    const int effect = task.item.baseEffectId;
    if (!generator || effect == 0) return;

    const auto play = [&](int weaponId) {
        const auto items = AppearanceEffects::OfWeapon(effect, EffectSlotBase + weaponId, modelView->entityId);
        // Checked again after the lookup: once Release has gone through effectIds, an effect added
        // later would not be stopped.
        if (task.expired) return;
        if (const int id = AppearanceEffects::PlayAsOne(*generator, ToText(effect), items); id >= 0) task.effectIds.push_back(id);
    };
    play(task.slot);
    if (task.slot == 0 && task.second) play(SecondModel);
}

void WeaponModelLoader::Release(int slot)
{
    // Raised while the weapon is still in its slot, so listeners can look at it. The slot is read
    // again afterwards, and a listener that released it itself leaves nothing to do here.
    if (slots[slot].weapon) eventWeaponUnload.Raise();
    const Held<Task> task = std::exchange(slots[slot].weapon, nullptr);
    if (!task) return;

    const Ref<AnimatorView> animators = modelView->animatorView();
    if (animators && (task->swView || !task->hang.animator.empty()))
        animators->SetWeaponAnim(slot, nullptr, nullptr, false, false);  // its controllers end with it
    if (const Held<EffectGenerator> generator = modelView->GetEffectGenerator()) {
        for (const int id : task->effectIds) generator->StopEffectById(id, true);
    }
    // EndFloating looks for the skin inside modelObj, so it must precede Destroy.
    if (task->hang.hangOnRoot) EndFloating(*task);
    task->Destroy();
}

void WeaponModelLoader::DestroyAllModel()
{
    // The slots keep their held, visible and attached flags, which the next weapon takes over.
    for (const int slot : {0, 1}) Release(slot);
}

bool WeaponModelLoader::OnLodMeshWillLoad(const Held<GroupTask>& group, int slot)
{
    for (const Held<Task>& model : ModelsOf(slot)) model->piece->AddLodLoads(*group, currentLODLevel, model->forceSync);
    return group->Count() > 0;
}

void WeaponModelLoader::OnLODChanged(bool syncLoad)
{
    // Kept even when no weapon is loaded; OnLodMeshWillLoad uses it for a later one.
    currentLODLevel = modelView->lodView->weaponLodLevel;
    for (const int slot : {0, 1}) {
        for (const Held<Task>& model : ModelsOf(slot)) model->piece->PushLodLoads(currentLODLevel, syncLoad);
    }
}

// ---- Ids

Held<WeaponModelLoadTask> WeaponModelLoader::ModelOf(int weaponId) const
{
    // 100 leaves 0 and 201 leaves 1, both slots; 150 leaves 50 and yields null. Of the accepted
    // ids, those from 200 on pick the second model, which may be absent.
    if (weaponId < 0 || !IsSlot(weaponId % FirstModel)) return nullptr;
    const Held<Task>& weapon = slots[weaponId % FirstModel].weapon;
    const Held<Task>& model = weapon && weaponId >= SecondModel ? weapon->second : weapon;
    return model && model->modelObj ? model : nullptr;
}

std::vector<Held<WeaponModelLoadTask>> WeaponModelLoader::ModelsOf(int weaponId) const
{
    std::vector<Held<Task>> models;
    if (const Held<Task> model = ModelOf(weaponId)) models.push_back(model);
    if (const Held<Task> second = IsSlot(weaponId) ? ModelOf(SecondModel + weaponId) : nullptr) models.push_back(second);
    return models;
}

Ref<Transform> WeaponModelLoader::GetWeaponTransform(int weaponId) const
{
    const Held<Task> model = ModelOf(weaponId);
    return model ? &model->modelObj->transform() : nullptr;
}

// ---- Placing

void WeaponModelLoader::ChangeWeaponState(int weaponId, bool active, bool forceRefresh)
{
    // For a slot id the flag is stored even with no weapon loaded, and an unchanged value ends the
    // call unless a refresh is forced. Id 100 skips this test: its model is placed again and
    // isHeld stays as it was.
    if (IsSlot(weaponId) && std::exchange(slots[weaponId].isHeld, active) == active && !forceRefresh) return;
    for (const Held<Task>& model : ModelsOf(weaponId))
        ChangeWeaponNode(*model, active ? model->hang.attachHp : model->hang.hangHp);
}

void WeaponModelLoader::ActionChangeWeaponNode(int weaponId, std::string_view node)
{
    const Held<Task> model = ModelOf(weaponId);
    if (!model) return;
    // Cleared before placing, because HangOnBone applies a forced offset just to weapons not held.
    // It also makes a later request to hold the weapon count as a change, so it is carried out.
    if (weaponId < SecondModel) slots[model->slot].isHeld = false;
    ChangeWeaponNode(*model, node);
}

void WeaponModelLoader::ChangeWeaponNode(Task& task, std::string_view holdPosition)
{
    if (!task.modelObj) return;
    if (task.hang.hangOnRoot)
        SetAfloat(task, holdPosition);
    else if (!holdPosition.empty())
        HangOnBone(task, holdPosition);
}

void WeaponModelLoader::HangOnBone(Task& task, std::string_view boneName)
{
    const Ref<Transform> bone = task.piece->FindHangBone(boneName);
    if (!bone) return GameLog::LogWarning(Tag, Format("Bone {0} not found!", boneName));
    Transform& node = task.piece->transform();
    PlaceUnder(node, bone.Get(), task.item.modelScale);
    // Forced offset and angle apply only while the weapon is not held; a held one meets the bone's
    // anchor instead.
    if (task.item.forceOffsetAndRot && !slots[task.slot].isHeld) {
        node.SetLocalPosition(task.hang.offset);
        node.SetLocalEulerAngles(task.hang.eulerAngle);
    } else {
        MeetAnchor(node, boneName);
    }
    // There may be no chain on the bone; passing null still withdraws the weapon from the chain it
    // hung on before.
    task.ExcludeFrom(bone->gameObject().GetComponent<DynamicBoneBuiltin>());
}

/// It becomes a sibling of the model root's parent, so that it no longer moves with the model.
void WeaponModelLoader::SetAfloat(Task& task, std::string_view attachBone)
{
    Transform& node = task.piece->transform();
    Transform* carrier = modelView->modelRoot->parent();
    const Vector3 offset = task.hang.offset * task.item.modelScale;
    // Parented under the carrier just to measure the offset in its space: offset 1 at scale 2 puts
    // the node at local 2. SetParent with true then keeps that world pose while the parent changes
    // to the carrier's own, or to none.
    PlaceUnder(node, carrier, task.item.modelScale);
    node.SetLocalPosition(offset);
    node.SetParent(carrier ? carrier->parent() : nullptr, true);

    const auto view = task.swView = ComponentEx::GetOrAddComponent<SecondaryWeaponView>(node);
    const auto skin = task.modelObj->InChildren<SkinnedMeshRenderer>(true);
    if (const auto shadows = AppFacade::shadowManager) {
        shadows->RegisteShadowModel(view->Id(), &node, nullptr);
        shadows->SetLowShadowEnable(view->Id(), false);
        shadows->AddModelRenderer(view->Id(), skin.Get());
    }
    modelView->skeletonView->effectReplaceMesh = skin;
    const bool canAttach = !task.hang.attachHp.empty() || !task.hang.hangHp.empty();
    view->Init(entity().Get(), task.slot, offset, task.item.secondAnim, task.item.fullAnim, canAttach, attachBone);
}

void WeaponModelLoader::EndFloating(Task& task)
{
    Ref<SkinnedMeshRenderer>& replacement = modelView->skeletonView->effectReplaceMesh;
    // Another floating weapon may have set this field since, so it is cleared just when it still
    // holds this one's skin.
    if (task.modelObj && replacement == task.modelObj->InChildren<SkinnedMeshRenderer>(true)) replacement = nullptr;
    if (!task.swView) return;
    if (AppFacade::shadowManager) AppFacade::shadowManager->UnregisteShadowModel(task.swView->Id());
    std::exchange(task.swView, nullptr)->Clear();
}

// ---- Visibility

void WeaponModelLoader::SetWeaponVisible(int weaponId, bool active)
{
    // The slot stores the wish, not the result. Under SetModelVisible(false) a weapon with
    // isVisible true gets shows false, and SetModelVisible(true) brings it back; one with
    // isVisible false stays hidden.
    const bool shows = active && isRootVisible;
    for (const Held<Task>& model : ModelsOf(weaponId)) model->modelObj->SetActive(shows);
    if (!IsSlot(weaponId)) return;
    slots[weaponId].isVisible = active;
    if (const Held<Task> weapon = ModelOf(weaponId); weapon && weapon->swView) weapon->swView->onChangeActive(weaponId, shows);
}

void WeaponModelLoader::SetModelVisible(bool visible)
{
    isRootVisible = visible;
    for (const int slot : {0, 1}) SetWeaponVisible(slot, slots[slot].isVisible);
}

// ---- Floating weapons

void WeaponModelLoader::ChangeSwStatus(int weaponId, bool attach, bool forceRefresh)
{
    if (IsSlot(weaponId) && std::exchange(slots[weaponId].isAttached, attach) == attach && !forceRefresh) return;
    // The flag waits in the slot while nothing floats; OnWeaponModelLoaded hands it to the new
    // view.
    if (const Held<Task> model = ModelOf(weaponId); model && model->swView) model->swView->SetInAttachStatus(attach);
}

void WeaponModelLoader::RestoreSecondWeaponPosition(Vector3 position)
{
    for (const Slot& slot : slots) {
        if (slot.weapon && slot.weapon->swView) slot.weapon->swView->RestorePosition(position);
    }
}

void WeaponModelLoader::SetSWForceRealTimeShadow(bool enable)
{
    // The setting is not remembered, so a weapon set afloat later does not receive it from here.
    for (const Slot& slot : slots) {
        if (slot.weapon && slot.weapon->swView && AppFacade::shadowManager)
            AppFacade::shadowManager->SetForceRealTimeShadow(slot.weapon->swView->Id(), enable, false);
    }
}

}

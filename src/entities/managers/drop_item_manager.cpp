/*
 * Keeps a view for each dropped item and takes it from its fall to its pick-up. CreateDropItem
 * reads the script's array, borrows template and model from the instance cache, hooks the view's
 * four events and stores it; DelayDrop then adds the effects and starts the fall. CommonUpdate
 * advances the views, and their events come back to the handlers at the end, which return parts to
 * the cache and tell the scripts.
 */
#include "entities/managers/drop_item_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "core/text.h"
#include "entities/kinds/drop_item_view.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/scene/game_object.h"
#include "resources/caches/instance_cache.h"
#include "script/lua_jit_arr_access.h"
#include "ui/hud/plates/top_logo.h"

namespace Draxen::Manager
{

using Game::DropItemView;
using Load::InstanceCache;
using Load::InstanceItem;

namespace
{

// Counting goes on from 2, so Quality is slot 4, and the position begins at 6.
enum Slot { EntityId = 2, ModelId, Quality, StayGroundTime, Position };  // the first has the item's name

constexpr std::string_view TEMPLATE_PATH = "adapter/actors/DropItem.prefab";
constexpr std::string_view MOD_FORMAT = "character/{0}/prefabs/{0}_skeleton.prefab";
constexpr int EFFECT_FOLLOW_OFFST = 6;  // from the number of the ground effect to that of the trail

std::string EffectPath(int64_t number)
{
    // The number is padded to two digits: quality 3 gives ef_wupin_03 on the ground and, 6 further
    // on, ef_wupin_09 for the trail.
    return Format("effect/prefabs/npc/ef_wupin_{0:D2}.prefab", number);
}

Held<InstanceItem> InitDropPart(std::string_view assetPath, Transform* parent, bool isActive)
{
    const Held<InstanceItem> part = InstanceCache::Instance().Get(assetPath);
    if (!part) {
        GameLog::DevError("InitDropPart Failed, assetPath: {0}", assetPath);
        return nullptr;
    }
    // A reused instance may still have the place of its last use, so it is reset below its new
    // parent.
    part->target->SetParent(parent);
    part->target->SetLocalRotation({});
    part->target->SetLocalPosition(Vector3::Zero);
    part->targetObj->SetActive(isActive);
    return part;
}

void GiveBack(Held<InstanceItem>& part, InstanceCache::ReturnOption option = InstanceCache::ReturnOption::Deactive)
{
    // The slot is emptied as the part goes back, so giving back twice does nothing. That lets
    // GiveAllBack run both when an item is acquired and when it is destroyed.
    if (part) InstanceCache::Instance().Return(std::exchange(part, nullptr), option);
}

/// The root object stays with the view, and ends with it.
void GiveAllBack(DropItemView& view)
{
    GiveBack(view.modelItem);
    GiveBack(view.groundFxItem);
    GiveBack(view.followFxItem);
    GiveBack(view.item, InstanceCache::ReturnOption::DetachGO);
}

}

void DropItemManager::Destroy()
{
    // Cleared first, so that the scripts aren't told of items that go with the manager.
    OnGround = OnFollow = OnAquire = OnRemove = nullptr;
    for (const auto& [id, view] : viewSet) {
        GiveAllBack(*view);
        if (view->gameObject) DestroyLater(view->gameObject.Get());
    }
    viewSet.Clear();
    toRemove.clear();
}

void DropItemManager::CommonUpdate()
{
    for (const auto& [id, view] : viewSet) {
        if (view->IsLive())
            view->OnUpdate();
        else
            toRemove.push_back(id);  // it has gone with its scene
    }
    // Removal waits until here because OnDestroyCallback erases from the set that the loop above
    // walks. Each id is popped before its removal, so ids added meanwhile are handled too, and one
    // listed twice finds no view the second time.
    while (!toRemove.empty()) {
        const int id = toRemove.front();
        toRemove.pop_front();
        RemoveDropItem(id);
    }
}

Ref<Transform> DropItemManager::CreateDropItem(LuaCSMemory::LuaJitArrAccess* data)
{
    const auto me = AppFacade::me();
    if (!data || !me || !me->positionAgent) return nullptr;
    const Vector3 position = data->GetVector3(Position);  // the last slots first: a short array throws before anything is taken

    const Held<InstanceItem> item = InstanceCache::Instance().Get(TEMPLATE_PATH);
    if (!item) {
        GameLog::Error("CreateDropItem Failed, assetPath: {0}", TEMPLATE_PATH);
        return nullptr;
    }
    const Ref<Transform> root = item->target;
    root->SetLocalPosition(position);

    const auto view = Make<DropItemView>(item->targetObj.Get());
    view->positionAgent = root;
    view->item = item;
    view->entityId = data->GetInt(EntityId);
    view->target = me->positionAgent;
    // With -1 the view keeps the time it was made with.
    if (const float seconds = data->GetFloat(StayGroundTime); seconds != -1) view->stayGroundTime = seconds;
    // Id 0 means no model, and 12 gives character/12/prefabs/12_skeleton.prefab. A part that can't
    // be had is logged and left null, and the item still drops.
    if (const int modelId = data->GetInt(ModelId)) view->modelItem = InitDropPart(Format(MOD_FORMAT, modelId), root.Get(), true);
    view->OnStayGround.Add(this, &DropItemManager::OnStayGround);
    view->OnStartFollow.Add(this, &DropItemManager::OnStartFollowTarget);
    view->OnAcquire.Add(this, &DropItemManager::OnAcquireItem);
    view->OnDestroyCallback.Add(this, &DropItemManager::OnDestroyCallback);

    viewSet.Set(view->gameObject.Id(), view);
    // The view has to be in the set by now, or IsKept would end the routine. The quality is read
    // here, so later frames don't need the script's array.
    AppFacade::coroutineManager->BeginCoroutine(DelayDrop(data->GetInt(Quality), view));
    return root;
}

/// Takes one effect a frame, then lets the item fall.
Routine DropItemManager::DelayDrop(int quality, Held<DropItemView> view)
{
    co_await NextFrame{};
    // The item may have gone during the wait, and a part taken after that would have nobody to
    // give it back.
    if (!IsKept(*view)) co_return;
    view->groundFxItem = InitDropPart(EffectPath(quality), view->transform.Get(), false);

    co_await NextFrame{};
    if (!IsKept(*view)) co_return;
    view->followFxItem = InitDropPart(EffectPath(int64_t{quality} + EFFECT_FOLLOW_OFFST), view->transform.Get(), false);
    if (view->followFxItem) {
        // True finds the trail although its part is still inactive. Points from an earlier use
        // would draw a streak to the new place.
        if (const auto trail = view->followFxItem->targetObj->InChildren<TrailRenderer>(true)) trail->Clear();
    }
    view->StartDrop();
}

bool DropItemManager::IsKept(const DropItemView& view) const
{
    return view.IsLive() && viewSet.Contains(view.gameObject.Id());
}

void DropItemManager::AddToplogo(Transform* dropItemTrans, TopLogos::TopLogo* toplogo)
{
    const Held<DropItemView> view = dropItemTrans ? viewSet.Get(dropItemTrans->gameObject().Id()) : nullptr;
    if (!view) return;
    view->toplogo = toplogo;
    // OnStayGround shows the logo on landing; this covers one that is attached later.
    if (toplogo) toplogo->SetVisible(view->isOnGround());
}

void DropItemManager::RemoveDropItem(int id)
{
    // The set is left to OnDestroyCallback, and an unknown id does nothing.
    if (const Held<DropItemView> view = viewSet.Get(id)) view->OnDestroyEntity();
}

// ---- What the items report. The scripts come last: one that fails leaves nothing undone.

void DropItemManager::OnStayGround(DropItemView* view)
{
    if (view->toplogo) view->toplogo->SetVisible(true);
    for (const Held<InstanceItem>& effect : {view->groundFxItem, view->followFxItem}) {
        if (effect && effect->targetObj) effect->targetObj->SetActive(true);
    }
    OnGround(view->entityId);
}

void DropItemManager::OnStartFollowTarget(DropItemView* view)
{
    // The root and the trail effect stay, since the view still has its way to the target ahead.
    GiveBack(view->modelItem);
    GiveBack(view->groundFxItem);
    view->toplogo = nullptr;
    OnFollow(view->entityId);
}

void DropItemManager::OnAcquireItem(DropItemView* view)
{
    GiveAllBack(*view);
    // Only queued, as this can be called from OnUpdate while CommonUpdate walks the set; the queue
    // is emptied right after that loop.
    toRemove.push_back(view->gameObject.Id());
    OnAquire(view->entityId);
}

void DropItemManager::OnDestroyCallback(DropItemView* view)
{
    GiveAllBack(*view);
    view->toplogo = nullptr;
    // The view is still read after this, so the caller has to hold it, as RemoveDropItem does with
    // its own Held.
    viewSet.Remove(view->gameObject.Id());
    OnRemove(view->entityId);
}

void DropItemManager::Describe(TypeBuilder<DropItemManager>& t)
{
    t.Name("Draxen.Manager.DropItemManager").Base<DZ::Core::BaseManager>();
    t.Method("CreateDropItem", &DropItemManager::CreateDropItem);
    t.Method("AddToplogo", &DropItemManager::AddToplogo);
    t.Field<Access::Write>("OnGround", &DropItemManager::OnGround);
    t.Field<Access::Write>("OnFollow", &DropItemManager::OnFollow);
    t.Field<Access::Write>("OnAquire", &DropItemManager::OnAquire);
    t.Field<Access::Write>("OnRemove", &DropItemManager::OnRemove);
}

static const Registered<DropItemManager> registered;

}

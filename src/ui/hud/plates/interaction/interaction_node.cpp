/*
 * Builds a plate's interaction node and passes its place, texts and scale on to the near icon and
 * the item nodes, which are loaded only when first needed. What the plate sets is also cached
 * here, so that Adopt can bring a child that is loaded later up to date. Parts are hidden by a
 * scale of zero, which UpdateScale works out from the shared flags. RefreshNear and
 * RefreshInteractive fill the children from the entries, and OnClickInteraction turns a touch into
 * an action of the player.
 */
#include "ui/hud/plates/interaction/interaction_node.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/clip_player.h"
#include "host/scene/time.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/top_logo_manager.h"

#include <algorithm>

namespace Draxen::TopLogos
{

TopLogoRecycleObjectPool<InteractionNode> InteractionNode::pool;

template <class F>
void InteractionNode::ForEachChild(F&& visit) const
{
    if (nearNode && nearNode->root()) visit(*nearNode);
    for (const Held<InteractiveNode>& node : interactiveNodes) {
        if (node && node->root()) visit(*node);
    }
}

// ---- Life

bool InteractionNode::Load()
{
    // Keeps the node at scale zero until the first SetPosition, so that it isn't seen at an old
    // place.
    initedPos = false;
    const Loading loading = LoadInstance(TopLogoConst::INTERACTION_ITEM_PATH);
    // A kept instance still has its parts, so they are looked up only in a new one.
    if (loading != Loading::New) return loading == Loading::Kept;
    FindName(root()->Find("NameGo"));
    nameClip = NodeClip(nameNode->gameObject().GetComponent<ClipPlayer>());
    clickEffect = ComponentAt<GUIs::UIPlayEffect>(root(), "Effect");
    return true;
}

void InteractionNode::Recycle()
{
    // Comes first, while the children are still held, so that UpdateScale reaches them as well.
    SetVisible(false);
    if (clickEffect && (clickEffect->isLoading() || clickEffect->transform().childCount() > 0)) clickEffect->Play(false);
    Idle();
    alphaIndex.Release();
    topLogoAlphaIndex = 0;
    for (Held<InteractiveNode>& slot : interactiveNodes) {
        if (const auto node = std::exchange(slot, nullptr)) node->Unload();
    }
    NearNode::pool.Recycle(std::exchange(nearNode, nullptr));
    nameClip.StopAtStart();
    curState = InteractionState::None;
    interactiveCount = curShowingInteractiveCount = 0;
    nearAni = interactiveAni = {};
}

void InteractionNode::Unload()
{
    Recycle();
    UnloadInstance();
}

void InteractionNode::SetEntityId(uint32_t entityId)
{
    entityIdStr = std::to_string(entityId);
    root()->gameObject().name = entityIdStr;
    ForEachChild([&](InteractionPart& child) { child.root()->gameObject().name = entityIdStr; });
}

void InteractionNode::SetTotalAlphaIndex(int totalIndex)
{
    // The texts let go of the index before it is released, because the table may then give it to
    // somebody else. Releasing it before NewMember also lets a full table hand the same one out
    // again.
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, 0);
    alphaIndex.Release();
    topLogoAlphaIndex = totalIndex;
    alphaIndex = AlphaIndex::NewMember(totalIndex);
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, alphaIndex);
}

// ---- Place and texts

void InteractionNode::SetPosition(Vector3 position)
{
    cachedPos = position;
    if (root()) root()->SetPosition(position);
    ForEachChild([&](InteractionPart& child) { child.root()->SetPosition(position); });
    if (!std::exchange(initedPos, true)) UpdateScale();
}

void InteractionNode::SetScale(Vector3 scale)
{
    cachedScale = scale;
    UpdateScale();
}

void InteractionNode::SetVisible(bool shown)
{
    visible = shown;
    UpdateScale();
}

void InteractionNode::UpdateScale() const
{
    const auto show = [this](const InteractionPart& part, bool isAllowed) {
        Hud::SetScaleOf(part.root(), isAllowed && part.visible && visible && initedPos ? cachedScale : Vector3::Zero);
    };
    show(*this, true);
    if (nearNode) show(*nearNode, true);
    for (const Held<InteractiveNode>& node : interactiveNodes) {
        if (node) show(*node, TopLogoManager::visibleInPhotographCapture && !forceHideItem);
    }
}

void InteractionNode::SetNameTitle(std::string_view newName, std::string_view newTitle)
{
    curName = newName;
    curTitle = newTitle;
    RefreshNameTitle(curName, curTitle);
    ForEachChild([&](InteractionPart& child) { child.RefreshNameTitle(curName, curTitle); });
}

void InteractionNode::SetNameTitleVisible(bool shown)
{
    nameTitleVisible = shown;
    Hud::ShowByScale(name, shown);
    Hud::ShowByScale(title, shown);
    ForEachChild([&](InteractionPart& child) { child.SetNameVisible(shown); });
}

void InteractionNode::SetForceHideItem(bool hide)
{
    forceHideItem = hide;
    UpdateScale();
    ForceSampleAnimation();
}

void InteractionNode::UpdateInteractiveNameVisible() const
{
    for (const Held<InteractiveNode>& node : interactiveNodes) {
        if (node) node->UpdateInteractiveNameVisible();
    }
}

// ---- The near icon and the items

void InteractionNode::Adopt(InteractionPart& child) const
{
    child.root()->gameObject().name = entityIdStr;
    child.root()->SetPosition(cachedPos);
    child.RefreshNameTitle(curName, curTitle);
    child.SetNameVisible(nameTitleVisible);
    child.visible = true;
    // Reaches the child only through the member that holds it, so the caller must have stored it
    // there before.
    UpdateScale();
}

bool InteractionNode::LoadNearNode()
{
    if (nearNode) return true;
    const Held<NearNode> node = NearNode::pool.Get();
    if (!node->Load()) return false;
    nearNode = node;
    node->SetTotalAlphaIndex(topLogoAlphaIndex);
    Adopt(*node);
    SampleNear();
    return true;
}

void InteractionNode::RefreshNear(std::span<const InteractionInfo> entries)
{
    if (!LoadNearNode()) return;
    int icon = 0;
    float nearDis = 0, visibleDis = 0;
    for (const InteractionInfo& entry : entries) {
        // An unlocked entry replaces the icon found so far, a locked one only fills in while there
        // is none: a locked 5, an unlocked 7 and a locked 9 give 7.
        if (icon == 0 || !entry.isLock) icon = entry.icon;
        nearDis = std::max(nearDis, entry.nearDis);
        visibleDis = std::max(visibleDis, entry.visibleDis);
    }
    if (icon > 0) nearNode->Refresh(icon, visibleDis, nearDis);
}

void InteractionNode::UpdateNear(float distance) const
{
    if (nearNode) nearNode->UpdateDistance(distance);
}

InteractiveNode* InteractionNode::NodeFor(int count) const
{
    return count > 0 ? interactiveNodes[static_cast<size_t>(count - 1)].Get() : nullptr;
}

InteractiveNode* InteractionNode::LoadInteractiveNode(int count)
{
    // Slot 0 holds the node for one item, so the count must lie between 1 and
    // INTERACTIVE_MAX_COUNT.
    Held<InteractiveNode>& node = interactiveNodes[static_cast<size_t>(count - 1)];
    if (node) return node.Get();
    node = InteractiveNode::Get(count);
    if (!node) return nullptr;
    node->SetTotalAlphaIndex(topLogoAlphaIndex);
    Adopt(*node);
    node->UpdateInteractiveNameVisible();
    ShowItems(*node, false);  // until it is sampled, which waits for a running animation
    return node.Get();
}

void InteractionNode::RefreshInteractive(std::span<const InteractionInfo> entries)
{
    const auto offered = std::ranges::count_if(entries, &InteractionInfo::isOffered);
    // With five on offer, the node for three is used.
    interactiveCount = static_cast<int>(std::min<ptrdiff_t>(offered, TopLogoConst::INTERACTIVE_MAX_COUNT));
    InteractiveNode* const node = interactiveCount > 0 ? LoadInteractiveNode(interactiveCount) : nullptr;
    // With nothing on offer the old items stay as they are until PlayAni or CheckInteractionAniEnd
    // samples the new count.
    if (!node) return;
    SamepleInteractive(interactiveCount);
    node->Refresh(entries);
    // During an animation the change of count waits for CheckInteractionAniEnd.
    if (!interactiveAni.isPlaying) SampleAllInteractive(false);
}

// ---- Touches

void InteractionNode::OnClickInteraction(uint32_t entityId, const GameObject& touched) const
{
    constexpr int NEAR_ICON_ID = -1;

    // Touches are ignored until the items' animation has run its time.
    if (Time::time < interactiveAni.endTime) return;
    int id = 0;
    // The icon stays loaded in other states too, but counts as touched only in Near.
    if (nearNode && nearNode->touchedPart().Get() == &touched.transform() && curState == InteractionState::Near)
        id = NEAR_ICON_ID;
    for (const Held<InteractiveNode>& node : interactiveNodes) {
        if (const InteractiveItem* const item = node ? node->ItemOf(touched) : nullptr) id = item->id;
    }
    if (id == 0) return;
    PlayClickEffect(touched.transform().position());
    // NEAR_ICON_ID goes out in the same way as an item's id. Without a main player only the effect
    // is seen.
    if (const auto me = AppFacade::me()) me->actionClickInteractive(static_cast<int>(entityId), id);
}

void InteractionNode::PlayClickEffect(Vector3 position) const
{
    if (!clickEffect) return;
    clickEffect->transform().SetPosition(position);
    // Ended before it starts again, as it may still be running from the last touch.
    clickEffect->Play(false);
    clickEffect->Play(true);
}

}

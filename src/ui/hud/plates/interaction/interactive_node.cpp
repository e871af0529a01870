/*
 * Shows touchable interactions on a plate, using a template made for their number. Get builds a
 * node and loads it; Refresh then fills the items with the offers, SetTotalAlphaIndex ties their
 * texts to the fading, and ItemOf finds the item behind a touched object. The list of items links
 * these steps: Load fills it in the order of the template's numbered nodes, and Unload empties it.
 */
#include "ui/hud/plates/interaction/interactive_node.h"

#include "core/text.h"
#include "host/animation/clip_player.h"
#include "host/physics/collider.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/top_logo_manager.h"

#include <algorithm>

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

void InteractiveItem::Refresh(const InteractionInfo& entry)
{
    id = entry.id;
    icon->SetText(Format(TOPLOGO_INTERACTION_ICON_FORMAT, entry.icon));
    Hud::ShowByScale(mask, entry.isLock);
    if (text) text->SetText(entry.name);
}

Held<InteractiveNode> InteractiveNode::Get(int itemCount)
{
    const auto node = Make<InteractiveNode>();
    // Counts above the maximum get the largest template.
    return node->Load(std::min(itemCount, INTERACTIVE_MAX_COUNT)) ? node : nullptr;
}

bool InteractiveNode::Load(int count)
{
    if (LoadInstance(Format(INTERACTIVE_ITEM_PATH_FORMAT, count)) == Loading::Failed) return false;

    const Ref<Transform> posOffsetNode = root()->Find("PosOffset");
    for (int n = 1; n <= count; ++n) {
        const Ref<Transform> item = posOffsetNode->Find(Format("Item{0}", n));
        items.push_back({.root = item,
                         .mask = item->Find("Mask"),
                         .icon = ComponentAt<HeadTextMesh>(item, "Icon"),
                         .text = ComponentAt<HeadTextMesh>(item, "Text"),
                         .collider = item->gameObject().GetComponent<Collider>()});
    }
    // Only the template for a single item is searched for a name and title.
    if (count == 1) FindName(posOffsetNode->Find("NameArea"));

    const Ref<ClipPlayer> ani = posOffsetNode->gameObject().GetComponent<ClipPlayer>();
    toNearClip = {ani, Format(INTERACTIVE_TO_NEAR_ANI_NAME_FORMAT, count)};
    fromNearClip = {ani, Format(INTERACTIVE_FROM_NEAR_ANI_NAME_FORMAT, count)};
    hideClip = {ani, Format(INTERACTIVE_HIDE_ANI_NAME_FORMAT, count)};
    return true;
}

void InteractiveNode::Unload()
{
    Idle();
    // Has to run while the items still exist, since it reaches the colliders through them; the
    // instance then goes back with its colliders off.
    SetEnableCollider(false);
    items.clear();
    UnloadInstance();
}

void InteractiveNode::SetTotalAlphaIndex(int totalIndex)
{
    // Starts every text at 0, so that with several items the texts outside them end up at 0.
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, 0);
    TextMeshList meshes;
    for (InteractiveItem& item : items) {
        item.alphaIndex = AlphaIndex::NewMember(totalIndex);
        (items.size() == 1 ? root() : item.root)->gameObject().Collect(meshes, true);  // a single item fades with the name
        SetOnAll(meshes, &HeadTextMesh::SetAlphaIndex, item.alphaIndex);
    }
}

void InteractiveNode::Refresh(std::span<const InteractionInfo> entries)
{
    auto item = items.begin();
    for (const InteractionInfo& entry : entries) {
        // Entries that aren't offered use up no item: if the first and third of three are offered,
        // they fill items 0 and 1. Offers beyond the last item are dropped.
        if (entry.isOffered() && item != items.end()) (item++)->Refresh(entry);
    }
}

void InteractiveNode::UpdateInteractiveNameVisible() const
{
    for (const InteractiveItem& item : items) Hud::ShowByScale(item.text, TopLogoManager::showInteractiveName);
}

void InteractiveNode::SetEnableCollider(bool enable) const
{
    for (const InteractiveItem& item : items) {
        if (item.collider) item.collider->SetEnabled(enable);
    }
}

// Matches only an item's root, not an object below it. The pointer leads into the list and is
// valid until Unload.
const InteractiveItem* InteractiveNode::ItemOf(const GameObject& touched) const
{
    const auto found =
        std::ranges::find(items, &touched.transform(), [](const InteractiveItem& item) { return item.root.Get(); });
    return found != items.end() ? &*found : nullptr;
}

}

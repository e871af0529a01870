/*
 * Shows one icon on a plate and moves it with the player's distance. Load looks up the template's
 * nodes, Refresh sets the icon and the distances, and UpdateDistance then raises the node and
 * stretches its line. Recycle resets the node but keeps the instance, so a later Load finds it in
 * place; Unload also gives the instance back.
 */
#include "ui/hud/plates/interaction/near_node.h"

#include "core/text.h"
#include "host/animation/clip_player.h"
#include "host/physics/collider.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;
using Utility::MathUtil;

TopLogoRecycleObjectPool<NearNode> NearNode::pool;

bool NearNode::Load()
{
    const Loading loading = LoadInstance(NEAR_ITEM_PATH);
    // A kept instance still has its nodes and clips, so the lookups below are only for a new one.
    if (loading != Loading::New) return loading == Loading::Kept;

    aniNode = root()->Find("PosOffset");
    authoredPosition = aniNode->localPosition();
    collider = aniNode->gameObject().GetComponent<Collider>();
    icon = ComponentAt<HeadTextMesh>(aniNode, "IconArea/Icon");
    nearLine = aniNode->Find("Point/Line");
    FindName(aniNode->Find("NameArea"));

    const Ref<ClipPlayer> ani = aniNode->gameObject().GetComponent<ClipPlayer>();
    showClip = {ani, INTERACTION_ANI_NAME_NEAR_SHOW};
    hideClip = {ani, INTERACTION_ANI_NAME_NEAR_HIDE};
    toInteractiveClip = {ani, INTERACTION_ANI_NAME_NEAR_TO_INTERACTIVE};
    fromInteractiveClip = {ani, INTERACTION_ANI_NAME_NEAR_FROM_INTERACTIVE};
    return true;
}

void NearNode::Recycle()
{
    Idle();
    alphaIndices.clear();
    SetEnableCollider(false);
    visibleDis = nearDis = height = 0;
    // UpdateDistance overwrites the position, so the authored one is put back for the next user of
    // the instance.
    if (aniNode) aniNode->SetLocalPosition(authoredPosition);
    if (icon) icon->SetText("");
}

void NearNode::Unload()
{
    Recycle();
    UnloadInstance();
}

void NearNode::SetTotalAlphaIndex(int totalIndex)
{
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, 0);
    alphaIndices.clear();
    const auto newIndex = [&]() -> int { return alphaIndices.emplace_back(AlphaIndex::NewMember(totalIndex)); };
    const auto textAt = [&](std::string_view path) { return ComponentAt<HeadTextMesh>(aniNode, path); };

    // Taken first and given last: whatever still has index 0 after the six parts have got theirs
    // shares this one.
    const int restIndex = newIndex();
    TextMeshList iconArea;
    aniNode->Find("IconArea")->gameObject().Collect(iconArea, true);
    const Ref<HeadTextMesh> fill = textAt("IconArea/Fill");
    std::erase(iconArea, fill);
    for (const TextMeshList& part :
         {iconArea, {fill}, {textAt("NameArea/NameLine")}, {textAt("NameArea/NamePoint")}, {textAt("Point")}, {name, title}})
        SetOnAll(part, &HeadTextMesh::SetAlphaIndex, newIndex());
    for (const Ref<HeadTextMesh>& mesh : textMeshList) {
        if (mesh->alphaIndex() == 0) mesh->SetAlphaIndex(restIndex);
    }
}

void NearNode::Refresh(int iconId, float visibleDistance, float nearDistance)
{
    icon->SetText(Format(TOPLOGO_INTERACTION_ICON_FORMAT, iconId));
    visibleDis = visibleDistance;
    nearDis = nearDistance;
}

void NearNode::UpdateDistance(float distance)
{
    // Both distances are 0 after Recycle, which keeps an unused node still until Refresh.
    if (visibleDis <= 0 || nearDis <= 0 || !root()) return;
    const float farDis = TopLogoManager::distances().visibleDistance;
    // With near 4 and far 20, a distance of 12 gives 0.5: the node stands midway between its two
    // heights, and the line has half its length.
    const float t = nearDis < farDis ? Mathx::InverseLerp(nearDis, farDis, distance) : 0;
    const float newHeight = Mathx::Lerp(TopLogoManager::nearNearHeight, TopLogoManager::nearFarHeight, nearDis < farDis ? t : 1);
    if (!MathUtil::Approximately(height, newHeight)) {
        height = newHeight;
        aniNode->SetLocalPosition({0, height, 0});
    }
    // The scale starts at -1, outside the range of 0 to 1, so the first update writes it.
    if (!MathUtil::Approximately(scale, t)) {
        scale = t;
        Hud::SetScaleOf(nearLine, {1, t, 1});
    }
}

void NearNode::SetEnableCollider(bool enable) const
{
    if (collider) collider->SetEnabled(enable);
}

}

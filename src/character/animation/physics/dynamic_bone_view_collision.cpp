/*
 * Sets up what the chains collide with. Panels of the lower body are linked to one another once
 * per outfit, when high collision is on and either the outfit or the forced switch asks for links.
 * Colliders of outside objects are remembered by the object's id, so that the same ones can be
 * taken off the chains later. Changes to colliders end in a queued pass of the view, which decides
 * anew which chains run.
 */
#include "character/animation/physics/dynamic_bone_physic_util.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/model/model_nodes.h"
#include "core/game_log.h"
#include "host/physics/dynamic_bone.h"

#include <algorithm>

// What the chains collide with: one another, the body, and things that the character sits on.

namespace Draxen::DynamicBone
{

static bool NameHolds(const Component& component, std::string_view text)
{
    return component.name().find(text) != std::string::npos;
}

/// A target is the first panel whose name holds the target's. A neighbour that is no target is left out.
static void LinkPanels(const DynamicBoneView::Chains& panels, const std::vector<DynamicBoneLinkCollisionBoneData>& links)
{
    // All targets are gathered before any link is made, so a panel can link to one that is listed
    // after it. With A linked to B and B to A, each ends up in the other's list; a neighbour C
    // that heads no link of its own is dropped.
    NameMap<Ref<DynamicBoneBuiltin>> targets;
    for (const auto& link : links) {
        const auto panel =
            std::ranges::find_if(panels, [&](const auto& chain) { return NameHolds(*chain, link.targetBoneName); });
        if (panel != panels.end()) targets[link.targetBoneName] = *panel;
    }
    for (const auto& link : links) {
        if (!targets.contains(link.targetBoneName)) continue;
        DynamicBoneBuiltin& panel = *targets[link.targetBoneName];
        // If two target names lead to the same panel, the later link replaces the neighbours of
        // the earlier one.
        panel.linkCollisionList.clear();
        for (const std::string& neighbour : link.linkBoneNames) {
            if (targets.contains(neighbour)) panel.linkCollisionList.push_back(targets[neighbour]);
        }
        panel.linkCollisionEnable = true;
        panel.vituralParticleCount = 0;
        panel.horiVituralParticleWidth = 0;
    }
}

void DynamicBoneView::SetHighCollision(bool enable)
{
    if (std::exchange(isHighCollision_, enable) == enable) return;
    RefreshCollisionSwitch();
    SetupHighQualityCollision();
}

void DynamicBoneView::SetEnableLinkCollision(bool enable)
{
    if (enable == isForceLinkCollision) return;
    const auto data = DynamicBonePhysicUtil::GetDynamicBonePhysicData();
    // Without data that allows links for all, the switch keeps its value, in either direction.
    if (!data || !data->enableLinkCollisionForAll) return;
    isForceLinkCollision = enable;
    SetupHighQualityCollision();
}

void DynamicBoneView::RefreshCollisionSwitch()
{
    ForEachChain(Type::ALL, [&](DynamicBoneBuiltin& chain) {
        // Links need high collision and one of the two wishes; virtual collision needs high
        // collision alone.
        chain.linkCollisionEnable = isHighCollision_ && (isEnableLinkCollison || isForceLinkCollision);
        chain.virtualCollisionEnable = isHighCollision_;
    });
}

void DynamicBoneView::SetupHighQualityCollision()
{
    // During a countdown only the lower body's own turn may link, so 5, 4, 3 and 1 wait, while 2
    // and the idle 0 go on.
    const bool waitsForItsTurn = pendingType >= Type::TYPE_START && pendingType != Type::LOWER_BODY;
    if (!isHighCollision_ || isAlreadySetupLinkCollision || waitsForItsTurn || ListOf(Type::LOWER_BODY).empty()) return;
    // The setup isn't marked as done here, so a later wish for links can still be met.
    if (!isEnableLinkCollison && !isForceLinkCollision)
        return ForEachChain(Type::LOWER_BODY, [](DynamicBoneBuiltin& chain) { chain.linkCollisionList.clear(); });

    const auto data = DynamicBonePhysicUtil::GetDynamicBonePhysicData();
    const auto* outfit = data ? data->GetClothEnableData(physiqueId, bodyModelId) : nullptr;
    // Also leaves the setup open, and the next call tries again.
    if (!outfit) return;
    LinkPanels(LiveChains({Type::LOWER_BODY}), outfit->linkCollisions);
    isAlreadySetupLinkCollision = true;
}

void DynamicBoneView::AddCollider(Transform* parentTran, const std::vector<int>& types)
{
    if (!parentTran || !isInitiliaze) return;
    Colliders found = Game::ComponentsBelow<DynamicBoneCollider>(parentTran->gameObject(), Game::Search::All);
    GameLog::Debug("坐上物体： {0} DynamicBone碰撞体数量： {1}", parentTran->name(), found.size());
    // Leaves before the map is touched, so an object without colliders gets no entry.
    if (found.empty()) return;

    Colliders& known = outsideColliders[parentTran->Id()];
    // Colliders already known for this object are not handed out again, even if the call names
    // other kinds.
    std::erase_if(found, [&](const auto& collider) { return std::ranges::count(known, collider) > 0; });
    known.insert(known.end(), found.begin(), found.end());
    ChangeColliders(found, types, &DynamicBoneBuiltin::AddCollider);
}

void DynamicBoneView::RemoveCollider(Transform* parentTran, const std::vector<int>& types)
{
    if (!parentTran || !isInitiliaze) return;
    // Works from the remembered list, not from a new search, and forgets it. `types` should
    // therefore cover the kinds given to `AddCollider`, or the others keep the colliders.
    if (const auto known = outsideColliders.extract(parentTran->Id()))
        ChangeColliders(known.mapped(), types, &DynamicBoneBuiltin::RemoveCollider);
}

void DynamicBoneView::ChangeColliders(const Colliders& changed, const std::vector<int>& types,
                                      void (DynamicBoneBuiltin::*change)(DynamicBoneCollider*))
{
    // Walks the kinds rather than `types`, so a kind named twice is handled once, and `ALL` or an
    // unknown number matches nothing.
    for (int type = Type::TYPE_START; type <= Type::TYPE_END; ++type) {
        if (std::ranges::count(types, type) == 0) continue;
        ForEachChain(type, [&](DynamicBoneBuiltin& chain) {
            // Skips just this chain. For a listed one, the call also refreshes its exclusions.
            if (IsOfBody(type) && !IsContaintInFashionWhiteList(chain.name(), &chain)) return;
            for (const auto& collider : changed) (chain.*change)(collider.Get());
            chain.colliderOn = true;
            chain.UpdateCollidersRaw();
        });
    }
    // Disables all chains at once; those that may run come back kind by kind in `LateUpdate`.
    DelayUpdateDynamicBone(true, Type::ALL);
}

void DynamicBoneView::SetColliderScale(float scale, const std::vector<std::string>& colldierFilter)
{
    // Only the colliders given to `Initialize` are scaled, not those of outside objects. With a
    // filter of "Leg", a collider named "Leg_L" keeps its scale.
    for (const auto& collider : ownColliders) {
        if (collider && std::ranges::none_of(colldierFilter, [&](const std::string& text) { return NameHolds(*collider, text); }))
            collider->radiuScale = scale;
    }
}

}

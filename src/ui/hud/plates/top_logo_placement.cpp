/*
 * Finds the world point of a plate and turns it into a position, scale and alpha on the interface.
 * The anchor supplies the point; UpdateToplogoPosition then projects and scales it here, while
 * OnGetUpdateToplogoPositionOutputData takes over results that were computed elsewhere. Both set a
 * target through GlideTo, and TickUIPos moves the plate there over the following calls.
 * placement.forceUpdate makes the glide a jump, and each step clears it only after GlideTo has
 * read it.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/render/camera.h"
#include "host/scene/random.h"
#include "ui/hud/plates/interaction/interaction_node.h"
#include "ui/hud/plates/position_jobs.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen::TopLogos
{

using Entites::Entity;
using Utility::MathUtil;

// ---- The anchor

void TopLogo::ResetAttachInfo()
{
    anchor.headNode = anchor.holdTransform = nullptr;
    anchor.attachEntityId = 0;
    // Without this the next step could pass the plate over as still, or let it glide across the
    // screen to its new anchor.
    placement.forceUpdate = true;
}

void TopLogo::AttachEntity()
{
    if (const Ref<Entity> entity = AppFacade::entityManager->GetEntity(entityId_))
        AttachNodeTransform(entity->headNode().Get(), *entity);
}

void TopLogo::AttachNodeTransform(Transform* headNode, Entity& entity)
{
    anchor.headNode = headNode;
    anchor.attachEntityId = entity.id;
    anchor.lastPosition = headNode ? headNode->position() : entity.GetPositionVec3();
    // Kept for times when the entity has no head node: a head at height 1.8 above an entity at 0
    // gives 1.8, which Position() later adds to wherever the entity stands. With no head node now,
    // it is zero.
    anchor.headOffset = anchor.lastPosition - entity.GetPositionVec3();
}

Vector3 TopLogo::Anchor::PositionWithoutEntity() const
{
    // A held transform comes first, then the fixed point if no entity was ever attached, and last
    // the place where the missing entity was seen.
    if (holdTransform) return holdTransform->position();
    return attachEntityId == 0 ? fixedPosition : lastPosition;
}

Vector3 TopLogo::Anchor::Position() const
{
    const Ref<Entity> entity = attachEntityId != 0 ? AppFacade::entityManager->GetEntity(attachEntityId) : nullptr;
    const auto isHis = [&] {  // bodies are pooled, so the node may have gone to a stranger
        return entity && (headNode == entity->headNode() || (entity->transform && headNode->IsChildOf(*entity->transform)));
    };
    // lastPosition is written on each successful lookup, even from this const method, so that a
    // plate stays where its entity vanished.
    if (headNode && isHis()) return lastPosition = headNode->position();
    // A held transform also wins over an entity whose head node is no longer the remembered one.
    if (holdTransform || !entity) return PositionWithoutEntity();
    const Ref<Transform> head = entity->headNode();  // another one, while it changes its model
    return lastPosition = head ? head->position() : entity->GetPositionVec3() + headOffset;
}

Vector3 TopLogo::Anchor::PlatePosition() const
{
    const Vector3 position = Position() + offset;
    const Ref<Camera> camera = approachDisOffset > 0 ? Manager::CameraManager::worldCamera() : nullptr;
    // MoveTowards doesn't overshoot: a point 10 from the camera with an offset of 2 ends up 8
    // away, and one nearer than 2 ends at the camera itself.
    return camera ? Vector3::MoveTowards(position, camera->transform().position(), approachDisOffset) : position;
}

Vector3 TopLogo::GetCalPosition() const
{
    const Ref<Entity> entity = anchor.attachEntityId != 0 ? AppFacade::entityManager->GetEntity(anchor.attachEntityId) : nullptr;
    // Distances are measured from the entity itself, without the head's height, the offset or the
    // shift towards the camera.
    return entity ? entity->serverPos.XYZ() : anchor.PositionWithoutEntity();
}

Vector3 TopLogo::probedPosition() const
{
    // The jobs pass over occluded plates, which would never be found in the open again.
    return TopLogoManager::enableEcs ? anchor.PlatePosition() : placement.cachedPosition;
}

// ---- The position step

Vector3 TopLogo::GetUpdataToplogoPositionInputPos()
{
    if (!isPresent()) return {};
    if (TopLogoManager::testing) anchor.offset += {Random::Range(-10.0f, 10.0f), 0, Random::Range(-10.0f, 10.0f)};
    return anchor.PlatePosition();
}

void TopLogo::UpdateToplogoPosition(const Matrix4& worldToUi, double changeTime, Vector3 playerPos)
{
    if (!isPresent()) return;
    const Vector3 world = GetUpdataToplogoPositionInputPos();
    // Both must hold: with lastUpdatePosTime 5, a changeTime of 6 forces a new projection even for
    // a plate that hasn't moved, because its place on the screen may have changed.
    const bool isStill = placement.lastUpdatePosTime >= changeTime && MathUtil::Approximately(world, placement.cachedPosition);
    // A plate with an interaction node is not passed over, so that FollowDistance keeps telling
    // that node how far the player is.
    if (isStill && !placement.forceUpdate && !interaction.node) return;
    placement.lastUpdatePosTime = changeTime;
    placement.cachedPosition = world;

    const Hud::UiPoint point(worldToUi, world);
    // In a cutscene the depth before the camera stands in for the distance to the player.
    placement.dis2Player = TopLogoManager::inCutscene ? point.depth : Vector3::Distance(GetCalPosition(), playerPos);
    const auto scale = TopLogoManager::distances().ScaleAt(point.depth, placement.dis2Player, visibleInFar, forceHideDis);
    if (scale && !occlusion_) {
        placement.scale = *scale;
        SetScale(Vector3::One * *scale);
        GlideTo(point.position);
        FollowDistance();
        // The number keeps a size in the world, whatever the plate's scale.
        const float worldSize = TopLogoManager::lifetimeScale * TopLogoManager::lifetimeScaleDistance;
        // Dividing by the plate's scale cancels it: a worldSize of 20, a scale of 0.5 and a depth
        // of 10 give 4, and 4 * 0.5 is 2, the same as 20 / 10. A scale of zero would divide by
        // zero, so it gives 1.
        if (lifetime.go) UpdateLifetimePosAndScale(worldToUi, *scale > 0 ? worldSize / *scale / point.depth : 1);
    } else {
        // Hidden by scale alone; placement.scale keeps the last value at which the plate was
        // shown.
        SetScale(Vector3::Zero);
    }
    placement.forceUpdate = false;
}

void TopLogo::OnGetUpdateToplogoPositionOutputData(const ToplogoUpdatePositionData& data, const Matrix4& worldToUi)
{
    placement.dis2Player = data.dis2Player;
    if (data.outputScale > 0) placement.scale = data.outputScale;
    // Results are compared with the last ones taken over, so an unchanged plate costs no transform
    // writes. An interaction node gets them regardless.
    if (interaction.node || !MathUtil::Approximately(data.outputScale, placement.oldScale)) {
        placement.oldScale = data.outputScale;
        SetScale(Vector3::One * data.outputScale);
    }
    if (interaction.node || !MathUtil::Approximately(data.outputUiPos, placement.oldUIPos)) {
        placement.oldUIPos = data.outputUiPos;
        GlideTo(data.outputUiPos);
    }
    FollowDistance();
    if (lifetime.go) UpdateLifetimePosAndScale(worldToUi, placement.oldScale);
    placement.forceUpdate = false;
}

void TopLogo::FollowDistance()
{
    // Reads dis2Player, so callers set that first.
    if (interaction.node) interaction.node->UpdateNear(placement.dis2Player);
    UpdateTotalAlpha();
}

void TopLogo::UpdateTotalAlpha()
{
    const float alpha = interaction.node ? 1 : TopLogoManager::distances().AlphaAt(placement.dis2Player);
    // curTotalAlpha is the value last written, not last computed, so a slow fade adds up until it
    // passes the tolerance and is then written.
    if (MathUtil::Approximately(alpha, placement.curTotalAlpha, TopLogoConst::ALPHA_APPROXIMATELY_EPS)) return;
    placement.curTotalAlpha = alpha;
    AlphaTable::Instance().UpdateAlpha(alphaIndex_, alpha);
}

// ---- Gliding

void TopLogo::GlideTo(Vector3 target)
{
    // The jump must come before srcUIPos is read: source and target are then equal and TickUIPos
    // has nothing left to do.
    if (placement.forceUpdate) SetUIPos(target);
    placement.posTickIndex = 0;
    // Starts from where the plate is now, so a new target in mid-glide causes no jump.
    placement.srcUIPos = placement.cachedUIPos;
    placement.tgtUIPos = target;
}

/// It arrives half a round before its next position step.
void TopLogo::TickUIPos(int framesPerRound)
{
    if (MathUtil::Approximately(placement.cachedUIPos, placement.tgtUIPos)) return;
    // With 10 frames per round, t runs 0.2, 0.4, 0.6, 0.8 and reaches 1 on the fifth call.
    placement.posTickIndex += 2;
    const float t = framesPerRound < 1 ? 0 : static_cast<float>(placement.posTickIndex) / static_cast<float>(framesPerRound);
    // From 1 on the exact target is set, which lets the comparison above end the glide.
    SetUIPos(t < 1 ? placement.srcUIPos + (placement.tgtUIPos - placement.srcUIPos) * t : placement.tgtUIPos);
}

void TopLogo::SetUIPos(Vector3 pos)
{
    // Also remembered for nodes that are attached later, which AttachNode places from it.
    placement.cachedUIPos = pos;
    transform().SetPosition(pos);
    if (interaction.node) interaction.node->SetPosition(pos);
    if (info.node) info.node->SetPosition(pos);
    if (dialog.node) dialog.node->SetPosition(pos);
}

void TopLogo::SetScale(Vector3 scale)
{
    placement.cachedScale = scale;
    transform().SetLocalScale(scale);
    if (interaction.node) interaction.node->SetScale(scale);
    if (info.node) info.node->SetScale(scale);
    if (dialog.node) dialog.node->SetScale(scale);
}

}

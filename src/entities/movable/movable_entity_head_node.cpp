/*
 * Places the head and foot nodes of an entity as its pose, mount and scale change. Heights are
 * local to the node's parent and start from backupToplogoY, the default height, where 0 means it
 * has not been taken yet. Methods that move the head call SetDefaultHeadHeight first, because the
 * default may be measured from the node itself and would be wrong once the node had moved. A
 * player's nodes are set to a height only for a physique that allows it.
 */
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "entities/movable/movable_entity.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

Ref<Transform> MovableEntity::headNode() const
{
    const Ref<Transform> ofSkeleton = SkeletonHeadNode();
    return ofSkeleton ? ofSkeleton : ownHeadNode;
}

Ref<Transform> MovableEntity::footBottomNode() const
{
    const auto skeleton = skeletonView();
    return skeleton ? skeleton->footBottomNode : nullptr;
}

void MovableEntity::CreateHeadNode()
{
    Transform& agent = *positionAgent;
    ownHeadPosition = Game::ModelView::GetHeadOffset(viewInfo.Get());
    ownHeadNode = &GameObject::Create("_headNode")->transform();
    ownHeadNode->SetParent(&agent, false);
    ownHeadNode->SetLocalPosition(ownHeadPosition);
}

void MovableEntity::UpdateModelScale(Vector3 scale)
{
    Entity::UpdateModelScale(scale);
    // Scales from the stored position and not from the node's present one, so repeated changes
    // don't build up: a height of 2 gives 3 at scale 1.5 and then 4 at scale 2.
    if (ownHeadNode && modelRoot) ownHeadNode->SetLocalPosition(Vector3::Scale(ownHeadPosition, modelRoot->localScale()));
}

// ---- The default height

void MovableEntity::InitDefaultHeadHeight()
{
    SetDefaultHeadHeight(false);
    if (backupToplogoY != 0 && !isSwimming() && !isInDiving() && !onMultiplayerHorse) SetHeadNodeHeight(backupToplogoY);
}

void MovableEntity::SetDefaultHeadHeight(bool force)
{
    if (backupToplogoY != 0 && !force) return;
    // If neither source serves, the backup keeps its value; while that is 0, the next call tries
    // again.
    if (defaultHeadHeight > 0.1f)
        backupToplogoY = defaultHeadHeight;
    else if (const Ref<Transform> head = headNode(); head && (!isPlayer() || HasHeightControlledPhysique()))
        backupToplogoY = head->localPosition().y;
}

void MovableEntity::ForceResetDefaultHeadHeight()
{
    SetDefaultHeadHeight(true);
    SetHeadNodeHeight(backupToplogoY);
}

void MovableEntity::ResetHeadNode()
{
    if (backupToplogoY != 0) AddHeadNodeY(0);
}

// ---- Moving the nodes

/// A player who has turned into something else keeps the nodes where that model has them.
bool MovableEntity::HasHeightControlledPhysique() const
{
    return modelView && modelView->physiqueId >= 10000 && modelView->physiqueId <= 19999;
}

void MovableEntity::PlaceHeadNode(Vector3 localPosition)
{
    const Ref<Transform> head = headNode();
    head->SetLocalPosition(localPosition);
    // Keeps the stored position in step, so that a later scale change starts from here and not
    // from the old place.
    if (head == ownHeadNode) ownHeadPosition = localPosition;
}

void MovableEntity::SetHeadNodeHeight(float height)
{
    if (headNode() && (!isPlayer() || HasHeightControlledPhysique())) PlaceHeadNode({0, height, 0});
}

void MovableEntity::SetFootBottomNodeHeight(float height)
{
    const Ref<Transform> foot = footBottomNode();
    if (foot && HasHeightControlledPhysique()) foot->SetLocalPosition({0, height, 0});
}

void MovableEntity::AddHeadNodeY(float y)
{
    if (!headNode()) return;
    SetDefaultHeadHeight(false);
    // With a default of 1.8, a y of -0.5 gives 1.3. On a multiplayer horse y is ignored and the
    // seat's height holds.
    SetHeadNodeHeight(onMultiplayerHorse ? seatHeadHeight : backupToplogoY + y);
}

void MovableEntity::ChangeHeadNodeToBone(std::string_view boneName, float height)
{
    const Ref<Transform> head = headNode(), bone = GetBone(boneName);
    if (!head || !bone) return;
    SetDefaultHeadHeight(false);
    head->SetPosition(bone->position());
    // The world position just set is read back as a local one, so height is added along the
    // parent's axis.
    PlaceHeadNode(head->localPosition() + Vector3{0, height, 0});
}

// ---- In the air and on a mount

void MovableEntity::CheckOnFlyChange(bool fly)
{
    if (!headNode()) return;
    if (fly && toplogoFlyOffset > 0.001f) {
        SetDefaultHeadHeight(false);
        SetHeadNodeHeight(toplogoFlyOffset);
    } else if (!fly && !isSwimming()) {
        ResetHeadNode();
    }
}

void MovableEntity::CheckOnRideChange(bool isEnd)
{
    if (isEnd) {
        if (headNode() && positionAgent) {
            if (!isSwimming()) ResetHeadNode();
            LevelAgent();
        }
        // Goes to the height last given by SetMultiplayerHorseFootBottom and not plainly to 0, so
        // a seat's offset is kept.
        SetFootBottomNodeHeight(seatFootHeight);
    } else {
        if (headNode()) {
            SetDefaultHeadHeight(false);
            if (getRideToplogoOffset) SetHeadNodeHeight(getRideToplogoOffset());
        }
        if (footBottomNode() && getRideFootBottomOffset) SetFootBottomNodeHeight(getRideFootBottomOffset());
    }

    if (IsUnderway() && !isMainPlayer()) StartMoveAnim();
    actionChangeRideMode(!isEnd);
}

void MovableEntity::SetMultiplayerHorseToplogo(bool onHorse, float offset)
{
    if (onHorse) StopMoveAnim();  // a passenger's doesn't end
    // The flag must change before ResetHeadNode runs, or AddHeadNodeY would still see the horse
    // and put the seat height back.
    onMultiplayerHorse = onHorse;
    if (!onHorse) {
        ResumeOwnMoveAnim();
        return ResetHeadNode();
    }
    SetDefaultHeadHeight(false);
    SetHeadNodeHeight(seatHeadHeight = offset);
}

void MovableEntity::SetMultiplayerHorseFootBottom(bool onHorse, float offset)
{
    SetFootBottomNodeHeight(seatFootHeight = onHorse ? offset : 0);
}

}
